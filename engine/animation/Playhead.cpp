/*
 * Keeps the place in a clip and hands out its events as time passes them. The time counts on over
 * the rounds of a looping clip, while round and nextEvent name the next event to hand out; Start
 * and steps backwards look for it anew. All playheads share turnedFrame, which tells whether a
 * start came before or after the frame's animation turn.
 */
#include "engine/animation/Playhead.h"
#include "engine/scene/Time.h"

namespace Engine
{

void Playhead::Start(const AnimationClip& newClip, double atTime)
{
    clip = &newClip;
    time = std::isfinite(atTime) ? atTime : 0;
    FindNextEvent();
    Resume();
}

void Playhead::Resume()
{
    // After the turn it is -1, so that the next turn counts in full.
    startFrame = Time::GetFrame() != turnedFrame ? Time::GetFrame() : -1;
}

bool Playhead::BeginsNow() const
{
    return startFrame == Time::GetFrame();
}

void Playhead::MarkTurn()
{
    turnedFrame = Time::GetFrame();
}

void Playhead::Forget()
{
    turnedFrame = -1;
}

void Playhead::FindNextEvent()
{
    const double length = clip->GetLength();
    // Slack lets 1.9999995 in a loop of 2 seconds count as round 1, so an event at 0 comes next.
    round = clip->IsLooping() ? std::floor((time + Slack) / length) : 0;
    const double inRound = time - round * length;
    const auto& events = clip->GetEvents();
    nextEvent =
        static_cast<size_t>(std::find_if(events.begin(), events.end(),
                                         [&](const auto& event) { return event.time >= inRound - Slack; }) -
                            events.begin());
}

void Playhead::Advance(double seconds, Events& due)
{
    if (!std::isfinite(time + seconds))
    {
        return;
    }
    time += seconds;
    const auto& events = clip->GetEvents();
    if (events.empty())
    {
        return;
    }
    if (seconds < 0)
    {
        FindNextEvent();
        return;
    }
    constexpr size_t mostRounds = 100; // within one frame
    for (size_t left = mostRounds * events.size(); left > 0; --left)
    {
        if (nextEvent == events.size())
        {
            if (!clip->IsLooping())
            {
                return;
            }
            nextEvent = 0;
            ++round;
        }
        if (round * clip->GetLength() + events[nextEvent].time > time + Slack)
        {
            return;
        }
        due.push_back(&events[nextEvent++]);
    }
    // Too many rounds for one call: the events left over are skipped.
    FindNextEvent();
}

float Playhead::GetPoseTime() const
{
    const double length = clip->GetLength();
    // floor also suits negative times: -0.5 in a loop of 2 seconds gives 1.5.
    return static_cast<float>(clip->IsLooping() ? time - std::floor(time / length) * length
                                                : std::clamp(time, 0.0, length));
}

} // namespace Engine
