#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Camera;
class Node;
} // namespace Engine

namespace Client
{

/// Keeps a widget over a point of the scene. While that point is out of sight the widget's children are off.
class UIFollowTarget : public Engine::Component
{
public:
    Engine::Ref<Engine::Node> target;
    Engine::Ref<Engine::Camera> gameCamera; // the two that show target and widget, unless they are set
    Engine::Ref<Engine::Camera> uiCamera;
    bool disableIfInvisible = true;
    float Offset = 0; // upwards, in units of the interface
    std::function<Engine::Vector3(Engine::Vector3)>
        findRoom; // near that place below its parent, if it isn't free

    /// Follows something else from now on, and is there at once.
    void Follow(Engine::Node& newTarget, float offset = 0);
    /// Off until the next look at where the target is.
    void RefreshState();

private:
    void OnStarted() override;
    void OnLateFrame() override;
    void Place();
    void Show(bool isSeen);

    bool isVisible = true;
};

} // namespace Client
