#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

/// What the secret area consists of. Scripts lead the mission; these hold what they ask for.
namespace Client
{

enum class SecretMissionMapPointType
{
    kBigPoint = 1,
    kWayPoint,
    kMonster,
    kItem,
    kBron,
    kBoss
};

class SecretMissionMapPointBehaviour : public Engine::Component
{
public:
    SecretMissionMapPointType Type{};
    std::vector<Engine::Link<SecretMissionMapPointBehaviour>> Neighbours;
    int Id = 0;

    /// "MonsterPoint"; empty for no type.
    std::string GetTypeString() const;
};

using SecretMapPoints = std::vector<Engine::Link<SecretMissionMapPointBehaviour>>;

class SecretMapPointManager : public Engine::Component
{
public:
    std::map<int, Engine::Link<Engine::Node>> LineDic;
    Engine::Link<Engine::Node> Hero; // the marker
    SecretMapPoints PointList;

    void RemoveAtIndex(int index);
    /// Ids count the points from 1.
    void RefreshId();
};

class SecretBigPointManager : public Engine::Component
{
public:
    SecretMapPoints BigPointList;
};

class SecretWayPointManager : public Engine::Component
{
public:
    int wayId = 0;
    SecretMapPoints WayPointList;
};

class SecretWayManager : public Engine::Component
{
public:
    std::vector<Engine::Link<Engine::Node>> WayList;
};

class SecretMissionMapManager : public Engine::Component
{
public:
    std::vector<Engine::Link<Engine::Node>> MapList;
};

} // namespace Client
