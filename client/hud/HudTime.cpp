/*
 * Answers whether the current battle is in a story or on patrol, by its phase.
 */
#include "client/hud/HudTime.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"

namespace Client
{

using TavGamePlay::BattleStates;

namespace
{

// False without a battle, and for one whose type is None.
bool IsIn(BattleStates state)
{
    const auto& battle = Services::battle;
    return battle && battle->type != TavGamePlay::BattleTypes::None && battle->phase.GetState() == state;
}

} // namespace

bool HudTime::IsStoryPlaying()
{
    return IsIn(BattleStates::StoryMode);
}

bool HudTime::IsPatrolling()
{
    return IsIn(BattleStates::Patrolling);
}

} // namespace Client
