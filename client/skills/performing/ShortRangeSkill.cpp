/*
 * Describes ShortRangeSkill as a SkillBehaviour with no fields of its own.
 */
#include "client/skills/performing/ShortRangeSkill.h"
#include "engine/core/Describe.h"

DESCRIBE(TavGamePlay::ShortRangeSkill, TavGamePlay::SkillBehaviour) {}
