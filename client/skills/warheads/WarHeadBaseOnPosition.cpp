/*
 * Notes the distance to a fixed place at launch, waits as long as the guidance needs for it, then
 * puts the warhead exactly there, sends the hit and destroys it.
 */
#include "client/skills/warheads/WarHeadBaseOnPosition.h"
#include "client/actors/Actor.h"
#include "client/skills/warheads/GuidanceSystem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

void WarHeadBaseOnPosition::Launch()
{
    WarHead::Launch();
    const float distance = Engine::Distance(GetNode().GetPosition(), fixedPlace);
    const auto arrive = [this]
    {
        GetNode().SetPosition(fixedPlace);
        Send(aim.actor.Get());
        DestoryWarHead(fixedPlace, true, 0);
    };
    // Without guidance the delay is 0.
    CallLater(guidance != nullptr ? guidance->GetDuration(distance) : 0, arrive);
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnPosition, TavGamePlay::WarHead) {}
