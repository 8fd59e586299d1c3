#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{

class SkillBehaviour;

/// Beside a SkillBehaviour: what a boss does in addition when the performance begins.
class BossSkillBehaviour : public Engine::Component
{
public:
    /// Skill and targets are there, nothing is shown yet.
    virtual void StartPerforming() {}
    /// It is over, or broken off.
    void StopPerforming() { StopAllRoutines(); }

protected:
    void OnCreated() override;

    SkillBehaviour* skillBehaviour = nullptr;
};

/// A gambler rolls dice, and their sum turns a wheel of twelve directions: there his first warhead goes.
class GamblerSkillBehaviour : public BossSkillBehaviour
{
public:
    void StartPerforming() override;
    /// One unit from the attacker, in the direction that has come up. Each call turns the wheel on.
    Engine::Vector3 GetBulletPos(Engine::Vector3 attackerPos);

    const std::vector<int>& GetDice() const { return dice; }
    int GetDiceFlag() const { return currentDiceFlag; }

private:
    void OnEnabled() override;
    void StartRolling() const;
    int RollDie() const;

    std::vector<int> dice; // pips; below 0 they count against it
    int diceValue = 0;     // their sum
    int diceType = 1;
    bool needFake = false;
    int currentDiceFlag = 1; // 1 to 12
    int lastDiceFlag = 1;
};

} // namespace TavGamePlay
