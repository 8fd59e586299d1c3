#pragma once

namespace Engine
{

// Number texts are the same in every locale. Single precision carries 7 significant digits, double 15.
std::string ToText(float value);
std::string ToText(double value);
std::string ToText(int32_t value);
std::string ToText(uint32_t value);
std::string ToText(int64_t value);
std::string ToText(uint64_t value);
std::string ToText(bool value); // "True", "False"
/// A fixed count of decimals, halves away from zero.
std::string ToFixedText(double value, int decimals);

/// What a reader of the number's text would get: 0.1f gives 0.1, not 0.10000000149.
double ThroughText(float value);

// Nothing unless the whole text, apart from white space around it, is the number.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

} // namespace Engine
