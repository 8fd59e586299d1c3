#pragma once

#include "engine/graphics/RenderSettings.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// What a scene says of its whole picture: its values become the RenderSettings while it is on.
class SceneSettings : public Component
{
public:
    Held<Material> skybox;
    Color ambientLight{0.32f, 0.35f, 0.42f, 1};
    bool hasFog = false;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogStart = 0;
    float fogEnd = 300;

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

} // namespace Engine
