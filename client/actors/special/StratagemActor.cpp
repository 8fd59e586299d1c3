/*
 * Walks one actor along a path of way points and lets it fight on the way. BirthStratagemPlayer
 * must come first, since it fetches and measures the path; WaitForMove then starts StartMove after
 * a delay, and StartMove hands itself to the movement as the callback for the next leg.
 * StartCheckPointBattle switches to the battle state, in which OnFrame sets off buff skills. The
 * index, the end flag and the total length link the walk with GetThroughtDistance.
 */
#include "client/actors/special/StratagemActor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/WayPoints.h"
#include "client/heroes/Hero.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using TavNotification::Events;

void StratagemActor::OnEnabled()
{
    Actor::OnEnabled();
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&StratagemActor::AnyOneIsDead>(Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&StratagemActor::OnBattleModeQuit>(Events::BATTLE_MODE_QUIT, *this);
}

void StratagemActor::BirthStratagemPlayer(Client::BattleSide side, int actorId,
                                          std::shared_ptr<Client::Hero> hero, Callback callBack)
{
    Hero = std::move(hero);
    ActorType = TavGamePlay::ActorType::Actor;
    PositionLocator = Engine::Node::Create(Engine::Concat(actorId, "_PositionLocator"));
    MoveTransform = Engine::Node::Create(Engine::Concat("actor_move_", actorId));
    Side = side;
    ActorId = actorId;
    SetActorState(States::Born);
    path = BattleField::Of(GetBattle()).GetStratagemPath();
    // One before the first way point, so that the first StartMove heads for point 0.
    currentIndex = -1;
    isMoveEnd = false;
    totalDistance = 0;
    // Leg i joins points i - 1 and i, so counting begins at 1; without a path the total stays 0.
    for (size_t i = 1; path && i < path->WayPointsList.size(); ++i)
    {
        totalDistance += GetLegLength(i);
    }
    InstantiateAvatar(Hero->ItemID, true, std::move(callBack), false);
}

float StratagemActor::GetLegLength(size_t index) const
{
    // Needs a path and an index from 1 up to the last point. A way point without a node makes its
    // legs count as 0.
    const auto& points = path->WayPointsList;
    return points[index - 1].WPGo && points[index].WPGo
               ? GroundPlane::DistanceForXZ(points[index - 1].WPGo->GetPosition(),
                                            points[index].WPGo->GetPosition())
               : 0;
}

void StratagemActor::WaitForMove()
{
    BattlePhase::Of(GetBattle()).CallLater(*this, 3, [this] { StartMove(); });
}

void StratagemActor::StartMove()
{
    // The delayed start and the callback of a leg may both arrive after death.
    if (IsDead())
    {
        return;
    }
    const auto next = static_cast<size_t>(currentIndex + 1);
    // A way point without a node ends the walk just as the end of the path does.
    if (!path || next >= path->WayPointsList.size() || !path->WayPointsList[next].WPGo)
    {
        isMoveEnd = true;
        return;
    }
    currentIndex = static_cast<int>(next);
    GetMovement()->Move(*path->WayPointsList[next].WPGo, GetRouteSpeed(), [this] { StartMove(); });
}

void StratagemActor::PauseMove()
{
    GetMovement()->SetEnabled(false);
}

void StratagemActor::ResumeMove()
{
    GetMovement()->SetEnabled(true);
}

float StratagemActor::GetThroughtDistance() const
{
    // Below index 1 the actor is still on its way to the first point, which does not count as
    // progress.
    if (isMoveEnd || currentIndex < 1 || !path)
    {
        return isMoveEnd ? totalDistance : 0;
    }
    const auto current = static_cast<size_t>(currentIndex);
    float gone = 0;
    // Adds the finished legs, then the stretch since the last point passed. With legs of 4, 6 and
    // 5, index 2 and 3 walked since point 1, that is 4 + 3 = 7.
    for (size_t i = 1; i < current; ++i)
    {
        gone += GetLegLength(i);
    }
    const auto& last = path->WayPointsList[current - 1].WPGo;
    return gone + (last ? GroundPlane::DistanceForXZ(last->GetPosition(), GetNode().GetPosition()) : 0);
}

void StratagemActor::StartCheckPointBattle()
{
    if (IsDead())
    {
        return;
    }
    Tell(News::BarEnded{}); // nobody can hurt him
    SetActorState(States::InCheckPointBattle);
    ConfirmDefaultAttackTarget();
    // The skills start up with the first battle only; later ones find the flag already set.
    if (!std::exchange(isCheckedBattle, true))
    {
        GetActorSkillManager()->StartUpSkills();
    }
    ResumeMove();
}

void StratagemActor::OnFrame()
{
    if (GetState() == States::InCheckPointBattle && !IsDead())
    {
        GetActorSkillManager()->ActivateBuffSkills(Client::SkillTriggerCondition::None);
    }
}

void StratagemActor::AnyOneIsDead(Engine::Object*, TavNotification::TavEventArgs*)
{
    const Actor* target = GetDefaultAttackTarget();
    // A living target is kept, whoever else has died.
    if (!IsDead() && (target == nullptr || target->IsDead()))
    {
        ConfirmDefaultAttackTarget();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::StratagemActor, TavGamePlay::Actor) {}
