#pragma once

#include "client/battle/BattleTypes.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

/// The fight round a boss: the centre of the player's team travels on a circle about him, until an air wall
/// stands in its way. Angles are degrees a physics step; above 0 it is clockwise.
class BossCircle
{
public:
    Engine::Ref<Engine::Node> Centre; // the scene has it
    float Angle = 0;                  // the last turn that was asked for
    float Radius = 0;
    AroundDirection Wall{}; // the way that it blocks
    /// By TeamBuffAttribute, of all members together.
    std::array<float, 4> TeamBuffs{};

    void Measure(float bossRadius);
    /// In front of the boss.
    void PlaceCentre(const Engine::Node& boss);
    void Turn(const Engine::Node& boss); // one step on
    bool IsBlocked(float angle) const;
    /// The team has met a wall. False when it is the one behind it.
    bool Block();

    float GetClockwiseSpeed(int members) const;
    float GetSpeedWithoutFinger(int members) const
    {
        return GetBuff(TeamBuffAttribute::InitialMovepeed, members);
    }

private:
    float GetBuff(TeamBuffAttribute attribute, int members) const; // each one's share
};

} // namespace TavGamePlay
