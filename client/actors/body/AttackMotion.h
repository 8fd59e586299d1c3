#pragma once

#include "client/actors/body/SkillTurn.h"

namespace TavGamePlay
{

class Actor;

/// What a fighter's body does while he performs a skill: it turns to its target and strikes at the frames
/// that the clip names; round a boss it may run on meanwhile.
class AttackMotion
{
public:
    explicit AttackMotion(Actor& actor) : actor(actor) {}

    /// The current skill, by the number of its performance.
    void Begin(int index);
    void BeginNormalAttack();
    bool IsPerforming() const { return isPerforming; }
    /// Its time is over.
    void End() { isPerforming = false; }
    /// The clip of an ended performance must not strike for the next one.
    void Silence();
    /// For a new leg of the way.
    void StopTurning() { turn.End(); }
    void Reset() { isPerforming = isRunning = false; }

    // Called by the clip.
    void Strike();
    void StrikeAgain(); // another set of waves
    void BeginRun();
    void EndRun();

    // Each step.
    void Turn(); // as the skill's record says
    void TurnToTarget();
    void BeginTurn();

    /// The legs stand still again, unless he strikes.
    void StopLegs();

private:
    Actor& actor;
    SkillTurn turn;
    Engine::Quaternion rotation{1, 0, 0, 0}; // towards the target, as he began
    bool isPerforming = false;
    bool isRunning = false; // between the two events of such a clip
};

} // namespace TavGamePlay
