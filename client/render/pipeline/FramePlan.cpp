/*
 * Turns the settings, the features and the tier into the plan of one frame, without touching any
 * graphics state. The order matters: the size of the main picture depends on the blur, and that of
 * the depth map on the main picture.
 */
#include "client/render/pipeline/FramePlan.h"
#include "client/render/pipeline/PictureSettings.h"

namespace TavRender
{

FramePlan FramePlan::Make(const PictureSettings& settings, const GraphicsFeatures& features,
                          LumoGraphicsQualityTiers tier, Size main, int cullingMask, bool isSafe)
{
    using Format = Engine::RenderTexture::Format;
    FramePlan plan;
    plan.isSafe = isSafe;
    plan.isSceneShown = settings.shouldRenderSceneContent;
    plan.cullingMask = plan.isSceneShown ? cullingMask : 0;
    if (isSafe)
    {
        // A safe frame keeps the defaults for the rest: no main target, sizes of 0 and shaders
        // that work in gamma.
        return plan;
    }
    const bool isShown = plan.isSceneShown;
    plan.hasMainTarget = isShown;
    plan.isBlurred = isShown && settings.shouldBlurSceneRenderContent;
    plan.hasSoftObjects = features.softTransparentObject.Validate();
    plan.hasBloom = isShown && !plan.isBlurred && features.hdrBloom.Validate();
    plan.hasReflection = isShown && features.planarReflection.Validate();
    plan.hasDepthMap = isShown && features.depthMap.Validate();
    plan.hasOsd = isShown && settings.shouldRenderOSDLayer;
    plan.mode = plan.hasSoftObjects ? ShaderIOMode::LinearInputLinearOutputWithDepth
                                    : ShaderIOMode::LinearInputLinearOutput;

    // A blurred scene is drawn at a quarter of its width and height: 1920 by 1080 becomes 480 by
    // 270.
    const int shift = plan.isBlurred ? 2 : 0;
    plan.main = {main.width >> shift, main.height >> shift};
    // Eight bits would cut light off at white and leave steps in the dark: floats of the same size do not.
    plan.mainFormat = features.hdrRendering.Validate() && plan.hasSoftObjects && !plan.isBlurred
                          ? Format::ARGBHalf
                      : features.hdrRendering.isSupportedByHardware ? Format::RGB111110Float
                                                                    : Format::ARGB32;
    // Taken from the size already reduced above, so that blurred frame gets a depth map of 240 by
    // 135 from Tier1 on.
    const int depthShift = tier >= LumoGraphicsQualityTiers::Tier1 ? 1 : 0;
    plan.depthMap = {plan.main.width >> depthShift, plan.main.height >> depthShift};
    return plan;
}

} // namespace TavRender
