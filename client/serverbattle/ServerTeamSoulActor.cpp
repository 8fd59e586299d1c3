/*
 * Keeps one actor's node on its team. AwakenSoul names the player and switches following on; from
 * then until SleepSoul, Step places the node at the centre the field holds for that player, or
 * else, outside MPVE, at the mean position of the team's living heroes.
 */
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/Player.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerHero.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::BattleTerms;
using Client::Services;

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

// Without a local player the answer is false, and FindTeam then takes the enemies.
bool ServerTeamSoulActor::IsOwn() const
{
    return Services::player && Services::player->UID == playerUID;
}

void ServerTeamSoulActor::AwakenSoul(int teamUID)
{
    playerUID = teamUID;
    isAwakened = true;
}

void ServerTeamSoulActor::Step()
{
    if (!isAwakened)
    {
        return;
    }
    // The field's centre has precedence. In MPVE there is no fallback: a team without a centre
    // leaves the node where it was.
    if (const auto* team = Services::serverBattleManager->GetField().GetTeams().Find(playerUID))
    {
        GetNode().SetPosition(team->Pos);
    }
    else if (BattleTerms::Of(GetBattle()).type != BattleTypes::MPVE)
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
         IsOwn() ? Fighters::Of(GetBattle()).players : Fighters::Of(GetBattle()).GetEnemies())
    {
        if (IsLiving(one))
        {
            sum += one->GetNode().GetPosition();
            ++count;
        }
    }
    // Living heroes at x 2 and x 6 give 8 / 2 = 4. With none, the divisor of 1 avoids 0 / 0 and
    // leaves the zero sum.
    return sum / std::max(count, 1.0f);
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ServerTeamSoulActor, TavGamePlay::ServerActor) {}
