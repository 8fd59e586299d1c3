/*
 * Exercises the camera components in a small live world and checks where they leave the camera:
 * tilt, shake, touch drag, slider, auxiliary views, letterboxing and a mark on the interface, with
 * a walker on physics ground at the end. A typical test builds nodes by hand or from JSON, feeds
 * input or sends a message by name, advances time with Step and then reads node state. Static
 * state such as Services and Display is shared between tests, so it is set before the components
 * that need it run and is put back afterwards.
 */
#include "client/base/Services.h"
#include "client/render/camera/CameraViewManager.h"
#include "client/render/camera/GameCameras.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/camera/PoseText.h"
#include "client/render/camera/RenderControlPanel.h"
#include "client/render/camera/UIFollowTarget.h"
#include "client/render/pipeline/CameraShake.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Walker.h"
#include "engine/widgets/Label.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;
using namespace TavRender;
using Client::Services;

namespace
{

class CameraTools : public Testing::SteppedWorld
{
protected:
    // Services is static and would carry this test's controller into the next one, so the
    // reference is dropped here, also when a test ends early.
    ~CameraTools() override { Services::mainCameraController = nullptr; }

    // Press and move both land before the next Step, and the finger stays down, so a caller can go
    // on with MoveTouch on touch 0 and must release it itself.
    static void Drag(Vector2 from, Vector2 way)
    {
        Input::PressTouch(0, from);
        Input::MoveTouch(0, from + way);
    }
};

TEST_F(CameraTools, TiltedPhoneMovesTheCameraFromWhereItStands)
{
    LoadScene(R"({"nodes": [{"name": "opening", "components": [{"type": "TavAux.GyroscopeController"}]}]})");
    Node& opening = *Node::Find("opening");
    Node& camera = Node::Create("camera_main");
    auto& controller = camera.Add<MainCameraController>();
    Services::mainCameraController = controller;
    // A yaw of 90 makes the camera look along +x, so its own sideways direction is the world's z
    // axis. The checks on the tilt below depend on this.
    controller.SwitchToStatic({0, 10, -46}, FromEuler({0, 90, 0}), CameraUpdateMode::Immediate);
    opening.Send("EnableGyroscope");
    Step(60);
    EXPECT_EQ(camera.GetPosition(), Vector3(0, 10, -46)); // a machine that cannot tell how it is held

    Input::TurnDevice(FromEuler({20, 0, 0})); // as the player holds it: the middle
    Step(2);
    EXPECT_EQ(camera.GetPosition(), Vector3(0, 10, -46));
    // Only the 30 degrees of yaw differ from the middle taken above; the pitch of 20 is part of
    // the middle and adds nothing.
    Input::TurnDevice(FromEuler({20, 30, 0}));
    Step(2);
    const Vector3 way = camera.GetPosition() - Vector3(0, 10, -46);
    EXPECT_NEAR(way.x, 0, 1e-4f); // to its own side
    // Only the size of the shift is checked, not which of the two sides it goes to.
    EXPECT_GT(std::abs(way.z), 0.5f);
    // Switching the node off must give the camera back its exact starting place, not leave it at
    // the last tilt.
    opening.SetActive(false);
    Step(2);
    EXPECT_EQ(camera.GetPosition(), Vector3(0, 10, -46));
}

TEST_F(CameraTools, EachShakeIsAsLongAndLeavesTheCameraWhereItWas)
{
    Node& camera = Node::Create("camera");
    camera.SetPosition({1, 2, 3});
    CameraShake shake;
    // The second round uses the same object, so time left over from the first shake would show up
    // as a different count of moves.
    for (int i = 0; i < 2; ++i)
    {
        shake.Start(1, 0.5f);
        int moves = 0;
        for (int frame = 0; frame < 10; ++frame)
        {
            // A frame of zero length must neither displace the camera nor use up any of the
            // shake's time. Each Move is paired with PutBack, so the offset never piles up in the
            // node's position.
            shake.Move(camera, 0);
            EXPECT_EQ(camera.GetPosition(), Vector3(1, 2, 3)) << "a game that stands still";
            shake.PutBack(camera);
            shake.Move(camera, 0.1f);
            moves += camera.GetPosition() != Vector3(1, 2, 3) ? 1 : 0;
            shake.PutBack(camera);
            EXPECT_EQ(camera.GetPosition(), Vector3(1, 2, 3));
        }
        // The shake lasts 0.5 and frames take 0.1: it moves at 0.1, 0.2, 0.3 and 0.4, and from 0.5
        // on it is still, which gives 4 of the 10 frames.
        EXPECT_EQ(moves, 4) << i; // at its end it is still
    }
}

TEST_F(CameraTools, ViewsKeepTheShapeThatTheGameIsMadeFor)
{
    using Client::CameraViewManager;
    // Adds up the differences of the four fields, so the tolerance covers the whole rectangle, not
    // each field.
    const auto isNear = [](const Rect& a, const Rect& b)
    {
        return std::abs(a.x - b.x) + std::abs(a.y - b.y) + std::abs(a.width - b.width) +
                   std::abs(a.height - b.height) <
               1e-4f;
    };
    // At 16:9 a width of 1024 needs a height of 576, which is 0.75 of 768; the remaining quarter
    // is split into margins of 0.125 above and below.
    const auto band = CameraViewManager::FindBattleViewRect(1024, 768);
    ASSERT_TRUE(band);
    EXPECT_TRUE(isNear(*band, {0, 0.125f, 1, 0.75f}));
    // Screens of exactly 16:9 or wider get no battle rectangle at all, so callers have to test the
    // result before using it.
    EXPECT_FALSE(CameraViewManager::FindBattleViewRect(1920, 1080));
    EXPECT_FALSE(CameraViewManager::FindBattleViewRect(2340, 1080));
    using Client::SetCameraViewPortRect;
    EXPECT_TRUE(isNear(SetCameraViewPortRect::FindView(1024, 768), {0, 0.125f, 1, 0.75f}));
    // Unlike the battle view, this one also narrows wide screens: 1080 * 16 / 9 = 1920, 1920 /
    // 2340 = 0.82051, and half of the rest is 0.08974.
    EXPECT_TRUE(isNear(SetCameraViewPortRect::FindView(2340, 1080), {0.08974f, 0, 0.82051f, 1}));

    ASSERT_TRUE(Display::OpenHeadless(1600, 900));
    LoadScene(
        R"({"nodes": [{"name": "eye", "components": [{"type": "Engine.Camera"}, {"type": "SetCameraViewPortRect"}]}]})");
    const Camera& eye = *Node::Find("eye")->Get<Camera>();
    EXPECT_TRUE(isNear(eye.viewport, {0, 0, 1, 1}));
    // No Step follows, so the viewport has to change as part of the resize itself. The height then
    // kept is 768 * 0.75 = 576.
    Display::SetSize(1024, 768);
    EXPECT_TRUE(isNear(eye.viewport, {0, 0.125f, 1, 0.75f}));
    EXPECT_EQ(GameCameras::ScreenHeight, 576);
    // Here the height is the limit: 900 * 16 / 9 = 1600 of the 2000 pixels are used.
    Display::SetSize(2000, 900);
    EXPECT_EQ(GameCameras::ScreenWidth, 1600);
    Display::Close();
}

TEST_F(CameraTools, FingerPushesTheCameraOrTurnsItAroundTheScene)
{
    struct Case
    {
        const char* mode;
        Vector3 position;
        float yaw;
    };
    // Ten pixels in a frame of 1/30 s turn it by five degrees.
    for (const Case& item : {Case{"Rotation", {0, 0, -10}, 5}, Case{"Horizontal", {0, 0, -10}, 0}})
    {
        // The first raw literal stops right after the opening quote of the mode's value and the
        // second begins with the closing quote, so the mode is spliced in as a JSON string.
        LoadScene(std::string(R"({"nodes": [
            {"name": "GameTerrain", "children": [{"name": "Scene_rotate_flag"}]},
            {"name": "camera", "position": [0, 0, -10], "components": [
                {"type": "Engine.Camera"}, {"type": "TavRender.SlideCamera", "SlideMode": ")") +
                  item.mode + R"("}]}]})");
        const Node& camera = *Node::Find("camera");
        Drag({100, 100}, {20, 0}); // far enough to be no tap
        Step(1, 1.0f / 30);
        // The baseline is taken after the first drag has been handled, so only the next ten
        // pixels, from x 120 to 130, count towards the expected turn.
        const float yaw = camera.GetEuler().y;
        const Vector3 position = camera.GetPosition();
        Input::MoveTouch(0, {130, 100});
        Step(1, 1.0f / 30);
        EXPECT_NEAR(camera.GetEuler().y - yaw, item.yaw, 1e-3f) << item.mode;
        EXPECT_NE(camera.GetPosition(), position) << item.mode;
        Input::ReleaseTouch(0, {130, 100});
        Step();
        // One Step handles the release; after that the camera must not glide on.
        const Vector3 rest = camera.GetPosition();
        Step(5);
        EXPECT_EQ(camera.GetPosition(), rest) << item.mode;
    }
}

TEST_F(CameraTools, SliderWidensTheViewOrTiltsIt)
{
    Node& camera = Node::Create("camera_main");
    auto& controller = camera.Add<MainCameraController>();
    Services::mainCameraController = controller;
    Services::mainCamera = camera;
    Services::mainCameraComponent = camera.Add<Camera>();
    // Services are filled and the camera has its pose before the slider's scene loads, so
    // CameraScale finds both whenever it first looks.
    controller.SwitchToStatic({0, 5, 0}, FromEuler({0, 90, 0}), CameraUpdateMode::Immediate);
    LoadScene(R"({"nodes": [{"name": "slider", "components": [
        {"type": "Engine.Slider", "value": 0.5},
        {"type": "Client.CameraScale", "label": "View", "label1": "Place"}],
        "children": [{"name": "View", "components": [{"type": "Engine.Label"}]},
                     {"name": "Place", "components": [{"type": "Engine.Label"}]}]}]})");
    Step();
    Node& slider = *Node::Find("slider");
    const auto read = [&slider](const char* label)
    { return slider.FindChild(label)->Get<Label>()->GetText(); };
    EXPECT_EQ(read("Place"), PoseText('P', {0, 5, 0}));
    slider.Send("ChangeScale");
    EXPECT_EQ(camera.Get<Camera>()->fieldOfView, 60);
    EXPECT_EQ(read("View"), "FOV: 60");
    slider.Send("ChangeRotateY");
    // At slider value 0.5 the pitch goes from 0 to 35 while the yaw of 90 is kept. Angles are
    // compared by distance because they pass through a quaternion.
    EXPECT_LT(Distance(ToEuler(controller.StaticRotation), {35, 90, 0}), 0.01f);
    EXPECT_EQ(read("View"), PoseText('R', camera.GetEuler()));
    // The same message acts on another value in this view type: it sets the following offset, 5 at
    // the slider's middle, instead of the static rotation.
    controller.ViewType = CameraViewType::FollowMultiTargets;
    slider.Send("ChangeRotateY");
    EXPECT_EQ(controller.FollowingXOffset, 5);
}

TEST_F(CameraTools, AuxiliaryCamerasFollowTheMainOneOnceTheyAreWanted)
{
    LoadScene(R"({"nodes": [
        {"name": "camera_main", "position": [1, 2, 3], "components": [{"type": "Engine.Camera", "fieldOfView": 33}]},
        {"name": "camera_aux1", "components": [{"type": "Engine.Camera"}]},
        {"name": "camera_aux2", "components": [{"type": "Engine.Camera"}]},
        {"name": "camera_ui", "children": [{"name": "Camera", "components": [{"type": "Engine.Camera"}]}]},
        {"name": "daemon", "components": [{"type": "TavRender.RenderControlPanel", "AuxCamera2TransformType": "Custom"}]}]})");
    auto& cameras = *Node::Find("daemon")->Get<RenderControlPanel>();
    const Camera& first = *cameras.GetCamera(CameraID::Aux1);
    // Loading alone prepares the auxiliary camera: it is switched off, takes the main camera's
    // field of view of 33, and clears nothing, so what was drawn before it stays.
    EXPECT_FALSE(first.GetNode().IsActive());
    EXPECT_EQ(first.fieldOfView, 33);
    EXPECT_EQ(first.cullingMask, 1 << 14);
    EXPECT_EQ(first.clear, CameraSettings::Clear::Nothing);

    cameras.EnableCameraObject(CameraID::Aux1);
    cameras.EnableCameraObject(CameraID::Aux2);
    cameras.GetCameraObject(CameraID::Main)->SetPosition({7, 8, 9});
    cameras.GetCameraObject(CameraID::Main)->SetEuler({0, 90, 0});
    // The main camera is moved after the others are enabled, so this Step shows that they follow
    // continuously. Aux2 is set to Custom and must keep its own place.
    Step();
    EXPECT_LT(Distance(first.GetNode().GetForward(), {1, 0, 0}), 1e-4f);
    EXPECT_EQ(first.GetNode().GetPosition(), Vector3(7, 8, 9));
    EXPECT_NE(cameras.GetCameraObject(CameraID::Aux2)->GetPosition(), Vector3(7, 8, 9));

    cameras.SetCameraDepth(CameraID::Aux1, 3);
    EXPECT_EQ(cameras.GetCameraDepth(CameraID::Aux1), 3);
    EXPECT_EQ(cameras.GetCameraDepth(CameraID::Main), 0);
    cameras.DisableHDR(CameraID::Aux1);
    EXPECT_FALSE(first.allowsHdr);
    cameras.EnableHDR(CameraID::Aux1);
    EXPECT_TRUE(first.allowsHdr);

    // Values outside the enum are legal input: an unknown camera falls back to Main and an unknown
    // clear operation to Skybox.
    EXPECT_EQ(cameras.GetCamera(static_cast<CameraID>(9)), cameras.GetCamera(CameraID::Main));
    cameras.SetCameraClearOperation(CameraID::Main, static_cast<CameraClearOperations>(7));
    EXPECT_EQ(cameras.GetCamera(CameraID::Main)->clear, CameraSettings::Clear::Skybox);
}

TEST_F(CameraTools, AMarkStandsOverWhatItFollowsAndGoesWithItOutOfSight)
{
    ASSERT_TRUE(Display::OpenHeadless(200, 100));
    auto& scene = Node::Create("scene").Add<Camera>();
    auto& interface = Node::Create("interface").Add<Camera>();
    interface.isOrthographic = true;
    interface.orthographicSize = 50; // a unit for each pixel
    Node& hero = Node::Create("hero");
    hero.SetPosition({0, 0, 10});
    // Created inactive so that the follower has its cameras, flags and target before it first
    // runs; the last lines show what happens without a target.
    Node& mark = Node::Create("mark", nullptr, false);
    const Node& picture = Node::Create("picture", &mark);
    auto& follower = mark.Add<Client::UIFollowTarget>();
    follower.gameCamera = scene;
    follower.uiCamera = interface;
    follower.disableIfInvisible = true;
    follower.Follow(hero, 7);
    mark.SetActive(true);
    Step();
    // The hero is on the scene camera's axis, so it projects to the middle of the screen, which is
    // 0, 0 for the interface camera; only the offset of 7 remains.
    EXPECT_EQ(mark.GetLocalPosition(), Vector3(0, 7, 0));
    EXPECT_TRUE(picture.IsActive());
    // Behind the camera, far to the right and far below. The first place lies on the axis and
    // would still project to the middle, so only its depth tells that it is out of sight.
    for (const Vector3& place : {Vector3(0, 0, -10), Vector3(100, 0, 10), Vector3(0, -100, 10)})
    {
        hero.SetPosition(place);
        Step();
        EXPECT_FALSE(picture.IsActive()) << place.x << " " << place.y;
        hero.SetPosition({0, 0, 10});
        Step();
        EXPECT_TRUE(picture.IsActive());
    }
    follower.RefreshState();
    EXPECT_FALSE(picture.IsActive()) << "until its place is known again";
    Step();
    EXPECT_TRUE(picture.IsActive());
    // A follower without a target disables itself on its first Step and logs the reason, rather
    // than failing on each frame.
    auto& lost = Node::Create("lost").Add<Client::UIFollowTarget>();
    Step();
    EXPECT_FALSE(lost.IsEnabled());
    EXPECT_TRUE(HasLogged("Expected to have 'target' set to a valid transform"));
    Display::Close();
}

TEST_F(CameraTools, WalkerGoesToThePointAndNotOntoSteepGround)
{
    const auto place = [](Vector3 position, Vector3 size, Vector3 turn)
    {
        // Inactive until the collider has its size and is marked static, so physics never sees a
        // half-configured box.
        Node& node = Node::Create("ground", nullptr, false);
        node.SetPosition(position);
        node.SetEuler(turn);
        auto& box = node.Add<BoxCollider>();
        box.size = size;
        box.isStatic = true;
        node.SetActive(true);
    };
    // One unit thick and centred at -0.5, so the floor's top is at y 0 and reaches 10 units from
    // the origin along x and z.
    place({0, -0.5f, 0}, {20, 1, 20}, {0, 0, 0});
    // Turned by 30 degrees about z, the slab's broad faces slope at 60 degrees to the ground.
    place({5, 0, 0}, {1, 8, 8}, {0, 0, 30}); // a steep slab
    Node& node = Node::Create("walker");
    node.Add<CharacterController>().center = {0, 1, 0};
    auto& walker = node.Add<Walker>();
    walker.GoTo({3, 0, -4});
    // The goal is 5 units away (3 and 4 along the axes): the walker must still be under way
    // halfway through the time and have stopped at the end.
    Step(50);
    EXPECT_TRUE(walker.IsWalking());
    Step(50);
    EXPECT_FALSE(walker.IsWalking());
    EXPECT_LT(Distance(node.GetPosition(), {3, 0, -4}), 0.1f);

    // The floor ends at x 10, so nothing lies within 2 of this point and the result is empty.
    EXPECT_FALSE(Walker::FindGround({40, 0, 0}, 2));
    // Straight down from here the slab's steep face is met first, at y 1. The answer must be the
    // flat floor at y 0 instead, found within the radius of 4.
    const auto beside = Walker::FindGround({5, 2, 0}, 4);
    ASSERT_TRUE(beside);
    EXPECT_NEAR(beside->y, 0, 1e-3f);
}

} // namespace
