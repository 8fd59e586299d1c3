/*
 * Holds the points and ways of the secret area's map and describes them to scripts under fixed
 * names. The logic is small: a point's type becomes a text, and a list of points keeps each Id
 * equal to its position plus one. RemoveAtIndex renumbers by itself; after other changes of
 * PointList the Ids stay as they were until RefreshId is called.
 */
#include "client/ui/maps/SecretMapPoints.h"
#include "client/script/Collections.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Client
{

std::string SecretMissionMapPointBehaviour::GetTypeString() const
{
    switch (Type)
    {
    case SecretMissionMapPointType::kBigPoint:
        return "BigPoint";
    case SecretMissionMapPointType::kWayPoint:
        return "WayPoint";
    case SecretMissionMapPointType::kMonster:
        return "MonsterPoint";
    case SecretMissionMapPointType::kItem:
        return "ItemPoint";
    case SecretMissionMapPointType::kBron:
        return "BronPoint";
    case SecretMissionMapPointType::kBoss:
        return "BossPoint";
    }
    // Reached by a value that is no enumerator, such as the 0 a new point starts with, since the
    // enumeration begins at 1.
    return "";
}

void SecretMapPointManager::RemoveAtIndex(int index)
{
    // With three points, 0 to 2 pass; -1 and 3 are logged and leave the list and its Ids alone.
    if (index < 0 || static_cast<size_t>(index) >= PointList.size())
    {
        Engine::Log::Error(Engine::Concat("there is no point ", index, " to remove from the map"));
        return;
    }
    PointList.erase(PointList.begin() + index);
    // The points behind the gap moved down: after index 1 of the Ids 1, 2, 3 is removed, the last
    // one goes from 3 to 2.
    RefreshId();
}

void SecretMapPointManager::RefreshId()
{
    for (size_t i = 0; i < PointList.size(); ++i)
    {
        // An empty link gets no Id but keeps its place in the count, so the points around an empty
        // second entry are 1 and 3.
        if (PointList[i])
        {
            PointList[i]->Id = static_cast<int>(i) + 1;
        }
    }
}

} // namespace Client

namespace Collections
{

using SecretMapPointList = List<Engine::Link<Client::SecretMissionMapPointBehaviour>>;

} // namespace Collections

DESCRIBE(Collections::SecretMapPointList, Engine::LiveList)
{
    Constructor<>();
}

DESCRIBE_ENUM(Client::SecretMissionMapPointType, kBigPoint, kWayPoint, kMonster, kItem, kBron, kBoss)

DESCRIBE(Client::SecretMissionMapPointBehaviour, Engine::Component)
{
    Field("Type", &Self::Type);
    Field("Neighbours", &Self::Neighbours);
    Field("Id", &Self::Id);
    Method(
        "SetType", +[](Self& self, Client::SecretMissionMapPointType type) { self.Type = type; });
    Method("GetTypeString", &Self::GetTypeString);
}

DESCRIBE(Client::SecretMapPointManager, Engine::Component)
{
    Field("LineDic", &Self::LineDic);
    Field("Hero", &Self::Hero);
    Field("PointList", &Self::PointList);
    Method("RemoveAtIndex", &Self::RemoveAtIndex);
    Method("RefreshId", &Self::RefreshId);
}

DESCRIBE(Client::SecretBigPointManager, Engine::Component)
{
    Field("BigPointList", &Self::BigPointList);
}

DESCRIBE(Client::SecretWayPointManager, Engine::Component)
{
    Field("wayId", &Self::wayId);
    Field("WayPointList", &Self::WayPointList);
}

DESCRIBE(Client::SecretWayManager, Engine::Component)
{
    Field("WayList", &Self::WayList);
}

DESCRIBE(Client::SecretMissionMapManager, Engine::Component)
{
    Field("MapList", &Self::MapList);
}
