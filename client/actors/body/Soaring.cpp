/*
 * Computes the height of a flight from the time since its start: a thrown rise, a stay at the
 * height passed in, and a free fall from the peak.
 */
#include "client/actors/body/Soaring.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

namespace
{

constexpr float Acceleration = -10;
constexpr float Height = 1;
constexpr float LongestRise = 0.5f; // seconds

} // namespace

void Soaring::Begin(float seconds, float height)
{
    const float left = isOn ? duration - time : 0;
    if (seconds <= left || seconds <= 0)
    {
        return;
    }
    // A longer flight that takes over in the air keeps the old ground and peak and rises only from
    // the present height.
    if (!isOn)
    {
        ground = height;
        peak = height + Height;
    }
    isOn = true;
    time = 0;
    duration = seconds;
    rise = std::min(seconds * 0.5f, LongestRise);
    start = height;
    // Solved so that the height after rise seconds is the peak: from 0 with rise 0.5 it is (1 +
    // 1.25) / 0.5 = 4.5.
    speed = (peak - height - 0.5f * Acceleration * rise * rise) / rise;
}

std::optional<float> Soaring::Advance(float height)
{
    time += Engine::Time::FixedDelta;
    const float left = duration - time;
    if (time <= rise)
    {
        return start + speed * time + 0.5f * Acceleration * time * time;
    }
    if (left > rise)
    {
        return height;
    }
    const float fallen = rise - left;
    const float now = peak + 0.5f * Acceleration * fallen * fallen;
    // A fall of 1 takes about 0.45 seconds, so after a rise of 0.5 he lands just before the
    // duration ends.
    return now > ground ? std::optional(now) : std::nullopt;
}

void Soaring::Lift(float difference)
{
    ground += difference;
    start += difference;
    peak += difference;
}

} // namespace TavGamePlay
