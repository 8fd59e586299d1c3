/*
 * Checks how a described device, a screen size and a few JSON tables turn into one block of
 * picture settings per tier, and how those settings become a plan for a frame. The fixture puts
 * its device and window size in place, loads the default blocks for that size, and lets Choose
 * apply ratings, config sets, overrides or a list sent by the server. What was decided is read
 * back from the blocks and from the gfxFeatureInfo report. Device and display are global state, so
 * they must be set before the defaults are loaded and put back afterwards. FramePlan and ToneCurve
 * are checked on plain values, without the fixture.
 */
#include "client/render/pipeline/QualityTiers.h"
#include "client/render/pipeline/FramePlan.h"
#include "client/render/pipeline/PictureSettings.h"
#include "client/render/pipeline/ToneCurve.h"
#include "engine/graphics/DeviceInfo.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "tests/support/Tables.h"

#include <gmock/gmock.h>

namespace QualityTiersTest
{

using namespace TavRender;
using Engine::DeviceInfo;
using Engine::Json;

/// A device of our own, and tables that know some.
class Tiers : public testing::Test
{
protected:
    Tiers()
    {
        device.gpuName = "Adreno (TM) 640";
        device.api = DeviceInfo::Api::OpenGlEs3;
        device.deviceModel = "Phone 7";
        device.operatingSystem = "Linux 6";
        Use(1920, 1080);
    }
    ~Tiers() override
    {
        // Both are global, so without this the next test in the process would start with this
        // device and this window size.
        DeviceInfo::Replace(std::nullopt);
        Engine::Display::SetSize(1280, 720);
    }
    // Starts again from the defaults for one screen. The device and the display come first, and
    // the fresh QualityTiers drops what an earlier Choose left in the blocks and the report.
    void Use(int width, int height)
    {
        DeviceInfo::Replace(device);
        Engine::Display::SetSize(width, height);
        tiers = {};
        tiers.LoadDefaultGraphicsPipelineConfigBlocks(width, height);
    }
    // Passes height over width as the shape of the picture, 0.5625 for 1920 by 1080. Without
    // settings the tables decide; with them the server's list is tried.
    bool Choose(const std::optional<std::vector<int>>& settings = std::nullopt)
    {
        const auto size = Engine::Vector2(Engine::Display::GetWidth(), Engine::Display::GetHeight());
        return tiers.ApplyDeviceSpecificGraphicsConfig(settings, size.y / size.x);
    }
    // The fallback of -1 keeps an entry that is no number from looking like a real score or id.
    int Report(const char* key) const { return static_cast<int>(tiers.gfxFeatureInfo[key].AsNumber(-1)); }

    // A test that changes this has to call Use afterwards, which hands it to DeviceInfo.
    DeviceInfo device;
    QualityTiers tiers;
};

// The chosen width of 1000 has to be remembered apart from the width in use: a window of 800 cuts
// it to 800 by 450, and a return to 1920 brings back 1000, not 800. FollowScreen answers false
// while the size is the one already loaded.
TEST_F(Tiers, AnotherSizeOfTheWindowKeepsWhatWasChosen)
{
    EXPECT_FALSE(tiers.FollowScreen(1920, 1080, 0.5625f));
    Choose(std::vector{1, 1000, 0, 3, 1, 1, 1, 1, 1});
    EXPECT_TRUE(tiers.FollowScreen(800, 450, 0.5625f));
    EXPECT_EQ(tiers.blocks[0].mainRTWidth, 800);
    EXPECT_EQ(tiers.blocks[0].mainRTHeight, 450);
    tiers.FollowScreen(1920, 1080, 0.5625f);
    EXPECT_EQ(tiers.blocks[0].mainRTWidth, 1000);
    EXPECT_EQ(tiers.blocks[0].hdrBloomIteration, 3);

    // Loading the defaults drops the choice of 1000, so the widths below are plain shares of the
    // screen: 2400 is 0.8 of 3000 and 1500 is half of it.
    tiers.LoadDefaultGraphicsPipelineConfigBlocks(1280, 720);
    // 1001 / 3000 has no exact float, so a height worked out again as width times ratio could be
    // cut down to 1000.
    tiers.FollowScreen(3000, 1001, 1001 / 3000.0f);
    EXPECT_EQ(tiers.blocks[0].mainRTHeight, 1001); // nothing is lost where nothing is shrunk
    EXPECT_EQ(tiers.blocks[2].mainRTWidth, 2400);
    EXPECT_EQ(tiers.blocks[3].mainRTWidth, 1500);
}

// Order matters here, since the first row that fits wins. For an Adreno (TM) 640, row 2 falls out
// by its apiType, row 3 because Max is not in the name, and row 4 gives 50000 before the catch-all
// row 5 is reached.
constexpr const char* Gpus = R"rows([
    {"id": 1, "gpuName": "Mali", "modelKeyword1": "*", "modelKeyword2": "*", "apiType": 11, "score1": 9},
    {"id": 2, "gpuName": "Adreno", "modelKeyword1": "*", "modelKeyword2": "*", "apiType": 21, "score1": 8},
    {"id": 3, "gpuName": "Adreno", "modelKeyword1": "640", "op": 1, "modelKeyword2": "Max", "apiType": 11, "score1": 7},
    {"id": 4, "gpuName": "Adreno", "modelKeyword1": "Adreno (TM) 64", "matchMode1": 1, "modelKeyword2": "(TM)",
     "apiType": 11, "score1": 50000},
    {"id": 5, "gpuName": "Adreno", "modelKeyword1": "*", "modelKeyword2": "*", "apiType": 11, "score1": 6}])rows";

TEST_F(Tiers, AGraphicsChipAndAScreenGiveARating)
{
    struct Case
    {
        const char* gpu;
        int width;
        int height;
        int score;
        int ratingId;
    };
    Testing::LoadTables({{"gpu_list_android", Gpus}});
    // No row fits "Something new", so 68000 is the score of an unknown chip. Its two cases differ
    // only in the screen and still get different ratings, so the rating depends on score and size
    // together.
    for (const Case& wanted :
         {Case{"Adreno (TM) 640", 1920, 1080, 50000, 1010011}, Case{"Mali-G78", 1920, 1080, 9, 1000001},
          Case{"Something new", 2340, 1080, 68000, 1011012}, Case{"Something new", 640, 360, 68000, 1029030}})
    {
        device.gpuName = wanted.gpu;
        Use(wanted.width, wanted.height);
        EXPECT_TRUE(Choose());
        EXPECT_EQ(Report("systemGPUScore"), wanted.score) << wanted.gpu;
        EXPECT_EQ(Report("ratingID"), wanted.ratingId) << wanted.gpu << wanted.width;
        // Only the chip table is loaded, so the rating has no row of its own, yet Choose still
        // returns true.
        EXPECT_FALSE(tiers.gfxFeatureInfo["perfRatingFoundInConfig"].AsBool());
    }
}

// Follows one device through the tables: the chip gives rating 1010011, that row names a config
// set per tier, and the override rows are laid over the result. The row names no set for T2, so
// its id is made from the rating, 1010011 * 100 + 20 = 101001120.
TEST_F(Tiers, TablesFillTheTiersAndLaterRowsMendThem)
{
    Testing::LoadTables(
        {{"gpu_list_android", Gpus},
         {"devices_list_android",
          R"([{"id": 1010011, "gfxConfigID_T0": 5, "gfxConfigID_T1": 6, "gfxConfigID_T3": 7, "recommendedTier": 2}])"},
         {"gfx_config_sets_android",
          R"([{"id": 5, "mainRTWidth": 4000, "hdrBloomIteration": 99, "planarShadow": 2, "hdrRendering": 1},
              {"id": 6, "mainRTWidth": 960, "planarShadow": 7, "shadingTier": 1},
              {"id": 101001120, "mainRTWidth": 640, "mainCamCullingMask": 5}])"},
         {"gfx_config_sets_override_android",
          R"([{"id": 1, "gpuName": "Mali", "deviceModel": "*", "systemVersion": "*", "mainRTWidth": 1},
              {"id": 2, "gpuName": "*", "deviceModel": "Phone 7", "deviceModelMatchMode": 1, "systemVersion": "Linux",
               "mainRTWidth": -1, "mainCamCullingMask": -1, "hdrBloomIteration": -1, "planarShadow": -1,
               "shadingTier": -1, "hdrRendering": -1, "planarReflection": 1, "softTransparentObj": -1}])"}});
    // Taken before Choose, to show that a tier whose set does not exist keeps its defaults.
    const GraphicsPipelineConfigBlock lowest = tiers.blocks[3];
    EXPECT_TRUE(Choose());
    EXPECT_EQ(tiers.recommended, LumoGraphicsQualityTiers::Tier1);
    const auto& blocks = tiers.blocks;
    EXPECT_EQ(blocks[0].mainRTWidth, 1920) << "no wider than the screen";
    // 99 is cut to 7, the highest count of iterations let through.
    EXPECT_EQ(blocks[0].hdrBloomIteration, 7);
    EXPECT_TRUE(blocks[0].enableHDRRendering);
    // The set gives only a width; the height follows from the screen's shape, 960 * 0.5625 = 540.
    EXPECT_EQ(blocks[1].mainRTHeight, 540);
    EXPECT_EQ(blocks[1].planarShadowQuality, PlanarShadowQuality::Silhouette) << "7 is no quality: as it was";
    EXPECT_EQ(blocks[2].mainRTWidth, 640) << "the set that follows from the rating";
    // Tier1 belongs to blocks[2] here, not blocks[1], so its mask comes from the same set as the
    // width of 640 above.
    EXPECT_EQ(tiers.GetCullingMask(LumoGraphicsQualityTiers::Tier1), 5);
    EXPECT_EQ(blocks[3], lowest) << "there is no set 7";
    // The override reaches each tier. Block 3 still equals its default, so reflection must have
    // been on there already.
    EXPECT_TRUE(std::ranges::all_of(blocks, &GraphicsPipelineConfigBlock::enablePlanarReflection));
    // Indices count from 0, so [1] is the second row; the first asks for a Mali. A -1 in a row
    // leaves the value alone, which is why the width is reported as not overridden.
    EXPECT_EQ(tiers.gfxFeatureInfo["gfxConfigOverrideItemIndexInConfig"].Write(), "[1]");
    EXPECT_FALSE(tiers.gfxFeatureInfo["gfxConfigOverrideMainRTWidth"].AsBool());
    EXPECT_TRUE(tiers.gfxFeatureInfo["gfxConfigOverridePlanarReflection"].AsBool());
    EXPECT_FALSE(tiers.gfxFeatureInfo["gfxConfigIDT3FoundInConfig"].AsBool());
    EXPECT_EQ(Report("gfxConfigID_T2"), 101001120);
}

TEST_F(Tiers, APictureInABandKeepsItsShape)
{
    Testing::LoadTables(
        {{"gfx_config_sets_override_android",
          R"([{"gpuName": "*", "deviceModel": "*", "systemVersion": "*", "mainRTWidth": 640}])"}});
    Use(1024, 768);
    // The ratio passed in differs from the window's own 0.75. The height has to follow the ratio:
    // 640 * 0.5625 = 360, not 480.
    tiers.ApplyDeviceSpecificGraphicsConfig({}, 0.5625f);
    EXPECT_EQ(tiers.blocks[0].mainRTHeight, 360);
}

TEST_F(Tiers, TheServerMaySetAllByHand)
{
    Testing::LoadTables({});
    const auto defaults = tiers.blocks;
    // The leading 1 switches the list on, and 1280 gives a height of 720. The other values fill
    // the rest of the block in order, alike for each tier.
    EXPECT_FALSE(Choose({{1, 1280, 3, 2, 1, 3, 1, 0, 1}})) << "safe mode stays";
    for (const GraphicsPipelineConfigBlock& block : tiers.blocks)
    {
        EXPECT_EQ(block, (GraphicsPipelineConfigBlock{1280, 720, 3, 2, PlanarShadowQuality::Blob,
                                                      LumoShadingTiers::Tier2, true, false, true}));
    }
    EXPECT_TRUE(tiers.gfxFeatureInfo["Manually Override"].AsBool());

    // A list counts only when it is long enough and starts with 1. The fourth one has its nine
    // values but starts with 0.
    for (const std::vector<int>& others :
         {std::vector<int>{}, {1}, {1, 640, 0, 7}, {0, 640, 0, 7, 1, 1, 1, 1, 1}})
    {
        Use(1920, 1080);
        EXPECT_TRUE(Choose(others)) << "too short or not meant";
        EXPECT_EQ(tiers.blocks, defaults);
    }
    // Bad values are treated one by one: a width of -5 and a shading tier of -3 leave the
    // defaults, while 99 iterations are cut to 7.
    Choose({{1, -5, 0, 99, 77, -3, 0, 0, 0}});
    EXPECT_EQ(tiers.blocks[0].mainRTWidth, 1920);
    EXPECT_EQ(tiers.blocks[0].hdrBloomIteration, 7);
    EXPECT_EQ(tiers.blocks[0].shadingTier, defaults[0].shadingTier);
}

// The second-lowest block takes 0.8 of the screen, 2340 to 1872. The lowest would take half, but
// not less than 1280 and not more than the screen: 1170 becomes 1280, and on a screen 1080 wide it
// stays at 1080.
TEST_F(Tiers, SizesFollowTheScreen)
{
    Use(2340, 1080);
    EXPECT_EQ(tiers.blocks[2].mainRTWidth, 1872);
    EXPECT_EQ(tiers.blocks[2].mainRTHeight, 864);
    EXPECT_EQ(tiers.blocks[3].mainRTWidth, 1280);
    Use(1080, 2340);
    EXPECT_EQ(tiers.blocks[3].mainRTWidth, 1080);
    EXPECT_EQ(tiers.blocks[3].mainRTHeight, 2340);
    tiers.FitHeights(0.5f);
    EXPECT_EQ(tiers.blocks[0].mainRTHeight, 540);
}

TEST(FramePlan, EveryFeatureNeedsTheDeviceTheTierAndTheScene)
{
    using Format = Engine::RenderTexture::Format;
    const Gfx_FeatureCondition on{true, true, true};
    GraphicsFeatures features;
    features.hdrRendering = features.hdrBloom = features.planarReflection = features.depthMap = on;
    PictureSettings settings;
    // Captures by reference, so each later change to settings or features shows in the next call.
    const auto make = [&](LumoGraphicsQualityTiers tier = LumoGraphicsQualityTiers::Tier0,
                          bool isSafe = false) {
        return FramePlan::Make(settings, features, tier, {1920, 1080}, 7, isSafe);
    };

    FramePlan plan = make();
    EXPECT_TRUE(plan.hasMainTarget && plan.hasBloom && plan.hasReflection && plan.hasDepthMap);
    EXPECT_EQ(plan.mainFormat, Format::RGB111110Float);
    EXPECT_EQ(plan.depthMap, (FramePlan::Size{1920, 1080}));
    // Tier1 halves the depth map that Tier0 draws at full size.
    EXPECT_EQ(make(LumoGraphicsQualityTiers::Tier1).depthMap, (FramePlan::Size{960, 540}));
    // Switches off one of the three conditions at a time and puts it back, so each is shown to be
    // enough to stop the bloom.
    for (bool Gfx_FeatureCondition::*part :
         {&Gfx_FeatureCondition::isSupportedByHardware, &Gfx_FeatureCondition::isEnabledInConfig,
          &Gfx_FeatureCondition::shouldBeEnabledByNow})
    {
        features.hdrBloom.*part = false;
        EXPECT_FALSE(make().hasBloom);
        features.hdrBloom = on;
    }

    features.softTransparentObject = on;
    // RGB111110Float has no alpha channel, so depth in the alpha needs a format that does.
    EXPECT_EQ(make().mainFormat, Format::ARGBHalf) << "the alpha says how far things are";
    EXPECT_EQ(make().mode, ShaderIOMode::LinearInputLinearOutputWithDepth);

    settings.shouldBlurSceneRenderContent = true;
    plan = make();
    // A blurred scene is drawn at a quarter of each side, 1920 / 4 by 1080 / 4, and bloom is left
    // out though its conditions still hold.
    EXPECT_EQ(plan.main, (FramePlan::Size{480, 270}));
    EXPECT_TRUE(plan.isBlurred && !plan.hasBloom);

    settings.shouldRenderSceneContent = false;
    settings.shouldRenderOSDLayer = true;
    // Without scene content, the blur and the OSD asked for above and the features still switched
    // on must not bring any pass back.
    for (const FramePlan& none : {make(), make(LumoGraphicsQualityTiers::TierBest, true)})
    {
        EXPECT_FALSE(none.hasMainTarget || none.isBlurred || none.hasBloom || none.hasReflection ||
                     none.hasDepthMap || none.hasOsd);
    }
}

TEST(ToneCurve, GoesThroughWhiteAndMidGrey)
{
    const auto at = [](const ToneCurve& curve, float v) { return v / (v * curve.b + curve.c); };
    const auto curve = ToneCurve::Through(4, 0.18f, 0.2f);
    // The two points give 4b + c = 4 and 0.18b + c = 0.9, so b is about 0.8115 and c about 0.7539.
    ASSERT_TRUE(curve);
    EXPECT_NEAR(at(*curve, 4), 1, 1e-5f);
    EXPECT_NEAR(at(*curve, 0.18f), 0.2f, 1e-5f);
    // White and mid-grey at the same input would need two outputs for one value, and an output of
    // 0 would mean dividing by 0; both give no curve.
    EXPECT_FALSE(ToneCurve::Through(0.18f, 0.18f, 0.18f));
    EXPECT_FALSE(ToneCurve::Through(4, 0.18f, 0));
}

} // namespace QualityTiersTest
