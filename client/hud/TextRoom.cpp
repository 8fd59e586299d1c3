/*
 * Finds a spot for a pop-up text by trying a grid of shifts and taking the cheapest. A shift costs
 * the weighted area it covers of the tracks taken so far, plus a price for its length.
 */
#include "client/hud/TextRoom.h"
#include <algorithm>
#include <limits>

namespace Client
{

namespace
{

constexpr int Steps = 4;        // between its own place and the furthest
constexpr float PriceOfWay = 8; // a unit aside is worth as much as that many square units covered

float GetCommonArea(const Engine::Rect& a, const Engine::Rect& b, Engine::Vector2 aside)
{
    const float width = std::min(a.x + aside.x + a.width, b.x + b.width) - std::max(a.x + aside.x, b.x);
    const float height = std::min(a.y + aside.y + a.height, b.y + b.height) - std::max(a.y + aside.y, b.y);
    // Both sides must be positive: two negative ones, from rectangles apart in both directions,
    // would multiply to a false area. An empty rectangle shares nothing.
    return width > 0 && height > 0 ? width * height : 0;
}

} // namespace

float TextRoom::GetCovered(const Track& wanted, Engine::Vector2 aside) const
{
    float covered = 0;
    for (const Taken& other : taken)
    {
        for (size_t i = 0; i < Moments.size(); ++i)
        {
            covered += GetCommonArea(wanted[i], other.track[i], aside) * other.weight;
        }
    }
    return covered;
}

Engine::Vector2 TextRoom::Find(const Track& wanted, float reach) const
{
    Engine::Vector2 best(0);
    float lowest = std::numeric_limits<float>::max();
    for (int up = -1; up <= Steps; ++up)
    {
        for (int right = -Steps; right <= Steps; ++right)
        {
            // With a reach of 40 the steps are 10 units: up to four to either side and up, but one
            // down. A shift of 10 costs 80, so it must uncover more than that.
            const Engine::Vector2 aside = Engine::Vector2(right, up) * (reach / Steps);
            const float price = GetCovered(wanted, aside) + glm::length(aside) * PriceOfWay;
            if (price < lowest)
            {
                lowest = price;
                best = aside;
            }
        }
    }
    return best;
}

} // namespace Client
