#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// Flies to where its target stood, and hits when it is there.
class WarHeadBaseOnPosition : public WarHead
{
public:
    void Launch() override;
};

} // namespace TavGamePlay
