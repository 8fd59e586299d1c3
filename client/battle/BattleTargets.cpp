/*
 * Decides who can be aimed at. The teams are merged into the two sides of camps, and a second set,
 * precedence, holds the actors that were put forward as preferred targets. An actor that leaves
 * has to go out of both, which DeleteTargetFromBattleCamp does. Apart from that, links that share
 * damage are counted here by buff key.
 */
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/records/Record.h"

namespace TavGamePlay
{

using Client::Services;

const ActorList& BattleManager::EnemyTeam() const
{
    // The result is a reference, so the empty list has to outlive the call. It stands in when
    // there is no runner and in PLOT battles.
    static const ActorList nobody;
    const BattleRunner* const runner = GetRunner();
    return runner != nullptr && CurrentBattleType != BattleTypes::PLOT ? runner->GetEnemies() : nobody;
}

void BattleManager::ConfigBattleCampTargetsBySide()
{
    const ClientBattleManager& client = *Services::clientBattleManager;
    ActorList players;
    const auto add = [&players](std::initializer_list<const ActorList*> teams)
    {
        for (const ActorList* team : teams)
        {
            players.insert(players.end(), team->begin(), team->end());
        }
    };
    if (CurrentBattleType == BattleTypes::MPVE)
    {
        // Here the alliance comes first, and hostages and the boss's friends are left out.
        add({&AllianceTeam, &PlayerTeam});
    }
    else
    {
        add({&PlayerTeam, &client.HostageTeam, &client.GetBossFriends(), &AllianceTeam});
    }
    camps.Set(std::move(players), EnemyTeam());
}

void BattleManager::DeleteTargetFromBattleCamp(const Actor& actor)
{
    camps.Delete(actor);
    precedence.Delete(actor);
}

void BattleManager::AddPrecedenceCampTargets(Actor& actor)
{
    if (actor.Side != Side::AllSide)
    {
        precedence.Insert(actor);
        // After the insert, both lists as the player's side sees them are read back and set again
        // as the two sides.
        precedence.Set(precedence.Get(Side::Player, Side::Player), precedence.Get(Side::Player, Side::Enemy));
    }
}

void BattleManager::RemovePrecedenceCampTargets(const Actor& actor)
{
    precedence.Delete(actor);
}

const ActorList& BattleManager::GetPrecedenceCampTargets(Side attackerSide, Side attackSide) const
{
    // An attacker of AllSide gets the list for Player against Player, whatever attackSide says.
    return attackerSide == Side::AllSide ? precedence.Get(Side::Player, Side::Player)
                                         : precedence.Get(attackerSide, attackSide);
}

void BattleManager::AddAverageDamageLinkByKey(int buffKey)
{
    int* const count = Client::FindKey(running.averageDamageLinks, buffKey);
    if (count != nullptr)
    {
        ++*count;
    }
    else
    {
        running.averageDamageLinks.emplace_back(buffKey, 1);
    }
}

void BattleManager::RemoveAverageDamageLinkByKey(int buffKey)
{
    int* const count = Client::FindKey(running.averageDamageLinks, buffKey);
    if (count != nullptr)
    {
        // The entry stays when its count reaches 0, and a later link raises it to 1 again. A key
        // that was never added is ignored.
        --*count;
    }
}

int BattleManager::GetAverageDamageLinkActorsCountByBuffKey(int buffKey) const
{
    const int* const count = Client::FindKey(running.averageDamageLinks, buffKey);
    return count != nullptr ? *count : 0;
}

} // namespace TavGamePlay
