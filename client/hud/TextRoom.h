#pragma once

#include "engine/core/Math.h"
#include <array>
#include <vector>

namespace Client
{

/// Where a text that pops up covers nothing that floats over the fight. Texts rise, so what counts is where
/// each is at a few moments from now.
class TextRoom
{
public:
    static constexpr std::array<float, 3> Moments{0.12f, 0.3f, 0.5f}; // seconds from now
    using Track = std::array<Engine::Rect, Moments.size()>;           // empty where it is gone by then

    /// What is covered counts by its area and this weight.
    void Take(const Track& track, float weight) { taken.push_back({track, weight}); }

    /// How far aside, at most by `reach`: as little as it takes, rather up than down.
    Engine::Vector2 Find(const Track& wanted, float reach) const;

private:
    struct Taken
    {
        Track track;
        float weight;
    };
    float GetCovered(const Track& wanted, Engine::Vector2 aside) const;

    std::vector<Taken> taken;
};

} // namespace Client
