#include "client/battle/AirWall.h"
#include "client/actors/Actor.h"
#include "client/base/Tags.h"
#include "client/battle/CirclingTeam.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

/// Models carry the colliders, fighters are above them.
void AirWall::OnTriggerEnter(Engine::Collider& other)
{
    const Engine::Node* const parent = other.GetNode().GetParent();
    const auto* const actor = parent != nullptr ? parent->Get<Actor>() : nullptr;
    if (actor != nullptr && parent->GetTag() == Client::Tags::Player)
    {
        CirclingTeam::Of(actor->GetBattle()).StopAtAirWall();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::AirWall, Engine::Component) {}
