#pragma once

#include "engine/core/Json.h"

namespace Client
{

struct MemberCamp
{
    int UID = 0;
    int Camp = 0; // 1 attacks, 2 defends
};

/// Who plays a battle that a server decides, on which side, and how the player sees the field from his.
class BattleSides
{
public:
    struct Players
    {
        Engine::Json players; // as the server has named them
        std::vector<MemberCamp> attackers;
        std::vector<MemberCamp> defenders;
    };

    /// Another battle. The player's own side stays: a replay tells it beforehand.
    void Reset() { now = {}; }
    void ConfigBattleCamp(const Engine::Json& players);
    /// The next field, as he sees it: his team is always on the left. About a boss all see the same.
    void MirrorField(bool isCircling);

    Players& GetPlayers() { return now; }
    int GetCampByUid(int uid) const;
    int GetTeamNumberByUID(int uid) const; // from 1; 0 for who belongs to none
    std::string GetPlayerName(int teamNumber) const;
    std::vector<std::pair<int, int>>& GetTeamNumbers() { return teamNumbers; }

    int MyCamp = 1;
    int AODFlag = 1; // 0: he stands on the other side, and sees the next field mirrored
    float MirrorFlag = 1;

private:
    Players now;
    std::vector<std::pair<int, int>> teamNumbers; // by player
};

} // namespace Client
