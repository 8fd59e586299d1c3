/*
 * Copies a component's values into the global RenderSettings when it is enabled and resets them
 * when it is disabled, unless another component has been enabled since.
 */
#include "engine/graphics/SceneSettings.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"

namespace Engine
{

namespace
{

Ref<SceneSettings> applied;

} // namespace

void SceneSettings::OnEnabled()
{
    applied = this;
    RenderSettings::skybox = skybox;
    RenderSettings::ambientLight = ambientLight;
    RenderSettings::hasFog = hasFog;
    RenderSettings::fogColor = fogColor;
    RenderSettings::fogStart = fogStart;
    RenderSettings::fogEnd = fogEnd;
}

void SceneSettings::OnDisabled()
{
    // If B is enabled before A is disabled, applied is B here, and A leaves B's values alone.
    if (applied == this) // not when the next scene's have taken over
    {
        RenderSettings::Reset();
    }
}

} // namespace Engine

DESCRIBE(Engine::SceneSettings, Engine::Component)
{
    Field("skybox", &Self::skybox);
    Field("ambientLight", &Self::ambientLight);
    Field("fog", &Self::hasFog);
    Field("fogColor", &Self::fogColor);
    Field("fogStartDistance", &Self::fogStart);
    Field("fogEndDistance", &Self::fogEnd);
}
