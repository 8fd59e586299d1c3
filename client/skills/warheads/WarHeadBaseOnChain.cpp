/*
 * Links the caster and the targets hit so far by segments, and hits each target as he joins.
 * Launch joins the first one; the others come from the ChainToNextTarget routine or, where the
 * server decides, from ChangeBulletTarget. OnFrame redraws the segments that are left and gives
 * them back oldest first. The use ends when ChainCount segments are given back, or when isFinished
 * is set and none is left.
 */
#include "client/skills/warheads/WarHeadBaseOnChain.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::BattleSide;

void WarHeadBaseOnChain::Launch()
{
    // The object comes from the pool, so all of the last chain must go before anybody joins.
    segments.Cut(0);
    members.clear();
    givenBack = 0;
    time = 0;
    isFinished = false;
    WarHead::Launch();
    if (!owner || !aim.actor)
    {
        End(false);
        return;
    }
    members.push_back({owner});
    Join(*aim.actor);
    // The hit in Join may already have ended it, and a routine started after that would outlive
    // the use.
    if (!IsEnded() && !IsSteered())
    {
        StartRoutine(ChainToNextTarget());
    }
}

/// His place in the chain, from 1, tells his buffs how many were hit before.
void WarHeadBaseOnChain::Join(Actor& next)
{
    members.push_back({next});
    const AttackEvent* flight = settings->GetFlight();
    segments.Add(flight != nullptr ? flight->ParticleFXTemplate.Get() : nullptr,
                 owner && owner->CanBeRenderer());
    Draw(segments.GetCount() - 1);
    // The caster is a member too: with the first target the size is 2 and the count sent is 1.
    Send(&next, static_cast<int>(members.size()) - 1);
}

Engine::Routine WarHeadBaseOnChain::ChainToNextTarget()
{
    // Starts at 1 because Launch has joined the first target: a ChainCount of 4 leaves three jumps
    // to make.
    for (int count = 1; count < settings->ChainCount; ++count)
    {
        co_await Engine::WaitSeconds(settings->ChainDelayTime);
        Actor* const next = FindNextAttackTarget();
        if (next == nullptr)
        {
            break;
        }
        settings->ReplayWarheadAudio();
        Join(*next);
    }
    isFinished = true;
}

/// Near the last one, and in his camp if there is somebody.
Actor* WarHeadBaseOnChain::FindNextAttackTarget() const
{
    const auto& last = members.back().actor;
    if (!last || !skill || last->GetFindAttackTargetsAI() == nullptr)
    {
        return nullptr;
    }
    ActorList all;
    for (const Aim& member : members)
    {
        // Everybody hit so far, and the caster, is handed to the search as a list.
        all.push_back(member.actor);
    }
    const auto find = [&](BattleSide side)
    { return last->GetFindAttackTargetsAI()->FindTargetBaseOnChainType(settings->ChainRange, all, side); };
    Actor* const found = find(BattleSide::Player);
    const bool isForAll = skill->Item->TargetSide == static_cast<int>(BattleSide::AllSide);
    return found == nullptr && isForAll ? find(BattleSide::Enemy) : found;
}

void WarHeadBaseOnChain::Draw(size_t index)
{
    if (index + 1 < members.size())
    {
        // The first segment begins at the launch place, not at the caster's own aim.
        segments.Draw(index, index == 0 ? GetLaunchPlace() : members[index].GetPlace(),
                      members[index + 1].GetPlace());
    }
}

void WarHeadBaseOnChain::GiveBackOldest()
{
    segments.GiveBack(givenBack++);
}

void WarHeadBaseOnChain::OnFrame()
{
    if (IsEnded())
    {
        return;
    }
    // Where the server decides, only the first segment goes by this clock; each later one has its
    // own timer from ChangeBulletTarget.
    const bool isTimed = !IsSteered() || givenBack == 0;
    const float end =
        settings->DestroyWarHeadTimePoint + static_cast<float>(givenBack) * settings->ChainDelayTime;
    // With a DestroyWarHeadTimePoint of 0.5 and a ChainDelayTime of 0.2 the segments go at 0.5,
    // 0.7 and 0.9, at most one in a frame.
    if (isTimed && givenBack < segments.GetCount() && time >= end)
    {
        GiveBackOldest();
    }
    time += Engine::Time::Delta();
    for (size_t i = givenBack; i < segments.GetCount(); ++i)
    {
        Draw(i);
    }
    const bool isComplete = static_cast<int>(givenBack) >= settings->ChainCount;
    if (isComplete || (isFinished && givenBack >= segments.GetCount()))
    {
        DestoryWarHead(Engine::Vector3(0), true, 0); // at the first target
    }
}

void WarHeadBaseOnChain::ChangeBulletTarget(const std::vector<int>& actorIds)
{
    if (actorIds.empty())
    {
        isFinished = true;
    }
    else if (Actor* next = FindActor(actorIds[0]))
    {
        settings->ReplayWarheadAudio();
        Join(*next);
        CallLater(settings->DestroyWarHeadTimePoint, [this] { GiveBackOldest(); });
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnChain, TavGamePlay::WarHead) {}
