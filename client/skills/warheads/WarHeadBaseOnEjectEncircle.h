#pragma once

#include "client/skills/warheads/WarHeadBaseOnEject.h"

namespace TavGamePlay
{

/// Hits each target once, and then flies back to its caster, whom it touches too.
class WarHeadBaseOnEjectEncircle : public WarHeadBaseOnEject
{
public:
    void Launch() override;
    void BackToOwnerActor();

private:
    void OnTouch(Actor& actor, bool isNew) override;
    void OnFixedStep() override;
    void GoOn(Actor& hit) override;
    void Finish() override;
    int GetServerHits() const override { return WarHeadBaseOnEject::GetServerHits() + 1; } // and the way back

    bool isBackToOwner = false;
    bool isLingering = false; // it is back, and fades
    ActorList lockedTargets;  // of this throw
};

} // namespace TavGamePlay
