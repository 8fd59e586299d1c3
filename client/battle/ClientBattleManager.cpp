#include "client/battle/ClientBattleManager.h"
#include "engine/core/Describe.h"

DESCRIBE(TavGamePlay::ClientBattleManager, Engine::Component)
{
    Field("CrusadeGridID", &Self::CrusadeGridID);
    Field("BattleDamageStatistics", &Self::BattleDamageStatistics);
}
