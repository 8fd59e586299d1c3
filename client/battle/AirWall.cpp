#include "client/battle/AirWall.h"
#include "client/actors/Actor.h"
#include "client/base/Tags.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

/// Models carry the colliders, fighters are above them. Who has stopped before the wall may touch it as he
/// turns back, and whom a hero has summoned doesn't go round with the team.
void AirWall::OnTriggerEnter(Engine::Collider& other)
{
    const Engine::Node* const parent = other.GetNode().GetParent();
    const auto* const actor = parent != nullptr ? parent->Get<Actor>() : nullptr;
    if (actor != nullptr && actor->ActorType == ActorType::Actor &&
        parent->GetTag() == Client::Tags::Player &&
        BossCircle::Of(actor->GetBattle()).LeadsTo(GetNode().GetPosition(), parent->GetPosition()))
    {
        CirclingTeam::Of(actor->GetBattle()).StopAtAirWall();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::AirWall, Engine::Component) {}
