/*
 * Switches shader keywords for all shaders, mostly in groups of which at most one is on. An enum's
 * value serves as the index into its group, so each list of names must keep the order of its enum.
 */
#include "client/render/pipeline/GlobalShaderKeywords.h"
#include "engine/graphics/Graphics.h"

namespace TavRender
{

namespace
{

// Visits the whole group, so the former choice goes off without being remembered. An index outside
// the group, such as -1, leaves all of it off.
void SwitchOne(std::span<const char* const> group, int chosen)
{
    for (size_t i = 0; i < group.size(); ++i)
    {
        GlobalShaderKeywords::Switch(group[i], static_cast<int>(i) == chosen);
    }
}

} // namespace

void GlobalShaderKeywords::Switch(const char* keyword, bool on)
{
    Engine::Graphics::Globals().SwitchKeyword(keyword, on);
}

void GlobalShaderKeywords::SwitchLightsConfig(LightsConfig config)
{
    SwitchOne(LightsConfigs, static_cast<int>(config));
}

void GlobalShaderKeywords::ApplyShadingTier(LumoShadingTiers tier)
{
    SwitchOne(ShadingTiers, static_cast<int>(tier));
}

void GlobalShaderKeywords::SwitchShaderIOMode(ShaderIOMode mode)
{
    SwitchOne(ShaderIOModes, static_cast<int>(mode));
}

void GlobalShaderKeywords::SwitchAllOff()
{
    // Spans, because the groups differ in length and so in type.
    for (const std::span<const char* const> group :
         std::initializer_list<std::span<const char* const>>{LightsConfigs, ShadingTiers, ShaderIOModes})
    {
        SwitchOne(group, -1);
    }
    for (const char* keyword : {ForcePlanarReflectionOff, ForceHDRBloomOutputOff, ForceSoftParticlesOff,
                                ForceShadowMaskOff, ApplyOSDUIAmbientColor})
    {
        Switch(keyword, false);
    }
}

} // namespace TavRender
