/*
 * Keeps the limit on texture sizes within its range, puts a scene's settings back to their
 * defaults and describes them all under outside names.
 */
#include "engine/graphics/RenderSettings.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"

namespace Engine
{

namespace
{

int textureLimit = 0;

} // namespace

int RenderSettings::GetTextureLimit()
{
    return textureLimit;
}

void RenderSettings::SetTextureLimit(int level)
{
    // Out of range values are moved to the nearest end: -1 becomes 0, 12 becomes 8.
    textureLimit = std::clamp(level, 0, 8);
}

// Repeats the initial values in the header, so change both together. Shadows and the texture limit
// stay as they are.
void RenderSettings::Reset()
{
    skybox = nullptr;
    ambientLight = {0.32f, 0.35f, 0.42f, 1};
    hasFog = false;
    fogColor = {0.5f, 0.5f, 0.5f, 1};
    fogStart = 0;
    fogEnd = 300;
}

} // namespace Engine

// The outside names differ from the ones here: "HardOnly" is Hard.
DESCRIBE_ENUM_AS(Engine::RenderSettings::Shadows, {"Disable", Self::Off}, {"HardOnly", Self::Hard},
                 {"All", Self::All})

DESCRIBE(Engine::RenderSettings)
{
    Static("skybox", &Self::skybox);
    Static("ambientLight", &Self::ambientLight);
    Static("fog", &Self::hasFog);
    Static("fogColor", &Self::fogColor);
    Static("fogStartDistance", &Self::fogStart);
    Static("fogEndDistance", &Self::fogEnd);
    Static("shadows", &Self::shadows);
    StaticProperty("textureLimit", &Self::GetTextureLimit, &Self::SetTextureLimit);
}
