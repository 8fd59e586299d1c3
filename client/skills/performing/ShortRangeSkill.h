#pragma once

#include "client/skills/performing/SkillBehaviour.h"

namespace TavGamePlay
{

/// Hits directly. Warheads in its template are not let go.
class ShortRangeSkill : public SkillBehaviour
{
};

} // namespace TavGamePlay
