#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/playerdata/Player.h"
#include "client/render/camera/MainCameraController.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/skills/warheads/WarHead.h"
#include "engine/scene/Node.h"

/// What the player does in a battle.
namespace Client
{

using Action = ServerBattleUDPClient::BattleAction;

namespace
{

void Send(Action action, std::string_view name, int value)
{
    ServerBattleUDPClient::GetInstance().Send(action, {{name, value}});
}

} // namespace

void ServerBattleManager::TurnTeam(float angle)
{
    const int uid = Player::GetOwnUid();
    if (!IsBattleStart || IsReconnecting() || !Teams.Move(angle, {uid, GetDragSpeed()}))
    {
        return;
    }
    const float disturbance = battle->circle.TeamBuffs[2] > 0 ? -1.0f : 1.0f;
    Send(Action::MoveAround, "direction", disturbance * angle - battle->GetTurnSpeed(0) < 0 ? -1 : 1);
    StartAroundByTeamUID(uid, *Teams.Find(uid));
}

bool ServerBattleManager::CanTurnTeam() const
{
    return battle->type == TavGamePlay::BattleTypes::MPVE && IsBattleStart &&
           !(battle->Is(TavGamePlay::BattleModules::MPVE_ALLIANCEBOSS) && IsInRevivingState);
}

void ServerBattleManager::StopTeam()
{
    if (IsBattleStart && Teams.Stop(Player::GetOwnUid()))
    {
        Send(Action::MoveAround, "direction", 0);
        StopAround(battle->fighters.players);
    }
}

void ServerBattleManager::StopTeams()
{
    StopAround(battle->fighters.players);
    StopAround(battle->fighters.allies);
}

void ServerBattleManager::StopAround(const TavGamePlay::ActorList& team)
{
    for (const auto& actor : team)
    {
        auto* const fighter = dynamic_cast<TavGamePlay::ServerActor*>(actor.Get());
        if (fighter != nullptr && !fighter->IsDead())
        {
            const Engine::Vector3 place = fighter->GetNode().GetPosition();
            fighter->StopAroundTarget(place.x, place.z);
        }
    }
}

void ServerBattleManager::TransferTeam(int uid, float x, float z)
{
    if (!Teams.Transfer(uid, x, z))
    {
        return;
    }
    PlaceTeamLocator();
    AdjustActorPosition(uid);
    if (uid == Player::GetOwnUid() && Services::mainCameraController)
    {
        Services::mainCameraController->UpdateCameraForTransfer();
    }
}

/// Where the camera looks: the local team's centre, facing the boss.
void ServerBattleManager::PlaceTeamLocator()
{
    const auto* const team = Teams.Find(Player::GetOwnUid());
    const auto& locator = battle->circle.Centre;
    if (team != nullptr && locator && battle->circle.boss)
    {
        locator->SetPosition({team->Pos.x, locator->GetPosition().y, team->Pos.z});
        locator->SetRotation(GroundPlane::LookRotationForXZ(battle->circle.boss->GetNode().GetPosition(),
                                                            locator->GetPosition()));
    }
}

void ServerBattleManager::ReviveActor(Actor& actor)
{
    if (IsBattleStart)
    {
        Send(Action::ReviveActor, "cid", actor.ActorId);
    }
}

void ServerBattleManager::ControlBullet(int key, TavGamePlay::WarHead& bullet)
{
    NeedControlBullets[key] = bullet;
}

void ServerBattleManager::OnClickActorRequest(int actorId)
{
    if (IsBattleStart)
    {
        Send(Action::ClickActor, "cid", actorId);
    }
}

void ServerBattleManager::ChatInAllianceBossBattle(int type)
{
    if (IsBattleStart)
    {
        Send(Action::AllianceBossMsg, "type", type);
    }
}

} // namespace Client
