#pragma once

#include "client/records/BattleTypes.h"
#include "engine/core/Json.h"

namespace TavGamePlay
{
struct MapLevelItem;
}

namespace Client
{

class Hero;

/// What heroes ask of the battle that they are made for. The fight answers (BattleManager); heroes know no
/// more of it.
class BattleTerms
{
public:
    /// There is one from the start of the program on, whether a battle runs or not.
    static BattleTerms& Get() { return *current; }

    virtual bool Is(TavGamePlay::BattleModules module) const = 0;
    /// Simulated on the device.
    virtual bool IsClientBattle() const = 0;
    /// Whether the player's artifacts bring their skills into this battle.
    virtual bool CanUseArtifactSkill() const = 0;
    /// Of the running level; what every level has when there is none.
    virtual const TavGamePlay::MapLevelItem& GetLevel() const = 0;
    /// Values that the server fixed for a character in this battle; null for who fights with his own.
    virtual Engine::Json FindFixedAttributes(int characterId) const = 0;
    virtual int GetCrusadeGrid() const = 0;
    /// Of a fighter; null for one who is not there.
    virtual Hero* FindHero(int actorId) const = 0;
    virtual std::vector<const Hero*> GetPlayerTeamHeroes() const = 0;
    /// What a hero has dealt (0), healed (1) and taken (2) for the table after the fight; null for who isn't
    /// in it.
    virtual std::array<int64_t, 3>* FindStatistics(int characterId) = 0;

protected:
    BattleTerms() { current = this; }
    BattleTerms(const BattleTerms&) = delete;
    ~BattleTerms() { current = current == this ? nullptr : current; }

private:
    static inline BattleTerms* current = nullptr;
};

} // namespace Client
