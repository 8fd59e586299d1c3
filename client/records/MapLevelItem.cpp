/*
 * Fills a level from its base row and from the detail table of its kind, and maps kinds of levels
 * to battle modules and unlock settings. MapLevelItem::Complete() compares MapType with each entry
 * of detailTables and lets the matching one read the row into the level. One struct serves all
 * kinds, so which fields are filled depends on MapType, and the same column name can end in
 * different fields. GetBattles() and GetOpeningSetting() work from the kind alone and need no
 * loaded level.
 */
#include "client/records/MapLevelItem.h"

#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

namespace TavGamePlay
{

namespace
{

using Level = MapLevelItem;
using Types = MapLevelTypes;
using Source = Client::RecordSource;

/// A table that has the rest of a level's row, by the same id, for some kinds of levels.
struct DetailTable
{
    // A kind stands in at most one entry of detailTables. Map_Arena, Map_Crusade_Hero and Map_RPVP
    // stand in none, so such levels keep what their base row gave them.
    std::vector<Types> types;
    const char* name;
    // A plain function pointer, so the lambdas in the table cannot capture anything and must reach
    // the level through their argument.
    void (*read)(Level& level, const Source& row);
};

// Stands in for the "locations" column with a single row that holds 0, for kinds whose reader
// takes no locations from its table.
const Level::IntRows oneLocation{{0}};

// Regroups the flat rows of "sections" by path. Each row needs at least three numbers, since at()
// throws on a shorter one; waves of the same path keep the order of the table.
Level::Sections SectionsOf(const Source& row)
{
    Level::Sections sections;
    for (const Level::Floats& wave : row.Read<Level::FloatRows>("sections"))
    {
        // The table counts paths from 1 and the level from 0. Row {2, 30, 1.5} adds {30, 1.5} to
        // path 1. The number is a float because the whole row is read as floats, so it is cut to a
        // whole one first.
        const int path = Engine::ToInt(std::trunc(wave.at(0)) - 1);
        Client::GetOrAdd(sections, path).push_back({Engine::ToInt(wave.at(1)), wave.at(2)});
    }
    return sections;
}

void LogDarkArea(const Level& level)
{
    const auto log = [](const char* what, const auto& value)
    {
        // Passing through Engine::Value and JSON lets one lambda print plain numbers and nested
        // lists alike.
        Engine::Log::Info(
            Engine::Concat("ConfigDareArea ", what, " .... ", Engine::ToValue(value).AsJson().ToText()));
    };
    log("ItemID", level.ItemID);
    log("enemy2IDs.length", static_cast<int>(level.DarkAreaHeroID.size()));
    // at() throws if there is no first enemy, so this function may run only on a level whose
    // DarkAreaHeroID has been filled.
    log("DarkAreaHeroID", level.DarkAreaHeroID.at(0).at(0));
    log("DarkAreaRootReward", level.DarkAreaRootReward);
    log("DarkAreaHelpReward", level.DarkAreaHelpReward);
    log("DarkAreaNormalReward", level.DarkAreaNormalReward);
    log("DarkAreaExterReward", level.DarkAreaExterReward);
    log("DarkAreaSupportHeroIDs", level.DarkAreaSupportHeroIDs);
}

/// By the kind of cart that is guarded.
BattleModules GetCartBattle(int cart)
{
    using enum BattleModules;
    constexpr std::array modules{PVE_Resources_Coin, PVE_Resources_EXP, PVE_Resources_Talent,
                                 PVE_Resources_Dust};
    // Carts count from 1: 1 is coins, 2 EXP, 3 talent and 4 dust. The clamp keeps the index inside
    // the array, so 0 or less counts as 1 and 9 counts as 4. A new kind of cart only needs another
    // entry at the end of the array.
    return modules[static_cast<size_t>(std::clamp(cart, 1, static_cast<int>(modules.size())) - 1)];
}

// Normally one entry at most runs for a level. In a check they all run on the same level in this
// order, and later ones overwrite shared fields such as EnemyIds, so a reader must not rely on
// what an earlier one left.
const DetailTable detailTables[] = {
    {{Types::Map_General, Types::Map_Elite, Types::Map_Training, Types::Map_BossChallenge},
     "map_general",
     [](Level& level, const Source& row)
     {
         row.Read("unlockLevel", level.UnlockLevel);
         row.Read("energy", level.Energy);
         row.Read("heroXP", level.HeroXP);
         row.Read("playerXP", level.PlayerXP);
         row.Read("attackLimit", level.AttackCountLimit);
         row.Read("preId", level.PreLevelID);
         row.Read("enemyIds", level.EnemyIds);
         row.Read("locations", level.Locations);
         // Goes through SectionsOf() because the column's flat rows have to be grouped by path
         // before they fit the field.
         level.BattleSections = SectionsOf(row);
         row.Read("normalRewards", level.NormalRewards);
         row.Read("firstRewards", level.FirstWinRewards);
         row.Read("boxRewards", level.BoxRewards);
         row.Read("starRules", level.StarRules);
     }},
    {{Types::Map_Team_Instance, Types::Map_Team3p_Instance},
     "map_team",
     [](Level& level, const Source& row)
     {
         // Only the first enemy of the first row is kept: {{301, 302}, {303}} gives BossId 301.
         // The column is read before the test, so a check still covers it, but the at() calls,
         // which throw on an empty list, are left out.
         if (const auto enemies = row.Read<Level::IntRows>("enemyIds"); !row.IsCheck())
         {
             level.BossId = enemies.at(0).at(0);
         }
         row.Read("normalRewards", level.NormalRewards);
         row.Read("battleSketch", level.BattleSketch);
         row.Read("notices", level.Notices);
         row.Read("stageSkills", level.StageSkills);
         row.Read("icon", level.Icon);
         row.Read("quickChat", level.QuickChat);
     }},
    {{Types::Map_Secret},
     "map_secret",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         row.Read("locations", level.Locations);
         level.BattleSections = SectionsOf(row);
         row.Read("icon", level.Icon);
     }},
    {{Types::Map_Crusade_Monster},
     "map_crusade",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         row.Read("difficulty", level.Difficulty);
         row.Read("locations", level.Locations);
         // No sections are read from this table. The level gets one fixed path, number 0, with a
         // single entry of zeros, so BattleSections is not empty for this kind.
         level.BattleSections = Level::Sections{{0, {{0, 0}}}};
     }},
    {{Types::Map_Resources},
     "map_resources",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         row.Read("locations", level.Locations);
         level.BattleSections = SectionsOf(row);
         row.Read("starRules", level.StarRules);
         // The module depends on the row and not just on the kind, which is why GetBattles() names
         // none for Map_Resources.
         level.BattleModule = GetCartBattle(row.Read<int>("type"));
     }},
    {{Types::Map_EndlessChallenge},
     "map_endless",
     [](Level& level, const Source& row)
     {
         row.Read("ceil", level.EndlessChallengeCeil);
         level.CeilName = row.GetText("ceilName");
         row.Read("enemyIds", level.EnemyIds);
         row.Read("locations", level.Locations);
         level.BattleSections = SectionsOf(row);
         row.Read("reward", level.EndlessChallengeReward);
         row.Read("extraReward", level.EndlessChallengeExtraReward);
         row.Read("boxReward", level.EndlessChallengeBoxReward);
         row.Read("commonBatchEndlessCost", level.EndlessCommonBatchCost);
         row.Read("greatBatchEndlessCost", level.EndlessGreateBatchCost);
         row.Read("batchMissionId", level.EndlessBatchMissiionId);
         row.Read("unlockLevel", level.UnlockLevel);
     }},
    {{Types::Map_AllianceBoss},
     "map_alliance",
     [](Level& level, const Source& row)
     {
         // The enemies go to a field of their own, so this table leaves EnemyIds alone. The
         // readers for Map_DareArea and Map_Festival do likewise, and code that handles all kinds
         // cannot count on EnemyIds.
         row.Read("enemyIds", level.AllianceBossId);
         row.Read("heroTypeLimit", level.AllianceBossHeroTypeLimit);
         row.Read("bossIcon", level.AllianceBossIcon);
         row.Read("quickChat", level.QuickChat);
     }},
    {{Types::Map_Race},
     "map_race",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         row.Read("locations", level.Locations);
         level.BattleSections = SectionsOf(row);
         row.Read("recommendHeros", level.RecommendHeros);
         row.Read("npc", level.NPC);
         row.Read("buff", level.Buff);
         row.Read("sweepParams", level.SweepParams);
         row.Read("heroTypeLimit", level.HeroTypeLimit);
         row.Read("NPCAttributeRatio", level.NPCAttributeRatio);
     }},
    {{Types::Map_Profession},
     "map_profession",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         row.Read("locations", level.Locations);
         level.BattleSections = SectionsOf(row);
         // The same column name as in map_endless, but another field: each reader decides for
         // itself where a column goes.
         row.Read("reward", level.ProfessionChallengeBoxReward);
         row.Read("starLevel", level.StarLevel);
         row.Read("scoreParams", level.ProfessionChallengePointMod);
         row.Read("professionNPC", level.ProfessionNPC);
         row.Read("NPCAttributeRatio", level.NPCAttributeRatio);
     }},
    {{Types::Map_Teach},
     "map_teach",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         level.BattleSections = SectionsOf(row);
         row.Read("locations", level.Locations);
         row.Read("playerTeam", level.PlayerTeam);
         row.Read("teachNpc", level.TeachNpc);
         row.Read("rewards", level.TeachRewardNum);
         row.Read("teachUnlockMissionId", level.UnlockMissionId);
         // Shares UnlockLevel with the general, endless and ultimate tables, though their column
         // is called "unlockLevel".
         row.Read("teachUnlockLevel", level.UnlockLevel);
         row.Read("orderId", level.OrderId);
         row.Read("texture", level.Texture);
     }},
    {{Types::Map_DareArea},
     "map_dark_area",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.DarkAreaHeroID);
         row.Read("leaderRewards", level.DarkAreaRootReward);
         row.Read("supporterRewards", level.DarkAreaHelpReward);
         row.Read("normalRewards", level.DarkAreaNormalReward);
         row.Read("extraRewards", level.DarkAreaExterReward);
         row.Read("recommendHeros", level.DarkAreaSupportHeroIDs);
         row.Read("quickChatIDs", level.QuickChat);
         row.Read("cid", level.DarkAreaHeroCID);
         // A check reads this table for levels of every kind, so there may be no enemies to log,
         // and LogDarkArea() would throw on the empty list.
         if (!row.IsCheck())
         {
             LogDarkArea(level);
         }
     }},
    {{Types::Map_World_Boss},
     "map_world_boss",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         row.Read("normalRewards", level.NormalRewards);
         row.Read("energy", level.Energy);
         row.Read("playerXP", level.PlayerXP);
         // Only the location is set here. BattleSections is not filled for this kind, nor for the
         // other two that use oneLocation.
         level.Locations = oneLocation;
     }},
    {{Types::Map_UltimateTraining},
     "map_ultimate",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         // The heroes land in PlayerTeam, the field that map_teach fills from "playerTeam".
         row.Read("heroIds", level.PlayerTeam);
         row.Read("unlockLevel", level.UnlockLevel);
         row.Read("starRules", level.StarRules);
         row.Read("starReward1", level.TrainingStarReward1);
         row.Read("starReward2", level.TrainingStarReward2);
         row.Read("starReward3", level.TrainingStarReward3);
         row.Read("icon", level.TrainingHeadIcon);
         level.Locations = oneLocation;
     }},
    {{Types::Map_RaceChallenge},
     "map_race_challenge",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         row.Read("npc", level.NPC);
         level.Locations = oneLocation;
         row.Read("heroRole", level.HeroRole);
         row.Read("bossIcon", level.BossIcon);
         row.Read("quickChat", level.QuickChat);
     }},
    {{Types::Map_AllianceTeam},
     "map_alliance_team",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.EnemyIds);
         // Goes to PreId, as for Map_HolyTemple, while map_general puts its "preId" into
         // PreLevelID. Code that looks for the level before this one has to choose the field by
         // kind.
         row.Read("preId", level.PreId);
         row.Read("minPlayerLevel", level.MinPlayerLevel);
         row.Read("normalRewards", level.NormalRewards);
         row.Read("firstRewards", level.FirstWinRewards);
         row.Read("quickChat", level.QuickChat);
         row.Read("recommend", level.Recommend);
         row.Read("icon", level.Icon);
         row.Read("rewardCount", level.RewardCount);
     }},
    {{Types::Map_HolyTemple},
     "map_holy_temple",
     [](Level& level, const Source& row)
     {
         row.Read("playerMode", level.PlayerMode);
         row.Read("minPlayerLevel", level.MinPlayerLevel);
         row.Read("preId", level.PreId);
         row.Read("enemyIds", level.EnemyIds);
         row.Read("locations", level.Locations);
         row.Read("chapterId", level.ChapterId);
         row.Read("level", level.Level);
         row.Read("starBox1", level.StarBox1);
         row.Read("starBox2", level.StarBox2);
         row.Read("starBox3", level.StarBox3);
         // The seven reward columns have fields of their own, and this table does not fill the
         // plain NormalRewards.
         row.Read("normalRewards1", level.NormalRewards1);
         row.Read("normalRewards2", level.NormalRewards2);
         row.Read("normalRewards3", level.NormalRewards3);
         row.Read("normalRewards4", level.NormalRewards4);
         row.Read("normalRewards5", level.NormalRewards5);
         row.Read("normalRewards6", level.NormalRewards6);
         row.Read("normalRewards7", level.NormalRewards7);
         row.Read("starRules", level.StarRules);
         row.Read("quickChat", level.QuickChat);
         row.Read("icon", level.Icon);
         row.Read("showReward", level.ShowReward);
         row.Read("recommend", level.Recommend);
     }},
    {{Types::Map_Festival},
     "map_festival",
     [](Level& level, const Source& row)
     {
         row.Read("enemyIds", level.FestivalEnemyIDs);
         row.Read("minMemberLimit", level.FestivalMissionJoinLimit);
         row.Read("chatIds", level.QuickChat);
         // Replaces the 1 that Complete() sets before any detail table is read.
         row.Read("difficultType", level.DefficultType);
     }},
};

} // namespace

/// Without a default: the compiler names a kind of level that is missing.
LevelBattles GetBattles(MapLevelTypes level)
{
    using Modules = BattleModules;
    // A kind may name an own battle, a served one, both or neither, and a member left out keeps
    // its default. Map_Secret uses one module for both, while Map_HolyTemple has a different one
    // for each. Callers must therefore expect either member to be unset.
    switch (level)
    {
    case Types::None:
    case Types::Map_General:
    case Types::Map_Elite:
    case Types::Map_Resources: // its own table says which
        return {};
    case Types::Map_Arena:
        return {.own = Modules::PVE_Arena};
    case Types::Map_Secret:
        return {.own = Modules::PVE_BIG_SECRET, .served = Modules::PVE_BIG_SECRET};
    case Types::Map_Crusade_Monster:
        return {.own = Modules::PVE_Crusade_Monster};
    case Types::Map_Crusade_Hero:
        return {.own = Modules::PVE_Crusade_Hero};
    case Types::Map_Training:
        return {.own = Modules::PVE_Training};
    case Types::Map_BossChallenge:
        return {.own = Modules::PVE_BOSS_CHALLENGE};
    case Types::Map_EndlessChallenge:
        return {.own = Modules::PVE_ENDLESS_CHALLENGE};
    case Types::Map_Race:
        // Map_Race goes with the names of the ultimate challenge, here and in GetOpeningSetting().
        // The RaceChallenge names belong to Map_RaceChallenge, so the two are easily mixed up.
        return {.own = Modules::PVE_UltimateChallenge};
    case Types::Map_Profession:
        return {.own = Modules::PVE_ProfessionChallenge};
    case Types::Map_Teach:
        return {.own = Modules::PVE_Teach};
    case Types::Map_World_Boss:
        return {.own = Modules::PVE_World_Boss};
    case Types::Map_UltimateTraining:
        return {.own = Modules::PVE_UltimateTraining};
    case Types::Map_RaceChallenge:
        return {.own = Modules::PVE_RaceChallenge};
    case Types::Map_HolyTemple:
        return {.own = Modules::PVE_Holy_Temple, .served = Modules::MPVE_Holy_Temple};
    case Types::Map_Team_Instance:
        return {.served = Modules::MPVE_Team_Instance};
    case Types::Map_Team3p_Instance:
        return {.served = Modules::MPVE_Random_Instance};
    case Types::Map_AllianceBoss:
        return {.served = Modules::MPVE_ALLIANCEBOSS};
    case Types::Map_RPVP:
        return {.served = Modules::PVP_RealTime};
    case Types::Map_DareArea:
        return {.served = Modules::MPVE_Dark_Area};
    case Types::Map_AllianceTeam:
        return {.served = Modules::MPVE_Alliance_Team};
    case Types::Map_Festival:
        return {.served = Modules::MPVE_Festival_Instance};
    }
    return {}; // a kind that this build doesn't know
}

/// Without a default, as above.
std::string GetOpeningSetting(MapLevelTypes level)
{
    // Gives the name of a setting, not the level itself. An empty string means that the kind has
    // no setting of its own here, and callers must test for it before looking anything up.
    switch (level)
    {
    case Types::Map_Arena:
        return "arenaUnlockLevel";
    case Types::Map_Team_Instance:
        return "teamInstanceZoneUnlockLevel";
    case Types::Map_Secret:
        return "secretMissionUnlockLevel";
    case Types::Map_Crusade_Monster:
    case Types::Map_Crusade_Hero:
        return "crusadeUnlockLevel";
    case Types::Map_BossChallenge:
        return "bossMissionUnlockLevel";
    case Types::Map_EndlessChallenge:
        return "endlessMissionUnlockLevel";
    case Types::Map_AllianceBoss:
        return "allianceUnlockLevel";
    case Types::Map_RPVP:
        return "moduleUnlockLevelRankMatch";
    case Types::Map_Race:
        // The string is a key and must be spelled exactly as the setting is, so don't change it
        // here alone.
        return "ulitimateChallengeUnlockLevel";
    case Types::Map_Profession:
        return "professionChallengeUnlockLevel";
    case Types::Map_World_Boss:
        return "worldBossUnlockLevel";
    case Types::Map_RaceChallenge:
        return "raceChallengeUnlockLevel";
    case Types::None:
    case Types::Map_General:
    case Types::Map_Elite:
    case Types::Map_Resources: // each kind of cart has its own
    case Types::Map_Training:
    case Types::Map_Teach:
    case Types::Map_UltimateTraining:
    case Types::Map_HolyTemple:
    case Types::Map_Team3p_Instance:
    case Types::Map_DareArea:
    case Types::Map_AllianceTeam:
    case Types::Map_Festival:
        return "";
    }
    // Reached only with a number that none of the cases names.
    return "";
}

Client::Record::IntRows MapLevelItem::OtherIdsOf(const IntRows& cell)
{
    // Works on a copy because the cell is const; rows of other kinds pass through unchanged.
    IntRows ids = cell;
    for (Ints& row : ids)
    {
        // The table counts from 1 what this kind of row names.
        if (!row.empty() && row[0] == 4)
        {
            // Row {4, 3, 7, 2} becomes {4, 2, 7, 1}: the second and fourth numbers drop by one,
            // the third stays. A row that starts with 4 needs at least four numbers, or at()
            // throws.
            --row.at(1);
            --row.at(3);
        }
    }
    return ids;
}

void MapLevelItem::Complete(Client::RecordSource& source)
{
    // Has to come before the loop, or it would overwrite the value that map_festival reads.
    DefficultType = 1;
    for (const DetailTable& table : detailTables)
    {
        // MapType must be filled by now, since it picks the table. A check ignores it and reads
        // every table, so that all their columns are covered whatever kind the level is.
        if (source.IsCheck() ||
            std::find(table.types.begin(), table.types.end(), MapType) != table.types.end())
        {
            table.read(*this, source.In(table.name));
        }
    }
}

} // namespace TavGamePlay

// The list is kept by hand. A new kind has to be added here, to both switches above and, if it has
// a detail table, to detailTables.
DESCRIBE_ENUM(TavGamePlay::MapLevelTypes, None, Map_General, Map_Elite, Map_Arena, Map_Team_Instance,
              Map_Team3p_Instance, Map_Secret, Map_Crusade_Monster, Map_Crusade_Hero, Map_Training,
              Map_Resources, Map_BossChallenge, Map_EndlessChallenge, Map_AllianceBoss, Map_RPVP, Map_Race,
              Map_Profession, Map_Teach, Map_DareArea, Map_World_Boss, Map_UltimateTraining,
              Map_RaceChallenge, Map_AllianceTeam, Map_HolyTemple, Map_Festival)
DESCRIBE(TavGamePlay::SubSectionInfo)
{
    // The string is the name under which the member is described, so renaming the member alone
    // leaves that name as it was.
    Field("Type", &Self::Type);
    Field("TypeValue", &Self::TypeValue);
}
