/*
 * Shows and hides the world map and wires its clicks as the map opens. Showing it walks the active
 * part of the node tree and hooks each place there. A click on a place reveals its first child and
 * hooks the buttons below it, and a click on such a button starts loading the demonstration scene.
 * Nodes that were inactive during a walk get their handler only from a later ShowWorldMap.
 */
#include "client/ui/maps/MapManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/EventListener.h"

namespace Client
{

using Engine::Node;

namespace
{

/// Once, however often the map is shown; whoever else listens stays.
template <auto Handler> void Listen(Node& node, MapManager& manager)
{
    auto& onClick = Engine::EventListener::Get(node).onClick;
    onClick.Remove<Handler>(manager);
    onClick.Add<Handler>(manager);
}

} // namespace

void MapManager::OnStarted()
{
    ShowWorldMap();
}

void MapManager::ShowWorldMap()
{
    if (WorldMap)
    {
        // The map must be active before the walk, since ListenTo turns back at an inactive node
        // and would hook nothing.
        WorldMap->SetActive(true);
        ListenTo(*WorldMap);
    }
}

void MapManager::CloseWorldMap()
{
    if (WorldMap)
    {
        WorldMap->SetActive(false);
    }
}

void MapManager::ListenTo(Node& place)
{
    if (!place.IsActive())
    {
        return;
    }
    // The close sprite gets no place handler, but its children are still walked.
    if (place.GetName() != "CloseMap Sprite")
    {
        Listen<&MapManager::OnPlaceClicked>(place, *this);
    }
    for (Node* child : place.GetChildren())
    {
        ListenTo(*child);
    }
}

void MapManager::OnPlaceClicked(Node& place)
{
    if (Node* const details = place.GetChild(0))
    {
        details->SetActive(true);
    }
    for (const Node* child : place.GetChildren())
    {
        for (const Engine::Button* button : child->GetAllInChildren<Engine::Button>(true))
        {
            Listen<&MapManager::OnButtonClicked>(button->GetNode(), *this);
        }
    }
}

void MapManager::OnButtonClicked(Node&)
{
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene("Demo_scene");
}

} // namespace Client

DESCRIBE(Client::MapManager, Engine::Component)
{
    Field("WorldMap", &Self::WorldMap);
    Method("ShowWorldMap", &Self::ShowWorldMap);
    Method("CloseWorldMap", &Self::CloseWorldMap);
}
