/*
 * Turns the paths that a battle's scene holds into numbered places for both teams. Find looks the
 * path objects up by name and ends in Restart, which throws away the places laid out so far and
 * makes new containers. LayOut then builds nodes under a container, path over way point over
 * place, and GetPlace reads them back by the same indexes. Until a path is laid out, GetPlace
 * gives the scene's own way point instead, so callers who need the formation have to call LayOut
 * first.
 */
#include "client/battle/BattleField.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleProps.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/Formation.h"
#include "client/battle/WayPoints.h"
#include "client/config/GlobalConstants.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;
using Engine::Node;
using Side = Client::BattleSide;

namespace
{

/// The component of a scene's object, which is of no use to anybody else and goes off.
template <class T> T* Take(const char* name)
{
    // A missing object gives null silently, since many of these lists are optional; an object
    // without the component is logged.
    Node* const node = Node::Find(name);
    if (node == nullptr)
    {
        return nullptr;
    }
    T* const found = node->Get<T>();
    if (found == nullptr)
    {
        Engine::Log::Error(Engine::Concat("the battle's ", name, " holds no paths"));
    }
    node->SetActive(false);
    return found;
}

// Only the living with a hero record count, so the answer depends on the moment when a path is
// laid out.
int CountShortRange(const ActorList& team)
{
    return static_cast<int>(std::ranges::count_if(team,
                                                  [](const auto& actor)
                                                  {
                                                      return actor && !actor->IsDead() && actor->Hero &&
                                                             actor->Hero->CharacterItem &&
                                                             actor->Hero->CharacterItem->AttackRangeType ==
                                                                 Client::AttackRangeType::ShortRange;
                                                  }));
}

/// As the player has set up both teams.
Formation::Places LayOutSimulator(const std::vector<std::vector<int>>& heroes)
{
    // Only the sizes of the rows matter here, not the ids in them. A row of three reads the
    // setting pvpFormationVerticalSpacing3; a row of none or one needs no gap and gets 0. An empty
    // row still gets its entry, which keeps rows and gaps in step.
    std::vector<int> rows;
    std::vector<float> gaps;
    for (const auto& row : heroes)
    {
        rows.push_back(static_cast<int>(row.size()));
        gaps.push_back(row.size() < 2 ? 0
                                      : TavAux::GlobalSetting::GetValueByName(
                                            Engine::Concat("pvpFormationVerticalSpacing", row.size())));
    }
    return Formation::LayOutRows(rows, gaps,
                                 TavAux::GlobalSetting::GetValueByName("pvpFormationHorizontalSpacing"));
}

Formation::Places ChoosePlaces(const Battle& battle, Side side, const Client::WayPoint& point)
{
    const ClientBattleManager& client = *Services::clientBattleManager;
    const int hostages = static_cast<int>(client.HostageTeam.size());
    const int heroes = static_cast<int>(Fighters::Of(battle).players.size());
    // The number of places rests on the player's side even when the enemy's are laid out. If
    // PlayerTeamMemberNum were 5, three heroes and one hostage would give 5 + 1 = 6.
    const int count = std::max(heroes, TavAux::GlobalConstants::PlayerTeamMemberNum) + hostages;
    if (!point.NeedFormation)
    {
        return Formation::LayOut(Formation::Shape::None, count);
    }
    const bool isPlayer = side == Side::Player;
    if (Client::BattleTerms::Of(battle).Is(BattleModules::PVP_Simulator))
    {
        return LayOutSimulator(isPlayer ? client.PVPSimulatorPlayerPositionCIds
                                        : client.PVPSimulatorEnemyPositionCIds);
    }
    const ActorList& team = isPlayer ? Fighters::Of(battle).players : Fighters::Of(battle).GetEnemies();
    const int members = isPlayer ? heroes + hostages : static_cast<int>(team.size());
    // The shape follows those who are there, but places are made for the larger number: with four
    // members and a count of 6, the shape is chosen for four and laid out for six. Eight enemies
    // would raise it to eight.
    return Formation::LayOut(Formation::Choose(members, CountShortRange(team)), std::max(count, members));
}

} // namespace

// Assigning a fresh field first empties everything but the battle itself, so a list that this
// scene lacks cannot keep the paths of the last one. Restart has to come last, because it makes
// containers only for teams that have paths.
void BattleField::Find()
{
    *this = BattleField(*battle);
    if (const auto* paths = Take<Client::BattlePathsBehaviour>("path_list"))
    {
        player.paths = paths->Paths;
    }
    if (player.paths.empty())
    {
        Engine::Log::Error(Engine::Concat("level ", Client::BattleTerms::Of(*battle).GetLevel().ItemID,
                                          " has no path for the team"));
    }
    stratagemPath = Take<Client::StratagemWayPointsBehaviour>("stratagem_path_list");
    thiefPaths = Take<Client::ThiefPathsBehaviour>("thief_path_list");
    // In other battles the enemy keeps no paths, so it gets no container and LayOut does nothing
    // for that side.
    const auto* paths = Client::BattleTerms::Of(*battle).IsHeroesAgainstHeroes()
                            ? Take<Client::BattlePathsBehaviour>("crusade_path_list")
                            : nullptr;
    if (paths != nullptr)
    {
        enemy.paths = paths->Paths;
    }
    Restart();
}

// Keeps the paths and drops the places. The layouts must go together with the container: they
// refer to its children, and a layout left behind would make LayOut take the path for done.
void BattleField::Restart()
{
    for (const auto& [team, name] :
         {std::pair(&player, "FormationContainer"), {&enemy, "CrusadeFormationContainer"}})
    {
        if (team->container)
        {
            team->container->Destroy();
        }
        team->layouts.clear();
        team->container = team->paths.empty() ? nullptr : &Node::Create(name);
    }
    Node* const manager = Node::Find("Battle_Animatior_Manager");
    animations = manager != nullptr ? manager->Get<BattleAnimatorManager>() : nullptr;
    if (animations)
    {
        animations->Rewind();
    }
}

void BattleField::LayOut(Side side, int pathIndex)
{
    Team& team = GetTeam(side);
    // Whoever asks again for the same path changes nothing, so the places keep their nodes until
    // the next Restart.
    const bool isThere = std::ranges::find(team.layouts, pathIndex, &Layout::pathIndex) != team.layouts.end();
    if (isThere || pathIndex < 0 || static_cast<size_t>(pathIndex) >= team.paths.size() || !team.container ||
        !team.paths[static_cast<size_t>(pathIndex)])
    {
        return;
    }
    Layout& layout = team.layouts.emplace_back(Layout{pathIndex, {}});
    Node& path = Node::Create(Engine::Concat("path_", pathIndex), team.container.Get());
    for (const Client::WayPoint& point : team.paths[static_cast<size_t>(pathIndex)]->WayPointsList)
    {
        Node& wayPoint = Node::Create(Engine::Concat("wayPoint", layout.wayPoints.size()), &path);
        // Entered before the check for an object, so that the index here stays equal to the one in
        // WayPointsList; GetPlace indexes both with the same number.
        layout.wayPoints.emplace_back(wayPoint);
        if (!point.WPGo)
        {
            Engine::Log::Error(
                Engine::Concat("a way point of the battle's path ", pathIndex, " has no object"));
            continue;
        }
        for (const Formation::Place& place : ChoosePlaces(*battle, side, point))
        {
            // The name is the number of children before this one, so the first place is "0" and
            // the name matches the position that GetPlace asks for.
            Node& node = Node::Create(Engine::ToText(static_cast<int>(wayPoint.GetChildCount())), &wayPoint);
            node.SetPosition(place.From(point.WPGo->GetPosition(), point.WPGo->GetRotation()));
            node.SetRotation(point.WPGo->GetRotation());
            // The tag carries the row of the formation that the place belongs to.
            node.SetTag(place.row);
        }
    }
}

// GetWayPoint checks path and way point first, which is what makes the unchecked index into the
// layout below valid.
Node* BattleField::GetPlace(Side side, int pathIndex, int wayPoint, int position) const
{
    const Client::WayPoint* const point = GetWayPoint(side, pathIndex, wayPoint);
    if (point == nullptr)
    {
        return nullptr;
    }
    const Team& team = GetTeam(side);
    const auto layout = std::ranges::find(team.layouts, pathIndex, &Layout::pathIndex);
    Node* const places =
        layout != team.layouts.end() ? layout->wayPoints[static_cast<size_t>(wayPoint)].Get() : nullptr;
    Node* const place =
        places != nullptr && position >= 0 ? places->GetChild(static_cast<size_t>(position)) : nullptr;
    // Taken when the path is not laid out, the position is negative or no child has that number.
    // It is null where the way point has no object.
    return place != nullptr ? place : point->WPGo.Get();
}

// The pointer leads into the path's own list and holds only as long as that list is left
// unchanged.
const Client::WayPoint* BattleField::GetWayPoint(Side side, int pathIndex, int index) const
{
    const Team& team = GetTeam(side);
    if (pathIndex < 0 || static_cast<size_t>(pathIndex) >= team.paths.size() || index < 0)
    {
        return nullptr;
    }
    const auto& path = team.paths[static_cast<size_t>(pathIndex)];
    return path && static_cast<size_t>(index) < path->WayPointsList.size()
               ? &path->WayPointsList[static_cast<size_t>(index)]
               : nullptr;
}

// A path that does not exist counts 0 way points; the test for a negative index comes before the
// converted one is used, as -1 would turn into a huge number.
int BattleField::GetWayPointCount(Side side, int pathIndex) const
{
    const auto& paths = GetTeam(side).paths;
    const auto index = static_cast<size_t>(pathIndex);
    return pathIndex >= 0 && index < paths.size() && paths[index]
               ? static_cast<int>(paths[index]->WayPointsList.size())
               : 0;
}

Client::ThiefWayPointsBehaviour* BattleField::GetThiefPath(int index) const
{
    return thiefPaths && index >= 0 && static_cast<size_t>(index) < thiefPaths->Paths.size()
               ? thiefPaths->Paths[static_cast<size_t>(index)].Get()
               : nullptr;
}

Client::StratagemWayPointsBehaviour* BattleField::GetStratagemPath() const
{
    return stratagemPath.Get();
}

BattleAnimatorManager* BattleField::GetAnimations() const
{
    return animations.Get();
}

} // namespace TavGamePlay
