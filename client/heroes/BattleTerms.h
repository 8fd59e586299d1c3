#pragma once

#include "client/records/BattleTypes.h"
#include "engine/core/Json.h"
#include "engine/core/Object.h"

namespace TavGamePlay
{
class Battle;
struct MapLevelItem;
} // namespace TavGamePlay

namespace Client
{

class Hero;

/// What a battle is about, and what heroes ask of it. The fight answers (BattleManager); heroes know no more
/// of it.
class BattleTerms
{
public:
    /// There is one from the start of the program on, whether a battle runs or not.
    static BattleTerms& Get() { return *Engine::Need(current); }
    /// For whoever takes part in it.
    static const BattleTerms& Of(const TavGamePlay::Battle& battle);

    // What was asked for. It outlasts every reset.
    TavGamePlay::BattleTypes type{}; // none: no battle runs
    TavGamePlay::BattleModules module{};
    std::shared_ptr<const TavGamePlay::MapLevelItem> level;

    /// Simulated on the device.
    bool IsClientBattle() const
    {
        return type == TavGamePlay::BattleTypes::PVE || type == TavGamePlay::BattleTypes::PLOT;
    }
    /// Fought at the same time by players whom the server brings together.
    bool IsShared() const
    {
        return type == TavGamePlay::BattleTypes::MPVE || type == TavGamePlay::BattleTypes::RPVP;
    }
    /// On the device or as a replay: nothing that battle servers say is about it.
    bool IsAlone() const { return type != TavGamePlay::BattleTypes::None && !IsShared(); }
    bool IsBetweenPlayers() const
    {
        return type == TavGamePlay::BattleTypes::PVP || type == TavGamePlay::BattleTypes::RPVP;
    }

    /// One of these kinds. For what only they do; what others may have too has a name here, and
    /// BattleTerms.cpp says which kinds have it.
    template <class... Modules> bool Is(Modules... asked) const { return ((module == asked) || ...); }
    /// Health and cool-downs go on from fight to fight, as in a crusade.
    bool KeepsFighters() const;
    /// The enemy is a team of heroes, who walk a path of their own.
    bool IsHeroesAgainstHeroes() const;
    /// They are another player's, with the values that they have in his account.
    bool IsAgainstOthersHeroes() const;
    /// The level sends allies, who keep up with the player's heroes.
    bool HasAllies() const;
    /// Goes on without the player, who can leave it and come back: the alliance's boss.
    bool CanBeJoined() const;
    /// Scripts lead the player through it, and decide it.
    bool IsTaught() const;
    /// Against the server's clock. Who falls gets up again.
    bool IsRace() const;
    /// The player's own team is listed beside the fight.
    bool ShowsOwnTeam() const;
    /// The player may let his heroes choose their skills, and the fight go faster.
    bool HasFightSettings() const;
    /// For the table after the fight.
    bool CountsDamage() const;
    /// The player's artifacts bring their skills.
    bool CanUseArtifactSkill() const;

    /// Of the running level; what every level has when there is none.
    const TavGamePlay::MapLevelItem& GetLevel() const;

    /// A level that teaches the player something: its tasks decide it, and its dead get up again.
    bool IsLesson() const;

    /// Values that the server fixed for a character in this battle; null for who fights with his own.
    virtual Engine::Json FindFixedAttributes(int characterId) const = 0;
    virtual int GetCrusadeGrid() const = 0;
    /// Of a fighter; null for one who is not there.
    virtual Hero* FindHero(int actorId) const = 0;
    virtual std::vector<const Hero*> GetPlayerTeamHeroes() const = 0;
    /// What a hero has dealt (0), healed (1) and taken (2) for the table after the fight; null for who isn't
    /// in it.
    virtual std::array<int64_t, 3>* FindStatistics(int characterId) const = 0;
    /// That the player's heroes have dealt.
    int64_t GetTeamDamage() const;

protected:
    BattleTerms() { current = this; }
    BattleTerms(const BattleTerms&) = delete;
    ~BattleTerms() { current = current == this ? nullptr : current; }

private:
    static inline BattleTerms* current = nullptr;
};

} // namespace Client
