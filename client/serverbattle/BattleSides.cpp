/*
 * Sorts the players whom the server names into two camps, numbers them from 1, and decides whether
 * the field is mirrored. ConfigBattleCamp fills what the lookups read; it adds to the camps
 * without clearing them, so Reset comes before another battle's list.
 */
#include "client/serverbattle/BattleSides.h"
#include "client/base/Numbers.h"
#include "client/playerdata/Player.h"
#include "client/records/BattleTypes.h"
#include "client/records/Record.h"

namespace Client
{

using Engine::Json;

void BattleSides::ConfigBattleCamp(const Json& players)
{
    now.players = Json::Array();
    teamNumbers.clear();
    for (const Json& player : players.Items())
    {
        // An entry that is no object still takes a place, which keeps the index one below the team
        // number: GetPlayerName(3) reads entry 2.
        now.players.Append(player.IsObject() ? player : Json::Object());
        const MemberCamp member{IntOf(player["uid"]), IntOf(player["camp"])};
        if (member.Camp == 1 || member.Camp == 2)
        {
            (member.Camp == 1 ? now.attackers : now.defenders).push_back(member);
        }
        // If the player is not in the list, his side stays as it was set before.
        if (member.UID == Player::GetOwnUid())
        {
            MyCamp = member.Camp;
            AODFlag = member.Camp == 1 ? 1 : 0;
        }
        teamNumbers.emplace_back(member.UID, static_cast<int>(teamNumbers.size()) + 1);
    }
}

int BattleSides::GetCampByUid(int uid) const
{
    for (const auto* camp : {&now.attackers, &now.defenders})
    {
        const auto found = std::ranges::find(*camp, uid, &MemberCamp::UID);
        if (found != camp->end())
        {
            return found->Camp;
        }
    }
    return 0;
}

int BattleSides::GetTeamNumberByUID(int uid) const
{
    const int* const number = FindKey(teamNumbers, uid);
    return number != nullptr ? *number : 0;
}

std::string BattleSides::GetPlayerName(int teamNumber) const
{
    // Numbers below 1 read the first entry.
    const Json name = now.players.At(static_cast<size_t>(std::max(teamNumber, 1) - 1))["roleName"];
    return name.IsText() ? name.AsText() : "";
}

void BattleSides::MirrorField(bool isCircling)
{
    // A flag of 0 gives -1 and is set back to 1, so one mirroring uses it up. When circling, the
    // exchange is skipped and the flag stays for the next field.
    MirrorFlag = isCircling || std::exchange(AODFlag, 1) == 1 ? 1.0f : -1.0f;
}

} // namespace Client
