/*
 * Sends what the player does to the battle server, each command as an action with one named
 * number. Nothing is sent before IsBattleStart. Turning and stopping also change the player's own
 * team on the field at once, without waiting for an answer, while ControlBullet only records a
 * bullet under its key and sends nothing.
 */
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/playerdata/Player.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/skills/warheads/WarHead.h"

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
    // Move comes last because it changes the team: it must not run before the start or during a
    // reconnection. If it refuses, nothing is sent.
    if (!IsBattleStart || IsReconnecting() ||
        !field.GetTeams().Move(angle, {uid, ServedField::GetDragSpeed()}))
    {
        return;
    }
    const float disturbance = battle->circle.TeamBuffs[2] > 0 ? -1.0f : 1.0f;
    // Only the sign of the difference is sent. With an angle of 5 and a turn speed of 2, 3 gives
    // 1; under the buff, -5 - 2 = -7 gives -1. Zero counts as 1.
    Send(Action::MoveAround, "direction", disturbance * angle - battle->GetTurnSpeed(0) < 0 ? -1 : 1);
    field.StartAroundByTeamUID(uid, *field.GetTeams().Find(uid));
}

bool ServerBattleManager::CanTurnTeam() const
{
    // Being revived forbids turning only in a battle that can be joined.
    return battle->type == TavGamePlay::BattleTypes::MPVE && IsBattleStart &&
           !(battle->CanBeJoined() && IsInRevivingState);
}

void ServerBattleManager::StopTeam()
{
    if (IsBattleStart && field.GetTeams().Stop(Player::GetOwnUid()))
    {
        // Zero stands for a halt, beside the -1 and 1 that TurnTeam sends.
        Send(Action::MoveAround, "direction", 0);
        field.StopAround(battle->fighters.players);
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
    field.GetBullets()[key] = bullet;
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
