/*
 * Registers the way point types with the engine's description macros, so that their members can be
 * reached by name. Each name is spelled exactly like its member. WayPoint is described ahead of
 * the components that hold such stops in their lists; the remaining components hold references to
 * nodes or to other path components.
 */
#include "client/battle/WayPoints.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

// A formation added to the enum has to be listed here as well, or it has no described name.
DESCRIBE_ENUM(Client::BattleFormations, None, Formation_Echelon, Formation_Crab, Formation_Vertical,
              Formation_Horizontal, Formation_221)

DESCRIBE(Client::WayPoint)
{
    Field("WPGo", &Self::WPGo);
    Field("FormationType", &Self::FormationType);
    Field("NeedFormation", &Self::NeedFormation);
    Field("FlashedToHere", &Self::FlashedToHere);
}

DESCRIBE(Client::WayPointsBehaviour, Engine::Component)
{
    Field("WayPointsList", &Self::WayPointsList);
    Field("Index", &Self::Index);
    Field("PathName", &Self::PathName);
}

DESCRIBE(Client::BattlePathsBehaviour, Engine::Component)
{
    Field("Paths", &Self::Paths);
    Field("Hostage", &Self::Hostage);
    Field("Index", &Self::Index);
}

DESCRIBE(Client::StratagemWayPointsBehaviour, Engine::Component)
{
    Field("WayPointsList", &Self::WayPointsList);
}

DESCRIBE(Client::ThiefWayPointsBehaviour, Engine::Component)
{
    Field("WayPointsList", &Self::WayPointsList);
}

DESCRIBE(Client::ThiefPathsBehaviour, Engine::Component)
{
    Field("Paths", &Self::Paths);
}

DESCRIBE(Client::WayPoints, Engine::Component)
{
    Field("WayPointSet", &Self::WayPointSet);
}

DESCRIBE(Client::BattlePaths, Engine::Component)
{
    Field("Paths", &Self::Paths);
}
