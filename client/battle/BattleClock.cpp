/*
 * Counts a battle's seconds up to its total, reports the time-out to the runner, and apart from
 * that sets how fast the game itself runs. SetTotal belongs before Start, because a race replaces
 * the total when it first starts. Battles on the device and PVP count by frames, shared ones by
 * fixed steps. Pause and Hold are separate reasons to stand still, and the game goes on only when
 * neither is left.
 */
#include "client/battle/BattleClock.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/BattleStars.h"
#include "client/battle/Revivals.h"
#include "client/config/GlobalSetting.h"
#include "client/records/MapLevelItem.h"
#include "client/services/Audio.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::Services;
using Engine::Time;

void BattleClock::SetTotal()
{
    const TimeManager& time = *Services::timeManager;
    total = battle.GetLevel().BattleDuration;
    if (battle.CanBeJoined())
    {
        constexpr int closingHour = 22;
        const int left = time.GetTimeStampWithPointBaseOnToday(closingHour, 0) - time.GetServerTimeStamp();
        // The level's duration is replaced by the seconds left until 22:00: 1800 at half past nine
        // in the evening, 0 after closing.
        total = static_cast<float>(std::max(left, 0));
    }
    else if (battle.Is(BattleModules::PVE_World_Boss))
    {
        // The setting is added to the stamp of today's midnight, so it counts seconds from the
        // start of the day.
        worldBossEnd = time.GetTimeStampWithPointBaseOnToday(0, 0) +
                       TavAux::GlobalSetting::GetIntByName("worldBossEndTime");
    }
}

void BattleClock::Start()
{
    isRunning = true;
    // A second start, after a boss was introduced, goes on with the first one's time.
    if (battle.IsRace() && !std::exchange(hasRaceBegun, true))
    {
        total = static_cast<float>(std::max(GetLeftRaceTime(), 0)); // it may be over already
    }
}

void BattleClock::Reset()
{
    used = 0;
    speed = timeScale = 1;
    isRunning = hasRaceBegun = isPaused = false;
}

void BattleClock::OnFrame()
{
    if (!isRunning)
    {
        return;
    }
    if (battle.IsClientBattle())
    {
        AdvanceOnDevice();
    }
    else if (battle.type == BattleTypes::PVP)
    {
        Advance(Time::Delta());
    }
}

void BattleClock::OnFixedStep()
{
    if (!isRunning || !battle.IsShared())
    {
        return;
    }
    Advance(Time::FixedDelta);
    if (battle.CanBeJoined() && GetLeft() < 1) // the boss leaves at the closing hour
    {
        Stop();
        battle.GetRunner()->BattleTimeOut();
    }
}

void BattleClock::Advance(float seconds)
{
    // Capped, so that GetLeft does not fall below zero by counting.
    used = std::min(used + seconds, total);
}

void BattleClock::AdvanceOnDevice()
{
    // A story stops the count and the revivals, but the checks below still run, so a world boss
    // can leave meanwhile.
    if (battle.phase.GetState() != BattleStates::StoryMode)
    {
        battle.GetRevivals().Advance(Time::Delta());
        // A race follows the server: the step is whatever brings used to total minus the time
        // left. With total 90, used 30 and 55 left, it is 5, and used becomes 35.
        Advance(battle.IsRace() ? total - static_cast<float>(GetLeftRaceTime()) - used
                                : Time::Delta() * speed);
    }
    if (used >= total || (battle.Is(BattleModules::PVE_World_Boss) &&
                          Services::timeManager->GetServerTimeStamp() >= worldBossEnd))
    {
        battle.GetRunner()->BattleTimeOut();
    }
    battle.GetStars().CheckTime(GetLeft());
}

int BattleClock::GetLeftRaceTime() const
{
    return raceEnd - Services::timeManager->GetServerTimeStamp();
}

// The game's own time.

void BattleClock::Pause()
{
    isPaused = true;
    StandStill();
}

void BattleClock::Resume()
{
    isPaused = false;
    GoOn();
}

void BattleClock::StandStill()
{
    Time::SetScale(0);
    Services::audio->PauseAll();
}

/// Unless something else still wants it to wait.
void BattleClock::GoOn() const
{
    if (!isPaused && hold.expired())
    {
        Time::SetScale(timeScale);
        Services::audio->ResumeAll();
    }
}

// Callers share one token: while somebody holds it, the next one gets the same pointer, and letGo
// runs when the last copy is gone. By then hold has expired, which GoOn asks for. The deleter
// frees nothing, as the clock is not owned by the token. In a battle that is not alone the result
// is null and time runs on.
std::shared_ptr<void> BattleClock::Hold()
{
    std::shared_ptr<void> held = hold.lock();
    if (!held && battle.IsAlone())
    {
        StandStill();
        const auto letGo = [current = Engine::Ref(battle)](void*)
        {
            if (current && Services::audio) // the game may be ending
            {
                current->GetClock().GoOn();
            }
        };
        held = std::shared_ptr<void>(this, letGo);
        hold = held;
    }
    return held;
}

void BattleClock::SetTimeScale(float scale)
{
    timeScale = scale;
    Time::SetScale(scale);
}

void BattleClock::SlowDown(std::function<void()> callBack)
{
    battle.StartRoutine(PlaySlowly(std::move(callBack)));
}

// Static and with its own copy of the callback, so the routine needs nothing of the clock while it
// waits.
Engine::Routine BattleClock::PlaySlowly(std::function<void()> callBack)
{
    constexpr float scale = 0.1f;
    constexpr float realSeconds = 1.5f;
    Time::SetScale(scale);
    // The wait is in game seconds: 0.15 of them at a scale of 0.1 last 1.5 real ones.
    co_await Engine::WaitSeconds(scale * realSeconds);
    Time::SetScale(1);
    if (callBack)
    {
        callBack();
    }
}

} // namespace TavGamePlay
