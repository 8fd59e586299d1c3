#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/Images.h"
#include "tests/support/Content.h"
#include "tests/support/SteppedWorld.h"

namespace Testing
{

/// A stepped world with a display, whose frames can be compared with pictures kept beside the tests.
class DrawnWorld : public SteppedWorld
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

    /// The last frame against FOLDER/pictures/NAME.png of the calling test's folder. What differs is written
    /// to the build folder, with the frame itself; to accept it, copy the frame over the picture.
    void ExpectPicture(const std::string& folder, const std::string& name);
    static Engine::Color PixelAt(int x, int y);
    /// How many of a hundred pixels are clearly off. Drivers may differ along edges.
    static constexpr double Tolerance = 0.5;
    static double Difference(const Engine::Images::Pixels& a, const Engine::Images::Pixels& b);

private:
    Content content;
};

} // namespace Testing
