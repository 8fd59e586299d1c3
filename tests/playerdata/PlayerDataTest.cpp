/*
 * Sets up the small account that the player data tests share: a player and the two battle managers
 * in the service slots, a set of default tables, and an account emptied by a logout. The tables go
 * in before the data is begun from an empty object. A test may then load tables of its own over
 * the defaults, register heroes made by HeroData and describe the level with SetLevel. The
 * managers it talks to are singletons, so the constructor has to clear what an earlier test left
 * in them.
 */
#include "tests/playerdata/PlayerDataTest.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/records/RecordFields.h"

namespace Testing
{

PlayerDataTest::PlayerDataTest()
{
    Engine::Node& daemon = Engine::Node::Create("daemon");
    player = &daemon.Add<Client::Player>();
    Client::Services::player = player;
    Client::Services::battleManager = daemon.Add<TavGamePlay::BattleManager>();
    Client::Services::clientBattleManager = daemon.Add<TavGamePlay::ClientBattleManager>();
    Load();
    TavNotification::NotificationCenter::GetInstance().PostNotification(
        TavNotification::Events::LOG_OUT_GAME);
    bonuses.ClearBattleData(false);
    data.InitGameData(Json::Object());
    // Comes last: from here on script events land in this fixture's list, and those of the setup
    // above do not.
    TavNotification::NotificationCenter::GetInstance().SetScripts(this);
}

PlayerDataTest::~PlayerDataTest()
{
    // The notification center outlives the fixture, so it must not keep a pointer to it.
    TavNotification::NotificationCenter::GetInstance().SetScripts(nullptr);
}

void PlayerDataTest::Load(std::map<std::string, std::string> tables)
{
    std::string formats;
    // Ids start at 1, so the highest is AttributesCount - 1 and slot 0 gets no row.
    for (int i = 1; i < Client::BattleAttributeManager::AttributesCount; ++i)
    {
        const bool isWhole = i <= 5 || i == 16 || i == 30;
        formats += (i > 1 ? "," : "") + Engine::Concat("{\"id\":", i, ",\"format\":", isWhole ? 1 : 4, "}");
    }
    // A fighter who strikes and a mage; skill 11 is a normal attack, 12 a small and 13 a big skill.
    std::map<std::string, std::string> all{
        {"hero_attribute", "[" + formats + "]"},
        {"hero_character",
         R"([{"id": 1, "skills": [11, 12, 13], "damageType": 1, "quality": 1, "professionType": 1,
                                "teamAttrMod": {"1": 2, "5": 1}},
                               {"id": 2, "skills": [11], "damageType": 2, "quality": 1, "professionType": 2}])"},
        {"hero_base", R"([{"id": 101, "cid": 1, "starLevel": 1, "attackInterval": 1, "attackDamage": 100,
                           "attackDamageGrow": 10, "hp": 1000, "attrGrowMod": 0.1, "hitChance": 1, "criticalEffect": 1.5},
                          {"id": 102, "cid": 1, "starLevel": 2, "attackInterval": 1, "attackDamage": 200, "hp": 2000},
                          {"id": 201, "cid": 2, "starLevel": 1, "attackInterval": 1, "abilityPower": 80, "hp": 500}])"},
        {"hero_upgrade", R"([{"id": 1, "quality": 1, "attributeBonus": {"1": 5}},
                             {"id": 2, "quality": 2, "attributeBonus": {"1": 9, "5": 30}}])"},
        {"skill_base", R"([{"id": 11, "releaseType": 1, "actionDuration": 0.5, "cdTime": 5},
                           {"id": 12, "releaseType": 2, "posType": 2, "cdTime": 8, "commonEffect": [[1, 2]]},
                           {"id": 13, "releaseType": 3, "posType": 1, "unlockCondition": 2},
                           {"id": 14, "releaseType": 2}, {"id": 15, "releaseType": 4}, {"id": 16, "releaseType": 4}])"},
        {"skill_effect", R"([{"id": 1}, {"id": 2}])"},
        {"map_monster", R"([{"id": 9001, "avatarId": 101, "level": 3, "skills": [[11, 3], [12, 2]],
                             "attributeBonus": {"5": 50}, "initialHPPercent": 0.5}])"},
        {"igb_events",
         R"([{"id": 1, "dataStruct": "player_info&&level"}, {"id": 2, "dataStruct": "player_info&&coin"},
                           {"id": 3, "dataStruct": "player_info&&level"}, {"id": 4, "dataStruct": "user_mission&&progress"}])"}};
    // A table given here replaces the default of that name whole; rows are not merged. A test that
    // passes skill_base has to bring skills 11 to 16 itself if it needs them. The map starts from
    // the defaults at each call, so tables of an earlier call are not in it.
    for (auto& [name, rows] : tables)
    {
        all[name] = std::move(rows);
    }
    LoadTables(all);
    Client::StaticConfigManager::GetInstance().InitConfigData();
}

// The cid doubles as the instance id by which the tests fetch the hero. The battle points follow
// from it: cid 1 has 701, cid 2 has 702.
Engine::Json PlayerDataTest::HeroData(int cid, int heroId, int level)
{
    return Json::Object({{"cid", cid},
                         {"heroId", heroId},
                         {"level", level},
                         {"battlePoint", 700 + cid},
                         {"attrs", Json::Array({0, 10.5, 20})},
                         {"skills", Json::Object({{"12", 4}})},
                         {"qualityId", 1},
                         {"talents", Json::Object()},
                         {"soulId", 0},
                         {"friendshipSkill", Json::Array()},
                         {"plate", Json::Object()}});
}

void PlayerDataTest::SetLevel(const std::function<void(TavGamePlay::MapLevelItem&)>& fill)
{
    // A new level each time, so parameters set by an earlier call are gone.
    const auto level = std::make_shared<TavGamePlay::MapLevelItem>();
    fill(*level);
    Battle().level = level;
}

} // namespace Testing
