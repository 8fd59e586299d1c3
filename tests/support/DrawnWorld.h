#pragma once

#include "engine/graphics/Camera.h"
#include "tests/support/Content.h"
#include "tests/support/KeptPictures.h"
#include "tests/support/SteppedWorld.h"

namespace Testing
{

/// A stepped world with a display, whose frames can be compared with pictures kept beside the tests.
class DrawnWorld : public SteppedWorld, public KeptPictures
{
protected:
    explicit DrawnWorld(int width = 320, int height = 180);
    ~DrawnWorld() override;

    /// A node with that component, at that place; build further ones on its node.
    template <class T> T& Add(const std::string& name, Engine::Vector3 position = Engine::Vector3(0))
    {
        Engine::Node& node = Engine::Node::Create(name);
        node.SetPosition(position);
        return node.Add<T>();
    }

    /// A sun for all shaders, as a scene's own settings would give it.
    static void Shine(Engine::Vector3 degrees, float strength = 1);

    static Engine::Color PixelAt(int x, int y);

private:
    Content content;
};

} // namespace Testing
