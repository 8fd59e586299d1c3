#include "client/battle/ClientBattleManager.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleReport.h"
#include "client/battle/HeroRoster.h"
#include "client/config/GlobalSetting.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/Player.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::Services;

ClientBattleManager::ClientBattleManager()
    : heroes(std::make_unique<HeroRoster>()), report(std::make_unique<BattleReport>())
{
}

ClientBattleManager::~ClientBattleManager() = default;

void ClientBattleManager::PreparePreloadResources(std::function<void()> callBackFunc)
{
    BattleManager& battle = *Services::battleManager;
    auto& bonuses = Client::BattleAttributeManager::GetInstance();
    ClearBattleData(false);
    BeginAttempt();
    bonuses.CalculateBattleTeamAttributes();
    bonuses.CalculateMapLevelAttributes();
    IsInTeachGuide = battle.Is(BattleModules::PVE_Teach);
    heroes->Assemble(*this, experienceCards);
    heroes->ListForPreload(battle);
    PreloadActorBaseAsset(std::move(callBackFunc));
}

/// What a first fight and each replay start with.
void ClientBattleManager::BeginAttempt()
{
    report->Begin();
    for (const int id : Services::player->PlayerTeamIds)
    {
        InsertBattleDamageStatistics(id);
    }
    if (Services::battleManager->Is(BattleModules::PVE_RaceChallenge))
    {
        LeftReviveTimes = TavAux::GlobalSetting::GetIntByName("raceChallengeMaxReviveCount");
    }
}

void ClientBattleManager::PreloadActorBaseAsset(std::function<void()> callBack)
{
    const std::pair<const char*, std::shared_ptr<Engine::Template> BaseTemplates::*> bases[] = {
        {"TavPrefabs/Avatar/HeroBase.prefab", &BaseTemplates::hero},
        {"TavPrefabs/Avatar/ThiefBase.prefab", &BaseTemplates::thief},
        {"TavPrefabs/Avatar/StratagemBase.prefab", &BaseTemplates::stratagem},
        {"TavPrefabs/Avatar/TeamSoulBase.prefab", &BaseTemplates::teamSoul}};
    const auto left = std::make_shared<size_t>(std::size(bases));
    const auto done = std::make_shared<std::function<void()>>(std::move(callBack));
    for (const auto& [path, base] : bases)
    {
        Client::AssetLoader::LoadAssetAsync(
            path,
            [this, self = Engine::Ref(this), number = Services::battleManager->GetBattleNumber(), base = base,
             left, done](const std::shared_ptr<Engine::Asset>& loaded)
            {
                if (!self || number != Services::battleManager->GetBattleNumber())
                {
                    return;
                }
                baseTemplates.*base = std::dynamic_pointer_cast<Engine::Template>(loaded);
                if (--*left == 0)
                {
                    (*done)();
                }
            },
            Client::AssetUnloadMode::Resident);
    }
}

void ClientBattleManager::ClearBattleData(bool isPlayAgain)
{
    static_cast<ClientBattleData&>(*this) = {};
    IsPlayAgain = isPlayAgain;
    status = BattleStatus::None;
    report = std::make_unique<BattleReport>();
    StopAllRoutines();
    Client::BattleAttributeManager::GetInstance().ClearBattleData(isPlayAgain);
    if (!isPlayAgain)
    {
        heroes = std::make_unique<HeroRoster>();
    }
}

void ClientBattleManager::SetupBattleFieldPlayAgain()
{
    BeginAttempt();
    heroes->ResetHP();
    CurrentState = BattleStates::StandBy;
}

void ClientBattleManager::EndBattle()
{
    ClearBattleData(false);
}

int ClientBattleManager::GetBattleSectionsCount() const
{
    const auto& sections = Services::battleManager->GetLevel().BattleSections;
    return sections.IsNone() ? 1 : static_cast<int>(sections.size());
}

int ClientBattleManager::PlayerAliveCount() const
{
    int count = 0;
    const BattleManager& battle = *Services::battleManager;
    for (const ActorList* team : {&battle.PlayerTeam, &HostageTeam})
    {
        count += static_cast<int>(
            std::ranges::count_if(*team, [](const auto& actor) { return actor && !actor->IsDead(); }));
    }
    return count;
}

void ClientBattleManager::InsertBattleDamageStatistics(int characterId)
{
    Client::GetOrAdd(BattleDamageStatistics, characterId);
}

// The report.

using Kind = BattleReport::Kind;

bool ClientBattleManager::NeedPVEVerify() const
{
    return report->IsOn();
}

void ClientBattleManager::HandleActorBirthVerification(const Actor& actor, int ownerId)
{
    report->AddBirth(actor, ownerId);
}

void ClientBattleManager::HandleActorDeadVerification(int targetId)
{
    report->Add(Kind::Death, {targetId});
}

void ClientBattleManager::HandleHPVerification(int targetId, int attackerId, int skillId, int buffId,
                                               int effectIndex, Engine::Json detail, int layerCount)
{
    report->Add(Kind::HP,
                {targetId, attackerId, skillId, buffId, effectIndex, std::move(detail), layerCount});
}

void ClientBattleManager::HandleBuffAddVerification(int targetId, int attackerId, int skillId, int buffId,
                                                    int effectIndex, int layerCount)
{
    report->Add(Kind::BuffAdded, {targetId, attackerId, skillId, buffId, effectIndex, layerCount});
}

void ClientBattleManager::HandleBuffDeleteVerification(int targetId, int attackerId, int skillId, int buffId,
                                                       int effectIndex, int layerCount)
{
    report->Add(Kind::BuffRemoved, {targetId, attackerId, skillId, buffId, effectIndex, layerCount});
}

void ClientBattleManager::HandleAttrVerification(int targetId, int attrIndex, float attrValue)
{
    report->Add(Kind::Attribute, {targetId, attrIndex, Engine::ToText(attrValue)});
}

} // namespace TavGamePlay
