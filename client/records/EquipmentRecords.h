/*
 * Maps the tables for equipment and suits onto typed records. Equipment is split into a base row,
 * which lists ids or numbers by quality and by star, and separate quality and star rows with costs
 * and attributes. Suits are split in the same way into the suit, its parts, their pieces and the
 * star, level and over-limit steps. The records hold plain data and fetch nothing from one
 * another, so joining them is left to the code that reads them.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

/// Entry q - 1 of QualityList applies at quality q, entry s of StarList at star s.
struct EquipmentItem : Record
{
    static constexpr auto Table = "equip_base";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Type, "type");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Icon, "icon");
    FIELD(Text, Desc, Localized("desc"));
    // Shifted by one against StarList: quality 3 reads QualityList[2], and quality 0 has no entry.
    FIELD(Ints, QualityList, "qualityList");
    // Not shifted: star 3 reads StarList[3], and entry 0 serves a piece without stars. Reaching
    // star 5 therefore takes six entries.
    FIELD(Ints, StarList, "starList");
};

/// CriticalAttr stands in for AttrBonus on a piece that came out critical.
struct EquipmentQualityItem : Record
{
    static constexpr auto Table = "equip_quality";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Quality, "quality");
    FIELD(Text, ExtName, Localized("extendName"));
    FIELD(int, UnlockLevel, "unlockLevel");
    FIELD(int, CostCoin, "coin");
    FIELD(float, CriticalChance, "crit");
    FIELD(IntMap, Materials, "material");
    FIELD(FloatMap, AttrBonus, "attributeBonus");
    // Replaces AttrBonus and is not added to it: where AttrBonus gives 50 and this gives 80, a
    // critical piece gets 80, not 130.
    FIELD(FloatMap, CriticalAttr, "critAttribute");
};

struct EquipmentStarItem : Record
{
    static constexpr auto Table = "equip_star";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, StarLevel, "starLevel");
    FIELD(int, UnlockLevel, "unlockLevel");
    FIELD(int, CostCoin, "coin");
    FIELD(FloatMap, GrowAttribute, "growAttribute");
    FIELD(IntMap, Materials, "material");
    FIELD(IntRows, ExtraAttribute, "extraAttribute");
};

/// In a bonus row, the second number is the attribute and the third its value.
struct SuitItem : Record
{
    static constexpr auto Table = "suit_base";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Ints, SuitBase, "suit_part");
    // The column numbers do not match the piece counts: two pieces read pieceAttr1, four
    // pieceAttr3 and six pieceAttr5. In a row {1, 5, 200} attribute 5 gets 200, so reading has to
    // start at index 1, not 0.
    FIELD(FloatRows, TwoPieceAttr, "pieceAttr1");
    FIELD(FloatRows, FourPieceAttr, "pieceAttr3");
    FIELD(FloatRows, SixPieceAttr, "pieceAttr5");
    FIELD(FloatMap, AttrForAll, "attr_for_all");
    FIELD(Texts, Desc, "effectDesc");
    FIELD(int, Type, "type");
    FIELD(int, HeroID, "heroId");
    FIELD(int, Quality, "quality");
    FIELD(int, SortID, "sortId");
    FIELD(Ints, BattlePoint, "battlePoint");
};

/// A row of Attribute: attribute, base value, growth per level, growth added per level over the limit.
struct SuitPartItem : Record
{
    static constexpr auto Table = "suit_part";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Type, "type");
    // A row needs all four numbers, as the growth over the limit sits at index 3. A suit's bonus
    // rows are laid out differently: here the attribute is at index 0, there at index 1.
    FIELD(FloatRows, Attribute, "attr");
    FIELD(Ints, Level, "level");
    FIELD(int, DressLevel, "dressLevel");
    FIELD(Ints, Crit, "crit");
    // The four grades take extraAttr0 to extraAttr3 in rising order. They share one type, so the
    // compiler would not notice two swapped columns.
    FIELD(FloatMap, NormalAttribute, "extraAttr0");
    FIELD(FloatMap, GoodAttribute, "extraAttr1");
    FIELD(FloatMap, GreatAttribute, "extraAttr2");
    FIELD(FloatMap, PerfectAttribute, "extraAttr3");
    FIELD(IntMap, PieceItem, "pieceItem");
    FIELD(IntMap, ResolveItem, "resolveItem");
    FIELD(int, SuitId, "suitId");
};

struct SuitPartPieceItem : Record
{
    static constexpr auto Table = "suit_part_piece";
    FIELD(int, ItemID, RequestedId());
    FIELD(IntMap, ResolveItem, "resolveItem");
    FIELD(int, SuitID, "suitId");
};

struct SuitStarItem : Record
{
    static constexpr auto Table = "suit_star";
    FIELD(int, ItemID, RequestedId());
    FIELD(float, AttrPercent, "attrPercent");
    FIELD(Floats, SuccessChance, "successChance");
    FIELD(IntMap, UseItem, "useItem");
    FIELD(FloatMap, AttrValue, "attrValue");
};

struct SuitLevelItem : Record
{
    static constexpr auto Table = "suit_level";
    FIELD(int, ItemID, "id");
    // Positions are separate fields counted from 1, not a list, so code holding a position number
    // has to choose the field itself.
    FIELD(IntMap, Pos1UseItem, "pos1UseItem");
    FIELD(IntMap, Pos2UseItem, "pos2UseItem");
    FIELD(IntMap, Pos3UseItem, "pos3UseItem");
    FIELD(IntMap, Pos4UseItem, "pos4UseItem");
    FIELD(IntMap, Pos5UseItem, "pos5UseItem");
    FIELD(IntMap, Pos6UseItem, "pos6UseItem");
};

struct SuitOverLimitItem : Record
{
    static constexpr auto Table = "suit_over_limit";
    FIELD(int, ItemID, "id");
    FIELD(int, LevelNeed, "levelNeed");
    FIELD(int, LevelTopLimit, "levelTopLimit");
    // Named like the maps of SuitLevelItem but read from the over-limit table, so the two sets of
    // costs are easily confused.
    FIELD(IntMap, Pos1UseItem, "pos1UseItem");
    FIELD(IntMap, Pos2UseItem, "pos2UseItem");
    FIELD(IntMap, Pos3UseItem, "pos3UseItem");
    FIELD(IntMap, Pos4UseItem, "pos4UseItem");
    FIELD(IntMap, Pos5UseItem, "pos5UseItem");
    FIELD(IntMap, Pos6UseItem, "pos6UseItem");
    FIELD(int, PlayerLevelNeed, "playerLevelNeed");
    FIELD(int, ItemLevelNeed, "itemLevelNeed");
    FIELD(int, ItemQualityNeed, "itemQualityNeed");
};

} // namespace Client
