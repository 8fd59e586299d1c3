#include "client/battle/FightTemplates.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"

namespace TavGamePlay
{

void TakeForFight(Client::PoolManager::InstanceCallback callBack, const std::string& templateURL,
                  Engine::Vector3 position, const Engine::Quaternion& rotation, Engine::Node* parent,
                  bool canBeRenderer)
{
    auto& pool = Client::PoolManager::GetInstance();
    const auto& battle = Client::Services::battle;
    if (battle && battle->GetState() != BattleStates::None)
    {
        callBack(pool.InstantiateAtOnce(templateURL, position, rotation, parent, canBeRenderer));
    }
    else
    {
        pool.InstantiateTemplate(std::move(callBack), templateURL, position, rotation, parent, canBeRenderer);
    }
}

} // namespace TavGamePlay
