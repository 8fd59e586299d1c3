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

    /// One of these.
    template <class... Modules> bool Is(Modules... asked) const { return ((module == asked) || ...); }
    /// Simulated on the device.
    bool IsClientBattle() const
    {
        return type == TavGamePlay::BattleTypes::PVE || type == TavGamePlay::BattleTypes::PLOT;
    }
    /// Of the running level; what every level has when there is none.
    const TavGamePlay::MapLevelItem& GetLevel() const;

    /// A level that teaches the player something: its tasks decide it, and its dead get up again.
    bool IsLesson() const;

    /// Whether the player's artifacts bring their skills into this battle.
    virtual bool CanUseArtifactSkill() const = 0;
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
