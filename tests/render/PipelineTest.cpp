/*
 * Draws a small world through the render master and reads pixels, shader globals, draw counts and
 * kept pictures to check each effect. The fixture builds the interface's camera, the main camera
 * with the master and its agent, a scene with its settings and a lit ground. Tests then change
 * things through the agent's static calls, draw a frame and compare brightness at chosen points of
 * the world. Most compare with a value measured earlier in the same test, so the order of steps is
 * part of the check. The last tests hand the picture over to an artist's camera or compare it with
 * pictures on disk.
 */
#include "client/actors/Actor.h"
#include "client/base/LayersID.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/config/GlobalConstants.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/render/pipeline/LumoplayL6RenderMasterControl.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/LumoplayV6LightingControl_ART.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "client/render/pipeline/SceneRenderParams.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/TextureCube.h"
#include "engine/io/Files.h"
#include "tests/support/DrawnWorld.h"
#include "tests/support/TemporaryFolder.h"

namespace PipelineTest
{

using namespace Engine;
using Client::LayersID;
using TavRender::LumoGraphicsQualityTiers;
using TavRender::LumoplayL6RenderMasterControl;
using TavRender::PlanarShadowMode;
using TavRender::SceneRenderParams;
using Agent = TavRender::LumoplayRenderMasterControlAgent;

/// Notes how many targets are taken while the interface draws.
class Probe : public Component
{
public:
    // Stays at -1 until the interface has been drawn, which keeps "never drawn" apart from "no
    // target taken".
    int taken = -1;

private:
    void OnBeforeRender() override { taken = RenderTexture::CountTaken(); }
};

/// The master on its camera, the interface's camera, a lit ground and things on it.
class Pipeline : public Testing::DrawnWorld
{
protected:
    // The cameras are put together on inactive nodes, so the components wake with their neighbours
    // and settings in place. The master comes before the scene, since a scene connects with it on
    // waking.
    Pipeline() : DrawnWorld(320, 180)
    {
        auto& interface = Node::Create("Camera", &Node::Create("camera_ui"), false);
        auto& uiCamera = interface.Add<Camera>();
        uiCamera.cullingMask = 1 << static_cast<int>(LayersID::WidgetUI);
        // Clearing only the depth leaves the scene's picture in place, and the higher depth value
        // draws the interface after it.
        uiCamera.clear = Camera::Clear::Depth;
        uiCamera.depth = 10;
        // Sits beside the interface's camera, so that it counts just as that is about to draw.
        probe = &interface.Add<Probe>();
        interface.SetActive(true);

        auto& eye = Node::Create("camera_main", nullptr, false);
        eye.SetTag("MainCamera");
        eye.SetPosition({0, 4, -7});
        eye.SetEuler({28, 0, 0});
        camera = &eye.Add<Camera>();
        master = &eye.Add<LumoplayL6RenderMasterControl>();
        eye.Add<Agent>();
        eye.SetActive(true);

        scene = &AddScene("picture");
        // A scene that has just been connected stays hidden until this is called.
        Agent::ToggleSceneContentRendering(true);
        // The box is one unit high and its centre lies half a unit down, so its upper side is at
        // height 0, where the tests look.
        ground = &AddBox("ground", {0, -0.5f, 0}, {0.6f, 0.6f, 0.6f, 1}, LayersID::Terrain, "Scene/Ground");
        ground->GetNode().SetLocalScale({40, 1, 40});
    }

    // Makes a scene with a sun of its own. The node is switched on last, since that connects the
    // settings and takes the place of the scene before.
    static SceneRenderParams& AddScene(const std::string& name, Color light = {1, 1, 1, 1})
    {
        auto& sun = Node::Create("sun");
        sun.SetEuler({50, -90, 0}); // from the right
        sun.Add<Light>().color = light;
        auto& node = Node::Create(name, nullptr, false);
        node.SetTag("SceneRenderingController");
        auto& params = node.Add<SceneRenderParams>();
        params.primaryLight = sun.Get<Light>();
        params.mainCameraNearClip = 0.5f;
        params.tmHDRMax = 1; // the curve is straight then
        node.SetActive(true);
        return params;
    }
    // Each box gets its own material, so a test can change one without touching the others. Gloss
    // is off because a highlight would make the brightness depend on where the camera stands.
    MeshRenderer& AddBox(const std::string& name, Vector3 place, Color color,
                         LayersID layer = LayersID::Units, const std::string& shader = "Scene/Lit")
    {
        auto& box = Add<MeshRenderer>(name, place);
        box.GetNode().SetLayer(static_cast<int>(layer));
        box.SetMesh(Mesh::Cube());
        auto material = MakeAsset<Material>(name, shader);
        material->SetColor("_Color", color);
        material->SetFloat("_Gloss", 0);
        box.SetMaterial(material);
        return box;
    }

    // Draws one frame and reads the pixel at that point of the world. To compare several points of
    // the same frame, call this once and Look for the rest.
    Color See(Vector3 place)
    {
        Step();
        EXPECT_EQ(RenderTexture::CountTaken(), 0) << "all targets go back within the frame";
        return Look(place);
    }
    // Reads the last picture without drawing. The point is projected with the camera's present
    // pose, so it must not have moved since the frame was drawn.
    Color Look(Vector3 place) const
    {
        const Vector3 pixel = camera->WorldToScreen(place);
        return PixelAt(static_cast<int>(pixel.x), static_cast<int>(pixel.y));
    }
    // Runs from 0 for black to 3 for white; the alpha doesn't count.
    static float Brightness(const Color& color) { return color.r + color.g + color.b; }

    // Look projects through this camera, so a test that draws with another eye has to put that one
    // here.
    Camera* camera;
    LumoplayL6RenderMasterControl* master;
    SceneRenderParams* scene;
    MeshRenderer* ground;
    Probe* probe;
};

// On the surface of the ground, straight below the boxes that stand at the origin.
constexpr Vector3 Middle(0, 0, 0);

TEST_F(Pipeline, ExposureAndTintShowInEachPixel)
{
    const Color plain = See(Middle);
    EXPECT_GT(Brightness(plain), 0.6f);
    // Either factor alone at a quarter halves what is seen, because the root of 0.25 is 0.5. Both
    // are set back to 1 before the tint is measured.
    Agent::SetExposure(1, 0.25f);
    EXPECT_NEAR(See(Middle).g, plain.g / 2, 0.03f) << "light counts with its root";
    Agent::SetExposure(0.25f, 1);
    EXPECT_NEAR(See(Middle).g, plain.g / 2, 0.03f);
    Agent::SetExposure(1, 1);
    // The alpha says how far to go towards the colour. At 0.5 a grey of 0.4 becomes 0.7 in red and
    // 0.2 in green.
    Agent::SetFinalLerpColor({1, 0, 0, 0.5f});
    const Color red = See(Middle);
    EXPECT_NEAR(red.r, (plain.r + 1) / 2, 0.01f);
    EXPECT_NEAR(red.g, plain.g / 2, 0.01f);
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(Pipeline, ALightOfTheSceneFollowsTheFight)
{
    const Vector3 home(5, 1, 5);
    Light& lamp = Add<Light>("lamp", home);
    // This setup has a point light as its second one, which is what the lamp is then used for.
    scene->lightsConfig1 = TavRender::LightsConfig::PrimaryDirSpecSecondaryPointSpec;
    scene->secondaryLight = lamp;
    Node& daemon = Node::Create("battle");
    auto& battle = daemon.Add<TavGamePlay::BattleManager>();
    Client::Services::clientBattleManager = daemon.Add<TavGamePlay::ClientBattleManager>();
    battle.fighters.players = {Add<TavGamePlay::Actor>("hero", {0, 0, 2})};
    // The manager and a player are there, but the battle has no type yet. The lamp must not move,
    // however many frames pass.
    Step(50);
    EXPECT_EQ(lamp.GetNode().GetPosition(), home); // no fight yet
    battle.type = TavGamePlay::BattleTypes::PVE;
    // The lamp glides rather than jumps, hence the many steps. It ends 3.5 above the hero's place.
    Step(300);
    EXPECT_LT(Distance(lamp.GetNode().GetPosition(), {0, 3.5f, 2}), 0.1f);
    lamp.range = 4;
    Step();
    const Vector4 told = Graphics::Globals().GetVector(TavRender::LumoPropertyHashID::GSecondaryLightPos);
    EXPECT_EQ(Vector3(told), lamp.GetNode().GetPosition());
    // The fourth part is one divided by the range, here 1 / 4.
    EXPECT_EQ(told.w, 0.25f) << "shaders multiply by it";
}

TEST_F(Pipeline, WithoutTheSceneTheInterfaceLiesOverBlack)
{
    EXPECT_GT(Brightness(See(Middle)), 0.5f);
    EXPECT_EQ(probe->taken, 1) << "the scene's own target";
    // Holds the size of one pixel as a share of the target, so a shader can step to a neighbour.
    EXPECT_EQ(Graphics::Globals().GetVector(TavRender::LumoPropertyHashID::GRenderTargetParams),
              Vector4(1 / 320.0f, 1 / 180.0f, 0, 0));
    Agent::ToggleSceneContentRendering(false);
    // Black with full alpha, and no target is needed as there is nothing to compose.
    EXPECT_EQ(See(Middle), (Color{0, 0, 0, 1}));
    EXPECT_EQ(probe->taken, 0);
    Agent::ToggleSceneContentRendering(true);
    EXPECT_GT(Brightness(See(Middle)), 0.5f);
}

TEST_F(Pipeline, SafeModeTakesNoTarget)
{
    // Bloom, shadows and silhouettes are all asked for first, so a count of zero proves that this
    // mode overrules them instead of merely finding nothing to do.
    Agent::ToggleBloomEffect(true);
    Agent::SetPlanarShadowMode(PlanarShadowMode::ForceSilhouette);
    auto& box = AddBox("box", {0, 1, 0}, {1, 1, 1, 1});
    Agent::AddPlanarShadowCaster(box, &ground->GetNode(), false, 1, 1);
    Agent::AddSoftSilhouetteRenderer(box);
    Agent::ToggleGraphicsPipelineSafeMode(true);
    // Beside the box and away from its shadow, so the ground is seen in plain light.
    const Vector3 free(3, 0, 0);
    EXPECT_GT(Brightness(See(free)), 0.5f);
    EXPECT_EQ(probe->taken, 0);
    // Were the tint applied, full alpha would leave pure red and no green at all.
    Agent::SetFinalLerpColor({1, 0, 0, 1});
    EXPECT_GT(See(free).g, 0.2f) << "nothing is composed";
    // While it is on, the master looks after the interface's camera; switched off, it must hand
    // that camera back in working order.
    master->SetEnabled(false);
    Step();
    EXPECT_TRUE(Node::Find("camera_ui/Camera")->Get<Camera>()->IsOn()) << "the interface draws itself again";
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(Pipeline, OnlyABrightThingHasAHalo)
{
    auto& ball = AddBox("ball", {0, 0.5f, 0}, {0, 0, 0, 1});
    // The ball ends at 0.5 to the right, so this point lies 0.4 outside it and can only brighten
    // through the halo.
    const Vector3 beside(0.9f, 0.2f, 0);
    Agent::SetBloomThreshold(2);
    Agent::ToggleBloomEffect(true);
    // Measured with bloom already on but nothing above the threshold of 2, so bloom alone must not
    // change the picture. The emission of 4 below exceeds it.
    const float before = Brightness(See(beside));
    ball.GetMaterial()->SetColor("_EmissionColor", {4, 4, 4, 1});
    Step(3);
    const float halo = Brightness(See(beside));
    EXPECT_GT(halo, before + 0.05f);
    // A halo that fed on its own last frame would go on growing or flicker, which would show after
    // this many frames.
    Step(60);
    EXPECT_NEAR(Brightness(Look(beside)), halo, 0.02f) << "it stands still";
    Agent::ToggleBloomEffect(false);
    // The ball still shines, so the drop back comes from switching the effect off.
    EXPECT_NEAR(Brightness(See(beside)), before, 0.01f);
}

TEST_F(Pipeline, ABlurredSceneIsSoft)
{
    // Ten wide and centred at 5, the box begins exactly at 0, so the two points lie 0.15 to either
    // side of its edge.
    AddBox("edge", {5, 1, 0}, {0, 0, 0, 1}).GetNode().SetLocalScale({10, 2, 1});
    const Vector3 left(-0.15f, 1, -0.5f);
    const Vector3 right(0.15f, 1, -0.5f);
    See(left);
    const float sharp = Brightness(Look(left)) - Brightness(Look(right));
    Agent::BlurMainCamera(true);
    See(left);
    // A blur mixes both sides of the edge, so their difference has to fall by at least three
    // tenths.
    EXPECT_LT(Brightness(Look(left)) - Brightness(Look(right)), sharp * 0.7f);
}

TEST_F(Pipeline, TheGroundTakesShadowsOfBothKinds)
{
    auto& box = AddBox("box", {0, 1, 0}, {1, 1, 1, 1});
    // The sun stands 50 degrees high, so a point throws its shadow about 0.84 of its height to the
    // left. The box's upper edges, at 1.5, land at -0.76 and -1.76, with this point between them.
    const Vector3 cast(-1.2f, 0, 0); // the light comes from the right
    // Just in front of the box. The slanted shadow runs sideways and leaves this out, while the
    // round one under the body covers it.
    const Vector3 below(0, 0, -0.6f);
    const Vector3 free(3, 0, 0);
    const float lit = Brightness(See(cast));
    // This caster is deleted again before anything is drawn; it shows that a freed number is given
    // out anew.
    const int id = Agent::AddPlanarShadowCaster(box, &ground->GetNode(), false, 0.7f, 3);
    ground->GetNode().SetPosition({0, -0.5f, 0});
    // Stands at the origin, level with the ground's surface, whereas the node of the ground itself
    // lies half a unit lower.
    auto& foot = Node::Create("foot");
    Agent::DeletePlanarShadowCaster(id);
    const int again = Agent::AddPlanarShadowCaster(box, &foot, false, 0.7f, 3);
    EXPECT_EQ(again, id);

    Agent::SetPlanarShadowMode(PlanarShadowMode::ForceSilhouette);
    EXPECT_LT(Brightness(See(cast)), lit - 0.15f);
    EXPECT_NEAR(Brightness(Look(free)), lit, 0.05f);
    const int glow = Agent::AddSoftSilhouetteRenderer(box);
    // Black, so that the glow adds no light of its own that could hide a weaker shadow.
    Agent::SetSoftSilhouetteRendererColor(glow, {0, 0, 0, 1});
    EXPECT_LT(Brightness(See(cast)), lit - 0.15f) << "silhouettes share the mask";
    Agent::DeleteSoftSilhouetteRenderer(glow);
    // Lifts the ground, the foot and the box together. The shadow has to follow the height of the
    // foot and not stay at zero, and the point looked at is raised by the same amount.
    const auto raise = [&](float by)
    {
        for (Node* const node : {&ground->GetNode(), &foot, &box.GetNode()})
        {
            node->SetPosition(node->GetPosition() + Vector3(0, by, 0));
        }
    };
    raise(1);
    EXPECT_LT(Brightness(See(cast + Vector3(0, 1, 0))), lit - 0.15f) << "on a hill too";
    raise(-1);

    Agent::SetPlanarShadowMode(PlanarShadowMode::ForceBlob);
    EXPECT_NEAR(Brightness(See(cast)), lit, 0.05f) << "one kind only";
    EXPECT_LT(Brightness(Look(below)), lit - 0.1f);
    box.GetNode().SetActive(false);
    EXPECT_NEAR(Brightness(See(below)), lit, 0.05f) << "who isn't there casts none";
    box.GetNode().SetActive(true);
    const Vector3 place = box.GetNode().GetPosition();
    // Bodies that are not in play yet are parked at this place. The caster keeps its number
    // meanwhile, and the shadow returns with the body.
    box.GetNode().SetPosition(TavAux::GlobalConstants::Vector3_OutSideWorld);
    EXPECT_NEAR(Brightness(See(below)), lit, 0.05f) << "nor who has yet to arrive";
    box.GetNode().SetPosition(place);
    EXPECT_LT(Brightness(See(below)), lit - 0.1f);
    Agent::DeletePlanarShadowCaster(again);
    EXPECT_NEAR(Brightness(See(below)), lit, 0.05f);
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(Pipeline, SlotsEndWithTheirRenderers)
{
    std::vector<MeshRenderer*> boxes;
    // Numbers are given out upwards from 0, so these boxes take 0 to 127 and the next one is told
    // -1.
    for (int i = 0; i < 128; ++i)
    {
        boxes.push_back(&AddBox("box", {0, 1, 0}, {1, 1, 1, 1}));
        EXPECT_EQ(Agent::AddOccludeeRenderer(*boxes.back(), {}), i);
    }
    auto& late = AddBox("late", {0, 1, 0}, {1, 1, 1, 1});
    EXPECT_EQ(Agent::AddOccludeeRenderer(late, {}), -1);
    // Nobody gives the slot back by hand. The death of the renderer has to free it, and the
    // newcomer gets just that number.
    boxes[77]->GetNode().Destroy();
    EXPECT_EQ(Agent::AddOccludeeRenderer(late, {}), 77);
    late.SetMaterial(MakeAsset<Material>("smoke", std::string("Effects/Blend")));
    EXPECT_EQ(Agent::AddSoftSilhouetteRenderer(late), -1) << "transparent";
    // The numbers next to either end of the range must be ignored. So a caller can pass on the -1
    // of a refused renderer without checking it.
    for (const int id : {-1, 128})
    {
        Agent::DeleteOccludeeRenderer(id);
        Agent::SetSoftSilhouetteRendererColor(id, {});
    }
}

TEST_F(Pipeline, ALookTakesOneSlotForEachBody)
{
    auto& body = AddBox("body", {0, 1, 0}, {1, 1, 1, 1});
    auto& console = body.GetNode().Add<TavRender::LumoMaterialConsole>();
    console.renderers = {body};
    console.Init();
    auto& other = AddBox("other", {0, 1, 0}, {1, 1, 1, 1});
    // Takes the lowest free slot and gives it back at once, so the answer equals the number of
    // slots in use as long as those are the first ones.
    const auto findFree = [&other]
    {
        const int id = Agent::AddOccludeeRenderer(other, {});
        Agent::DeleteOccludeeRenderer(id);
        return id;
    };
    EXPECT_EQ(findFree(), 0);
    // Enabling twice must take one slot and disabling twice must free it once. The second round
    // shows that the console can start over after that.
    for (int i = 0; i < 2; ++i)
    {
        console.EnableOccludee();
        console.EnableOccludee();
        EXPECT_EQ(findFree(), 1);
        console.DisableOccludee();
        console.DisableOccludee();
        EXPECT_EQ(findFree(), 0);
    }
    for (const bool isWanted : {false, true})
    {
        // The flag is the wish and the slot is what comes of it: a disabled console holds none,
        // and enabling it takes one only if the flag is set.
        console.se_occludee = isWanted;
        console.SetEnabled(false);
        EXPECT_EQ(findFree(), 0);
        console.SetEnabled(true);
        EXPECT_EQ(findFree(), isWanted ? 1 : 0);
    }
}

TEST_F(Pipeline, BodiesGlowAndShowThroughWalls)
{
    auto& body = AddBox("body", {0, 1, 2}, {0.1f, 0.1f, 0.1f, 1});
    const int glow = Agent::AddSoftSilhouetteRenderer(body);
    Agent::SetSoftSilhouetteRendererColor(glow, {0, 0, 1, 1});
    // The middle of the body's front, half a unit before its centre.
    const Vector3 middle(0, 1, 1.5f);
    const Color seen = See(middle);
    EXPECT_GT(seen.b, seen.r + 0.2f);
    Agent::DeleteSoftSilhouetteRenderer(glow);
    const Color plain = See(middle);
    EXPECT_LT(plain.b, plain.r + 0.1f);
    // With the old one deleted, a new silhouette of the same colour must give exactly the same
    // pixel.
    Agent::SetSoftSilhouetteRendererColor(Agent::AddSoftSilhouetteRenderer(body), {0, 0, 1, 1});
    EXPECT_EQ(See(middle), seen);
    Agent::DeleteAllSoftSilhouetteRenderers();
    EXPECT_EQ(See(middle), plain);

    auto& wall = AddBox("wall", {0, 1, 0}, {0.5f, 0.5f, 0.5f, 1}, LayersID::Default);
    // The line from the camera to that point crosses the wall's plane at a height of about 1.5,
    // and the wall reaches from -0.5 to 2.5, so the body is hidden there.
    wall.GetNode().SetLocalScale({4, 3, 0.2f});
    const Color hidden = See(middle);
    EXPECT_NEAR(hidden.g, hidden.r, 0.02f);
    // The colour is laid over the wall where the body is behind it.
    Agent::AddOccludeeRenderer(body, {0, 1, 0, 1});
    const Color through = See(middle);
    EXPECT_GT(through.g, through.r + 0.2f);
    Agent::DeleteAllOccludeeRenderers();
    EXPECT_EQ(See(middle), hidden);
    Agent::AddOccludeeRenderer(body, {0, 1, 0, 1});
    // The body is still registered, but nothing covers it any more.
    wall.GetNode().Destroy();
    const Color open = See(middle);
    EXPECT_NEAR(open.g, open.r, 0.02f) << "what is seen has its own colour";
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(Pipeline, AMirrorShowsWhatStandsOnIt)
{
    ground->GetMaterial()->SetFloat("_Mirror", 1);
    auto& box = AddBox("box", {0, 1, 0}, {0, 0, 0, 1});
    box.GetMaterial()->SetColor("_EmissionColor", {1, 0, 0, 1});
    // Red less green, so that the grey of the ground cancels out and only the box's red is left.
    const auto seeRed = [this]
    {
        // A look at this point is thrown back upwards and meets the front of the box at a height
        // of about 0.64, so the box must show here.
        const Color seen = See({0, 0, -1.4f});
        return seen.r - seen.g;
    };
    const float before = seeRed();
    Agent::TogglePlanarReflection(false, true, false, false, 0, 0, 0);
    EXPECT_GT(seeRed(), before + 0.1f);
    // With this value the reflection may be weaker, hence the lower bar, but it must still be
    // there.
    Agent::TogglePlanarReflection(false, true, false, false, 4, 0, 0);
    EXPECT_GT(seeRed(), before + 0.05f);
    // The same box in another layer has to vanish from the mirror, though it is still seen
    // directly.
    box.GetNode().SetLayer(static_cast<int>(LayersID::Default));
    EXPECT_NEAR(seeRed(), before, 0.02f) << "only what the scene asks for";
    box.GetNode().SetLayer(static_cast<int>(LayersID::Units));
    Agent::TogglePlanarReflection(false, true, false, false, 0, 5, 0); // far above it
    EXPECT_NEAR(seeRed(), before, 0.02f);
    // The node stands at height 0 and takes precedence over the height of 5 set just before.
    Agent::SetSSRPlainHeightLocator(&Node::Create("shore"));
    EXPECT_GT(seeRed(), before + 0.1f) << "the water is where that stands";
}

TEST_F(Pipeline, HowFarThingsAreIsDrawnForThoseWhoReadIt)
{
    // A second thing whose depth has to be drawn, so that the count below isn't owed to the ground
    // alone.
    AddBox("post", {2, 0, 0}, {1, 1, 1, 1});
    See(Middle);
    // Counted without any water, as the base for the comparisons below.
    const int without = Graphics::GetCounters().drawCalls;
    auto& pond = AddBox("pond", {0, 0.01f, 0}, {0.1f, 0.2f, 0.3f, 1}, LayersID::Water, "Scene/Water");
    pond.GetNode().SetLocalScale({3, 0.01f, 3});
    const Color shallow = See(Middle);
    EXPECT_EQ(Graphics::GetCounters().drawCalls, without + 3)
        << "itself, the ground's depths, and the post's";
    // The same water over ground three units lower is deep, so the foam and its brightness must
    // go.
    ground->GetNode().SetPosition({0, -3, 0});
    EXPECT_GT(Brightness(shallow), Brightness(See(Middle)) + 0.3f) << "it foams where it is shallow";
    // Water out of view needs no depths, so the additional draws have to go along with its own.
    pond.GetNode().SetPosition({0, 0, -50}); // behind the camera
    See(Middle);
    EXPECT_EQ(Graphics::GetCounters().drawCalls, without);
}

TEST_F(Pipeline, AShakeLeavesTheCameraWhereItWas)
{
    const Vector3 place = camera->GetNode().GetPosition();
    AddBox("mark", {0, 1, 0}, {1, 0, 0, 1});
    Step();
    // The whole picture is kept, because a shake moves all of it and a single pixel on even ground
    // might not change.
    const auto still = Display::GetTarget()->ReadBytes();
    Agent::ShakeCamera(1, 0.1f);
    Step();
    EXPECT_NE(Display::GetTarget()->ReadBytes(), still);
    // Only the view is shaken. Code that reads or moves the node must not find the shake in its
    // position.
    EXPECT_EQ(camera->GetNode().GetPosition(), place);
    Step(5);
    EXPECT_EQ(Display::GetTarget()->ReadBytes(), still) << "it has ended";
    // Without a duration there must not be even one shaken frame.
    Agent::ShakeCamera(1, 0);
    Step();
    EXPECT_EQ(Display::GetTarget()->ReadBytes(), still);
}

TEST_F(Pipeline, ASmallerViewportLeavesTheRestBlack)
{
    // A tenth of 180 rows is 18, so the scene fills rows 18 to 162, and rows 5 and 175 lie in the
    // bars.
    Agent::SetupViewport({0, 0.1f, 1, 0.8f});
    EXPECT_GT(Brightness(See(Middle)), 0.5f);
    EXPECT_EQ(PixelAt(160, 5), (Color{0, 0, 0, 1}));
    EXPECT_EQ(PixelAt(160, 175), (Color{0, 0, 0, 1}));
    EXPECT_EQ(camera->viewport, (Rect{0, 0.1f, 1, 0.8f})) << "taps go where the player sees things";
}

TEST_F(Pipeline, ASceneThatFollowsBringsItsOwnLightAndFog)
{
    const Color white = See(Middle);
    EXPECT_NEAR(white.r, white.b, 0.08f);
    // Switching the new scene on is enough to connect it and to switch the old one off.
    auto& next = AddScene("next", {1, 0.2f, 0.1f, 1});
    EXPECT_FALSE(scene->GetNode().IsActive());
    EXPECT_EQ(Agent::GetConnected(), &next);
    EXPECT_EQ(See(Middle), (Color{0, 0, 0, 1})) << "it waits behind the loading screen";
    Agent::ToggleSceneContentRendering(true);
    const Color red = See(Middle);
    EXPECT_GT(red.r, red.b + 0.2f);

    // Turns a scene off and on to connect it anew. As that hides the picture, it has to be shown
    // again each time.
    const auto comeBack = [](SceneRenderParams& one)
    {
        one.GetNode().SetActive(false);
        one.GetNode().SetActive(true);
        Agent::ToggleSceneContentRendering(true);
    };
    comeBack(*scene);
    EXPECT_EQ(See(Middle), white) << "the first one again, in its own light";
    comeBack(next);

    next.enableFogOverride = next.enableFog = true;
    next.fogColor = {0, 0, 1, 1};
    // The ground looked at is about 8 units away and the fog is full after 1, so hardly any of its
    // own colour may be left.
    next.fogStart = 0;
    next.fogEnd = 1;
    // The scene is connected already, so connecting once more hands over what was changed since.
    Agent::ConnectWithScene();
    const Color fog = See(Middle);
    EXPECT_GT(fog.b, fog.r + 0.5f);

    // This scene is no longer the connected one, so its end must not cut off the other.
    scene->GetNode().Destroy();
    EXPECT_EQ(Agent::GetConnected(), &next) << "only its own settings go with a scene";
}

TEST_F(Pipeline, AModelBeforeTheSceneHasItsOwnLight)
{
    auto& rig = Node::Create("CameraSpaceLightingSetups", &camera->GetNode());
    // The rigs are found by these names, each with a primary and a secondary light, so the nodes
    // have to exist before FindBelow is called.
    for (const char* name : {"OSDLeft", "OSDRight", "UICamera"})
    {
        auto& setup = Node::Create(name, &rig);
        Node::Create("Primary", &setup).Add<Light>();
        Node::Create("Secondary", &setup).Add<Light>();
    }
    master->rigs.FindBelow(camera->GetNode());
    Agent::SetCameraSpaceLightProperties({0, 1, 0, 1}, {0, 1, 0, 1}, {}, {});
    Agent::SetOSDDynamicGIParameters({1, 1, 0.5f, 4});
    Agent::SetOSDAndUIAmbientColor({0, 0, 0, 1});
    // The shader shows half the primary light's colour plus the ambient light from above. The
    // ambient is set to black, so the pixel tells which light was in force while the box was
    // drawn.
    AddBox("speaker", {0, 1, 0}, {1, 1, 1, 1}, LayersID::OSD)
        .SetMaterial(MakeAsset<Material>("speaker", Shader::Parse("what moves", R"(
@pass body DYNAMIC_OBJECT
@common
varying vec3 place;
@vertex
void main() { place = position; gl_Position = worldToClip * (objectToWorld * vec4(position, 1)); }
@fragment
@include Scene/Light.glsl
void main() { result = Show(GetPrimary().color * 0.5 + GetAmbient(vec3(0, 1, 0)), place); }
)")));
    const Vector3 face(0, 1, -0.5f);
    const Color without = See(face);
    Agent::ToggleOSDLayer(true);
    EXPECT_EQ(See(face), without) << "no rig is chosen";
    // From now on the layer is drawn in the light of this rig. Its green can't come from the
    // scene's white sun.
    Agent::ChangeCameraSpaceLightSetup(TavRender::CameraSpaceLightingSetupFlags::OSDLeft);
    const Color lit = See(face);
    EXPECT_GT(lit.g, lit.r + 0.3f);
    EXPECT_NEAR(Brightness(Look({3, 0, 0})), Brightness(without), 0.3f) << "the scene keeps its light";
    // Half the colour must give half the green, which shows that the rig's values can be changed
    // while it is in use.
    Agent::SetCameraSpaceLightProperties({0, 0.5f, 0, 1}, {0, 0.5f, 0, 1}, {}, {});
    EXPECT_NEAR(See(face).g, lit.g / 2, 0.03f);

    // Before a camera that looks aside: what stands in the world is lit from there, the interface as ever.
    using Id = TavRender::LumoPropertyHashID;
    camera->GetNode().SetEuler({0, 90, 0});
    const auto& setup = master->rigs.uiCamera;
    // Turned right round, so that the second light shines against the first one and the two can be
    // told apart.
    setup.secondary->GetNode().SetLocalRotation(FromEuler({0, 180, 0}));
    const auto read = [](auto id) { return Vector3(Graphics::Globals().GetVector(id)); };
    // Noted beforehand, since the scene's own light has to be back when the overrides are gone.
    const Vector3 ofScene = read(Id::GPrimaryLightDirection);
    // The vector points towards the light. The camera now looks along x, so a light that shines
    // with it lies at (-1, 0, 0); for the interface the camera's turn is left out, which gives (0,
    // 0, -1).
    for (const auto& [isInterface, direction] :
         {std::pair(true, Vector3(0, 0, -1)), {false, Vector3(-1, 0, 0)}})
    {
        // The rig's light holds as long as this object lives, so it needs a name to last through
        // the checks. It ends with each round.
        const TavRender::LightRigs::Override lights(setup, Vector4(1), {}, isInterface, {});
        EXPECT_LT(Distance(read(Id::GPrimaryLightDirection), direction), 0.01f) << isInterface;
        EXPECT_LT(Distance(read(Id::GSecondaryLightPos), -direction), 0.01f) << isInterface;
    }
    EXPECT_EQ(read(Id::GPrimaryLightDirection), ofScene);
}

TEST_F(Pipeline, WhatScrollsIsSeenInItsRectangleOnly)
{
    // Seen by the interface's camera and large enough to fill the screen, so any edge in the
    // picture comes from the rectangle.
    auto& list =
        AddBox("list", {0, 0, 8}, {0, 1, 0, 1}, LayersID::WidgetUI, "LUMOPLAY/Transparent/UnlitCommon_ST");
    list.GetNode().SetLocalScale({40, 40, 1});
    const auto isSeen = [this](int x, int y) { return PixelAt(x, y).g > 0.9f; };
    // Covers columns 40 to 120 and rows 30 to 80. The points below lie four pixels inside or
    // outside of its edges, besides one in the middle.
    Agent::EnableScissorTestRect(40, 30, 80, 50); // from the upper left
    Step();
    for (const auto& [x, y, isInside] :
         {std::tuple(80, 55, true), std::tuple(44, 34, true), std::tuple(116, 76, true),
          std::tuple(36, 55, false), std::tuple(124, 55, false), std::tuple(80, 26, false),
          std::tuple(80, 84, false)})
    {
        // The rectangle counts rows from the top but PixelAt from the bottom, so row 55 is read at
        // 124.
        EXPECT_EQ(isSeen(x, 179 - y), isInside) << x << ", " << y;
    }
    Agent::DisableScissorTestRect();
    Step();
    // Without a rectangle this shader shows nothing at all, instead of filling the screen.
    EXPECT_FALSE(isSeen(80, 179 - 55));
}

TEST_F(Pipeline, TheSceneStandsInWhatAnotherCameraShows)
{
    // The master and the ground are put away, so that what is seen comes from the artist's camera
    // and the one it borrows from.
    master->GetNode().SetActive(false);
    ground->GetNode().SetActive(false);
    auto& eye = Node::Create("artist", nullptr, false);
    eye.Add<Camera>();
    auto& art = eye.Add<TavRender::LumoplayV6LightingControl_ART>();
    eye.SetActive(true);
    Step();
    auto& real = Node::Create("real").Add<Camera>();
    // Disabled, so it draws nothing by itself; the wall can only appear if the artist's component
    // makes use of it.
    real.SetEnabled(false);
    real.cullingMask = 1 << static_cast<int>(LayersID::UI);
    auto& wall = AddBox("wall", {0, 0, 8}, {0, 0, 0, 1}, LayersID::UI);
    wall.GetNode().SetLocalScale({20, 20, 1});
    wall.GetMaterial()->SetColor("_EmissionColor", {0, 1, 0, 1});
    // Asked without any configuration, it still has to answer, and to say that it runs in the
    // editor.
    EXPECT_TRUE(art.ApplyDeviceSpecificGraphicsConfig(std::nullopt)["Editor Mode"].AsBool());
    art.SetARCamera(&real, true);
    Step();
    EXPECT_GT(PixelAt(160, 90).g, 0.5f);
    art.ToggleARCamera(false);
    Step();
    EXPECT_LT(PixelAt(160, 90).g, 0.5f);
}

TEST_F(Pipeline, AnArtistSeesOnePartOfTheLightAndNothingOverIt)
{
    master->GetNode().SetActive(false);
    auto& eye = Node::Create("artist", nullptr, false);
    eye.SetPosition({0, 4, -7});
    eye.SetEuler({28, 0, 0});
    // Stands exactly where the main camera stood, and See now projects through this one.
    camera = &eye.Add<Camera>();
    auto& art = eye.Add<TavRender::LumoplayV6LightingControl_ART>();
    eye.SetActive(true);
    art.settings.wantsBloom = true;
    // With no threshold even the plain ground adds to the bloom, so the effect shows without a
    // shining thing.
    art.settings.bloomThreshold = 0;
    Step(3);
    const float lit = See(Middle).g;
    art.settings.wantsBloom = false;
    Step(3);
    EXPECT_GT(lit, See(Middle).g + 0.05f);
    // Bloom is switched on again on purpose: the exact colour below proves that nothing is laid
    // over the picture in this mode.
    art.settings.wantsBloom = true;
    art.shadingDebugMode = TavRender::LumoShadingDebugMode::DiffuseColor;
    Step(3);
    EXPECT_NEAR(See(Middle).g, 0.6f, 0.01f); // the ground's own colour
}

/// What no single pixel tells: sizes, directions and edges.
TEST_F(Pipeline, EachEffectLooksAsItIsKept)
{
    auto& tower = AddBox("tower", {-1.5f, 1, 0}, {0.8f, 0.3f, 0.2f, 1});
    tower.GetNode().SetLocalScale({1, 2, 1});
    auto& lamp = AddBox("lamp", {1.5f, 0.5f, -1}, {0, 0, 0, 1});
    lamp.GetMaterial()->SetColor("_EmissionColor", {0.4f, 1.2f, 1.6f, 1});
    auto& wall = AddBox("wall", {1.5f, 0.6f, 1.5f}, {0.5f, 0.5f, 0.4f, 1}, LayersID::Default);
    wall.GetNode().SetLocalScale({3, 1.2f, 0.3f});
    auto& behind = AddBox("behind", {1.2f, 0.8f, 2.5f}, {0.2f, 0.6f, 0.3f, 1});
    // Draws two frames, so that what was just switched is in effect, and compares the result with
    // the picture kept under that name.
    const auto keep = [this](const char* name)
    {
        Step(2);
        ExpectPicture("render", name);
    };

    for (MeshRenderer* const body : {&tower, &lamp, &behind})
    {
        // The shadow is laid at the height of this node, so it stands on the ground straight below
        // the body.
        auto& foot = Node::Create("foot");
        foot.SetPosition({body->GetNode().GetPosition().x, 0, body->GetNode().GetPosition().z});
        Agent::AddPlanarShadowCaster(*body, &foot, body == &tower, 0.7f, 2);
    }
    Agent::SetPlanarShadowParameters(0.01f, 1.5f, 2, 2);
    Agent::SetPlanarShadowMode(PlanarShadowMode::ForceSilhouette);
    keep("shadows");
    Agent::SetPlanarShadowMode(PlanarShadowMode::ForceBlob);
    keep("blobs");
    // Each effect is taken away before the next picture, so that a difference points to one of
    // them.
    Agent::DeleteAllPlanarShadowCasters();

    Agent::SetBloomThreshold(1);
    Agent::SetBloomIntensity(0.5f);
    Agent::ToggleBloomEffect(true);
    Agent::ToggleBloomExtraPass(true);
    // Lets the halo settle first; otherwise the picture would depend on the frame in which it is
    // taken.
    Step(60);
    keep("halo");
    Agent::ToggleBloomEffect(false);

    std::vector<TavRender::LumoMaterialConsole*> consoles;
    for (MeshRenderer* const body : {&tower, &behind})
    {
        auto& console = *consoles.emplace_back(&body->GetNode().Add<TavRender::LumoMaterialConsole>());
        console.renderers = {body};
        // One body glows and the other shows through the wall, so both kinds of silhouette are in
        // a single picture. The flags are set before Init, which acts on them.
        console.se_softSilhouette = body == &tower;
        console.se_softSilhouetteColor = {0, 0.4f, 1, 1};
        console.se_occludee = body == &behind;
        console.Init();
    }
    auto& hill =
        AddBox("hill", {-2.3f, 0.4f, -1}, {0.3f, 0.5f, 0.2f, 1}, LayersID::Terrain); // hides the glow
    hill.GetNode().SetLocalScale({1.5f, 0.8f, 0.5f});
    keep("silhouettes");
    hill.GetNode().SetActive(false);
    consoles[0]->DisableSoftSilhouette();
    consoles[1]->DisableOccludee();

    ground->GetMaterial()->SetFloat("_Mirror", 1);
    Agent::TogglePlanarReflection(true, true, true, false, 2, 0, 0.05f);
    keep("mirror");
    Agent::TogglePlanarReflection(false, false, false, false, 0, 0, 0);
    ground->GetMaterial()->SetFloat("_Mirror", 0);

    Agent::SetupSceneGeneralParameters(true, true, true, {0.5f, 0.6f, 0.8f, 1}, 4, 20);
    auto& pond = AddBox("pond", {0, 0.02f, -1.5f}, {0.1f, 0.2f, 0.3f, 1}, LayersID::Water, "Scene/Water");
    pond.GetNode().SetLocalScale({5, 0.01f, 2});
    keep("water");
    Agent::BlurMainCamera(true);
    // The fog and the pond are still there, so this is the picture before it, made soft.
    keep("blur");
}

/// Balls by daylight beside a lantern; the far ones stand in the mist.
TEST_F(Pipeline, EachShaderLooksAsItIsKept)
{
    // The ball is a grid of 21 by 13 corners. The first and the last column lie in the same place
    // but differ in their uv, so the texture closes without running backwards.
    constexpr int columns = 20;
    constexpr int rows = 12;
    std::vector<Vector3> corners;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    for (int row = 0; row <= rows; ++row)
    {
        for (int column = 0; column <= columns; ++column)
        {
            const Vector2 uv(static_cast<float>(column) / columns, static_cast<float>(row) / rows);
            const float turn = uv.x * 2 * Pi;
            const float width = std::sin(uv.y * Pi);
            // The radius is 1, so each corner serves as its own normal below. At the first and the
            // last row the width is zero and the corners meet in a pole.
            corners.push_back({std::cos(turn) * width, -std::cos(uv.y * Pi), std::sin(turn) * width});
            uvs.push_back(uv);
            // A row has 21 corners, so row 1, column 2 is corner 23.
            const int place = row * (columns + 1) + column;
            // The last row and column only close the cells before them. The other corners start a
            // cell of two triangles, which makes 240 cells and 1440 indices.
            if (row < rows && column < columns)
            {
                triangles.insert(triangles.end(), {place, place + columns + 1, place + columns + 2, place,
                                                   place + columns + 2, place + 1});
            }
        }
    }
    const auto ball = MakeAsset<Mesh>("ball");
    ball->SetVertices(corners);
    ball->SetNormals(corners);
    ball->SetUvs(uvs);
    ball->SetTriangles(triangles);
    const auto stripes = MakeAsset<Texture2D>("stripes", 4, 1);
    stripes->SetPixels(
        std::array<uint8_t, 16>{220, 90, 60, 255, 230, 220, 200, 255, 60, 110, 200, 255, 40, 160, 90, 255});

    Light& lantern = Add<Light>("lantern", {0, 1.2f, -0.6f});
    lantern.color = {1, 0.7f, 0.3f, 1};
    lantern.intensity = 4;
    scene->lightsConfig1 = TavRender::LightsConfig::PrimaryDirSpecSecondaryPointSpec;
    scene->secondaryLight = lantern;
    scene->secondaryLightFreeMove = true;
    // The scene was connected before its lights were changed, so the agent is told directly.
    Agent::SetLightsConfig(scene->lightsConfig1);
    constexpr std::array shaders{"Fighters/PBR",      "Fighters/Legacy",  "Fighters/Lv2",
                                 "Fighters/Lv1",      "Fighters/Villain", "Scene/Lit",
                                 "Scene/Unlit",       "Effects/Blend",    "LUMOPLAY/Transparent/UnlitCommon",
                                 "Fighters/Invisible"};
    // The first five stand in the far row and the others in the near one. Both rows are centred:
    // from -3.6 to 3.6 in steps of 1.8, and from -2.4 to 2.4 in steps of 1.2.
    for (size_t i = 0; i < shaders.size(); ++i)
    {
        const bool isFar = i < 5;
        const Vector3 place(static_cast<float>(i % 5) * (isFar ? 1.8f : 1.2f) - (isFar ? 3.6f : 2.4f), 0.7f,
                            isFar ? 1.5f : -2.8f);
        // From the seventh on the colour is partly transparent, which shows how those shaders
        // blend with what is behind.
        auto& renderer = AddBox(shaders[i], place, {1, 1, 1, i < 6 ? 1 : 0.7f}, LayersID::Units, shaders[i]);
        renderer.GetNode().SetLocalScale(Vector3(isFar ? 0.85f : 0.58f));
        renderer.SetMesh(ball);
        Material& material = *renderer.GetMaterial();
        material.SwitchKeyword("MAPS", true);
        material.SetFloat("_Gloss", 0.5f);
        // The shaders don't agree on the name of their texture, so the stripes are set under each
        // of these.
        for (const char* texture : {"_MainTex", "_DiffuseColorMap", "_EffectMap"})
        {
            material.SetTexture(texture, stripes);
        }
        material.SetTextureOffset("_MainTex", {0.3f, 0});
    }
    auto& shade = AddBox("shade", {0.8f, 0, -0.8f}, {1, 1, 1, 1}, LayersID::Units, "Scene/Shade");
    // The ball pressed flat makes a disc just above the ground; its tint comes from the corners'
    // colours.
    shade.GetNode().SetLocalScale({2.5f, 0.01f, 0.5f});
    const auto disc = MakeAsset<Mesh>("disc");
    disc->SetVertices(corners);
    disc->SetColors(std::vector<Color>(corners.size(), {0.5f, 0.7f, 0.5f, 1}));
    disc->SetTriangles(triangles);
    shade.SetMesh(disc);
    Step(2);
    // The near row is less than 6 units from the camera and stays clear of a fog that starts at 7.
    // The far row is about 9 units away, roughly a quarter of the way to 16.
    Agent::SetupSceneGeneralParameters(true, true, true, {0.5f, 0.6f, 0.8f, 1}, 7, 16);
    Step(2);
    ExpectPicture("render", "shaders");
}

TEST_F(Pipeline, AnArtistsPictureHasTheSizeAndThePartsThatHeAsksFor)
{
    using Art = TavRender::LumoplayV6LightingControl_ART;
    // The two differ in layer and in colour, so the bytes of the picture tell which of them was
    // drawn.
    AddBox("hero", {0, 1, 0}, {1, 0, 0, 1});
    AddBox("spark", {3, 1, 0}, {0, 0, 1, 1}, LayersID::ParticleFX);
    master->GetNode().SetActive(false);
    auto& eye = Node::Create("artist", nullptr, false);
    eye.SetPosition({0, 4, -7});
    eye.SetEuler({28, 0, 0});
    camera = &eye.Add<Camera>();
    auto& art = eye.Add<Art>();
    eye.SetActive(true);
    const Testing::TemporaryFolder folder;
    const auto file = folder / "grab.png";
    using Mask = Art::LumoScreenGrabCameraMask;
    for (const auto& [mask, isHeroThere, isSparkThere] : {std::tuple(Mask::NoUI, true, true),
                                                          {Mask::NoUISkillFX, true, false},
                                                          {Mask::SceneOnly, false, false}})
    {
        art.lumoScreenGrabCameraMask = mask;
        art.lumoScreenGrabSize = Art::LumoScreenGrabSize::_iPhoneXR;
        art.ExecuteScreenGrab(file);
        // The picture is taken while a frame is drawn, so the file can be read only after
        // stepping.
        Step(2);
        const auto picture = Images::Read("grab", *Files::Read(file));
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->width, 1792);
        EXPECT_EQ(picture->height, 828);
        // Tells whether one colour channel clearly exceeds another at a point of the world; the
        // margin of 40 ignores slight tints of the ground.
        const auto isMore = [&](Vector3 place, size_t one, size_t other)
        {
            const Vector3 pixel = camera->WorldToScreen(place); // of 320 × 180
            // The height sets the scale, 828 / 180 = 4.6, and the wider picture shows more at the
            // sides. So x is measured from the middle: column 200 becomes 896 + 40 * 4.6 = 1080.
            const auto x = static_cast<size_t>(896 + (pixel.x - 160) * 828 / 180);
            const auto y = static_cast<size_t>(pixel.y * 828 / 180);
            // Four bytes for each pixel, with red first and blue third.
            const size_t start = (y * 1792 + x) * 4;
            return picture->bytes[start + one] > picture->bytes[start + other] + 40;
        };
        EXPECT_EQ(isMore({0, 1.5f, 0}, 0, 2), isHeroThere) << static_cast<int>(mask);
        EXPECT_EQ(isMore({3, 1.5f, 0}, 2, 0), isSparkThere) << static_cast<int>(mask);
    }
    art.lumoScreenGrabSize = Art::LumoScreenGrabSize::_iPadPro10;
    art.ExecuteScreenGrab(file);
    Step(2);
    EXPECT_EQ(Images::Read("grab", *Files::Read(file))->height, 1536);
    // A number outside of the list has to be reported in the log and must leave no file behind.
    art.lumoScreenGrabSize = static_cast<Art::LumoScreenGrabSize>(99);
    art.ExecuteScreenGrab(folder / "none.png");
    Step(2);
    EXPECT_TRUE(HasLogged("There is no picture of that size"));
    EXPECT_FALSE(std::filesystem::exists(folder / "none.png"));
}

} // namespace PipelineTest
