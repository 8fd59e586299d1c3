/*
 * Runs an enemy along its own path, one way point after another. Run orders the walk to the
 * current point, and its arrival callback moves the index on and calls Run again until the path
 * ends. There the thief either escapes, which is counted, or turns to fight; damage can also make
 * it turn earlier. The isRunning flag ties this together: whoever ends the run clears it, and a
 * late arrival then does nothing.
 */
#include "client/actors/special/ThiefActor.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/Movable.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleField.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/WayPoints.h"
#include "client/heroes/Hero.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;

void ThiefActor::OnEnabled()
{
    ClientActor::OnEnabled();
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&ThiefActor::OnDead>(
        TavNotification::Events::ACTOR_IS_DEAD, *this);
}

void ThiefActor::BirthThiefPlayer(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero,
                                  const std::vector<int>& parameters, bool needBirthParticleFX,
                                  Callback callBack)
{
    // A parameter beyond the end of the list reads as 0. A list of four entries gives its path
    // number, but its attack type becomes 0, CanNotAttack.
    const auto get = [&parameters](size_t index)
    { return index < parameters.size() ? parameters[index] : 0; };
    path = BattleField::Of(GetBattle()).GetThiefPath(get(3));
    attackType = static_cast<ThiefAttackType>(get(5));
    currentIndex = 0;
    FormationSequence = Client::Tags::BackRow;
    Birth(side, actorId, std::move(hero), needBirthParticleFX, std::move(callBack));
}

void ThiefActor::StartMove()
{
    isRunning = true;
    // TurnToFight takes this one back. Call StartMove once for a run: a second count would remain
    // and keep the thief from attacking.
    ++GetBuffManager()->GetCounters().CanNotAttack_Counter; // while it runs
    SetActorState(States::InCheckPointBattle);
    Run();
}

void ThiefActor::Run()
{
    if (!IsRunning())
    {
        return;
    }
    // No path, an index past the last point and a point without a node all count as the end. With
    // three points, indexes 0 to 2 are walked and 3 ends the run.
    if (!path || currentIndex >= path->WayPointsList.size() || !path->WayPointsList[currentIndex].WPGo)
    {
        OnReachEndPos();
        return;
    }
    GetMovement()->Move(*path->WayPointsList[currentIndex].WPGo, GetRouteSpeed(),
                        [this] { OnPointReached(); });
}

void ThiefActor::OnPointReached()
{
    // An arrival while it cannot move leaves the index alone, so RemoveAbnormalState sends it to
    // the same point again.
    if (IsRunning() && !GetBuffManager()->CanNotMove())
    {
        ++currentIndex;
        Run();
    }
}

void ThiefActor::OnReachEndPos()
{
    if (attackType == ThiefAttackType::ReachEndPositionAttack)
    {
        TurnToFight();
        return;
    }
    // Cleared before the death, so that OnDead does not take it for a thief that is still running.
    isRunning = false;
    Services::clientBattleManager->AddEscapeThiefCount();
    SetActorToDead();
}

void ThiefActor::TurnToFight()
{
    // Further hits find the flag cleared, so the counter is lowered once for the run.
    if (std::exchange(isRunning, false))
    {
        --GetBuffManager()->GetCounters().CanNotAttack_Counter;
        GetMovement()->RemoveCallBack();
        GetMovement()->StopMove(false);
        StartCheckPointBattle();
    }
}

void ThiefActor::GetDamage(float& damage, Actor* attacker, DamageResultTypes result,
                           Client::BuffEffectType effect)
{
    ClientActor::GetDamage(damage, attacker, result, effect);
    // The base call comes first and may change the damage through the reference; only what is left
    // above zero provokes the thief.
    if (attackType == ThiefAttackType::GetDamageAttack && damage > 0 && !IsDead())
    {
        TurnToFight();
    }
}

void ThiefActor::OnDead(Engine::Object*, TavNotification::TavEventArgs*)
{
    // The event comes for other actors too, so the thief looks at its own state.
    if (IsDead() && std::exchange(isRunning, false))
    {
        GetMovement()->StopMove(false);
    }
}

void ThiefActor::AddAbnormalState(const std::string& actionName)
{
    ClientActor::AddAbnormalState(actionName);
    if (GetBuffManager()->CanNotMove())
    {
        // isRunning stays set, which lets RemoveAbnormalState take up the walk again.
        GetMovable()->StopMove(AILocomotion::MovableBehaviourID::Arrival);
    }
}

void ThiefActor::RemoveAbnormalState()
{
    ClientActor::RemoveAbnormalState();
    // Another state may still hold it. If it is not running, Run returns at once.
    if (!GetBuffManager()->CanNotMove())
    {
        Run();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ThiefActor, TavGamePlay::ClientActor) {}
