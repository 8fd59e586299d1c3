#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

// Where those who walk in a battle go, as the scene's author has laid it out. The battle reads it once, when
// it is set up.

enum class BattleFormations
{
    None,
    Formation_Echelon,
    Formation_Crab,
    Formation_Vertical,
    Formation_Horizontal,
    Formation_221
};

/// One stop of a path, at the place and with the facing of an object.
struct WayPoint
{
    Engine::Ref<Engine::Node> WPGo;
    BattleFormations FormationType = BattleFormations::Formation_Echelon;
    bool NeedFormation = false; // the heroes take their places around it
    bool FlashedToHere = false;
};

/// A path that the team patrols, in walking order.
class WayPointsBehaviour : public Engine::Component
{
public:
    std::vector<WayPoint> WayPointsList;
    int Index = 0;
    std::string PathName;
};

/// All patrol paths of a battle scene.
class BattlePathsBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Ref<WayPointsBehaviour>> Paths;
    WayPoint Hostage;
    int Index = 0;
};

/// The way of the actor that the team escorts, from where it appears.
class StratagemWayPointsBehaviour : public Engine::Component
{
public:
    std::vector<WayPoint> WayPointsList;
};

/// The way of a thief, from where it appears.
class ThiefWayPointsBehaviour : public Engine::Component
{
public:
    std::vector<WayPoint> WayPointsList;
};

class ThiefPathsBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Ref<ThiefWayPointsBehaviour>> Paths;
};

/// Plain points.
class WayPoints : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Node>> WayPointSet;
};

class BattlePaths : public Engine::Component
{
public:
    std::vector<Engine::Ref<WayPoints>> Paths;
};

} // namespace Client
