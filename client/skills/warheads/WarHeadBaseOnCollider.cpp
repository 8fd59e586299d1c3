/*
 * Ends with a hit when the base class reports the aimed actor's touch, or through EndIfLost when
 * none can come.
 */
#include "client/skills/warheads/WarHeadBaseOnCollider.h"
#include "client/actors/Actor.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

void WarHeadBaseOnCollider::OnTouch(Actor& actor, bool)
{
    if (&actor == aim.actor.Get())
    {
        // Read before the hit, so the explosion stays there whatever Send does to him.
        const Engine::Vector3 place = aim.GetPlace();
        Send(&actor);
        DestoryWarHead(place, true, settings->DestroyWarHeadTimePoint);
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnCollider, TavGamePlay::WarHead) {}
