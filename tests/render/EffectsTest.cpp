/*
 * Puts small look components on nodes, moves time on by Step and checks what they leave in
 * particle systems, sprites, materials or the log. Nodes come either from code or from a JSON
 * scene, and the expected numbers are worked out from the settings written beside them. Where a
 * component needs its settings before it starts, the node is made inactive, filled in and then
 * switched on. The clock counts in steps, so the number of steps has to outlast the duration under
 * test.
 */
#include "client/base/Services.h"
#include "client/render/looks/GroupedValueControl.h"
#include "client/render/looks/ParticleScaler.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Sprite.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;
using namespace Client;

namespace
{

class RenderEffects : public Testing::SteppedWorld
{
protected:
    /// A node with that component, made as content makes it.
    Node& Make(const std::string& components)
    {
        // The text is pasted into a JSON array, so it may hold several components parted by
        // commas. The node is looked up by its name, so a test that makes another one destroys the
        // first beforehand.
        LoadScene(R"({"nodes": [{"name": "thing", "components": [)" + components + "]}]}");
        return *Node::Find("thing");
    }
};

TEST_F(RenderEffects, ScaledEffectGrowsAsAWholeAndShrinksBack)
{
    Node& effect = Node::Create("effect");
    auto& flames = Node::Create("flames", &effect).Add<ParticleSystem>();
    flames.startSize = {1, 2};
    flames.startSpeed = 3;
    flames.gravityModifier = 0.5f;
    auto& sparks = Node::Create("sparks", &effect).Add<ParticleSystem>();
    // Its speed has to stay at 3 throughout, since the scale of the node already enlarges it;
    // multiplying the values as well would count the scale twice.
    sparks.scalingMode = ParticleSystem::Scaling::Hierarchy; // grows with its object
    sparks.startSpeed = 3;
    auto& trail = Node::Create("trail", &effect).Add<TrailRenderer>();
    trail.startWidth = 0.2f;

    // The result is the scale in force after the call, which differs from the wanted one where
    // that is refused.
    struct Case
    {
        float scale;
        float result;
    };
    // The order matters, as each case starts from the one before. Asking for 2 twice gives 2 and
    // not 4, so the factor applies to the first values; 0 and -1 change nothing; 0.5 brings the
    // speed from 6 to 1.5, and 1 restores 3.
    for (const Case& item : {Case{2, 2}, Case{2, 2}, Case{0, 2}, Case{-1, 2}, Case{0.5f, 0.5f}, Case{1, 1}})
    {
        ParticleScaler::ChangeObjectScale(&effect, item.scale);
        EXPECT_EQ(effect.GetLocalScale(), Vector3(item.result)) << item.scale;
        EXPECT_FLOAT_EQ(flames.startSpeed.min, 3 * item.result);
        EXPECT_FLOAT_EQ(flames.startSize.max, 2 * item.result);
        EXPECT_FLOAT_EQ(flames.gravityModifier, 0.5f * item.result);
        EXPECT_FLOAT_EQ(trail.startWidth, 0.2f * item.result);
        EXPECT_EQ(sparks.startSpeed.min, 3);
    }
}

TEST_F(RenderEffects, AnEffectOfTheInterfaceIsDrawnAsSmallAsThat)
{
    ASSERT_TRUE(Display::OpenHeadless(1024, 768)); // narrower than the interface is made for
    auto& root = Node::Create("interface").Add<InterfaceRoot>();
    // Make loads a scene further down, and the root has to outlive that.
    root.GetNode().KeepAcrossScenes();
    Services::uiRoot = root;
    // A share below 0.8 means an active height above 1350 units, so the particles must shrink
    // noticeably for the checks to tell anything.
    const float share = 1080.0f / static_cast<float>(root.GetActiveHeight());
    EXPECT_LT(share, 0.8f);
    const Node& thing =
        Make(R"({"type": "Engine.ParticleSystem", "speeds": [3, 3], "sizes": [2, 2], "gravityModifier": 4},
                                {"type": "UIParticleScaler"})");
    const auto& particles = *thing.Get<ParticleSystem>();
    EXPECT_FLOAT_EQ(particles.startSpeed.min, 3 * share);
    EXPECT_FLOAT_EQ(particles.startSize.max, 2 * share);
    EXPECT_FLOAT_EQ(particles.gravityModifier, 4 * share);
    EXPECT_EQ(thing.GetLocalScale(), Vector3(1)) << "the interface does that";
    Display::Close();
}

TEST_F(RenderEffects, PausedBattleKeepsChosenParticlesMoving)
{
    Node& thing = Make(R"({"type": "Engine.ParticleSystem"}, {"type": "UnpauseParticleSystem"})");
    const auto& particles = *thing.Get<ParticleSystem>();
    // With the scale at zero the scaled clock stands still, so particles can only appear if
    // something else moves the system on.
    Time::SetScale(0);
    Step(50);
    EXPECT_GT(particles.GetParticleCount(), 5);
    EXPECT_TRUE(particles.IsPlaying());
}

TEST_F(RenderEffects, TheShaderLearnsHowLargeItsParticlesAre)
{
    // The first value is pasted into the JSON as a bare word. With the animation the size is the
    // upper start size, 2, and the shader gets (0.5, 2, 0, 0); without it the fixed size 4 gives
    // (0.25, 4, 0, 0).
    for (const auto& [isAnimated, size] : {std::pair("true", 2.0f), {"false", 4.0f}})
    {
        Node& thing =
            Make(Concat(R"({"type": "Engine.ParticleSystem"}, {"type": "ParticleSystemParameterAnimation",
                                     "fixedSize": 4, "enableSizeAnimation": )",
                        isAnimated, "}"));
        auto& particles = *thing.Get<ParticleSystem>();
        particles.SetMaterial(MakeAsset<Material>("smoke"));
        particles.startSize = {1, 2};
        Step();
        EXPECT_EQ(particles.GetMaterial()->GetVector("_ParticleSize"), Vector4(1 / size, size, 0, 0));
        // The next round makes a node of the same name and finds it by that.
        thing.Destroy();
    }
}

TEST_F(RenderEffects, BumpOfLightTravelsRoundAndStopsOnItsGroup)
{
    // The node stays inactive until the number of groups and the materials are set, so the control
    // starts with both.
    Node& node = Node::Create("runes", nullptr, false);
    auto& runes = node.Add<GroupedValueControl>();
    runes.groupNum = 8;
    runes.groupedMaterials = {MakeAsset<Material>("runes")};
    node.SetActive(true);
    // Eight groups share the circle at 45 degrees each, so group 6 lies at 270 and group 3,
    // further down, at 135.
    runes.SetRotate(6, 1);
    Step(51);
    EXPECT_FLOAT_EQ(runes.GetPointer(), 270);
    runes.SetRotate(3, 2);
    // Going straight from group 6 to group 3 passes six groups one way and four the other. Seeing
    // all eight as the brightest proves that the bump goes round further than it must.
    std::set<size_t> brightest;
    for (int i = 0; i < 101; ++i)
    {
        Step();
        const auto& values = runes.GetValues();
        brightest.insert(static_cast<size_t>(std::ranges::max_element(values) - values.begin()));
    }
    EXPECT_EQ(brightest.size(), 8u);
    EXPECT_FLOAT_EQ(runes.GetPointer(), 135);
    EXPECT_FLOAT_EQ(runes.GetValues()[3], 1);
    EXPECT_LT(runes.GetValues()[2], 0.01f);
    // Four groups are packed into one colour, so group 3 is the alpha of the first colour and
    // groups 4 to 7 fill the second.
    EXPECT_FLOAT_EQ(runes.groupedMaterials[0]->GetColor("groupControl0").a, 1);

    runes.SetAllTheSame(0.25f);
    Step();
    EXPECT_EQ(runes.groupedMaterials[0]->GetColor("groupControl1"), (Color{0.25f, 0.25f, 0.25f, 0.25f}));

    runes.SetEnabled(false);
    // Nothing is expected afterwards: the test passes if enabling, turning and stepping get
    // through with a count by which no circle can be divided.
    runes.groupNum = 0; // not set up yet: nothing to turn
    runes.SetEnabled(true);
    runes.SetRotate(1, 1);
    Step();
}

TEST_F(RenderEffects, PicturesFollowEachOtherOnceTheSpriteHasPoppedIn)
{
    const Node& thing = Make(R"({"type": "Engine.Sprite"},
                                {"type": "FrameAnimation", "FireRate": 0.05, "ImageCount": 3, "CommonName": "spark_"})");
    const auto& sprite = *thing.Get<Sprite>();
    Step(15);
    // The sprite overshoots its size while popping in, and no picture is named until that is over.
    EXPECT_GT(thing.GetLocalScale().x, 1);
    EXPECT_EQ(sprite.GetSpriteName(), "");
    std::vector<std::string> shown;
    for (int i = 0; i < 60; ++i)
    {
        Step();
        // A picture stays for several steps, so a name is noted only when it changes.
        if (shown.empty() || shown.back() != sprite.GetSpriteName())
        {
            shown.push_back(sprite.GetSpriteName());
        }
    }
    // The range below reads up to the sixth entry, so a shorter list has to end the test here. The
    // first entry is skipped, being whatever was shown when watching began.
    ASSERT_GT(shown.size(), 5u);
    EXPECT_EQ(std::vector(shown.begin() + 1, shown.begin() + 6),
              (std::vector<std::string>{"spark_1", "spark_2", "spark_3", "spark_1", "spark_2"}));
    EXPECT_EQ(thing.GetLocalScale(), Vector3(1));
}

TEST_F(RenderEffects, LogTellsWhichOfTwoModelsIsDrawnFirst)
{
    // The probe starts inactive, so both models have their materials before its component wakes
    // and logs their queues.
    LoadScene(R"({"nodes": [{"name": "place", "children": [{"name": "Probe", "active": false,
                     "components": [{"type": "MaterialsManager", "obj1": "Early", "obj2": "Late"}], "children": [
                     {"name": "Early", "components": [{"type": "Engine.SkinnedMeshRenderer"}]},
                     {"name": "Late", "components": [{"type": "Engine.SkinnedMeshRenderer"}]}]}]}]})");
    Node& probe = *Node::Find("place")->FindChild("Probe");
    for (const auto& [name, queue] : {std::pair("Early", 2100), std::pair("Late", 3000)})
    {
        const auto material = MakeAsset<Material>(name);
        material->SetRenderQueue(queue);
        probe.FindChild(name)->Get<Engine::SkinnedMeshRenderer>()->SetMaterial(material);
    }
    probe.SetActive(true);
    Step();
    EXPECT_TRUE(HasLogged("obj1 renderqueue:2100"));
    EXPECT_TRUE(HasLogged("obj2 renderqueue:3000"));
}

TEST_F(RenderEffects, MaterialsMoveForAllWhoShareThem)
{
    const Node& thing = Make(R"({"type": "Engine.MeshRenderer"}, {"type": "LumoplayWaterBasic"},
                                {"type": "ScrollUV", "scrollSpeed_X": 2, "scrollSpeed_Y": -0.5})");
    // Both components have to bear a renderer without a material, and quietly.
    Step(); // it has none yet
    EXPECT_THAT(log, testing::IsEmpty());
    const auto water = MakeAsset<Material>("water");
    // At this scale a speed of 1 moves the offset by 1 a second. Offsets wrap at 60 and negative
    // ones count back from there: after 0.7 seconds they are 0.7, 59.3 and 70 - 60 = 10.
    water->SetFloat("_WaveScale", 20);
    water->SetVector("_WaveSpeed", {1, -1, 100, 0});
    thing.Get<MeshRenderer>()->SetMaterial(water);
    Step();
    const auto now = static_cast<float>(Time::Now());
    const Vector4 offset = water->GetVector("_WaveOffset");
    EXPECT_NEAR(offset.x, now, 1e-4f);
    EXPECT_NEAR(offset.y, 60 - now, 1e-4f);
    EXPECT_NEAR(offset.z, std::fmod(100 * now, 60.0f), 1e-3f);
    // The texture offset wraps at 1 instead: after 0.1 seconds it is 0.2 across and 0.95 up. The
    // expectation leaves out the wrap, so it holds only while the clock is still small.
    EXPECT_NEAR(water->GetTextureOffset("_MainTex").x, 2 * now, 1e-4f);
    EXPECT_NEAR(water->GetTextureOffset("_MainTex").y, 1 - now / 2, 1e-4f);
}

} // namespace
