#pragma once

namespace Engine
{
class ProgressBar;
}

namespace Client
{

class Hero;

/// How far three bars that lie over each other reach: health in front, behind it the shield, behind that the
/// shield that absorbs. Together they shrink once they would pass the greatest health.
struct HealthShares
{
    float health = 0;
    float shield = 0;
    float absorb = 0;

    static HealthShares Of(float health, float shield, float absorb, float maximum);
    static HealthShares Of(Hero& hero);
};

struct HealthBars
{
    Engine::ProgressBar* health = nullptr;
    Engine::ProgressBar* shield = nullptr;
    Engine::ProgressBar* absorb = nullptr;

    /// A shield that is used up is not seen.
    void Show(Hero& hero) const;
};

} // namespace Client
