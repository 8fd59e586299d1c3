#include "client/battle/ActorList.h"
#include "client/assets/ObjectPool.h"

namespace TavGamePlay
{

namespace
{

Client::ValuePool<ActorList> lists(5, 20);

} // namespace

ScratchActors::ScratchActors() : list(lists.Take()) {}

ScratchActors::~ScratchActors()
{
    lists.Store(std::move(list));
}

} // namespace TavGamePlay
