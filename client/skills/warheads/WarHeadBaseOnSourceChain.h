#pragma once

#include "client/skills/warheads/WarHead.h"
#include "client/skills/warheads/WarheadSegments.h"

namespace TavGamePlay
{

/// A chain that holds: it grows from its last member, and breaks where one dies or walks too far away.
class WarHeadBaseOnSourceChain : public WarHead
{
public:
    void Launch() override;
    void ChangeBulletTarget(const std::vector<int>& actorIds) override;

protected:
    void CleanUp() override;
    /// Where the link to that member begins.
    virtual Engine::Vector3 GetStart(size_t member);
    /// Around whom the next member is looked for.
    virtual Actor* GetSource() { return members.back().actor.Get(); }
    virtual bool CanGrow() const;
    /// Links to the members after the caster, no more and no fewer.
    virtual void FitSegments();
    virtual void Draw();

    std::vector<Aim> members; // the caster first
    WarheadSegments segments; // one for each of the others

private:
    void StartFlight() override {}
    bool EndsWithSkill() const override { return true; }
    void OnFrame() override;

    void Join(Actor& next);
    Engine::Routine SendWaves(int count, float interval);
    void CheckTargetsState();
    void FindNextAttackTarget();

    float refreshTimer = 0;
    float findNextTargetTimer = 0; // since the last one joined
};

} // namespace TavGamePlay
