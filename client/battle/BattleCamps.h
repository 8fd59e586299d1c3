#pragma once

#include "client/battle/ActorList.h"
#include "client/records/HeroEnums.h"

namespace TavGamePlay
{

/// Fighters by side. Asked for relative to an attacker: `Player` is his own camp, `Enemy` the other one and
/// `AllSide` both, the level's enemies first.
class BattleCamps
{
public:
    using Side = Client::BattleSide;

    void Set(ActorList playerCamp, ActorList enemyCamp);
    void Insert(Actor& actor);
    void Delete(const Actor& actor);
    /// It changes while actors are born and die: whoever does more than look takes a copy.
    const ActorList& Get(Side attackerSide, Side attackSide) const;

private:
    ActorList players;
    ActorList enemies;
    ActorList all;
};

} // namespace TavGamePlay
