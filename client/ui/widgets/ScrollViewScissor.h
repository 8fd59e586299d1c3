#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// On a scroll view with particles: has the render master cut them off at the view's edges. One view at a
/// time.
class ScrollViewScissor : public Engine::Component
{
public:
    /// Pixels, y from the top.
    struct Place
    {
        float x = 0;
        float y = 0;
        float w = 0;
        float h = 0;
    };
    /// Of a view of that size around a place in the world, on a screen of that size; `scale` is the
    /// interface's.
    static Place FindPlace(Engine::Vector2 view, Engine::Vector2 middle, Engine::Vector2 screen,
                           float activeHeight, float scale);

    void Scissor();
    void Scissor(float posX, float posY);

private:
    void OnDisabled() override;
    void SwitchMaterials();

    static inline Engine::Ref<ScrollViewScissor> CurrentObj; // whose place it is
};

} // namespace Client
