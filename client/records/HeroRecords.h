/*
 * Maps the hero tables onto typed records. A hero is split in two: HeroItem holds the numbers of
 * one star level, HeroCharacterItem what all star levels share, and HeroItem::CharacterItem leads
 * from the first to the second. Around them stand tables for experience, quality steps, support
 * slots, talents and friendship skills, which link to others only by plain ids. Where one column
 * feeds two fields, as with sounds and the initial animation, static helpers each pick out their
 * part.
 */
#pragma once

#include "client/records/HeroEnums.h"
#include "client/records/Record.h"
#include "client/records/StaticConfigManager.h"

namespace Client
{

/// What does not change with a hero's star level.
struct HeroCharacterItem : Record
{
    static constexpr auto Table = "hero_character";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, CharacterName, Localized("characterName"));
    FIELD(Text, Desc, "desc");
    FIELD(Text, Picture, "picture");
    FIELD(Ints, SkillIds, "skills");
    FIELD(IntRows, TalentSkillIds, "talentSkills");
    FIELD(Ints, Talent, "talent");
    FIELD(Ints, RoleType, "roleType");
    FIELD(float, FormationNumber, "formationNumber");
    FIELD(float, PositionRadius, "positionRadius");
    FIELD(int, JobType, "heroType");
    FIELD(int, RoleClass, "roleClass");
    FIELD(int, ProfessionType, "professionType");
    FIELD(int, InitTalent, "initTalent");
    FIELD(int, InitialId, "initialId");
    FIELD(int, HiddenTalent, "hiddenTalent");
    // The enum starts at 1, so a value of 0 is neither Physical nor Spell.
    FIELD(HeroDamageTypes, DamageType, "damageType");
    FIELD(Text, ModelURL, "modelURL");
    FIELD(Text, HighModelURL, "highModelURL");
    FIELD(Texts, EvolveModelURL, "evolveModelUrl");
    FIELD(Text, Icon, "icon");
    FIELD(Text, RoundIcon, "roundIcon");
    FIELD(Text, TalentPath, "talentPath");
    // Relative to the attacker: for a hero fighting on the enemy team, Player means that enemy
    // team and not the user's heroes.
    FIELD(BattleSide, DefaultTargetSide, "targetSide");
    FIELD(Ints, TargetRules, "targetRules");
    FIELD(Ints, FriendshipSkill, "friendshipSkill");
    FIELD(float, AttackRange, "attackRange");
    // The type needs its namespace because the field bears the same name and hides it inside the
    // struct. The field gives the class of range, AttackRange above it the distance as a number.
    FIELD(Client::AttackRangeType, AttackRangeType, "attackRangeType");
    // A list, so more than one ending can apply to a character; search it for a mode and do not
    // look only at the first entry.
    FIELD(std::vector<DeathModes>, DeathMode, "deathMode");
    FIELD(Text, BirthParticleFX, "birthParticleFX");
    FIELD(Text, DeadParticleFX, "deadParticleFX");
    FIELD(Texts, DisplayActions, "displayAction");
    FIELD(Text, RelaxActionPath, "relaxActionPath");
    FIELD(Texts, DrunbyActionPath, "drunbyActionPath");
    FIELD(Text, ShowActionPath, "showActionPath");
    FIELD(int, QualityId, "qualityId");
    FIELD(int, PieceId, "pieceId");
    FIELD(int, MaxStarLevel, "maxStarLevel");
    // A plain int, whereas HeroUpgradeItem::Quality is a HeroQualityType. As that is a scoped
    // enum, comparing the two takes an explicit cast.
    FIELD(int, Quality, "quality");
    FIELD(bool, CanMove, "canMove");
    FIELD(CKLTypes, CKLType, "cklType");
    FIELD(float, DeathDuration, "deathDuration");
    FIELD(FloatRows, LocalScale, "localScale");
    // Shares its column with DeathAudio: {"1": 70, "2": 71} gives 70 here and 71 there. A value of
    // 0 means that the map has no entry for the occasion, or that the entry itself is 0.
    FIELD(int, BirthAudio, "characterAudio", BirthAudioOf);
    FIELD(int, DeathAudio, "characterAudio", DeathAudioOf);
    FIELD(Text, Synopsis, Localized("synopsis"));
    FIELD(Text, Story, Localized("story"));
    // Taken from the first entry of the column, while InitialBehaviour takes the second. Fewer
    // than two entries give None and an empty text. With two or more, a first entry that is not a
    // number throws TableError, so a bad row fails on loading and does not start the hero in a
    // wrong state.
    FIELD(CharacterInitialState, InitialState, "InitialAnimation", InitialStateOf);
    FIELD(Text, InitialBehaviour, "InitialAnimation", InitialBehaviourOf);
    FIELD(Ints, UpgradeLines, "upgradeLines");
    FIELD(Ints, DisplayLines, "displayLines");
    FIELD(int, ProfessionMissionGroup, "professionMissionGroup");
    FIELD(Text, BattleStrategy, Localized("battleStrategy"));
    FIELD(Text, Introduce, Localized("introduce"));
    FIELD(Ints, RecommemdFormation, "recommendFormation");
    FIELD(Ints, HolyStone, "holyStone");
    FIELD(int, HeroRole, "heroRole");
    FIELD(FloatMap, TeamAttributesMod, "teamAttrMod");

private:
    // The parameter type has to suit the column: the sound helpers need a map of numbers, the
    // animation helpers a list of texts. They are pure functions of the cell, so the fields that
    // use them do not depend on one another.
    static int BirthAudioOf(const IntMap& audio);
    static int DeathAudioOf(const IntMap& audio);
    static CharacterInitialState InitialStateOf(const Texts& animation);
    static Text InitialBehaviourOf(const Texts& animation);
};

/// One hero at one star level.
struct HeroItem : Record
{
    static constexpr auto Table = "hero_base";
    FIELD(int, ItemID, RequestedId());
    // The id of the shared half of the hero, not of this row. Rows for different star levels of
    // one hero can carry the same number, so it does not identify a star level.
    FIELD(int, ItemCID, "cid");
    FIELD(Text, ItemName, Localized("name"));
    FIELD(int, StarLevel, "starLevel");
    FIELD(int, NextStarId, "nextStarId");
    FIELD(int, UpgradeStarPiece, "upgradeStarPieceCount");
    FIELD(int, BreakStarPiece, "breakDownPieceCount");
    FIELD(float, AttackInterval, "attackInterval");
    FIELD(float, HP, "hp");
    FIELD(float, HPGrow, "hpGrow");
    FIELD(float, AttackDamage, "attackDamage");
    FIELD(float, AttackDamageGrow, "attackDamageGrow");
    FIELD(float, AbilityPower, "abilityPower");
    FIELD(float, AbilityPowerGrow, "abilityPowerGrow");
    FIELD(float, ArmorClass, "armorClass");
    FIELD(float, ArmorClassGrow, "armorClassGrow");
    FIELD(float, SpellResist, "spellResist");
    FIELD(float, SpellResistGrow, "spellResistGrow");
    FIELD(float, CriticalChance, "criticalChance");
    FIELD(float, ResistCriticalChance, "resistCriticalChance");
    FIELD(float, CriticalEffect, "criticalEffect");
    FIELD(float, HitChance, "hitChance");
    FIELD(float, DodgeChance, "dodgeChance");
    FIELD(float, BlockChance, "blockChance");
    FIELD(float, BlockDamage, "blockDamage");
    FIELD(float, Hatred, "hatred");
    FIELD(float, ScalingSize, "scalingSize", OneForZero);
    FIELD(float, ColdDown, "coldDown");
    FIELD(float, Tenacity, "tenacity");
    FIELD(float, Speed, "speed");
    FIELD(float, AttrGrowMod, "attrGrowMod");
    // Fetched with ItemCID, which must hold its value before the lambda runs. The pointer keeps
    // the shared half alive at least as long as this record, and const stops code that has a star
    // level in hand from changing data that belongs to every star level.
    FIELD(std::shared_ptr<const HeroCharacterItem>, CharacterItem,
          [this] { return StaticConfigManager::GetInstance().GetHeroCharacterItemByItemID(ItemCID); });
    // A map here, but a plain list in HeroQualityItem and HeroSynthetiseItem, so the three fields
    // called StarPiece cannot stand in for one another.
    FIELD(IntMap, StarPiece, "starPiece");
    FIELD(FloatMap, ChampionshipsAttr, "championshipsAttr");
};

/// How one of the HeroAttributes is shown; the id is its number.
struct HeroAttributeItem : Record
{
    static constexpr auto Table = "hero_attribute";
    // Row 5 describes MaxHp and row 6 AttackDamagePercent. Inserting an enumerator in the middle
    // of HeroAttributes would shift the later numbers and pair these rows with the wrong
    // attributes.
    FIELD(int, ItemId, RequestedId());
    FIELD(int, Order, "order");
    FIELD(int, Column, "column");
    FIELD(int, Format, "format");
    FIELD(int, HolyStoneClearScore, "holyStoneClearScore");
    FIELD(Text, FullName, Localized("fullName"));
    FIELD(Text, ShortName, Localized("shortName"));
    FIELD(Text, Desc, Localized("desc"));
};

struct HeroLevelItem : Record
{
    static constexpr auto Table = "hero_level";
    FIELD(int, ItemID, "id");
    // A list for a single row, so the level alone does not pick a number; the reader needs an
    // index as well.
    FIELD(Ints, XpValue, "xp");
};

struct HeroQualityItem : Record
{
    static constexpr auto Table = "hero_quality";
    FIELD(int, ItemID, RequestedId());
    FIELD(Ints, StarUnlockSkillCap, "starUnlockSkillCap");
    FIELD(Ints, StarNeedSkillLevel, "starNeedSkillLevel");
    FIELD(Ints, StarPiece, "starPiece");
    FIELD(IntRows, SkillUpLevelCost, "skillCostResource");
    FIELD(int, MaxWishPieceCount, "maxWishPieceCount");
    FIELD(int, SendPieceLimit, "sendPieceLimit");
    FIELD(IntMap, SendPieceReward, "sendPieceReward");
    FIELD(Floats, ProfessionRecommendValue, "professionRecommendValue");
};

/// One quality step of a hero.
struct HeroUpgradeItem : Record
{
    static constexpr auto Table = "hero_upgrade";
    FIELD(int, ItemID, "id");
    FIELD(int, NextId, "nextId");
    FIELD(int, Coin, "upgradeCoin");
    FIELD(int, UpgradeLevel, "upgradeLevel");
    // White is 1 and Purple 4, so a value of 3 is Blue and 0 has no name. A quality used as an
    // index into a list counted from 0 must be lowered by one.
    FIELD(HeroQualityType, Quality, "quality");
    FIELD(Ints, NeedEquips, "needEquips");
    FIELD(FloatMap, AttrBonus, "attributeBonus");
    FIELD(IntMap, Material, "upgradeItem");
};

struct HeroStrategyItem : Record
{
    static constexpr auto Table = "hero_strategy";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, HeroID, "heroId");
    FIELD(int, Type, "type");
    FIELD(int, Progress, "progress");
    FIELD(int, ConditionID, "conditionId");
    FIELD(int, SortID, "sortId");
    FIELD(Text, Desc, TextKey("desc"));
    FIELD(Ints, JumpType, "jumpType");
    FIELD(IntRows, BoxReward, "boxReward");
};

/// One slot for supporting heroes.
struct HeroSupportItem : Record
{
    static constexpr auto Table = "hero_support";
    FIELD(int, ItemID, "id");
    FIELD(float, AttributeRatio, "attributeRatio");
    FIELD(int, UnlockLevel, "unlockLevel");
    FIELD(int, ProfessionType, "professionType");
    FIELD(FloatMap, BaseAttr, "baseAttr");
    FIELD(FloatMap, ExtraAttr, "extraAttr");
    FIELD(IntRows, UnlockCondition, "unlockCondition");
};

struct HeroSynthetiseItem : Record
{
    static constexpr auto Table = "hero_synthetise";
    FIELD(int, ItemID, "id");
    FIELD(Ints, StarPiece, "starPiece");
};

struct HeroHandbookLevelItem : Record
{
    static constexpr auto Table = "hero_handbook_level";
    FIELD(int, ItemID, "id");
    FIELD(int, Xp, "xp");
    FIELD(FloatMap, Attr, "attr");
};

/// The first number of an effect row is the effect's kind, the others are its values by level.
struct TalentItem : Record
{
    static constexpr auto Table = "hero_talent";
    FIELD(int, ItemID, "id");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Icon, "icon");
    // Goes through TextKey while Name goes through Localized, so the two texts should not be
    // assumed to be in the same state when they are shown.
    FIELD(Text, Desc, TextKey("talentDesc"));
    FIELD(int, MaxLevel, "maxLevel");
    FIELD(Ints, Relative, "relativeTalent");
    FIELD(Ints, RequireLevel, "requireLevel");
    FIELD(float, BattlePoint, "battlePoint");
    // The values start at index 1 because index 0 holds the kind. A row {3, 0.1, 0.2} is kind 3
    // with the two values 0.1 and 0.2, so its length is one more than the number of values.
    FIELD(DoubleRows, Effect, "effect");
    FIELD(IntRows, Material, "materialCounts");
};

/// What a talent level costs, as scripts read it; no getter hands it out.
struct TalentLevelItem : Record
{
    // The table's name does not mention talents, so a search for the talent tables by name will
    // miss it.
    static constexpr auto Table = "level_param";
    FIELD(int, ItemID, "id");
    FIELD(Ints, TalentEnergy, "talentEnergy");
};

struct FriendshipSkillItem : Record
{
    static constexpr auto Table = "friendship_skill";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, Icon, "icon");
    FIELD(int, UnlockTalentLevel, "unlockTalentLevel");
    FIELD(Ints, UnlockCondition, "unlockCondition");
    // Kept in double precision like TalentItem::Effect, whereas the attribute maps in this header
    // hold floats; mixing the two can show small rounding differences.
    FIELD(DoubleRows, Effect, "effect");
};

} // namespace Client
