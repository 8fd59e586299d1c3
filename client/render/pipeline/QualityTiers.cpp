/*
 * Keeps four blocks of graphics settings, one per quality tier, and fits them to screen and
 * device. Defaults come first; then either one list of numbers from the caller overwrites all
 * tiers, or the tables do: chip score, rating, device row, one set per tier, and last the
 * overrides for particular devices. Heights are derived from widths, so FitHeights has to follow
 * whatever changes a width. What was looked up and found is noted in gfxFeatureInfo on the way.
 */
#include "client/render/pipeline/QualityTiers.h"
#include "client/base/LayersID.h"
#include "client/config/BinLoader.h"
#include "client/config/ConfigTable.h"
#include "engine/core/Text.h"
#include "engine/graphics/DeviceInfo.h"
#include "engine/graphics/Display.h"

namespace TavRender
{

namespace
{

using Client::BinLoader;
using Client::ConfigTable;
using Client::LayersID;
using Engine::DeviceInfo;
using Engine::Json;

// One bit per layer number: layers 0 and 4 give 17.
constexpr int Mask(std::initializer_list<LayersID> layers)
{
    int mask = 0;
    for (const LayersID layer : layers)
    {
        mask |= 1 << static_cast<int>(layer);
    }
    return mask;
}

constexpr int Tier2Mask = Mask({LayersID::Default, LayersID::TransparentFX, LayersID::Water,
                                LayersID::Terrain, LayersID::Units, LayersID::ParticleFX});
constexpr int Tier1Mask = Tier2Mask | Mask({LayersID::Default1, LayersID::TransparentFX1});
constexpr int Tier0Mask = Tier1Mask | Mask({LayersID::Default2, LayersID::TransparentFX2});
// Indexed by the tier's number, like the blocks. The third tier loses Default2 and TransparentFX2,
// the last one also Default1 and TransparentFX1.
constexpr std::array DefaultMainCameraCullingMasks{Tier0Mask, Tier0Mask, Tier1Mask, Tier2Mask};

/// One row of a device table, by its place in the file: their ids say nothing.
class DeviceRow
{
public:
    // Keeps a reference, so the table has to outlive the row and its copies.
    DeviceRow(const ConfigTable& table, int row) : table(table), row(row) {}
    int Int(std::string_view column) const
    {
        return BinLoader::GetInstance().GetIntField(table.index, row, table.GetColumn(column).position);
    }
    std::string Text(std::string_view column) const
    {
        const BinLoader& store = BinLoader::GetInstance();
        // Takes two steps: the field yields a key, and GetString turns that into the text.
        return store.GetString(store.GetLMStringField(table.index, row, table.GetColumn(column).position),
                               table.index);
    }
    /// The row's keyword in that column; the column beside it says how it is compared.
    bool Matches(std::string_view text, std::string_view column, std::string_view modeColumn) const
    {
        // A star fits any text. Mode 0 looks for the keyword anywhere in the text, other modes
        // want the whole text: "640" fits "Chip 640" only in mode 0.
        const std::string keyword = Text(column);
        return keyword == "*" ||
               (Int(modeColumn) == 0 ? text.find(keyword) != std::string_view::npos : text == keyword);
    }

private:
    const ConfigTable& table;
    int row;
};

std::vector<DeviceRow> GetRows(std::string_view name)
{
    std::vector<DeviceRow> rows;
    const ConfigTable& table = ConfigTable::Get(name);
    // A table with a negative index counts as one without rows, so callers simply find nothing.
    const int count = table.index < 0 ? 0 : BinLoader::GetInstance().GetObjectCount(table.index);
    for (int row = 0; row < count; ++row)
    {
        rows.emplace_back(table, row);
    }
    return rows;
}

// Searches from the top, so the first of several rows with the same id wins.
std::optional<DeviceRow> FindRow(std::string_view name, int id)
{
    for (const DeviceRow& row : GetRows(name))
    {
        if (row.Int("id") == id)
        {
            return row;
        }
    }
    return std::nullopt;
}

/// What tables and the server may say of a tier. What makes no sense, a width of nothing, a quality that
/// there is not, leaves the tier as it is.
struct Setting
{
    // The column's name in the table of sets and in that of overrides; `report` is the key under
    // which gfxFeatureInfo tells whether an override named the setting.
    const char* column;
    const char* report;
    void (*apply)(GraphicsPipelineConfigBlock& block, int value);
};

// Presumes an enum that counts up from 0 without gaps to `last`. A value of -1 or beyond `last`
// changes nothing.
template <class Enum> void SetEnum(Enum& field, int value, Enum last)
{
    if (value >= 0 && value <= static_cast<int>(last))
    {
        field = static_cast<Enum>(value);
    }
}

using Block = GraphicsPipelineConfigBlock;
// The order is a contract: Apply takes entry 0 for the width, and the caller's list of numbers
// follows the same order, one place further on. For the switches 1 means on and any other number
// off; the bloom count is clamped, so 9 becomes 7 and -1 becomes 0.
constexpr Setting Settings[] = {
    {"mainRTWidth", "gfxConfigOverrideMainRTWidth",
     [](Block& block, int value)
     {
         if (value >= 1)
         {
             block.mainRTWidth = std::min(value, Engine::Display::GetWidth());
         }
     }},
    {"mainCamCullingMask", "gfxConfigOverrideCullingMask",
     [](Block& block, int value) { block.mainCameraCullingMaskOverride = value; }},
    {"hdrBloomIteration", "gfxConfigOverrideBloomIteration",
     [](Block& block, int value)
     { block.hdrBloomIteration = std::clamp(value, 0, QualityTiers::MaxBloomIterations); }},
    {"planarShadow", "gfxConfigOverridePlanarShadow",
     [](Block& block, int value)
     { SetEnum(block.planarShadowQuality, value, PlanarShadowQuality::Silhouette); }},
    {"shadingTier", "gfxConfigOverrideShadingTier",
     [](Block& block, int value) { SetEnum(block.shadingTier, value, LumoShadingTiers::Tier2); }},
    {"hdrRendering", "gfxConfigOverrideHDRRendering",
     [](Block& block, int value) { block.enableHDRRendering = value == 1; }},
    {"planarReflection", "gfxConfigOverridePlanarReflection",
     [](Block& block, int value) { block.enablePlanarReflection = value == 1; }},
    {"softTransparentObj", "gfxConfigOverrideSoftTransparentObj",
     [](Block& block, int value) { block.enableSoftTransparentObject = value == 1; }}};

// OfTier("gfxConfigIDT", 2, "FoundInConfig") gives "gfxConfigIDT2FoundInConfig".
std::string OfTier(const char* start, size_t tier, const char* end = "")
{
    return Engine::Concat(start, static_cast<int>(tier), end);
}

} // namespace

void QualityTiers::Apply(size_t tier, size_t setting, int value)
{
    Settings[setting].apply(blocks[tier], value);
    if (setting == 0 && value >= 1)
    {
        // Remembers the width as asked for, not as cut to the screen, and drops the tier's share.
        // A width of 1600 on a 1280 screen is drawn at 1280, but grows to 1600 if the screen later
        // becomes 1920 wide. The height is left to the caller's FitHeights.
        widths[tier] = {0, value};
    }
}

void QualityTiers::FitWidths(int screenWidth)
{
    for (size_t tier = 0; tier < blocks.size(); ++tier)
    {
        // With a share of 0.8 and a least width of 1600, a 2400 screen gives 1920, a 1920 screen
        // gives 1600 instead of 1536, and a 1280 screen stays at 1280.
        const auto part = static_cast<int>(static_cast<float>(screenWidth) * widths[tier].share);
        blocks[tier].mainRTWidth = std::min(screenWidth, std::max(part, widths[tier].least));
    }
}

void QualityTiers::LoadDefaultGraphicsPipelineConfigBlocks(int width, int height)
{
    // FollowScreen compares against this size, and the device rating divides by its pixel count,
    // so the defaults have to be loaded before ApplyDeviceSpecificGraphicsConfig. The width must
    // not be zero, since the ratio below divides by it.
    fullScreenWidth = width;
    fullScreenHeight = height;
    using Shadow = PlanarShadowQuality;
    using Shading = LumoShadingTiers;
    // The zero sizes of the last two tiers are filled in by the two Fit calls below, which need
    // `widths` to be set first.
    blocks = {{{width, height, 0, 7, Shadow::Silhouette, Shading::TierBest, true, true, true},
               {width, height, 0, 7, Shadow::Silhouette, Shading::Tier0, true, true, true},
               {0, 0, 0, 6, Shadow::Silhouette, Shading::Tier0, true, true, true},
               {0, 0, 0, 0, Shadow::Blob, Shading::Tier1, false, true, false}}};
    widths = {{{}, {}, {0.8f, 1600}, {0.5f, 1280}}};
    FitWidths(width);
    FitHeights(static_cast<float>(height) / static_cast<float>(width));
}

bool QualityTiers::FollowScreen(int width, int height, float ratio)
{
    // Only the size is compared. A new ratio on an unchanged screen has no effect here, which is
    // why SetupViewport calls FitHeights itself.
    if (width == fullScreenWidth && height == fullScreenHeight)
    {
        return false;
    }
    fullScreenWidth = width;
    fullScreenHeight = height;
    FitWidths(width);
    FitHeights(ratio);
    return true;
}

void QualityTiers::FitHeights(float ratio)
{
    for (GraphicsPipelineConfigBlock& block : blocks)
    {
        // A whole screen is drawn whole, whatever the division has lost.
        constexpr float lost = 0.01f;
        // A product that comes out as 1079.9999 would be cut to 1079; with the addition it becomes
        // 1080.
        block.mainRTHeight = static_cast<int>(static_cast<float>(block.mainRTWidth) * ratio + lost);
    }
}

const GraphicsPipelineConfigBlock& QualityTiers::GetBlock(LumoGraphicsQualityTiers tier) const
{
    return blocks[static_cast<size_t>(tier)];
}

int QualityTiers::GetCullingMask(LumoGraphicsQualityTiers tier) const
{
    const int own = GetBlock(tier).mainCameraCullingMaskOverride;
    return own != 0 ? own : DefaultMainCameraCullingMasks[static_cast<size_t>(tier)];
}

bool QualityTiers::ApplyDeviceSpecificGraphicsConfig(const std::optional<std::vector<int>>& overrideSettings,
                                                     float ratio)
{
    // The list needs a leading 1 and one number for each setting, nine entries in all. A shorter
    // list, or another first number, falls through to the tables.
    const bool isManual =
        overrideSettings && overrideSettings->size() > std::size(Settings) && overrideSettings->front() == 1;
    gfxFeatureInfo.Set("Manually Override", isManual);
    if (isManual)
    {
        recommended = LumoGraphicsQualityTiers::Tier0;
        for (size_t tier = 0; tier < blocks.size(); ++tier)
        {
            for (size_t i = 0; i < std::size(Settings); ++i)
            {
                // Entry 0 is the mark, so setting i is found at i + 1. All tiers get the same
                // numbers and differ afterwards only where a value was refused.
                Apply(tier, i, (*overrideSettings)[i + 1]);
            }
        }
        FitHeights(ratio);
        // No table is read on this path; the marks are set to true all the same.
        gfxFeatureInfo.Set("gpuDetectedInConfig", true);
        gfxFeatureInfo.Set("perfRatingFoundInConfig", true);
        for (size_t tier = 0; tier < blocks.size(); ++tier)
        {
            gfxFeatureInfo.Set(OfTier("gfxConfigIDT", tier, "FoundInConfig"), true);
        }
        return false;
    }

    const float score = GPUPerformancePoint();
    const float horsePower = score / 50000;
    const float resolution = static_cast<float>(fullScreenHeight * fullScreenWidth) / 2073600;
    // A score of 50000 on a 1920x1080 screen rates 1. More pixels lower the rating: 68000 gives
    // 1.36 there, but about 0.77 on 2560x1440.
    const float rating = horsePower / resolution;
    const int clampedRating = static_cast<int>(std::clamp(rating * 100, 1.0f, 290.0f));
    // The integer division comes first and makes steps of ten. A rating of 1.36 becomes 136, then
    // 13, then id 1013014. The clamp keeps the steps between 0 and 29, so ids run from 1000001 to
    // 1029030.
    const int ratingId = clampedRating / 10 * 1001 + 1000001;
    gfxFeatureInfo.Set("systemGPUScore", static_cast<double>(score));
    gfxFeatureInfo.Set("normalizedHorsePowerRating", static_cast<double>(horsePower));
    gfxFeatureInfo.Set("normalizedResolutionRating", static_cast<double>(resolution));
    gfxFeatureInfo.Set("gpuPerformanceRating", static_cast<double>(rating));
    gfxFeatureInfo.Set("clampedRating", clampedRating);
    gfxFeatureInfo.Set("ratingID", ratingId);
    // The overrides come after the sets so that they win, and the heights after both, as either
    // may change a width.
    ApplySets(ratingId);
    ApplyOverrides();
    FitHeights(ratio);
    return true;
}

float QualityTiers::GPUPerformancePoint()
{
    constexpr float ScoreOfUnknown = 68000;
    const DeviceInfo& device = DeviceInfo::Get();
    // The first fitting row decides, so the order of the table matters. A row must fit by name and
    // graphics API before its two keywords are tried; `op` 1 asks for both of them, any other
    // number for either.
    for (const DeviceRow& row : GetRows("gpu_list_android"))
    {
        if (device.gpuName.find(row.Text("gpuName")) == std::string::npos ||
            row.Int("apiType") != static_cast<int>(device.api))
        {
            continue;
        }
        const bool first = row.Matches(device.gpuName, "modelKeyword1", "matchMode1");
        const bool second = row.Matches(device.gpuName, "modelKeyword2", "matchMode2");
        if (row.Int("op") == 1 ? first && second : first || second)
        {
            gfxFeatureInfo.Set("gpuDetectedInConfig", true);
            return static_cast<float>(row.Int("score1"));
        }
    }
    gfxFeatureInfo.Set("gpuDetectedInConfig", false);
    return ScoreOfUnknown;
}

void QualityTiers::ApplySets(int ratingId)
{
    const auto device = FindRow("devices_list_android", ratingId);
    gfxFeatureInfo.Set("perfRatingFoundInConfig", device.has_value());
    // Without a row for the rating, the tiers and the recommendation stay as they were.
    if (!device)
    {
        return;
    }
    SetEnum(recommended, device->Int("recommendedTier"), LumoGraphicsQualityTiers::Tier2);
    std::array<int, 4> sets{};
    for (size_t tier = 0; tier < sets.size(); ++tier)
    {
        const std::string column = OfTier("gfxConfigID_T", tier);
        sets[tier] = device->Int(column);
        // An id below 1 is replaced by one built from the rating: 1013014 and tier 2 give
        // 101301420.
        sets[tier] = sets[tier] < 1 ? ratingId * 100 + static_cast<int>(tier) * 10 : sets[tier];
        gfxFeatureInfo.Set(column, sets[tier]);
    }
    for (size_t tier = 0; tier < sets.size(); ++tier)
    {
        const auto set = FindRow("gfx_config_sets_android", sets[tier]);
        gfxFeatureInfo.Set(OfTier("gfxConfigIDT", tier, "FoundInConfig"), set.has_value());
        // A tier whose set is not in the table keeps its values, while the others still take
        // theirs.
        if (set)
        {
            for (size_t i = 0; i < std::size(Settings); ++i)
            {
                Apply(tier, i, set->Int(Settings[i].column));
            }
        }
    }
}

// Goes through all rows in order, so where several fit this device, the last one to name a setting
// wins. The values go to all four tiers alike, unlike those of the sets.
void QualityTiers::ApplyOverrides()
{
    const DeviceInfo& device = DeviceInfo::Get();
    Json matching = Json::Array();
    std::array<bool, std::size(Settings)> isSet{};
    const auto rows = GetRows("gfx_config_sets_override_android");
    for (size_t i = 0; i < rows.size(); ++i)
    {
        if (!rows[i].Matches(device.gpuName, "gpuName", "gpuNameMatchMode") ||
            !rows[i].Matches(device.deviceModel, "deviceModel", "deviceModelMatchMode") ||
            !rows[i].Matches(device.operatingSystem, "systemVersion", "systemVersionMatchMode"))
        {
            continue;
        }
        matching.Append(static_cast<int>(i));
        for (size_t setting = 0; setting < std::size(Settings); ++setting)
        {
            const int value = rows[i].Int(Settings[setting].column);
            // A negative number means that the row does not speak of this setting. Passed on to
            // Apply, -1 would switch features off and set the bloom count to 0.
            if (value < 0)
            {
                continue;
            }
            // Marks that a row named the setting, even if Apply then refuses the value, as it does
            // a width of 0.
            isSet[setting] = true;
            for (size_t tier = 0; tier < blocks.size(); ++tier)
            {
                Apply(tier, setting, value);
            }
        }
    }
    gfxFeatureInfo.Set("gfxConfigOverrideItemIndexInConfig", matching);
    for (size_t setting = 0; setting < std::size(Settings); ++setting)
    {
        gfxFeatureInfo.Set(Settings[setting].report, isSet[setting]);
    }
}

} // namespace TavRender
