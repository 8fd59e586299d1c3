/*
 * Runs particle systems, lines and trails through steps of a test world and checks them in three
 * ways: by count and state, by the brightness of single pixels, and by whole pictures that are
 * compared with kept ones. Time moves only through Step and Simulate, so the expected numbers
 * follow from rate, lifetime and duration. Where chance plays a part in a picture, the random
 * numbers are seeded before the effects are made.
 */
#include "engine/core/Random.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/TrailRenderer.h"
#include "tests/support/DrawnWorld.h"

namespace EffectsTest
{

using namespace Engine;

// Gives its tests a camera five units in front of the origin, a black background and a white unlit
// material, so that a covered pixel reads 1 and an empty one 0.
class Effects : public Testing::DrawnWorld
{
protected:
    Effects()
    {
        auto& camera = Add<Camera>("camera", {0, 0, -5});
        camera.clear = Camera::Clear::SolidColor;
        camera.background = {0, 0, 0, 1};
        white->SetColor("_Color", Color());
    }

    /// At a point of the world that the camera sees.
    static float Brightness(Vector3 point)
    {
        // The fractions of the pixel are cut off, and green alone stands for brightness, which is
        // enough for white on black.
        const Vector3 place = Node::FindComponent<Camera>()->WorldToScreen(point);
        return PixelAt(static_cast<int>(place.x), static_cast<int>(place.y)).g;
    }

    Held<Material> white = MakeAsset<Material>("white", std::string("Scene/Unlit"));
};

TEST_F(Effects, ParticlesAreBornFlyAndEnd)
{
    auto& particles = Add<ParticleSystem>("fountain");
    particles.SetMaterial(white);
    particles.shape = ParticleSystem::Shape::Point;
    particles.loops = false;
    particles.duration = 1;
    particles.rate = 10;
    particles.burst = 5;
    particles.startLifetime = 0.5f;
    // Ten steps of 0.1 make up the whole duration of 1 second. The burst from the start died at
    // 0.5 seconds, so what is left was born in the last half second: 10 a second x 0.5 = 5, give
    // or take one at the edges.
    Step(10, 0.1f);
    EXPECT_TRUE(particles.IsStopped());
    EXPECT_NEAR(particles.GetParticleCount(), 5, 1); // half a second's worth
    // Another 0.6 seconds outlast the lifetime of 0.5, so even the particle born last is gone.
    Step(6, 0.1f);
    EXPECT_EQ(particles.GetParticleCount(), 0);
    EXPECT_FALSE(particles.IsLive());

    particles.Play();
    // A default step is about 0.02 seconds, in which a rate of 10 gives a fifth of a particle, so
    // the burst stands alone.
    Step();
    EXPECT_EQ(particles.GetParticleCount(), 5) << "played again it starts anew, with its burst";
    // With time standing still, a hundred frames neither age nor add a particle.
    Time::SetScale(0);
    Step(100);
    EXPECT_EQ(particles.GetParticleCount(), 5);
    // The rate brings about six in 0.6 seconds, of which the earliest has already outlived its 0.5
    // seconds; five remain. Simulate works although the time scale is zero, and leaves the system
    // paused.
    particles.Simulate(0.6f, true, false);
    EXPECT_EQ(particles.GetParticleCount(), 5) << "moved on by hand: the burst is gone, new ones have come";
    EXPECT_TRUE(particles.IsPaused());
    Time::SetScale(1);
    particles.GetNode().SetActive(false);
    particles.GetNode().SetActive(true);
    EXPECT_TRUE(particles.IsPlaying()) << "switched on again it restarts";
    // The restart has dropped the old particles, and the new burst waits for the next step.
    EXPECT_EQ(particles.GetParticleCount(), 0);
}

TEST_F(Effects, ParticlesThatLoopBurstInEachRound)
{
    auto& particles = Add<ParticleSystem>("fountain");
    particles.SetMaterial(white);
    particles.duration = 1;
    particles.rate = 0;
    particles.burst = 5;
    // Nothing dies within the 5.5 seconds of this test, so the count is the sum of all bursts.
    particles.startLifetime = 100;
    // In 3.5 seconds rounds begin at 0, 1, 2 and 3, which makes 4 x 5 = 20. Stopping in the middle
    // of a round keeps the result clear of rounding at its edges.
    Step(35, 0.1f);
    EXPECT_EQ(particles.GetParticleCount(), 20);
    // The fourth round may end, but no fifth begins, so the count stays at 20 through two more
    // seconds.
    particles.loops = false;
    Step(20, 0.1f);
    EXPECT_EQ(particles.GetParticleCount(), 20);
}

/// Also when they have flown before, or others came first: a fight that is played again looks the same.
TEST_F(Effects, ParticlesFlyTheSameWaysWithTheSameSeed)
{
    const auto film = [&](uint64_t seed)
    {
        // The seed is set before the system is made, so that whatever it draws by chance from then
        // on repeats.
        Random::Seed(seed);
        auto& particles = Add<ParticleSystem>("sparks");
        particles.SetMaterial(white);
        particles.startSpeed = {1, 3};
        particles.rate = 100;
        std::vector<std::vector<uint8_t>> pictures;
        for (int round = 0; round < 2; ++round)
        {
            // Switching off and on restarts the system without seeding again, so the second
            // picture shows other particles than the first.
            particles.GetNode().SetActive(false);
            particles.GetNode().SetActive(true);
            Step(10);
            pictures.push_back(Display::GetTarget()->ReadBytes());
        }
        // Each film adds a system of its own; this one must be out of sight before the next film
        // is taken.
        particles.GetNode().SetActive(false);
        return pictures;
    };
    const auto first = film(7);
    EXPECT_NE(first[0], first[1]);
    EXPECT_NE(film(8), first);
    // The pictures are compared byte by byte, and two other films lie between the equal ones.
    EXPECT_EQ(film(7), first);
}

/// Without a display, where they catch up only when somebody asks.
class UnseenEffects : public Testing::SteppedWorld
{
};

TEST_F(UnseenEffects, AreOverInTheirTime)
{
    auto& particles = Node::Create("fountain").Add<ParticleSystem>();
    particles.loops = false;
    particles.duration = 1;
    particles.rate = 10;
    particles.startLifetime = 0.5f;
    // Thirty steps of about 0.02 seconds bring it to 0.6, where the rate and the lifetime of 0.5
    // keep some five particles alive.
    Step(30);
    EXPECT_TRUE(particles.IsPlaying());
    EXPECT_NEAR(particles.GetParticleCount(), 5, 1);
    particles.Pause();
    Step(100);
    EXPECT_NEAR(particles.GetTime(), 0.6f, 0.05f) << "it waits with all that it has";
    particles.Play();
    // Half a second more passes the duration of 1, so no more are born, but the youngest still
    // live. That is why IsStopped and IsLive differ here; the next 0.6 seconds end them.
    Step(25);
    EXPECT_TRUE(particles.IsStopped());
    EXPECT_TRUE(particles.IsLive());
    Step(30);
    EXPECT_FALSE(particles.IsLive());

    particles.Play();
    Step(10);
    // Unlike running out, this stop takes the living particles away at once.
    particles.Stop(true, true);
    EXPECT_FALSE(particles.IsLive());
    Step(10);
    EXPECT_EQ(particles.GetParticleCount(), 0);
}

TEST_F(Effects, ParticlesAreScaledAsTheyAreTold)
{
    Node& parent = Node::Create("parent");
    // By default the parent's scale does not count, so the dot stays clear of the point at x = 1.
    // Scaling by the hierarchy makes it four times as large, and it covers that point.
    parent.SetLocalScale(Vector3(4));
    auto& particles = Add<ParticleSystem>("dot");
    particles.GetNode().SetParent(&parent, false);
    particles.SetMaterial(white);
    particles.shape = ParticleSystem::Shape::Point;
    particles.startSpeed = 0;
    particles.rate = 0;
    particles.burst = 1;
    const Vector3 outside(1, 0, 0);
    particles.GetNode().SetLocalScale(Vector3(0)); // as things that pop up begin
    // The only particle is born in this step, while the scale is zero, and has to show as soon as
    // the scale is 1.
    Step();
    EXPECT_EQ(Brightness({0, 0, 0}), 0);
    particles.GetNode().SetLocalScale(Vector3(1));
    Step();
    EXPECT_EQ(Brightness({0, 0, 0}), 1);
    EXPECT_EQ(Brightness(outside), 0);
    particles.scalingMode = ParticleSystem::Scaling::Hierarchy;
    Step();
    EXPECT_EQ(Brightness(outside), 1);
    particles.Clear();
    Step();
    EXPECT_EQ(Brightness(outside), 0);
    EXPECT_EQ(particles.GetParticleCount(), 0);
}

TEST_F(Effects, LinesAndTrailsFollowTheirPoints)
{
    auto& line = Add<LineRenderer>("beam", {5, 5, 5}); // its points are in the world
    line.SetMaterial(white);
    line.SetPoints({{-1, 1, 0}, {1, 1, 0}});
    Node& carrier = Node::Create("carrier");
    auto& trail = Add<TrailRenderer>("trail", {0, 0, 0});
    trail.GetNode().SetParent(&carrier);
    // The carrier moves before any step has run, so the trail has no path back to the middle,
    // which has to stay dark.
    carrier.SetPosition({-1, -1, 0});
    trail.SetMaterial(white);
    trail.endWidth = trail.startWidth;
    trail.time = 0.5f;
    // Ten moves of 0.2 carry the trail from x = -1 to 1. It passes x = 0 halfway, about 0.1
    // seconds before the end and well within its 0.5 seconds.
    for (int i = 0; i < 10; ++i)
    {
        carrier.Translate({0.2f, 0, 0});
        Step();
    }
    EXPECT_EQ(Brightness({0, 1, 0}), 1);
    EXPECT_EQ(Brightness({0, 0, 0}), 0);
    EXPECT_GT(Brightness({0, -1, 0}), 0.2f);
    line.SetPointCount(0);
    // Forty steps are about 0.8 seconds, longer than the trail keeps its points.
    Step(40);
    EXPECT_EQ(Brightness({0, 1, 0}), 0);
    EXPECT_EQ(Brightness({0, -1, 0}), 0) << "the trail has faded";
}

/// Sizes, colours, ways and turns, and what lies over what.
TEST_F(Effects, LookAsTheyAreKept)
{
    Random::Seed(7);
    Node::FindComponent<Camera>()->background = {0.15f, 0.2f, 0.3f, 1};
    auto halves = MakeAsset<Texture2D>("halves", 2, 1);
    // One orange texel and one green one; without smoothing between them, each half keeps a plain
    // colour.
    halves->SetPixels(std::array<uint8_t, 8>{255, 160, 60, 255, 60, 220, 120, 255});
    halves->SetFilter(Texture::Filter::Point);
    const auto make = [&](Vector3 place, ParticleSystem::Shape shape, const char* shader) -> ParticleSystem&
    {
        auto& particles = Add<ParticleSystem>("particles", place);
        auto material = MakeAsset<Material>("particles", std::string(shader));
        material->SetTexture("_MainTex", halves);
        particles.SetMaterial(material);
        particles.shape = shape;
        particles.rate = 20;
        particles.startSpeed = 0.5f;
        particles.startLifetime = 2;
        particles.startSize = 0.4f;
        return particles;
    };
    auto& fountain = make({-3.5f, 0.2f, 0}, ParticleSystem::Shape::Cone, "Effects/Add");
    fountain.GetNode().SetEuler({-90, 0, 0});
    fountain.shapeRadius = 0.3f;
    fountain.startSpeed = {3, 4};
    fountain.gravityModifier = 0.3f;
    fountain.stretch = 0.15f;
    fountain.startSize = 0.15f;
    auto& leaves = make({-1.2f, 1.4f, 0}, ParticleSystem::Shape::Sphere, "Effects/Blend");
    leaves.startRotation = {0, 360};
    leaves.sheetColumns = 2;
    leaves.endColor = {1, 1, 1, 0};
    auto& ring = make({1.2f, 1.4f, 0}, ParticleSystem::Shape::Circle, "Effects/Blend");
    ring.startSpeed = 0;
    ring.shapeRadius = 0.8f;
    // The slopes equal the rise between the keys, so the curve is a straight line from 0 to 2. The
    // box's alpha below falls from 1 to 0 in the same way.
    ring.sizeOverLifetime.keys = {{0, 0, 2, 2}, {1, 2, 2, 2}};
    ring.startColor = {0.4f, 0.8f, 1, 1};
    auto& box = make({3.5f, 1.4f, 0}, ParticleSystem::Shape::Box, "Effects/Blend");
    box.shapeScale = {2, 1, 1};
    box.alphaOverLifetime.keys = {{0, 1, -1, -1}, {1, 0, -1, -1}};

    auto& line = Add<LineRenderer>("beam");
    line.SetMaterial(white);
    line.startWidth = 0.5f;
    line.endWidth = 0.1f;
    line.startColor = {1, 0.2f, 0.2f, 1};
    line.endColor = {1, 1, 0.2f, 1};
    line.SetPoints({{-4.5f, -1, 0}, {-3, -2.4f, 0}, {-1.5f, -1, 0}});
    auto& trail = Add<TrailRenderer>("trail", {0, -1.6f, 0});
    trail.SetMaterial(MakeAsset<Material>("trail", std::string("Effects/Blend")));
    trail.time = 0.7f;

    // Blended panes show in their mixed colours which one was drawn last. At equal order the
    // farther one has to come first, whichever was made first; a higher order goes on top
    // regardless of depth.
    struct Pane
    {
        Vector3 place;
        Color color;
        int order;
    };
    for (const Pane& pane : {Pane{{2.7f, -1.2f, -0.5f}, {1, 0.1f, 0.1f, 0.7f}, 0}, // nearer, and made first
                             Pane{{4.1f, -1.1f, 0.5f}, {0.1f, 1, 0.1f, 0.7f}, 0},
                             Pane{{3.5f, -2, 0}, {0.2f, 0.3f, 1, 0.7f}, 1}}) // over both, though behind one
    {
        auto& renderer = Add<MeshRenderer>("pane", pane.place);
        renderer.GetNode().SetLocalScale({1.2f, 1.2f, 0.01f});
        renderer.SetMesh(Mesh::Cube());
        renderer.SetMaterial(MakeAsset<Material>("pane", std::string("Effects/Blend")));
        renderer.GetMaterial()->SetColor("_Color", pane.color);
        renderer.SetSortingOrder(pane.order);
    }
    // 75 steps of 0.1 radians lead a little more than once round an ellipse. The trail keeps 0.7
    // seconds, about 35 steps or 3.5 radians, so just over half of the ellipse shows.
    for (int i = 0; i < 75; ++i)
    {
        const float angle = static_cast<float>(i) * 0.1f;
        trail.GetNode().SetPosition({0.4f + std::cos(angle) * 1.3f, -1.6f + std::sin(angle) * 0.8f, 0});
        Step();
    }
    ExpectPicture("graphics", "effects");
}

/// A fighter and a beast by daylight, fire and smoke, and a ground that goes far into the haze.
TEST_F(Effects, TheCampsiteLooksAsItIsKept)
{
    // Seeded before loading, so that effects which start with the scene are covered too.
    Random::Seed(7);
    Scenes::Load("Campsite");
    Step(60);
    // Loading and a second of play must pass without a message.
    EXPECT_EQ(log, std::vector<std::string>());
    ExpectPicture("graphics", "campsite");
}

} // namespace EffectsTest
