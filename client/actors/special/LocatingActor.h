#pragma once

#include "client/actors/Actor.h"

namespace TavGamePlay
{

/// A place to aim at: no fighter, but it stands where one would. It has no hero and takes no buffs.
class LocatingActor : public Actor
{
public:
    /// From the pool; it goes back when nobody aims at it any more.
    static LocatingActor& Take(Engine::Vector3 position);

    Engine::Node& GetActorPartByIndex(int index) const override;

protected:
    void OnCreated() override {}
    void OnEnabled() override {}
    void OnDisabled() override {}
    void Step() override {}
};

} // namespace TavGamePlay
