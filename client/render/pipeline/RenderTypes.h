#pragma once

namespace TavRender
{

enum class LightsConfig
{
    PrimaryDirSpec,
    PrimaryDirSpecSecondaryPointSpec,
    PrimaryDirSpecSecondaryDirSpec
};

/// Whether shaders take and give colours as light adds up (linear) or as the screen shows them (gamma).
enum class ShaderIOMode
{
    LinearInputLinearOutput,
    LinearInputLinearOutputWithDepth,
    LinearInputGammaOutput,
    GammaInputGammaOutput,
    ShadingDebug
};

/// From the dearest to the cheapest.
enum class LumoGraphicsQualityTiers
{
    TierBest,
    Tier0,
    Tier1,
    Tier2
};

enum class LumoShadingTiers
{
    TierBest,
    Tier0,
    Tier1,
    Tier2
};

enum class PlanarShadowMode
{
    Off,
    Auto, // what the quality tier says
    ForceBlob,
    ForceSilhouette
};

enum class PlanarShadowQuality
{
    None,
    Blob,
    Silhouette
};

/// The lights that hang on the camera, and whom they light. Only one rig is in use at a time.
enum class CameraSpaceLightingSetupFlags
{
    None,
    OSDLeft,
    OSDRight,
    UICamera
};

enum class ShaderProcessingChannel
{
    RGBA,
    RGB,
    RG,
    R,
    G,
    B,
    A
};

enum class Aux1LayerMaskEffect
{
    ExcludeDarken = 0,
    IncludeDarken = 1,
    None = 999
};

} // namespace TavRender
