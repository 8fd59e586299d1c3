/*
 * Starts two independent timers at launch, one for the hit and one for the end.
 */
#include "client/skills/warheads/WarHeadBaseOnTime.h"
#include "client/actors/Actor.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

void WarHeadBaseOnTime::Launch()
{
    WarHead::Launch();
    CallLater(settings->DamageTimePoint, [this] { Send(aim.actor.Get()); });
    // Time already passed shortens only this timer: 3 less 1 ends it after 2.
    CallLater(settings->DestroyWarHeadTimePoint - settings->ExistedDuration, [this] { End(); });
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnTime, TavGamePlay::WarHead) {}
