/*
 * Passes static calls from scenes and scripts on to one render master and to the settings of the
 * connected scene. Most setters go through Ask, which drops the call when no master is held, or
 * through Set, which writes one field of the master's PictureSettings. OnEnabled finds the master,
 * so an agent must be enabled first. Connecting a scene retires the one before it and then pushes
 * the new values through the same public setters. The master and the connected scene are static,
 * so agents share them. The description at the end gives scripts the names they call.
 */
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/base/Tags.h"
#include "client/render/pipeline/GlobalShaderKeywords.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "client/render/pipeline/RenderPipeline.h"
#include "client/render/pipeline/SceneRenderParams.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/TextureCube.h"
#include "engine/scene/Node.h"

namespace TavRender
{

using Agent = LumoplayRenderMasterControlAgent;
using Engine::Color;
using Engine::Vector4;
using Master = RenderPipeline;

namespace
{

/// The master's answer; without one, nothing.
template <class Function> auto Ask(Function&& function)
{
    using Answer = decltype(function(std::declval<Master&>()));
    // Looked up anew on each call, so a function handed to Ask must not keep the reference for
    // later.
    Master* const master = Agent::GetMaster();
    // std::optional cannot hold void, so functions without an answer need a branch of their own.
    if constexpr (std::is_void_v<Answer>)
    {
        if (master != nullptr)
        {
            function(*master);
        }
    }
    else
    {
        // An empty optional means that there was no master; callers choose their own fallback with
        // value_or, such as -1 for an id.
        return master != nullptr ? std::optional<Answer>(function(*master)) : std::nullopt;
    }
}

/// Writes into the settings from which the next frame starts.
template <class Field, class Value> void Set(Field PictureSettings::*field, const Value& value)
{
    // The pointer to member chooses the field: Set(&PictureSettings::wantsBloom, on) ends as
    // master.settings.wantsBloom = on. Field and value have separate types, so the value need only
    // be assignable to the field.
    Ask([&](Master& master) { master.settings.*field = value; });
}

} // namespace

// Fills the shared reference only while it is empty. A second agent enabled later does not replace
// a master that is still held.
void Agent::OnEnabled()
{
    if (!lmRuntimeRenderMaster)
    {
        lmRuntimeRenderMaster = Get<Master>();
    }
}

// Null while no scene is connected, so callers must check it.
SceneRenderParams* Agent::GetConnected()
{
    return currentlyConnectedSceneRenderParams.Get();
}

// Null until an agent has been enabled and has found a master. Ask does that check for the setters
// here.
RenderPipeline* Agent::GetMaster()
{
    return lmRuntimeRenderMaster.Get();
}

void Agent::SetGraphicsQuality(LumoGraphicsQualityTiers tier)
{
    Ask([&](Master& master) { master.ApplyGraphicsQualityTier(tier); });
}

// Reads the tier that ApplyDeviceSpecificGraphicsConfig left in the master, so that call should
// come first. Without a master the answer is Tier2.
LumoGraphicsQualityTiers Agent::GraphicsQualitySettingRecommend()
{
    return Ask([](Master& master) { return master.tiers.recommended; })
        .value_or(LumoGraphicsQualityTiers::Tier2);
}

// The call is virtual, so the kind of master decides what happens: LumoplayL6RenderMasterControl
// consults its tiers, while LumoplayV6LightingControl_ART ignores the settings and gives a fixed
// answer. Without a master the result is an empty object, not null.
Engine::Json Agent::ApplyDeviceSpecificGraphicsConfig(const std::optional<std::vector<int>>& settings)
{
    return Ask([&](Master& master) { return master.ApplyDeviceSpecificGraphicsConfig(settings); })
        .value_or(Engine::Json::Object());
}

void Agent::ToggleGraphicsPipelineSafeMode(bool on)
{
    Ask([&](Master& master) { master.ToggleGraphicsPipelineSafeMode(on); });
}

void Agent::ToggleSceneContentRendering(bool on)
{
    Set(&PictureSettings::shouldRenderSceneContent, on);
}

void Agent::BlurMainCamera(bool on)
{
    Set(&PictureSettings::shouldBlurSceneRenderContent, on);
}

void Agent::SetFinalLerpColor(const Color& color)
{
    Set(&PictureSettings::finalLerpColor, color);
}

// Goes through a method of the master and not through PictureSettings, as do the two scissor calls
// below.
void Agent::SetupViewport(const Engine::Rect& rect)
{
    Ask([&](Master& master) { master.SetupViewport(rect); });
}

void Agent::EnableScissorTestRect(float x, float y, float width, float height)
{
    Ask([&](Master& master) { master.EnableScissorTestRect({x, y, width, height}); });
}

void Agent::DisableScissorTestRect()
{
    Ask([](Master& master) { master.DisableScissorTestRect(); });
}

void Agent::ShakeCamera(float range, float duration)
{
    Ask([&](Master& master) { master.shake.Start(range, duration); });
}

void Agent::SetMainCameraClearColor(const Color& color)
{
    Set(&PictureSettings::mainCameraBackgroundColor, color);
}

// Written straight to the master's camera, not to PictureSettings as the clear colour is. Both
// planes are set in one call, so the camera does not keep one from the last scene.
void Agent::SetMainCameraClipPlane(float nearPlane, float farPlane)
{
    Ask(
        [&](Master& master)
        {
            master.GetCamera().nearClipPlane = nearPlane;
            master.GetCamera().farClipPlane = farPlane;
        });
}

void Agent::SetMainCameraFOV(float degrees)
{
    Ask([&](Master& master) { master.GetCamera().fieldOfView = degrees; });
}

void Agent::SetSkyboxMaterial(const Engine::Held<Engine::Material>& material)
{
    Set(&PictureSettings::skyboxMaterial, material);
}

// Two independent fields: one exposure for the lighting and one for the final picture.
void Agent::SetExposure(float lighting, float final)
{
    Set(&PictureSettings::lightingExposure, lighting);
    Set(&PictureSettings::finalExposure, final);
}

// The first parameter, white, lands in tmHDRMax; the other two keep their names.
void Agent::SetupToneMappingParameters(float white, float midIn, float midOut)
{
    Set(&PictureSettings::tmHDRMax, white);
    Set(&PictureSettings::tmMidIn, midIn);
    Set(&PictureSettings::tmMidOut, midOut);
}

// The unnamed first parameter is the scene's needDepthMap. It has no effect, because the depth map
// is asked for in every case. The fog goes to global state and is therefore set even where there
// is no master.
void Agent::SetupSceneGeneralParameters(bool, bool enableFogOverride, bool enableFog, const Color& fogColor,
                                        float fogStart, float fogEnd)
{
    using Engine::RenderSettings;
    // Without the override the global fog stays as it is, including whatever an earlier scene
    // wrote there.
    if (enableFogOverride)
    {
        RenderSettings::hasFog = enableFog;
        RenderSettings::fogColor = fogColor;
        RenderSettings::fogStart = fogStart;
        RenderSettings::fogEnd = fogEnd;
    }
    // Bound after the override, so it reads the fog colour that is now in force, whether new or
    // left over.
    const Color& fog = RenderSettings::fogColor;
    // Red, green and blue are squared while alpha goes out unchanged: a channel of 0.5 reaches the
    // shaders as 0.25. The colour in RenderSettings itself is not altered.
    Engine::Graphics::Globals().SetVector(LumoPropertyHashID::GFogColor,
                                          {fog.r * fog.r, fog.g * fog.g, fog.b * fog.b, fog.a});
    // Water and soft particles read it wherever they are: scenes do not say so reliably.
    Set(&PictureSettings::wantsDepthMap, true);
}

void Agent::SetLightsConfig(LightsConfig config)
{
    Set(&PictureSettings::lightsConfig, config);
}

// The config and the lights are set by separate calls; a caller that changes one has to see to the
// other, as PushCameraAndTone does.
void Agent::SetLights(Engine::Light* primary, Engine::Light* secondary)
{
    Ask([&](Master& master) { master.SetLights(primary, secondary); });
}

// The four colours go to the master's rigs, not to PictureSettings: first the pair for the OSD,
// then the pair for the interface.
void Agent::SetCameraSpaceLightProperties(const Color& osdPrimary, const Color& osdSecondary,
                                          const Color& uiPrimary, const Color& uiSecondary)
{
    Ask([&](Master& master)
        { master.rigs.SetCameraSpaceLightProperties(osdPrimary, osdSecondary, uiPrimary, uiSecondary); });
}

void Agent::ChangeCameraSpaceLightSetup(CameraSpaceLightingSetupFlags flag)
{
    Ask([&](Master& master) { master.rigs.flag = flag; });
}

// The four parts are, in order, the intensity of the primary light, that of the secondary light,
// indirect diffuse and indirect specular. PushRigsAndMirror fills them so, and the UI version
// below keeps the same order.
void Agent::SetOSDDynamicGIParameters(const Vector4& parameters)
{
    Ask([&](Master& master) { master.rigs.osdDynamicGIParams = parameters; });
}

void Agent::SetUIDynamicGIParameters(const Vector4& parameters)
{
    Ask([&](Master& master) { master.rigs.uiCameraDynamicGIParams = parameters; });
}

// One colour serves both the OSD and the interface; they cannot be given different ambient light
// here.
void Agent::SetOSDAndUIAmbientColor(const Color& color)
{
    Ask([&](Master& master) { master.rigs.osdAndUIAmbientColor = color; });
}

void Agent::ToggleOSDLayer(bool on)
{
    Set(&PictureSettings::shouldRenderOSDLayer, on);
}

// Switches a global shader keyword and does not ask the master, so it works without one and stays
// on until it is switched off.
void Agent::ToggleSimpleTerrainShadingMode(bool on)
{
    GlobalShaderKeywords::Switch(GlobalShaderKeywords::ForceSimpleShading, on);
}

void Agent::ToggleBloomEffect(bool on)
{
    Set(&PictureSettings::wantsBloom, on);
}

void Agent::ToggleBloomExtraPass(bool on)
{
    Set(&PictureSettings::shouldRenderBloomExtraPass, on);
}

void Agent::SetBloomThreshold(float threshold)
{
    Set(&PictureSettings::bloomThreshold, threshold);
}

void Agent::SetBloomIntensity(float intensity)
{
    Set(&PictureSettings::bloomIntensity, intensity);
}

void Agent::SetLensDirtTexture(const Engine::Held<Engine::Texture2D>& texture)
{
    Set(&PictureSettings::lensDirtTexture, texture);
}

void Agent::SetLensDirtIntensity(float intensity)
{
    Set(&PictureSettings::lensDirtIntensity, intensity);
}

// Replaces all seven reflection settings together, so a caller who wants to change one must pass
// the current values of the others. The height locator is not among them; SetSSRPlainHeightLocator
// sets it.
void Agent::TogglePlanarReflection(bool skybox, bool dynamicObjects, bool staticObjects, bool particles,
                                   float blur, float planeHeight, float clipOffset)
{
    Ask(
        [&](Master& master)
        {
            PictureSettings& settings = master.settings;
            settings.reflectSkybox = skybox;
            settings.reflectDynamic = dynamicObjects;
            settings.reflectStatic = staticObjects;
            settings.reflectParticleFX = particles;
            settings.reflectionBlur = blur;
            settings.reflectionPlainHeight = planeHeight;
            settings.reflectionPlainClipOffset = clipOffset;
        });
}

// Stores the given node in the settings next to the fixed plane height, which this call leaves
// alone.
void Agent::SetSSRPlainHeightLocator(Engine::Node* locator)
{
    Ask([&](Master& master) { master.settings.reflectionPlainHeightLocator = locator; });
}

// These belong to the master's shadows, not to PictureSettings, and apply to the shadows as a
// whole rather than to one caster.
void Agent::SetPlanarShadowParameters(float bias, float intensity, float scaler, float blurSize)
{
    Ask(
        [&](Master& master)
        {
            master.shadows.heightBias = bias;
            master.shadows.intensity = intensity;
            master.shadows.lengthScaler = scaler;
            master.shadows.blurSize = blurSize;
        });
}

void Agent::SetPlanarShadowMode(PlanarShadowMode mode)
{
    Ask([&](Master& master) { master.shadows.SetPlanarShadowMode(mode); });
}

// The unnamed bool is not used. The locator serves twice: it goes with the new caster, and it
// becomes the height reference of the connected scene.
int Agent::AddPlanarShadowCaster(Engine::Renderer& renderer, Engine::Node* heightLocator, bool, float radius,
                                 float height)
{
    // Done before the caster is added and whatever comes of that, so the reference changes even
    // when the result is -1. With several casters the locator of the latest one counts.
    SetCurrentMainTerrainFieldHeightReferenceTransform(heightLocator);
    return Ask([&](Master& master) { return master.shadows.Add(renderer, heightLocator, radius, height); })
        .value_or(-1);
}

// Leaves the scene's height reference alone, even if it came from this caster; only removing all
// casters clears it.
void Agent::DeletePlanarShadowCaster(int id)
{
    Ask([&](Master& master) { master.shadows.Remove(id); });
}

// Also drops the height reference that AddPlanarShadowCaster gave to the connected scene, so the
// scene does not go on using the node of a caster that is gone.
void Agent::DeleteAllPlanarShadowCasters()
{
    Ask([](Master& master) { master.shadows.RemoveAll(); });
    SetCurrentMainTerrainFieldHeightReferenceTransform(nullptr);
}

// The id is needed to change the colour or to remove the silhouette later. It is -1 when there is
// no master.
int Agent::AddSoftSilhouetteRenderer(Engine::Renderer& renderer)
{
    return Ask([&](Master& master) { return master.silhouettes.AddSoft(renderer); }).value_or(-1);
}

void Agent::SetSoftSilhouetteRendererColor(int id, const Color& color)
{
    Ask([&](Master& master) { master.silhouettes.SetSoftColor(id, color); });
}

void Agent::DeleteSoftSilhouetteRenderer(int id)
{
    Ask([&](Master& master) { master.silhouettes.RemoveSoft(id); });
}

void Agent::DeleteAllSoftSilhouetteRenderers()
{
    Ask([](Master& master) { master.silhouettes.RemoveAllSoft(); });
}

// Unlike a soft silhouette, an occludee gets its colour here, and this class has no call to change
// it afterwards. Soft silhouettes and occludees are removed by separate calls, so an id from one
// must not be passed to the other.
int Agent::AddOccludeeRenderer(Engine::Renderer& renderer, const Color& color)
{
    return Ask([&](Master& master) { return master.silhouettes.AddOccludee(renderer, color); }).value_or(-1);
}

void Agent::DeleteOccludeeRenderer(int id)
{
    Ask([&](Master& master) { master.silhouettes.RemoveOccludee(id); });
}

void Agent::DeleteAllOccludeeRenderers()
{
    Ask([](Master& master) { master.silhouettes.RemoveAllOccludees(); });
}

namespace
{

/// What both ways of connecting hand over.
void PushCameraAndTone(const SceneRenderParams& scene)
{
    // The public setters are used here, so a scene's values take the same path as those from
    // scripts, and without a master they are dropped in the same way.
    Agent::SetMainCameraClearColor(scene.mainCameraClearColor);
    Agent::SetMainCameraClipPlane(scene.mainCameraNearClip, scene.mainCameraFarClip);
    Agent::SetMainCameraFOV(scene.mainCameraFOV);
    Agent::SetSkyboxMaterial(scene.skyboxMaterial);
    Agent::SetLightsConfig(scene.lightsConfig1);
    // The scene holds references to its lights; Get turns them into the plain pointers that
    // SetLights takes.
    Agent::SetLights(scene.primaryLight.Get(), scene.secondaryLight.Get());
    Agent::ToggleBloomEffect(scene.enableBloom);
    Agent::ToggleBloomExtraPass(scene.enableBloomExtraPass);
    Agent::SetBloomThreshold(scene.bloomThreshold);
    Agent::SetBloomIntensity(scene.bloomIntensity);
    Agent::SetPlanarShadowParameters(scene.primaryLightShadowBias, scene.primaryLightShadowIntensity,
                                     scene.primaryLightShadowFadeLengthScaler,
                                     scene.primaryLightShadowBlurSize);
    Agent::SetExposure(scene.lightingExposure, scene.finalExposure);
    Agent::SetupToneMappingParameters(scene.tmHDRMax, scene.tmMidIn, scene.tmMidOut);
    // needDepthMap is passed on but changes nothing. If enableFogOverride is false, the four fog
    // values after it are ignored too.
    Agent::SetupSceneGeneralParameters(scene.needDepthMap, scene.enableFogOverride, scene.enableFog,
                                       scene.fogColor, scene.fogStart, scene.fogEnd);
}

// Called only by ConnectWithSceneRenderParams. After ConnectWithScene the rigs, lens dirt, mirror,
// shadow mode and terrain shading therefore keep the values they had before.
void PushRigsAndMirror(const SceneRenderParams& scene)
{
    Agent::ToggleSimpleTerrainShadingMode(scene.simpleTerrainShading);
    Agent::SetCameraSpaceLightProperties(scene.OSDPrimaryLightColor1, scene.OSDSecondaryLightColor1,
                                         scene.UIPrimaryLightColor1, scene.UISecondaryLightColor1);
    Agent::SetOSDDynamicGIParameters({scene.OSDDynamicObjectPrimaryLightIntensityAdjustment1,
                                      scene.OSDDynamicObjectSecondaryLightIntensityAdjustment1,
                                      scene.OSDDynamicObjectIndirectLightDiffuseIntensity1,
                                      scene.OSDDynamicObjectIndirectLightSpecularIntensity1});
    Agent::SetUIDynamicGIParameters({scene.UIDynamicObjectPrimaryLightIntensityAdjustment1,
                                     scene.UIDynamicObjectSecondaryLightIntensityAdjustment1,
                                     scene.UIDynamicObjectIndirectLightDiffuseIntensity1,
                                     scene.UIDynamicObjectIndirectLightSpecularIntensity1});
    Agent::SetOSDAndUIAmbientColor(scene.OSDUIAmbientColor);
    Agent::SetLensDirtTexture(scene.lensDirtTexture);
    Agent::SetLensDirtIntensity(scene.lensDirtIntensity);
    Agent::TogglePlanarReflection(scene.reflectSkybox, scene.reflectDynamic, scene.reflectStatic,
                                  scene.reflectParticleFX, scene.reflectionBlur, scene.reflectionPlainHeight,
                                  scene.reflectionPlainClipOffset);
    Agent::SetPlanarShadowMode(scene.planarShadowMode);
}

} // namespace

// The short way to connect: it pushes only camera, light and tone, and neither applies the scene's
// quality override nor runs its status job. If there is no tagged node, or the node has no
// SceneRenderParams, the present connection stays as it is.
void Agent::ConnectWithScene()
{
    const Engine::Node* const node = Engine::Node::FindByTag(Client::Tags::SceneRenderingController);
    SceneRenderParams* const scene = node != nullptr ? node->Get<SceneRenderParams>() : nullptr;
    if (scene != nullptr)
    {
        Connect(*scene);
        PushCameraAndTone(*scene);
    }
}

// The full way to connect. A null object, or one without SceneRenderParams, changes nothing at
// all, and even enableSceneContentRendering is then ignored.
void Agent::ConnectWithSceneRenderParams(Engine::Node* object, bool enableSceneContentRendering)
{
    SceneRenderParams* const scene = object != nullptr ? object->Get<SceneRenderParams>() : nullptr;
    if (scene == nullptr)
    {
        return;
    }
    Connect(*scene);
    // Without the override the present tier stays, even if an earlier scene chose it.
    if (scene->graphicsQualityOverride)
    {
        SetGraphicsQuality(scene->graphicsQuality);
    }
    ToggleSceneContentRendering(enableSceneContentRendering);
    PushCameraAndTone(*scene);
    PushRigsAndMirror(*scene);
    // Runs last, when the scene is already the connected one and all its values have been pushed.
    scene->DoStatusUpdatingJob();
}

void Agent::Connect(SceneRenderParams& scene)
{
    // Connecting the same scene again must not disconnect it first, because that would switch off
    // its own node. The callers still push its values again, so a repeated call works as a
    // refresh.
    if (currentlyConnectedSceneRenderParams != &scene)
    {
        // Has to come before the assignment: it empties the reference, and in the other order it
        // would retire the new scene.
        DisconnectWithCurrentSceneRenderParams();
        currentlyConnectedSceneRenderParams = scene;
    }
}

// Does nothing when no scene is connected. The values already pushed to the master stay in force;
// only the link is cut.
void Agent::DisconnectWithCurrentSceneRenderParams()
{
    // The reference is emptied before the node is switched off, so a call back into this method
    // during the switch finds nothing left to disconnect.
    const auto connected = std::exchange(currentlyConnectedSceneRenderParams, nullptr);
    if (connected)
    {
        // Switches off the whole node that carries the settings, not just the component.
        connected->GetNode().SetActive(false);
    }
}

// The height is kept by the connected scene, not by the master; with no scene connected the value
// is lost and has to be sent again later.
void Agent::SetCurrentMainTerrainFieldHeight(float height)
{
    if (currentlyConnectedSceneRenderParams)
    {
        currentlyConnectedSceneRenderParams->SetCurrentMainTerrainFieldHeight(height);
    }
}

// Null is passed on as well, which is how DeleteAllPlanarShadowCasters takes the reference back.
void Agent::SetCurrentMainTerrainFieldHeightReferenceTransform(Engine::Node* node)
{
    if (currentlyConnectedSceneRenderParams)
    {
        currentlyConnectedSceneRenderParams->SetCurrentMainTerrainFieldHeightReferenceTransform(node);
    }
}

} // namespace TavRender

DESCRIBE(TavRender::LumoplayRenderMasterControlAgent, Engine::Component)
{
    // Static exposes a function with its own parameters, so changing a signature in the class also
    // changes what scripts must pass. The strings are the names scripts use and have to survive a
    // rename in C++.
    Static("SetGraphicsQuality", &Self::SetGraphicsQuality);
    Static("GraphicsQualitySettingRecommend", &Self::GraphicsQualitySettingRecommend);
    Static("ToggleGraphicsPipelineSafeMode", &Self::ToggleGraphicsPipelineSafeMode);
    Static("ToggleSceneContentRendering", &Self::ToggleSceneContentRendering);
    Static("BlurMainCamera", &Self::BlurMainCamera);
    Static("SetFinalLerpColor", &Self::SetFinalLerpColor);
    Static("SetupViewport", &Self::SetupViewport);
    Static("DisableScissorTestRect", &Self::DisableScissorTestRect);
    Static("ShakeCamera", &Self::ShakeCamera);
    Static("SetMainCameraClearColor", &Self::SetMainCameraClearColor);
    Static("SetMainCameraClipPlane", &Self::SetMainCameraClipPlane);
    Static("SetMainCameraFOV", &Self::SetMainCameraFOV);
    Static("SetSkyboxMaterial", &Self::SetSkyboxMaterial);
    Static("SetExposure", &Self::SetExposure);
    Static("SetupSceneGeneralParameters", &Self::SetupSceneGeneralParameters);
    Static("SetLightsConfig", &Self::SetLightsConfig);
    Static("SetLights", &Self::SetLights);
    Static("SetCameraSpaceLightProperties", &Self::SetCameraSpaceLightProperties);
    Static("ChangeCameraSpaceLightSetup", &Self::ChangeCameraSpaceLightSetup);
    Static("SetOSDDynamicGIParameters", &Self::SetOSDDynamicGIParameters);
    Static("SetUIDynamicGIParameters", &Self::SetUIDynamicGIParameters);
    Static("SetOSDAndUIAmbientColor", &Self::SetOSDAndUIAmbientColor);
    Static("ToggleOSDLayer", &Self::ToggleOSDLayer);
    Static("ToggleSimpleTerrainShadingMode", &Self::ToggleSimpleTerrainShadingMode);
    Static("ToggleBloomEffect", &Self::ToggleBloomEffect);
    Static("ToggleBloomExtraPass", &Self::ToggleBloomExtraPass);
    Static("SetBloomThreshold", &Self::SetBloomThreshold);
    Static("SetBloomIntensity", &Self::SetBloomIntensity);
    Static("SetLensDirtTexture", &Self::SetLensDirtTexture);
    Static("SetLensDirtIntensity", &Self::SetLensDirtIntensity);
    Static("TogglePlanarReflection", &Self::TogglePlanarReflection);
    Static("SetSSRPlainHeightLocator", &Self::SetSSRPlainHeightLocator);
    Static("ConnectWithScene", &Self::ConnectWithScene);
    Static("ConnectWithSceneRenderParams", &Self::ConnectWithSceneRenderParams);
    Static("DisconnectWithCurrentSceneRenderParams", &Self::DisconnectWithCurrentSceneRenderParams);
    Static("ApplyDeviceSpecificGraphicsConfig", &Self::ApplyDeviceSpecificGraphicsConfig);
    // Scripts pass a fifth argument, a bool, that the static function does not take. The lambda
    // accepts and drops it, and the plus sign turns the lambda into an ordinary function pointer.
    Method(
        "EnableScissorTestRect", +[](Self&, float x, float y, float width, float height, bool)
                                 { Self::EnableScissorTestRect(x, y, width, height); });
    // The same for two more floats at the end: only white, midIn and midOut are used.
    Method(
        "SetupToneMappingParameters", +[](Self&, float white, float midIn, float midOut, float, float)
                                      { Self::SetupToneMappingParameters(white, midIn, midOut); });

    Static("SetPlanarShadowParameters", &Self::SetPlanarShadowParameters);
    Static("SetPlanarShadowMode", &Self::SetPlanarShadowMode);
    Static("AddPlanarShadowCaster", &Self::AddPlanarShadowCaster);
    Static("DeletePlanarShadowCaster", &Self::DeletePlanarShadowCaster);
    Static("DeleteAllPlanarShadowCasters", &Self::DeleteAllPlanarShadowCasters);
    Static("AddSoftSilhouetteRenderer", &Self::AddSoftSilhouetteRenderer);
    Static("SetSoftSilhouetteRendererColor", &Self::SetSoftSilhouetteRendererColor);
    Static("DeleteSoftSilhouetteRenderer", &Self::DeleteSoftSilhouetteRenderer);
    Static("DeleteAllSoftSilhouetteRenderers", &Self::DeleteAllSoftSilhouetteRenderers);
    Static("AddOccludeeRenderer", &Self::AddOccludeeRenderer);
    Static("DeleteOccludeeRenderer", &Self::DeleteOccludeeRenderer);
    Static("DeleteAllOccludeeRenderers", &Self::DeleteAllOccludeeRenderers);
    Static("SetCurrentMainTerrainFieldHeight", &Self::SetCurrentMainTerrainFieldHeight);
    Static("SetCurrentMainTerrainFieldHeightReferenceTransform",
           &Self::SetCurrentMainTerrainFieldHeightReferenceTransform);

    // Scripts may still call what this picture has no use for.
    Method(
        "IsDeviceSpecificGraphicsConfigOverridesEnabled", +[](Self&) { return true; });
    // Does nothing, although the query above answers true.
    Method(
        "LoadGraphicsConfigOverrides", +[](Self&) {});
    Method(
        "SetMainCameraClearFlag", +[](Self&, int) {});
    Method(
        "SetAux1LayerMaskEffect", +[](Self&, int) {});
    Method(
        "SetAux1LayerMaskEffectColor", +[](Self&, const Engine::Color&) {});
    // Only accepts the call; it does not reach SetARCamera of LumoplayV6LightingControl_ART.
    Method(
        "SetARCamera", +[](Self&, Engine::Camera*, bool) {});
    // Five names share one empty function that takes a bool. To give one of them an effect, take
    // it out of this list and bind it separately.
    for (const char* name : {"ToggleToneMappingInFinalCompose", "ToggleCustomShadowMap", "ToggleAux1Layer",
                             "ToggleAux2Layer", "ToggleARCamera"})
    {
        Method(
            name, +[](Self&, bool) {});
    }
    StaticProperty("currentlyConnectedSceneRenderParams", &Self::GetConnected);
    // Gives the node that carries the connected settings, or null. The check is needed because
    // GetNode cannot be called without a scene.
    StaticProperty(
        "currentlyConnectedSceneRenderParamsObject",
        +[] { return Self::GetConnected() != nullptr ? &Self::GetConnected()->GetNode() : nullptr; });
}

DESCRIBE_ENUM(TavRender::LightsConfig, PrimaryDirSpec, PrimaryDirSpecSecondaryPointSpec,
              PrimaryDirSpecSecondaryDirSpec)

DESCRIBE_ENUM(TavRender::LumoGraphicsQualityTiers, TierBest, Tier0, Tier1, Tier2)

DESCRIBE_ENUM(TavRender::LumoShadingTiers, TierBest, Tier0, Tier1, Tier2)

DESCRIBE_ENUM(TavRender::PlanarShadowMode, Off, Auto, ForceBlob, ForceSilhouette)

DESCRIBE_ENUM(TavRender::CameraSpaceLightingSetupFlags, None, OSDLeft, OSDRight, UICamera)
