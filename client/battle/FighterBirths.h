#pragma once

#include "client/records/HeroEnums.h"
#include "engine/core/Math.h"

namespace Client
{
class Hero;
}

namespace Engine
{
class Template;
} // namespace Engine

namespace TavGamePlay
{

class Actor;
class Battle;
class BattleManager;
class ClientActor;
class ClientBattleManager;

/// What fighters are made from, before they wear a model.
struct BaseTemplates
{
    std::shared_ptr<Engine::Template> hero;
    std::shared_ptr<Engine::Template> thief;
    std::shared_ptr<Engine::Template> stratagem;
    std::shared_ptr<Engine::Template> teamSoul;
    std::shared_ptr<Engine::Template> summon;
};

/// Brings the fighters of one battle of the device into its scene, each with a number of its own, and enters
/// their births in the report.
class FighterBirths
{
public:
    using Side = Client::BattleSide;

    FighterBirths(ClientBattleManager& client, BattleManager& battle, const BaseTemplates& templates);
    static FighterBirths& Of(const Battle& battle);

    /// Everybody who is there from the start.
    void BirthAll();
    void BirthProfessionAllies();
    void InstantiateSummonTeam(Actor& attacker, Actor& target, const std::vector<double>& row,
                               Engine::Vector3 position, int skillLevel);
    void InstantiateSummonTrap(Actor& attacker, Engine::Vector3 position, const std::vector<double>& row);
    /// Those of the level who come beside that row of enemies, each at its time.
    void SendThieves(int row);
    void StopThieves();

    /// What becomes of a hero in a battle.
    struct Part
    {
        std::string name; // of its object, before its number
        const char* tag;
        Side side = Side::Player;
        bool hasParticles = false; // and is flat until it lands
        bool isAwaited = false;    // the battle does not begin without it
        int owner = 0;             // in the report
        bool isReported = true;
    };
    using Ready = std::function<void(Actor&)>;

    /// `prepare` runs before it gets its hero, `ready` once its model is there. Null when it cannot be made.
    ClientActor* Birth(const Part& part, const std::shared_ptr<Client::Hero>& hero, const Ready& prepare = {},
                       const Ready& ready = {});

private:
    bool MaySummon(int monster) const;
    template <class T> T* Make(const std::shared_ptr<Engine::Template>& source, const Part& part);
    std::function<void(Actor*)> Await(const Part& part, const Ready& ready);
    /// Who fails in his birth was never there: no list holds him, and nobody waits for him.
    bool Begin(Actor& actor, const std::function<void()>& birth,
               const std::function<void(Actor*)>& awaited = {});
    void Forget(Actor& actor);
    void Report(const Actor& actor, const Part& part, const Client::Hero& hero);
    void BirthHelpers();
    void BirthBossHelpers();
    void BirthEscorted();
    void BirthTeamSoul();
    void SendThief(int row, size_t index, int lastTime);
    static void ShowBirth(const Actor& actor);
    /// Round the boss by an angle in degrees, looking at him.
    void PlaceRoundBoss(Actor& actor, float angle, float distance) const;

    ClientBattleManager& client;
    BattleManager& battle;
    const BaseTemplates& templates;
    int nextId = 1;
};

} // namespace TavGamePlay
