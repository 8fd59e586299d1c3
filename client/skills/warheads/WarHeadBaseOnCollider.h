#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// Hits its target, and nobody else, when it touches him.
class WarHeadBaseOnCollider : public WarHead
{
private:
    void OnTouch(Actor& actor, bool) override;
    void OnFixedStep() override { EndIfLost(); }
};

} // namespace TavGamePlay
