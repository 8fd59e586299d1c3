/*
 * Brings a summoned creature from its birth to its end. Birth fills in the actor and asks for a
 * model; whichever comes last, the model or the end of the birth, leads to ReadyToBattle, which
 * does its work once. From there the summon follows its owner on patrol or joins the fight, and a
 * timer runs if its life is limited. The timer, the owner's death and a won battle all end in
 * CheckActorDeadState, where the decision about its death is taken.
 */
#include "client/actors/special/SummonActor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/Movable.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleReport.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/heroes/SummonHero.h"
#include "client/records/HeroRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;
using TavNotification::Events;
namespace EventKeys = TavNotification::EventKeys;

void SummonActor::OnEnabled()
{
    ClientActor::OnEnabled();
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&SummonActor::OnOwnerIsDead>(
        Events::ACTOR_IS_DEAD, *this);
}

void SummonActor::Birth(Actor& owner, int heroItemId, int actorId, float seconds, TavGamePlay::ActorType type,
                        bool isHideHp, int skillLevel, bool isOppositeSide)
{
    Owner = &owner;
    ActorId = actorId;
    survivalTime = leftSurvivalTime = seconds;
    ActorType = type;
    life.canBeAttack = !IsShortLived();
    IsMyActor = owner.IsMyActor;
    Side = isOppositeSide ? owner.GetOppositeSide() : owner.Side;
    hasHiddenBar = isHideHp;
    const auto hero = Client::InstanceDataObject::Make<Client::SummonHero>(heroItemId);
    hero->ActorId = actorId;
    hero->SkillLevel = skillLevel;
    hero->OwnerActorID = owner.ActorId;
    hero->InitHeroInfo(Side);
    Hero = hero;
    // A node apart from the actor's own, so it marks a place while the actor walks;
    // GoToBattlePosition moves it and walks to it.
    PositionLocator = Engine::Node::Create(GetNode().GetName() + "_PositionLocator");
    PositionLocator->SetPosition(GetNode().GetPosition());
    SetActorState(States::Born);
    InstantiateAvatar(
        Hero->ItemID, true, [this](Actor*) { OnModelReady(); }, false);
}

void SummonActor::OnModelReady()
{
    if (hasHiddenBar)
    {
        Tell(News::Unseen{});
    }
    // If the birth ended before the model came, OnActorBirth has already passed without starting
    // the fight, so it is started here.
    if (life.isBirth || !Avatar) // without a model nothing tells of its birth
    {
        ReadyToBattle();
    }
}

void SummonActor::OnActorBirth()
{
    ClientActor::OnActorBirth();
    if (isInstantiated)
    {
        ReadyToBattle();
    }
}

void SummonActor::ReadyToBattle()
{
    // Both OnModelReady and OnActorBirth may get here; the flag lets the first call through and
    // turns back the second.
    if (std::exchange(isReady, true) || IsDead())
    {
        return;
    }
    const BattleStates stage = BattlePhase::Of(GetBattle()).GetState();
    if (stage == BattleStates::Patrolling)
    {
        StartPatrolling(0, 0, {}, 0);
    }
    else if (stage == BattleStates::CheckPointBattle)
    {
        SetActorState(States::InCheckPointBattle);
        ConfirmDefaultAttackTarget();
        AdjustActorBehaviour();
    }
    GetActorSkillManager()->StartUpSkills();
    GetActorSkillManager()->EnableAuraSkills();
    // A summon with a time limit gets a timer and is not entered among the fighters here; one
    // without a limit joins them.
    if (survivalTime > 0)
    {
        const auto ended = [this]
        {
            // The time left is set to zero before the check, so that the check finds the life used
            // up.
            leftSurvivalTime = 0;
            CheckActorDeadState();
        };
        BattlePhase::Of(GetBattle()).CallLater(*this, survivalTime, ended, survival);
    }
    else
    {
        Fighters::Of(GetBattle()).Join(*this);
    }
    AnnounceBirth();
    BattleReport::Of(GetBattle()).AddBirth(*this, Owner ? Owner->ActorId : 0);
}

void SummonActor::StartPatrolling(int, int, std::function<void()> callBack, int)
{
    if (IsDead() || !Hero->CharacterItem->CanMove || !Owner || Owner->IsDead())
    {
        return;
    }
    InitActorData();
    StopSkillAttack();
    SetActorState(States::Patrolling);
    GetMovement()->SetOut(BattlePhase::Of(GetBattle()).GetStory());
    const Engine::Node& owner = Owner->GetNode();
    // The goal is 1.5 to the owner's left and one step ahead. With the owner at (10, 0, 10), right
    // (1, 0, 0) and forward (0, 0, 1), it is (8.5, 0, 11).
    GetMovement()->Move(owner.GetPosition() - owner.GetRight() * 1.5f + owner.GetForward(), GetRouteSpeed(),
                        std::move(callBack));
}

void SummonActor::CheckActorState()
{
    ClientActor::CheckActorState();
    if (GetState() != States::Patrolling) // a fight breaks off the way and its end
    {
        isFollowing = false;
    }
    else if (!std::exchange(isFollowing, true))
    {
        StartPatrolling(
            0, 0, [this] { isFollowing = false; }, 0);
    }
}

Engine::Node* SummonActor::FindWalkGoal()
{
    return &GetDefaultAttackTarget()->GetNode();
}

void SummonActor::StartAroundTarget(float direction)
{
    // In BattleMode_B a summon does not begin to circle its target; it may only go on if it
    // circles already.
    if (BattlePhase::Of(GetBattle()).mode != BattleModes::BattleMode_B ||
        GetBuffManager()->IsMovingAroundTarget())
    {
        ClientActor::StartAroundTarget(direction);
    }
}

void SummonActor::GoToBattlePosition()
{
    // Calls alternate. The first finds false, sets true and walks to the battle position; the
    // second finds true, sets false and returns to normal behaviour.
    if (std::exchange(isGoingToBattlePosition, !isGoingToBattlePosition))
    {
        AdjustActorBehaviour();
        return;
    }
    // Without a living owner the locator keeps its last position, and the summon walks there.
    if (Owner && !Owner->IsDead())
    {
        PositionLocator->SetPosition(Services::clientBattleManager->GetSummonActorPosition(*Owner));
    }
    GetMovement()->Move(PositionLocator->GetPosition(), GetRouteSpeed());
}

void SummonActor::OnOwnerIsDead(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    // The event tells of any actor's death, so the ID is compared with the owner's first.
    if (Owner && arguments->Data.Get(EventKeys::ActorId) == Owner->ActorId)
    {
        CheckActorDeadState();
    }
}

void SummonActor::OnBattleWin(Engine::Object* sender, TavNotification::TavEventArgs* arguments)
{
    ClientActor::OnBattleWin(sender, arguments);
    if (Hero)
    {
        life.isCurrentBattleEnd = true;
        CheckActorDeadState();
    }
}

void SummonActor::OnBattleEnd(Engine::Object*, TavNotification::TavEventArgs*)
{
    // Stops the timer by the name under which ReadyToBattle started it, so that its time does not
    // run out after the battle.
    StopRoutines(survival);
}

void SummonActor::HandleActorDeadVerification()
{
    if (isReady) // else nobody was told of its birth
    {
        ClientActor::HandleActorDeadVerification();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::SummonActor, TavGamePlay::ClientActor) {}
