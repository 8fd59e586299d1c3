#pragma once

#include "client/playerdata/AccountShape.h"
#include "engine/core/Json.h"
#include "engine/core/Object.h"

namespace Client
{

/// The player's data: all that the game server sends about the player as one tree of JSON values, addressed
/// by key paths such as "player_info&&level". Whoever writes a path that the table igb_events lists tells the
/// scripts so. A value that is written is stored itself, not a copy.
class DataCenterManager : public Engine::Object
{
public:
    static DataCenterManager& GetInstance();

    static constexpr const char* CRUSADEDATA_KEY = "crusadeData";
    static constexpr const char* IZ_MEMBER_INFO = "iz_member_info";
    static constexpr const char* IZ_ROOM_INFO = "iz_room_info";
    static constexpr const char* SECRET_MISSION_KEY = "SecretMission";
    static constexpr const char* RACE_CHALLENGE_SELFDATA_KEY = "RaceChallengeData";
    static constexpr const char* WORLD_BOSS_SELFDATA_KEY = "WorldBossData";

    /// Null for what is not there.
    Engine::Json GetUserDataByKey(std::string_view key) const;
    /// Whole; 0 for what is not there.
    int GetNumberByKey(std::string_view key) const;
    /// Makes the missing objects on the way, then posts the event that is registered for exactly this text.
    void UpdateUserDataByKey(std::string_view key, Engine::Json data);

    /// The reply to entering the game: the first time everything before it is forgotten, later it is merged.
    void InitGameData(const Engine::Json& data);
    void UpdateGameData(const Engine::Json& data);
    /// One member of such a reply, or of a later one's "new_data".
    void DoUpdateGameDataJob(const std::string& key, const Engine::Json& sent);

    void UpdatePlayerInfo(const Engine::Json& info);
    void UpdateInventory(const Engine::Json& list);
    void InitUserHeros(const Engine::Json& list);
    void UpdateUserMsg(const Engine::Json& list);
    void InitFunctionList(const Engine::Json& list);
    void InitUserActivity(const Engine::Json& activities);
    void UpdateTask(const Engine::Json& update);
    void UpdateAlliance(const Engine::Json& update);
    void UpdateRecipe(const Engine::Json& update);
    void UpdateSuit(const Engine::Json& update);

    /// Reads the paths that have events, and posts each of those once.
    void ConfigIGBEvents();
    /// Gives the renderer what the server overrides, and tells the server what the device can do.
    void OverrideGFXConfig();

    void UpdateTeamInformation(Engine::Json info) { teamInfo = std::move(info); }
    Engine::Json GetTeamInfo() const { return teamInfo; }
    std::vector<std::string> GetActivityListByType(int type) const;

    Engine::Json PlayerInfo = Engine::Json::Empty(); // the scripts'
    int ArenaReportCount = 0;
    int IsDarkAreaComing = 0;
    int LastHolyStoneId = 0;
    bool IsPlayerLevelUp = false;
    std::vector<int> FunctionList;
    std::vector<std::pair<int, std::vector<std::string>>> UserActivity; // names by activity type

private:
    DataCenterManager() = default;
    void ForgetAccount();

    AccountShape shape;
    Engine::Json userData = Engine::Json::Object();
    std::unordered_map<std::string, int> igbEvents;
    Engine::Json arenaReport = Engine::Json::Array(); // the very value at "arena_report"
    Engine::Json teamInfo;
};

} // namespace Client
