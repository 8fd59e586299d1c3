/*
 * Moves each team's centre on a circle about the boss and reconciles the local team with the
 * server. ActorAroundMove and the player's Move set the angle per step, and
 * RefreshCenterLocatorPos then applies it to those who move. Other teams take the server's speed
 * as it is; the local one gets a speed near the finger's, chosen so that its centre drifts towards
 * the server's. The Order that comes back tells the caller what the fighters should do.
 */
#include "client/serverbattle/TeamCentres.h"
#include "client/base/GroundPlane.h"
#include "client/records/Record.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"

namespace Client
{

namespace
{

constexpr float StillSpeed = 1e-6f;
constexpr float BufferInterval = 0.1f; // seconds that we look ahead
constexpr float AdjustPercent = 0.1f;
constexpr float ErrorOffset = 5; // degrees

/// From the boss, in the direction of a place, turned by so many degrees.
Engine::Vector3 GoAround(Engine::Vector3 boss, Engine::Vector3 place, float degrees, float distance)
{
    // Read from the right: a vector of the given length along z is turned to face from the boss to
    // the place, then by the degrees about the vertical axis.
    return boss + Engine::AngleAxis(degrees, {0, 1, 0}) * GroundPlane::LookRotationForXZ(place, boss) *
                      Engine::Vector3(0, 0, distance);
}

} // namespace

const TeamCentres::TeamMoveData* TeamCentres::Find(int uid) const
{
    return FindKey(AllianceMovingState, uid);
}

TeamCentres::TeamMoveData* TeamCentres::FindTeam(int uid)
{
    return FindKey(AllianceMovingState, uid);
}

void TeamCentres::ConfigTeamsCenterPos(const ServerBattleData::TeamCenterPosData& record)
{
    for (const auto& [uid, state] : record.TeamsCenterStateDic)
    {
        // The whole state is replaced, movement flags included, and a team not known yet is added.
        // Teams that the record leaves out keep theirs.
        GetOrAdd(AllianceMovingState, uid) = state;
    }
}

void TeamCentres::RefreshCenterLocatorPos(Vector3 boss, float radius)
{
    for (auto& [uid, team] : AllianceMovingState)
    {
        if (team.IsMoving)
        {
            const Vector3 place = GoAround(boss, team.Pos, team.AroundAngle, radius);
            // Height is kept, and the distance is set to the radius anew on each call, so errors
            // in it do not add up. With an AroundAngle of 0.5, 20 calls turn the team by 10
            // degrees.
            team.Pos = {place.x, team.Pos.y, place.z};
        }
    }
}

TeamCentres::Order TeamCentres::ActorAroundMove(const ServerBattleData::ActorAroundMoveData& record,
                                                Vector3 boss, const Own& own)
{
    TeamMoveData* const team = FindTeam(record.UserId);
    if (team == nullptr)
    {
        return {};
    }
    const bool isOwn = record.UserId == own.uid;
    const bool isByBuff = record.MoveMode != 0;
    // Speed 0 means stop only with a MoveMode of 0. With another mode it goes on as a change of
    // speed.
    if (!isByBuff && std::abs(record.Speed) < StillSpeed)
    {
        return StopByServer(*team, record, isOwn);
    }
    // A buff record for another team leaves its server position alone.
    if (isOwn || !isByBuff)
    {
        team->ServerPosX = record.TeamCenterPosX;
        team->ServerPosZ = record.TeamCenterPosZ;
    }
    // A buff on the local team only alters its speed. The empty Order leaves the fighters as they
    // are.
    if (isOwn && isByBuff)
    {
        team->Speed = record.Speed;
        RefreshMoveSpeed(*team, record.Speed, boss, own.speed);
        return {};
    }
    // While the finger steers the local team, the server does not overwrite its mode, speed or
    // flags; only AroundAngle is corrected further down.
    if (!isOwn || !team->IsFingerMove)
    {
        team->MoveMode = static_cast<float>(record.MoveMode);
        team->Speed = record.Speed;
        team->IsMoving = true;
        team->IsSliding = !isByBuff;
    }
    if (!isOwn)
    {
        team->AroundAngle = record.Speed;
        return {Order::Kind::Start, *team};
    }
    if (!team->IsFingerMove)
    {
        moveDirection = record.Speed < 0 ? -1 : 1;
    }
    // Copied before the correction, so the Order carries the AroundAngle that the team had until
    // now.
    const TeamMoveData before = *team;
    RefreshMoveSpeed(*team, record.Speed, boss, own.speed);
    return {Order::Kind::Start, before};
}

TeamCentres::Order TeamCentres::StopByServer(TeamMoveData& team,
                                             const ServerBattleData::ActorAroundMoveData& record,
                                             bool isOwn) const
{
    Order order;
    team.ServerPosX = record.TeamCenterPosX;
    team.ServerPosZ = record.TeamCenterPosZ;
    const Vector3 centre{record.TeamCenterPosX, team.Pos.y, record.TeamCenterPosZ};
    // A smaller deviation is left alone to avoid a visible jump: 4 degrees stay, 5 are corrected.
    if (GroundPlane::AngleForXZ(team.Pos, centre) >= ErrorOffset)
    {
        team.Pos = centre;
        order.isMoved = true;
    }
    if (!isOwn || !team.IsFingerMove) // else the player goes on steering
    {
        team.MoveMode = 0;
        team.IsMoving = team.IsSliding = false;
        order.kind = Order::Kind::Stop;
    }
    order.state = team;
    return order;
}

void TeamCentres::RefreshMoveSpeed(TeamMoveData& team, float serverSpeed, Vector3 boss, float speed) const
{
    constexpr float steps = BufferInterval / Engine::Time::FixedDelta;
    // Where the server's centre will be after BufferInterval. With a FixedDelta of 0.02 that is 5
    // steps, so a serverSpeed of 2 puts the goal 10 degrees further on. Distance 1 will do, as
    // only the direction is compared.
    const Vector3 goal = GoAround(boss, {team.ServerPosX, 0, team.ServerPosZ}, steps * serverSpeed, 1);
    const float side = GroundPlane::CrossForXZ(team.Pos, goal).y;
    const bool isAhead = (side >= 0 && moveDirection == 1) || (side <= 0 && moveDirection == -1);
    // If the goal lies behind, 0 is wanted, which the clamp below raises to the slowest speed: the
    // team waits for the server by slowing down, without turning round.
    const float wanted = isAhead ? GroundPlane::AngleForXZ(team.Pos, goal) / steps : 0;
    // Back after a cut there is no finger yet.
    const float finger = std::abs(speed) > StillSpeed ? std::abs(speed) : std::abs(serverSpeed);
    // A finger speed of 2 allows 1.8 to 2.2. A wanted 3 thus becomes 2.2, or -2.2 when the
    // direction is -1.
    team.AroundAngle = std::clamp(wanted, finger * (1 - AdjustPercent), finger * (1 + AdjustPercent)) *
                       static_cast<float>(moveDirection);
}

bool TeamCentres::Move(float angle, const Own& own)
{
    const int direction = angle < 0 ? -1 : 1;
    TeamMoveData* const team = FindTeam(own.uid);
    // The same direction again is refused only while the finger steers; a team that the server set
    // in motion can still be taken over.
    if (team == nullptr || (team->IsFingerMove && direction == moveDirection))
    {
        return false;
    }
    moveDirection = direction;
    team->MoveMode = static_cast<float>(direction);
    // The angle decides only the direction. The speed is used with the sign it has in own.speed.
    team->Speed = team->AroundAngle = own.speed;
    team->IsMoving = team->IsFingerMove = true;
    team->IsSliding = false;
    return true;
}

void TeamCentres::SetMoving(int uid, bool isMoving, float speed)
{
    if (TeamMoveData* const team = FindTeam(uid))
    {
        team->IsMoving = isMoving;
        team->IsSliding = false;
        team->AroundAngle = team->Speed = speed;
        team->MoveMode = static_cast<float>(moveDirection);
    }
}

bool TeamCentres::Transfer(int uid, float x, float z)
{
    TeamMoveData* const team = FindTeam(uid);
    if (team == nullptr)
    {
        return false;
    }
    team->Pos = {x, team->Pos.y, z};
    // The server's position moves along, so that the state does not hold two different centres
    // after the jump.
    team->ServerPosX = x;
    team->ServerPosZ = z;
    return true;
}

bool TeamCentres::Stop(int uid)
{
    TeamMoveData* const team = FindTeam(uid);
    if (team == nullptr)
    {
        return false;
    }
    moveDirection = 0;
    // With IsFingerMove cleared, Move accepts the same direction again.
    team->IsMoving = team->IsSliding = team->IsFingerMove = false;
    team->AroundAngle = team->MoveMode = team->Speed = 0;
    return true;
}

} // namespace Client

// The quoted names are independent of the members: renaming a member does not change the name it
// is registered under.
DESCRIBE(Client::ServerBattleData::TeamMoveData)
{
    Field("Pos", &Self::Pos);
    Field("IsMoving", &Self::IsMoving);
    Field("IsSliding", &Self::IsSliding);
    Field("IsFingerMove", &Self::IsFingerMove);
    Field("AroundAngle", &Self::AroundAngle);
    Field("StartMoveTime", &Self::StartMoveTime);
    Field("MoveMode", &Self::MoveMode);
    Field("ServerPosX", &Self::ServerPosX);
    Field("ServerPosZ", &Self::ServerPosZ);
    Field("Speed", &Self::Speed);
}
