#pragma once

#include "engine/core/Asset.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Material;
class Renderer;
} // namespace Engine

namespace TavRender
{

/// On a fighter's model: dresses it in another look and back. A look keeps the model's own textures; its
/// template brings the shader and the colours. Actors, buffs and tables name looks by their number.
class LumoMaterialConsole : public Engine::Component
{
public:
    enum class LumoMaterialPresets
    {
        Original,
        RimRed,
        RimGreen,
        RimBlue,
        RimPurple,
        RimOrange,
        RimRedFlash,
        RimGreenFlash,
        RimBlueFlash,
        RimPurpleFlash,
        RimOrangeFlash,
        Invisible,
        Petrified,
        Villain
    };

    std::vector<Engine::Link<Engine::Renderer>> renderers;
    bool se_softSilhouette = false; // on from the start
    Engine::Color se_softSilhouetteColor{1, 0, 0, 1};
    bool se_occludee = false;
    Engine::Color se_occludeeColor{0, 1, 0, 1};

    /// Starts to load the templates, once. A look that is asked for before its template is there follows.
    static void LoadAssets();
    /// Before an update of the content: the next LoadAssets() loads them anew.
    static void UnloadAssets();

    /// A number that is no look changes nothing. The model's own materials always come back.
    void ChangeMaterial(LumoMaterialPresets preset);
    LumoMaterialPresets GetPreset() const { return preset; }

    void EnableSoftSilhouette();
    void DisableSoftSilhouette();
    void EnableOccludee();
    void DisableOccludee();

private:
    using Materials = std::vector<Engine::Held<Engine::Material>>;
    struct Body
    {
        Engine::Link<Engine::Renderer> renderer;
        Materials own;
        int silhouette = -1;
        int occludee = -1;
    };

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;
    void Dress(const Engine::Material& look);

    std::vector<Body> bodies;
    LumoMaterialPresets preset{};
    bool isWaiting = false; // for the template
};

} // namespace TavRender
