/*
 * Checks contacts, character movement, rays and finger taps in small scenes. Place puts a Witness
 * beside each collider, physics calls it during Step, and TakeSeen hands its list over and clears
 * it, so an expectation covers just the steps since the last look. Many expected distances follow
 * from the default radius of 0.5 for balls, capsules and characters. The tests of Move need no
 * Step, because a move takes effect at once.
 */
#include "engine/physics/Physics.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/SphereCollider.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;

namespace
{

// Keeps the calls in the order they came, with the name of the other node, which is why some tests
// rename nodes that would read alike. onEnter runs inside the callback, so a test can switch
// something off in the middle of a physics step.
class Witness : public Component
{
public:
    std::vector<std::string> seen;
    std::function<void()> onEnter;

private:
    void OnTriggerEnter(Collider& other) override
    {
        seen.push_back("enter " + other.GetNode().GetName());
        if (onEnter)
        {
            onEnter();
        }
    }
    void OnTriggerStay(Collider& other) override { seen.push_back("stay " + other.GetNode().GetName()); }
    void OnTriggerExit(Collider& other) override { seen.push_back("exit " + other.GetNode().GetName()); }
    void OnPointerDown() override { seen.push_back("down"); }
};

class PhysicsTest : public Testing::SteppedWorld
{
protected:
    template <class T> static T& Place(const char* name, Vector3 position, Node* parent = nullptr)
    {
        // Created inactive and switched on last, so that the node has its position, its witness
        // and its collider before it takes part in anything.
        Node& node = Node::Create(name, parent, false);
        node.SetPosition(position);
        node.Add<Witness>();
        T& collider = node.Add<T>();
        node.SetActive(true);
        return collider;
    }
    static SphereCollider& PlaceShot(Vector3 position)
    {
        auto& shot = Place<SphereCollider>("shot", position);
        shot.isTrigger = true;
        return shot;
    }
    static BoxCollider& PlaceWall(Vector3 position, Vector3 size)
    {
        auto& wall = Place<BoxCollider>("wall", position);
        wall.size = size;
        wall.isStatic = true;
        return wall;
    }
    // Needs a node that carries a Witness, as Place makes it.
    static std::vector<std::string> TakeSeen(const Collider& collider)
    {
        return std::exchange(collider.GetNode().Get<Witness>()->seen, {});
    }
};

using Seen = std::vector<std::string>;

TEST_F(PhysicsTest, TriggerReportsEnterStayAndExitOncePerStep)
{
    auto& body = Place<CapsuleCollider>("body", {0, 1, 0});
    auto& shot = PlaceShot({0, 1, 50});
    Step();
    EXPECT_EQ(TakeSeen(shot), Seen{});
    // Two radii of 0.5 reach 1 together: at a distance of 0.9 the bodies touch, at 1.1 further
    // down they don't.
    shot.GetNode().SetPosition({0.9f, 1, 0}); // put straight onto it
    Step();
    EXPECT_EQ(TakeSeen(shot), Seen{"enter body"});
    EXPECT_EQ(TakeSeen(body), Seen{"enter shot"});
    // One frame of 0.04 seconds holds two physics steps of 0.02, hence two stays.
    Step(1, 0.04f);
    EXPECT_EQ(TakeSeen(shot), (Seen{"stay body", "stay body"}));
    shot.GetNode().SetPosition({1.1f, 1, 0});
    Step();
    EXPECT_EQ(TakeSeen(shot), Seen{"exit body"});
}

TEST_F(PhysicsTest, WhoeverJoinsLaterHearsOfContactsThatLast)
{
    Node& body = Node::Create("body");
    body.Add<CapsuleCollider>();
    Node::Create("shot").Add<SphereCollider>().isTrigger = true;
    Step(3); // nobody has listened so far
    // The contact began in an earlier step, so the newcomer hears a stay and no enter.
    const auto& witness = body.Add<Witness>();
    Step();
    EXPECT_EQ(witness.seen, Seen{"stay shot"});
}

TEST_F(PhysicsTest, BodiesWithoutAPlaceDoNotHideTheOthers)
{
    std::vector<SphereCollider*> shots;
    for (int i = 0; i < 40; ++i)
    {
        // NaN compares false with every number, so ordering or bounding bodies by position could
        // go wrong around such a shot. One goes in before each proper shot, and those stand at x =
        // 120, 117 and so on down to 3.
        PlaceShot({std::numeric_limits<float>::quiet_NaN(), 0, 0});
        shots.push_back(&PlaceShot({static_cast<float>(40 - i) * 3, 0, 0}));
    }
    Place<CapsuleCollider>("body", {60, 0, 0});
    Step();
    // Number 20 stands at (40 - 20) * 3 = 60, right on the body. Number 21 stands at 57, and 3
    // apart is more than the two radii reach.
    EXPECT_EQ(TakeSeen(*shots[20]), Seen{"enter body"});
    EXPECT_EQ(TakeSeen(*shots[21]), Seen{});
}

TEST_F(PhysicsTest, ColliderMakesContactOnlyWhileItIsOn)
{
    auto& body = Place<CapsuleCollider>("body", {0, 1, 0});
    auto& shot = PlaceShot({0, 1, 0}); // there from the start
    auto& other = PlaceShot({0.5f, 1, 0});
    other.GetNode().SetName("other");
    // The first contact ends the shot: the second one of the same step doesn't come.
    shot.GetNode().Get<Witness>()->onEnter = [&shot] { shot.SetEnabled(false); };
    // The body still hears of both shots in the first step, but only "other" is left for the
    // second. Switching a collider off reports no exit to either side, and "other" hears nothing
    // of the shot although the two balls overlap.
    Step(2);
    EXPECT_EQ(TakeSeen(shot), Seen{"enter body"});
    EXPECT_EQ(TakeSeen(body), (Seen{"enter shot", "enter other", "stay other"}));
    EXPECT_EQ(TakeSeen(other), (Seen{"enter body", "stay body"}));

    // A collider that is switched on again begins with an enter, not with a stay. Its onEnter is
    // still set and switches it off again at this first contact.
    shot.SetEnabled(true); // as a pool does it
    Step();
    EXPECT_EQ(TakeSeen(shot), Seen{"enter body"});

    other.GetNode().Get<Witness>()->onEnter = [&body] { body.GetNode().Destroy(); };
    // The one stay expected below was written in the step before this line. With stepping off,
    // three more frames add nothing to it.
    Physics::SetStepping(false);
    Step(3);
    EXPECT_EQ(TakeSeen(other), Seen{"stay body"});
}

TEST_F(PhysicsTest, VolumesOfTheSceneMeetCharactersAndNotTheScenery)
{
    auto& volume = PlaceWall({0, 0, 0}, {4, 4, 4});
    volume.isTrigger = true;
    volume.GetNode().SetName("volume");
    // The floor reaches from y = -2 to 0 and so overlaps the volume, yet no "wall" is in the
    // volume's list: two static colliders report nothing of each other.
    PlaceWall({0, -1, 0}, {10, 2, 10});
    auto& character = Place<CharacterController>("hero", {0, 1, 0});
    auto& model = Place<CapsuleCollider>("model", {0, 1, 0}, &character.GetNode());
    auto& shot = PlaceShot({0, 1, 0});
    Step();
    EXPECT_EQ(TakeSeen(volume), (Seen{"enter hero", "enter model", "enter shot"}));
    // The shot, which isn't static, hears of the model but not of the character controller around
    // it. The static volume hears of both.
    EXPECT_EQ(TakeSeen(shot), (Seen{"enter volume", "enter model"})); // the hero once
    EXPECT_EQ(TakeSeen(model), (Seen{"enter volume", "enter shot"}));
}

TEST_F(PhysicsTest, ShapesTouchWhereTheyAre)
{
    struct Case
    {
        const char* name;
        Vector3 box;
        Vector3 turn;
        Vector3 point; // of a ball of radius 0.5
        bool touches;
    };
    // An unturned box reaches 1 and the ball 0.5, so the limit along an axis is 1.5. Off the
    // corner the gap is 0.4 on each axis, sqrt(0.48) = 0.69 in all, and too wide. Turned by 45
    // degrees, the box reaches 1.41 along x, which moves the limit to 1.91.
    const Case cases[] = {
        {"on its side", {2, 2, 2}, {0, 0, 0}, {1.4f, 0, 0}, true},
        {"beside it", {2, 2, 2}, {0, 0, 0}, {1.6f, 0, 0}, false},
        {"off its corner", {2, 2, 2}, {0, 0, 0}, {1.4f, 1.4f, 1.4f}, false},
        {"on its turned corner", {2, 2, 2}, {0, 45, 0}, {1.8f, 0, 0}, true},
        {"inside", {9, 9, 9}, {10, 20, 30}, {1, 1, 1}, true},
    };
    for (const Case& item : cases)
    {
        auto& wall = PlaceWall({0, 0, 0}, item.box);
        wall.GetNode().SetEuler(item.turn);
        auto& shot = PlaceShot(item.point);
        Step();
        EXPECT_EQ(!TakeSeen(shot).empty(), item.touches) << item.name;
        shot.GetNode().Destroy();
        wall.GetNode().Destroy();
    }
    auto& first = PlaceWall({0, 0, 0}, {2, 2, 2});
    // Side by side the boxes reach 1 + 1 = 2 and miss each other at 2.3. The turn below brings a
    // corner forward, and 1 + 1.41 = 2.41 is enough.
    auto& second = PlaceWall({2.3f, 0, 0}, {2, 2, 2});
    second.isTrigger = true;
    // PlaceWall makes both boxes static, and a static pair would stay silent even when it touches.
    second.isStatic = false;
    Step();
    EXPECT_EQ(TakeSeen(first), Seen{});
    second.GetNode().SetEuler({0, 45, 0});
    Step();
    EXPECT_EQ(TakeSeen(first), Seen{"enter wall"});
}

TEST_F(PhysicsTest, CharacterSlidesAlongWallsAndStandsOnTheGround)
{
    PlaceWall({0, -0.5f, 0}, {40, 1, 40});
    PlaceWall({3, 2, 0}, {1, 4, 40}); // its side is at x = 2.5
    auto& hero = Place<CharacterController>("hero", {0, 0, 0});
    // With its centre one up, the capsule has its feet at the node's own position, so standing on
    // the floor means y = 0.
    hero.center = {0, 1, 0};
    Place<CapsuleCollider>("model", {0, 1, 0}, &hero.GetNode()); // its own body is no obstacle
    EXPECT_FALSE(hero.IsGrounded());
    // A hundred moves add up to 8 along x and z. The wall holds x at 2.5 - 0.5 = 2, while z gets
    // its full 8. The downward part of each move keeps the hero on the floor, so that IsGrounded
    // holds after the last one.
    for (int i = 0; i < 100; ++i)
    {
        hero.Move({0.08f, -0.1f, 0.08f});
    }
    EXPECT_TRUE(hero.IsGrounded());
    EXPECT_NEAR(hero.GetNode().GetPosition().x, 2, 1e-3f); // half a metre off the wall
    EXPECT_NEAR(hero.GetNode().GetPosition().y, 0, 1e-3f);
    EXPECT_NEAR(hero.GetNode().GetPosition().z, 8, 1e-3f); // nothing lost along the wall

    hero.Move({300, 0, 0}); // a long stride goes through nothing either
    EXPECT_NEAR(hero.GetNode().GetPosition().x, 2, 1e-3f);

    hero.GetNode().SetPosition({-10, 5, -10}); // written directly: the next move starts there
    // Nothing is near up here, so the move is carried out in full and the hero no longer counts as
    // grounded.
    hero.Move({0.1f, -0.1f, 0});
    EXPECT_FALSE(hero.IsGrounded());
    EXPECT_NEAR(Distance(hero.GetNode().GetPosition(), {-9.9f, 4.9f, -10}), 0, 1e-5f);
}

TEST_F(PhysicsTest, BoxesMeetAtTheirFacesEdgesAndCorners)
{
    // Half sizes decide: the wall has 1.5, 2 and 1, the beam 3, 0.5 and 0.5. Unturned they meet
    // along x below 4.5 and along y below 2.5. A quarter turn puts the beam's length along z,
    // which makes the limits 2 along x and 4 along z.
    const struct
    {
        Vector3 place;
        float turn;
        bool meets;
    } cases[]{
        {{4.4f, 0, 0}, 0, true},      {{4.6f, 0, 0}, 0, false}, // along both
        {{1.9f, 0, 0}, 90, true},     {{2.1f, 0, 0}, 90, false},
        {{0, 0, 3.9f}, 90, true},     {{0, 0, 4.1f}, 90, false},
        {{2.6f, 0, 1.8f}, 45, false}, {{2.6f, 0, -1.8f}, 45, true}, // a corner comes first
        {{0, 2.4f, 0}, 0, true},      {{0, 2.6f, 0}, 0, false},
    };
    // At 45 degrees the beam runs along (1, 0, -1). For the place (2.6, 0, 1.8) the wall's own
    // axes show an overlap, and only the direction across the beam shows the gap: the centres are
    // 4.4 / 1.41 = 3.11 apart there, but the shapes reach 1.77 + 0.5 = 2.27. With z = -1.8 that
    // distance shrinks to 0.57, and the beam runs into the wall.
    for (const auto& [place, turn, meets] : cases)
    {
        auto& wall = PlaceWall({0, 0, 0}, {3, 4, 2});
        auto& beam = Place<BoxCollider>("beam", place);
        beam.isTrigger = true;
        beam.size = {6, 1, 1};
        beam.GetNode().SetEuler({0, turn, 0});
        Step();
        EXPECT_EQ(TakeSeen(beam) == Seen{"enter wall"}, meets) << place.x << " " << place.y << " " << place.z;
        wall.GetNode().Destroy();
        beam.GetNode().Destroy();
        Step();
    }
}

/// A model comes from elsewhere, and its parts are colliders long before.
TEST_F(PhysicsTest, ModelThatIsPutOnIsNoObstacle)
{
    auto& hero = Place<CharacterController>("hero", {0, 0, 0});
    hero.center = {0, 1, 0};
    Node& model = Node::Create("model");
    Place<BoxCollider>("shield", {0, 1, 1}, &model);
    model.SetPosition({20, 0, 0});
    // The hero moves once before the model is attached, so a list of its own colliders made at
    // this point would be out of date for the second move.
    hero.Move({0, 0, 0.1f});
    model.SetParent(&hero.GetNode());
    // This brings the shield to one unit in front of the hero, right in the way of the next move.
    // Passing it gives z = 0.1 + 5.
    model.SetLocalPosition({0, 0, 0});
    hero.Move({0, 0, 5});
    EXPECT_NEAR(hero.GetNode().GetPosition().z, 5.1f, 1e-3f);
}

TEST_F(PhysicsTest, CharacterClimbsWhatIsLowerThanItsStep)
{
    PlaceWall({0, -0.5f, 0}, {40, 1, 40});
    // The block begins at x = 2 and is 0.8 high. Fifty moves of 0.08 make 4: with a step of 0.3
    // the hero is held in front of it on the floor, with 0.9 it gets up and covers the whole way.
    PlaceWall({5, 0.4f, 0}, {6, 0.8f, 40});
    for (const float step : {0.3f, 0.9f})
    {
        auto& hero = Place<CharacterController>("hero", {0, 0, 0});
        hero.center = {0, 1, 0};
        hero.stepOffset = step;
        for (int i = 0; i < 50; ++i)
        {
            hero.Move({0.08f, -0.1f, 0});
        }
        EXPECT_EQ(hero.GetNode().GetPosition().x > 3.9f, step > 0.8f) << step;
        EXPECT_NEAR(hero.GetNode().GetPosition().y, step > 0.8f ? 0.8f : 0, 1e-3f) << step;
    }
}

TEST_F(PhysicsTest, RayMeetsTheNearestOnItsLayers)
{
    auto& box = PlaceWall({0, 0, 10}, {2, 2, 2});
    auto& ball = Place<SphereCollider>("ball", {0, 0, 5});
    auto& body = Place<CapsuleCollider>("body", {0, 0, 20});
    PlaceShot({0, 0, 2}); // rays pass triggers
    body.GetNode().SetLayer(8);
    // The direction has length 2, but the distances below are in units of the world, not multiples
    // of that length.
    const Ray ray{{0, 0.1f, 0}, {0, 0, 2}};

    const auto first = Physics::Raycast(ray);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->collider.Get(), &ball);
    // The ray passes 0.1 above the ball's centre, where the surface is sqrt(0.25 - 0.01) = 0.49 in
    // front of it. That makes 4.51, so a limit of 4 finds nothing.
    EXPECT_NEAR(first->distance, 5 - std::sqrt(0.24f), 1e-4f);
    EXPECT_FALSE(Physics::Raycast(ray, 4));

    // Without a mask a ray passes over layer 2. The box behind is next, with its front at 10 - 1 =
    // 9.
    ball.GetNode().SetLayer(2);
    const auto second = Physics::Raycast(ray);
    ASSERT_TRUE(second);
    EXPECT_EQ(second->collider.Get(), &box);
    EXPECT_EQ(second->normal, Vector3(0, 0, -1));
    EXPECT_NEAR(Distance(second->point, {0, 0.1f, 9}), 0, 1e-5f);

    // 256 is 1 << 8, the body's layer alone, so the box in front is skipped. The capsule's side is
    // at 20 - 0.5.
    const auto third = Physics::Raycast(ray, 100, 256);
    ASSERT_TRUE(third);
    EXPECT_EQ(third->collider.Get(), &body);
    EXPECT_NEAR(third->distance, 19.5f, 1e-4f);
    EXPECT_FALSE(Physics::Raycast({{0, 5, 0}, {0, 0, 1}}));
}

TEST_F(PhysicsTest, FingerOnABodyReachesItsNode)
{
    Node& eye = Node::Create("eye");
    eye.SetPosition({0, 0, -10});
    auto& camera = eye.Add<Camera>();
    auto& body = Place<CapsuleCollider>("body", {2, 0, 0});
    const Vector3 at = camera.WorldToScreen({2, 0.5f, 0});
    // Press and release get a step each, so that the press is seen in a frame of its own.
    const auto tap = [this](int finger, Vector2 position)
    {
        Input::PressTouch(finger, position);
        Step();
        Input::ReleaseTouch(finger, position);
        Step();
    };
    tap(0, {at.x + 200, at.y});
    EXPECT_EQ(TakeSeen(body), Seen{});
    tap(1, {at.x, at.y}); // a second finger aims, it doesn't tap
    EXPECT_EQ(TakeSeen(body), Seen{});
    tap(0, {at.x, at.y});
    EXPECT_EQ(TakeSeen(body), Seen{"down"});
    // ~1 clears only bit 0, which stands for layer 0.
    camera.cullingMask = ~1; // it no longer shows the body's layer
    tap(0, {at.x, at.y});
    EXPECT_EQ(TakeSeen(body), Seen{});

    camera.cullingMask = -1;
    // The camera now fills just the left half of the screen. The point worked out for x = 8 lies
    // outside that half, and a tap there mustn't reach the body.
    camera.viewport = {0, 0, 0.5f, 1};
    body.GetNode().SetPosition({8, 0, 0}); // beside what it shows
    const Vector3 beside = camera.WorldToScreen({8, 0, 0});
    tap(0, {beside.x, beside.y});
    EXPECT_EQ(TakeSeen(body), Seen{});
}

} // namespace
