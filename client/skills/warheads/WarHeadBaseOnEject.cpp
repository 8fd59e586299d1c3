/*
 * Flies from target to target and counts a hit at each touch of the one it aims at. Where the
 * client decides, OnTouch sends the row and GoOn picks a random next target in range. Where the
 * server does, named targets queue in targetActors; with none queued it waits on the body of the
 * last one hit until ChangeBulletTarget brings another or ends the list.
 */
#include "client/skills/warheads/WarHeadBaseOnEject.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/skills/warheads/GuidanceSystem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

void WarHeadBaseOnEject::Launch()
{
    ejectCount = 0;
    isWaiting = isFinished = false;
    oldTarget = nullptr;
    targetActors.clear();
    WarHead::Launch();
}

void WarHeadBaseOnEject::OnTouch(Actor& actor, bool isNew)
{
    // A touch that merely lasts does not count again for the one just hit, but does for a new
    // target whose body it is already in.
    if (&actor != aim.actor.Get() || !skill || (!isNew && &actor == oldTarget.Get()))
    {
        return;
    }
    ++ejectCount;
    oldTarget = actor;
    if (IsSteered())
    {
        GoOnByServer();
        return;
    }
    // Held by reference across Send, which may end the warhead or remove him.
    const Engine::Ref<Actor> hit = actor;
    Send(&actor, ejectCount);
    if (!IsEnded() && hit)
    {
        GoOn(*hit);
    }
}

Actor* WarHeadBaseOnEject::FindNext(const Actor& around, const ActorList* excluded) const
{
    return owner ? owner->GetFindAttackTargetsAI()->FindRandomTargetByRange(
                       around, static_cast<Client::BattleSide>(skill->Item->TargetSide), settings->EjectRange,
                       excluded)
                 : nullptr;
}

void WarHeadBaseOnEject::GoOn(Actor& hit)
{
    // With an EjectCount of 3 the first two hits look for a next target and the third ends it.
    Actor* const next = ejectCount < settings->EjectCount ? FindNext(hit, nullptr) : nullptr;
    if (next != nullptr)
    {
        FlyTo(*next);
    }
    else
    {
        End();
    }
}

void WarHeadBaseOnEject::FlyTo(Actor& next)
{
    // End shows the explosion of the last hit; those before it are shown here, where the warhead
    // lives on.
    ShowExplosion(GetNode().GetPosition());
    isWaiting = false;
    aim.actor = next;
    aim.GetPlace();
    Fly(GetNode().GetPosition());
}

// Where the server decides.

int WarHeadBaseOnEject::GetServerHits() const
{
    return settings->EjectCount;
}

void WarHeadBaseOnEject::GoOnByServer()
{
    if (ejectCount < GetServerHits() && !targetActors.empty())
    {
        TakeNext();
    }
    else if (ejectCount < GetServerHits() && !isFinished)
    {
        // No touch matches an empty aim, so nothing is counted while it waits.
        aim.actor = nullptr;
        isWaiting = true;
        // Otherwise the guidance would go on moving the node that OnFixedStep holds to the body.
        guidance->ResetData();
    }
    else
    {
        End();
    }
}

void WarHeadBaseOnEject::TakeNext()
{
    const Engine::Ref<Actor> next = targetActors.front();
    targetActors.erase(targetActors.begin());
    if (next)
    {
        FlyTo(*next);
    }
    else
    {
        End(); // it has left the battle
    }
}

void WarHeadBaseOnEject::OnFixedStep()
{
    if (IsEnded())
    {
        return;
    }
    // EndIfLost would end a waiting warhead, as it has no aim and its guidance reports arrival.
    if (!isWaiting)
    {
        EndIfLost();
        return;
    }
    if (oldTarget)
    {
        GetNode().SetPosition(oldTarget->GetActorPartByIndex(aim.part).GetPosition());
    }
    if (isFinished && targetActors.empty())
    {
        isWaiting = false;
        Finish();
    }
}

void WarHeadBaseOnEject::ChangeBulletTarget(const std::vector<int>& actorIds)
{
    if (actorIds.empty())
    {
        isFinished = true;
        return;
    }
    Actor* const next = FindActor(actorIds[0]);
    if (next == nullptr)
    {
        return;
    }
    // False as long as GetServerHits answers with EjectCount itself; it takes a greater count to
    // send it home.
    const bool isHome = next == owner.Get() && GetServerHits() > settings->EjectCount;
    if (isHome) // at once, from wherever it is
    {
        targetActors.clear();
    }
    targetActors.emplace_back(next);
    // In flight the target just stays queued, and GoOnByServer takes him at the next hit.
    if (isWaiting || isHome)
    {
        TakeNext();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnEject, TavGamePlay::WarHead) {}
