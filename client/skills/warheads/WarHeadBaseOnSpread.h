#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// Hits at once; its effect spreads by itself, and ends the warhead.
class WarHeadBaseOnSpread : public WarHead
{
public:
    void Launch() override;
    void StartSpread() const { SetSpeed(1); }
    void StopSpread() const { SetSpeed(0); }

private:
    void SetSpeed(float speed) const;
};

} // namespace TavGamePlay
