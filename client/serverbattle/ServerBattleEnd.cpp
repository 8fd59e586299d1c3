#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/render/camera/MainCameraController.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/services/Audio.h"
#include "client/skills/warheads/WarHead.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/scene/Node.h"

/// What the player does in a battle, and how it ends.
namespace Client
{

using Action = ServerBattleUDPClient::BattleAction;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;

namespace
{

int MyUid()
{
    return Services::player ? Services::player->UID : 0;
}

void Send(Action action, std::string_view name, int value)
{
    ServerBattleUDPClient::GetInstance().Send(action, {{name, value}});
}

void HideHealth(const TavGamePlay::ActorList& team)
{
    for (const auto& actor : team)
    {
        if (actor)
        {
            actor->DisableChatBubble();
            actor->HideStatusInfoBar(true);
        }
    }
}

} // namespace

void ServerBattleManager::EndByRecord(const ReportRecord& record)
{
    const ServerBattleData::BattleEndData end(record);
    ExcuteBattleEndReport(Json::Array({end.ReportId, 99, end.WinnerSide}));
}

/// Without a record the game server has said that it is over.
void ServerBattleManager::ExcuteBattleEndReport(const Json& record)
{
    if (std::exchange(isBattleEndExcuted, true))
    {
        return;
    }
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    auto& context = *Services::battleManager;
    if (BattleMainUI* ui = context.GetBattleUI())
    {
        ui->GetNode().SetActive(false);
    }
    HideHealth(context.PlayerTeam); // or it lies over the panel that ends the battle
    HideHealth(context.AllianceTeam);
    HideHealth(context.EnemyTeam());
    // Dice and the like go, too.
    TavNotification::NotificationCenter::GetInstance().Announce(TavNotification::Events::BATTLE_IS_END);
    UIManager::CloseTipPanel("AllianceBossBattleUI");
    UIManager::CloseTipPanel("TeamChatPanel");
    const bool isTold =
        context.CurrentBattleType == BattleTypes::PVP || context.Is(BattleModules::MPVE_ALLIANCEBOSS);
    if (isTold && record.At(2).IsInt())
    {
        BattleResult = static_cast<Client::BattleResult>(record.At(2).AsInt());
    }
    startHandleBattleEvents = IsBattleStart = false;
    if (isSkipingPVPBattle)
    {
        ShowEndBattlePanel();
    }
    else if (context.CurrentBattleType != BattleTypes::None)
    {
        const auto slowed = [self = Engine::Ref(this), now = battle]
        {
            if (self && self->battle == now)
            {
                self->ReadyToShowEndBattlePanel();
            }
        };
        context.GetClock().SlowDown(slowed);
    }
    if (context.CurrentBattleType == BattleTypes::MPVE)
    {
        StopAround(context.PlayerTeam);
        StopAround(context.AllianceTeam);
    }
}

void ServerBattleManager::ReadyToShowEndBattlePanel()
{
    StartRoutine(WaitForShowEndBattlePanel());
}

Engine::Routine ServerBattleManager::WaitForShowEndBattlePanel()
{
    constexpr float shortest = 2;
    const auto& boss = Services::battleManager->CurrentBossActor;
    const float death = boss && boss->Hero ? boss->Hero->CharacterItem->DeathDuration : 0;
    co_await Engine::WaitSeconds(std::max(death, shortest));
    if (Services::battleManager->Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        QuitAllianceBossBattle(false);
    }
    else
    {
        ShowEndBattlePanel();
    }
}

void ServerBattleManager::ShowEndBattlePanel()
{
    if (Services::audio)
    {
        Services::audio->StopBgMusic();
    }
    auto& context = *Services::battleManager;
    const bool isReplay = context.CurrentBattleType == BattleTypes::PVP;
    if (context.Is(BattleModules::MPVE_ALLIANCEBOSS) && !AllianceBossJoinBattleResult)
    {
        context.EndBattle(); // he has only looked on
    }
    else if (isReplay || context.Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        const bool isWon = BattleResult == Client::BattleResult::Attack_Win;
        const char* const victory = isReplay ? "ArenaVictoryPanel" : "AllianceBossBattleVictoryPanel";
        UIManager::ShowUIPanel(isWon ? victory : "BattleDefeatPanel");
    }
}

void ServerBattleManager::QuitAllianceBossBattle(bool needRequestLeaveBossBattle)
{
    UIManager::CloseTipPanel("AllianceBossPlayerDeadPanel");
    ServerBattleUDPClient::GetInstance().Send(Action::Disconnect);
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    needRequestLeaveBossBattle ? RequestQuitAllianceBossBattle() : ShowEndBattlePanel();
}

void ServerBattleManager::RequestQuitAllianceBossBattle()
{
    // Whatever the answer is: nobody stays in a battle that is over.
    const auto answered = [self = Engine::Ref(this)](bool, const Json&)
    { self ? self->ShowEndBattlePanel() : void(); };
    Services::netWorkConnection->Request("connector.allianceHandler.leaveBossBattle",
                                         Json::Object({{"missionId", MissionId}}), answered);
}

void ServerBattleManager::RequestEnterAllianceBattle()
{
    if (IsJoinAllianceBossBattle)
    {
        return;
    }
    const auto& team = Services::player->PlayerTeamIds;
    const auto answered = [self = Engine::Ref(this), now = battle](bool isOk, const Json& data)
    {
        if (!self || self->battle != now)
        {
            return;
        }
        const bool isAccepted = isOk && data["success"] == Json(1);
        self->AllianceBossJoinBattleResult = self->IsJoinAllianceBossBattle = isAccepted;
        TavDaemon::AsyncLoadSceneManager::GetInstance().EndingResourcesLoaded();
        if (!isAccepted)
        {
            UIManager::Ask(
                {.text = DescriptionFormatter::GetInstance().DescFormat("startupConnectUDPResult1"),
                 .confirm = [self] { self ? self->QuitAllianceBossBattle(true) : void(); },
                 .hasOneButton = true});
        }
    };
    Services::netWorkConnection->Request(
        "connector.allianceHandler.joinBossBattle",
        Json::Object({{"cid", team.empty() ? 0 : team[0]}, {"missionId", MissionId}, {"diamondRevive", 0}}),
        answered);
}

void ServerBattleManager::EndBattle()
{
    EndCatchUp();
    InitBattleData();
    _sceneIsLoaded = _prepareBattleLoadDataColpleted = false;
    _preloadResourcesCallBack = nullptr;
    _battleStage = BattleStage::None;
    _serverBattleReport = _reportsData = {};
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    Services::battleManager->GetClock().Stop();
}

// Commands.

void ServerBattleManager::MoveTeamInBattleModeB(float angle)
{
    const auto& context = *Services::battleManager;
    const int uid = MyUid();
    if (!IsBattleStart || IsReconnecting() || !Teams.Move(angle, {uid, GetDragSpeed()}))
    {
        return;
    }
    const float disturbance = context.Circle.TeamBuffs[2] > 0 ? -1.0f : 1.0f;
    Send(Action::MoveAround, "direction", disturbance * angle - context.InitialMovepeed() < 0 ? -1 : 1);
    StartAroundByTeamUID(uid, *Teams.Find(uid));
}

bool ServerBattleManager::CanTurnTeam() const
{
    const auto& battle = *Services::battleManager;
    return battle.CurrentBattleType == TavGamePlay::BattleTypes::MPVE && IsBattleStart &&
           !(battle.Is(TavGamePlay::BattleModules::MPVE_ALLIANCEBOSS) && IsInRevivingState);
}

void ServerBattleManager::StopMoveTeamInModeB()
{
    if (IsBattleStart && Teams.Stop(MyUid()))
    {
        Send(Action::MoveAround, "direction", 0);
        StopAround(Services::battleManager->PlayerTeam);
    }
}

void ServerBattleManager::StopAround(const TavGamePlay::ActorList& team)
{
    for (const auto& actor : team)
    {
        auto* const fighter = dynamic_cast<TavGamePlay::ServerActor*>(actor.Get());
        if (fighter != nullptr && !fighter->IsDead())
        {
            const Engine::Vector3 place = fighter->GetNode().GetPosition();
            fighter->StopAroundTarget(place.x, place.z);
        }
    }
}

void ServerBattleManager::TransferTeam(int uid, float x, float z)
{
    if (!Teams.Transfer(uid, x, z))
    {
        return;
    }
    PlaceTeamLocator();
    AdjustActorPosition(uid);
    if (uid == MyUid() && Services::mainCameraController)
    {
        Services::mainCameraController->UpdateCameraForTransfer();
    }
}

/// Where the camera looks: the local team's centre, facing the boss.
void ServerBattleManager::PlaceTeamLocator()
{
    const auto& context = *Services::battleManager;
    const auto* const team = Teams.Find(MyUid());
    const auto& locator = context.Circle.Centre;
    if (team != nullptr && locator && context.CurrentBoss)
    {
        locator->SetPosition({team->Pos.x, locator->GetPosition().y, team->Pos.z});
        locator->SetRotation(
            GroundPlane::LookRotationForXZ(context.CurrentBoss->GetPosition(), locator->GetPosition()));
    }
}

void ServerBattleManager::ReviveActor(Actor& actor)
{
    if (IsBattleStart)
    {
        Send(Action::ReviveActor, "cid", actor.ActorId);
    }
}

void ServerBattleManager::ControlBullet(int key, TavGamePlay::WarHead& bullet)
{
    NeedControlBullets[key] = bullet;
}

void ServerBattleManager::OnClickActorRequest(int actorId)
{
    if (IsBattleStart)
    {
        Send(Action::ClickActor, "cid", actorId);
    }
}

void ServerBattleManager::ChatInAllianceBossBattle(int type)
{
    if (IsBattleStart)
    {
        Send(Action::AllianceBossMsg, "type", type);
    }
}

} // namespace Client
