#pragma once

#include "client/render/pipeline/RenderTypes.h"
#include "engine/core/Asset.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Material;
class Node;
class Texture2D;
} // namespace Engine

namespace TavRender
{

/// What was asked of the picture, by the scene, by panels, by skills. Each frame starts from it.
struct PictureSettings
{
    LightsConfig lightsConfig = LightsConfig::PrimaryDirSpec;
    Engine::Color mainCameraBackgroundColor{0, 0, 0, 1}; // as the screen shows it
    Engine::Held<Engine::Material> skyboxMaterial;

    bool shouldRenderSceneContent = true;
    bool shouldBlurSceneRenderContent = false;
    bool shouldRenderOSDLayer = false;

    float lightingExposure = 1;
    float finalExposure = 1;
    Engine::Color finalLerpColor{0, 0, 0, 0};
    float tmHDRMax = 4; // this light is white,
    float tmMidIn = 0.18f;
    float tmMidOut = 0.18f; // and that one looks so bright

    bool wantsDepthMap = false;

    bool wantsBloom = false;
    bool shouldRenderBloomExtraPass = false; // units with a glow of their own add it
    float bloomThreshold = 4;
    float bloomIntensity = 0.5f;
    Engine::Held<Engine::Texture2D> lensDirtTexture;
    float lensDirtIntensity = 0;

    bool reflectSkybox = false;
    bool reflectDynamic = false;
    bool reflectStatic = false;
    bool reflectParticleFX = false;
    float reflectionBlur = 4;
    float reflectionPlainHeight = 0;
    float reflectionPlainClipOffset = 0;
    Engine::Ref<Engine::Node> reflectionPlainHeightLocator; // in place of the height
    bool WantsReflection() const
    {
        return reflectSkybox || reflectDynamic || reflectStatic || reflectParticleFX;
    }
};

} // namespace TavRender
