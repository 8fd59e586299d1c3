#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// Hits at a set moment, and ends at another. If the end comes first, there is no hit.
class WarHeadBaseOnTime : public WarHead
{
public:
    void Launch() override;
};

} // namespace TavGamePlay
