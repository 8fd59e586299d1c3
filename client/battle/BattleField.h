#pragma once

#include "client/records/HeroEnums.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace Client
{
class StratagemWayPointsBehaviour;
class ThiefPathsBehaviour;
class ThiefWayPointsBehaviour;
class WayPointsBehaviour;
struct WayPoint;
} // namespace Client

namespace TavGamePlay
{

class Battle;
class BattleAnimatorManager;

/// The ground of a battle of the device: the paths that its scene holds, and the places that the teams take
/// along them. A replay finds the same paths and lays out new places.
class BattleField
{
public:
    using Side = Client::BattleSide;
    template <class T> using Ref = Engine::Ref<T>;

    explicit BattleField(const Battle& battle) : battle(&battle) {}
    static BattleField& Of(const Battle& battle);

    /// In the scene that is there now. What it lacks is named in the log and stays empty.
    void Find();
    void Restart();

    /// Places the formation at every way point of a path, once in a battle.
    void LayOut(Side side, int pathIndex);
    /// Number `position` at a way point, or else the way point itself; null where there is no such path.
    Engine::Node* GetPlace(Side side, int pathIndex, int wayPoint, int position) const;

    int CountPaths() const { return static_cast<int>(player.paths.size()); }
    int GetWayPointCount(Side side, int pathIndex) const;
    const Client::WayPoint* GetWayPoint(Side side, int pathIndex, int index) const;
    Client::ThiefWayPointsBehaviour* GetThiefPath(int index) const;
    Client::StratagemWayPointsBehaviour* GetStratagemPath() const;
    BattleAnimatorManager* GetAnimations() const;

private:
    struct Layout
    {
        int pathIndex;
        std::vector<Ref<Engine::Node>> wayPoints; // their children are the places, by number
    };
    struct Team
    {
        std::vector<Ref<Client::WayPointsBehaviour>> paths;
        std::vector<Layout> layouts;
        Ref<Engine::Node> container;
    };

    Team& GetTeam(Side side) { return side == Side::Enemy ? enemy : player; }
    const Team& GetTeam(Side side) const { return side == Side::Enemy ? enemy : player; }

    Team player;
    Team enemy; // heroes who walk up to the player's
    Ref<Client::StratagemWayPointsBehaviour> stratagemPath;
    Ref<Client::ThiefPathsBehaviour> thiefPaths;
    Ref<BattleAnimatorManager> animations;
    const Battle* battle;
};

} // namespace TavGamePlay
