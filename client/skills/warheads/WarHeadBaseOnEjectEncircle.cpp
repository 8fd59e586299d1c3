/*
 * Carries a thrown warhead from one target to the next and at last back to its caster. Each hit
 * comes to GoOn, which picks a target not yet in lockedTargets or, if there is none, calls
 * BackToOwnerActor; the hit after that leads to Finish. Finish ends the warhead at once or leaves
 * it lingering for a while, and during that time touches and fixed steps are ignored.
 */
#include "client/skills/warheads/WarHeadBaseOnEjectEncircle.h"
#include "client/actors/Actor.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/skills/warheads/GuidanceSystem.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

void WarHeadBaseOnEjectEncircle::Launch()
{
    isBackToOwner = isLingering = false;
    WarHeadBaseOnEject::Launch();
    // Starts the list afresh, with the first target in it, so that FindNext passes over that one
    // too.
    lockedTargets = {aim.actor};
}

void WarHeadBaseOnEjectEncircle::OnTouch(Actor& actor, bool isNew)
{
    if (!isLingering)
    {
        WarHeadBaseOnEject::OnTouch(actor, isNew);
    }
}

void WarHeadBaseOnEjectEncircle::OnFixedStep()
{
    if (!isLingering)
    {
        WarHeadBaseOnEject::OnFixedStep();
    }
}

void WarHeadBaseOnEjectEncircle::GoOn(Actor& hit)
{
    if (isBackToOwner)
    {
        guidance->ResetData();
        Finish();
        return;
    }
    Actor* const next = ejectCount < settings->EjectCount ? FindNext(hit, &lockedTargets) : nullptr;
    if (next != nullptr)
    {
        lockedTargets.emplace_back(next);
        FlyTo(*next);
    }
    else
    {
        BackToOwnerActor();
    }
}

void WarHeadBaseOnEjectEncircle::BackToOwnerActor()
{
    isBackToOwner = true;
    if (owner)
    {
        FlyTo(*owner);
    }
    else
    {
        // With no caster to fly to there will be no further hit to bring it to Finish, so it ends
        // here.
        End();
    }
}

void WarHeadBaseOnEjectEncircle::Finish()
{
    isBackToOwner = false;
    if (settings->DestroyWarHeadTimePoint <= 0)
    {
        End();
        return;
    }
    ShowExplosion(GetNode().GetPosition());
    const Engine::Node* shown = settings->GetWarHeadObject();
    if (auto* animator = shown != nullptr ? shown->Get<Engine::Animator>() : nullptr)
    {
        animator->SetTrigger("BulletEnd");
    }
    // Set before the timer starts: from now on it neither hits nor moves, though its node stays
    // until End.
    isLingering = true;
    CallLater(settings->DestroyWarHeadTimePoint, [this] { End(false); });
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnEjectEncircle, TavGamePlay::WarHeadBaseOnEject)
{
    Method("BackToOwnerActor", &Self::BackToOwnerActor);
}
