/*
 * Hands a scene's lighting to the shaders as global values and keeps them current while the
 * component is enabled. Enabling connects it to the render master and sends the whole set:
 * cubemaps, lightmap keyword, skybox, indirect light and fog height, then both lights. After that
 * the frame step looks at the lights alone, and sends a value only if it differs from the one last
 * sent, which is remembered per light. `needUpdateAnyway` overrides that comparison; it is raised
 * on disabling and lowered at the end of a frame step.
 */
#include "client/render/pipeline/SceneRenderParams.h"
#include "client/render/FightInView.h"
#include "client/render/pipeline/GlobalShaderKeywords.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "client/render/pipeline/RenderPipeline.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/TextureCube.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

#include <glm/geometric.hpp>

namespace TavRender
{

using Agent = LumoplayRenderMasterControlAgent;
using Engine::Graphics;
using Engine::Vector3;
using Engine::Vector4;
using Id = LumoPropertyHashID;

namespace
{

/// Safe mode lights in the colours of the screen; whatever else draws lets light add up.
bool IsLinear()
{
    const auto* const master = Agent::GetMaster();
    // Without a master there is no safe mode to ask about, so the answer is linear.
    return master == nullptr || !master->IsInSafeMode();
}

// Compares the squared distance, which spares a square root: 1e-10 stands for a distance of
// 0.00001. Smaller drift counts as no change, so rounding noise does not cause a new upload.
template <class Vector> bool Differ(const Vector& a, const Vector& b)
{
    return glm::dot(a - b, a - b) >= 1e-10f;
}

// Alpha is carried along, so a change of alpha alone also makes `TellColor` send again, although
// only red, green and blue reach the shaders.
Vector4 ToVector(const Engine::Color& color)
{
    return {color.r, color.g, color.b, color.a};
}

/// The middle of the fight, for the light that follows it; nothing outside of battles.
std::optional<Vector3> FindTeamCenter()
{
    const TavRender::FightInView* const fight = TavRender::FightInView::Find();
    return fight != nullptr ? fight->FindMiddle() : std::nullopt;
}

} // namespace

void SceneRenderParams::OnEnabled()
{
    // The first scene shows itself; a later one waits behind the loading screen.
    static bool isFirst = true;
    // The static is shared by all instances, and the exchange reads and clears it in one step.
    // Only the first enabling of the whole run passes true; enabling the same component again
    // passes false.
    TriggerRenderMasterControllerReConnect(std::exchange(isFirst, false));
    const bool isPoint = lightsConfig1 == LightsConfig::PrimaryDirSpecSecondaryPointSpec;
    const auto center = FindTeamCenter();
    if (secondaryLight && isPoint && !secondaryLightFreeMove && center)
    {
        // Starts the easing in `MovePointLight` at the fight itself. Without this the light would
        // glide in from wherever the remembered position was left. The following frames then lift
        // it towards `secondaryLightHeight`.
        secondaryLightCurrentPosition = *center;
        secondaryLight->GetNode().SetPosition(*center);
    }
}

void SceneRenderParams::OnDisabled()
{
    // While this component is off, another one may write the same globals, so the remembered
    // values no longer prove what the shaders hold. The next enabling therefore sends both lights
    // whatever the comparison says.
    needUpdateAnyway = true;
    // Another scene's parameters may have connected in the meantime; their connection must survive
    // this one going away.
    if (Agent::GetConnected() == this)
    {
        Agent::DisconnectWithCurrentSceneRenderParams();
    }
}

void SceneRenderParams::OnFrame()
{
    UpdatePrimaryLightParameters();
    UpdateSecondaryLightParameters();
    // Lowered only after both lights have been handled, since each of them reads the flag.
    // Clearing it earlier would leave the secondary light's stale values in place.
    needUpdateAnyway = false;
}

void SceneRenderParams::TriggerRenderMasterControllerReConnect(bool enableSceneContentRendering)
{
    Agent::ConnectWithSceneRenderParams(&GetNode(), enableSceneContentRendering);
    DoStatusUpdatingJob();
}

// The first four steps run only from here, not from `OnFrame`. A change to the skybox, cubemap,
// lightmap or fog height fields at run time shows after this is called again.
void SceneRenderParams::DoStatusUpdatingJob()
{
    UpdateCubemaps();
    SetLightmapType();
    SetSkyboxMaterial();
    SetGIParameters();
    UpdatePrimaryLightParameters();
    UpdateSecondaryLightParameters();
}

// Only stores the node. Its height is read the next time `SetGIParameters` runs, and null means
// falling back to `reflectionPlainHeight`.
void SceneRenderParams::SetCurrentMainTerrainFieldHeightReferenceTransform(Engine::Node* node)
{
    currentMainTerrainFieldHeightReferenceTransform = node;
}

void SceneRenderParams::UpdateCubemaps() const
{
    // One cubemap serves all three names. With none set, the globals keep what they held before,
    // and `SetSkyboxMaterial` treats a missing skybox the same way.
    if (dynamicObjectIndirectLightSpecularCubemap)
    {
        for (const char* name : {"_GDynamicObjectCubemap", "_GDynamicObjectIndirectSpecularCubemap",
                                 "_GStaticObjectIndirectSpecularCubemap"})
        {
            Graphics::Globals().SetTexture(name, dynamicObjectIndirectLightSpecularCubemap);
        }
    }
}

void SceneRenderParams::SetLightmapType() const
{
    GlobalShaderKeywords::Switch(GlobalShaderKeywords::UseCombinedLightmaps, useCombinedLightmap);
}

void SceneRenderParams::SetSkyboxMaterial() const
{
    if (skyboxMaterial)
    {
        Engine::RenderSettings::skybox = skyboxMaterial;
    }
}

void SceneRenderParams::SetGIParameters()
{
    auto& globals = Graphics::Globals();
    globals.SetVector(Id::GMainGIParams,
                      {lightMapIntensity * 2, 0, dynamicObjectIndirectLightDiffuseIntensity,
                       dynamicObjectIndirectLightSpecularIntensity});
    const Engine::Node* const ground = currentMainTerrainFieldHeightReferenceTransform.Get();
    currentMainTerrainFieldHeight = ground != nullptr ? ground->GetPosition().y : reflectionPlainHeight;
    // The shader gets the reciprocal of the fog's height span, so it can multiply instead of
    // divide. A start of 2 and an end of 12 give 0.1; equal heights give 0 rather than a division
    // by zero.
    const float fogHeight = heightBasedFogEnd - heightBasedFogStart;
    globals.SetVector(Id::GExtraGIParams,
                      {0, 0, currentMainTerrainFieldHeight, fogHeight != 0 ? 1 / fogHeight : 0});
}

// Sends one light's colour twice, scaled by `adjustment` for dynamic objects and plain for static
// ones. The mode is part of the comparison because switching safe mode changes the result even
// when the light stays the same.
void SceneRenderParams::TellColor(const Engine::Light& light, Told& told, float adjustment,
                                  Engine::PropertyId forDynamic, Engine::PropertyId forStatic)
{
    const bool isLinear = IsLinear();
    if (!needUpdateAnyway && light.intensity == told.intensity && isLinear == told.isLinear &&
        !Differ(ToVector(light.color), ToVector(told.color)))
    {
        return;
    }
    const Vector3 shown(light.color.r, light.color.g, light.color.b);
    const Vector3 shine = (isLinear ? shown * shown : shown) * light.intensity;
    Graphics::Globals().SetVector(forDynamic, Vector4(shine * adjustment, 0));
    Graphics::Globals().SetVector(forStatic, Vector4(shine, 0));
    told.color = light.color;
    told.intensity = light.intensity;
    told.isLinear = isLinear;
}

void SceneRenderParams::TellDirection(const Engine::Light& light, Told& told, Engine::PropertyId direction)
{
    const Engine::Quaternion rotation = light.GetNode().GetRotation();
    // For unit quaternions the dot product is the cosine of half the angle between them, so this
    // lets turns of up to about 0.16 degrees pass. The remembered rotation moves only when
    // something is sent, so slow turning adds up until it crosses the limit.
    if (needUpdateAnyway || glm::dot(rotation, told.rotation) <= 0.999999f)
    {
        // Negated to point from the surface towards the light: one shining along (0, -1, 0) goes
        // out as (0, 1, 0).
        Graphics::Globals().SetVector(direction, Vector4(light.GetDirection() * -1.0f, 0));
        told.rotation = rotation;
    }
}

void SceneRenderParams::UpdatePrimaryLightParameters()
{
    if (primaryLight)
    {
        TellColor(*primaryLight, toldPrimary, dynamicObjectPrimaryLightIntensityAdjustment,
                  Id::GPrimaryLightColorForDynamicObj, Id::GPrimaryLightColorForStaticObj);
        TellDirection(*primaryLight, toldPrimary, Id::GPrimaryLightDirection);
    }
}

// Both kinds of secondary light share `GSecondaryLightPos`: a directional one puts its direction
// there with w = 0, a point light its position with the reciprocal of its range in w.
void SceneRenderParams::UpdateSecondaryLightParameters()
{
    if (!secondaryLight || lightsConfig1 == LightsConfig::PrimaryDirSpec)
    {
        return;
    }
    if (lightsConfig1 == LightsConfig::PrimaryDirSpecSecondaryDirSpec)
    {
        TellDirection(*secondaryLight, toldSecondary, Id::GSecondaryLightPos);
    }
    else
    {
        MovePointLight();
    }
    TellColor(*secondaryLight, toldSecondary, dynamicObjectSecondaryLightIntensityAdjustment,
              Id::GSecondaryLightColorForDynamicObj, Id::GSecondaryLightColorForStaticObj);
}

void SceneRenderParams::MovePointLight()
{
    Engine::Node& node = secondaryLight->GetNode();
    if (const auto center = secondaryLightFreeMove ? std::nullopt : FindTeamCenter())
    {
        // Covers a share of the remaining way each frame: at speed 2 and a frame of 0.05 seconds
        // that is a tenth, so the light slows down as it gets close.
        secondaryLightCurrentPosition =
            Engine::Lerp(secondaryLightCurrentPosition, *center + Vector3(0, secondaryLightHeight, 0),
                         Engine::Time::Delta() * secondaryLightFollowSpeed);
        node.SetPosition(secondaryLightCurrentPosition);
    }
    // Read back from the node, so a light that is moved freely, or has no fight to follow, is
    // still sent from where it stands.
    const Vector3 position = node.GetPosition();
    const float range = secondaryLight->range;
    if (needUpdateAnyway || range != toldSecondary.range || Differ(position, toldSecondary.position))
    {
        Graphics::Globals().SetVector(Id::GSecondaryLightPos, Vector4(position, range > 0 ? 1 / range : 0));
        toldSecondary.position = position;
        toldSecondary.range = range;
    }
}

} // namespace TavRender

DESCRIBE(TavRender::SceneRenderParams, Engine::Component)
{
// The registered name is the member's own spelling, so renaming a member renames it in the
// description too. Run-time state such as `secondaryLightCurrentPosition` and `needUpdateAnyway`
// is left out of the list.
#define FIELD(NAME) Field(#NAME, &Self::NAME)
    FIELD(mainCameraClearColor);
    FIELD(mainCameraNearClip);
    FIELD(mainCameraFarClip);
    FIELD(mainCameraFOV);
    FIELD(lightsConfig1);
    FIELD(primaryLight);
    FIELD(secondaryLight);
    FIELD(secondaryLightFreeMove);
    FIELD(secondaryLightFollowSpeed);
    FIELD(secondaryLightHeight);
    FIELD(dynamicObjectPrimaryLightIntensityAdjustment);
    FIELD(dynamicObjectSecondaryLightIntensityAdjustment);
    FIELD(dynamicObjectIndirectLightDiffuseIntensity);
    FIELD(dynamicObjectIndirectLightSpecularIntensity);
    FIELD(dynamicObjectIndirectLightSpecularCubemap);
    FIELD(useCombinedLightmap);
    FIELD(lightMapIntensity);
    FIELD(skyboxMaterial);
    FIELD(simpleTerrainShading);
    FIELD(heightBasedFogStart);
    FIELD(heightBasedFogEnd);
    FIELD(enableFogOverride);
    FIELD(enableFog);
    FIELD(fogColor);
    FIELD(fogStart);
    FIELD(fogEnd);
    FIELD(OSDPrimaryLightColor1);
    FIELD(OSDSecondaryLightColor1);
    FIELD(OSDDynamicObjectPrimaryLightIntensityAdjustment1);
    FIELD(OSDDynamicObjectSecondaryLightIntensityAdjustment1);
    FIELD(OSDDynamicObjectIndirectLightDiffuseIntensity1);
    FIELD(OSDDynamicObjectIndirectLightSpecularIntensity1);
    FIELD(UIPrimaryLightColor1);
    FIELD(UISecondaryLightColor1);
    FIELD(UIDynamicObjectPrimaryLightIntensityAdjustment1);
    FIELD(UIDynamicObjectSecondaryLightIntensityAdjustment1);
    FIELD(UIDynamicObjectIndirectLightDiffuseIntensity1);
    FIELD(UIDynamicObjectIndirectLightSpecularIntensity1);
    FIELD(OSDUIAmbientColor);
    FIELD(graphicsQualityOverride);
    FIELD(graphicsQuality);
    FIELD(planarShadowMode);
    FIELD(primaryLightShadowIntensity);
    FIELD(primaryLightShadowFadeLengthScaler);
    FIELD(primaryLightShadowBlurSize);
    FIELD(primaryLightShadowBias);
    FIELD(reflectSkybox);
    FIELD(reflectStatic);
    FIELD(reflectDynamic);
    FIELD(reflectParticleFX);
    FIELD(reflectionBlur);
    FIELD(reflectionPlainHeight);
    FIELD(reflectionPlainClipOffset);
    FIELD(needDepthMap);
    FIELD(enableBloom);
    FIELD(enableBloomExtraPass);
    FIELD(bloomThreshold);
    FIELD(bloomIntensity);
    FIELD(lensDirtTexture);
    FIELD(lensDirtIntensity);
    FIELD(lightingExposure);
    FIELD(finalExposure);
    FIELD(tmMidIn);
    FIELD(tmMidOut);
    FIELD(tmHDRMax);
#undef FIELD
}
