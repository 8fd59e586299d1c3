#pragma once

#include "client/render/pipeline/RenderTypes.h"

namespace TavRender
{

/// The keywords that the picture switches for all shaders at once.
struct GlobalShaderKeywords
{
    static constexpr std::array LightsConfigs{"_GPrimaryDirSpec", "_GPrimaryDirSpecSecondaryPointSpec",
                                              "_GPrimaryDirSpecSecondaryDirSpec"};
    static constexpr std::array ShadingTiers{"_GShadingTierBest", "_GShadingTier0", "_GShadingTier1",
                                             "_GShadingTier2"};
    static constexpr std::array ShaderIOModes{
        "_GLinearInputLinearOutput", "_GLinearInputLinearOutputWithDepth", "_GLinearInputGammaOutput",
        "_GGammaInputGammaOutput", "_GShadingDebug"};
    static constexpr const char* ForcePlanarReflectionOff = "_GForcePlanarReflectionOff";
    static constexpr const char* ForceHDRBloomOutputOff = "_GForceHDRBloomOutputOFF";
    static constexpr const char* ForceSoftParticlesOff = "_GForceSoftParticlesOFF";
    static constexpr const char* ForceShadowMaskOff = "_GForceShadowMaskOff";
    static constexpr const char* ApplyOSDUIAmbientColor = "_GApplyOSDUIAmbientColor";
    static constexpr const char* ForceSimpleShading = "_GForceSimpleShading";
    static constexpr const char* UseCombinedLightmaps = "_GUseCombinedLightmaps";

    static void Switch(const char* keyword, bool on);
    /// That one of its group and no other; none for a value that the group has not got.
    static void SwitchLightsConfig(LightsConfig config);
    static void ApplyShadingTier(LumoShadingTiers tier);
    static void SwitchShaderIOMode(ShaderIOMode mode);
    static void SwitchAllOff();
};

} // namespace TavRender
