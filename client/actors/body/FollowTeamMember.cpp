/*
 * Copies the position and rotation of the first active fighter among the battle's players onto its
 * own node each frame. Empty entries and inactive nodes are passed over, so the next in the list
 * takes over from one whose node is switched off.
 */
#include "client/actors/body/FollowTeamMember.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/Fighters.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace AILocomotion
{

void FollowTeamMember::OnFrame()
{
    const auto& battle = Client::Services::battle;
    if (!battle)
    {
        return;
    }
    const auto& team = battle->fighters.players;
    const auto first =
        std::ranges::find_if(team, [](const auto& one) { return one && one->GetNode().IsActive(); });
    if (first != team.end())
    {
        GetNode().SetPosition((*first)->GetNode().GetPosition());
        GetNode().SetRotation((*first)->GetNode().GetRotation());
    }
}

} // namespace AILocomotion

DESCRIBE(AILocomotion::FollowTeamMember, Engine::Component) {}
