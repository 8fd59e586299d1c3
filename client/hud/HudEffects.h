#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
class Widget;
} // namespace Engine

namespace Client
{

/// Small templates from the pool that widgets of a battle put on themselves.
struct HudEffects
{
    using Taken = std::function<void(Engine::Node&)>;

    /// In the middle of the parent and in its own size.
    static void PutInto(Engine::Node& node, Engine::Node& parent);
    /// Something of the scene's interface, which goes with it; the place is one of the interface. Null for
    /// what cannot be loaded.
    static void Take(const std::string& path, std::function<void(Engine::Node*)> arrived,
                     Engine::Vector3 place = Engine::Vector3(0));
    /// Put into the parent. What arrives after the parent has gone is given back.
    static void TakeOnto(Engine::Node& parent, const std::string& path, Taken taken);
    /// An effect that plays whenever it is switched on.
    static void Restart(Engine::Node& effect);
    /// Goes back by itself.
    static void ShowOn(Engine::Node& parent, const std::string& path, float seconds);
    static void FadeIn(Engine::Widget& container, float seconds = 0.5f);
    /// At once, also while it fades in.
    static void Hide(Engine::Widget& container);
    /// A place of the fight as a place of the interface.
    static Engine::Vector3 ToInterface(Engine::Vector3 scenePoint);
};

} // namespace Client
