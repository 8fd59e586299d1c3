/*
 * Ends a battle exactly once and sends the player's commands to the battle server. An end comes
 * from a record, or from WaitForLastBlows when none arrives; ExcuteBattleEndReport then takes the
 * player out of the field, and after a slow-down and a pause ShowEndBattlePanel shows the outcome
 * and makes the call that AfterEnd held back. isBattleEndExcuted keeps a second end out, and
 * battleNumber lets late callbacks notice that another battle has begun. Turning, stopping,
 * reviving, clicking and chatting are sent only while IsBattleStart is set, which LeaveField
 * clears.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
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

void Send(Action action, std::string_view name, int value)
{
    ServerBattleUDPClient::GetInstance().Send(action, {{name, value}});
}

void HideHealth(const TavGamePlay::ActorList& team)
{
    for (const auto& actor : team)
    {
        // A team's list may hold empty entries.
        if (actor)
        {
            actor->Tell(TavGamePlay::News::Speaking{"", false});
            actor->Tell(TavGamePlay::News::BarHidden{true});
        }
    }
}

} // namespace

void ServerBattleManager::EndByRecord(const ReportRecord& record)
{
    const ServerBattleData::BattleEndData end(record);
    // Rebuilt as a plain array, so that the winner lies at index 2, where ExcuteBattleEndReport
    // looks for it; 99 is BattleActionTypes::BattleEnd.
    ExcuteBattleEndReport(Json::Array({end.ReportId, 99, end.WinnerSide}));
}

/// Whatever goes on, the player has no part in it any more: nothing lies over the panel that ends the battle.
void ServerBattleManager::LeaveField()
{
    // Stands before the guard, so it happens on every call, even when the field was left earlier.
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    // Sets the flag and tests its old value in one step, so the rest runs once. As
    // ExcuteBattleEndReport tests the same flag, an end record that comes after the player has
    // quit does nothing.
    if (std::exchange(isBattleEndExcuted, true))
    {
        return;
    }
    if (BattleMainUI* ui = BattleMainUI::current.Get())
    {
        ui->GetNode().SetActive(false);
    }
    HideHealth(battle->fighters.players);
    HideHealth(battle->fighters.allies);
    HideHealth(battle->fighters.GetEnemies());
    // Dice and the like go, too.
    TavNotification::NotificationCenter::GetInstance().Announce(TavNotification::Events::BATTLE_IS_END);
    UIManager::CloseTipPanel("AllianceBossBattleUI");
    UIManager::CloseTipPanel("TeamChatPanel");
    startHandleBattleEvents = IsBattleStart = false;
}

/// Without a record the game server has said that it is over.
void ServerBattleManager::ExcuteBattleEndReport(const Json& record)
{
    // Must be tested before LeaveField, which sets this flag; in the other order nothing below
    // would ever run.
    if (isBattleEndExcuted)
    {
        return;
    }
    LeaveField();
    const bool isTold = battle->type == BattleTypes::PVP || battle->Is(BattleModules::MPVE_ALLIANCEBOSS);
    // If value 2 is no integer, BattleResult keeps what it had.
    if (isTold && record.At(2).IsInt())
    {
        BattleResult = static_cast<Client::BattleResult>(record.At(2).AsInt());
    }
    if (isSkipingPVPBattle)
    {
        ShowEndBattlePanel();
    }
    else if (battle->type != BattleTypes::None)
    {
        // The slow-down may finish when this manager is gone or another battle has begun. Checking
        // both the reference and the number caught here keeps an old battle from opening its panel
        // over a new one.
        const auto slowed = [self = Engine::Ref(this), now = battleNumber]
        {
            if (self && self->battleNumber == now)
            {
                self->ReadyToShowEndBattlePanel();
            }
        };
        battle->GetClock().SlowDown(slowed);
    }
    if (battle->type == BattleTypes::MPVE)
    {
        StopAround(battle->fighters.players);
        StopAround(battle->fighters.allies);
    }
}

// In a fought battle the call is held until the end has been seen, so its consequences do not show
// up ahead of the last blows; otherwise it is made at once. Only one call is held: a second one
// replaces the first.
void ServerBattleManager::AfterEnd(std::function<void()> tell)
{
    const bool isFought = battle->type == BattleTypes::MPVE || battle->type == BattleTypes::RPVP;
    if (isFought && !isEndSeen)
    {
        afterEnd = std::move(tell);
    }
    else
    {
        TellEnd(tell);
    }
}

void ServerBattleManager::TellEnd(const std::function<void()>& tell)
{
    tell(); // which may forget all else of the battle
    // Set after the call, so that a reset made inside it cannot clear the flag again.
    isEndTold = true;
}

/// Not for ever: then they come all at once, and what no record says the game server has said.
void ServerBattleManager::WaitForLastBlows(float seconds)
{
    constexpr float longestFrame = 1; // beyond it the game was away
    // Patience runs only while a call is held back, the battle has not ended and the scene is
    // fully loaded.
    if (!afterEnd || isBattleEndExcuted ||
        TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress < 1)
    {
        return;
    }
    // With 3 seconds left, a frame of 0.5 leaves 2.5, and one of 40 after a pause leaves 2 instead
    // of using up everything.
    patience -= std::min(seconds, longestFrame);
    // More can come over the link or out of the time line. Without either, the waiting stops at
    // once, however much patience is left.
    const bool areThereMore = ServerBattleUDPClient::GetInstance().HasLink() || !timeLine.IsEmpty();
    if (patience > 0 && areThereMore)
    {
        return;
    }
    const int now = battleNumber;
    // A record played here may itself end the battle or start another, so number and flag are
    // tested again before each one. Otherwise the loop relies on each call taking its key off the
    // time line.
    while (now == battleNumber && !isBattleEndExcuted && !timeLine.IsEmpty())
    {
        timeLine.AnalysisBattleReport(timeLine.GetFirstKey());
    }
    if (now == battleNumber)
    {
        // If one of the records has just ended the battle, this returns at its first test.
        ExcuteBattleEndReport(nullptr);
    }
}

void ServerBattleManager::ReadyToShowEndBattlePanel()
{
    StartRoutine(WaitForShowEndBattlePanel());
}

Engine::Routine ServerBattleManager::WaitForShowEndBattlePanel()
{
    constexpr float shortest = 2;
    const auto& boss = battle->circle.boss;
    const float death = boss && boss->Hero ? boss->Hero->CharacterItem->DeathDuration : 0;
    // The boss gets time to finish dying, but the pause is never under 2 seconds: a DeathDuration
    // of 3.5 waits 3.5, while 0.8 or no boss waits 2.
    co_await Engine::WaitSeconds(std::max(death, shortest));
    if (battle->Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        // Comes to ShowEndBattlePanel too, but disconnects first. LeaveField finds its flag
        // already set there and skips the rest.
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
    const bool isReplay = battle->type == BattleTypes::PVP;
    if (battle->Is(BattleModules::MPVE_ALLIANCEBOSS) && !AllianceBossJoinBattleResult)
    {
        battle->EndBattle(); // he has only looked on
    }
    else if (isReplay || battle->Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        // Anything but Attack_Win counts as a defeat. Battles of other types get no panel here and
        // go straight on to the call that was held back.
        const bool isWon = BattleResult == Client::BattleResult::Attack_Win;
        const char* const victory = isReplay ? "ArenaVictoryPanel" : "AllianceBossBattleVictoryPanel";
        UIManager::ShowUIPanel(isWon ? victory : "BattleDefeatPanel");
    }
    isEndSeen = true;
    // Taken out of the member before it is called: it is told once even if the panel is shown
    // again, and the function stays alive while it runs, whatever the call does to this manager.
    if (const auto tell = std::exchange(afterEnd, nullptr))
    {
        TellEnd(tell);
    }
}

// With true the game server is told that the player leaves, and the panel waits for its answer;
// with false the panel comes at once.
void ServerBattleManager::QuitAllianceBossBattle(bool needRequestLeaveBossBattle)
{
    UIManager::CloseTipPanel("AllianceBossPlayerDeadPanel");
    ServerBattleUDPClient::GetInstance().Send(Action::Disconnect);
    LeaveField();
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
    // Set by an accepted answer alone, so a refused join can be tried again.
    if (IsJoinAllianceBossBattle)
    {
        return;
    }
    const auto& team = Services::player->PlayerTeamIds;
    const auto answered = [self = Engine::Ref(this), now = battleNumber](bool isOk, const Json& data)
    {
        // An answer to an earlier battle's request must not mark the present one as joined.
        if (!self || self->battleNumber != now)
        {
            return;
        }
        const bool isAccepted = isOk && data["success"] == Json(1);
        // Accepted means both an answer and a success of exactly 1. AllianceBossJoinBattleResult
        // later decides whether ShowEndBattlePanel shows an outcome.
        self->AllianceBossJoinBattleResult = self->IsJoinAllianceBossBattle = isAccepted;
        // Done for a refusal as well, so that loading is not left waiting while the player is
        // asked.
        TavDaemon::AsyncLoadSceneManager::GetInstance().EndingResourcesLoaded();
        if (!isAccepted)
        {
            // Without an answer nobody knows whether it is over.
            const char* const text = isOk ? "startupConnectUDPResult1" : "reconnect_battle_lost";
            UIManager::Ask({.text = DescriptionFormatter::GetInstance().DescFormat(text),
                            .confirm = [self] { self ? self->QuitAllianceBossBattle(true) : void(); },
                            .hasOneButton = true});
        }
    };
    // An empty team sends 0 as its cid, because team[0] would be undefined then.
    Services::netWorkConnection->Request(
        "connector.allianceHandler.joinBossBattle",
        Json::Object({{"cid", team.empty() ? 0 : team[0]}, {"missionId", MissionId}, {"diamondRevive", 0}}),
        answered);
}

// Wipes the battle's data and reports, whereas LeaveField only ends the player's part and leaves
// the outcome for the panel to read.
void ServerBattleManager::EndBattle()
{
    EndCatchUp();
    InitBattleData();
    _sceneIsLoaded = _prepareBattleLoadDataColpleted = false;
    _preloadResourcesCallBack = nullptr;
    _battleStage = BattleStage::None;
    _serverBattleReport = _reportsData = {};
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    battle->GetClock().Stop();
}

// Commands.

void ServerBattleManager::TurnTeam(float angle)
{
    const int uid = Player::GetOwnUid();
    // Move stands last, so no turn is begun before the start or during a reconnection. When it
    // returns false nothing is sent. Find is dereferenced below without a test, which relies on
    // Move succeeding only for a team that exists.
    if (!IsBattleStart || IsReconnecting() || !Teams.Move(angle, {uid, GetDragSpeed()}))
    {
        return;
    }
    // A TeamBuffs[2] above 0 reverses the steering. The server gets only a sign: with a turn speed
    // of 1, an angle of 3 gives 3 - 1 = 2 and sends 1, while reversed it gives -3 - 1 = -4 and
    // sends -1. An exact 0 sends 1.
    const float disturbance = battle->circle.TeamBuffs[2] > 0 ? -1.0f : 1.0f;
    Send(Action::MoveAround, "direction", disturbance * angle - battle->GetTurnSpeed(0) < 0 ? -1 : 1);
    StartAroundByTeamUID(uid, *Teams.Find(uid));
}

// TurnTeam does not ask this itself, so a caller has to. Reviving blocks turning in an alliance
// boss battle only.
bool ServerBattleManager::CanTurnTeam() const
{
    return battle->type == TavGamePlay::BattleTypes::MPVE && IsBattleStart &&
           !(battle->Is(TavGamePlay::BattleModules::MPVE_ALLIANCEBOSS) && IsInRevivingState);
}

void ServerBattleManager::StopTeam()
{
    if (IsBattleStart && Teams.Stop(Player::GetOwnUid()))
    {
        // A direction of 0 means standing still, next to the -1 and 1 of TurnTeam.
        Send(Action::MoveAround, "direction", 0);
        StopAround(battle->fighters.players);
    }
}

void ServerBattleManager::StopAround(const TavGamePlay::ActorList& team)
{
    for (const auto& actor : team)
    {
        // The cast gives null both for an empty entry and for an actor of another class, so one
        // test covers the two.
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
    // Order matters: Transfer has set the new centre, the locator is placed from it, and the
    // camera follows last. Another player's team moves without touching the camera.
    PlaceTeamLocator();
    AdjustActorPosition(uid);
    if (uid == Player::GetOwnUid() && Services::mainCameraController)
    {
        Services::mainCameraController->UpdateCameraForTransfer();
    }
}

/// Where the camera looks: the local team's centre, facing the boss.
void ServerBattleManager::PlaceTeamLocator()
{
    const auto* const team = Teams.Find(Player::GetOwnUid());
    const auto& locator = battle->circle.Centre;
    if (team != nullptr && locator && battle->circle.boss)
    {
        // The height is kept, as a team's centre only supplies x and z. The position is set before
        // the rotation, which is worked out from it.
        locator->SetPosition({team->Pos.x, locator->GetPosition().y, team->Pos.z});
        locator->SetRotation(GroundPlane::LookRotationForXZ(battle->circle.boss->GetNode().GetPosition(),
                                                            locator->GetPosition()));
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
    // A later bullet with the same key takes the place of the earlier one.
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
    // Outside a running battle the message is dropped, not kept for later.
    if (IsBattleStart)
    {
        Send(Action::AllianceBossMsg, "type", type);
    }
}

} // namespace Client
