#pragma once

#include "engine/core/Math.h"

namespace TavGamePlay
{

class Battle;
class ClientBattleManager;
enum class StrategyMovingModes;

/// The heroes of a battle of the device round their boss: each has his place on an arc, which goes round with
/// the team's centre. They set out once everybody is at his place.
class CirclingTeam
{
public:
    CirclingTeam(ClientBattleManager& client, Battle& battle);
    static CirclingTeam& Of(const Battle& battle);

    bool IsMoving = false;
    /// Gives the heroes their places on the arc, or close together when the player wants them so.
    void TakePlaces();
    /// Close together, or back on the arc, by a jump.
    void Regroup(StrategyMovingModes mode);
    void Move(float angle);
    /// Whoever is still on the way to his place goes on.
    void Stop();
    void StopAtAirWall();
    void OnFixedStep();

    bool CanMove() const;
    /// By a buff, without a finger.
    bool IsSliding() const;

private:
    /// The heroes, and those whom they have summoned.
    template <class Action> void ForTeam(Action action) const;
    void SetOut();
    /// Whoever was held, or has just got up, follows when he can.
    void TakeAlong() const;
    /// Each living hero on an arc round the boss, at his own distance from his edge.
    void PlaceOnArc(float bossRadius, const Engine::Quaternion& direction) const;
    void GatherTogether() const;

    ClientBattleManager& client;
    Battle& battle;
    std::optional<float> wanted; // that waits for the heroes to take their places
    bool isTogether = false;     // as the player has told them
    bool hasSetOut = false;      // whoever comes later runs after them
};

} // namespace TavGamePlay
