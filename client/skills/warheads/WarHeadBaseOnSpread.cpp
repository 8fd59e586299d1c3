/*
 * Sends its hit at launch and halts its animation by setting the animator's speed to 0.
 * StartSpread and StopSpread are open to scripts and set that speed to 1 or 0.
 */
#include "client/skills/warheads/WarHeadBaseOnSpread.h"
#include "client/actors/Actor.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

void WarHeadBaseOnSpread::Launch()
{
    WarHead::Launch();
    StopSpread(); // its effect moves it on
    Send(aim.actor.Get());
}

void WarHeadBaseOnSpread::SetSpeed(float speed) const
{
    const Engine::Node* shown = settings->GetWarHeadObject();
    // The animator is looked for upwards from the shown object; without one nothing changes.
    if (auto* animator = shown != nullptr ? shown->GetInParents<Engine::Animator>() : nullptr)
    {
        animator->speed = speed;
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnSpread, TavGamePlay::WarHead)
{
    Method("StartSpread", &Self::StartSpread);
    Method("StopSpread", &Self::StopSpread);
}
