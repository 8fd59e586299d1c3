#pragma once

namespace Client
{
class Hero;
class TeamSoulHero;
} // namespace Client

namespace TavGamePlay
{

class Battle;
class ClientBattleManager;
struct BattlePreparation;

/// The heroes of a battle of the device, by the part that they play in it. A replay fights with them again.
class HeroRoster
{
public:
    using Heroes = std::vector<std::shared_ptr<Client::Hero>>;
    using Rows = std::vector<std::vector<int>>;

    explicit HeroRoster(const Battle& battle) : battle(battle) {}

    /// For the battle that the BattleManager describes. Whoever is missing from the tables is left out, with
    /// a line in the log. The cards are used up by a battle that takes its team from them.
    void Assemble(const ClientBattleManager& settings, std::vector<int>& experienceCards);
    /// Adds the models and skills that they need.
    void ListForPreload(BattlePreparation& preparation) const;
    void Refresh() const;

    Heroes player;
    Heroes teachers;
    Heroes plot;
    Heroes professionNPCs;
    Heroes bossBattle; // stand round the boss
    Heroes hostages;
    Heroes stratagem;            // are escorted
    std::vector<Heroes> enemies; // by the level's row of enemies; a team of heroes is one list
    std::vector<std::pair<int, Heroes>> thieves; // by the row of enemies beside whom they come
    std::vector<std::pair<int, Rows>> thiefRows;
    std::shared_ptr<Client::TeamSoulHero> teamSoul;

private:
    template <class Action> void ForAll(Action action) const;
    void AssemblePlayer(std::vector<int>& experienceCards);
    void AssembleEnemies(const ClientBattleManager& settings);
    void AssembleOthers();
    const Battle& battle;
};

} // namespace TavGamePlay
