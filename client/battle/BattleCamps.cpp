/*
 * Keeps fighters in one list for each camp and a joint one, changes them together, and picks the
 * list for a side asked for relative to an attacker.
 */
#include "client/battle/BattleCamps.h"
#include "client/actors/Actor.h"

namespace TavGamePlay
{

namespace
{

void Erase(ActorList& list, const Actor& actor)
{
    const auto found = std::ranges::find_if(list, [&actor](const auto& one) { return one == &actor; });
    if (found != list.end())
    {
        list.erase(found);
    }
}

} // namespace

void BattleCamps::Set(ActorList playerCamp, ActorList enemyCamp)
{
    players = std::move(playerCamp);
    enemies = std::move(enemyCamp);
    all = enemies;
    all.insert(all.end(), players.begin(), players.end());
}

void BattleCamps::Insert(Actor& actor)
{
    // A fighter of AllSide belongs to neither camp and is found only in the joint list.
    if (actor.Side != Side::AllSide)
    {
        (actor.Side == Side::Player ? players : enemies).emplace_back(actor);
    }
    all.emplace_back(actor);
}

void BattleCamps::Delete(const Actor& actor)
{
    for (ActorList* list : {&players, &enemies, &all})
    {
        Erase(*list, actor);
    }
}

const ActorList& BattleCamps::Get(Side attackerSide, Side attackSide) const
{
    if (attackSide == Side::AllSide)
    {
        return all;
    }
    // For an enemy asking for Enemy both comparisons are false, hence equal, and he gets the
    // players.
    return (attackerSide == Side::Player) == (attackSide == Side::Player) ? players : enemies;
}

} // namespace TavGamePlay
