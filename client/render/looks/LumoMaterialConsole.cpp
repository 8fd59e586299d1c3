/*
 * Dresses a model's renderers in copies of their own materials that take shader, keywords and some
 * properties from a template, and puts the own materials back for the Original look. LoadAssets
 * fills one table of templates that all consoles share. Init records the renderers and their own
 * materials; ChangeMaterial then switches looks, and OnLateFrame tries again while a template is
 * still loading. The same list of bodies also holds the numbers under which the render agent knows
 * each renderer for its silhouette and occludee effects.
 */
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/AssetUnloadMode.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"

namespace TavRender
{

using Agent = LumoplayRenderMasterControlAgent;
using Presets = LumoMaterialConsole::LumoMaterialPresets;

namespace
{

// As many as LumoMaterialPresets has entries. A new look needs a new entry in the enum, in
// GetLooks() and in the list of names at the end, and a higher count here.
constexpr size_t LookCount = 14;

/// Properties of shaders that a clip or a script can change while a look is worn.
template <class Value> struct Shown
{
    const char* property;
    // A pointer to the console's field lets Reflect read a property into it and ShowValues write
    // it back from one table.
    Value LumoMaterialConsole::*value;
};
constexpr Shown<Engine::Color> ShownColors[] = {{"_TintColor", &LumoMaterialConsole::tintColor},
                                                {"_RimColor", &LumoMaterialConsole::rimColor},
                                                {"_EmissionColor", &LumoMaterialConsole::emissionColor}};
constexpr Shown<float> ShownNumbers[] = {{"_RimRange", &LumoMaterialConsole::rimRange},
                                         {"_EmissionGain", &LumoMaterialConsole::emissionGain},
                                         {"_Amount", &LumoMaterialConsole::dissolveAmount},
                                         {"_StartAmount", &LumoMaterialConsole::dissolveStartAmount}};

struct Look
{
    std::string path;
    std::string legacyPath = {}; // for models with a simpler shader; none: they take the other
    /// What it takes from its template, besides shader and keywords.
    std::vector<Engine::PropertyId> properties = {};

    // "red" gives the paths rimcolor_red_pbr and rimcolor_red_legacy. Colour and range of the rim
    // are always taken over; a flashing look adds its own properties to them.
    static Look Rim(const std::string& color, std::vector<Engine::PropertyId> more = {})
    {
        more.insert(more.begin(), {"_RimColor", "_RimRange"});
        return {"rimcolor_" + color + "_pbr", "rimcolor_" + color + "_legacy", std::move(more)};
    }
};

const std::array<Look, LookCount>& GetLooks()
{
    // In the order of LumoMaterialPresets, since the preset's number is the index here and in
    // templates. The first entry stands for the model's own look and stays blank, so Load() skips
    // it.
    static const std::array<Look, LookCount> looks{{
        {},
        Look::Rim("red"),
        Look::Rim("green"),
        Look::Rim("blue"),
        Look::Rim("purple"),
        Look::Rim("orange"),
        Look::Rim("redflash", {"_TimeSpeed", "_SpecialEffect"}),
        Look::Rim("greenflash", {"_TimeSpeed"}),
        Look::Rim("blueflash", {"_TimeSpeed"}),
        Look::Rim("purpleflash", {"_TimeSpeed"}),
        Look::Rim("orangeflash", {"_TimeSpeed"}),
        {"invisible_unlit", {}, {"_TintColor"}},
        {"petrified_pbr", {}, {"_DiffuseColorMapSE", "_NGMixMapSE", "_SpecialEffect", "_GlossAdjust"}},
        {"villain_unlit", {}, {"_TintColor", "_EffectMap", "_UVScale", "_TimeSpeed"}},
    }};
    return looks;
}

struct Template
{
    Engine::Held<Engine::Material> main;
    Engine::Held<Engine::Material> legacy;
};
bool areAssetsLoaded = false;
std::array<Template, LookCount> templates;

// The callback writes through the reference when the asset arrives, so the material must outlive
// the request. The entries of the static templates do. An asset that is no material leaves the
// entry null, and its look goes on waiting.
void Load(const std::string& name, Engine::Held<Engine::Material>& material)
{
    if (name.empty())
    {
        return;
    }
    const auto loaded = [&material](const std::shared_ptr<Engine::Asset>& asset)
    { material = Engine::Held<Engine::Material>(std::dynamic_pointer_cast<Engine::Material>(asset)); };
    Client::AssetLoader::LoadAssetAsync("Global/LumoMaterialConsole/Materials/" + name + ".mat", loaded,
                                        Client::AssetUnloadMode::Resident);
}

// A property that the template lacks leaves the model's own value as it is. An entry with a
// texture is copied as one, anything else as a vector.
void CopyValue(const Engine::Material& from, Engine::Material& to, Engine::PropertyId id)
{
    const auto* entry = from.Find(id);
    if (entry != nullptr && entry->texture)
    {
        to.SetTexture(id, entry->texture);
    }
    else if (entry != nullptr)
    {
        to.SetVector(id, entry->vector);
    }
}

/// Looks of better shaders call a simpler model's textures by other names.
void TakeLegacyTextures(Engine::Material& material)
{
    for (const auto& [old, now] : {std::pair("_MainTex", "_DiffuseColorMap"), {"_BumpMap", "_NGMixMap"}})
    {
        // A slot without a texture is passed over, so it doesn't clear what the material may have
        // under the newer name.
        if (const auto texture = material.GetTexture(old))
        {
            material.SetTexture(now, texture);
        }
    }
}

} // namespace

void LumoMaterialConsole::LoadAssets()
{
    if (std::exchange(areAssetsLoaded, true))
    {
        return;
    }
    using Handler = Engine::Event<>::Handler;
    // Taken off first, so that loading, unloading and loading again doesn't leave the handler in
    // the event twice.
    Client::AssetLoader::UnloadingForUpdate().Remove(Handler::To<&UnloadAssets>());
    Client::AssetLoader::UnloadingForUpdate().Add(Handler::To<&UnloadAssets>());
    for (size_t i = 0; i < LookCount; ++i)
    {
        Load(GetLooks()[i].path, templates[i].main);
        Load(GetLooks()[i].legacyPath, templates[i].legacy);
    }
}

// Models that wear a look keep it, for they hold copies and not the templates. Consoles that put
// on a look from now on wait until LoadAssets() has been called and the template is there.
void LumoMaterialConsole::UnloadAssets()
{
    areAssetsLoaded = false;
    templates = {};
}

// The order matters. The agent's registrations are given back while the bodies still hold their
// numbers. Bodies whose renderer is gone must leave before ChangeMaterial() uses the renderers.
// The own materials must be back on before GetMaterials() is asked, or the copies of a look would
// be taken for the model's own.
void LumoMaterialConsole::Init()
{
    OnDisabled();
    std::erase_if(bodies, [](const Body& body)
                  { return !body.renderer; }); // models may have changed since the last time
    ChangeMaterial(Presets::Original);
    bodies.clear();
    animator = Get<Engine::Animator>();
    for (const auto& renderer : renderers)
    {
        if (renderer)
        {
            bodies.push_back({renderer, renderer->GetMaterials()});
        }
    }
    // The first material of the first body decides for the whole model. If there is none, the
    // level stays as it was.
    if (!bodies.empty() && !bodies[0].own.empty() && bodies[0].own[0])
    {
        const std::string& shader = bodies[0].own[0]->GetShader()->GetName();
        const auto has = [&shader](const char* part) { return shader.find(part) != std::string::npos; };
        // PBR in the name outweighs a level. A name with Lv2 and no PBR gives 2, one with none of
        // these gives 0.
        legacyLevel = has("PBR") ? 0 : has("Lv3") ? 3 : has("Lv2") ? 2 : has("Lv1") ? 1 : 0;
    }
    if (IsOn())
    {
        OnEnabled();
    }
}

// The time runs from this call, also while the template is loading. If it arrives too late, the
// look isn't shown at all, since going back to Original ends the waiting.
void LumoMaterialConsole::Flash(Presets look, float seconds)
{
    if (preset != Presets::Original)
    {
        return;
    }
    ChangeMaterial(look);
    CallLater(seconds,
              [this, look]
              {
                  if (preset == look) // else something else has been put on
                  {
                      ChangeMaterial(Presets::Original);
                  }
              });
}

// A simpler model takes the legacy template where the look has one and otherwise the main one: at
// level 2, RimRed takes legacy and Petrified takes main. The result is null until that very
// template has loaded, even if the other is there.
const Engine::Held<Engine::Material>& LumoMaterialConsole::GetTemplate() const
{
    const auto index = static_cast<size_t>(preset);
    return legacyLevel > 0 && !GetLooks()[index].legacyPath.empty() ? templates[index].legacy
                                                                    : templates[index].main;
}

void LumoMaterialConsole::ChangeMaterial(Presets newPreset)
{
    // A negative number becomes a huge one in the cast and is turned away too.
    if (static_cast<size_t>(newPreset) >= LookCount)
    {
        return;
    }
    // Set before GetTemplate() is asked, which goes by it. It therefore names the look that is
    // wanted, while the model may still wear the last one.
    preset = newPreset;
    isWaiting = preset != Presets::Original && !GetTemplate();
    if (isWaiting)
    {
        return;
    }
    if (animator)
    {
        animator->SetEnabled(false); // the old look's changes end
    }
    if (preset == Presets::Original)
    {
        for (const Body& body : bodies)
        {
            body.renderer->SetMaterials(body.own);
        }
    }
    else
    {
        // Dress starts from the own materials, so one look doesn't pile up on another. Reflect
        // then brings the fields to the new template's values, or ShowValues() would go on writing
        // those of the last look.
        Dress(*GetTemplate());
        Reflect(*GetTemplate());
    }
}

void LumoMaterialConsole::Dress(const Engine::Material& source)
{
    const Look& look = GetLooks()[static_cast<size_t>(preset)];
    for (const Body& body : bodies)
    {
        Materials dressed;
        for (const auto& own : body.own)
        {
            if (!own)
            {
                // The empty place is kept, so that the materials after it stay at their index.
                dressed.emplace_back(); // content lacks it
                continue;
            }
            const auto copy = std::make_shared<Engine::Material>(*own);
            // The look has no legacy template, so the better shader goes on a simpler model and
            // needs the textures under its own names. This comes before the template's properties,
            // which may replace them.
            if (legacyLevel > 0 && look.legacyPath.empty())
            {
                TakeLegacyTextures(*copy);
            }
            copy->SetShader(source.GetShader());
            copy->SetKeywords(source.GetKeywords());
            // After the template's keywords, so that the model's level has the last word. Levels 0
            // and 3 switch both off.
            copy->SwitchKeyword("_GEmuLv1", legacyLevel == 1);
            copy->SwitchKeyword("_GEmuLv2", legacyLevel == 2);
            for (const Engine::PropertyId id : look.properties)
            {
                CopyValue(source, *copy, id);
            }
            dressed.emplace_back(copy);
        }
        body.renderer->SetMaterials(std::move(dressed));
    }
}

void LumoMaterialConsole::Reflect(const Engine::Material& look)
{
    for (const auto& [property, value] : ShownColors)
    {
        // The default is a mere filler for a property that the template lacks. ShowValues() passes
        // over what the look doesn't list.
        this->*value = look.Has(property) ? look.GetColor(property) : Engine::Color();
    }
    for (const auto& [property, value] : ShownNumbers)
    {
        this->*value = look.Has(property) ? look.GetFloat(property) : 1;
    }
}

// Writes just the properties that the preset lists: for Invisible the tint, for a rim look its
// colour and range. Original lists none, so with that preset the model's own materials stay
// untouched.
void LumoMaterialConsole::ShowValues() const
{
    const auto& taken = GetLooks()[static_cast<size_t>(preset)].properties;
    const auto isTaken = [&taken](Engine::PropertyId id)
    { return std::ranges::find(taken, id) != taken.end(); };
    for (const Body& body : bodies)
    {
        for (const auto& material : body.renderer->GetMaterials())
        {
            if (!material)
            {
                continue;
            }
            for (const auto& [property, value] : ShownColors)
            {
                if (isTaken(property))
                {
                    material->SetColor(property, this->*value);
                }
            }
            for (const auto& [property, value] : ShownNumbers)
            {
                if (isTaken(property))
                {
                    material->SetFloat(property, this->*value);
                }
            }
        }
    }
}

void LumoMaterialConsole::OnEnabled()
{
    if (se_softSilhouette)
    {
        EnableSoftSilhouette();
    }
    if (se_occludee)
    {
        EnableOccludee();
    }
}

// Ends effects that were switched on by a call as well. OnEnabled() brings back just what the two
// se_ fields ask for, and the same holds after Init().
void LumoMaterialConsole::OnDisabled()
{
    DisableSoftSilhouette();
    DisableOccludee();
}

void LumoMaterialConsole::OnLateFrame()
{
    // Tried in each frame until the template is there. It goes first, so that the values below
    // belong to the new look once it is on.
    if (isWaiting)
    {
        ChangeMaterial(preset);
    }
    if (animator && animator->IsOn())
    {
        ShowValues();
    }
    for (const Body& body : bodies)
    {
        if (body.silhouette >= 0)
        {
            // Sent in each frame, so a changed colour shows at once. The occludee colour is handed
            // over just when the renderer is added, so a change there needs disabling and
            // enabling.
            Agent::SetSoftSilhouetteRendererColor(body.silhouette, se_softSilhouetteColor);
        }
    }
}

void LumoMaterialConsole::EnableSoftSilhouette()
{
    for (Body& body : bodies)
    {
        // A number below 0 means not registered. Enabling twice therefore adds a renderer once.
        if (body.silhouette < 0)
        {
            body.silhouette = Agent::AddSoftSilhouetteRenderer(*body.renderer);
            Agent::SetSoftSilhouetteRendererColor(body.silhouette, se_softSilhouetteColor);
        }
    }
}

bool LumoMaterialConsole::HasSoftSilhouette() const
{
    return std::ranges::any_of(bodies, [](const Body& body) { return body.silhouette >= 0; });
}

void LumoMaterialConsole::DisableSoftSilhouette()
{
    for (Body& body : bodies)
    {
        // The number is reset in the same step, so it isn't given back twice. Bodies without a
        // silhouette pass -1, which the agent has to accept.
        Agent::DeleteSoftSilhouetteRenderer(std::exchange(body.silhouette, -1));
    }
}

void LumoMaterialConsole::EnableOccludee()
{
    for (Body& body : bodies)
    {
        if (body.occludee < 0)
        {
            body.occludee = Agent::AddOccludeeRenderer(*body.renderer, se_occludeeColor);
        }
    }
}

void LumoMaterialConsole::DisableOccludee()
{
    for (Body& body : bodies)
    {
        Agent::DeleteOccludeeRenderer(std::exchange(body.occludee, -1));
    }
}

} // namespace TavRender

DESCRIBE(TavRender::LumoMaterialConsole, Engine::Component)
{
    Field("renderers", &Self::renderers);
    Field("rendererToAnimate", &Self::rendererToAnimate);
    Field("tintColor", &Self::tintColor);
    Field("rimColor", &Self::rimColor);
    Field("emissionColor", &Self::emissionColor);
    Field("rimRange", &Self::rimRange);
    Field("emissionGain", &Self::emissionGain);
    Field("dissolveAmount", &Self::dissolveAmount);
    Field("dissolveStartAmount", &Self::dissolveStartAmount);
    Field("se_softSilhouette", &Self::se_softSilhouette);
    Field("se_softSilhouetteColor", &Self::se_softSilhouetteColor);
    Field("se_occludee", &Self::se_occludee);
    Field("se_occludeeColor", &Self::se_occludeeColor);
    using Presets = Self::LumoMaterialPresets;
    // Ties the names to the enum's values, so the order in this list doesn't decide which look a
    // name means.
    Enum<Presets>("LumoMaterialPresets", {{"Original", Presets::Original},
                                          {"RimRed", Presets::RimRed},
                                          {"RimGreen", Presets::RimGreen},
                                          {"RimBlue", Presets::RimBlue},
                                          {"RimPurple", Presets::RimPurple},
                                          {"RimOrange", Presets::RimOrange},
                                          {"RimRedFlash", Presets::RimRedFlash},
                                          {"RimGreenFlash", Presets::RimGreenFlash},
                                          {"RimBlueFlash", Presets::RimBlueFlash},
                                          {"RimPurpleFlash", Presets::RimPurpleFlash},
                                          {"RimOrangeFlash", Presets::RimOrangeFlash},
                                          {"Invisible", Presets::Invisible},
                                          {"Petrified", Presets::Petrified},
                                          {"Villain", Presets::Villain}});
    Method("Init", &Self::Init);
    Method("ChangeMaterial", &Self::ChangeMaterial);
    Method("EnableSoftSilhouette", &Self::EnableSoftSilhouette);
    Method("DisableSoftSilhouette", &Self::DisableSoftSilhouette);
    Method("EnableOccludee", &Self::EnableOccludee);
    Method("DisableOccludee", &Self::DisableOccludee);
    Static("LoadAssets", &Self::LoadAssets);
    Static("UnloadAssets", &Self::UnloadAssets);
}
