#pragma once

#include "client/render/pipeline/RenderTypes.h"
#include "engine/graphics/RenderTexture.h"

namespace TavRender
{

struct PictureSettings;

/// A feature is used in a frame when all three agree.
struct Gfx_FeatureCondition
{
    bool isSupportedByHardware = false;
    bool isEnabledInConfig = false;
    bool shouldBeEnabledByNow = false; // the scene or the game wants it

    bool Validate() const { return isSupportedByHardware && isEnabledInConfig && shouldBeEnabledByNow; }
};

struct GraphicsFeatures
{
    Gfx_FeatureCondition planarReflection;
    Gfx_FeatureCondition hdrRendering;
    Gfx_FeatureCondition softTransparentObject;
    Gfx_FeatureCondition hdrBloom;
    Gfx_FeatureCondition depthMap;
    bool hasSilhouetteShadows = false;
    Engine::RenderTexture::Format shadowFormat = Engine::RenderTexture::Format::ARGB32;
};

/// What one frame draws. Everything is decided here, once; passes obey.
struct FramePlan
{
    struct Size
    {
        int width = 0;
        int height = 0;
        friend bool operator==(const Size&, const Size&) = default;
    };

    bool isSafe = false;       // straight to the screen
    bool isSceneShown = false; // else the interface lies over black
    bool hasMainTarget = false;
    bool isBlurred = false;
    bool hasBloom = false;
    bool hasShadows = true;
    bool hasSoftObjects = false;
    bool hasReflection = false;
    bool hasDepthMap = false;
    bool hasOsd = false;
    Size main;
    Engine::RenderTexture::Format mainFormat = Engine::RenderTexture::Format::ARGB32;
    Size depthMap;
    ShaderIOMode mode = ShaderIOMode::GammaInputGammaOutput; // of the scene's shaders
    int cullingMask = 0;
    bool isInterfaceShown = true;
    Size grab; // when there is one, the picture goes into a target of that size, and not to the screen

    /// `main` and `cullingMask` are the tier's.
    static FramePlan Make(const PictureSettings& settings, const GraphicsFeatures& features,
                          LumoGraphicsQualityTiers tier, Size main, int cullingMask, bool isSafe);
};

} // namespace TavRender
