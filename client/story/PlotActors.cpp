/*
 * Has plot events walk actors, animate them, let them use a skill and start the checkpoint battle.
 * The handlers take an event's index, find the actor through FindActor where they need one, and
 * finish through Complete or WhenDone or give up through Miss. What takes longer ends elsewhere:
 * Accompany watches a walk, OnEnemyMoveRelease counts arrivals and OnStartBattle completes the
 * battle's event. The index ties these together, for PlotEventList and progress are both read by
 * it.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/AttackMotion.h"
#include "client/actors/body/FollowPath.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/Record.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManager.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/story/PlotPartBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

/// What plots have actors do, and the battle.
namespace Client
{

using Engine::Vector3;
using TavGamePlay::Actor;
using TavGamePlay::BattleCourse;
using TavGamePlay::BattlePhase;
using TavGamePlay::BattleStates;
using TavGamePlay::Fighters;

namespace
{

Actor* ActorOf(const Engine::Node* node)
{
    return node != nullptr ? node->Get<Actor>() : nullptr;
}

/// By his number in the battle, or by his monster's record.
Actor* FindFighter(int id, ActorTagType tag)
{
    const auto& fighters = Fighters::Of(*Services::battle);
    const BattleSide side = tag == ActorTagType::Player ? BattleSide::Player : BattleSide::Enemy;
    Actor* const actor = fighters.Find(id);
    if (actor != nullptr)
    {
        // A number that belongs to the other side yields nobody; it is not tried as a monster's
        // record then.
        return actor->Side == side ? actor : nullptr;
    }
    const TavGamePlay::ActorList monsters = fighters.FindMonsters(id);
    // Of several monsters with this record the first in the list is taken.
    return monsters.empty() ? nullptr : monsters.front().Get();
}

} // namespace

/// Plots alone know their own actors. Beside a battle it depends on whose number it is.
Actor* PlotPartBehaviour::FindActor(int id, Client::ActorTagType tag, const Ref<Node>& authored) const
{
    if (BattleTerms::Get().type == TavGamePlay::BattleTypes::PLOT)
    {
        return Services::plotManager ? ActorOf(Services::plotManager->FindAvatar(id)) : nullptr;
    }
    if (tag == ActorTagType::Npc)
    {
        const PlotManagerBehaviour* const manager = GetManager();
        return manager != nullptr ? ActorOf(manager->FindNpc(id)) : nullptr;
    }
    // An authored object goes before the number: if it carries no Actor, the result is null and
    // the number is not tried.
    return authored ? ActorOf(authored.Get()) : Services::battle ? FindFighter(id, tag) : nullptr;
}

void PlotPartBehaviour::Move(size_t event)
{
    constexpr float speed = AILocomotion::ActorMovement::Normal_Speed;
    constexpr float patience = 3; // times the straight way's duration
    const PlotEvent& move = PlotEventList[event];
    Actor* const walker = FindActor(move.MoveObjectID, move.ActorTagType, nullptr);
    PlotEvent::Nodes way;
    // Empty points are dropped here, because the loop below dereferences each one that is left.
    std::ranges::copy_if(move.WayPoints, std::back_inserter(way),
                         [](const auto& point) { return bool(point); });
    if (walker == nullptr || walker->IsDead() || walker->GetFollowPath() == nullptr || way.empty())
    {
        Miss(event, way.empty() ? "there is no way" : "there is nobody to walk");
        return;
    }
    if (walker->GetState() == Actor::States::Patrolling)
    {
        Miss(event, "the walker is on his way with the team"); // which waits for him
        return;
    }
    // The length is that of the straight lines from the walker's present position through the
    // points in their order.
    float length = 0;
    Vector3 place = walker->GetNode().GetPosition();
    for (const auto& point : way)
    {
        length += Engine::Distance(place, point->GetPosition());
        place = point->GetPosition();
    }
    walker->GetFollowPath()->SetPlotMove(way);
    walker->GetFollowPath()->PlotMoveToTarget(speed, WhenDone(event));
    // The time limit is the way's duration plus patience: 20 units at a speed of 4 would give 5 +
    // 3 = 8 seconds.
    StartRoutine(Accompany(event, walker, length / speed + patience));
}

/// Whoever does not get there by walking is put there.
Engine::Routine PlotPartBehaviour::Accompany(size_t event, Ref<Actor> walker, float patience)
{
    const double end = Engine::Time::Now() + patience;
    // Whichever comes first ends the wait: the walk's own callback, the walker's death or removal,
    // or the time limit. After the wait only the first of these counts as an arrival.
    const auto isOver = [&]
    { return progress[event].isDone || !walker || walker->IsDead() || Engine::Time::Now() > end; };
    co_await Engine::WaitUntil(isOver);
    if (progress[event].isDone)
    {
        co_return;
    }
    // This is the authored list, not the filtered one that Move walks; if its last entry is empty,
    // the walker stays where he was stopped.
    const Ref<Node>& goal = PlotEventList[event].WayPoints.back();
    if (walker && !walker->IsDead())
    {
        // He is stopped before he is placed, so that the walk does not carry him on from the goal.
        walker->GetFollowPath()->StopMove();
        if (goal)
        {
            walker->GetNode().SetPosition(goal->GetPosition());
        }
    }
    Miss(event, "the walker has not arrived");
}

void PlotPartBehaviour::EnemyMove(size_t event)
{
    // With no places there is no arrival to count, so the event is completed at once.
    if (PlotEventList[event].EnemyMovePosition.empty())
    {
        Complete(event);
    }
}

void PlotPartBehaviour::OnEnemyMoveRelease()
{
    const size_t event = FindUnderWay(EventTypes::EnemyMove);
    // An index past the end of progress means that no such event is under way. With three places
    // the first two releases only count, and the third completes the event.
    if (event < progress.size() &&
        ++progress[event].arrivals >= static_cast<int>(PlotEventList[event].EnemyMovePosition.size()))
    {
        Complete(event);
    }
}

void PlotPartBehaviour::PlayAnimation(size_t event)
{
    const PlotEvent& play = PlotEventList[event];
    Actor* const actor = FindActor(play.AniPlayerID, play.ActorTagType, play.AniPlayer);
    // An actor's own animator goes first. An authored object that is no actor can still be
    // animated, but it performs no skill below.
    Engine::Animator* const animator = actor != nullptr ? actor->ActorAnimator()
                                       : play.AniPlayer ? play.AniPlayer->Get<Engine::Animator>()
                                                        : nullptr;
    if (animator == nullptr)
    {
        Miss(event, "there is nobody to move");
        return;
    }
    const float length = animator->GetCurrentState().length; // the trigger works in the next turn
    animator->SetTrigger(play.AnimationName);
    if (play.IsPlayEffect && actor != nullptr)
    {
        PerformSkill(play, *actor);
    }
    CallLater(length, WhenDone(event));
}

void PlotPartBehaviour::PerformSkill(const PlotEvent& event, Actor& actor) const
{
    if (event.EffectTarget)
    {
        // Also up and down: who shall stand upright gets a target at his own height.
        const Vector3 way = event.EffectTarget->GetPosition() - actor.GetNode().GetPosition();
        // Two equal positions give no direction to look in, so he keeps his rotation.
        if (way != Vector3(0))
        {
            actor.GetNode().SetRotation(Engine::LookRotation(way));
        }
    }
    const auto* const skill = actor.Hero ? FindKey(actor.Hero->Skills, event.EffectID) : nullptr;
    if (skill == nullptr)
    {
        Engine::Log::Error(
            Engine::Concat("plot: ", actor.GetNode().GetName(), " has no skill ", event.EffectID));
        return;
    }
    // An Item target is the actor on the very object he turned to; otherwise the number is looked
    // up with the event's tag, which is also the tag of the one who acts.
    Actor* const target = event.SkillTargetType == SkillTargetType::Item
                              ? ActorOf(event.EffectTarget.Get())
                              : FindActor(event.EffectTargetID, event.ActorTagType, nullptr);
    actor.CurrentSkill = skill->get();
    // Without a target an empty list is passed on, and the attack begins all the same.
    actor.SetLockedTargets(target != nullptr ? TavGamePlay::ActorList{target} : TavGamePlay::ActorList());
    actor.GetAttack().Begin(0);
}

void PlotPartBehaviour::StartBattle(size_t event)
{
    PlotManagerBehaviour* const manager = GetManager();
    // The manager hears of the fight before the battle's state is read, and also when that state
    // then allows none.
    if (manager != nullptr)
    {
        manager->OnFightCalled();
    }
    const auto& battle = Services::battle;
    const BattleStates state = battle ? BattlePhase::Of(*battle).GetState() : BattleStates::None;
    const bool canFight = state == BattleStates::Patrolling || state == BattleStates::CheckPointBattle;
    if (manager == nullptr || !canFight)
    {
        Miss(event, "there is nobody to fight");
        return;
    }
    // The manager gets this part and the plot's ID before the battle starts. The event stays open
    // here and is completed in OnStartBattle.
    manager->Ppb = *this;
    manager->PlotID = GetPlot()->ID;
    BattleCourse::Of(*battle).CheckPointBattleStart();
}

void PlotPartBehaviour::OnStartBattle()
{
    const size_t event = FindUnderWay(EventTypes::StartBattle);
    PlotManagerBehaviour* const manager = GetManager();
    if (event >= progress.size() || manager == nullptr)
    {
        return;
    }
    // 1 while NextPlot is set, 0 otherwise; the announcement carries the same value.
    manager->PlotIsEnd = NextPlot ? 1 : 0;
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::WEATHER_PLOT_IS_END,
        TavNotification::TavEventArgs().Set(TavNotification::EventKeys::PlotIsEnd, manager->PlotIsEnd));
    Complete(event);
}

} // namespace Client
