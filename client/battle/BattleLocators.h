#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

// Marked places and lists of objects of a battle scene, for the scene's own logic.

class BattleFieldLocator : public Engine::Component
{
public:
    int Section = 0;
    Engine::Ref<Engine::Node> Location;
    float Radius = 2;
    Engine::Vector3 Position;
};

class BattleFieldLocations : public Engine::Component
{
public:
    std::vector<Engine::Ref<BattleFieldLocator>> Locations;
};

class EnemyLocator : public Engine::Component
{
public:
    int Section = 0;
    Engine::Ref<Engine::Node> Location;
    Engine::Vector3 Position;
};

class BossLocations : public Engine::Component
{
public:
    struct Place
    {
        int Index = 0;
        Engine::Ref<Engine::Node> Location;
    };

    std::vector<Place> Locations = std::vector<Place>(1);
    const std::vector<Engine::Ref<Engine::Node>>& Bosses() const { return bosses; }

private:
    void OnCreated() override;

    std::vector<Engine::Ref<Engine::Node>> bosses; // as the scene began
};

class BattleTriggerManager : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Node>> Triggers;
};

class SecretPatrolManagerBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Node>> PatrolList;
};

/// Pairs of a trigger and the place that the camera takes when it is entered.
class CameraTriggerManagerBehaviour : public Engine::Component
{
public:
    struct Properties
    {
        std::string TriggerName;
        Engine::Ref<Engine::Node> TriggerGo;
        std::string PositionName;
        Engine::Ref<Engine::Node> PositionGo;
    };

    /// Both take the manager's index into their names.
    void AddProperties(Engine::Node& trigger, Engine::Node& position);

    Engine::Ref<Engine::Node> CameraTriggerManager;
    std::vector<Properties> PropertiesList;
    Engine::Ref<Engine::Node> Camera;
    int Index = 0;
};

/// Sounds of a scene, and one of its things that makes one.
class SceneAudioBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Node>> SceneAudioList;
};

class SceneElementsAudio : public Engine::Component
{
public:
    int AudioId = 0;
    std::string AudioName;
};

} // namespace Client
