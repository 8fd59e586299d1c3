#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

/// The map of the world: a click on a country shows what lies there, and a button there leads to the
/// demonstration scene.
class MapManager : public Engine::Component
{
public:
    Engine::Link<Engine::Node> WorldMap;

    void ShowWorldMap();
    void CloseWorldMap();

private:
    void OnStarted() override;

    void ListenTo(Engine::Node& place);
    void OnPlaceClicked(Engine::Node& place);
    void OnButtonClicked(Engine::Node& button);
};

} // namespace Client
