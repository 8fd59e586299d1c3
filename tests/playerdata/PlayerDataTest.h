#pragma once

#include "client/base/NotificationCenter.h"
#include "client/base/ScriptEvents.h"
#include "client/base/Services.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/BattleTypes.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/Tables.h"

namespace Testing
{

/// An empty account in a world with a player, no battle, and the events that reach the scripts kept.
class PlayerDataTest : public SteppedWorld, public TavNotification::ScriptEvents
{
protected:
    using Json = Engine::Json;
    using Modules = TavGamePlay::BattleModules;

    PlayerDataTest();
    ~PlayerDataTest() override;

    /// The tables that a test needs, on top of a small set with two characters.
    void Load(std::map<std::string, std::string> tables = {});
    static Json Parse(std::string_view text) { return *Json::Parse(text); }
    static Json HeroData(int cid, int heroId, int level = 1);
    static Client::BattleTerms& Battle() { return Client::BattleTerms::Get(); }
    static void SetLevel(const std::function<void(TavGamePlay::MapLevelItem&)>& fill);

    bool IsReady() const override { return true; }
    void DistributeCSEvents(int eventId, const Engine::Value&) override { events.push_back(eventId); }
    void DistributeIGBEvents(int eventId, const Engine::Value&) override { events.push_back(eventId); }

    Client::DataCenterManager& data = Client::DataCenterManager::GetInstance();
    Client::InstanceDataManager& registry = Client::InstanceDataManager::GetInstance();
    Client::BattleAttributeManager& bonuses = Client::BattleAttributeManager::GetInstance();
    Client::Player* player;
    std::vector<int> events;
};

} // namespace Testing
