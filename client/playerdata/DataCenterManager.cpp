/*
 * Keeps the player's data as one JSON tree and turns server replies into changes of that tree, of
 * objects built from it, and into events. InitGameData wipes the previous account and hands the
 * reply to UpdateGameData, which passes it member by member to DoUpdateGameDataJob; there the
 * shape may refuse a value, and the key decides whether it is stored or built into objects. Later
 * changes are merged by the Update methods, which write through UpdateUserDataByKey, where a
 * registered path posts its event. Json values are handles, so changing a value that was read from
 * the tree changes the tree, and several methods count on that.
 */
#include "client/playerdata/DataCenterManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/ServerNotes.h"
#include "client/base/Services.h"
#include "client/config/BinLoader.h"
#include "client/config/ConfigTable.h"
#include "client/config/JsonLoader.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/KeyPath.h"
#include "client/playerdata/Player.h"
#include "client/records/Record.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/script/CoreBindLua.h"
#include "engine/core/Describe.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"

namespace Client
{

using Engine::Json;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

/// Some servers write an object that has no members as a list.
bool IsEmptyList(const Json& value)
{
    return value.IsArray() && value.Size() == 0;
}

/// A step from one value to the member of it; a number, text or array on the way is a mistake in the key.
Json Step(const Json& from, std::string_view name)
{
    if (IsEmptyList(from))
    {
        // A list without members counts as an object without members, so a read through it ends in
        // null and not in the error below.
        return nullptr;
    }
    if (!from.IsNull() && !from.IsObject() && from.GetKind() != Json::Kind::Empty)
    {
        throw Engine::JsonError(Engine::Concat("the player's data has no member \"", name, "\" there"));
    }
    return from[name];
}

} // namespace

DataCenterManager& DataCenterManager::GetInstance()
{
    static DataCenterManager instance;
    return instance;
}

Json DataCenterManager::GetUserDataByKey(std::string_view key) const
{
    const KeyPath path(key);
    Json value = userData;
    // Stops at the first null, so a path that leads through something missing gives null without
    // an error. For "player_info&&level" the first step takes player_info from the root, the
    // second takes level from that.
    for (size_t i = 0; i < path.Count() && !value.IsNull(); ++i)
    {
        value = Step(value, path[i]);
    }
    return value;
}

int DataCenterManager::GetNumberByKey(std::string_view key) const
{
    return IntOf(GetUserDataByKey(key));
}

void DataCenterManager::UpdateUserDataByKey(std::string_view key, Json data)
{
    const KeyPath path(key);
    Json value = userData;
    // Walks to the parent of the last name only, so "a&&b&&c" makes or enters a and b, and c is
    // set below. The handle `value` points into the tree, which is why setting on it changes
    // userData.
    for (size_t i = 0; i + 1 < path.Count(); ++i)
    {
        const Json next = value[path[i]];
        if (next.IsNull() || IsEmptyList(next)) // what the player did not have until now
        {
            value.Set(path[i], Json::Empty());
        }
        // Read again from the parent, because `next` is still the old null or empty list when a
        // new object has just been put there.
        value = value[path[i]];
    }
    value.Set(path.Last(), std::move(data));

    // The lookup takes the whole key as text: writing "user_task&&7" does not post the event of
    // "user_task", nor the other way round. Callers that change a member in place therefore write
    // the parent path once more.
    if (const auto event = igbEvents.find(std::string(key)); event != igbEvents.end())
    {
        NotificationCenter::GetInstance().AnnounceChange(event->second);
    }
}

void DataCenterManager::ForgetAccount()
{
    // PlayerInfo is not reset here: the scripts may already have set it for the new account, so
    // InstanceDataManager empties it at log-out instead.
    userData.Clear();
    igbEvents.clear();
    // A new array, so that reports of the next account are not appended to a value that someone
    // may still hold from the last one.
    arenaReport = Json::Array();
    teamInfo = nullptr;
    ArenaReportCount = 0;
    IsDarkAreaComing = 0;
    LastHolyStoneId = 0;
    IsPlayerLevelUp = false;
    FunctionList.clear();
    UserActivity.clear();
    if (Services::player)
    {
        Services::player->AllHeros.clear();
    }
}

void DataCenterManager::InitGameData(const Json& data)
{
    // Checked before anything is forgotten, so a reply of the wrong kind leaves the present data
    // as it was.
    if (!data.IsObject())
    {
        throw Engine::JsonError("the reply to entering the game is no object");
    }
    ForgetAccount();
    // Has to come before UpdateGameData, since each member of the reply goes through shape.Fit.
    shape.Load();
    UpdateGameData(data); // no path has an event yet
    // ForgetAccount has emptied the event map, so the fill above posts no path events. This
    // registers them and posts each once, when the whole reply is in place.
    ConfigIGBEvents();
}

void DataCenterManager::UpdateGameData(const Json& data)
{
    std::set<std::string> tables;
    // Members named in this list are sent in table form and go through JsonLoader::ConvertJson
    // before they are used.
    for (const Json& name : data["tableDataKeys__"].Items())
    {
        tables.insert(name.ToText());
    }
    const auto apply = [&](const std::string& name, const Json& value)
    {
        // Each member has its own guard, so one that throws is left out and the others are still
        // applied.
        Engine::GuardOutside(
            name, [&]
            { DoUpdateGameDataJob(name, tables.contains(name) ? JsonLoader::ConvertJson(value) : value); });
    };
    if (data["user_item"].IsArray()) // all of them: what it doesn't name was used up meanwhile
    {
        // AddInventoryItem sets counts but does not drop what a list leaves out. With items 5 and
        // 6 held and only 5 in the reply, 6 would stay without this.
        InstanceDataManager::GetInstance().Inventory.clear();
    }
    // Heroes last: building one reads the holy stones and other parts of the same reply.
    const std::string heroes = "user_hero";
    for (const auto& [name, value] : data.Members())
    {
        if (name != heroes)
        {
            apply(name, value);
        }
    }
    // A reply without heroes must not get to InitUserHeros, which empties the player's list before
    // it reads the first hero.
    if (data.Has(heroes))
    {
        apply(heroes, data[heroes]);
    }
    // Runs after the heroes and the stored members, as the totals are to be computed from the
    // state after this reply.
    Engine::GuardOutside("what the account gives its heroes",
                         [] { BattleAttributeManager::GetInstance().CalculatePanelTeamAttributes(); });
    // Reads extra_data from the tree, so it has to follow the loop that stores it. It runs for
    // merged replies too, and each run sends the device's information to the server.
    Engine::GuardOutside("the server's settings of the picture", [this] { OverrideGFXConfig(); });
    if (CoreBindLua::GetInstance().IsLuaStartupSuccess)
    {
        CoreBindLua::GetInstance().InitLocalSettings.Try();
    }
}

void DataCenterManager::DoUpdateGameDataJob(const std::string& key, const Json& sent)
{
    // Fit answers null for a value it refuses. A null that the server itself has sent is not a
    // refusal and goes on to the branches below.
    const Json currentData = shape.Fit(key, sent);
    if (currentData.IsNull() && !sent.IsNull())
    {
        return; // the player keeps what he had
    }
    if (key == "player_info")
    {
        UpdatePlayerInfo(currentData);
    }
    else if (key == "user_item")
    {
        UpdateInventory(currentData);
    }
    else if (key == "user_hero")
    {
        InitUserHeros(currentData);
    }
    else if (key == "user_msg")
    {
        // The reply brings the full list of messages, so older reports go first. UpdateUserMsg
        // alone appends, which is what a later single message needs.
        arenaReport.Clear();
        UpdateUserMsg(currentData);
    }
    else if (key == "functionList")
    {
        InitFunctionList(currentData);
    }
    else
    {
        // Only keys that come to this last branch are stored under their own name. The lists of
        // items, heroes, messages and functions live in objects or fields instead, so this method
        // puts nothing in the tree for those names.
        if (key == "user_activity")
        {
            InitUserActivity(currentData);
        }
        else if (key == "user_stone" && currentData.Size() > 0)
        {
            // Takes the id of the last stone in the list as sent, not the highest one. The size
            // check above keeps Size() - 1 from wrapping around on an empty list, which leaves the
            // old id standing.
            LastHolyStoneId = currentData.At(currentData.Size() - 1)["id"].AsInt();
        }
        UpdateUserDataByKey(key, currentData);
    }
}

// Merges member by member, so fields that the server does not mention keep their values.
void DataCenterManager::UpdatePlayerInfo(const Json& info)
{
    auto& bus = NotificationCenter::GetInstance();
    for (const auto& [name, value] : info.Members())
    {
        const std::string path = "player_info&&" + name;
        // Read before the write, since the check for a number and the level-up below both compare
        // with the former value.
        const Json old = GetUserDataByKey(path);
        // A field that holds a number stays as it is when the new value can't be read as one; NaN
        // is the fallback that shows this. Booleans are let through.
        if (old.IsNumber() && !value.IsBool() && std::isnan(value.AsNumber(std::nan(""))))
        {
            Engine::Log::Warning(
                Engine::Concat("the player keeps his ", name, ": the server has sent ", value.Write()));
            continue;
        }
        UpdateUserDataByKey(path, value);
        // Without a former level there is no level-up, so the first fill after ForgetAccount does
        // not count as one. From 10 to 12 announces the pair 10, 12 once; 12 to 12 announces
        // nothing. The flag stays set until ForgetAccount.
        if (name == "level" && !old.IsNull() && IntOf(value) > IntOf(old))
        {
            IsPlayerLevelUp = true;
            bus.Announce(Events::LUA_EVENT_LEVEL_UP, NotificationCenter::Array(IntOf(old), IntOf(value)));
        }
        if (name == "coin")
        {
            bus.AnnounceChange(Events::IGB_EVENT_PLAYER_COIN);
        }
    }
}

void DataCenterManager::UpdateInventory(const Json& list)
{
    if (list.IsNull())
    {
        return;
    }
    for (const Json& item : list.Items())
    {
        // One bad item is left out by itself. The count is the total now held, which
        // AddInventoryItem sets and does not add.
        Engine::GuardOutside("item " + item["itemId"].ToText(),
                             [&] {
                                 InstanceDataManager::GetInstance().AddInventoryItem(item["itemId"].AsInt(),
                                                                                     item["count"].AsInt());
                             });
    }
    // Posted once after the whole list, so listeners find the inventory complete.
    NotificationCenter::GetInstance().AnnounceChange(Events::IGB_EVENT_GET_INVENTORY_ITEM, list);
}

void DataCenterManager::InitUserHeros(const Json& list)
{
    auto* player = Services::player.Get();
    if (player != nullptr)
    {
        // Only the list of ids is emptied. The Hero objects stay registered in
        // InstanceDataManager, so that RenewHero can renew them in place.
        player->AllHeros.clear();
    }
    for (const Json& hero : list.Items())
    {
        if (!InstanceDataManager::GetInstance().RenewHero(hero))
        {
            continue;
        }
        // One that was registered before is not listed by that.
        const int cid = hero["cid"].AsInt();
        // A hero new to the client was already listed by UpdateHeroData, so the search keeps his
        // id from being entered twice. The ids end up in the order of the server's list.
        if (player != nullptr && std::ranges::find(player->AllHeros, cid) == player->AllHeros.end())
        {
            player->AllHeros.push_back(cid);
        }
    }
}

void DataCenterManager::UpdateUserMsg(const Json& list)
{
    constexpr int arenaReportType = 2;
    if (list.IsNull())
    {
        return;
    }
    for (const Json& message : list.Items())
    {
        if (IntOf(message["type"]) == arenaReportType && message["params"].IsObject())
        {
            // This is the message's own params object, not a copy. The time is put into it because
            // the rest of the message is not kept.
            Json report = message["params"];
            report.Set("createTime", message["createTime"]);
            arenaReport.Append(report);
        }
    }
    // Stores the array itself, so later appends and clears show at "arena_report" at once. Writing
    // it again each time posts the event, and puts the new array in place after ForgetAccount.
    UpdateUserDataByKey("arena_report", arenaReport);
}

void DataCenterManager::InitFunctionList(const Json& list)
{
    std::vector<int> ids;
    for (const Json& id : list.Items())
    {
        ids.push_back(IntOf(id));
    }
    // Filled aside and moved in whole, so an exception while the ids are read leaves the former
    // list.
    FunctionList = std::move(ids);
}

void DataCenterManager::InitUserActivity(const Json& activities)
{
    // Groups activity names by type: two activities "a" and "b" of type 3 become one entry of 3
    // with both names. Those without a type are left out here, though the tree still gets them
    // from DoUpdateGameDataJob.
    UserActivity.clear();
    for (const auto& [name, activity] : activities.Members())
    {
        if (!activity.Has("activityType"))
        {
            continue;
        }
        GetOrAdd(UserActivity, IntOf(activity["activityType"])).push_back(name);
    }
}

std::vector<std::string> DataCenterManager::GetActivityListByType(int type) const
{
    const auto* names = FindKey(UserActivity, type);
    return names != nullptr ? *names : std::vector<std::string>();
}

void DataCenterManager::UpdateTask(const Json& update)
{
    Json tasks = GetUserDataByKey("user_task");
    if (tasks.IsNull())
    {
        return; // it says something new of tasks that the player does not have
    }
    for (const auto& [id, fields] : update.Members())
    {
        // A handle to the stored task, so the fields set below change it in place; fields not
        // mentioned stay. Ids that the player does not have are skipped and not created.
        Json task = tasks[id];
        if (task.IsNull())
        {
            continue;
        }
        for (const auto& [name, value] : fields.Members())
        {
            task.Set(name, value);
        }
        UpdateUserDataByKey("user_task&&" + id, task);
    }
    // The tasks are already changed by now; this write is there for the event registered under the
    // parent path.
    UpdateUserDataByKey("user_task", tasks);
    NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_REFRESH_TASK);
}

void DataCenterManager::UpdateAlliance(const Json& update)
{
    for (const auto& [name, value] : update.Members())
    {
        // Replaces each named member whole and leaves the others. A missing user_alliance is made
        // by the first write.
        UpdateUserDataByKey("user_alliance&&" + name, value);
    }
}

void DataCenterManager::UpdateRecipe(const Json& update)
{
    Json recipes = GetUserDataByKey("user_recipe");
    if (recipes.IsNull())
    {
        recipes = Json::Object();
    }
    for (const auto& [name, value] : update.Members())
    {
        recipes.Set(name, value);
    }
    // Recipes that existed were changed in place, so for them this only posts the event. For a
    // player without recipes it is what stores the new object.
    UpdateUserDataByKey("user_recipe", recipes);
}

void DataCenterManager::UpdateSuit(const Json& update)
{
    Json suits = GetUserDataByKey("user_suit");
    if (suits.IsNull())
    {
        suits = Json::Object();
    }
    for (const auto& [name, change] : update.Members())
    {
        if (name == "delete")
        {
            // Builds a new object from the suits that are not named as keys of `change`: with 1, 2
            // and 3 held and 2 to be deleted, 1 and 3 remain. The tree keeps the old object until
            // the write at the end.
            Json kept = Json::Object();
            for (const auto& [id, suit] : suits.Members())
            {
                if (!change.Has(id))
                {
                    kept.Set(id, suit);
                }
            }
            suits = kept;
        }
        else if (name == "update")
        {
            for (const auto& [id, suit] : change.Members())
            {
                // Replaces the suit whole. The parts are handled in the order sent, so an id in
                // both ends up present or gone according to which part comes last.
                suits.Set(id, suit);
            }
        }
    }
    UpdateUserDataByKey("user_suit", suits);
    BattleAttributeManager::GetInstance().RefreshStarSoulAttributes();
}

void DataCenterManager::ConfigIGBEvents()
{
    igbEvents.clear();
    const ConfigTable& table = ConfigTable::Get("igb_events");
    if (table.index < 0)
    {
        return;
    }
    const auto& store = BinLoader::GetInstance();
    for (int row = 0; row < store.GetObjectCount(table.index); ++row)
    {
        const int id = store.GetIntField(table.index, row, table.GetColumn("id").position);
        const std::string path = store.GetString(
            store.GetLMStringField(table.index, row, table.GetColumn("dataStruct").position), table.index);
        if (path.empty())
        {
            continue;
        }
        // The first row with a path keeps it. A later one is logged and its event is not posted
        // here, since emplace does not overwrite.
        if (!igbEvents.emplace(path, id).second)
        {
            Engine::Log::Error(Engine::Concat("igb_events: event ", id, " names \"", path, "\" once more"));
            continue;
        }
        NotificationCenter::GetInstance().AnnounceChange(id);
    }
}

void DataCenterManager::OverrideGFXConfig()
{
    std::optional<std::vector<int>> settings;
    if (const Json overrides = GetUserDataByKey("extra_data&&gfxConfigOverride"); !overrides.IsNull())
    {
        // Tells an empty list of overrides from none: the renderer gets an empty vector for the
        // first and no value for the second.
        settings.emplace();
        for (const Json& value : overrides.Items())
        {
            settings->push_back(value.AsInt());
        }
    }
    const Json info =
        TavRender::LumoplayRenderMasterControlAgent::ApplyDeviceSpecificGraphicsConfig(settings);
    ServerNotes::Sent("connector.playerHandler.commitDeviceInfo",
                      Json::Object({{"deviceInfo", Json::Object({{"gfxFeatureInfo", info}})}}));
}

} // namespace Client

// The quoted names are what the scripts look up, so renaming a C++ member must leave its string as
// it is. GetNumberByKey and ForgetAccount are not listed and stay for C++ alone.
DESCRIBE(Client::DataCenterManager, Engine::Object)
{
    Static("GetInstance", &Self::GetInstance);
    Method("GetUserDataByKey", &Self::GetUserDataByKey);
    Method("UpdateUserDataByKey", &Self::UpdateUserDataByKey);
    Method("InitGameData", &Self::InitGameData);
    Method("UpdateGameData", &Self::UpdateGameData);
    Method("DoUpdateGameDataJob", &Self::DoUpdateGameDataJob);
    Method("UpdatePlayerInfo", &Self::UpdatePlayerInfo);
    Method("UpdateInventory", &Self::UpdateInventory);
    Method("InitUserHeros", &Self::InitUserHeros);
    Method("UpdateUserMsg", &Self::UpdateUserMsg);
    Method("InitFunctionList", &Self::InitFunctionList);
    Method("InitUserActivity", &Self::InitUserActivity);
    Method("UpdateTask", &Self::UpdateTask);
    Method("UpdateAlliance", &Self::UpdateAlliance);
    Method("UpdateRecipe", &Self::UpdateRecipe);
    Method("UpdateSuit", &Self::UpdateSuit);
    Method("ConfigIGBEvents", &Self::ConfigIGBEvents);
    Method("OverrideGFXConfig", &Self::OverrideGFXConfig);
    Method("UpdateTeamInformation", &Self::UpdateTeamInformation);
    Method("GetTeamInfo", &Self::GetTeamInfo);
    // Scripts get no value instead of an empty list when a type has no activities.
    Method(
        "GetActivityListByType",
        +[](Self& self, int type) -> std::optional<std::vector<std::string>>
        {
            auto names = self.GetActivityListByType(type);
            return names.empty() ? std::nullopt : std::optional(std::move(names));
        });
    Field("PlayerInfo", &Self::PlayerInfo);
    Field("ArenaReportCount", &Self::ArenaReportCount);
    Field("IsDarkAreaComing", &Self::IsDarkAreaComing);
    Field("LastHolyStoneId", &Self::LastHolyStoneId);
    Field("IsPlayerLevelUp", &Self::IsPlayerLevelUp);
    Field("FunctionList", &Self::FunctionList);
    Field("UserActivity", &Self::UserActivity);
    Constant("CRUSADEDATA_KEY", Self::CRUSADEDATA_KEY);
    Constant("IZ_MEMBER_INFO", Self::IZ_MEMBER_INFO);
    Constant("IZ_ROOM_INFO", Self::IZ_ROOM_INFO);
    Constant("SECRET_MISSION_KEY", Self::SECRET_MISSION_KEY);
    Constant("RACE_CHALLENGE_SELFDATA_KEY", Self::RACE_CHALLENGE_SELFDATA_KEY);
    Constant("WORLD_BOSS_SELFDATA_KEY", Self::WORLD_BOSS_SELFDATA_KEY);
}
