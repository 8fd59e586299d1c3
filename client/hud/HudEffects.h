#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace Client
{

/// Small templates from the pool that widgets of a battle put on themselves.
struct HudEffects
{
    using Taken = std::function<void(Engine::Node&)>;

    /// In the middle of the parent and in its own size. What arrives after the parent has gone is given back.
    static void TakeOnto(Engine::Node& parent, const std::string& path, Taken taken);
    /// Goes back by itself.
    static void ShowOn(Engine::Node& parent, const std::string& path, float seconds);
    /// A place of the fight as a place of the interface.
    static Engine::Vector3 ToInterface(Engine::Vector3 scenePoint);
};

} // namespace Client
