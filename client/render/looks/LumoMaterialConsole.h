#pragma once

#include "engine/core/Asset.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Animator;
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
    Engine::Link<Engine::Renderer> rendererToAnimate; // for scripts: all are dressed
    bool se_softSilhouette = false;                   // on from the start
    Engine::Color se_softSilhouetteColor{1, 0, 0, 1};
    bool se_occludee = false;
    Engine::Color se_occludeeColor{0, 1, 0, 1};

    // Of the look that is worn. Shown in each frame while an animator beside this console is on: clips and
    // scripts change a look through them.
    Engine::Color tintColor;
    Engine::Color rimColor;
    Engine::Color emissionColor;
    float rimRange = 1;
    float emissionGain = 1;
    float dissolveAmount = 1;
    float dissolveStartAmount = 1;

    /// Starts to load the templates, once. A look that is asked for before its template is there follows.
    static void LoadAssets();
    /// Before an update of the content: the next LoadAssets() loads them anew.
    static void UnloadAssets();

    /// Takes up the renderers: again, in the model's own look, for scripts that have changed them.
    void Init();
    /// A number that is no look changes nothing. The model's own materials always come back.
    void ChangeMaterial(LumoMaterialPresets preset);
    LumoMaterialPresets GetPreset() const { return preset; }
    /// Wears it for so long. A model that wears another look than its own already keeps that.
    void Flash(LumoMaterialPresets look, float seconds);

    void EnableSoftSilhouette();
    void DisableSoftSilhouette();
    bool HasSoftSilhouette() const;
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

    void OnCreated() override { Init(); }
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;
    const Engine::Held<Engine::Material>& GetTemplate() const;
    void Dress(const Engine::Material& look);
    void Reflect(const Engine::Material& look);
    void ShowValues() const;

    std::vector<Body> bodies;
    Engine::Link<Engine::Animator> animator;
    int legacyLevel = 0; // of the model's own shader: 1 to 3, or 0 for better ones
    LumoMaterialPresets preset{};
    bool isWaiting = false; // for the template
};

} // namespace TavRender
