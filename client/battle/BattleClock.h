#pragma once

#include "engine/scene/Routine.h"

namespace TavGamePlay
{

class Battle;

/// A battle's time, as its rules count it, and how fast the game goes by meanwhile.
class BattleClock
{
public:
    explicit BattleClock(Battle& battle) : battle(battle) {}
    static BattleClock& Of(const Battle& battle);

    float used = 0;      // seconds
    float total = 0;     // that the battle may last
    float speed = 1;     // its own: a race's buff slows it down
    float timeScale = 1; // the player's choice; Time::timeScale while nothing is paused
    int raceEnd = 0;     // on the server's clock

    float GetLeft() const { return total - used; }
    bool IsRunning() const { return isRunning; }
    /// How long this battle may last.
    void SetTotal();
    void Start();
    void Stop() { isRunning = false; }
    void OnFrame();
    void OnFixedStep();
    /// For another battle, or the same once more.
    void Reset();

    void Pause();
    void Resume();
    /// A battle on the device, or a replay, stands still until everybody has let go of this.
    std::shared_ptr<void> Hold();
    void SetTimeScale(float scale);
    /// Slow motion for 1.5 real seconds.
    void SlowDown(std::function<void()> callBack);

private:
    void Advance(float seconds);
    void AdvanceOnDevice();
    static void StandStill();
    void GoOn() const;
    int GetLeftRaceTime() const;
    static Engine::Routine PlaySlowly(std::function<void()> callBack);

    Battle& battle;
    std::weak_ptr<void> hold;
    int worldBossEnd = 0; // on the server's clock
    bool isRunning = false;
    bool hasRaceBegun = false;
    bool isPaused = false;
};

} // namespace TavGamePlay
