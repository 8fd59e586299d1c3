#pragma once

#include "client/render/pipeline/RenderTypes.h"
#include "engine/core/Json.h"

namespace TavRender
{

/// What one quality tier allows.
struct GraphicsPipelineConfigBlock
{
    int mainRTWidth = 0;
    int mainRTHeight = 0;
    int mainCameraCullingMaskOverride = 0; // 0: the tier's own
    int hdrBloomIteration = 0;             // 0: no bloom
    PlanarShadowQuality planarShadowQuality = PlanarShadowQuality::None;
    LumoShadingTiers shadingTier = LumoShadingTiers::Tier2;
    bool enableHDRRendering = false;
    bool enablePlanarReflection = false;
    bool enableSoftTransparentObject = false;
    friend bool operator==(const GraphicsPipelineConfigBlock&, const GraphicsPipelineConfigBlock&) = default;
};

/// The four tiers, fitted to the device: by the tables of known graphics chips and sizes of screens, or as
/// the server says. The report on how that went goes to the server.
class QualityTiers
{
public:
    static constexpr int MaxBloomIterations = 7;

    /// For a screen of that size.
    void LoadDefaultGraphicsPipelineConfigBlocks(int width, int height);
    /// The same tiers for another size. False when it is the one that they have.
    bool FollowScreen(int width, int height, float ratio);
    /// Heights follow from widths: `ratio` is height to width of what the game draws into.
    void FitHeights(float ratio);

    /// True when the device was chosen for by the tables: the safe mode can end then.
    bool ApplyDeviceSpecificGraphicsConfig(const std::optional<std::vector<int>>& overrideSettings,
                                           float ratio);

    const GraphicsPipelineConfigBlock& GetBlock(LumoGraphicsQualityTiers tier) const;
    int GetCullingMask(LumoGraphicsQualityTiers tier) const;

    std::array<GraphicsPipelineConfigBlock, 4> blocks;
    /// What a tier's width follows from, whatever the screen's is.
    struct Width
    {
        float share = 1; // of the screen's
        int least = 0;   // where the screen has it
    };
    std::array<Width, 4> widths;
    LumoGraphicsQualityTiers recommended = LumoGraphicsQualityTiers::Tier2;
    Engine::Json gfxFeatureInfo = Engine::Json::Object();

private:
    void Apply(size_t tier, size_t setting, int value);
    void FitWidths(int screenWidth);
    float GPUPerformancePoint();
    void ApplySets(int ratingId);
    void ApplyOverrides();

    int fullScreenWidth = 0;
    int fullScreenHeight = 0;
};

} // namespace TavRender
