#pragma once

#include "client/render/pipeline/RenderTypes.h"
#include "engine/core/Asset.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Light;
class Material;
class PropertyId;
class Texture2D;
class TextureCube;
} // namespace Engine

namespace TavRender
{

/// How a scene is lit and shown: on the one object tagged "SceneRenderingController". It hands its settings
/// to the render master, and its lights and skies to all shaders, also where there is no master.
class SceneRenderParams : public Engine::Component
{
public:
    Engine::Color mainCameraClearColor{0, 0, 0, 1};
    float mainCameraNearClip = 2;
    float mainCameraFarClip = 100;
    float mainCameraFOV = 50;

    LightsConfig lightsConfig1 = LightsConfig::PrimaryDirSpec;
    Engine::Link<Engine::Light> primaryLight;
    Engine::Link<Engine::Light> secondaryLight;
    bool secondaryLightFreeMove = false; // else a point light follows the player's team
    float secondaryLightFollowSpeed = 2;
    float secondaryLightHeight = 3.5f;
    float dynamicObjectPrimaryLightIntensityAdjustment = 1;
    float dynamicObjectSecondaryLightIntensityAdjustment = 1;
    float dynamicObjectIndirectLightDiffuseIntensity = 0.5f;
    float dynamicObjectIndirectLightSpecularIntensity = 4;
    Engine::Held<Engine::TextureCube> dynamicObjectIndirectLightSpecularCubemap;
    bool useCombinedLightmap = false;
    float lightMapIntensity = 1;
    Engine::Held<Engine::Material> skyboxMaterial;
    bool simpleTerrainShading = false;
    float heightBasedFogStart = -20;
    float heightBasedFogEnd = 0;
    bool enableFogOverride = false;
    bool enableFog = false;
    Engine::Color fogColor{0, 0, 0, 1};
    float fogStart = 1;
    float fogEnd = 100;

    // The lights that hang on the camera: for models before the scene, and for the interface.
    Engine::Color OSDPrimaryLightColor1{1, 0.95686275f, 0.8392157f, 1};
    Engine::Color OSDSecondaryLightColor1{0.4117647f, 0.6f, 1, 1};
    float OSDDynamicObjectPrimaryLightIntensityAdjustment1 = 1;
    float OSDDynamicObjectSecondaryLightIntensityAdjustment1 = 3;
    float OSDDynamicObjectIndirectLightDiffuseIntensity1 = 0.5f;
    float OSDDynamicObjectIndirectLightSpecularIntensity1 = 4;
    Engine::Color UIPrimaryLightColor1{1, 0.95686275f, 0.8392157f, 1};
    Engine::Color UISecondaryLightColor1{0.4117647f, 0.6f, 1, 1};
    float UIDynamicObjectPrimaryLightIntensityAdjustment1 = 1;
    float UIDynamicObjectSecondaryLightIntensityAdjustment1 = 3;
    float UIDynamicObjectIndirectLightDiffuseIntensity1 = 0.5f;
    float UIDynamicObjectIndirectLightSpecularIntensity1 = 4;
    Engine::Color OSDUIAmbientColor{0.3f, 0.3f, 0.3f, 1};

    bool graphicsQualityOverride = true; // in place of the tier that the player chose
    LumoGraphicsQualityTiers graphicsQuality = LumoGraphicsQualityTiers::Tier0;

    PlanarShadowMode planarShadowMode = PlanarShadowMode::Auto;
    float primaryLightShadowIntensity = 1.5f;
    float primaryLightShadowFadeLengthScaler = 1;
    float primaryLightShadowBlurSize = 4;
    float primaryLightShadowBias = 0.01f;

    bool reflectSkybox = false;
    bool reflectStatic = false;
    bool reflectDynamic = false;
    bool reflectParticleFX = false;
    float reflectionBlur = 4;
    float reflectionPlainHeight = 0;
    float reflectionPlainClipOffset = 0;

    bool needDepthMap = false;
    bool enableBloom = false;
    bool enableBloomExtraPass = false;
    float bloomThreshold = 4;
    float bloomIntensity = 0.5f;
    Engine::Held<Engine::Texture2D> lensDirtTexture;
    float lensDirtIntensity = 10;
    float lightingExposure = 1;
    float finalExposure = 1;
    float tmMidIn = 0.18f;
    float tmMidOut = 0.18f;
    float tmHDRMax = 4;

    /// Takes the render master's picture over for this scene.
    void TriggerRenderMasterControllerReConnect(bool enableSceneContentRendering);
    /// Tells all shaders anew.
    void DoStatusUpdatingJob();
    void SetCurrentMainTerrainFieldHeight(float height) { currentMainTerrainFieldHeight = height; }
    /// The ground's height is that of this node; none: that of the mirror.
    void SetCurrentMainTerrainFieldHeightReferenceTransform(Engine::Node* node);

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

    void UpdateCubemaps() const;
    void SetLightmapType() const;
    void SetSkyboxMaterial() const;
    void SetGIParameters();
    void UpdatePrimaryLightParameters();
    void UpdateSecondaryLightParameters();

    /// What shaders were told last: they hear of changes only.
    struct Told
    {
        Engine::Color color;
        float intensity = 1;
        Engine::Quaternion rotation{1, 0, 0, 0};
        Engine::Vector3 position{0};
        float range = 0;
        bool isLinear = false;
    };
    void TellColor(const Engine::Light& light, Told& told, float adjustment, Engine::PropertyId forDynamic,
                   Engine::PropertyId forStatic);
    void TellDirection(const Engine::Light& light, Told& told, Engine::PropertyId direction);
    void MovePointLight();
    Told toldPrimary;
    Told toldSecondary;
    bool needUpdateAnyway = true;
    Engine::Vector3 secondaryLightCurrentPosition{0};
    float currentMainTerrainFieldHeight = -99999;
    Engine::Ref<Engine::Node> currentMainTerrainFieldHeightReferenceTransform;
};

} // namespace TavRender
