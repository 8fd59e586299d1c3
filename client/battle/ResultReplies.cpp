/*
 * Writes the outcome of a finished fight into the player's stored data and hands back the Json
 * that the end panel is shown. The merge named by the route runs once the server has accepted the
 * result, or with an empty object when there is no server, and works from the level, status, stars
 * and escape flag that the sender already holds. Fields of the answer replace stored ones only
 * where they are present, while most progress, records and counts are worked out here. Old values
 * are read before they are overwritten, because several rules compare the new level with the old
 * progress.
 */
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/ResultSender.h"
#include "client/config/BinLoader.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/BonusRecords.h"
#include "client/records/ChallengeRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Text.h"

/// What a result changes in the player's data, before the server next sends them.
namespace TavGamePlay
{

using Client::IntOf;
using Client::Services;
using Engine::Concat;
using Engine::Json;
using Engine::ToText;

namespace
{

// The mask with its three lowest bits set, 1 + 2 + 4 = 7. Ordinary missions and resource levels
// keep no star entry for a level that has reached it.
constexpr int allStars = 7;

Client::DataCenterManager& Data()
{
    return Client::DataCenterManager::GetInstance();
}

/// The very one that is stored, so that changes are seen; a new one where the server has sent none.
Json GetObject(std::string_view path)
{
    const Json stored = Data().GetUserDataByKey(path);
    return stored.IsObject() ? stored : Json::Object();
}

// Counts up from the stored number, for counters that the merges keep themselves instead of taking
// them from the answer.
void Raise(std::string_view path, int by)
{
    Data().UpdateUserDataByKey(path, Data().GetNumberByKey(path) + by);
}

/// What the answer lacks stays as it was: without a server nobody says anything.
void TakeOver(std::string_view path, const Json& data, const char* name)
{
    if (data.Has(name))
    {
        Data().UpdateUserDataByKey(path, data[name]);
    }
}

// Masks are compared by how many stars they hold, not as numbers: mask 4 is greater than mask 3
// but stands for one star against two.
int CountStars(int mask)
{
    return ClientBattleManager::GetBattleStarCountByStarLevel(mask);
}

/// As many stars as are kept of the level, or more; of one that has none kept, whether it is won for the
/// first time.
bool IsBest(int starLevel, const Json& stars, const std::string& level, bool isFirst)
{
    return stars.Has(level) ? CountStars(starLevel) >= CountStars(IntOf(stars[level])) : isFirst;
}

/// How hard a level of the profession challenge is among those of its day.
int GetLevelDifficulty(int levelId)
{
    int difficulty = 1;
    for (const int id : Client::BinLoader::GetInstance().GetIdsOf(ProfessionDailyItem::Table))
    {
        const auto record = Client::StaticConfigManager::GetInstance().GetProfessionDailyItemByItemID(id);
        // The place in MissionIds is the measure, counted from 0: in a list of 501, 502, 503 the
        // level 503 gives 2. A level that no record lists keeps the 1 set above, and if several
        // records list it the last one read decides.
        const auto found = std::ranges::find(record->MissionIds, levelId);
        if (found != record->MissionIds.end())
        {
            difficulty = static_cast<int>(found - record->MissionIds.begin());
        }
    }
    return difficulty;
}

/// The next boss is open to the player.
bool CheckBossChallengeUnlockHero(int levelId)
{
    // Joins the boss levels of the chapters into one sequence, in the order in which the table
    // gives its ids, so that the last boss of one chapter is followed by the first of the next.
    std::vector<int> bosses;
    for (const int id : Client::BinLoader::GetInstance().GetIdsOf(Client::MapChapterItem::Table))
    {
        const auto& levels =
            Client::StaticConfigManager::GetInstance().GetMapChapterItemByItemId(id)->BossLevel;
        bosses.insert(bosses.end(), levels.begin(), levels.end());
    }
    const auto found = std::ranges::find(bosses, levelId);
    if (found == bosses.end())
    {
        return false;
    }
    // The last boss has no successor and is tested against its own requirements instead.
    const int next = std::next(found) != bosses.end() ? *std::next(found) : *found;
    const auto level = Client::StaticConfigManager::GetInstance().GetMapLevelItemByItemID(next);
    // Places in this list match those in PreLevelID; place 0 is skipped. With a PreLevelID of 0,
    // 120, 0, 3 the player needs a progress of at least 120 and a bossProgress of at least 3,
    // while a 0 asks for nothing.
    constexpr const char* progress[] = {"", "progress", "eliteProgress", "bossProgress"};
    const Json mission = GetObject("user_mission");
    for (size_t i = 1; i < std::min(level->PreLevelID.size(), std::size(progress)); ++i)
    {
        if (IntOf(mission[progress[i]]) < level->PreLevelID[i] && level->PreLevelID[i] != 0)
        {
            return false;
        }
    }
    return true;
}

} // namespace

// The answer gives levels and experience as totals, not as gains, so they are set and not added.
// Heroes that the player's data do not know are passed over.
void ResultSender::RaiseHeroes(const Json& data) const
{
    for (const Json& hero : data["heros"].Items())
    {
        const auto own = Client::InstanceDataManager::GetInstance().GetHeroByInstanceID(IntOf(hero["cid"]));
        if (own)
        {
            own->SetLevel(IntOf(hero["level"]));
            own->XP = IntOf(hero["xp"]);
        }
    }
}

void ResultSender::CountAttacks(const Json& data) const
{
    TakeOver(Concat("user_mission&&attackCount&&", client.CurrentLevelId), data, "attackCount");
}

// The merges call this last, when progress and stars are already stored, so that a listener that
// reads them finds the new state.
void ResultSender::PostMissionComplete() const
{
    using TavNotification::NotificationCenter;
    NotificationCenter::GetInstance().Announce(TavNotification::Events::LUA_EVENT_MISSION_COMPLETE,
                                               NotificationCenter::Array(battle.GetLevel().ItemID));
}

Json ResultSender::MergeMission(const Json& data)
{
    if (!IsWon())
    {
        return data;
    }
    RaiseHeroes(data);
    const int level = client.CurrentLevelId;
    const MapLevelTypes type = battle.GetLevel().MapType;
    // Elite and general levels each have a progress of their own. Other map types leave progress
    // at 0 and raise no count, and a level with a positive id then passes as a first win in the
    // star rule.
    const char* const path = type == MapLevelTypes::Map_Elite     ? "user_mission&&eliteProgress"
                             : type == MapLevelTypes::Map_General ? "user_mission&&progress"
                                                                  : nullptr;
    const int progress = path != nullptr ? Data().GetNumberByKey(path) : 0;
    // The local progress keeps its old value after this block, because the star rule needs it to
    // know a first win. With 105 stored, winning 106 stores 106 and raises finishBattleCount, yet
    // progress < level still holds below.
    if (path != nullptr && progress < level)
    {
        Raise("user_mission&&finishBattleCount", 1);
        Data().UpdateUserDataByKey(path, level);
    }
    // Only levels that still lack a star have an entry.
    const Json stars = GetObject("user_mission&&starLevel");
    const std::string key = ToText(level);
    // A level without an entry is either new or already full. Winning 106 first with mask 5 adds
    // an entry and a later 7 removes it; a further win with 5 finds neither an entry nor a first
    // win, so the full level is not marked as lacking again.
    if (IsBest(starLevel, stars, key, progress < level))
    {
        Json changed = stars;
        if (starLevel == allStars)
        {
            changed.Remove(key);
        }
        else
        {
            changed.Set(key, starLevel);
        }
        Data().UpdateUserDataByKey("user_mission&&starLevel", changed);
    }
    CountAttacks(data);
    PostMissionComplete();
    return data;
}

// Unlike in MergeMission, a full mask stays in the star list as 7 instead of being removed.
Json ResultSender::MergeBossChallenge(const Json& data)
{
    if (!IsWon())
    {
        return data;
    }
    RaiseHeroes(data);
    const int level = client.CurrentLevelId;
    const int progress = Data().GetNumberByKey("user_mission&&bossProgress");
    Json stars = GetObject("user_mission&&starLevel");
    const std::string key = ToText(level);
    if (IsBest(starLevel, stars, key, progress < level))
    {
        stars.Set(key, starLevel);
        Data().UpdateUserDataByKey("user_mission&&starLevel", stars);
    }
    if (battle.GetLevel().MapType == MapLevelTypes::Map_BossChallenge && progress < level)
    {
        Data().UpdateUserDataByKey("user_mission&&bossProgress", level);
    }
    CountAttacks(data);
    // Must follow the write of bossProgress: the check reads user_mission, and the boss just
    // beaten may be what the next one asks for.
    Data().UpdateUserDataByKey("boss_challenge_isUnlockHero", CheckBossChallengeUnlockHero(level));
    PostMissionComplete();
    return data;
}

// Gives back nothing, as the crusade panel takes no values. After an escape the grid and the buffs
// stay as they were.
Json ResultSender::MergeCrusade(const Json& data)
{
    if (!isEscape)
    {
        TakeOver(Concat("crusadeData&&sceneInfo&&", client.CrusadeGridID), data, "grid");
        TakeOver("crusadeData&&buffs", data, "buffs");
    }
    return {};
}

Json ResultSender::MergeTraining(const Json& data)
{
    if (IntOf(data["type"]) == 1)
    {
        TakeOver("trainingData&&changeTask&&sellBuffs", data, "sellBuffs");
    }
    TakeOver("trainingData&&type", data, "type");
    return {};
}

Json ResultSender::MergeResources(const Json& data)
{
    if (isEscape)
    {
        return data;
    }
    // The four modules share this merge; the text is the key under which resourcesMission keeps
    // the entry of each.
    const std::pair<BattleModules, const char*> types[] = {{BattleModules::PVE_Resources_Coin, "1"},
                                                           {BattleModules::PVE_Resources_EXP, "2"},
                                                           {BattleModules::PVE_Resources_Talent, "3"},
                                                           {BattleModules::PVE_Resources_Dust, "4"}};
    const auto* const type =
        std::ranges::find(types, battle.module, &std::pair<BattleModules, const char*>::first);
    const int level = client.CurrentLevelId;
    const std::string key = ToText(level);
    Json mission = GetObject("user_mission");
    Json all = mission["resourcesMission"].IsObject() ? mission["resourcesMission"] : Json::Object();
    if (all.Has(type->second))
    {
        // Relies on entry sharing its object with all, so that changes to it need no writing back.
        // The stars may be a new object and are therefore set into entry at the end.
        Json entry = all[type->second];
        entry.Set("count", IntOf(entry["count"]) + 1);
        Json stars = entry["starLevel"].IsObject() ? entry["starLevel"] : Json::Object();
        // Without a star entry the record tells whether the level is new. With a record of 3,
        // level 4 ended with mask 3 raises the record to 4 and keeps the mask; a later 7 removes
        // that entry.
        if (!stars.Has(key))
        {
            if (IntOf(entry["record"]) < level && starLevel != 0)
            {
                entry.Set("record", level);
                if (starLevel != allStars)
                {
                    stars.Set(key, starLevel);
                }
            }
        }
        else if (starLevel == allStars)
        {
            stars.Remove(key);
        }
        entry.Set("starLevel", stars);
    }
    else
    {
        // The first attempt of this kind creates the entry. Mask 0 leaves the record at 0, so that
        // a later success can still raise it.
        Json stars = Json::Object();
        if (starLevel != 0 && starLevel != allStars)
        {
            stars.Set(key, starLevel);
        }
        all.Set(type->second, Json::Object({{"type", type->second},
                                            {"count", 1},
                                            {"starLevel", stars},
                                            {"record", starLevel != 0 ? level : 0}}));
    }
    mission.Set("resourcesMission", all);
    Data().UpdateUserDataByKey("user_mission", mission);
    Data().UpdateUserDataByKey("user_mission&&resourcesMission", all);
    return data;
}

Json ResultSender::MergeUltimateChallenge(const Json& data)
{
    constexpr int keepsHeroes = 2; // a buff that lets them fight again
    // Stored after a loss too: 1 for a win, 2 for any other end.
    Data().UpdateUserDataByKey("RaceChallengeData&&result", GetResult());
    using Client::StaticConfigManager;
    const auto buff = StaticConfigManager::GetInstance().FindChosen(
        &StaticConfigManager::GetRaceBuffItemByItemID, Data().GetNumberByKey("RaceChallengeData&&buff"));
    // After a win the team's heroes are marked as used under their ids, unless the chosen buff is
    // of the type that spares them. Where no buff is found, they are marked.
    if (IsWon() && !(buff && buff->Type == keepsHeroes))
    {
        Json used = GetObject("race_mission&&usedHero");
        for (const int id : Services::player->PlayerTeamIds)
        {
            used.Set(ToText(id), 1);
        }
        Data().UpdateUserDataByKey("race_mission&&usedHero", used);
    }
    return data;
}

Json ResultSender::MergeProfession(const Json& data)
{
    if (IsWon())
    {
        const int level = client.CurrentLevelId;
        // Equal difficulty is enough, so among equally hard levels the latest win is kept.
        if (GetLevelDifficulty(level) >=
            GetLevelDifficulty(Data().GetNumberByKey("profession_mission&&bestRecord")))
        {
            Data().UpdateUserDataByKey("profession_mission&&bestRecord", level);
        }
        Raise("profession_mission&&attackCount", 1);
    }
    TakeOver("profession_mission&&winRecord", data, "winRecord");
    return data;
}

Json ResultSender::MergeHolyTemple(const Json& data)
{
    const std::string key = ToText(client.CurrentLevelId);
    Json all = GetObject("holy_temple&&starLevel");
    Json entry = all[key];
    // Of the four numbers kept for a level, only the first is written here. A missing or empty
    // list is created even for mask 0; otherwise the mask is replaced if it holds at least as many
    // stars.
    if (!entry.IsArray() || entry.Size() == 0)
    {
        all.Set(key, Json::Array({starLevel, 0, 0, 0}));
        Data().UpdateUserDataByKey("holy_temple&&starLevel", all);
    }
    else if (CountStars(starLevel) >= CountStars(IntOf(entry.At(0))))
    {
        entry.SetAt(0, starLevel);
        Data().UpdateUserDataByKey("holy_temple&&starLevel", all);
    }
    Json buffs = GetObject("holy_temple&&batchMissionBuff");
    const std::string chapter = ToText(battle.GetLevel().ChapterId);
    if (IntOf(buffs[chapter]) == 0)
    {
        buffs.Set(chapter, 1);
        Data().UpdateUserDataByKey("holy_temple&&batchMissionBuff", buffs);
    }
    return data;
}

Json ResultSender::MergeArena(const Json& data)
{
    Json arena = GetObject("user_arena2");
    Json shown = data;
    // Must come before the loop, which overwrites point: with 1200 stored and 1225 in the answer,
    // the panel gets lastPoint 1200 beside myPoint 1225.
    shown.Set("lastPoint", arena["point"]);
    constexpr std::pair<const char*, const char*> told[] = {{"rank", "rank"},
                                                            {"point", "myPoint"},
                                                            {"topPoint", "topPoint"},
                                                            {"lastBattleTime", "lastBattleTime"}};
    for (const auto& [own, name] : told)
    {
        if (data.Has(name)) // nobody counts in a game without a server
        {
            arena.Set(own, data[name]);
        }
    }
    arena.Set("battleCount", IntOf(arena["battleCount"]) + 1);
    // A battleResult of 1 adds two daily points and any other adds one: 5 becomes 7 or 6.
    arena.Set("dailyPoint", IntOf(arena["dailyPoint"]) + (IntOf(data["battleResult"]) == 1 ? 2 : 1));
    Data().UpdateUserDataByKey("user_arena2", arena);
    return shown;
}

} // namespace TavGamePlay
