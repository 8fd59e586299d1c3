#pragma once

#include "engine/core/Ref.h"

namespace TavGamePlay
{

class Actor;

/// Fighters in an order that counts. Whoever has left the battle reads null.
using ActorList = std::vector<Engine::Ref<Actor>>;

/// In the battle, and neither dead nor dying.
bool IsLiving(const Engine::Ref<Actor>& actor);

/// A list for the length of one call. Calls nest without sharing it, and its memory is used again:
///
///     ScratchActors targets;
///     finder.FindAttackTargets(*targets, skill, 3);
class ScratchActors
{
public:
    ScratchActors();
    ScratchActors(const ScratchActors&) = delete;
    ScratchActors& operator=(const ScratchActors&) = delete;
    ~ScratchActors();

    ActorList& operator*() { return list; }
    ActorList* operator->() { return &list; }

private:
    ActorList list;
};

} // namespace TavGamePlay
