/*
 * Gets an instance from the pool, at once or through the pool's own callback, depending on the
 * battle's state.
 */
#include "client/battle/FightTemplates.h"
#include "client/battle/BattlePhase.h"

namespace TavGamePlay
{

void TakeForFight(const Battle& battle, Client::PoolManager::InstanceCallback callBack,
                  const std::string& templateURL, Engine::Vector3 position,
                  const Engine::Quaternion& rotation, Engine::Node* parent, bool canBeRenderer)
{
    auto& pool = Client::PoolManager::GetInstance();
    if (BattlePhase::Of(battle).GetState() != BattleStates::None)
    {
        // The callback runs inside this call, so whatever it uses has to be ready before
        // TakeForFight is called.
        callBack(pool.InstantiateAtOnce(templateURL, position, rotation, parent, canBeRenderer));
    }
    else
    {
        pool.InstantiateTemplate(std::move(callBack), templateURL, position, rotation, parent, canBeRenderer);
    }
}

} // namespace TavGamePlay
