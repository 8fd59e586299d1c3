/*
 * Fills two of the scene's component types at runtime and describes all of them to the engine by
 * field and method name. The boss list is copied once, when its component is created, and is
 * afterwards read through Bosses(). Camera pairs are added one at a time by AddProperties, which
 * renames the nodes it is given. The other types hold plain data and have no code here.
 */
#include "client/battle/BattleLocators.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Client
{

// Keeps the order of Locations; a place's Index has no influence on it. Places added later don't
// reach Bosses().
void BossLocations::OnCreated()
{
    for (const Place& place : Locations)
    {
        bosses.push_back(place.Location);
    }
}

// Changes the nodes themselves: with Index 3, "Gate" becomes "Gate_3", and a second call for the
// same node makes it "Gate_3_3". Index isn't advanced here, so the caller must do that if pairs
// are to differ.
void CameraTriggerManagerBehaviour::AddProperties(Engine::Node& trigger, Engine::Node& position)
{
    for (Engine::Node* node : {&trigger, &position})
    {
        node->SetName(Engine::Concat(node->GetName(), "_", Index));
    }
    // Must follow the renaming, since the entry keeps copies of the names.
    PropertiesList.push_back({trigger.GetName(), trigger, position.GetName(), position});
}

} // namespace Client

DESCRIBE(Client::BattleFieldLocator, Engine::Component)
{
    Field("Section", &Self::Section);
    Field("Location", &Self::Location);
    Field("Radius", &Self::Radius);
    Field("Position", &Self::Position);
}

DESCRIBE(Client::BattleFieldLocations, Engine::Component)
{
    Field("Locations", &Self::Locations);
}

DESCRIBE(Client::EnemyLocator, Engine::Component)
{
    Field("Section", &Self::Section);
    Field("Location", &Self::Location);
    Field("Position", &Self::Position);
}

DESCRIBE(Client::BossLocations::Place)
{
    Field("Index", &Self::Index);
    Field("Location", &Self::Location);
}

DESCRIBE(Client::BossLocations, Engine::Component)
{
    Field("Locations", &Self::Locations);
    Method("Bosses", &Self::Bosses);
}

DESCRIBE(Client::BattleTriggerManager, Engine::Component)
{
    Field("Triggers", &Self::Triggers);
}

DESCRIBE(Client::SecretPatrolManagerBehaviour, Engine::Component)
{
    Field("PatrolList", &Self::PatrolList);
}

DESCRIBE(Client::CameraTriggerManagerBehaviour::Properties)
{
    Field("TriggerName", &Self::TriggerName);
    Field("TriggerGo", &Self::TriggerGo);
    Field("PositionName", &Self::PositionName);
    Field("PositionGo", &Self::PositionGo);
}

DESCRIBE(Client::CameraTriggerManagerBehaviour, Engine::Component)
{
    Field("CameraTriggerManager", &Self::CameraTriggerManager);
    Field("PropertiesList", &Self::PropertiesList);
    Field("Camera", &Self::Camera);
    Field("Index", &Self::Index);
    Method("AddProperties", &Self::AddProperties);
}

DESCRIBE(Client::SceneAudioBehaviour, Engine::Component)
{
    Field("SceneAudioList", &Self::SceneAudioList);
}

DESCRIBE(Client::SceneElementsAudio, Engine::Component)
{
    Field("AudioId", &Self::AudioId);
    Field("AudioName", &Self::AudioName);
}
