#include "client/hud/HudTime.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"

namespace Client
{

using TavGamePlay::BattleStates;

bool HudTime::IsStoryPlaying()
{
    const auto& battle = Services::battle;
    return battle && battle->type != TavGamePlay::BattleTypes::None &&
           battle->GetState() == BattleStates::StoryMode;
}

bool HudTime::IsPatrolling()
{
    return Services::battle && Services::battle->GetState() == BattleStates::Patrolling;
}

} // namespace Client
