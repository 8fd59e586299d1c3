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
#include "client/battle/FightSettings.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/BonusRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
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

BattleManager::BattleManager()
    : clock(std::make_unique<BattleClock>(*this)), stars(std::make_unique<BattleStars>(*this)),
      choice(std::make_unique<TargetChoice>(*this))
{
}

BattleManager::~BattleManager() = default;

void BattleManager::OnCreated()
{
    Client::Services::battleManager = this; // the managers beside it are made with it
    GetBattleSettingFromDisk();
    revivals = std::make_unique<Revivals>(*this);
    settings = std::make_unique<FightSettings>(*this);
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
    if (CurrentBattleType != BattleTypes::None)
    {
        ResetBattleState();
        CurrentBattleType = BattleTypes::None;
    }
    CurrentBattleModule = BattleModules::None;
    TavDaemon::LevelFinishedLoading::ShowingPanelName
        .clear(); // whoever left a fight goes to the log-in alone
}

void BattleManager::OnSkillInCD(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    using namespace TavNotification::EventKeys;
    choice->OnCast(arguments->Data.Get(ActorId).value_or(0), arguments->Data.Get(SkillId).value_or(0));
}

void BattleManager::OnFrame()
{
    if (CurrentBattleType != BattleTypes::None)
    {
        choice->OnFrame();
        clock->OnFrame();
    }
}

void BattleManager::OnFixedStep()
{
    clock->OnFixedStep();
}

BattleRunner* BattleManager::GetRunner() const
{
    if (CurrentBattleType == BattleTypes::None)
    {
        return nullptr;
    }
    if (IsClientBattle())
    {
        return Services::clientBattleManager.Get();
    }
    Engine::Ref<Engine::Object> server;
    static_cast<Engine::Handle&>(server) = Services::serverBattleManager;
    return dynamic_cast<BattleRunner*>(server.Get());
}

const MapLevelItem& BattleManager::GetLevel() const
{
    static const MapLevelItem none;
    return CurrentMapLevelItem ? *CurrentMapLevelItem : none;
}

Json BattleManager::FindFixedAttributes(int characterId) const
{
    return (BattleHeroAttributes.IsNull() ? GivenAttributes
                                          : BattleHeroAttributes)[Engine::ToText(characterId)];
}

int BattleManager::GetCrusadeGrid() const
{
    return Services::clientBattleManager->CrusadeGridID;
}

Client::Hero* BattleManager::FindHero(int actorId) const
{
    const Actor* actor = GetActorByActorId(actorId);
    return actor != nullptr ? actor->Hero.get() : nullptr;
}

std::vector<const Client::Hero*> BattleManager::GetPlayerTeamHeroes() const
{
    std::vector<const Client::Hero*> heroes;
    for (const auto& actor : PlayerTeam)
    {
        if (actor && actor->Hero)
        {
            heroes.push_back(actor->Hero.get());
        }
    }
    return heroes;
}

std::array<int64_t, 3>* BattleManager::FindStatistics(int characterId)
{
    return Client::FindKey(Services::clientBattleManager->BattleDamageStatistics, characterId);
}

bool BattleManager::IsClientBattle() const
{
    return CurrentBattleType == BattleTypes::PVE || CurrentBattleType == BattleTypes::PLOT;
}

bool BattleManager::CanUseArtifactSkill() const
{
    switch (CurrentBattleModule)
    {
    case BattleModules::PVE_Normal:
    case BattleModules::PVE_Crusade_Monster:
    case BattleModules::PVE_Crusade_Hero:
    case BattleModules::MPVE_Team_Instance:
    case BattleModules::MPVE_Random_Instance:
    case BattleModules::PVE_ENDLESS_CHALLENGE:
    case BattleModules::PVE_BOSS_CHALLENGE:
    case BattleModules::PVE_World_Boss:
    case BattleModules::MPVE_Dark_Area:
    case BattleModules::PVE_Holy_Temple:
    case BattleModules::MPVE_Holy_Temple:
        return true;
    case BattleModules::PVE_UltimateChallenge:
    {
        const Engine::Json buff =
            Client::DataCenterManager::GetInstance().GetUserDataByKey("RaceChallengeData&&buff");
        return !buff.IsNull() &&
               Client::StaticConfigManager::GetInstance().GetRaceBuffItemByItemID(buff.AsInt())->Type == 4;
    }
    default:
        return false;
    }
}

bool BattleManager::IsAvatar(const Engine::Node& object)
{
    using Client::Tags;
    return std::ranges::any_of(std::array{Tags::Player, Tags::Enemy, Tags::Boss, Tags::Alliance},
                               [&object](const char* tag) { return object.GetTag() == tag; });
}

Actor* BattleManager::GetActorByActorId(int id) const
{
    const auto* const actor = Client::FindKey(AllActors, id);
    return actor != nullptr ? actor->Get() : nullptr;
}

ActorList BattleManager::GetActorsByMonsterId(int monsterId) const
{
    ActorList found;
    for (const auto& [id, actor] : AllActors)
    {
        if (actor && !actor->IsDead() && actor->Hero && actor->Hero->InstanceID == monsterId)
        {
            found.push_back(actor);
        }
    }
    return found;
}

void BattleManager::MakeBattleSceneDark(bool isDark)
{
    constexpr float shade = 0.6f;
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

Client::BattleMainUI* BattleManager::GetBattleUI()
{
    return battleUI.Get();
}

void BattleManager::SetBattleUI(Client::BattleMainUI* ui)
{
    battleUI = ui;
}

void BattleManager::GetBattleSettingFromDisk()
{
    const Json settings = DiskManager::ReadTempDataFromDisk("Settings");
    const Json isAuto = settings["autoBattle"];
    AutoBattleOnDisk = isAuto.IsBool() && isAuto.AsBool();
    const double level = settings["battleTimeScale"].AsNumber(1);
    TimeScaleBattleOnDisk = level >= 1 && level <= 3 ? static_cast<float>(level) : 1;
}

void BattleManager::SetAutoBattleStateOnDisk(bool isAuto)
{
    if (std::exchange(AutoBattleOnDisk, isAuto) != isAuto)
    {
        DiskManager::WriteSetting("autoBattle", isAuto);
    }
}

void BattleManager::SetTimeScaleStateOnDisk(float level)
{
    TimeScaleBattleOnDisk = level;
    DiskManager::WriteSetting("battleTimeScale", Engine::ToText(level));
}

} // namespace TavGamePlay
