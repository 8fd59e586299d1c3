#pragma once

#include "client/render/pipeline/RenderTypes.h"
#include "engine/core/Asset.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Json;
class Light;
class Material;
class Renderer;
class Texture2D;
} // namespace Engine

namespace TavRender
{

class RenderPipeline;
class SceneRenderParams;

/// The one door to the picture: what scenes, battles, panels and scripts ask of the render master. All of it
/// shows in the next frame. Where there is no master, as in most tests, nothing happens.
class LumoplayRenderMasterControlAgent : public Engine::Component
{
public:
    // Quality.
    static void SetGraphicsQuality(LumoGraphicsQualityTiers tier);
    static LumoGraphicsQualityTiers GraphicsQualitySettingRecommend();
    /// Fills the tiers for this device, from the tables or the server's own settings; gives the report on it.
    static Engine::Json ApplyDeviceSpecificGraphicsConfig(const std::optional<std::vector<int>>& settings);
    /// Straight to the screen, without targets and effects.
    static void ToggleGraphicsPipelineSafeMode(bool on);

    // What is shown.
    /// Off behind panels that cover everything.
    static void ToggleSceneContentRendering(bool on);
    /// The scene out of focus behind a panel.
    static void BlurMainCamera(bool on);
    /// A tint over the scene: the colour's alpha says how much.
    static void SetFinalLerpColor(const Engine::Color& color);
    /// The share of the screen that the game draws into.
    static void SetupViewport(const Engine::Rect& rect);
    /// In pixels from the upper left: widgets with a clipping shader show only there.
    static void EnableScissorTestRect(float x, float y, float width, float height);
    static void DisableScissorTestRect();
    /// To the sides by up to `range`, and half as much up and down, fading over the duration.
    static void ShakeCamera(float range, float duration);

    // The camera.
    static void SetMainCameraClearColor(const Engine::Color& color);
    static void SetMainCameraClipPlane(float nearPlane, float farPlane);
    static void SetMainCameraFOV(float degrees);
    static void SetSkyboxMaterial(const Engine::Held<Engine::Material>& material);
    static void SetExposure(float lighting, float final);
    static void SetupToneMappingParameters(float white, float midIn, float midOut);
    static void SetupSceneGeneralParameters(bool needDepthMap, bool enableFogOverride, bool enableFog,
                                            const Engine::Color& fogColor, float fogStart, float fogEnd);

    // Light.
    static void SetLightsConfig(LightsConfig config);
    static void SetLights(Engine::Light* primary, Engine::Light* secondary);
    static void SetCameraSpaceLightProperties(const Engine::Color& osdPrimary,
                                              const Engine::Color& osdSecondary,
                                              const Engine::Color& uiPrimary,
                                              const Engine::Color& uiSecondary);
    static void ChangeCameraSpaceLightSetup(CameraSpaceLightingSetupFlags flag);
    static void SetOSDDynamicGIParameters(const Engine::Vector4& parameters);
    static void SetUIDynamicGIParameters(const Engine::Vector4& parameters);
    static void SetOSDAndUIAmbientColor(const Engine::Color& color);
    /// Models on the layer OSD, over the finished scene, in the light of the rig for that side.
    static void ToggleOSDLayer(bool on);
    static void ToggleSimpleTerrainShadingMode(bool on);

    // Bloom.
    static void ToggleBloomEffect(bool on);
    static void ToggleBloomExtraPass(bool on);
    static void SetBloomThreshold(float threshold);
    static void SetBloomIntensity(float intensity);
    static void SetLensDirtTexture(const Engine::Held<Engine::Texture2D>& texture);
    static void SetLensDirtIntensity(float intensity);

    // The mirror on the ground.
    static void TogglePlanarReflection(bool skybox, bool dynamicObjects, bool staticObjects, bool particles,
                                       float blur, float planeHeight, float clipOffset);
    static void SetSSRPlainHeightLocator(Engine::Node* locator);

    // Shadows. Ids go from 0 to 127; -1 is none, and removing it does nothing.
    static void SetPlanarShadowParameters(float bias, float intensity, float scaler, float blurSize);
    static void SetPlanarShadowMode(PlanarShadowMode mode);
    /// The node stands on the ground that takes the shadow.
    static int AddPlanarShadowCaster(Engine::Renderer& renderer, Engine::Node* heightLocator, bool needClip,
                                     float radius, float height);
    static void DeletePlanarShadowCaster(int id);
    static void DeleteAllPlanarShadowCasters();

    // Silhouettes that glow around a body, and bodies that show through what hides them.
    static int AddSoftSilhouetteRenderer(Engine::Renderer& renderer);
    static void SetSoftSilhouetteRendererColor(int id, const Engine::Color& color);
    static void DeleteSoftSilhouetteRenderer(int id);
    static void DeleteAllSoftSilhouetteRenderers();
    static int AddOccludeeRenderer(Engine::Renderer& renderer, const Engine::Color& color);
    static void DeleteOccludeeRenderer(int id);
    static void DeleteAllOccludeeRenderers();

    // The scene's own settings.
    /// Those of the object tagged "SceneRenderingController", if there is one.
    static void ConnectWithScene();
    static void ConnectWithSceneRenderParams(Engine::Node* object, bool enableSceneContentRendering);
    static void DisconnectWithCurrentSceneRenderParams();
    static void SetCurrentMainTerrainFieldHeight(float height);
    static void SetCurrentMainTerrainFieldHeightReferenceTransform(Engine::Node* node);

    static SceneRenderParams* GetConnected();
    static RenderPipeline* GetMaster();

private:
    void OnEnabled() override;
    static void Connect(SceneRenderParams& scene);

    static inline Engine::Ref<SceneRenderParams> currentlyConnectedSceneRenderParams;
    static inline Engine::Ref<RenderPipeline> lmRuntimeRenderMaster;
};

} // namespace TavRender
