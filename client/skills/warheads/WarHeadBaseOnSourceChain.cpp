/*
 * Keeps a chain of actors linked to the caster and draws a segment for each link. The list of
 * members leads: whoever changes it calls FitSegments next, so that there is one segment fewer
 * than members, and then Draw places them. Without the server, OnFrame looks the chain over at
 * intervals, cuts it where it breaks and lets it grow; when steered, ChangeBulletTarget sets the
 * members instead. Hits go out as each member joins, or in repeated rows for a skill that works by
 * its explosion.
 */
#include "client/skills/warheads/WarHeadBaseOnSourceChain.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/Beat.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Engine::Vector3;

void WarHeadBaseOnSourceChain::Launch()
{
    refreshTimer = findNextTargetTimer = 0;
    WarHead::Launch();
    if (!owner || !aim.actor)
    {
        End(false);
        return;
    }
    // The caster must be in place before Join, because the first link is counted from him.
    members.assign(1, {owner});
    CallLater(settings->DestroyWarHeadTimePoint, [this] { End(); });
    Join(*aim.actor);
    if (!IsEnded() && skill && settings->IsBaseOnSkillExplosion && skill->Item->IsBulletCountLimit)
    {
        StartRoutine(SendWaves(skill->EffectCount, skill->EffectInterval));
    }
}

void WarHeadBaseOnSourceChain::CleanUp()
{
    // The minimum keeps an empty list empty, where a plain resize to 1 would add a blank member.
    // FitSegments then gives back all the links.
    members.resize(std::min<size_t>(members.size(), 1));
    FitSegments();
}

void WarHeadBaseOnSourceChain::Join(Actor& next)
{
    members.push_back({next});
    FitSegments();
    Draw();
    if (!settings->IsBaseOnSkillExplosion)
    {
        // The second argument is the member's place in the chain: 1 for the first target, 2 for
        // the next.
        Send(&next, static_cast<int>(members.size()) - 1);
    }
}

/// The skill's repeated rows, for all who are linked at that moment.
Engine::Routine WarHeadBaseOnSourceChain::SendWaves(int count, float interval)
{
    Beat beat(interval);
    for (int wave = 0; wave < count; ++wave)
    {
        // A copy, so that the loop holds even if the chain changes while the row is sent.
        const std::vector<Aim> linked = members;
        // Starts at 1 to leave out the caster. Once the first target is dead, the remaining waves
        // pass without hits.
        for (size_t i = 1; i < linked.size() && aim.actor && !aim.actor->IsDead() && !IsEnded(); ++i)
        {
            SendRow(wave, linked[i].actor.Get(), 0);
        }
        co_await beat.Next();
    }
}

void WarHeadBaseOnSourceChain::FitSegments()
{
    // Caster, A and B make three members and two segments.
    const size_t count = members.empty() ? 0 : members.size() - 1;
    const AttackEvent* flight = settings->GetFlight();
    segments.Cut(count);
    while (segments.GetCount() < count)
    {
        // Without a template an empty place is added, which still counts, so the loop comes to its
        // end.
        segments.Add(flight != nullptr ? flight->ParticleFXTemplate.Get() : nullptr,
                     owner && owner->CanBeRenderer());
    }
}

Vector3 WarHeadBaseOnSourceChain::GetStart(size_t member)
{
    return member == 1 ? GetLaunchPlace() : members[member - 1].GetPlace();
}

void WarHeadBaseOnSourceChain::Draw()
{
    for (size_t i = 1; i < members.size(); ++i)
    {
        segments.Draw(i - 1, GetStart(i), members[i].GetPlace());
    }
}

void WarHeadBaseOnSourceChain::OnFrame()
{
    if (IsEnded())
    {
        return;
    }
    refreshTimer += Engine::Time::Delta();
    if (refreshTimer >= CheckInterval && !IsSteered())
    {
        // The search timer moves on only at these checks, by the time that has gathered since the
        // last one.
        findNextTargetTimer += refreshTimer;
        refreshTimer = 0;
        CheckTargetsState();
    }
    // CheckTargetsState may have ended the chain.
    if (!IsEnded())
    {
        Draw();
    }
}

void WarHeadBaseOnSourceChain::CheckTargetsState()
{
    if (!owner || owner->IsDead())
    {
        End();
        return;
    }
    const float reach = settings->ChainRange + 0.1f; // the search's: who joins isn't cut off at once
    for (size_t i = 1; i < members.size(); ++i)
    {
        const auto& before = members[i - 1].actor;
        const auto& member = members[i].actor;
        if (!before || !member || member->IsDead() || before->DistanceTo(*member) > reach)
        {
            // With caster, A, B and C, a gap between A and B is found at i = 2 and leaves caster
            // and A. The list then ends at i, and so does the loop.
            members.resize(i); // he and all behind him
            FitSegments();
        }
    }
    if (CanGrow() && findNextTargetTimer > settings->ChainDelayTime)
    {
        FindNextAttackTarget();
    }
}

bool WarHeadBaseOnSourceChain::CanGrow() const
{
    // The caster isn't counted: a ChainCount of 3 allows four members.
    return static_cast<int>(members.size()) - 1 < settings->ChainCount;
}

/// Sides are the caster's, wherever the chain has come.
void WarHeadBaseOnSourceChain::FindNextAttackTarget()
{
    const Actor* source = GetSource();
    if (source == nullptr || !skill)
    {
        return;
    }
    ActorList all;
    for (const Aim& member : members)
    {
        all.push_back(member.actor);
    }
    // The owner has been tested by CheckTargetsState, the only caller.
    Actor* const next = owner->GetFindAttackTargetsAI()->FindTargetBaseOnSourcesChainType(
        *source, settings->ChainRange, all, *skill);
    if (next != nullptr)
    {
        refreshTimer = CheckInterval; // looked over again in the next frame
        findNextTargetTimer = 0;
        settings->ReplayWarheadAudio();
        Join(*next);
    }
}

/// All members; the first stands for the caster.
void WarHeadBaseOnSourceChain::ChangeBulletTarget(const std::vector<int>& actorIds)
{
    if (actorIds.empty())
    {
        End();
        return;
    }
    members.assign(1, {owner});
    for (size_t i = 1; i < actorIds.size(); ++i)
    {
        // An id that isn't found is left out and the chain closes up over it, so the next link
        // starts from the member before. A list with the caster alone leaves a chain without
        // links, which goes on.
        if (Actor* member = FindActor(actorIds[i]))
        {
            members.push_back({member});
        }
    }
    FitSegments();
    settings->ReplayWarheadAudio();
    Draw();
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnSourceChain, TavGamePlay::WarHead) {}
