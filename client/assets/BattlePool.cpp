#include "client/assets/BattlePool.h"

namespace Client
{

namespace
{

std::vector<BattlePool*>& GetPools()
{
    static std::vector<BattlePool*> pools;
    return pools;
}

} // namespace

BattlePool::BattlePool(size_t preload, bool (*isWanted)()) : preload(preload), isWanted(isWanted)
{
    GetPools().push_back(this);
}

void BattlePool::PreloadAll()
{
    for (BattlePool* pool : GetPools())
    {
        if (pool->preload > 0 && (pool->isWanted == nullptr || pool->isWanted()))
        {
            pool->Preload(pool->preload);
        }
    }
}

void BattlePool::ClearAll()
{
    for (BattlePool* pool : GetPools())
    {
        pool->Clear();
    }
}

} // namespace Client
