#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavRender
{

/// Parts of a scene that only some quality tiers get: what a battle switches on as it starts and as the team
/// lands.
class SceneRenderingControllerConsole : public Engine::Component
{
public:
    enum class SceneRenderingControllerTiers
    {
        Tier0 = 1,
        Tier1,
        Tier2
    };
    using Group = std::vector<Engine::Link<Engine::Node>>;

    static inline int GraphicsQualityTiers = 0; // chosen by scripts

    Group sceneRenderingControllerObjectGroupT0;
    Group sceneRenderingControllerObjectGroupT1;
    Group sceneRenderingControllerObjectGroupT2;

    /// One object of that tier's group; nothing is switched off.
    void EnableSceneRenderingController(SceneRenderingControllerTiers tier, int index);
};

} // namespace TavRender
