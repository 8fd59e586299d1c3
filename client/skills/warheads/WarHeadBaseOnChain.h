#pragma once

#include "client/skills/warheads/WarHead.h"
#include "client/skills/warheads/WarheadSegments.h"

namespace TavGamePlay
{

/// Jumps from target to target, and shows each jump for a while.
class WarHeadBaseOnChain : public WarHead
{
public:
    void Launch() override;
    void ChangeBulletTarget(const std::vector<int>& actorIds) override;

private:
    void StartFlight() override {}
    void CleanUp() override { segments.Cut(0); }
    void OnFrame() override;

    void Join(Actor& next);
    Engine::Routine ChainToNextTarget();
    Actor* FindNextAttackTarget() const;
    void GiveBackOldest();
    void Draw(size_t index);

    std::vector<Aim> members; // the caster, then the targets; segment k goes from k to k + 1
    WarheadSegments segments;
    size_t givenBack = 0; // segments
    float time = 0;
    bool isFinished = false; // nobody will join any more
};

} // namespace TavGamePlay
