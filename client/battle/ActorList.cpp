/*
 * Tells living fighters from dead or absent ones, and lends out lists from a shared pool until
 * their borrower is destroyed.
 */
#include "client/battle/ActorList.h"
#include "client/actors/Actor.h"
#include "client/assets/ObjectPool.h"

namespace TavGamePlay
{

namespace
{

Client::ValuePool<ActorList> lists(5, 20);

} // namespace

bool IsLiving(const Engine::Ref<Actor>& actor)
{
    return actor && !actor->IsDead();
}

ScratchActors::ScratchActors() : list(lists.Take()) {}

ScratchActors::~ScratchActors()
{
    lists.Store(std::move(list));
}

} // namespace TavGamePlay
