#include "client/render/looks/LumoMaterialConsole.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/AssetUnloadMode.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"

namespace TavRender
{

using Agent = LumoplayRenderMasterControlAgent;
using Presets = LumoMaterialConsole::LumoMaterialPresets;

namespace
{

/// What a look takes from its template, besides shader and keywords.
struct Look
{
    const char* path = "";
    std::vector<const char*> colors = {};
    std::vector<const char*> numbers = {};
    std::vector<const char*> textures = {};
};

const std::array<Look, 14>& GetLooks()
{
    static const std::array<Look, 14> looks{{
        {},
        {"rimcolor_red_pbr", {"_RimColor"}, {"_RimRange"}},
        {"rimcolor_green_pbr", {"_RimColor"}, {"_RimRange"}},
        {"rimcolor_blue_pbr", {"_RimColor"}, {"_RimRange"}},
        {"rimcolor_purple_pbr", {"_RimColor"}, {"_RimRange"}},
        {"rimcolor_orange_pbr", {"_RimColor"}, {"_RimRange"}},
        {"rimcolor_redflash_pbr", {"_RimColor"}, {"_RimRange", "_TimeSpeed", "_SpecialEffect"}},
        {"rimcolor_greenflash_pbr", {"_RimColor"}, {"_RimRange", "_TimeSpeed"}},
        {"rimcolor_blueflash_pbr", {"_RimColor"}, {"_RimRange", "_TimeSpeed"}},
        {"rimcolor_purpleflash_pbr", {"_RimColor"}, {"_RimRange", "_TimeSpeed"}},
        {"rimcolor_orangeflash_pbr", {"_RimColor"}, {"_RimRange", "_TimeSpeed"}},
        {"invisible_unlit", {"_TintColor"}},
        {"petrified_pbr", {}, {"_SpecialEffect", "_GlossAdjust"}, {"_DiffuseColorMapSE", "_NGMixMapSE"}},
        {"villain_unlit", {"_TintColor"}, {"_UVScale", "_TimeSpeed"}, {"_EffectMap"}},
    }};
    return looks;
}

bool areAssetsLoaded = false;
std::array<Engine::Held<Engine::Material>, 14> templates;

} // namespace

void LumoMaterialConsole::LoadAssets()
{
    if (std::exchange(areAssetsLoaded, true))
    {
        return;
    }
    for (size_t i = 1; i < templates.size(); ++i)
    {
        const std::string path =
            Engine::Concat("Global/LumoMaterialConsole/Materials/", GetLooks()[i].path, ".mat");
        const auto loaded = [i](const std::shared_ptr<Engine::Asset>& asset) {
            templates[i] = Engine::Held<Engine::Material>(std::dynamic_pointer_cast<Engine::Material>(asset));
        };
        Client::AssetLoader::LoadAssetAsync(path, loaded, Client::AssetUnloadMode::Resident);
    }
}

void LumoMaterialConsole::UnloadAssets()
{
    areAssetsLoaded = false;
    templates = {};
}

void LumoMaterialConsole::OnCreated()
{
    for (const auto& renderer : renderers)
    {
        if (renderer)
        {
            bodies.push_back({renderer, renderer->GetMaterials()});
        }
    }
}

void LumoMaterialConsole::ChangeMaterial(Presets newPreset)
{
    const auto index = static_cast<size_t>(newPreset);
    if (index >= templates.size())
    {
        return;
    }
    preset = newPreset;
    isWaiting = preset != Presets::Original && !templates[index];
    if (preset == Presets::Original)
    {
        for (const Body& body : bodies)
        {
            body.renderer->SetMaterials(body.own);
        }
    }
    else if (!isWaiting)
    {
        Dress(*templates[index]);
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
            const auto copy = std::make_shared<Engine::Material>(*own);
            copy->SetShader(source.GetShader());
            copy->SetKeywords(source.GetKeywords());
            for (const char* name : look.colors)
            {
                copy->SetColor(name, source.GetColor(name));
            }
            for (const char* name : look.numbers)
            {
                copy->SetFloat(name, source.GetFloat(name));
            }
            for (const char* name : look.textures)
            {
                copy->SetTexture(name, source.GetTexture(name));
            }
            dressed.emplace_back(copy);
        }
        body.renderer->SetMaterials(std::move(dressed));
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

void LumoMaterialConsole::OnDisabled()
{
    DisableSoftSilhouette();
    DisableOccludee();
}

void LumoMaterialConsole::OnLateFrame()
{
    if (isWaiting)
    {
        ChangeMaterial(preset);
    }
    for (const Body& body : bodies)
    {
        if (body.silhouette >= 0)
        {
            Agent::SetSoftSilhouetteRendererColor(body.silhouette, se_softSilhouetteColor);
        }
    }
}

void LumoMaterialConsole::EnableSoftSilhouette()
{
    for (Body& body : bodies)
    {
        if (body.silhouette < 0)
        {
            body.silhouette = Agent::AddSoftSilhouetteRenderer(*body.renderer);
            Agent::SetSoftSilhouetteRendererColor(body.silhouette, se_softSilhouetteColor);
        }
    }
}

void LumoMaterialConsole::DisableSoftSilhouette()
{
    for (Body& body : bodies)
    {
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
    Field("se_softSilhouette", &Self::se_softSilhouette);
    Field("se_softSilhouetteColor", &Self::se_softSilhouetteColor);
    Field("se_occludee", &Self::se_occludee);
    Field("se_occludeeColor", &Self::se_occludeeColor);
    using Presets = Self::LumoMaterialPresets;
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
    Method("ChangeMaterial", &Self::ChangeMaterial);
    Method("EnableSoftSilhouette", &Self::EnableSoftSilhouette);
    Method("DisableSoftSilhouette", &Self::DisableSoftSilhouette);
    Method("EnableOccludee", &Self::EnableOccludee);
    Method("DisableOccludee", &Self::DisableOccludee);
    Static("LoadAssets", &Self::LoadAssets);
    Static("UnloadAssets", &Self::UnloadAssets);
}
