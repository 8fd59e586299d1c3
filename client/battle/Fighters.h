#pragma once

#include "client/battle/ActorList.h"
#include "client/battle/BattleCamps.h"
#include "engine/core/Math.h"

namespace Client
{
class Hero;
}

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

class Battle;

using ActorMap = std::vector<std::pair<int, Engine::Ref<Actor>>>; // in the order of birth

/// How many fighters a buff links that shares damage evenly among them.
class DamageLinks
{
public:
    void Add(int buffKey);
    void Remove(int buffKey);
    int Count(int buffKey) const;

    std::vector<std::pair<int, int>> counts; // by buff key
};

/// Who takes part in a battle: the player's team and those who help it, everybody by his id, and the camps
/// that attacks choose from. Sides are seen from an attacker, as BattleCamps has them.
class Fighters
{
public:
    using Side = Client::BattleSide;

    explicit Fighters(const Battle& battle) : battle(&battle) {}
    static Fighters& Of(const Battle& battle);

    ActorList players; // the player's heroes
    ActorList allies;  // other players' heroes, and NPCs round a boss
    ActorMap all;      // by actor id
    ActorMap waiting;  // NPCs, hidden until a story brings them in; by hero record
    bool areAlliesShown = true;
    DamageLinks links;

    const ActorList& GetEnemies() const; // those of the section
    /// By its tag: a fighter of either camp.
    static bool IsAvatar(const Engine::Node& object);
    Actor* Find(int actorId) const;
    ActorList FindMonsters(int monsterId) const; // the living
    std::vector<const Client::Hero*> GetPlayerHeroes() const;
    bool CanPlayersMove() const; // somebody lives and is not held
    /// The mean place of the living heroes, or of the fallen.
    Engine::Vector3 GetTeamCentre() const;
    /// Of all who live, enemies as well.
    Engine::Vector3 GetFightCentre() const;

    // Who can be hit. It changes while fighters are born and die: whoever does more than look takes a copy.
    void SetCamps(ActorList playerCamp, ActorList enemyCamp)
    {
        camps.Set(std::move(playerCamp), std::move(enemyCamp));
    }
    void Join(Actor& actor) { camps.Insert(actor); }
    void Leave(const Actor& actor);
    const ActorList& GetCamp(Side attacker, Side side) const { return camps.Get(attacker, side); }

    // Who must be hit first, as long as he wants to.
    void AddFirstTarget(Actor& actor);
    void RemoveFirstTarget(const Actor& actor) { first.Delete(actor); }
    const ActorList& GetFirstTargets(Side attacker, Side side) const;

private:
    const Battle* battle;
    BattleCamps camps;
    BattleCamps first;
};

} // namespace TavGamePlay
