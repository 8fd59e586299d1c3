#pragma once

#include "client/records/HeroEnums.h"

namespace Engine
{
struct Type;
class Value;
template <class T> struct Conversion;
} // namespace Engine

namespace Client
{

/// One value for each of the HeroAttributes: a layer of a hero, or the bonus of a whole side.
using AttributeArray = std::array<float, 37>;
static_assert(static_cast<size_t>(HeroAttributes::BuffResistChancePercent) + 1 ==
              std::tuple_size_v<AttributeArray>);

/// The place that a script or a configuration row names; std::out_of_range for one that there is not.
size_t AttributeIndex(int number);
size_t AttributeIndex(double fromRow);
size_t AttributeIndex(const std::string& fromKey);

inline float& At(AttributeArray& array, HeroAttributes attribute)
{
    return array[static_cast<size_t>(attribute)];
}
inline float At(const AttributeArray& array, HeroAttributes attribute)
{
    return array[static_cast<size_t>(attribute)];
}

/// Adds the values of a record's map, each to the attribute that its key names.
void AddAttributes(AttributeArray& to, const std::vector<std::pair<std::string, float>>& bonus,
                   float factor = 1);
void AddAttributes(AttributeArray& to, const AttributeArray& bonus);

} // namespace Client

/// Scripts address the values by the attribute's number, from 0 on, as tables do and not as Lua counts a
/// list: hero.BattleAttributes[5] is the greatest HP. They change them where they stand; a whole new array
/// has to name every attribute.
template <> struct Engine::Conversion<Client::AttributeArray>
{
    static Type GetType();
    static Value To(const Client::AttributeArray& values);
    static Client::AttributeArray From(const Value& value);
};
