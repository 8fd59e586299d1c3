#pragma once

#include "engine/animation/AnimationClip.h"

namespace Engine
{

/// Where a clip is being played, and which of its events have been made.
class Playhead
{
public:
    using Events = std::vector<const AnimationClip::Event*>;

    /// Events before that time are left out.
    void Start(const AnimationClip& newClip, double atTime);
    /// Goes on from where it stood still.
    void Resume();
    /// Adds the events that fall due; time may also run backwards, without events.
    void Advance(double seconds, Events& due);

    /// Seconds into the clip; a looping one counts on.
    double GetTime() const { return time; }
    /// Of the pose: within the clip.
    float GetPoseTime() const;

    /// It was started in this frame before the frame's animation turn: that turn adds no time to it.
    bool BeginsNow() const;
    /// For whoever runs that turn.
    static void MarkTurn();
    static void Forget();

    /// What is due but for the last digit is due.
    static constexpr double Slack = 1e-6;

private:
    void FindNextEvent();

    const AnimationClip* clip = nullptr;
    double time = 0;
    double round = 0;     // that the next event lies in
    size_t nextEvent = 0; // of the clip's
    int startFrame = -1;

    static inline int turnedFrame = -1; // whose turn has begun
};

} // namespace Engine
