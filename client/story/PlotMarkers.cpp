/*
 * Links objects placed in a scene to the plots. An NpcPoint has the plot manager create an actor
 * in its place, and a PlotMoveTrigger starts its part when the right fighter touches it. Both
 * switch their own node off when they have acted.
 */
#include "client/story/PlotMarkers.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/story/PlotManager.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/story/PlotPartBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"

namespace Client
{

void NpcPoint::OnStarted()
{
    GetNode().SetActive(false);
    if (Services::plotManager)
    {
        // The marker's node passes on its name, tag, position and rotation, so its tag decides
        // what the actor counts as for triggers.
        Services::plotManager->InstantiateAvatar(ItemId, ActorId, GetNode());
    }
}

void PlotMoveTrigger::OnTriggerEnter(Engine::Collider& other)
{
    // A fighter's model may touch it before he does.
    const auto* const fighter = other.GetNode().GetInParents<TavGamePlay::Actor>();
    const Engine::Node& visitor = fighter != nullptr ? fighter->GetNode() : other.GetNode();
    // Switched off before the visitor is judged, so even one who starts nothing uses the trigger
    // up.
    GetNode().SetActive(false);
    const bool isFighter = visitor.GetTag() == Tags::Player || visitor.GetTag() == Tags::Enemy;
    // Without a TriggerObject any fighter will do. Otherwise it may be either the fighter's own
    // node or the part of him that touched the volume.
    const bool isAwaited =
        pp && (!pp->TriggerObject || pp->TriggerObject == &visitor || pp->TriggerObject == &other.GetNode());
    if (isFighter && isAwaited)
    {
        pp->StartPlot();
    }
}

} // namespace Client

DESCRIBE(Client::NpcPoint, Engine::Component)
{
    Field("ItemId", &Self::ItemId);
    Field("ActorId", &Self::ActorId);
    Field("AvatarName", &Self::AvatarName);
    Field("Npc", &Self::Npc);
    Field("Pmb", &Self::Pmb);
    Field("Pe", &Self::Pe);
}

DESCRIBE(Client::PlotMoveTrigger, Engine::Component)
{
    Field("pp", &Self::pp);
}

DESCRIBE(Client::PlotWayPoint, Engine::Component)
{
    Field("MoveObject", &Self::MoveObject);
    Field("Pmb", &Self::Pmb);
    Field("Pe", &Self::Pe);
}
