#pragma once

#include "client/records/BattleTypes.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

class Actor;
class Battle;

/// The fight round a boss: the centre of the player's team travels on a circle about him, until an air wall
/// stands in its way. Angles are degrees a physics step; above 0 it is clockwise.
class BossCircle
{
public:
    static BossCircle& Of(const Battle& battle);

    Engine::Ref<Actor> boss;
    Engine::Ref<Engine::Node> Centre; // the scene has it
    float Angle = 0;                  // the last turn that was asked for
    float Radius = 0;
    AroundDirection Wall{}; // the way that it blocks
    /// By TeamBuffAttribute, of all members together.
    std::array<float, 4> TeamBuffs{};

    /// How far the team keeps from this boss.
    void Measure();
    void PlaceCentre(); // in front of the boss
    void Turn();        // one step on
    bool IsBlocked(float angle) const;
    /// Whether who stands there comes nearer to that place on his way.
    bool LeadsTo(Engine::Vector3 place, Engine::Vector3 from) const;
    /// The team has met a wall. False when it is the one behind it.
    bool Block();

    /// Carries a node round the boss and turns it to him: type 1 from where it stands, others from the
    /// world's forward axis.
    void Carry(int type, float angle, Engine::Node& target) const;
    float GetBossRadius() const; // as his record has it

    float GetClockwiseSpeed(int members) const;
    float GetSpeedWithoutFinger(int members) const
    {
        return GetBuff(TeamBuffAttribute::InitialMovepeed, members);
    }

private:
    float GetBuff(TeamBuffAttribute attribute, int members) const; // each one's share
};

} // namespace TavGamePlay
