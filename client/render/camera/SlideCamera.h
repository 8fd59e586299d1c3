#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Camera;
}

namespace TavRender
{

/// A finger on the scene pushes the camera sideways, or turns it around the scene's middle.
class SlideCamera : public Engine::Component
{
public:
    enum class SlideType
    {
        Horizontal,
        Rotation
    };

    SlideType SlideMode = SlideType::Horizontal;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

    void OnDragBegin(int finger, Engine::Vector2 position, Engine::Vector2 start);
    void OnDragMove(int finger, Engine::Vector2 position, Engine::Vector2 delta);
    void OnDragEnd(int finger, Engine::Vector2 position);
    void Slide(Engine::Vector2 from, Engine::Vector2 to);

    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::Node> middle;
    Engine::Vector2 oldFinger;
    Engine::Vector2 newFinger;
    bool isDragging = false;
};

} // namespace TavRender
