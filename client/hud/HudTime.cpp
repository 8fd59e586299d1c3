#include "client/hud/HudTime.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"

namespace Client
{

using TavGamePlay::BattleStates;

bool HudTime::IsStoryPlaying()
{
    const auto& battle = Services::battleManager;
    return battle && battle->CurrentBattleType != TavGamePlay::BattleTypes::None &&
           Services::clientBattleManager &&
           Services::clientBattleManager->CurrentState == BattleStates::StoryMode;
}

bool HudTime::IsPatrolling()
{
    return Services::clientBattleManager &&
           Services::clientBattleManager->CurrentState == BattleStates::Patrolling;
}

} // namespace Client
