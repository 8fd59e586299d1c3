/*
 * Maps rows of the artifact, soul part, stone and knowledge tables onto typed records. Each struct
 * names its table in Table, and FIELD ties a member to a column, the requested id, a localized
 * text or a lambda over other members. Of the records here, HolyStoneUnitItem alone follows a link
 * itself: it turns its group id into the group's record through StaticConfigManager.
 */
#pragma once

#include "client/records/Record.h"
#include "client/records/StaticConfigManager.h"

namespace TavGamePlay
{

/// Entry s - 1 of Star belongs to star s, entry e of Skill to evolution state e.
struct ArtifactItem : Client::Record
{
    static constexpr auto Table = "artifact_item";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, Icon, "icon");
    FIELD(Text, RoundIcon, "roundIcon");
    FIELD(Text, Texture, "texture");
    FIELD(Text, EvolutionIcon, "evolutionIcon");
    FIELD(Text, EvolutionAvatar, "evolutionAvatar");
    FIELD(int, Quality, "quality");
    FIELD(int, LevelLimit, "levelLimit");
    FIELD(Ints, UnlockCondition, "unlockCondition");
    FIELD(FloatRows, Consume, "consume");
    // Stars count from 1 and entries from 0, so star 3 reads Star[2]; star 0 has no entry.
    FIELD(Ints, Star, "star");
    // Not shifted as Star is: state 0 reads Skill[0], so states 0 to 3 need four entries.
    FIELD(Ints, Skill, "skill");
    FIELD(IntMap, Evolution, "evolution");
    FIELD(Text, SkillDisplay1, "skillDisplay1");
    FIELD(Text, SkillDisplay2, "skillDisplay2");
    FIELD(FloatMap, Attribute1, "attribute1");
    FIELD(FloatRows, PosParam, "posParam");
};

struct ArtifactStarItem : Client::Record
{
    static constexpr auto Table = "artifact_star";
    FIELD(int, ItemID, RequestedId());
    FIELD(FloatMap, StrengthOne, "strength1");
    FIELD(FloatMap, StrengthTwo, "strength2");
    FIELD(FloatMap, StrengthThree, "strength3");
    FIELD(FloatMap, StrengthFour, "strength4");
    FIELD(FloatMap, Consume, "consume");
    FIELD(FloatMap, Attribute, "attribute");
};

struct ArtifactConditionItem : Client::Record
{
    static constexpr auto Table = "artifact_condition";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Desc, Localized("desc"));
    FIELD(int, Type, "type");
    FIELD(Ints, Condition, "condition");
};

} // namespace TavGamePlay

namespace Client
{

struct SoulPartItem : Record
{
    static constexpr auto Table = "soul_part";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Resolve, "resolve");
    FIELD(IntMap, DressCondition, "dressCondition");
    FIELD(IntMap, PieceItem, "pieceItem");
    FIELD(FloatMap, Attribute, "attr");
    FIELD(float, SuitAttr, "suitAttr");
    FIELD(int, Skill, "skill");
    FIELD(int, Level, "level");
};

struct SoulPartPieceItem : Record
{
    static constexpr auto Table = "soul_part_piece";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, SynthetiseNum, "synthetiseNum");
    FIELD(int, ResloveNum, "resolveNum");
    FIELD(int, SoulID, "soulId");
};

struct HolyStoneGroupItem : Record
{
    static constexpr auto Table = "stone_group";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Icon, "icon");
    FIELD(int, Type, "type");
    FIELD(DoubleRows, Effect1, "effect1");
    FIELD(DoubleRows, Effect2, "effect2");
    FIELD(DoubleRows, Effect3, "effect3");
    FIELD(DoubleRows, Effect4, "effect4");
    FIELD(Ints, DisplayAttribute, "displayAttribute");
    FIELD(Texts, Desc, "desc");
    // Puts the four effect columns under one index, so Effect3 is EffectList[2]. There are four
    // entries even where a column is empty. The lambda copies the columns, so they must be filled
    // before it runs.
    FIELD(std::vector<DoubleRows>, EffectList,
          [this] {
              return std::vector<DoubleRows>{Effect1, Effect2, Effect3, Effect4};
          });
};

/// A row of BaseAttribute: attribute, value at stone level 1, growth per level.
struct HolyStoneUnitItem : Record
{
    static constexpr auto Table = "stone_unit";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, GroupID, "groupId");
    FIELD(int, Quality, "quality");
    FIELD(int, Resolve, "resolve");
    FIELD(float, CoinRate, "coinRate");
    // A row {5, 100, 10} gives attribute 5 the value 100 at level 1 and 100 + 3 * 10 = 130 at
    // level 4, since the first level carries no growth.
    FIELD(FloatRows, BaseAttribute, "baseAttr");
    // Looked up by GroupID, which therefore has to be filled first. The shared pointer keeps the
    // group alive at least as long as this unit, and const keeps users of the unit from changing
    // the group through it.
    FIELD(std::shared_ptr<const HolyStoneGroupItem>, StoneGroupItem,
          [this] { return StaticConfigManager::GetInstance().GetHolyStoneGroupItemByItemID(GroupID); });
};

struct HolyStoneExtraAttributeItem : Record
{
    static constexpr auto Table = "stone_attr";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, AttributeID, "attrId");
    FIELD(float, Value, "value");
    FIELD(int, MaxLevel, "maxLevel");
};

/// One stone level: how much experience keeps a stone here, by stone quality.
struct HolyStoneUpgradeItem : Record
{
    static constexpr auto Table = "stone_upgrade";
    FIELD(int, ItemID, RequestedId());
    FIELD(Ints, UpgradeEXP, "upgradeXp");
    FIELD(Ints, MaterialEXP, "materialXp");
};

} // namespace Client

namespace TavGamePlay
{

// Holds no id, so code that needs to know which row it has must keep the id it asked with.
struct KnowledgeLevelItem : Client::Record
{
    static constexpr auto Table = "knowledge_level";
    FIELD(int, Xp, "xp");
    FIELD(float, Bonus, "bonus");
};

} // namespace TavGamePlay
