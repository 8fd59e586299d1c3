#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/actors/body/ActorMouseEvents.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/playerdata/Player.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerHero.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Gestures.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;
using Engine::Gestures;
using Engine::Vector2;

void ServerTeamSoulActor::BirthSoul(const Client::ServerBattleData::ActorBirthData& data)
{
    SetData(data);
    Hero = Client::ServerHero::Create(data);
    const auto loaded = [](Actor*) { Services::battleManager->RefreshAvatarLoadedState(); };
    InstantiateAvatar(-1, false, loaded, false);
}

Engine::Node& ServerTeamSoulActor::GetActorPartByIndex(int) const
{
    return GetNode();
}

bool ServerTeamSoulActor::IsOwn() const
{
    return Services::player && Services::player->UID == _teamUID;
}

void ServerTeamSoulActor::AwakenSoul(int teamUID)
{
    _teamUID = teamUID;
    _isAwakened = true;
    if (IsOwn())
    {
        Gestures::FingerDown().Add<&ServerTeamSoulActor::HandleOnFingerDown>(*this);
        WhenOff([this] { Gestures::FingerDown().Remove<&ServerTeamSoulActor::HandleOnFingerDown>(*this); });
    }
}

void ServerTeamSoulActor::AddFingerDragDelegate()
{
    if (_isFingerDelegateAdded || !IsOwn() ||
        Services::battleManager->CurrentBattleMode != BattleModes::BattleMode_B)
    {
        return;
    }
    _isFingerDelegateAdded = true;
    Gestures::DragBegin().Add<&ServerTeamSoulActor::HandleOnDragBegin>(*this);
    Gestures::DragMove().Add<&ServerTeamSoulActor::HandleOnDragMove>(*this);
    Gestures::DragEnd().Add<&ServerTeamSoulActor::HandleOnDragEnd>(*this);
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&ServerTeamSoulActor::OnRefreshTeamMoveSpeed>(
        TavNotification::Events::REFRESH_TEAM_MOVE_SPEED, *this);
}

void ServerTeamSoulActor::OnDisabled()
{
    ServerActor::OnDisabled();
    if (std::exchange(_isFingerDelegateAdded, false))
    {
        Gestures::DragBegin().Remove<&ServerTeamSoulActor::HandleOnDragBegin>(*this);
        Gestures::DragMove().Remove<&ServerTeamSoulActor::HandleOnDragMove>(*this);
        Gestures::DragEnd().Remove<&ServerTeamSoulActor::HandleOnDragEnd>(*this);
    }
}

void ServerTeamSoulActor::Step()
{
    if (!_isAwakened)
    {
        return;
    }
    if (_dragFingerIndex && Speed != _oldSpeed)
    {
        _oldSpeed = Speed;
        Services::battleManager->MoveTeamInBattleModeB(Speed);
    }
    if (const auto* team = Services::serverBattleManager->Teams.Find(_teamUID))
    {
        GetNode().SetPosition(team->Pos);
    }
    else if (Services::battleManager->CurrentBattleType != BattleTypes::MPVE)
    {
        GetNode().SetPosition(FindTeam());
    }
}

/// The middle of its living heroes; the origin without any.
Engine::Vector3 ServerTeamSoulActor::FindTeam() const
{
    Engine::Vector3 sum{0};
    float count = 0;
    for (const auto& one :
         IsOwn() ? Services::battleManager->PlayerTeam : Services::battleManager->EnemyTeam())
    {
        if (IsLiving(one))
        {
            sum += one->GetNode().GetPosition();
            ++count;
        }
    }
    return sum / std::max(count, 1.0f);
}

bool ServerTeamSoulActor::CanMoveTeamInBattle()
{
    const auto& battle = *Services::battleManager;
    const auto& server = *Services::serverBattleManager;
    return battle.CurrentBattleType == BattleTypes::MPVE && server.IsBattleStart &&
           !(battle.Is(BattleModules::MPVE_ALLIANCEBOSS) && server.IsInRevivingState);
}

void ServerTeamSoulActor::RefreshSpeed()
{
    const auto& battle = *Services::battleManager;
    if (_directionFlag != 0)
    {
        Speed = battle.InitialMovepeed() + (_directionFlag > 0 ? battle.GetClockwiseTeamMoveSpeed()
                                                               : battle.GetAnticlockwiseTeamMoveSpeed());
    }
}

void ServerTeamSoulActor::HandleOnDragBegin(int, Vector2 position, Vector2)
{
    if (!_dragFingerIndex && CanMoveTeamInBattle())
    {
        _dragBeginPosition = position.x;
    }
}

void ServerTeamSoulActor::HandleOnDragMove(int finger, Vector2 position, Vector2)
{
    constexpr float shortest = 10; // pixels
    const float way = _dragBeginPosition - position.x;
    if (CanMoveTeamInBattle() && (!_dragFingerIndex || _dragFingerIndex == finger) && std::abs(way) > shortest)
    {
        _dragFingerIndex = finger;
        _directionFlag = way > 0 ? 1 : -1;
        RefreshSpeed();
    }
}

void ServerTeamSoulActor::HandleOnDragEnd(int finger, Vector2)
{
    if (_dragFingerIndex == finger)
    {
        EndDrag();
    }
}

void ServerTeamSoulActor::EndDrag()
{
    constexpr float still = 0.000001f;
    if (std::exchange(_dragFingerIndex, std::nullopt))
    {
        Services::battleManager->StopMoveTeamInModeB();
        Speed = Services::battleManager->InitialMovepeed();
    }
    Speed = std::abs(Speed) > still ? Speed : 0;
    _oldSpeed = 0;
}

void ServerTeamSoulActor::StopMoveAround()
{
    if (_dragFingerIndex)
    {
        EndDrag();
    }
    else
    {
        Services::battleManager->StopMoveTeamInModeB();
    }
}

void ServerTeamSoulActor::OnRefreshTeamMoveSpeed(Engine::Object*, TavNotification::TavEventArgs*)
{
    _dragFingerIndex ? RefreshSpeed() : void(Speed = Services::battleManager->InitialMovepeed());
}

/// A second finger chooses whom a skill hits while the first one turns the team.
void ServerTeamSoulActor::HandleOnFingerDown(int, Vector2)
{
    const auto& battle = *Services::battleManager;
    const auto& camera = Services::mainCameraComponent;
    if (Engine::Input::WentButtonDown(0) || battle.CurrentBattleType == BattleTypes::None ||
        battle.IsInChooseTargetGuide || !battle.IsChoosingTarget || Engine::Input::GetTouchCount() < 2 || !camera)
    {
        return;
    }
    const Vector2 touch = Engine::Input::GetTouches().back().position;
    const auto hit = Engine::Physics::Raycast(camera->ScreenToRay({touch.x, touch.y, 0}));
    if (auto* chosen = hit ? hit->collider->Get<ActorMouseEvents>() : nullptr)
    {
        chosen->DoChooseSkillTargetJob();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ServerTeamSoulActor, TavGamePlay::ServerActor) {}
