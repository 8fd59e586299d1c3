/*
 * Gives C++ names to shader properties, so that passes share one id for each instead of repeating
 * its text. Each id is built from its name when the program starts, and `inline` makes it one
 * object for all files that include this header. A name has to match the shader's spelling
 * exactly, underscores included.
 */
#pragma once

#include "engine/graphics/ShaderValues.h"

namespace TavRender
{

/// The numbers of the shader properties that the picture's passes write.
struct LumoPropertyHashID
{
    using Id = Engine::PropertyId;

    // Of materials.
    static inline const Id MainTex{"_MainTex"};
    static inline const Id AuxTex{"_AuxTex"};
    // In bloom's way up, the level of the target's own size, while MainTex holds the smaller one.
    static inline const Id BaseTex{"_BaseTex"};
    // Bloom's history of the frame before.
    static inline const Id PrevTex{"_PrevTex"};
    static inline const Id LensDirtTex{"_LensDirtTex"};
    static inline const Id TintColor{"_TintColor"};
    static inline const Id BlurSize{"_BlurSize"};
    // Threshold, intensity and lens dirt intensity, in that order; the fourth component is 0.
    static inline const Id BloomControl{"_BloomControl"};
    static inline const Id FeedbackMin{"_FeedbackMin"};
    static inline const Id FeedbackMax{"_FeedbackMax"};
    static inline const Id FinalLerpColor{"_FinalLerpColor"};
    static inline const Id World2Receiver{"_World2Receiver"};
    static inline const Id StandPos{"_StandPos"};
    static inline const Id PlanarShadowIntensity{"_PlanarShadowIntensity"};
    static inline const Id SrcBlendRGB{"____SrcBlendRGB"};
    static inline const Id DstBlendRGB{"____DstBlendRGB"};
    static inline const Id SrcBlendAlpha{"____SrcBlendAlpha"};
    static inline const Id DstBlendAlpha{"____DstBlendAlpha"};

    // Of all shaders.
    static inline const Id GFinalExposure{"_GFinalExposure"};
    static inline const Id GToneMappingParams{"_GToneMappingParams"};
    static inline const Id GRenderTargetParams{"_GRenderTargetParams"};
    static inline const Id GPrimaryLightDirection{"_GPrimaryLightDirection"};
    static inline const Id GPrimaryLightColorForDynamicObj{"_GPrimaryLightColorForDynamicObj"};
    static inline const Id GPrimaryLightColorForStaticObj{"_GPrimaryLightColorForStaticObj"};
    // May hold a direction instead: LightRigs writes one here, with a fourth component of 0.
    static inline const Id GSecondaryLightPos{"_GSecondaryLightPos"};
    static inline const Id GSecondaryLightColorForDynamicObj{"_GSecondaryLightColorForDynamicObj"};
    static inline const Id GSecondaryLightColorForStaticObj{"_GSecondaryLightColorForStaticObj"};
    // LightRigs writes its strengths here whole, and also multiplies the first two into the light
    // colours.
    static inline const Id GMainGIParams{"_GMainGIParams"};
    static inline const Id GExtraGIParams{"_GExtraGIParams"};
    static inline const Id GFogColor{"_GFogColor"};
    static inline const Id GOSDUIAmbientColor{"_GOSDUIAmbientColor"};
    // Set by Bloom once its final pass is drawn.
    static inline const Id GBloomRT{"_GBloomRT"};
    static inline const Id GReflectionMap{"_GReflectionMap"};
    static inline const Id GDynamicShadowMark{"_GDynamicShadowMark"};
    static inline const Id GDepthMap{"_GDepthMap"};
};

} // namespace TavRender
