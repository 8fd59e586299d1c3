#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Revivals.h"
#include "client/records/LevelRecords.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/services/Audio.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::Services;
using Engine::Time;

void BattleManager::OnFrame()
{
    if (CurrentBattleType == BattleTypes::None)
    {
        return;
    }
    if (IsChoosingTarget)
    {
        KeepChoosingTarget();
    }
    if (!running.isTiming)
    {
        return;
    }
    if (IsClientBattle())
    {
        revivals->Advance(Time::Delta());
        RefreshClientBattleTime();
    }
    else if (CurrentBattleType == BattleTypes::PVP)
    {
        AdvanceBattleTime(Time::Delta());
    }
}

void BattleManager::OnFixedStep()
{
    const bool isByServer = CurrentBattleType == BattleTypes::MPVE || CurrentBattleType == BattleTypes::RPVP;
    if (!isByServer || !running.isTiming)
    {
        return;
    }
    AdvanceBattleTime(Time::FixedDelta);
    if (Is(BattleModules::MPVE_ALLIANCEBOSS) && GetBattleLeftTime() < 1) // he goes home at night
    {
        StopBattleTiming();
        Services::serverBattleManager->QuitAllianceBossBattle(false);
    }
}

void BattleManager::AdvanceBattleTime(float seconds)
{
    BattleUsedTime = std::min(BattleUsedTime + seconds, BattleTotalDuration);
}

void BattleManager::RefreshClientBattleTime()
{
    ClientBattleManager& battle = *Services::clientBattleManager;
    if (battle.CurrentState != BattleStates::StoryMode)
    {
        AdvanceBattleTime(Is(BattleModules::PVE_RaceChallenge)
                              ? BattleTotalDuration - static_cast<float>(GetLeftRaceTime()) - BattleUsedTime
                              : Time::Delta() * BattleTimingSpeed);
    }
    if (BattleUsedTime >= BattleTotalDuration ||
        (Is(BattleModules::PVE_World_Boss) &&
         Services::timeManager->GetServerTimeStamp() >= worldBossEndTime))
    {
        battle.BattleTimeOut();
    }
    if (running.starRuleLeftTime > 0 && GetBattleLeftTime() < running.starRuleLeftTime)
    {
        running.starRuleLeftTime = 0;
        RefreshBattleStarByRuleType(Client::BattleStarRuleTypes::Time_Limited);
    }
}

int BattleManager::GetLeftRaceTime() const
{
    return raceChallengeEndTimeStamp - Services::timeManager->GetServerTimeStamp();
}

void BattleManager::StartBattleTiming()
{
    running.isTiming = true;
    // A second start, after a boss was introduced, goes on with the first one's time.
    if (Is(BattleModules::PVE_RaceChallenge) && !std::exchange(running.hasRaceBegun, true))
    {
        BattleTotalDuration = static_cast<float>(std::max(GetLeftRaceTime(), 0)); // it may be over already
    }
}

void BattleManager::StopBattleTiming()
{
    running.isTiming = false;
}

void BattleManager::PauseBattle()
{
    Time::SetScale(0);
    Services::audio->PauseAll();
}

void BattleManager::ResumeBattle()
{
    Time::SetScale(BattleTimeScale);
    Services::audio->ResumeAll();
}

void BattleManager::SetBattleTimeScale(float scale)
{
    BattleTimeScale = scale;
    Time::SetScale(scale);
}

void BattleManager::AdjustTimeScaleForEndBattle(std::function<void()> callBack)
{
    StartRoutine(SlowDown(std::move(callBack)), slowMotion);
}

Engine::Routine BattleManager::SlowDown(std::function<void()> callBack)
{
    constexpr float scale = 0.1f;
    constexpr float realSeconds = 1.5f;
    Time::SetScale(scale);
    co_await Engine::WaitSeconds(scale * realSeconds);
    Time::SetScale(1);
    if (callBack)
    {
        callBack();
    }
}

} // namespace TavGamePlay
