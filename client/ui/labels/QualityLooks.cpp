/*
 * Turns quality numbers into frame names, colours and suffixes. Two scales are in use: five plain
 * tiers, and fourteen hero qualities that each belong to one of those tiers. Both count from 1, so
 * a caller has to know which scale its number is on.
 */
#include "client/ui/labels/QualityLooks.h"
#include "engine/core/Text.h"

namespace Client
{

namespace
{

// In the same order as NameColors, since Quality::tier indexes both.
constexpr std::array<const char*, 5> ItemFrames = {"white", "green", "blue", "purple", "orange"};
constexpr std::array NameColors = {QualityLooks::WHITE, QualityLooks::GREEN, QualityLooks::BLUE,
                                   QualityLooks::PURPLE, QualityLooks::ORANGE};

struct Quality
{
    const char* frame;
    size_t tier; // white to orange
    const char* suffix;
};
// The position is the quality number less one, so an entry put in between would shift all that
// follow.
constexpr std::array<Quality, 14> Qualities = {{{"hero_white", 0, ""},
                                                {"hero_green", 1, ""},
                                                {"hero_green1", 1, "+1"},
                                                {"hero_blue", 2, ""},
                                                {"hero_blue1", 2, "+1"},
                                                {"hero_blue2", 2, "+2"},
                                                {"hero_purple", 3, ""},
                                                {"hero_purple1", 3, "+1"},
                                                {"hero_purple2", 3, "+2"},
                                                {"hero_purple3", 3, "+3"},
                                                {"hero_purple4", 3, "+4"},
                                                {"hero_purple5", 3, "+5"},
                                                {"hero_orange", 4, ""},
                                                {"hero_orange1", 4, "+1"}}};

// An index out of range throws std::out_of_range.
template <class Table> const auto& FromOne(const Table& table, int index)
{
    return table.at(static_cast<size_t>(index) - 1); // 0 and less wrap to beyond its end
}

// For callers that must not throw: anything outside 1 to 14 is treated as white.
const Quality& QualityOrWhite(int index)
{
    return index < 1 || index > 14 ? Qualities[0] : FromOne(Qualities, index);
}

} // namespace

std::string QualityLooks::GetBorderBoxColor(int index)
{
    return FromOne(ItemFrames, index);
}

// Strict, unlike the other hero lookups: a number outside 1 to 14 throws.
std::string QualityLooks::GetHeroBorder(int index)
{
    return FromOne(Qualities, index).frame;
}

// On the scale of five, where 5 is orange; for GetHeroNameColor 5 is hero_blue1 and so blue.
Engine::Color QualityLooks::GetNameColor(int index)
{
    return FromOne(NameColors, index);
}

// Quality 8 is hero_purple1 of tier 3 and gives bg_purple.
std::string QualityLooks::GetBorderBG(int index)
{
    return Engine::Concat("bg_", ItemFrames[QualityOrWhite(index).tier]);
}

Engine::Color QualityLooks::GetHeroNameColor(int index)
{
    return NameColors[QualityOrWhite(index).tier];
}

std::string QualityLooks::GetNameQuality(int index)
{
    return QualityOrWhite(index).suffix;
}

Engine::Color QualityLooks::GetEquipMaterialColor(int level)
{
    constexpr std::array<Color, 4> colors = {
        {{1, 1, 1, 1}, {0, 1, 0, 1}, {0, 1, 1, 1}, {0.74509805f, 0, 1, 1}}};
    // Other levels give a fully transparent colour.
    return level >= 1 && level <= 4 ? FromOne(colors, level) : Color{0, 0, 0, 0};
}

} // namespace Client
