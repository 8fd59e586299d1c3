#pragma once

#include "client/records/HeroEnums.h"

namespace Client
{

/// One value for each of the HeroAttributes: a layer of a hero, or the bonus of a whole side.
using AttributeArray = std::array<float, 37>;
static_assert(static_cast<size_t>(HeroAttributes::BuffResistChancePercent) + 1 ==
              std::tuple_size_v<AttributeArray>);

/// The place that a configuration row names; std::out_of_range for one that there is not.
size_t AttributeIndex(float fromRow);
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
