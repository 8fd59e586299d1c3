#pragma once

#include "client/serverbattle/ServerBattleData.h"

namespace Client
{

/// How the players' teams turn about a boss: each has a centre that travels on a circle. The local team is
/// steered at once and kept near to where the server has it, the others go as the server says.
///
/// Angles are degrees a physics step; above 0 it is clockwise, seen from above.
class TeamCentres
{
public:
    using TeamMoveData = ServerBattleData::TeamMoveData;
    using Vector3 = Engine::Vector3;

    /// What the fighters of the team have to do now.
    struct Order
    {
        enum class Kind
        {
            None,
            Start, // as `state` has it
            Stop
        };
        Kind kind = Kind::None;
        TeamMoveData state = {};
        bool isMoved = false; // the centre has jumped, and they with it
    };
    /// The local player's team, and how fast his finger turns it.
    struct Own
    {
        int uid = 0;
        float speed = 0;
    };

    /// The teams stand there.
    void ConfigTeamsCenterPos(const ServerBattleData::TeamCenterPosData& record);
    /// One step on for all who move.
    void RefreshCenterLocatorPos(Vector3 boss, float radius);
    Order ActorAroundMove(const ServerBattleData::ActorAroundMoveData& record, Vector3 boss, const Own& own);

    /// The player turns his team that way. False when it does so already, or is none.
    bool Move(float angle, const Own& own);
    bool Stop(int uid);
    /// A script's word on how a team moves.
    void SetMoving(int uid, bool isMoving, float speed);
    /// The centre is elsewhere from now on.
    bool Transfer(int uid, float x, float z);
    std::vector<std::pair<int, TeamMoveData>>& GetAll() { return AllianceMovingState; }

    const TeamMoveData* Find(int uid) const;
    int GetMoveDirection() const { return moveDirection; }

private:
    TeamMoveData* FindTeam(int uid);
    /// Not slower than nine tenths of the finger's speed, nor faster than eleven tenths, nor backwards.
    void RefreshMoveSpeed(TeamMoveData& team, float serverSpeed, Vector3 boss, float speed) const;
    Order StopByServer(TeamMoveData& team, const ServerBattleData::ActorAroundMoveData& record,
                       bool isOwn) const;

    std::vector<std::pair<int, TeamMoveData>> AllianceMovingState; // by player
    int moveDirection = 0;                                         // of the local team: 1 clockwise, -1, or 0
};

} // namespace Client
