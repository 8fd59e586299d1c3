/*
 * Turns a sideways drag into a turning speed for the team and lets a further touch pick a skill's
 * target. The drag handlers note the finger, its direction and the wanted speed, and the fixed
 * step hands that speed to the battle when it changes. Lifting the finger stops the team, but in a
 * client battle a speed that remains without a finger goes on as a slide until it drops to
 * nothing.
 */
#include "client/battle/InputManager.h"
#include "client/actors/body/ActorMouseEvents.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/battle/TargetChoice.h"
#include "client/records/Record.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Gestures.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"

namespace TavDaemon
{

using Client::Services;
using Engine::Gestures;
using Engine::Vector2;
using TavNotification::Events;

namespace
{

constexpr float Still = 0.000001f;

} // namespace

void InputManager::OnCreated()
{
    Instance = this;
    battle = Services::battle;
}

void InputManager::OnEnabled()
{
    Gestures::DragBegin().Add<&InputManager::HandleOnDragBegin>(*this);
    Gestures::DragMove().Add<&InputManager::HandleOnDragMove>(*this);
    Gestures::DragEnd().Add<&InputManager::HandleOnDragEnd>(*this);
    Gestures::FingerDown().Add<&InputManager::HandleOnFingerDown>(*this);
    // The gestures are told apart from the bus below, which takes AddWhileOn: these four need a
    // Remove for each Add, or they would still call this component when it is off.
    const auto stop = [this]
    {
        Gestures::DragBegin().Remove<&InputManager::HandleOnDragBegin>(*this);
        Gestures::DragMove().Remove<&InputManager::HandleOnDragMove>(*this);
        Gestures::DragEnd().Remove<&InputManager::HandleOnDragEnd>(*this);
        Gestures::FingerDown().Remove<&InputManager::HandleOnFingerDown>(*this);
    };
    WhenOff(stop);
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&InputManager::OnRefreshTeamMoveSpeed>(Events::REFRESH_TEAM_MOVE_SPEED, *this);
    bus.AddWhileOn<&InputManager::OnBattleModeQuit>(Events::BATTLE_MODE_QUIT, *this);
}

void InputManager::OnFixedStep()
{
    if (!dragFinger && !isSliding)
    {
        return;
    }
    // Only a slide can end here; a finger that is held down keeps its claim even at speed 0.
    if (!dragFinger && std::abs(TeamMoveSpeed) <= Still)
    {
        oldSpeed = 0;
        isSliding = false;
        battle->StopTeam();
    }
    else if (!battle->fighters.CanPlayersMove())
    {
        oldSpeed = 0; // a finger that is still down leads them on afterwards
    }
    else if (std::exchange(oldSpeed, TeamMoveSpeed) != TeamMoveSpeed)
    {
        battle->TurnTeam(TeamMoveSpeed);
    }
}

float InputManager::GetSpeed() const
{
    return battle->GetTurnSpeed(direction);
}

void InputManager::HandleOnDragBegin(int finger, Vector2 position, Vector2)
{
    // Overwrites what an earlier drag left under the same finger, as entries are not removed when
    // a drag ends.
    Client::GetOrAdd(dragStarts, finger) = position.x;
}

void InputManager::HandleOnDragMove(int finger, Vector2 position, Vector2)
{
    constexpr float shortest = 10; // pixels
    const float* const start = Client::FindKey(dragStarts, finger);
    // Measured from where the drag began, not from the last move. From 300 to 285 is 15, so
    // direction is 1; from 300 to 315 is -15, so it is -1. Within 10 pixels of the start the last
    // direction stays.
    const float way = start != nullptr ? *start - position.x : 0;
    if (battle->CanTurnTeam() && (!dragFinger || dragFinger == finger) && std::abs(way) > shortest)
    {
        dragFinger = finger;
        direction = way > 0 ? 1 : -1;
        TeamMoveSpeed = GetSpeed();
    }
}

void InputManager::HandleOnDragEnd(int finger, Vector2)
{
    if (dragFinger == finger)
    {
        EndDrag();
    }
}

void InputManager::EndDrag()
{
    dragFinger.reset();
    // Must precede GetSpeed, which then gives the speed that is left without a finger.
    direction = 0;
    battle->StopTeam();
    TeamMoveSpeed = GetSpeed();
    // Lets the next fixed step send the speed of a slide after StopTeam, even if it equals the one
    // sent before.
    oldSpeed = 0;
    isSliding = battle->IsClientBattle() && std::abs(TeamMoveSpeed) > Still; // else the server says so
}

void InputManager::OnRefreshTeamMoveSpeed(Engine::Object*, TavNotification::TavEventArgs*)
{
    TeamMoveSpeed = GetSpeed();
    // May start a slide but does not end one; the fixed step does that once the speed is down to
    // Still.
    isSliding = isSliding || (!dragFinger && std::abs(TeamMoveSpeed) > Still && battle->IsClientBattle() &&
                              battle->phase.mode == TavGamePlay::BattleModes::BattleMode_B);
}

void InputManager::OnBattleModeQuit(Engine::Object*, TavNotification::TavEventArgs*)
{
    dragFinger.reset();
    direction = 0;
    TeamMoveSpeed = oldSpeed = 0;
    isSliding = false;
}

/// The first finger may hold the team on its way.
void InputManager::HandleOnFingerDown(int, Vector2)
{
    const auto& camera = Services::mainCameraComponent;
    // Needs at least two touches, so that the first can go on dragging while the second chooses.
    if (Engine::Input::WentButtonDown(0) || battle->type == TavGamePlay::BattleTypes::None ||
        battle->GetChoice().isGuided || !battle->GetChoice().isOn || Engine::Input::GetTouchCount() < 2 ||
        !camera)
    {
        return;
    }
    const Vector2 touch = Engine::Input::GetTouches().back().position;
    const auto hit = Engine::Physics::Raycast(camera->ScreenToRay({touch.x, touch.y, 0}));
    if (auto* chosen = hit ? hit->collider->Get<TavGamePlay::ActorMouseEvents>() : nullptr)
    {
        chosen->DoChooseSkillTargetJob();
    }
}

} // namespace TavDaemon

DESCRIBE(TavDaemon::InputManager, Engine::Component)
{
    Field("TeamMoveSpeed", &Self::TeamMoveSpeed);
    Method("IsSlideMove", &Self::IsSlideMove);
}
