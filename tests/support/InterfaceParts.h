#pragma once

#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/TouchBox.h"
#include "tests/support/Content.h"

namespace Testing
{

/// An interface of 480 x 270 units with a pixel for each on a display of that size, and parts to put into it.
/// Make it when the world is there.
struct InterfaceParts
{
    InterfaceParts();

    Engine::Node& AddNode(const char* name, Engine::Vector2 place, Engine::Node* parent = nullptr);
    Engine::Sprite& AddSprite(const char* name, Engine::Vector2 place, int width, int height,
                              Engine::Node* parent = nullptr);
    /// One that can be touched.
    Engine::Sprite& AddTouchable(const char* name, Engine::Vector2 place, int width, int height,
                                 Engine::Node* parent = nullptr);
    /// The pixel of a place in the interface.
    static Engine::Vector2 ToScreen(Engine::Vector2 place) { return place + Engine::Vector2(240, 135); }

    Content content;
    Engine::Node& root;
    Engine::Held<Engine::Atlas> atlas;
};

} // namespace Testing
