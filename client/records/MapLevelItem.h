/*
 * Joins a level's row in map_base with the fields that depend on its kind. The FIELD initializers
 * run in the order in which they stand: they read the cells of that row first, and two of them
 * then derive their values from the kind just read. Fields that name no source start empty and
 * wait for Complete(), which runs once the whole object is constructed. GetBattles() and
 * GetOpeningSetting() take nothing but the kind, so levels of one kind share their answers.
 */
#pragma once

#include "client/records/BattleTypes.h"
#include "client/records/Record.h"
#include "engine/core/Rounding.h"

namespace TavGamePlay
{

/// The kind of a level. It selects the table with the rest of the level's fields.
enum class MapLevelTypes
{
    // Zero, and so what MapType holds in a record that was made without a source or for a column
    // check.
    None,
    Map_General,
    Map_Elite,
    Map_Arena,
    Map_Team_Instance,
    Map_Team3p_Instance,
    Map_Secret,
    Map_Crusade_Monster,
    Map_Crusade_Hero,
    Map_Training,
    Map_Resources,
    Map_BossChallenge,
    // The number 12 is left out. Without the explicit 13 this kind and those after it would move
    // down by one: Map_AllianceBoss is 14 now, Map_Festival 25. MapType comes from a table cell,
    // so the numbers must stay as the tables have them.
    Map_EndlessChallenge = 13,
    Map_AllianceBoss,
    Map_RPVP,
    Map_Race,
    Map_Profession,
    Map_Teach,
    Map_DareArea,
    Map_World_Boss,
    Map_UltimateTraining,
    Map_RaceChallenge,
    Map_AllianceTeam,
    Map_HolyTemple,
    Map_Festival
};

/// The kinds of battle that a level of some kind begins.
struct LevelBattles
{
    BattleModules own = BattleModules::PVE_Normal; // simulated on the device
    BattleModules served = BattleModules::None;    // where a server decides; none: whoever begins it says so
};
LevelBattles GetBattles(MapLevelTypes level);

/// The row of global_setting that says from which player's level on all levels of a kind are open; empty
/// where only their own tables do.
std::string GetOpeningSetting(MapLevelTypes level);

/// One wave of enemies on a battle path.
struct SubSectionInfo
{
    int Type = 1;
    float TypeValue = 0;
};

/// One level: what every level has, and from StarRules on what its kind of level has. The others are 0 or
/// none.
struct MapLevelItem : Client::Record
{
    using Sections = std::vector<std::pair<int, std::vector<SubSectionInfo>>>; // waves by battle path, from 0

    static constexpr auto Table = "map_base";
    // Takes the id that was asked for, not a cell, so a column check looks for no id column here.
    // It is 0 during such a check.
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, SceneId, "sceneId");
    FIELD(Text, BattleEditorId, "battleEditorId");
    FIELD(MapLevelTypes, MapType, "type");
    // This line and OpeningSetting must stay below MapType. Members are initialized in the order
    // of declaration, so further up the lambda would read a MapType without a value. During a
    // column check, or without a source, the lambda does not run and the field is the zero value
    // of its type, not the PVE_Normal that LevelBattles starts with.
    FIELD(BattleModules, BattleModule, [this] { return GetBattles(MapType).own; });
    FIELD(Text, OpeningSetting, [this] { return GetOpeningSetting(MapType); });
    // Reads the same cell as BattlePointParameters below, through FirstOf(): a cell with 350 and
    // 1.5 gives 350 here and both numbers there. An empty cell gives 0 instead of an error.
    FIELD(int, RecommendPoint, "battlePointParameters", FirstOf);
    FIELD(Floats, BattlePointParameters, "battlePointParameters");
    FIELD(int, AreaType, "areaType");
    FIELD(Ints, NPCIds, "npcIds");
    // The cell is read as rows of ints and handed to OtherIdsOf(). A column check tests the column
    // but does not call the function.
    FIELD(IntRows, OtherIds, "otherIds", OtherIdsOf);
    FIELD(DoubleRows, NpcData, "npcData");
    FIELD(IntMap, StoryLine, "storyLine");
    FIELD(float, BattleDuration, "battleDuration");
    FIELD(Ints, MapTask, "mapTask");
    FIELD(Ints, DefeatTips, "defeatTips");
    FIELD(Ints, LoadingTips, "loadingTips");
    FIELD(Ints, LoadingBGs, "loadingBGs");
    FIELD(bool, NeedBossIntroduce, "needBossIntroduce");
    FIELD(Floats, MapLevelAttrMod, "mapLevelAttrMod");
    FIELD(Ints, RevivePrice, "revivePrice");
    FIELD(Ints, BattleSkills, "battleSkills");
    // OrNone keeps "not there" apart from "there but empty". Until something is assigned, scripts
    // see nil; assigning a plain list, even an empty one, makes the field present, and scripts
    // then get an empty list.
    FIELD(OrNone<Ints>, StarRules);
    FIELD(OrNone<Ints>, PreLevelID);
    FIELD(OrNone<IntRows>, EnemyIds);
    FIELD(OrNone<IntRows>, Locations);
    // Plain numbers have no such mark. A 0 may be the value of a cell or mean that nothing filled
    // the field, and scripts cannot tell which.
    FIELD(int, UnlockLevel);
    FIELD(int, Energy);
    FIELD(int, HeroXP);
    FIELD(int, PlayerXP);
    FIELD(int, AttackCountLimit);
    // A vector of pairs, not a std::map: two waves on path 0 and one on path 1 are {{0, {a, b}},
    // {1, {c}}}. FindKey() looks a path up by walking the list.
    FIELD(OrNone<Sections>, BattleSections);
    FIELD(OrNone<IntMap>, BoxRewards);
    FIELD(OrNone<IntMap>, FirstWinRewards);
    FIELD(OrNone<IntRows>, NormalRewards);
    FIELD(int, BossId);
    FIELD(OrNone<Texts>, BattleSketch);
    FIELD(OrNone<Texts>, Notices);
    FIELD(OrNone<IntRows>, StageSkills);
    FIELD(OrNone<Ints>, QuickChat);
    FIELD(int, Difficulty);
    FIELD(OrNone<Text>, Icon);
    FIELD(int, EndlessChallengeCeil);
    FIELD(OrNone<IntMap>, EndlessChallengeReward);
    FIELD(OrNone<IntMap>, EndlessChallengeExtraReward);
    FIELD(OrNone<IntRows>, EndlessChallengeBoxReward);
    FIELD(OrNone<Text>, CeilName);
    FIELD(int, EndlessCommonBatchCost);
    FIELD(int, EndlessGreateBatchCost);
    FIELD(int, EndlessBatchMissiionId);
    FIELD(OrNone<IntRows>, AllianceBossId);
    FIELD(OrNone<Ints>, AllianceBossHeroTypeLimit);
    FIELD(OrNone<Text>, AllianceBossIcon);
    FIELD(OrNone<Ints>, RecommendHeros);
    FIELD(OrNone<Ints>, NPC);
    FIELD(OrNone<Ints>, Buff);
    FIELD(OrNone<Ints>, SweepParams);
    FIELD(OrNone<Ints>, HeroTypeLimit);
    FIELD(OrNone<IntMap>, ProfessionChallengeBoxReward);
    FIELD(int, StarLevel);
    FIELD(OrNone<Floats>, ProfessionChallengePointMod);
    FIELD(OrNone<IntRows>, ProfessionNPC);
    FIELD(float, NPCAttributeRatio);
    FIELD(OrNone<Ints>, PlayerTeam);
    FIELD(OrNone<Ints>, TeachNpc);
    FIELD(int, TeachRewardNum);
    FIELD(int, UnlockMissionId);
    FIELD(int, OrderId);
    FIELD(OrNone<Text>, Texture);
    FIELD(OrNone<IntRows>, DarkAreaHeroID);
    FIELD(OrNone<IntRows>, DarkAreaRootReward);
    FIELD(OrNone<IntRows>, DarkAreaHelpReward);
    FIELD(OrNone<IntRows>, DarkAreaNormalReward);
    FIELD(OrNone<IntRows>, DarkAreaExterReward);
    FIELD(OrNone<Ints>, DarkAreaSupportHeroIDs);
    FIELD(int, DarkAreaHeroCID);
    FIELD(OrNone<IntMap>, TrainingStarReward1);
    FIELD(OrNone<IntMap>, TrainingStarReward2);
    FIELD(OrNone<IntMap>, TrainingStarReward3);
    FIELD(OrNone<Text>, TrainingHeadIcon);
    FIELD(int, HeroRole);
    FIELD(OrNone<Text>, BossIcon);
    FIELD(int, PlayerMode);
    FIELD(int, MinPlayerLevel);
    FIELD(int, PreId);
    FIELD(int, ChapterId);
    FIELD(int, Level);
    FIELD(OrNone<IntMap>, StarBox1);
    FIELD(OrNone<IntMap>, StarBox2);
    FIELD(OrNone<IntMap>, StarBox3);
    FIELD(OrNone<IntRows>, NormalRewards1);
    FIELD(OrNone<IntRows>, NormalRewards2);
    FIELD(OrNone<IntRows>, NormalRewards3);
    FIELD(OrNone<IntRows>, NormalRewards4);
    FIELD(OrNone<IntRows>, NormalRewards5);
    FIELD(OrNone<IntRows>, NormalRewards6);
    FIELD(OrNone<IntRows>, NormalRewards7);
    FIELD(OrNone<IntRows>, ShowReward);
    FIELD(OrNone<IntMap>, Recommend);
    FIELD(int, RewardCount);
    FIELD(OrNone<IntRows>, FestivalEnemyIDs);
    FIELD(int, FestivalMissionJoinLimit);
    FIELD(int, DefficultType);

protected:
    void Complete(Client::RecordSource& source) override;

private:
    static int FirstOf(const Floats& values) { return values.empty() ? 0 : Engine::ToInt(values[0]); }
    static IntRows OtherIdsOf(const IntRows& cell);
};

} // namespace TavGamePlay
