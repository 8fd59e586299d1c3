#pragma once

#include "client/battle/ActorList.h"
#include "client/records/BattleTypes.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace TavAux
{
class EnemyLocations;
}

namespace TavGamePlay
{

class BattleManager;
class ClientBattleManager;

/// The enemies of one attempt at a level. A section's first wave stands there from the start; each further
/// one joins the fight when its time has come, or when few are left.
class WaveDirector
{
public:
    WaveDirector(ClientBattleManager& client, BattleManager& battle);

    /// Of every section, where the scene marks its places.
    void PlaceFirstWaves();
    /// The team of modules in which heroes fight heroes.
    void PlaceHeroes();

    /// The team moves on: the section's own boss is the battle's.
    void EnterSection(int newSection);
    /// All its waves have come already.
    void ReturnTo(int oldSection);
    /// Brings in what is due. Asked whenever a fight begins, a wave has come or somebody has died.
    void Check();
    /// The next one comes now, whatever it would have waited for. `way` is what a level's rows call it.
    void CallNext(int way);
    void Stop();
    bool HasFurtherWaves() const;

    /// The row of the level's enemies that is the present wave of a section.
    int GetRow(int ofSection) const;
    const ActorList& GetEnemies(int ofSection) const;
    /// Its forward axis leads from the enemies of a section to the team.
    Engine::Node* GetDirection(int ofSection) const;
    BattleModes GetMode(int ofSection) const;
    int CountAlive() const; // in this section
    int CountDead() const;  // in all of them

private:
    /// How a wave comes: the number in the level's row, or from the start.
    enum class Arrival
    {
        None,
        Time,
        LeftCount,
        LocalBattle // the section is cleared, and the team has taken its places again
    };
    struct Section
    {
        ActorList enemies;
        int forgotten = 0; // dead ones that a further wave has pushed out of the list
        Engine::Ref<Actor> boss;
        Engine::Ref<Engine::Node> direction;
    };
    struct Joining // of one wave
    {
        int left;
    };

    void Place(int ofSection, Arrival arrival);
    void JoinNext(Arrival arrival);
    void Land(Actor& enemy, int index, const std::shared_ptr<Joining>& wave);
    void TakeBoss(const Section& from) const;
    /// How far the team's middle is before a place; below 0 when it has gone beyond.
    float GetAdvance(Engine::Vector3 place) const;

    ClientBattleManager& client;
    BattleManager& battle;
    Engine::Ref<TavAux::EnemyLocations> locations;
    std::vector<Section> sections;
    int section = 0;
    int wave = 0;
    bool isWaiting = false; // for a wave's time
};

} // namespace TavGamePlay
