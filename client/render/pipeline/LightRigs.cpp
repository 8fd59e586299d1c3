/*
 * Finds the lights that hang on the camera, colours them, and lends their values to shaders in
 * place of the scene's. An Override saves the global values it will replace, writes those of one
 * rig, and puts the saved ones back when it is destroyed. Whatever should be lit by the rig has to
 * be drawn within its lifetime.
 */
#include "client/render/pipeline/LightRigs.h"
#include "client/render/pipeline/GlobalShaderKeywords.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Node.h"

namespace TavRender
{

using Engine::Color;
using Engine::Vector3;
using Engine::Vector4;
using Id = LumoPropertyHashID;

namespace
{

// The values that Override saves and restores by position. `saved` in the header must have as many
// entries as this list.
const std::array Overridden{Id::GPrimaryLightDirection, Id::GPrimaryLightColorForDynamicObj,
                            Id::GSecondaryLightPos, Id::GSecondaryLightColorForDynamicObj, Id::GMainGIParams};

// A missing light still overwrites both values, so nothing of the scene's light remains: the
// direction becomes (0, 0, -1) and the colour black. The strength goes into the colour's fourth
// component either way.
void Tell(const Engine::Light* light, Engine::PropertyId direction, Engine::PropertyId color, float strength,
          bool fromCamera)
{
    const Engine::Node* const node = light != nullptr ? &light->GetNode() : nullptr;
    const Engine::Quaternion rotation = node == nullptr ? Engine::Quaternion(1, 0, 0, 0)
                                        : fromCamera    ? node->GetLocalRotation()
                                                        : node->GetRotation();
    Vector3 shine(0);
    if (light != nullptr)
    {
        shine = {light->color.r, light->color.g, light->color.b};
        // Squaring approximates the step from gamma to linear: 0.5 becomes 0.25.
        shine *= shine; // from the colour's scale to the light's
    }
    auto& globals = Engine::Graphics::Globals();
    // The light's backward axis, with a fourth component of 0 as for a direction.
    globals.SetVector(direction, Vector4(rotation * Vector3(0, 0, -1), 0));
    globals.SetVector(color, Vector4(shine * strength, strength));
}

} // namespace

// Replaces all six references, so a light that is not found becomes null even if an earlier call
// had found it.
void LightRigs::FindBelow(const Engine::Node& camera)
{
    const auto find = [&camera](const std::string& name) -> Engine::Light*
    {
        const Engine::Node* const node = camera.FindChild("CameraSpaceLightingSetups/" + name);
        return node != nullptr ? node->Get<Engine::Light>() : nullptr;
    };
    osdLeft = {find("OSDLeft/Primary"), find("OSDLeft/Secondary")};
    osdRight = {find("OSDRight/Primary"), find("OSDRight/Secondary")};
    uiCamera = {find("UICamera/Primary"), find("UICamera/Secondary")};
}

void LightRigs::SetCameraSpaceLightProperties(const Color& osdPrimary, const Color& osdSecondary,
                                              const Color& uiPrimary, const Color& uiSecondary)
{
    const std::pair<const Engine::Ref<Engine::Light>&, const Color&> lights[] = {
        {osdLeft.primary, osdPrimary},     {osdRight.primary, osdPrimary},
        {osdLeft.secondary, osdSecondary}, {osdRight.secondary, osdSecondary},
        {uiCamera.primary, uiPrimary},     {uiCamera.secondary, uiSecondary}};
    // All six are checked before the first is written, so the rigs are never left half recoloured.
    // Left and right share their colours.
    if (std::ranges::all_of(lights, [](const auto& pair) { return static_cast<bool>(pair.first); }))
    {
        for (const auto& [light, color] : lights)
        {
            light->color = color;
        }
    }
}

const LightRigs::LightingSetup* LightRigs::GetOsdSetup() const
{
    return flag == CameraSpaceLightingSetupFlags::OSDLeft    ? &osdLeft
           : flag == CameraSpaceLightingSetupFlags::OSDRight ? &osdRight
                                                             : nullptr;
}

// Overrides must not overlap: the end of one turns the ambient keyword off for the other as well.
// Keywords are not read back, so the caller has to say which lights configuration the scene uses.
LightRigs::Override::Override(const LightingSetup& setup, const Vector4& parameters, const Color& ambient,
                              bool fromCamera, LightsConfig configOfScene)
    : configOfScene(configOfScene)
{
    auto& globals = Engine::Graphics::Globals();
    // Has to come before the calls of Tell, which overwrite these values.
    std::ranges::transform(Overridden, saved.begin(), [&](auto id) { return globals.GetVector(id); });
    GlobalShaderKeywords::SwitchLightsConfig(LightsConfig::PrimaryDirSpecSecondaryDirSpec);
    Tell(setup.primary.Get(), Id::GPrimaryLightDirection, Id::GPrimaryLightColorForDynamicObj, parameters.x,
         fromCamera);
    // The secondary light is written as a direction, despite the property's name, to match the
    // configuration switched on above.
    Tell(setup.secondary.Get(), Id::GSecondaryLightPos, Id::GSecondaryLightColorForDynamicObj, parameters.y,
         fromCamera);
    globals.SetVector(Id::GMainGIParams, parameters);
    globals.SetColor(Id::GOSDUIAmbientColor, ambient);
    GlobalShaderKeywords::Switch(GlobalShaderKeywords::ApplyOSDUIAmbientColor, true);
}

LightRigs::Override::~Override()
{
    auto& globals = Engine::Graphics::Globals();
    for (size_t i = 0; i < saved.size(); ++i)
    {
        globals.SetVector(Overridden[i], saved[i]);
    }
    GlobalShaderKeywords::SwitchLightsConfig(configOfScene);
    // The ambient colour itself is not restored; switching its keyword off ends its use.
    GlobalShaderKeywords::Switch(GlobalShaderKeywords::ApplyOSDUIAmbientColor, false);
}

} // namespace TavRender
