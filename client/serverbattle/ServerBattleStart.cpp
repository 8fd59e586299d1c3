/*
 * Leads a battle from the opened link to its running clock, and back into one that has gone on
 * without the player. The link's data set the sides, the field is set up once the scene is there,
 * and the births at the first moment are played so that models can load. Then a count-down, or an
 * immediate start on return, lands the fighters, and the first server time after that starts clock
 * and skills. Returning players see the time line run at a higher time scale until it has caught
 * up. Replays between players take a way of their own: the report is already at hand, and a
 * routine plays it moment by moment.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/Fighters.h"
#include "client/config/DescriptionFormatter.h"
#include "client/hud/BattleMainUI.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/Player.h"
#include "client/render/camera/MainCameraController.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Guard.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

/// From the server's word that there is a battle to its first blow.
namespace Client
{

using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;
using TavRender::CameraUpdateMode;

namespace
{

// The name under which the replay's routine runs, so it can be stopped without touching other
// routines.
constexpr auto replay = "replay";
// At this scale 20 seconds of battle pass in 5 real ones. BattleResumeEnterForeground divides by
// the same 4, so the two have to change together.
constexpr float CatchUpScale = 4;
constexpr float LongestLag = 5; // seconds of the clock on the screen behind the server's

// Gives null both when the scene has no such node and when the node carries no trigger.
TavAux::CameraTriggerBehaviour* FindTrigger(const char* name)
{
    Engine::Node* const node = Engine::Node::Find(name);
    return node != nullptr ? node->Get<TavAux::CameraTriggerBehaviour>() : nullptr;
}

/// To what it follows: until then it glides there.
void FixCamera()
{
    // Runs three seconds late after a count-down, when the camera may be gone.
    if (Services::mainCameraController)
    {
        Services::mainCameraController->UpdateMode = CameraUpdateMode::Immediate;
    }
}

} // namespace

// The two kinds of battle name their room differently in the data, so the caller says which member
// holds it. An ordinary battle gives 0 as linkMission, while MissionId gets the real one in both
// cases.
void ServerBattleManager::OpenLink(const Json& data, const char* room, int linkMission, int missionId)
{
    loading.Begin();
    MissionId = missionId;
    ServerBattleUDPClient::GetInstance().CreatClient(data[room].AsInt(), data["host"].AsText(),
                                                     data["port"].AsInt(), data["secretCode"].AsText(),
                                                     linkMission);
}

// Unlike the alliance's boss below, this resets nothing, so InitBattleData has to come before it
// and not after, where it would wipe the sides just set.
void ServerBattleManager::CreatBattleUDPClient(const Json& data)
{
    OpenLink(data, "areaId", 0, data["missionId"].AsInt());
    sides.ConfigBattleCamp(data["players"]);
}

void ServerBattleManager::CreatBattleUDPClientForAllianceBoss(const Json& data, int missionId)
{
    // Before the sides are set, because it resets them.
    InitBattleData();
    OpenLink(data, "roomId", missionId, missionId);
    // The data are not asked for players here, so a list of one is made up: the player himself, in
    // camp 1.
    sides.ConfigBattleCamp(Json::Array({Json::Object({{"uid", Player::GetOwnUid()}, {"camp", 1}})}));
}

void ServerBattleManager::SetupBattleField()
{
    const BattleTypes type = battle->type;
    SetCameraState();
    sides.MirrorField(type == BattleTypes::MPVE);
    battle->ConfigTeamLocator();
    // A replay has its whole report already and resets the battle itself, so it must not go on to
    // InitReport.
    if (type == BattleTypes::PVP)
    {
        InitPVPReport();
        return;
    }
    if (type == BattleTypes::MPVE)
    {
        battle->SetAllianceRendererState();
        battle->phase.mode = TavGamePlay::BattleModes::BattleMode_B; // before the souls listen to fingers
    }
    InitReport();
}

void ServerBattleManager::InitReport()
{
    // Server times count from here on if the battle is still loading. The flag is only ever raised
    // here, so one that is already set survives.
    startHandleBattleEvents |= loading.Is(BattleStage::LoadingStage);
    const Json report = loading.GetTold()["report"];
    // Whoever returns, or may join later, needs the whole report to catch up with. Otherwise the
    // time line takes just what brings the actors in, and later reports bring the rest.
    const bool isAllNeeded = IsReconnecting() || battle->CanBeJoined();
    if (isAllNeeded)
    {
        timeLine.ManagermentBattleReports(report);
    }
    else
    {
        timeLine.ManagermentInitActorsReport(report);
    }
    const auto* const records = timeLine.Find(0);
    // The number of expected models has to be known before the next line plays the births. If
    // moment 0 has no records, an empty list is passed and the interface is not held up.
    PreloadAvatars(records != nullptr ? *records : std::vector<Json>());
    timeLine.AnalysisBattleReport(0);
}

/// The interface comes once all who are born now have their models.
void ServerBattleManager::PreloadAvatars(const std::vector<Json>& records)
{
    // A set, so that a fighter who is named twice is expected once: births of 7, 7 and 9 make 2. A
    // higher count would wait for a model that never comes.
    std::set<int> births;
    for (const Json& record : records)
    {
        if (ServerBattleData::IsBirth(record) && record.At(0).IsInt())
        {
            births.insert(record.At(0).AsInt());
        }
    }
    battle->RegisterAvatarLoadedCallBack([this] { battle->PreloadBattleUI(); });
    battle->Preload_Avatar_Count = static_cast<int>(births.size());
    // With no births no model will report that it is loaded, so the state is refreshed by hand;
    // otherwise the interface would never be asked for.
    if (births.empty())
    {
        battle->RefreshAvatarLoadedState();
    }
}

void ServerBattleManager::SetCameraState()
{
    const auto* const trigger = FindTrigger("maincamera_position");
    const auto& camera = Services::mainCameraController;
    // If either is missing, the camera stays as it is.
    if (trigger != nullptr && camera)
    {
        camera->SetEnabled(true);
        camera->OnCameraTriggerEntered(&trigger->GetNode(), trigger->ViewType, trigger->Following,
                                       battle->circle.Centre.Get(), trigger->UpdateMode);
    }
}

void ServerBattleManager::SetMPVECameraState()
{
    const auto& camera = Services::mainCameraController;
    const auto* const trigger = FindTrigger("camera_trigger_1");
    if (!camera)
    {
        return;
    }
    camera->MakeFollowTarget();
    camera->Spring = true;
    // The follow target and the spring are set in any case; smoothing and view come from the
    // trigger and keep their old values without it.
    if (trigger != nullptr)
    {
        camera->FollowingPosSmoothFactor = trigger->FollowingPosSmoothFactor;
        camera->FollowingRotSmoothFactor = trigger->FollowingRotSmoothFactor;
        camera->OnCameraTriggerEntered(nullptr, trigger->ViewType, trigger->Following,
                                       battle->circle.Centre.Get(), trigger->UpdateMode);
    }
}

// Called by OnFrame once the scene is loaded, and open to scripts. The server's first time, not
// this method, starts the battle's clock.
void ServerBattleManager::StartBattleCountDown()
{
    constexpr float untilFixed = 3;
    // Cleared together with leaving the loading stage, or the next frame would start the
    // count-down again.
    isCountDownDue = false;
    loading.SetStage(BattleStage::BattlingStage);
    ReadyToMPVEBattle();
    if (battle->type == BattleTypes::RPVP)
    {
        UIManager::ShowUIPanel(PanelName::CountDownPanel);
    }
    else
    {
        SetMPVECameraState();
        if (BattleMainUI* ui = BattleMainUI::current.Get())
        {
            ui->PlayNemesisIncomingEffect({});
        }
    }
    // For the three seconds of the count-down the camera glides to its place; after that it keeps
    // to its target at once.
    CallLater(untilFixed, &FixCamera);
}

// Lands the fighters, closes the loading panel and brings up the interface, for a count-down as
// well as for a return.
void ServerBattleManager::ReadyToMPVEBattle()
{
    // Sets the flag and gives its old value, so a second call for the same battle lands nobody
    // again. InitBattleData lowers it for the next one.
    if (std::exchange(isMPVEBattleReady, true))
    {
        return;
    }
    const BattleTypes type = battle->type;
    battle->ActorsStartLanding(battle->fighters.players, {}, true);
    battle->ActorsStartLanding(battle->fighters.allies, {}, false);
    // Only here are the opponents fighters who land too; in MPVE the enemies are not landed by
    // this method.
    if (type == BattleTypes::RPVP)
    {
        battle->ActorsStartLanding(GetEnemies(), {}, false);
    }
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::LUA_EVENT_CLOSE_LOADINGPANEL, TavNotification::NotificationCenter::Array());
    BattleMainUI::current = dynamic_cast<BattleMainUI*>(UIManager::GetUI(PanelName::BattleMainUI));
    if (BattleMainUI* ui = BattleMainUI::current.Get())
    {
        ui->RefreshBattleMainUI(type, TavGamePlay::BattleStates::None, false);
    }
    battle->ConfigBattleCampTargetsBySide();
    if (type != BattleTypes::MPVE)
    {
        return;
    }
    // The centre and the locator get their places first, then the fighters are put around them.
    battle->PlaceTeamCentre();
    field.PlaceTeamLocator();
    for (const auto* team : {&battle->fighters.players, &battle->fighters.allies})
    {
        for (const auto& actor : *team)
        {
            const auto* const fighter = dynamic_cast<TavGamePlay::ServerActor*>(actor.Get());
            // A fighter takes the place its owner's team holds on the circle. Without a known team
            // it keeps the one it has.
            const auto* const state =
                fighter != nullptr ? field.GetTeams().Find(fighter->OwnerUID()) : nullptr;
            if (state != nullptr)
            {
                actor->GetCircling().TakePlace(state->Pos);
            }
        }
    }
}

// Takes a server time in milliseconds. The first one that counts starts the battle, and each one
// keeps the time line in step.
void ServerBattleManager::HandleBattleInfoEvents(float serverTime)
{
    // Times that come before the battle is ready are dropped, not stored.
    if (startHandleBattleEvents)
    {
        if (!IsBattleStart)
        {
            HandleBattleStartJob();
        }
        timeLine.Synchronize(serverTime);
        // A reference, so the assignment below moves the battle's clock itself.
        float& used = battle->GetClock().used;
        // Small lags are left to even out, larger ones are jumped over. With used at 10, a server
        // time of 15000 changes nothing, but 15500 sets the clock to 15.5.
        if (IsBattleStart && serverTime / 1000 > used + LongestLag &&
            !battle->CanBeJoined()) // that one counts on
        {
            used = serverTime / 1000; // the device has slept, or was late
        }
    }
}

void ServerBattleManager::HandleBattleStartJob()
{
    IsBattleStart = true;
    if (IsReconnecting())
    {
        // The clock gets the time already fought before it starts; from 0 it would show a
        // returning player too much time left.
        FollowServersClock();
    }
    battle->GetClock().Start();
    for (const auto& actor : battle->fighters.players)
    {
        // Someone returning may find heroes who have fallen already, and their skills stay off.
        if (auto* const fighter = dynamic_cast<TavGamePlay::ServerActor*>(actor.Get());
            fighter != nullptr && !fighter->IsDead())
        {
            fighter->StartUpSkills();
        }
    }
    if (auto* const soul = field.GetOwnSoul())
    {
        soul->StartUpSkills();
    }
}

void ServerBattleManager::RequestEnterAllianceBattle()
{
    if (IsJoinAllianceBossBattle)
    {
        return;
    }
    const auto& team = Services::player->PlayerTeamIds;
    // The answer can come after this battle has ended or the manager is gone, and must then not
    // touch the flags of the next one.
    const auto answered = [self = Engine::Ref(this), now = battleNumber](bool isOk, const Json& data)
    {
        if (!self || self->battleNumber != now)
        {
            return;
        }
        // Both are needed: the request got through, and the server let the heroes in.
        const bool isAccepted = isOk && data["success"] == Json(1);
        self->IsJoinAllianceBossBattle = isAccepted;
        // Raised but not lowered, so a later refusal does not take the ending away from someone
        // who was accepted before.
        self->AllianceBossJoinBattleResult |= isAccepted; // who has fought sees how it ends
        TavDaemon::AsyncLoadSceneManager::GetInstance().EndingResourcesLoaded();
        if (!isAccepted)
        {
            // Without an answer nobody knows whether it is over.
            const char* const text = isOk ? "startupConnectUDPResult1" : "reconnect_battle_lost";
            UIManager::Ask({.text = DescriptionFormatter::GetInstance().DescFormat(text),
                            .confirm =
                                [self]
                            {
                                // The player may take long to press the button, so the manager is
                                // looked for again.
                                if (self)
                                {
                                    self->AllianceBossJoinBattleResult = false; // nobody says how it ended
                                    self->ending.Leave(true);
                                }
                            },
                            .hasOneButton = true,
                            .isOpen = [self] { return self && !self->ending.IsOver(); },
                            .comesUnasked = true});
        }
    };
    // Sends the first hero of the team, or 0 if the team is empty.
    Services::netWorkConnection->Request(
        "connector.allianceHandler.joinBossBattle",
        Json::Object({{"cid", team.empty() ? 0 : team[0]}, {"missionId", MissionId}, {"diamondRevive", 0}}),
        answered);
}

// Back in a battle that has gone on.

void ServerBattleManager::StartBattleImmediate()
{
    // Must be set before HandleBattleInfoEvents below, which otherwise does nothing.
    startHandleBattleEvents = true;
    loading.SetStage(BattleStage::BattlingStage);
    ReadyToMPVEBattle();
    if (battle->type == BattleTypes::MPVE)
    {
        SetMPVECameraState();
        // No count-down runs here, so the camera does not glide first.
        FixCamera();
    }
    // Starts clock and skills from the time the time line has reached, without waiting for the
    // next report.
    HandleBattleInfoEvents(timeLine.GetBattleTime());
    AdjustReconnectingTimeScale();
}

// Back from the background, a running MPVE or RPVP battle catches up on what it missed. While
// loading, or once it is over, there is nothing to catch up on.
void ServerBattleManager::BattleResumeEnterForeground()
{
    const BattleTypes type = battle->type;
    if (!loading.Is(BattleStage::BattlingStage) || ending.IsOver() ||
        (type != BattleTypes::MPVE && type != BattleTypes::RPVP))
    {
        return;
    }
    // What is left of an earlier catch-up is added, so that leaving twice in a row loses nothing.
    // With 2000 ms left and 10 seconds away this is 12000, and a quarter of it, 3000, is passed on
    // beside it.
    const float away =
        timeLine.GetLeftTimeScaleDuration() + Services::netWorkConnection->GameInBackendDuration * 1000;
    timeLine.StartCatchUp(away, away / 4);
    startHandleBattleEvents = true;
    AdjustReconnectingTimeScale();
}

// Speeds the game up and masks the interface. EndCatchUp undoes both, but only while the time line
// counts as reconnecting, so call this only when it does.
void ServerBattleManager::AdjustReconnectingTimeScale()
{
    Engine::Time::SetScale(CatchUpScale);
    if (BattleMainUI* ui = BattleMainUI::current.Get())
    {
        ui->SetMaskState(true);
    }
}

/// The others have fought on, for a while that only the server knows.
void ServerBattleManager::FollowServersClock()
{
    if (!battle->CanBeJoined()) // that one counts on
    {
        // Milliseconds to seconds: a battle time of 42000 puts the clock at 42.
        battle->GetClock().used = timeLine.GetBattleTime() / 1000;
    }
}

void ServerBattleManager::EndCatchUp()
{
    // Callers need not know whether a catch-up runs; without one, time scale and mask are left
    // alone.
    if (IsReconnecting())
    {
        timeLine.EndCatchUp();
        FollowServersClock();
        Engine::Time::SetScale(1);
        if (BattleMainUI* ui = BattleMainUI::current.Get())
        {
            ui->SetMaskState(false);
        }
    }
}

// A replay between players.

void ServerBattleManager::InitPVPReport()
{
    sides.MyCamp = 1;
    InitBattleData();
    // The report lies in the loading part, which InitBattleData does not touch, so it is still
    // there after the reset.
    timeLine.ManagermentBattleReports(loading.GetReplay());
    // A replay need not begin at 0. If it is empty, 0 stands in, no records are found and the
    // interface comes at once.
    const int first = timeLine.IsEmpty() ? 0 : timeLine.GetFirstKey();
    const auto* const records = timeLine.Find(first);
    PreloadAvatars(records != nullptr ? *records : std::vector<Json>());
    // Plays only the first moment, so the fighters are there to land. ExcutePVPReport plays the
    // rest.
    timeLine.AnalysisBattleReport(first);
}

void ServerBattleManager::ReadyToPVPBattle()
{
    BattleMainUI::current = dynamic_cast<BattleMainUI*>(UIManager::GetUI(PanelName::BattleMainUI));
    if (BattleMainUI* ui = BattleMainUI::current.Get())
    {
        ui->PlayBattleStartEffect({});
    }
    // A copy, so that adding the enemies does not put them among the player's own fighters.
    TavGamePlay::ActorList all = battle->fighters.players;
    all.insert(all.end(), GetEnemies().begin(), GetEnemies().end());
    const auto start = [this, now = battleNumber](Actor*)
    {
        // Landing takes a while. If the battle has been reset meanwhile, its clock and replay must
        // not start.
        if (now != battleNumber)
        {
            return;
        }
        battle->GetClock().Start();
        ExcutePVPReport();
        if (BattleMainUI* shown = BattleMainUI::current.Get())
        {
            shown->skipping.Start();
        }
    };
    battle->ActorsStartLanding(all, start, true);
}

void ServerBattleManager::ExcutePVPReport()
{
    // Two routines on one time line would take each other's moments, so the old one goes first.
    // The new one carries on from the key that was played last.
    StopRoutines(replay);
    StartRoutine(WaitForPlayReport(), replay);
}

Engine::Routine ServerBattleManager::WaitForPlayReport()
{
    constexpr double early = 0.03;
    int last = timeLine.CurrentAnalysisReportKey();
    // Relies on AnalysisBattleReport taking the played moment off the time line; if it stayed, the
    // same key would come first again and the loop would not end.
    while (!timeLine.IsEmpty())
    {
        const int next = timeLine.GetFirstKey();
        // Waits for the gap between two moments, less 30 ms: from 1000 to 1500 that is 0.47
        // seconds.
        co_await Engine::WaitSeconds((next - last) * 0.001 - early);
        last = next;
        timeLine.AnalysisBattleReport(next);
    }
    // The last records may have ended the battle themselves; it is ended here only if they have
    // not.
    if (!ending.IsOver())
    {
        battle->EndBattle();
    }
}

void ServerBattleManager::SkipPVPBattle()
{
    // Once there is a result, or the battle is over, skipping does nothing, so a second press is
    // harmless.
    if (ending.GetResult() != BattleResult::None || ending.IsOver())
    {
        return;
    }
    ending.Hurry();
    // Stopped before the last moment is played, or the routine would go on with the time line
    // beside it.
    StopRoutines(replay);
    if (!timeLine.IsEmpty())
    {
        // Goes straight to the last moment without waiting for those between.
        timeLine.AnalysisBattleReport(timeLine.GetLastKey());
    }
    if (!ending.IsOver())
    {
        battle->EndBattle();
    }
}

} // namespace Client
