#pragma once

namespace Engine
{

/// The frame's view of time. Game time is scaled and stands still at scale 0; real time goes on.
class Time
{
public:
    /// Of this frame, or of the fixed step while one runs.
    static float Delta();
    static float UnscaledDelta();
    static constexpr float FixedDelta = 0.02f;

    /// Scaled seconds since the start; within a fixed step, the step's own time.
    static double Now();
    /// Unscaled seconds since the start, as of this frame.
    static double UnscaledNow();
    /// Seconds since the start, this very moment.
    static double Real();

    static float GetScale();
    static void SetScale(float scale);
    static int GetFrame();
    /// The next fixed step is a whole one away: what begins now goes the same way whenever it begins.
    static void AlignSteps();

    // Pacing that the display follows; kept here so that whoever sets it can read it back.
    static inline int verticalSyncCount = 0;
    static inline int targetFrameRate = -1;

private:
    friend class World;
    static void Reset();
    static void Advance(float frameTime);
    static bool TakeFixedStep(); // false when no step is due
    /// Of the last fixed step, what is over by now. All of it while frames and steps keep time.
    static float GetStepShare();
};

} // namespace Engine
