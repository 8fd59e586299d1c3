/*
 * Takes in what the server sends unasked and turns it into changes of the player's data, steps of
 * the battle and events for the scripts. RegisterListener ties a new client to the table of
 * pushes; each message then goes to the main thread, where Handle logs it and runs its handler
 * under a guard. The end of a battle takes a longer way: it waits until the player has seen the
 * last blow. That of a ranked match may first have to wait for the scene as well, in
 * heldRankMatchEnd, until ExcuteDelayListener takes it out.
 */
#include "client/net/NetWorkEventsListener.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/MaskedText.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/session/SessionClient.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

using Engine::Json;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

// At most one is held, and a later one takes its place. Registering a client or beginning a battle
// drops it.
Json heldRankMatchEnd; // until the battle is loaded

DataCenterManager& Data()
{
    return DataCenterManager::GetInstance();
}

Json Read(std::string_view path)
{
    return Data().GetUserDataByKey(path);
}

/// The object or list at the path, or a new one for what the server has not sent yet.
Json ReadOr(std::string_view path, const Json& otherwise)
{
    const Json found = Read(path);
    return found.IsObject() || found.IsArray() ? found : otherwise;
}

Json MemberOr(const Json& object, std::string_view name, const Json& otherwise)
{
    // The fallback belongs to no parent yet, so a caller who fills it must also Set() it in the
    // object, as the handlers below do.
    return object[name].IsObject() || object[name].IsArray() ? object[name] : otherwise;
}

/// Of what is said only the latest is kept, as much as is shown: a lively channel would grow for as long as
/// the game runs.
void AddLine(Json lines, const Json& line)
{
    // Callers store their own list after this call, so the code counts on copies of a Json list
    // sharing their content.
    constexpr size_t most = 100;
    // A list of 105 loses its oldest 6 and stands at 100 again with the new line. The loop also
    // ends when nothing can be removed.
    while (lines.Size() >= most && lines.RemoveAt(0))
    {
    }
    lines.Append(line);
}

void Append(std::string_view path, const Json& item)
{
    Json list = ReadOr(path, Json::Array());
    list.Append(item);
    // Stored again because ReadOr() may have made the list up.
    Data().UpdateUserDataByKey(path, list);
}

// Listeners get the items as one array, in the order given here, and an empty array when there are
// none.
template <class... Items> void Post(int event, const Items&... items)
{
    NotificationCenter::GetInstance().Announce(event, NotificationCenter::Array(items...));
}

/// Some come as numbers, some as texts.
int EventType(const Json& message)
{
    // 3 and "3" both give 3. A missing or unreadable type gives 0, on which no handler below acts.
    return Engine::ParseInt(message["eventType"].ToText()).value_or(0);
}

/// Some are true, some are 1.
bool IsSet(const Json& flag)
{
    return flag == Json(true) || IntOf(flag) == 1;
}

void OnWish(const Json& wish)
{
    Data().UpdateUserDataByKey("user_sns&&wishList", wish);
    Post(Events::LUA_EVENT_REFRESH_FRIEND_WISH);
}

// Makes up whatever is missing between user_sns and the energy list, then puts each level back
// into the one above: a level that was made up is not part of the player's data until then.
void OnGiveEnergy(const Json& gift)
{
    Json friends = ReadOr("user_sns", Json::Object());
    Json giving = MemberOr(friends, "givingList", Json::Object());
    Json energy = MemberOr(giving, "energy", Json::Array());
    energy.Append(gift);
    giving.Set("energy", energy);
    // Counts on from the stored number, not from the length of the list.
    giving.Set("energyCount", IntOf(giving["energyCount"]) + 1);
    friends.Set("givingList", giving);
    Data().UpdateUserDataByKey("user_sns", friends);
    Data().UpdateUserDataByKey("user_sns&&givingList", giving);
    Post(Events::LUA_EVENT_FRIEND_GIVE_ENERGY);
}

void OnApplyFriend(const Json& applicant)
{
    constexpr int friendNotice = 6;
    Post(Events::LUA_EVENT_DOWN_NPUSH_MSG, friendNotice, applicant);
    Append("user_sns&&applyList", applicant);
    Post(Events::LUA_EVENT_NEW_FRIEND_APPLY);
}

void OnUserMessages(const Json& list)
{
    constexpr int arenaReport = 2;
    for (const Json& message : list.Items())
    {
        // A report with isAttack set is no news and leaves the count alone.
        const bool isNews = IntOf(message["type"]) == arenaReport && !IsSet(message["params"]["isAttack"]);
        Data().ArenaReportCount += isNews ? 1 : 0;
    }
    Data().UpdateUserMsg(list);
}

void OnMail(const Json& mail)
{
    Data().UpdateUserDataByKey("user_mail", mail);
    Post(Events::LUA_EVENT_REFRESH_MAIL);
}

void OnNewData(const Json& message)
{
    // One message may carry several parts. They are applied in this order, each under its own
    // guard, so that one that fails doesn't keep the next from its turn. applyAlliance is only a
    // mark: newApplyNum becomes 1, whatever the message says.
    const std::pair<const char*, void (*)(const Json&)> parts[] = {
        {"user_msg", &OnUserMessages},
        {"wish", &OnWish},
        {"giveEnergy", &OnGiveEnergy},
        {"applyFriend", &OnApplyFriend},
        {"user_mail", &OnMail},
        {"applyAlliance", +[](const Json&) { Data().UpdateUserDataByKey("user_alliance&&newApplyNum", 1); }}};
    for (const auto& [name, apply] : parts)
    {
        if (message.Has(name))
        {
            Engine::GuardOutside(name, [&, act = apply, key = name] { act(message[key]); });
        }
    }
}

// Brings the stored room up to date with one change. The event goes out in any case, even without
// a room or for a type that changes nothing here.
void OnSecretMissionEvent(const Json& message)
{
    constexpr const char* path = DataCenterManager::IZ_ROOM_INFO;
    Json room = Read(path);
    if (room.IsObject()) // no room is made up for a message that comes too late
    {
        // Fetches an object of the room, or puts a new one in, so that what is set in it
        // afterwards belongs to the room.
        const auto object = [&room](const char* name)
        {
            const Json found = MemberOr(room, name, Json::Object());
            room.Set(name, found);
            return found;
        };
        // Type 3 with uid 7 and isReady true sets isReady in membersInfo under "7"; the member's
        // other values stay.
        const auto setOfMember = [&](const char* name)
        {
            Json members = object("membersInfo");
            const std::string uid = message["uid"].ToText();
            const Json member = MemberOr(members, uid, Json::Object());
            Json(member).Set(name, message[name]);
            members.Set(uid, member);
        };
        switch (IntOf(message["type"]))
        {
        case 1:
            Json(object("nodes")).Set(message["nodeId"].ToText(), message["state"]);
            // Not each message of this type has a punishTime or a box. Without the check a missing
            // one would overwrite the stored value.
            if (message.Has("punishTime"))
            {
                room.Set("punishTime", message["punishTime"]);
            }
            if (message.Has("box"))
            {
                setOfMember("box");
            }
            break;
        case 3:
            setOfMember("isReady");
            break;
        case 5:
            setOfMember("heros");
            break;
        default:
            break;
        }
        Data().UpdateUserDataByKey(path, room);
    }
    Post(Events::LUA_EVENT_SECRETMISSIONBATTLE, message);
}

void OnRoomInfoChange(const Json& message)
{
    // Unlike the events sent through Post(), this one carries its argument under a key.
    TavNotification::TavEventArgs arguments;
    arguments.Set(TavNotification::EventKeys::Players, message["players"]);
    NotificationCenter::GetInstance().Announce(Events::ROOM_INFO_CHANGE, arguments);
}

// Files a line under its partner, whose key is suid. The first line makes the entry and gives it
// the name and the avatar; later lines leave these two alone.
void OnPrivateChat(const Json& message)
{
    Json chat = ReadOr("chat", Json::Object());
    Json partners = MemberOr(chat, "private_chat", Json::Object());
    const std::string partner = message["suid"].ToText();
    if (!partners.Has(partner))
    {
        partners.Set(partner, Json::Object({{"chat", Json::Array()},
                                            {"roleName", message["sname"]},
                                            {"avatar", message["avatar"]}}));
    }
    Json lines = MemberOr(partners[partner], "chat", Json::Array());
    AddLine(lines, message);
    // Needed for a list that MemberOr() has made up, which would else be lost with its first line.
    Json(partners[partner]).Set("chat", lines);
    chat.Set("private_chat", partners);
    Data().UpdateUserDataByKey("chat", chat);
    Data().UpdateUserDataByKey("chat&&private_chat", partners);
}

void OnChat(const Json& message)
{
    // The place in this list is channelType less 1, so the order matters: channel 2 goes to
    // zone_chat.
    constexpr std::array lists{"chat&&system_chat", "chat&&zone_chat", "chat&&team_request",
                               "chat&&alliance_chat", "chat&&team_chat"};
    constexpr int privateChat = 6;
    const int channel = IntOf(message["channelType"]);
    if (channel == privateChat)
    {
        OnPrivateChat(message);
    }
    else if (channel >= 1 && channel < privateChat)
    {
        const char* const path = lists[static_cast<size_t>(channel - 1)];
        const Json lines = ReadOr(path, Json::Array());
        AddLine(lines, message);
        Data().UpdateUserDataByKey(path, lines);
    }
    // Scripts hear of each line, also on a channel that no list keeps, such as 0 or 7.
    Post(Events::LUA_EVENT_ONCHAT, message);
}

// Types 1 and 2 go out as JSON text, 3 to 5 as the message itself and 6 with nothing. Listeners
// depend on the form, so a change here needs one there.
void OnTeamEvent(const Json& message)
{
    switch (EventType(message))
    {
    case 1:
        Data().UpdateUserDataByKey("team&&info", message);
        Post(Events::LUA_EVENT_TEAMINFO_CHANGE, message.Write());
        break;
    case 2:
        Services::battleManager->ResetTeamInfo();
        Post(Events::LUA_EVENT_SELF_LEAVE_TEAM, message.Write());
        break;
    case 3:
        Post(Events::LUA_EVENT_PREPARE_COMPLETE, message);
        break;
    case 4:
        Post(Events::LUA_EVENT_TEAM_INVITE, message);
        break;
    case 5:
        Post(Events::LUA_EVENT_CONFIRM_READY, message);
        break;
    case 6:
        Post(Events::LUA_EVENT_BREAK_RANKS);
        break;
    default:
        break;
    }
}

/// How a battle went is told again to who was away, and others may begin one for which he hasn't waited. By
/// now he is in one of his own: that goes on, and the scripts tell him afterwards.
bool IsInAnotherFight()
{
    return Services::battleManager->IsAlone();
}

/// Once the player has seen the last blow.
void TellEnd(BattleEnding::Word word)
{
    Services::serverBattleManager->GetEnding().Hear(std::move(word));
}

// Only 5 and 7 wait for the battle's ending; the other types are passed on at once.
void OnTeamMissionEvent(const Json& message)
{
    switch (EventType(message))
    {
    case 1:
        Post(Events::LUA_EVENT_ROOMINFO_CHANGE, message.Write());
        break;
    case 2:
        Post(Events::LUA_EVENT_MEMBER_SETFORMATION, message.Write());
        break;
    case 3:
        Post(Events::LUA_EVENT_MEMBER_SWITCH_READYSTATE, message.Write());
        break;
    case 4:
        Post(Events::LUA_EVENT_ENTER_BATTLEFIELD);
        break;
    case 5:
        // The word may be heard later, so it holds its own copy of the message and asks about
        // another fight only then. The event is posted even if there is one, and the member info
        // is emptied after that.
        TellEnd(
            [message]
            {
                if (!IsInAnotherFight())
                {
                    Services::serverBattleManager->EndBattle();
                }
                Post(Events::LUA_EVENT_INSTANCE_END, message.Write());
                Data().UpdateUserDataByKey(DataCenterManager::IZ_MEMBER_INFO, nullptr);
            });
        break;
    case 6:
        Post(Events::LUA_EVENT_BATTLE_SETTLE, message.Write());
        break;
    case 7:
        TellEnd(
            [message]
            {
                if (!IsInAnotherFight())
                {
                    // Type 5 has no such step: here the ending is closed as well, before the
                    // battle itself.
                    Services::serverBattleManager->GetEnding().End(nullptr);
                    Services::serverBattleManager->EndBattle();
                }
                Post(Events::LUA_EVENT_INSTANCE_GET_REWARD, message.Write());
            });
        break;
    default:
        break;
    }
}

void OnMatchEvent(const Json& message)
{
    const int type = EventType(message);
    if (type == 1 || type == 2)
    {
        Post(type == 1 ? Events::LUA_EVENT_START_MATCH : Events::LUA_EVENT_FINISH_MATCH, message.Write());
    }
}

void OnRaceChallengeEvent(const Json& message)
{
    const int type = EventType(message);
    if (type >= 1 && type <= 5)
    {
        // Counts on five event numbers in a row: type 1 is the prepare event itself, type 3 the
        // one two places after it.
        Post(Events::LUA_EVENT_RACE_CHALLENG_PREPARE + type - 1, message);
    }
}

void EndRankMatch(const Json& message)
{
    constexpr const char* loading = "RankingBattleLoadingPanel";
    if (UIManager::IsScreenOpen(loading)) // else its end would bring the home scene's buttons back
    {
        UIManager::CloseUIPanelByName(loading, false, false);
    }
    TellEnd(
        [message]
        {
            if (!IsInAnotherFight())
            {
                Services::serverBattleManager->GetEnding().End(nullptr);
            }
            Post(Events::LUA_EVENT_RANK_BATTLE_END, message.Write());
        });
}

// Chooses between now and later: what comes while the scene is loading is held, and
// ExcuteDelayListener() takes it up.
void OnRankMatchEvent(const Json& message)
{
    if (EventType(message) != 1)
    {
        return;
    }
    if (TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress < 1)
    {
        heldRankMatchEnd = message; // the battle is not on the screen yet
    }
    else
    {
        EndRankMatch(message);
    }
}

// A message that comes during a fight of the player's own is dropped here, so that fight keeps its
// data.
void OnBattleEvent(const Json& message)
{
    const int type = EventType(message);
    if ((type == 1 || type == 4) && !IsInAnotherFight())
    {
        heldRankMatchEnd = nullptr; // of the match before
        Services::serverBattleManager->InitBattleData();
        // The guard's false means that the client could not be made. The player then gets a tip,
        // and the failure goes no further.
        if (!Engine::GuardOutside("onBattleEvent",
                                  [&] { Services::serverBattleManager->CreatBattleUDPClient(message); }))
        {
            constexpr const char* unreachable = "startupConnectUDPResult4";
            UIManager::ShowTextTip(DescriptionFormatter::GetInstance().DescFormat(unreachable));
        }
    }
}

void OnAllianceChange(const Json& message)
{
    // Each member is written to its own path, so what the message leaves out keeps its stored
    // value. The flag __cacheEvent concerns the delivery, see OnUpdateCacheEvent(), and is no part
    // of the alliance.
    for (const auto& [name, value] : message["user_alliance"].Members())
    {
        if (name != "__cacheEvent")
        {
            Data().UpdateUserDataByKey("user_alliance&&" + name, value);
        }
    }
}

struct Push
{
    const char* route;
    void (*handle)(const Json&);
};
// A new kind of push needs only a row here. The table has to outlive the clients, whose callbacks
// keep references to its rows.
const Push Pushes[] = {
    {"onNewFriend",
     +[](const Json& message)
     {
         Append("user_sns&&friendList", message);
         Post(Events::LUA_EVENT_NEW_FRIEND, message);
     }},
    {"onSecretMissionEvent", &OnSecretMissionEvent},
    {"onSendMessage", +[](const Json&) {}}, // for the log
    {"onRoomInfoChange", &OnRoomInfoChange},
    {"onNewData", &OnNewData},
    {"onChat", &OnChat},
    {"onTeamEvent", &OnTeamEvent},
    {"onTeamMissionEvent", &OnTeamMissionEvent},
    {"onMatchEvent", &OnMatchEvent},
    {"onRaceChallengeEvent", &OnRaceChallengeEvent},
    {"onRankMatchEvent", &OnRankMatchEvent},
    {"onBattleEvent", &OnBattleEvent},
    {"onServerTimeDelayTick",
     +[](const Json& message) { Services::serverBattleManager->SyncServerDelayTime(message); }},
    {"onAllianceItemDonate",
     +[](const Json& message) { Post(Events::LUA_EVENT_ALLIANCE_ITEM_DONATE, message); }},
    {"onFriendInfo", +[](const Json& message) { Post(Events::LUA_EVENT_FRIEND_INFO, message); }},
    {"onAllianceChange", &OnAllianceChange},
};

void Handle(const Push& push, const Json& message)
{
    // Masking copies the whole message, so it is done only for a log that is on.
    if (Engine::Log::IsOn())
    {
        Engine::Log::Info(Engine::Concat(push.route, " ", MaskedText(message)));
    }
    // Keeps the trouble with one message from reaching the main thread's other jobs.
    Engine::GuardOutside(push.route, [&] { push.handle(message); });
}

} // namespace

// Has to run for each new client, before it connects, as GameLink::Open() does.
void NetWorkEventsListener::RegisterListener(SessionClient& client)
{
    heldRankMatchEnd = nullptr;
    client.onCommon([](const Json& message)
                    { DoOnMainThread::ExecuteOnMainThread([message] { OnUpdateCacheEvent(message); }); });
    for (const Push& push : Pushes)
    {
        // The message is copied, since the job may run after this callback has returned; the row
        // may be held by reference, as it stays.
        client.on(push.route, [&push](const Json& message)
                  { DoOnMainThread::ExecuteOnMainThread([&push, message] { Handle(push, message); }); });
    }
}

void NetWorkEventsListener::ExcuteDelayListener()
{
    // Emptied before it is used, so a second call finds nothing and does nothing.
    if (const Json message = std::exchange(heldRankMatchEnd, nullptr))
    {
        EndRankMatch(message);
    }
}

/// The server keeps a message back until it hears that the player has seen it.
void NetWorkEventsListener::OnUpdateCacheEvent(const Json& message)
{
    // The connection is checked because this runs as a queued job, when the service may be gone.
    // The request takes its turn in the queue and has no callback, as nothing here depends on the
    // answer.
    if (IsSet(message["__cacheEvent"]) && Services::netWorkConnection)
    {
        Services::netWorkConnection->Request("connector.playerHandler.updateCacheEvent");
    }
}

} // namespace Client
