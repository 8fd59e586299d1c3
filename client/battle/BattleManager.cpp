/*
 * Connects the battle manager to the engine's callbacks, to the log-out and skill events, and to
 * the rest of the game through Services. A type of None means that there is no battle: frames then
 * pass without work and GetRunner gives null. During a battle each frame goes first to the choice
 * of targets and then to the clock. The lookups for heroes and statistics read the fighters or the
 * client battle manager, which must exist for some of them.
 */
#include "client/battle/BattleManager.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetUnloadMode.h"
#include "client/base/DiskManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleStars.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/MapLevelItem.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::DiskManager;
using Client::Services;
using Engine::Json;

BattleManager::BattleManager() = default;
BattleManager::~BattleManager() = default;

void BattleManager::OnCreated()
{
    // Comes first, so that whatever the next two calls reach can already find the manager.
    Services::battle = Services::battleManager = this; // the managers beside it are made with it
    GetSettings().ReadKept();
    Restart(false);
}

void BattleManager::OnEnabled()
{
    using TavNotification::Events;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&BattleManager::OnLogoutGame>(Events::LOG_OUT_GAME, *this);
    bus.AddWhileOn<&BattleManager::OnSkillInCD>(Events::SKILL_IS_CD, *this);
}

void BattleManager::OnLogoutGame(Engine::Object*, TavNotification::TavEventArgs*)
{
    // Only leaving depends on a running battle; the module and the panel name are cleared in
    // either case.
    if (type != BattleTypes::None)
    {
        LeaveBattle();
    }
    module = BattleModules::None;
    TavDaemon::LevelFinishedLoading::ShowingPanelName
        .clear(); // whoever left a fight goes to the log-in alone
}

void BattleManager::OnSkillInCD(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    using namespace TavNotification::EventKeys;
    // An id that the event doesn't carry is passed on as 0.
    GetChoice().OnCast(arguments->Data.Get(ActorId).value_or(0), arguments->Data.Get(SkillId).value_or(0));
}

void BattleManager::OnFrame()
{
    if (type != BattleTypes::None)
    {
        GetChoice().OnFrame();
        GetClock().OnFrame();
    }
}

void BattleManager::OnFixedStep()
{
    // Unlike OnFrame, this doesn't look at the type, so the clock gets its fixed steps between
    // battles too.
    GetClock().OnFixedStep();
}

// Null without a battle, and also when the server's manager is absent or is no BattleRunner, so
// callers have to check.
BattleRunner* BattleManager::GetRunner() const
{
    if (type == BattleTypes::None)
    {
        return nullptr;
    }
    if (IsClientBattle())
    {
        return Services::clientBattleManager.Get();
    }
    Engine::Ref<Engine::Object> server;
    // The service is held as a bare handle; copying it into the base of a typed reference gives
    // the cast below an object to ask.
    static_cast<Engine::Handle&>(server) = Services::serverBattleManager;
    return dynamic_cast<BattleRunner*>(server.Get());
}

Json BattleManager::FindFixedAttributes(int characterId) const
{
    // The server's values lie in BattleHeroAttributes until preloading moves them to
    // GivenAttributes, so this finds them before and after that move. Keys are text: character 12
    // is looked up as "12".
    return (BattleHeroAttributes.IsNull() ? GivenAttributes
                                          : BattleHeroAttributes)[Engine::ToText(characterId)];
}

int BattleManager::GetCrusadeGrid() const
{
    return Services::clientBattleManager->CrusadeGridID;
}

Client::Hero* BattleManager::FindHero(int actorId) const
{
    const Actor* actor = fighters.Find(actorId);
    // Null stands for an unknown actor as well as for one without a hero.
    return actor != nullptr ? actor->Hero.get() : nullptr;
}

std::vector<const Client::Hero*> BattleManager::GetPlayerTeamHeroes() const
{
    return fighters.GetPlayerHeroes();
}

std::array<int64_t, 3>* BattleManager::FindStatistics(int characterId) const
{
    return Client::FindKey(Services::clientBattleManager->BattleDamageStatistics, characterId);
}

void BattleManager::ConfigBattleCampTargetsBySide()
{
    const ClientBattleManager& client = *Services::clientBattleManager;
    ActorList players;
    const auto add = [&players](std::initializer_list<const ActorList*> teams)
    {
        for (const ActorList* team : teams)
        {
            players.insert(players.end(), team->begin(), team->end());
        }
    };
    // In MPVE the hostages and the boss's friends are left out and the allies come before the
    // players. Every other type takes all four teams, players first.
    if (type == BattleTypes::MPVE)
    {
        add({&fighters.allies, &fighters.players});
    }
    else
    {
        add({&fighters.players, &client.HostageTeam, &client.GetBossFriends(), &fighters.allies});
    }
    // Only the players' side is gathered anew; the enemies are handed back as they were.
    fighters.SetCamps(std::move(players), fighters.GetEnemies());
}

void BattleManager::MakeBattleSceneDark(bool isDark)
{
    constexpr float shade = 0.6f;
    // The colour stays black and only its last component changes, from 0 to 0.6 and back.
    TavRender::LumoplayRenderMasterControlAgent::SetFinalLerpColor({0, 0, 0, isDark ? shade : 0});
}

void BattleManager::ResetTeamInfo()
{
    for (const char* path : {"team&&info", "team&&applicants", "instance_zone&&room_info", "iz_member_info",
                             "iz_member_ready_state"})
    {
        Client::DataCenterManager::GetInstance().UpdateUserDataByKey(path, nullptr);
    }
}

} // namespace TavGamePlay
