#include "client/battle/AirWall.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

/// Models carry the colliders, fighters are above them.
void AirWall::OnTriggerEnter(Engine::Collider& other)
{
    const Engine::Node* const parent = other.GetNode().GetParent();
    if (parent != nullptr && parent->Get<Actor>() != nullptr && parent->GetTag() == Client::Tags::Player)
    {
        Client::Services::clientBattleManager->GetCirclingTeam().StopAtAirWall();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::AirWall, Engine::Component) {}
