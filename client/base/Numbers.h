#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// Ways of rounding and reading numbers. Each has its own, and battle results depend on it.
struct Numbers
{
    /// Cut down towards minus infinity; `point` is 0 to 6.
    static float FormatFloat(float number, int point);
    /// Halves go to the even neighbour.
    static float FormatFloatByRoundMode(float number, int point);
    /// Format 1: whole, halves away from zero; 2 to 4: one to three decimals; else 0.
    static float FormatAttributesValue(float currentValue, int format);
    static std::vector<int> ConvertFloatArrayToIntArray(const std::vector<float>& values);
    /// -1 or +1.
    static float RandomPOM1();

    /// Throws std::invalid_argument when the value's text is no number.
    static float ConvertJsondataToFloat(const Engine::Json& data);
    static double ConvertJsondataToDouble(const Engine::Json& data);
};

/// Any number, or a text that is one, without its fraction; 0 for all else.
int IntOf(const Engine::Json& value);

/// Of a row of numbers from the tables; 0 for a column that it does not have.
template <class T> T ValueAt(const std::vector<T>& row, size_t column)
{
    return column < row.size() ? row[column] : T();
}

} // namespace Client
