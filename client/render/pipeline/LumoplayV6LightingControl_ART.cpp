/*
 * A render master for inspecting shading and for saving pictures at chosen sizes. It changes the
 * plan that RenderPipeline makes for a frame, draws an extra camera into the target on request,
 * and writes the finished picture to a PNG file. A path in grabFile is the request for a picture:
 * MakePlan sizes the frame for it, and TakeGrab uses the path up. Quality does not depend on the
 * device here, because Tier0 is always recommended.
 */
#include "client/render/pipeline/LumoplayV6LightingControl_ART.h"
#include "client/base/LayersID.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DeviceInfo.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Images.h"

namespace TavRender
{

using Engine::Graphics;

namespace
{

/// Which of the shaders' selectors, and which part of it, shows each component; in the order of the modes.
constexpr std::pair<int, int> Components[] = {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {2, 0}, {2, 1}, {2, 2},
                                              {2, 3}, {3, 0}, {3, 1}, {3, 2}, {3, 3}, {4, 0}, {4, 1}};

// The sizes are landscape, with the width the larger side; MakePlan relies on this when it checks
// only the width against the device's limit.
FramePlan::Size GetSize(LumoplayV6LightingControl_ART::LumoScreenGrabSize size)
{
    using enum LumoplayV6LightingControl_ART::LumoScreenGrabSize;
    switch (size)
    {
    case _4096x2304:
        return {4096, 2304};
    case _8192x4608:
        return {8192, 4608};
    case _iPhone8Plus:
        return {1920, 1080};
    case _iPhoneXR:
        return {1792, 828};
    case _iPhoneXS:
        return {2436, 1125};
    case _iPhoneXSMax:
        return {2688, 1242};
    case _iPadPro10:
        return {2048, 1536};
    case _iPadPro11:
        return {2388, 1668};
    case _iPadPro13:
        return {2732, 2048};
    }
    // Reached for a value outside the list. MakePlan recognises the width of 0 and reports an
    // error.
    return {};
}

} // namespace

// Gives every tier the picture size of the first, so that changing the tier does not change the
// size. The first block is copied onto itself, which does no harm.
void LumoplayV6LightingControl_ART::OnStarted()
{
    for (GraphicsPipelineConfigBlock& block : tiers.blocks)
    {
        block.mainRTWidth = tiers.blocks[0].mainRTWidth;
        block.mainRTHeight = tiers.blocks[0].mainRTHeight;
    }
    tiers.widths.fill(tiers.widths[0]);
    // Comes after the sizes are evened out, so that Tier0 is applied with them in place.
    ApplyGraphicsQualityTier(LumoGraphicsQualityTiers::Tier0);
}

// Ignores the override settings and does not look at the device. The report is fixed, and the safe
// mode always ends.
Engine::Json LumoplayV6LightingControl_ART::ApplyDeviceSpecificGraphicsConfig(
    const std::optional<std::vector<int>>&)
{
    tiers.recommended = LumoGraphicsQualityTiers::Tier0;
    ToggleGraphicsPipelineSafeMode(false);
    return Engine::Json::Object({{"Editor Mode", true},
                                 {"Manually Override", false},
                                 {"gpuDetectedInConfig", true},
                                 {"perfRatingFoundInConfig", true},
                                 {"gfxConfigIDT0FoundInConfig", true},
                                 {"gfxConfigIDT1FoundInConfig", true},
                                 {"gfxConfigIDT2FoundInConfig", true},
                                 {"gfxConfigIDT3FoundInConfig", true}});
}

// Only stores the camera and the switch; PrepareScene draws with it when both are set.
void LumoplayV6LightingControl_ART::SetARCamera(Engine::Camera* camera, bool on)
{
    arCamera = camera;
    isArCameraOn = on;
}

FramePlan LumoplayV6LightingControl_ART::MakePlan()
{
    FramePlan plan = RenderPipeline::MakePlan();
    // A safe plan is returned untouched. A requested picture is not dropped, since grabFile keeps
    // its path for a later frame.
    if (plan.isSafe)
    {
        return plan;
    }
    if (shadingDebugMode != LumoShadingDebugMode::OFF)
    {
        plan.mode = ShaderIOMode::ShadingDebug;
        // Bloom would spread light over neighbouring pixels and falsify the component on view.
        plan.hasBloom = false;
    }
    using Mask = LumoScreenGrabCameraMask;
    // Holds for every frame that is not safe, not only while a picture is being taken.
    plan.hasShadows = lumoScreenGrabCameraMask != Mask::SceneOnly;
    FramePlan::Size size = grabFile.empty() ? FramePlan::Size() : GetSize(lumoScreenGrabSize);
    if (!grabFile.empty() && size.width == 0)
    {
        Engine::Log::Error("There is no picture of that size");
        // Dropping the request keeps the error from being repeated every frame.
        grabFile.clear();
    }
    if (size.width > 0)
    {
        const int most = Engine::DeviceInfo::Get().largestTarget;
        if (size.width > most)
        {
            // Keeps the proportions. With a limit of 4096, 8192 by 4608 becomes 4096 by 4608 *
            // 4096 / 8192 = 2304. Multiplying first matters, because 4096 / 8192 in whole numbers
            // is 0.
            size = {most, size.height * most / size.width};
        }
        // A blurred scene is drawn at a quarter of each side, so 4096 by 2304 becomes 1024 by 576;
        // the saved picture keeps the full size.
        const int shift = plan.isBlurred ? 2 : 0;
        plan.main = plan.depthMap = {size.width >> shift, size.height >> shift};
        plan.grab = size;
        plan.isInterfaceShown = lumoScreenGrabCameraMask == Mask::Everything;
        const auto bit = [](Client::LayersID layer) { return 1 << static_cast<int>(layer); };
        // Depends on the order of the enumerators: NoUISkillFX and those after it lose the
        // particle layer. The -1 has all bits set and so leaves the mask unchanged.
        plan.cullingMask &=
            lumoScreenGrabCameraMask >= Mask::NoUISkillFX ? ~bit(Client::LayersID::ParticleFX) : -1;
        plan.cullingMask &= lumoScreenGrabCameraMask == Mask::SceneOnly ? ~bit(Client::LayersID::Units) : -1;
    }
    return plan;
}

// Returns true only if the extra camera has drawn into the target.
bool LumoplayV6LightingControl_ART::PrepareScene(const Engine::Held<Engine::RenderTexture>& target)
{
    if (shadingDebugMode != LumoShadingDebugMode::OFF)
    {
        ApplyShadingDebugMode();
    }
    if (!arCamera || !isArCameraOn)
    {
        return false;
    }
    arCamera->SetTarget(target);
    arCamera->clear = Engine::Camera::Clear::SolidColor;
    arCamera->background = {0, 0, 0, 1};
    arCamera->Render();
    // The target is only lent for this one rendering, so the camera must not keep it.
    arCamera->SetTarget(nullptr);
    return true;
}

void LumoplayV6LightingControl_ART::ApplyShadingDebugMode() const
{
    std::array<Engine::Vector4, 5> selectors{};
    // Modes count from 1 here. A mode of 0 would wrap round to a huge number, fail the check below
    // and leave all selectors at zero.
    const auto number = static_cast<size_t>(shadingDebugMode) - 1;
    if (number < std::size(Components))
    {
        // Index 6, for example, holds {2, 2} and sets the third part of selector 2 to 1.
        const auto [group, part] = Components[number];
        selectors[static_cast<size_t>(group)][part] = 1;
    }
    auto& globals = Graphics::Globals();
    // All five are sent each time, including those at zero, so that the component chosen before is
    // switched off.
    for (size_t i = 0; i < selectors.size(); ++i)
    {
        globals.SetVector(Engine::Concat("shadingDebug_ComponentSelector_G", static_cast<int>(i)),
                          selectors[i]);
    }
    globals.SetFloat("shadingDebug_ToneMappingSwitch", debugModeToneMapping ? 1 : 0);
}

void LumoplayV6LightingControl_ART::TakeGrab(Engine::RenderTexture& picture)
{
    Engine::Images::Pixels pixels{picture.GetWidth(), picture.GetHeight(), picture.ReadBytes()};
    // Alpha is the fourth byte of each pixel. It is made opaque, or the PNG would show whatever
    // alpha the rendering left as transparency.
    for (size_t i = 3; i < pixels.bytes.size(); i += 4)
    {
        pixels.bytes[i] = 255;
    }
    // Empties the request before writing, so a failed write is reported once and not tried again
    // in the next frame.
    const std::filesystem::path file = std::exchange(grabFile, {});
    if (!Engine::Images::WritePng(file, pixels))
    {
        Engine::Log::Error(Engine::Concat("The picture ", file.string(), " was not written"));
    }
}

} // namespace TavRender

DESCRIBE_ENUM(TavRender::LumoShadingDebugMode, OFF, DiffuseColor, SpecularColor, WorldSpaceNormal, Glossiness,
              DirectLight, DirectDiffuseLitUp, DirectSpecularLitUp, DirectLitUp, IndirectDiffuseLight,
              IndirectDiffuseLitUp, IndirectSpecularLight, IndirectSpecularLitUp, AllIndirectLight,
              AllIndirectLitUp)

DESCRIBE(TavRender::LumoplayV6LightingControl_ART, Engine::Component)
{
    using Mask = Self::LumoScreenGrabCameraMask;
    using Size = Self::LumoScreenGrabSize;
    Enum<Mask>("LumoScreenGrabCameraMask", {{"Everything", Mask::Everything},
                                            {"NoUI", Mask::NoUI},
                                            {"NoUISkillFX", Mask::NoUISkillFX},
                                            {"SceneOnly", Mask::SceneOnly}});
    Enum<Size>("LumoScreenGrabSize", {{"_4096x2304", Size::_4096x2304},
                                      {"_8192x4608", Size::_8192x4608},
                                      {"_iPhone8Plus", Size::_iPhone8Plus},
                                      {"_iPhoneXR", Size::_iPhoneXR},
                                      {"_iPhoneXS", Size::_iPhoneXS},
                                      {"_iPhoneXSMax", Size::_iPhoneXSMax},
                                      {"_iPadPro10", Size::_iPadPro10},
                                      {"_iPadPro11", Size::_iPadPro11},
                                      {"_iPadPro13", Size::_iPadPro13}});
    // These four can be set by name; the path of the picture and the extra camera are not among
    // them.
    Field("lumoScreenGrabCameraMask", &Self::lumoScreenGrabCameraMask);
    Field("lumoScreenGrabSize", &Self::lumoScreenGrabSize);
    Field("shadingDebugMode", &Self::shadingDebugMode);
    Field("debugModeToneMapping", &Self::debugModeToneMapping);
}
