/*
 * Dresses sample models in the looks of a material console and checks which material, shader and
 * values their renderers end up with. The look templates are shared by all consoles and arrive
 * some frames after LoadAssets, so tests step until the renderer's material is no longer the
 * model's own. Once the templates are there a look goes on at once, and some checks rely on that.
 * Comparing addresses with the material the model came with tells whether a look is worn at all;
 * the shader's name tells which form it took.
 */
#include "client/assets/AssetLoader.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Template.h"
#include "tests/support/PackedContent.h"
#include "tests/support/StepUntil.h"

namespace LooksTest
{

using namespace Engine;
using Client::AssetLoader;
using TavRender::LumoMaterialConsole;
using Presets = LumoMaterialConsole::LumoMaterialPresets;

class Looks : public Testing::PackedContent
{
protected:
    Looks()
    {
        OpenSample();
        LumoMaterialConsole::UnloadAssets(); // another test may have ended before they were all there
    }
    // The templates are static and would otherwise still be loaded when the next test begins,
    // which may want to see a look wait for them.
    ~Looks() override { LumoMaterialConsole::UnloadAssets(); }

    // The members are initialised in the order they are declared, and each is found through an
    // earlier one, so that order must stay.
    struct Model
    {
        explicit Model(const std::string& name)
            : node(std::dynamic_pointer_cast<Template>(AssetLoader::LoadAsset("Models/" + name + ".prefab"))
                       ->Instantiate()),
              skin(*node.FindChild("Skin")), console(*skin.Get<LumoMaterialConsole>()),
              own(skin.Get<Renderer>()->GetMaterial().Get())
        {
        }
        // Asks the renderer anew on each call, so the answer follows the look now worn, while the
        // pointer kept below stays with the first material.
        Material& GetMaterial() const { return *skin.Get<Renderer>()->GetMaterial(); }
        const std::string& GetShader() const { return GetMaterial().GetShader()->GetName(); }

        Node& node;
        Node& skin;
        LumoMaterialConsole& console;
        // Noted before any look is put on. It is a bare pointer and does not keep the material
        // alive.
        Material* own;
    };
};

TEST_F(Looks, EachKindOfModelWearsItsOwnFormOfALook)
{
    struct Case
    {
        const char* model;
        const char* shader;
        const char* level;
    };
    // This model asks for its look before the templates are requested. The wish has to be
    // remembered and carried out when they arrive, without a second call.
    const Model first("Knight");
    first.console.ChangeMaterial(Presets::Petrified);
    EXPECT_EQ(&first.GetMaterial(), first.own) << "its template is not there yet";
    LumoMaterialConsole::LoadAssets();
    EXPECT_TRUE(Testing::StepUntil([this] { Step(); }, [&] { return &first.GetMaterial() != first.own; }))
        << "it follows";

    for (const Case& item :
         {Case{"Knight", "Fighters/PBR", ""}, Case{"Wolf", "Fighters/Legacy", ""},
          Case{"Bandit", "Fighters/Legacy", "_GEmuLv2"}, Case{"Acolyte", "Fighters/Legacy", "_GEmuLv1"}})
    {
        const Model model(item.model);
        // A texture that can be recognised again, to see below whether a look took it over from
        // the model.
        model.own->SetTexture("_MainTex", Texture2D::Flat());
        // The wait ends as soon as the material is not the model's own. It can't tell one look
        // from another, so when a second look follows the first it may end at once; the shader is
        // checked separately.
        const auto wear = [&](Presets look)
        {
            model.console.ChangeMaterial(look);
            return Testing::StepUntil([this] { Step(); }, [&] { return &model.GetMaterial() != model.own; });
        };
        ASSERT_TRUE(wear(Presets::RimRed)) << item.model;
        EXPECT_EQ(model.GetShader(), item.shader);
        EXPECT_GT(model.GetMaterial().GetColor("_RimColor").r, 0.9f);
        // Exactly the keyword named in the case may be on. An empty name matches neither, so both
        // must be off then.
        for (const char* level : {"_GEmuLv1", "_GEmuLv2"})
        {
            EXPECT_EQ(model.GetMaterial().IsKeywordOn(level), level == std::string(item.level)) << item.model;
        }
        ASSERT_TRUE(wear(Presets::Petrified));
        EXPECT_EQ(model.GetShader(), "Fighters/PBR");
        // Both sides are truth values: the flat texture put into _MainTex must turn up as the
        // diffuse map for the models with the simpler shader, and must not for the one that has
        // the fuller shader already.
        EXPECT_EQ(model.GetMaterial().GetTexture("_DiffuseColorMap") == Texture2D::Flat(),
                  item.shader != std::string("Fighters/PBR"))
            << "simpler models bring their textures along";
        model.console.ChangeMaterial(static_cast<Presets>(14));
        EXPECT_EQ(model.console.GetPreset(), Presets::Petrified) << "there is none of that number";
        // Taking a look off has to work without templates, as the model's own material is kept
        // apart from them. They are loaded again below for the next case.
        LumoMaterialConsole::UnloadAssets();
        model.console.ChangeMaterial(Presets::Original);
        EXPECT_EQ(&model.GetMaterial(), model.own);
        LumoMaterialConsole::LoadAssets();
    }
}

TEST_F(Looks, AnotherBodyIsTakenUpAndTheOldOneLeftAsItWas)
{
    LumoMaterialConsole::LoadAssets();
    const Model knight("Knight");
    const Model wolf("Wolf");
    knight.console.ChangeMaterial(Presets::RimRed);
    ASSERT_TRUE(Testing::StepUntil([this] { Step(); }, [&] { return &knight.GetMaterial() != knight.own; }));
    // From here the knight's console is in charge of the wolf's renderer. Init has to give the
    // knight its own material back first, since no later call would reach that renderer.
    knight.console.renderers = wolf.console.renderers;
    knight.console.Init();
    EXPECT_EQ(&knight.GetMaterial(), knight.own);
    knight.console.ChangeMaterial(Presets::RimRed);
    EXPECT_EQ(&knight.GetMaterial(), knight.own);
    EXPECT_EQ(wolf.GetShader(), "Fighters/Legacy") << "by its own shader";

    // The console still holds this renderer when it is destroyed, so the next Init must cope with
    // one that has gone.
    wolf.skin.Get<Renderer>()->Destroy();
    knight.console.renderers = {*knight.skin.Get<Renderer>()};
    knight.console.Init();
    knight.console.ChangeMaterial(Presets::RimRed);
    EXPECT_NE(&knight.GetMaterial(), knight.own);
}

TEST_F(Looks, APartWithoutAMaterialStaysAsItIs)
{
    LumoMaterialConsole::LoadAssets();
    const Model knight("Knight");
    auto& skin = *knight.skin.Get<Renderer>();
    // The empty slot comes first, so a console that skipped it without counting would put the look
    // into the wrong place.
    skin.SetMaterials({nullptr, skin.GetMaterial()});
    auto& console = knight.node.Add<LumoMaterialConsole>();
    console.renderers = {skin};
    console.Init();
    console.ChangeMaterial(Presets::RimRed);
    EXPECT_TRUE(
        Testing::StepUntil([this] { Step(); }, [&] { return skin.GetMaterials()[1].Get() != knight.own; }));
    EXPECT_FALSE(skin.GetMaterials()[0]);
}

TEST_F(Looks, AFlashEndsUnlessAnotherLookHasTakenItsPlace)
{
    LumoMaterialConsole::LoadAssets();
    const Model knight("Knight");
    // Worn once and taken off again just to be sure that the template has arrived; the flash below
    // is checked without a step in between.
    knight.console.ChangeMaterial(Presets::RimBlueFlash);
    ASSERT_TRUE(Testing::StepUntil([this] { Step(); }, [&] { return &knight.GetMaterial() != knight.own; }));
    knight.console.ChangeMaterial(Presets::Original);

    knight.console.Flash(Presets::RimBlueFlash, 0.5f);
    EXPECT_NE(&knight.GetMaterial(), knight.own);
    Step(30);
    EXPECT_EQ(&knight.GetMaterial(), knight.own);

    // The flash is still running when another look replaces it, and a second flash is asked for on
    // top. When their time is over, Villain must be left, so neither ending may put the model's
    // own material back.
    knight.console.Flash(Presets::RimBlueFlash, 0.5f);
    knight.console.ChangeMaterial(Presets::Villain);
    knight.console.Flash(Presets::RimRedFlash, 0.5f);
    Step(60);
    EXPECT_EQ(knight.GetShader(), "Fighters/Villain");
}

TEST_F(Looks, AClipMovesALookUntilTheNextIsPutOn)
{
    LumoMaterialConsole::LoadAssets();
    const Model knight("Knight");
    auto& clip = knight.skin.Add<Animator>();
    knight.console.Init();
    const Color glow{0.1f, 0.2f, 0.3f, 1}; // which this look leaves to the model
    knight.own->SetColor("_EmissionColor", glow);
    knight.own->SetFloat("_EmissionGain", 0.25f);
    knight.console.ChangeMaterial(Presets::RimBlue);
    ASSERT_TRUE(Testing::StepUntil([this] { Step(); }, [&] { return &knight.GetMaterial() != knight.own; }));
    // Putting on a look fills the console's fields with its values, so the preset's colour can be
    // read there before it is overwritten.
    const Color blue = knight.console.rimColor;
    EXPECT_EQ(knight.GetMaterial().GetColor("_RimColor"), blue);
    clip.SetEnabled(true);
    // Writes the fields by hand as a running clip would. The console hands them on to the material
    // during the step.
    knight.console.rimColor = {1, 0, 0, 1};
    knight.console.rimRange = 3;
    Step();
    EXPECT_EQ(knight.GetMaterial().GetColor("_RimColor"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(knight.GetMaterial().GetFloat("_RimRange"), 3);
    EXPECT_EQ(knight.GetMaterial().GetColor("_EmissionColor"), glow);
    EXPECT_EQ(knight.GetMaterial().GetFloat("_EmissionGain"), 0.25f);
    // Taking the look off and on again loads the preset's values afresh, so the red written above
    // must not survive, although the animator is still enabled.
    knight.console.ChangeMaterial(Presets::Original);
    knight.console.ChangeMaterial(Presets::RimBlue);
    Step();
    EXPECT_EQ(knight.GetMaterial().GetColor("_RimColor"), blue);
}

} // namespace LooksTest
