/*
 * Keeps a list of the pools as they are constructed, and fills or clears them together.
 */
#include "client/assets/BattlePool.h"

namespace Client
{

namespace
{

// Made on first use, so static pools in other files can register whatever the order of
// initialization.
std::vector<BattlePool*>& GetPools()
{
    static std::vector<BattlePool*> pools;
    return pools;
}

} // namespace

BattlePool::BattlePool(size_t preload, Wanted wanted) : preload(preload), wanted(wanted)
{
    GetPools().push_back(this);
}

void BattlePool::PreloadAll(bool isOnDevice)
{
    for (BattlePool* pool : GetPools())
    {
        if (pool->preload > 0 && (isOnDevice || pool->wanted == Wanted::Always))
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
