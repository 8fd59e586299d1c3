/*
 * Takes each frame from the settings to the screen. OnBeforeCull makes the plan and prepares the
 * main camera, OnBeforeRender informs the shaders and draws the helper pictures that the scene
 * reads, and OnAfterRender composes the result, puts the interface on top and returns the
 * textures. They share `plan` and `passes`, so they have to run in this order within a frame.
 * While the display is not open, only the plan and the main camera's setup are done. Applying a
 * tier changes the size, mask and switches from which the next plan is made.
 */
#include "client/render/pipeline/RenderPipeline.h"
#include "client/base/LayersID.h"
#include "client/render/pipeline/AttachedBuffer.h"
#include "client/render/pipeline/Bloom.h"
#include "client/render/pipeline/Blur.h"
#include "client/render/pipeline/GlobalShaderKeywords.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "client/render/pipeline/PlanarReflection.h"
#include "client/render/pipeline/ToneCurve.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DeviceInfo.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavRender
{

using Client::LayersID;
using Engine::Camera;
using Engine::Color;
using Engine::Display;
using Engine::Graphics;
using Engine::Held;
using Engine::MakeAsset;
using Engine::Material;
using Engine::Node;
using Engine::Rect;
using Engine::RenderTexture;
using Engine::Vector3;
using Engine::Vector4;
using Format = RenderTexture::Format;
using Id = LumoPropertyHashID;
using Keywords = GlobalShaderKeywords;

namespace
{

constexpr int Bit(LayersID layer)
{
    return 1 << static_cast<int>(layer);
}

Color ToLight(const Color& shown)
{
    return {shown.r * shown.r, shown.g * shown.g, shown.b * shown.b, shown.a};
}

} // namespace

/// What only a frame that is drawn needs.
struct RenderPipeline::Passes
{
    explicit Passes(Node& node)
        : finalComposeMaterial(
              MakeAsset<Material>("final compose", "Hidden/LUMOPLAY/Miscellaneous/PostEffect_FinalCompose")),
          scissorTestRectMaterial(
              MakeAsset<Material>("scissor test", "Hidden/LUMOPLAY/Miscellaneous/UI_ScissorTest_Rect")),
          depthShader(Engine::Shader::Find("Hidden/LUMOPLAY/Miscellaneous/Replacement_Depth")),
          auxCamera(AddHidden("auxCameraObject", node)),
          dynamicShadowCamera(AddHidden("dynamicShadowCameraObject", node)),
          planarReflectionCamera(AddHidden("reflectionCameraObject", node))
    {
        // Recorded once. Later frames only change the material's values in Compose and switch the
        // buffer on or off.
        finalCompose.Commands().DrawMesh(Engine::Mesh::FullScreen(), Engine::Matrix4(1), finalComposeMaterial,
                                         0, 0);
    }

    /// Off: drawn by hand, with all settings of the main camera but the few that a pass needs otherwise.
    static Camera& AddHidden(const char* name, Node& parent)
    {
        auto& camera = Node::Create(name, &parent).Add<Camera>();
        camera.SetEnabled(false);
        return camera;
    }

    Blur blur;
    Bloom bloom;
    PlanarReflection reflection;
    AttachedBuffer finalCompose{"Final Compose", Camera::Moment::BeforeOpaque};
    Held<Material> finalComposeMaterial;
    Held<Material> scissorTestRectMaterial;
    Held<Engine::Shader> depthShader;
    // Plain references: the cameras sit on child nodes of the pipeline's own node, which have to
    // live as long as these are used.
    Camera& auxCamera;
    Camera& dynamicShadowCamera;
    Camera& planarReflectionCamera;

    ToneCurve tone;
    // Starts at zero so that the first real settings differ from it and a curve is computed.
    Vector3 toneOf{0}; // white, mid-grey in and out

    // Taken and given back within a frame.
    Held<RenderTexture> main;
    // This one, the glow and the depths go back in ForgetMasks, right after the scene. The main
    // and the blurred picture stay until the interface is drawn, since composing reads them.
    Held<RenderTexture> shadows;
    Held<RenderTexture> glow;
    Held<RenderTexture> depths;
    Held<RenderTexture> blurred;
};

// Both are defined here because Passes is a complete type only in this file, and destroying its
// owner needs that.
RenderPipeline::RenderPipeline() = default;
RenderPipeline::~RenderPipeline() = default;

void RenderPipeline::OnEnabled()
{
    // The main camera is set in SetUp, so this runs it once, while the interface camera is looked
    // up each time the pipeline is enabled.
    if (!mainCamera)
    {
        SetUp();
    }
    // The interface is drawn over the composed scene, and so by hand.
    const Node* const node = Node::Find("camera_ui/Camera");
    uiCamera = node != nullptr ? node->Get<Camera>() : nullptr;
    if (uiCamera)
    {
        uiCamera->SetEnabled(false);
    }
}

void RenderPipeline::OnDisabled()
{
    // Undoes what OnEnabled did to the interface camera, which from here on draws by itself. The
    // compose step is switched off too, or it would go on putting a scene picture behind the
    // interface.
    if (uiCamera)
    {
        uiCamera->SetEnabled(true);
    }
    if (passes)
    {
        passes->finalCompose.SwitchOff();
    }
}

void RenderPipeline::SetUp()
{
    mainCamera = Get<Camera>();
    actuallyRenderRect = mainCamera->viewport;
    // The whole screen, until a tier is applied.
    mainSize = {Display::GetWidth(), Display::GetHeight()};
    rigs.FindBelow(GetNode());
    Keywords::SwitchAllOff();
    CheckHardware();
    tiers.LoadDefaultGraphicsPipelineConfigBlocks(mainSize.width, mainSize.height);
}

void RenderPipeline::CheckHardware()
{
    const Engine::DeviceInfo& device = Engine::DeviceInfo::Get();
    // Drawing into a format is not enough: transparent objects also need blending in it.
    const auto canBlend = [&device](Format format)
    { return device.CanDrawInto(format) && device.CanBlend(format); };
    const bool hasFloats = canBlend(Format::RGB111110Float);
    features.hdrRendering.isSupportedByHardware = hasFloats;
    features.hdrBloom.isSupportedByHardware = hasFloats;
    features.planarReflection.isSupportedByHardware = hasFloats;
    features.softTransparentObject.isSupportedByHardware =
        device.canFetchFramebuffer && canBlend(Format::ARGBHalf);
    features.depthMap.isSupportedByHardware = device.CanDrawInto(Format::Depth);
    // No tier has a say on the depth map: where the hardware can draw it, it is allowed.
    features.depthMap.isEnabledInConfig = features.depthMap.isSupportedByHardware;
    // One channel is enough for a shadow mask, so the small formats are tried first. ARGB32
    // doubles as the sign that neither worked: silhouettes are then ruled out, and
    // ApplyGraphicsQualityTier falls back to blobs.
    features.shadowFormat = canBlend(Format::R8)      ? Format::R8
                            : canBlend(Format::RHalf) ? Format::RHalf
                                                      : Format::ARGB32;
    features.hasSilhouetteShadows = features.shadowFormat != Format::ARGB32;
}

void RenderPipeline::ApplyGraphicsQualityTier(LumoGraphicsQualityTiers tier)
{
    using Tiers = LumoGraphicsQualityTiers;
    graphicsQualityTier = std::clamp(tier, Tiers::TierBest, Tiers::Tier2);
    const GraphicsPipelineConfigBlock& block = tiers.GetBlock(graphicsQualityTier);
    // Size, mask and switches are copied out of the block, so a later change to the tiers takes
    // effect on them when the tier is applied again. FollowScreen renews only the size.
    mainSize = {block.mainRTWidth, block.mainRTHeight};
    cullingMask = tiers.GetCullingMask(graphicsQualityTier);
    features.planarReflection.isEnabledInConfig = block.enablePlanarReflection;
    // HDR and soft objects are wanted as soon as the tier allows them. Reflection and bloom get
    // only the permission here; whether they are wanted is read from the settings in each frame.
    features.hdrRendering.isEnabledInConfig = features.hdrRendering.shouldBeEnabledByNow =
        block.enableHDRRendering;
    features.softTransparentObject.isEnabledInConfig = features.softTransparentObject.shouldBeEnabledByNow =
        block.enableSoftTransparentObject;
    features.hdrBloom.isEnabledInConfig = block.hdrBloomIteration > 0;
    shadows.qualityOfTier =
        features.hasSilhouetteShadows ? block.planarShadowQuality : PlanarShadowQuality::Blob;
    Keywords::ApplyShadingTier(block.shadingTier);
    using Engine::RenderSettings;
    RenderSettings::shadows =
        graphicsQualityTier == Tiers::TierBest ? RenderSettings::Shadows::Hard : RenderSettings::Shadows::Off;
    RenderSettings::SetTextureLimit(graphicsQualityTier == Tiers::Tier1 ? 1 : 0);
}

void RenderPipeline::SetLights(Engine::Light* primary, Engine::Light*)
{
    // Without a primary light, the direction and shadow length of the last one stay in force.
    if (primary == nullptr)
    {
        return;
    }
    // Turned round, so that shaders get the direction towards the light.
    const Vector3 toLight = primary->GetDirection() * -1.0f;
    Graphics::Globals().SetVector(Id::GPrimaryLightDirection, Vector4(toLight, 0));
    // A light from straight above or from the horizon has no shadow of a length.
    const float elevation = std::asin(std::min(std::abs(toLight.y), 1.0f)) * Engine::Degrees;
    // A light with y = 0.5 stands at 30 degrees and gives a tangent of about 0.58; one straight
    // above is held at 89 degrees and gives about 57. The min above keeps asin from returning NaN
    // when rounding lifts y over 1.
    shadows.lightAngleTangent = std::tan(std::clamp(elevation, 1.0f, 89.0f) * Engine::Radians);
}

float RenderPipeline::GetRatio() const
{
    // Measured in pixels of the part that is drawn into: half the width of a 1920x1080 screen
    // gives 1080 / 960 = 1.125.
    return static_cast<float>(Display::GetHeight()) * actuallyRenderRect.height /
           (static_cast<float>(Display::GetWidth()) * actuallyRenderRect.width);
}

void RenderPipeline::SetupViewport(const Rect& rect)
{
    actuallyRenderRect = rect;
    for (const auto& camera : {mainCamera, uiCamera})
    {
        if (camera)
        {
            camera->viewport = rect; // places on the screen are asked for before anything is drawn
        }
    }
    // An empty rectangle has no ratio and could mean a division by zero, so the heights stay as
    // they are.
    if (rect.width > 0 && rect.height > 0)
    {
        tiers.FitHeights(GetRatio());
    }
}

FramePlan RenderPipeline::MakePlan()
{
    return FramePlan::Make(settings, features, graphicsQualityTier, mainSize, cullingMask, inSafeMode);
}

void RenderPipeline::FollowScreen()
{
    if (tiers.FollowScreen(Display::GetWidth(), Display::GetHeight(), GetRatio()))
    {
        const GraphicsPipelineConfigBlock& block = tiers.GetBlock(graphicsQualityTier);
        // GetCullingMask gives no zero, as each tier has a default mask, so a zero here means that
        // no tier was applied yet.
        const bool isTierApplied = cullingMask != 0;
        mainSize = isTierApplied ? FramePlan::Size{block.mainRTWidth, block.mainRTHeight}
                                 : FramePlan::Size{Display::GetWidth(), Display::GetHeight()};
    }
}

void RenderPipeline::OnBeforeCull()
{
    FollowScreen();
    // The wishes are copied before MakePlan, which weighs them against what hardware and tier
    // allow.
    features.planarReflection.shouldBeEnabledByNow = settings.WantsReflection();
    features.hdrBloom.shouldBeEnabledByNow = settings.wantsBloom;
    features.depthMap.shouldBeEnabledByNow = settings.wantsDepthMap;
    plan = MakePlan();
    mainCamera->cullingMask = plan.cullingMask;
    mainCamera->viewport = actuallyRenderRect;
    if (plan.grab.width > 0)
    {
        // A saved picture has its own shape. OnAfterRender sets the aspect back to 0, which
        // returns it to the screen's.
        mainCamera->aspect = static_cast<float>(plan.grab.width) / static_cast<float>(plan.grab.height);
    }
    if (!Display::IsOpen())
    {
        return; // taps on the scene count on the above; the rest nobody sees
    }
    if (!passes)
    {
        // Made at the first frame that is really drawn. ForgetMasks then gives the global textures
        // their neutral values before a shader can read them.
        passes = std::make_unique<Passes>(GetNode());
        ForgetMasks();
    }
    // Comes before the shadows, which need to know whether there is a silhouette mask to share.
    // Both work with the same hidden camera.
    silhouettes.Update(passes->dynamicShadowCamera, *mainCamera, plan.isSceneShown, !plan.isSafe);
    shadows.Update(passes->dynamicShadowCamera, *mainCamera, plan.isSceneShown && plan.hasShadows,
                   !plan.isSafe, silhouettes.HasMask());
    const double now = Engine::Time::Now();
    // Comes last, so that both updates above see the camera without the shake. The exchange stores
    // the current time and yields that of the last drawn frame, so the shake gets the seconds
    // between them. PutBack in OnAfterRender undoes the movement.
    shake.Move(GetNode(), static_cast<float>(now - std::exchange(drawnAt, now)));
}

void RenderPipeline::TellShaders()
{
    Keywords::SwitchShaderIOMode(plan.mode);
    Keywords::Switch(Keywords::ForceHDRBloomOutputOff, !plan.hasBloom);
    Keywords::Switch(Keywords::ForceSoftParticlesOff, !plan.hasSoftObjects);
    // Depends on the shadows' update in OnBeforeCull for this same frame.
    Keywords::Switch(Keywords::ForceShadowMaskOff, plan.isSafe || !shadows.HasOutlines());
    // Safe mode needs only the switches above; no tone curve or exposure is sent.
    if (plan.isSafe)
    {
        return;
    }
    Keywords::SwitchLightsConfig(settings.lightsConfig);
    if (settings.skyboxMaterial)
    {
        settings.skyboxMaterial->SwitchKeyword("_GHDRBloomOutput", plan.hasBloom);
    }
    const Vector3 toneOf(settings.tmHDRMax, settings.tmMidIn, settings.tmMidOut);
    // The curve is solved again only when one of its three numbers changes.
    if (toneOf != passes->toneOf)
    {
        passes->toneOf = toneOf;
        // Numbers through which no curve can be laid leave the former one in place. They are
        // remembered all the same, so the attempt is not repeated in each frame.
        passes->tone = ToneCurve::Through(toneOf.x, toneOf.y, toneOf.z).value_or(passes->tone);
    }
    TellTone(settings.lightingExposure);
    if (plan.hasMainTarget)
    {
        // The size of one pixel in texture units: 1600x900 gives 0.000625 and about 0.00111.
        Graphics::Globals().SetVector(
            Id::GRenderTargetParams,
            {1.0f / static_cast<float>(plan.main.width), 1.0f / static_cast<float>(plan.main.height), 0, 0});
    }
}

// The exposure is a parameter because DrawOsdLayer sends 1 for its own layer and afterwards the
// scene's value again.
void RenderPipeline::TellTone(float lightingExposure) const
{
    Graphics::Globals().SetVector(Id::GToneMappingParams,
                                  {lightingExposure, passes->toneOf.x, passes->tone.b, passes->tone.c});
}

void RenderPipeline::OnBeforeRender()
{
    if (!Display::IsOpen())
    {
        return;
    }
    TellShaders();
    // Stays off while the mirror picture is drawn, so that nothing in it reads the reflection map
    // that is just being made. It is switched on only once Draw has published the result.
    Keywords::Switch(Keywords::ForcePlanarReflectionOff, true);
    if (plan.hasReflection)
    {
        // Soft particles are off for the mirrored view only; the plan's own choice comes back
        // below.
        Keywords::Switch(Keywords::ForceSoftParticlesOff, true);
        passes->reflection.Draw(passes->planarReflectionCamera, *mainCamera, settings, plan.main.width,
                                plan.main.height, passes->blur);
        Keywords::Switch(Keywords::ForcePlanarReflectionOff, false);
        Keywords::Switch(Keywords::ForceSoftParticlesOff, !plan.hasSoftObjects);
    }
    if (shadows.HasMask() || silhouettes.HasMask())
    {
        DrawShadowMask();
    }
    // The map costs another pass over the scene, so it is drawn only if something in view reads
    // it.
    if (plan.hasDepthMap && Camera::SeesReaderOf(Id::GDepthMap))
    {
        DrawDepthMap();
    }
    bool isBehind = false;
    if (plan.hasMainTarget)
    {
        passes->main = RenderTexture::Take(plan.main.width, plan.main.height, 24, plan.mainFormat);
        // The texture holds just the part that is drawn into, so the camera fills all of it.
        // OnAfterRender puts the screen's rectangle back.
        mainCamera->viewport = {0, 0, 1, 1};
        isBehind = PrepareScene(passes->main);
    }
    // Without a main target this is null, and the camera draws straight to the screen.
    mainCamera->SetTarget(passes->main);
    // If PrepareScene has put something into the target, clearing would wipe it out.
    mainCamera->clear = isBehind            ? Camera::Clear::Nothing
                        : plan.isSceneShown ? Camera::Clear::Skybox
                                            : Camera::Clear::SolidColor;
    const Color& background = settings.mainCameraBackgroundColor;
    // The setting is a colour as shown on the screen. Outside safe mode the picture holds light,
    // so it is converted; safe mode uses it unchanged. A hidden scene leaves plain black.
    mainCamera->background = !plan.isSceneShown ? Color{0, 0, 0, 1}
                             : !plan.isSafe     ? ToLight(background)
                                                : background;
}

// Draws one mask at half size for both shadows and glow. With a glow, the shadow sits in alpha and
// the glow in RGB; without one, a single channel holds the shadow. A main picture of 1280x720
// gives a mask of 640x360 and softened copies of 160x90.
void RenderPipeline::DrawShadowMask()
{
    const bool hasGlow = silhouettes.HasMask();
    Camera& camera = passes->dynamicShadowCamera;
    const auto mask = RenderTexture::Take(plan.main.width >> 1, plan.main.height >> 1, hasGlow ? 16 : 0,
                                          hasGlow ? Format::ARGB32 : features.shadowFormat);
    camera.CopyFrom(*mainCamera);
    camera.aspect = mainCamera->GetAspect();
    camera.viewport = {0, 0, 1, 1};
    camera.clear = Camera::Clear::SolidColor;
    camera.background = {0, 0, 0, 0};
    camera.SetTarget(mask);
    if (hasGlow)
    {
        camera.cullingMask = Bit(LayersID::Terrain); // hills hide what glows behind them
        camera.RenderWithShader(passes->depthShader, "");
    }
    else
    {
        // Shadows alone need nothing of the scene: no layer is drawn, and the mask has no depth
        // buffer.
        camera.cullingMask = 0;
        camera.Render();
    }
    camera.SetTarget(nullptr);

    // Reads the shared mask without changing it, so it can run once for the shadows and once for
    // the glow.
    const auto soften = [&](Held<RenderTexture>& target, const Blur::Way& way)
    {
        target = RenderTexture::Take(plan.main.width >> 3, plan.main.height >> 3, 0, way.format);
        passes->blur.DoBlur(mask, *target, way);
    };
    using Channel = ShaderProcessingChannel;
    if (shadows.HasMask())
    {
        // The source channel follows from how the mask was laid out above; the result is always
        // read from red.
        soften(passes->shadows,
               {hasGlow ? Channel::A : Channel::R, Channel::R, features.shadowFormat, 3, shadows.blurSize});
        Graphics::Globals().SetTexture(Id::GDynamicShadowMark, passes->shadows);
    }
    if (hasGlow)
    {
        soften(passes->glow, {Channel::RGB, Channel::RGB, Format::ARGB32, 3, 2.5f});
        silhouettes.SetGlow(passes->glow);
    }
    // Only now, after both blurs have read it.
    RenderTexture::GiveBack(mask);
}

void RenderPipeline::DrawDepthMap()
{
    Camera& camera = passes->auxCamera;
    // Point filtering, because a mean of two depths at an edge would belong to neither surface.
    passes->depths = RenderTexture::Take(plan.depthMap.width, plan.depthMap.height, 24, Format::Depth,
                                         Engine::Texture::Filter::Point);
    camera.CopyFrom(*mainCamera);
    camera.aspect = mainCamera->GetAspect();
    camera.viewport = {0, 0, 1, 1};
    camera.clear = Camera::Clear::SolidColor;
    // Only these layers count as something near; water, effects and the interface leave no depth.
    camera.cullingMask = Bit(LayersID::Default) | Bit(LayersID::Terrain) | Bit(LayersID::Units);
    camera.SetTarget(passes->depths);
    camera.RenderWithShader(passes->depthShader, "RenderType");
    camera.SetTarget(nullptr);
    Graphics::Globals().SetTexture(Id::GDepthMap, passes->depths);
}

void RenderPipeline::ForgetMasks()
{
    // Also runs in frames that drew none of these, so the handles may be null here.
    for (auto* texture : {&passes->shadows, &passes->glow, &passes->depths})
    {
        RenderTexture::GiveBack(*texture);
        *texture = nullptr;
    }
    passes->reflection.GiveBack();
    // Whoever reads them now, or in a frame that does not draw them, sees no shadow, no mirror, and nothing
    // near.
    auto& globals = Graphics::Globals();
    globals.SetTexture(Id::GDynamicShadowMark, Engine::Texture2D::Black());
    globals.SetTexture(Id::GReflectionMap, Engine::Texture2D::Black());
    globals.SetTexture(Id::GDepthMap, Engine::Texture2D::White());
}

void RenderPipeline::OnAfterRender()
{
    if (!Display::IsOpen())
    {
        return;
    }
    // Comes first, so that the layers drawn after the scene read the neutral textures instead of
    // pictures that were given back.
    ForgetMasks();
    if (plan.hasOsd)
    {
        DrawOsdLayer();
    }
    if (plan.hasMainTarget)
    {
        Graphics::Discard(false, true);
        // Has to follow the OSD layer, which is drawn into the same picture and so gets its share
        // of bloom and tone mapping.
        Compose();
    }
    const bool isGrab = plan.hasMainTarget && plan.grab.width > 0;
    // Null stands for the screen. A grab needs the main target, since composing reads the scene
    // from it.
    const auto grab = isGrab ? RenderTexture::Take(plan.grab.width, plan.grab.height, 24) : nullptr;
    DrawInterface(grab);
    if (isGrab)
    {
        TakeGrab(*grab);
        RenderTexture::GiveBack(grab);
        mainCamera->aspect = 0; // the screen's again
    }
    // The interface pass above still reads these two through the compose material, so they cannot
    // go back any earlier.
    for (auto* texture : {&passes->main, &passes->blurred})
    {
        RenderTexture::GiveBack(*texture);
        *texture = nullptr;
    }
    // Between frames rays and places on the screen are those of what the player sees.
    mainCamera->SetTarget(nullptr);
    mainCamera->viewport = actuallyRenderRect;
    shake.PutBack(GetNode());
}

void RenderPipeline::DrawOsdLayer()
{
    const LightRigs::LightingSetup* const setup = rigs.GetOsdSetup();
    if (setup == nullptr)
    {
        return;
    }
    // The layer is lit by its own setup, so the scene's exposure must not reach it. Tone and
    // shading tier are global and are both set back at the end.
    TellTone(1);
    Keywords::ApplyShadingTier(LumoShadingTiers::Tier0);
    {
        const LightRigs::Override lights(*setup, rigs.osdDynamicGIParams, rigs.osdAndUIAmbientColor, false,
                                         settings.lightsConfig);
        Camera& camera = passes->auxCamera;
        camera.CopyFrom(*mainCamera);
        // Nothing is cleared, as the layer goes over the scene that is already in the picture.
        camera.clear = Camera::Clear::Nothing;
        camera.cullingMask = Bit(LayersID::OSD);
        camera.Render();
        camera.SetTarget(nullptr);
    }
    Keywords::ApplyShadingTier(tiers.GetBlock(graphicsQualityTier).shadingTier);
    TellTone(settings.lightingExposure);
}

// Prepares the material for the final step; the drawing itself happens in DrawInterface. Blur and
// bloom exclude each other here, and blur wins.
void RenderPipeline::Compose()
{
    if (plan.isBlurred)
    {
        // Sized by the screen and not by the plan, so the blur looks equally wide in each tier.
        passes->blurred =
            RenderTexture::Take(Display::GetWidth() >> 2, Display::GetHeight() >> 2, 0, plan.mainFormat);
        passes->blur.DoBlur(
            passes->main, *passes->blurred,
            {ShaderProcessingChannel::RGB, ShaderProcessingChannel::RGB, plan.mainFormat, 9, 4});
    }
    else if (plan.hasBloom)
    {
        passes->bloom.DoHDRBloom(passes->main, settings,
                                 tiers.GetBlock(graphicsQualityTier).hdrBloomIteration, passes->auxCamera,
                                 *mainCamera);
    }
    const bool isScreenSize =
        plan.main.width == Display::GetWidth() && plan.main.height == Display::GetHeight();
    // At equal sizes each pixel is copied exactly; otherwise the picture is scaled and needs
    // smoothing.
    passes->main->SetFilter(isScreenSize ? Engine::Texture::Filter::Point
                                         : Engine::Texture::Filter::Bilinear);
    Material& material = *passes->finalComposeMaterial;
    material.SetTexture(Id::MainTex, passes->blurred ? passes->blurred : passes->main);
    material.SetTexture(Id::AuxTex, passes->bloom.GetResult());
    material.SetFloat(Id::GFinalExposure, settings.finalExposure);
    material.SetColor(Id::FinalLerpColor, settings.finalLerpColor);
    material.SwitchKeyword("_GLinearHDRPostProcess", true);
    material.SwitchKeyword("_GApplyBloom", plan.hasBloom);
    // An exposure of 1 or a lerp colour with zero alpha changes nothing, so the shader skips that
    // work.
    material.SwitchKeyword("_GExposureAdjustment", settings.finalExposure != 1);
    material.SwitchKeyword("_GFinalLerpColor", settings.finalLerpColor.a > 0);
}

void RenderPipeline::DrawInterface(const Held<RenderTexture>& output)
{
    Graphics::SetTarget(output.Get());
    if (!plan.isSafe)
    {
        Graphics::Clear(true, true, {0, 0, 0, 1}); // also beside what the game draws into
    }
    // The buffer belongs to the interface camera and runs before its opaque objects, which puts
    // the scene beneath the interface within one Render.
    passes->finalCompose.Switch(uiCamera.Get(), plan.hasMainTarget);
    if (!uiCamera)
    {
        // With no interface camera to carry the buffer, the scene is drawn by hand over the whole
        // target.
        if (plan.hasMainTarget && Graphics::SelectPass(*passes->finalComposeMaterial))
        {
            Graphics::DrawMesh(*Engine::Mesh::FullScreen(), Engine::Matrix4(1));
        }
        return;
    }
    const bool isLit = rigs.IsUiLit() && !plan.isSafe;
    Keywords::SwitchShaderIOMode(isLit ? ShaderIOMode::LinearInputGammaOutput
                                       : ShaderIOMode::GammaInputGammaOutput);
    if (scissorTestRect)
    {
        DrawScissorTestRect();
    }
    // Held in an optional so that the override, if there is one, lasts until after Render at the
    // end of this function.
    std::optional<LightRigs::Override> lights;
    if (isLit)
    {
        lights.emplace(rigs.uiCamera, rigs.uiCameraDynamicGIParams, rigs.osdAndUIAmbientColor, true,
                       settings.lightsConfig);
    }
    const Engine::CameraSettings own = *uiCamera; // for when it draws by itself again
    // In safe mode the target was not cleared above and may already hold the scene, so only depth
    // is cleared. Otherwise the clear above has done it all.
    uiCamera->clear = plan.isSafe ? Camera::Clear::Depth : Camera::Clear::Nothing;
    uiCamera->viewport = actuallyRenderRect;
    // A hidden interface draws no layer, but Render still has to run, because it carries the
    // composed scene.
    uiCamera->cullingMask = plan.isInterfaceShown ? own.cullingMask : 0;
    uiCamera->SetTarget(output);
    uiCamera->Render();
    uiCamera->clear = own.clear;
    uiCamera->cullingMask = own.cullingMask;
    uiCamera->SetTarget(nullptr);
}

void RenderPipeline::DrawScissorTestRect()
{
    const Engine::Vector2 screen(Display::GetWidth(), Display::GetHeight());
    const float left = scissorTestRect->x / screen.x;
    const float right = left + scissorTestRect->width / screen.x;
    // The rectangle counts pixels from the top, the unit square from the bottom. On a screen 1080
    // high, y = 108 with a height of 216 gives a top of 0.9 and a bottom of 0.7.
    const float top = 1 - scissorTestRect->y / screen.y;
    const float bottom = top - scissorTestRect->height / screen.y;
    const Graphics::UnitSquare square;
    if (Graphics::SelectPass(*passes->scissorTestRectMaterial))
    {
        constexpr float depth = 0.1f;
        Graphics::DrawQuad(std::array{Vector3(left, top, depth), Vector3(right, top, depth),
                                      Vector3(right, bottom, depth), Vector3(left, bottom, depth)});
    }
}

} // namespace TavRender
