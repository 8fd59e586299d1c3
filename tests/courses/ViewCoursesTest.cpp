/*
 * Moves cameras through scripted scenes step by step and records their rounded place and turn as
 * rows in a Course, which is compared by name at the end of each test. The first fixture walks a
 * hero through a trigger volume again and again, with other view settings each time. The second
 * loads small scenes from JSON, feeds them keys, pointer and touches, and notes where the named
 * nodes end up. Both publish cameras through the static Services pointers, so their destructors
 * have to clear these. Rows depend on the order of steps: much of the state carries over from one
 * part to the next.
 */
#include "client/actors/body/FollowTeamMember.h"
#include "client/actors/mind/ClientActor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/TeamCamera.h"
#include "client/records/MapLevelItem.h"
#include "client/records/RecordFields.h"
#include "client/render/camera/MainCameraController.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "tests/courses/Course.h"
#include "tests/support/BuffField.h"

namespace
{

using Client::Services;
using Engine::Input;
using Engine::Node;
using Engine::Vector3;
using TavAux::CameraTriggerBehaviour;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavRender::CameraUpdateMode;
using TavRender::CameraViewType;
using Testing::Course;

/// A hero walks through a volume that gives the camera another view, while others fight on.
class CoursesOfViews : public Testing::BuffField
{
protected:
    CoursesOfViews()
    {
        // The marker, target and range nodes already exist here, as their member initializers run
        // before this body.
        Node& camera = Node::Create("camera_main");
        controller = &camera.Add<TavRender::MainCameraController>();
        Services::mainCameraController = controller;
        Services::battle = battle;
        // Holds view settings like a volume's, but gets no collider here, unlike those from
        // MakeVolume.
        auto& opening = Node::Create("maincamera_position").Add<CameraTriggerBehaviour>();
        opening.ViewType = CameraViewType::FollowSingleTarget;
        opening.UpdateMode = CameraUpdateMode::Immediate;
        opening.Following = {-9, 6, 25, 10};
        Add(Bandit, Side::Player, {-3, 0, 0});
        marker.SetPosition({6, 5, 1});
        marker.SetEuler({0, -60, 0});
        // A child of marker, so its tilt of 30 comes on top of the marker's turn of -60.
        Node::Create("len", &marker).SetLocalEuler({30, 0, 0});
        range.SetPosition({1, 0, 4.5f});
        range.SetEuler({0, 45, 0});
        auto level = std::make_shared<TavGamePlay::MapLevelItem>();
        // This flag of the level stays on for all walks; the trigger has one of its own, which
        // Views sets only for the later ones.
        level->NeedBossIntroduce = true;
        battle->level = level;
    }
    // The pointer is static and would otherwise outlive the controller it names.
    ~CoursesOfViews() override { Services::mainCameraController = nullptr; }

    CameraTriggerBehaviour& MakeVolume(CameraViewType view, CameraUpdateMode mode)
    {
        // Created inactive and switched on at the end, so the trigger becomes active only with all
        // its fields filled in.
        Node& volume = Node::Create("volume", nullptr, false);
        volume.SetPosition({0, 0, 3});
        auto& box = volume.Add<Engine::BoxCollider>();
        box.isTrigger = box.isStatic = true;
        // Centred at z = 3 and 1 deep, it reaches from z = 2.5 to 3.5, across the hero's path
        // along x = 0.
        box.size = {3, 4, 1};
        auto& trigger = volume.Add<CameraTriggerBehaviour>();
        trigger.ViewType = view;
        trigger.UpdateMode = mode;
        trigger.CameraPosition = marker;
        trigger.Target = target;
        trigger.Following = {-12, 4, 15, -30};
        trigger.FollowingPosSmoothFactor = 2;
        trigger.FollowingRotSmoothFactor = 3;
        trigger.TargetMovingRange = range;
        // The second set of values differs from the first in each number, so the recorded path
        // shows which set is in force.
        trigger.BIFollowing = {-5, 2, 5, 90};
        trigger.BIUpdateMode = CameraUpdateMode::Interpolated;
        trigger.BIFollowingPosSmoothFactor = 4;
        trigger.BIFollowingRotSmoothFactor = 5;
        volume.SetActive(true);
        return trigger;
    }
    void Walk(const std::string& subject, const std::function<void(double)>& meanwhile = {})
    {
        // Puts the target, the hero and the phase back, so that walks can be compared. The volume
        // and its trigger are not reset here; a caller that reuses them has to see to that.
        target.SetPosition({2, 0, 5});
        target.SetEuler({0, 20, 0});
        hero.GetNode().SetPosition(Vector3(0));
        hero.GetNode().SetEuler(Vector3(0));
        battle->phase.Enter(TavGamePlay::BattleStates::Patrolling);
        TavGamePlay::TeamCamera team(*battle);
        team.Begin();
        // Runs 201 frames counted as 0.02 seconds each, from 0 to 4 seconds.
        for (int frame = 0; frame <= 200; ++frame)
        {
            // One row per half second, nine in all. It is taken before this frame's move and step,
            // so the row at 0 shows the camera right after Begin.
            if (frame % 25 == 0)
            {
                const Node& camera = controller->GetNode();
                const Vector3 place = camera.GetPosition();
                const Vector3 turn = camera.GetEuler();
                course.Tell(subject, Course::Round(frame * 0.02),
                            Engine::Concat(Course::Round(place.x), " ", Course::Round(place.y), " ",
                                           Course::Round(place.z), ", ", Course::Round(turn.x, 0), " ",
                                           Course::Round(turn.y, 0)),
                            "");
            }
            // 150 moves of 0.04 take the hero to z = 6 at 3 seconds; the last second shows how the
            // camera settles once he stands.
            if (frame < 150)
            {
                hero.GetNode().Translate({0, 0, 0.04f});
            }
            if (meanwhile)
            {
                // Runs after this frame's row was taken, so what it does at 2.5 shows first in the
                // row at 3.
                meanwhile(frame * 0.02);
            }
            // The team camera is a local object here and is driven by hand, ahead of the world's
            // own step.
            team.OnFixedStep();
            Step();
        }
    }

    Course course;
    // Set only in the constructor's body; the initializers of the other members must not use it.
    TavRender::MainCameraController* controller;
    Node& marker = Node::Create("marker");
    Node& target = Node::Create("target");
    Node& range = Node::Create("range");
};

TEST_F(CoursesOfViews, Views)
{
    // Six views in two modes make twelve walks, each with a fresh volume.
    for (const auto view : {CameraViewType::Static, CameraViewType::StaticAimingSingleTarget,
                            CameraViewType::FollowSingleTarget, CameraViewType::FollowMultiTargets,
                            CameraViewType::FollowRangeTarget, CameraViewType::FollowTeamCenterTarget})
    {
        for (const auto mode : {CameraUpdateMode::Immediate, CameraUpdateMode::Interpolated})
        {
            Node& volume = MakeVolume(view, mode).GetNode();
            Walk(Engine::Concat("View ", static_cast<int>(view),
                                mode == CameraUpdateMode::Immediate ? ", at once" : ", gliding"));
            // Without this the next volume would stand in the same place as this one.
            volume.Destroy();
        }
    }
    // This trigger serves the next four walks, so its flags carry over from one to the next unless
    // they are changed here.
    auto& trigger = MakeVolume(CameraViewType::FollowSingleTarget, CameraUpdateMode::Interpolated);
    trigger.ArriveSwitchImmediate = true;
    trigger.RangeValue = 2;
    Walk("Tied to its goal from two metres on");
    trigger.ArriveSwitchImmediate = false;
    // Posted between walks that share the trigger; the loop above needed none, as it made a new
    // one each time.
    NotificationCenter::GetInstance().PostNotification(Events::PLAY_AGAIN);
    trigger.NeedBossIntroduce = true;
    const auto introduce = [](double time)
    {
        // The exact comparison holds because 125 * 0.02 rounds to precisely 2.5. A time that is no
        // multiple of 0.02 would never match.
        if (time == 2.5)
        {
            NotificationCenter::GetInstance().PostNotification(Events::BOSS_INTRODUCE_END);
        }
    };
    Walk("A boss is introduced until 2.5", introduce);
    NotificationCenter::GetInstance().PostNotification(Events::PLAY_AGAIN);
    // Set before the walk and not taken back in this test, so the later walks start after it too.
    battle->phase.isReplay = true;
    Walk("He is known already");
    NotificationCenter::GetInstance().PostNotification(Events::PLAY_AGAIN);
    // The same node the trigger already holds; its name is the one setting that changes for this
    // walk.
    target.SetName("teamCenterLocator");
    Walk("Round a boss");
    // With the volume gone, the hero crosses none, and the switches come from the calls in aim.
    trigger.GetNode().Destroy();
    const auto aim = [this](double time)
    {
        if (time == 1)
        {
            controller->SwitchToStaticAimingMultiTarget({6, 5, 1}, marker.GetRotation(), {target, marker},
                                                        CameraUpdateMode::Immediate);
        }
        else if (time == 2.5)
        {
            // The lens is set before the switch. Place and rotation are the same as in the call at
            // 1, so they don't account for a change in the rows.
            controller->LensPosition = {0, 1, 0};
            controller->LensRotation = {10, 20, 0};
            controller->SwitchToStatic({6, 5, 1}, marker.GetRotation(), CameraUpdateMode::Interpolated);
        }
    };
    Walk("Scripts aim at several, then through a lens of their own", aim);
    Node& companion = Node::Create("companion");
    companion.Add<AILocomotion::FollowTeamMember>();
    hero.GetNode().SetEuler({0, 70, 0});
    // A single step has to bring the companion to the hero: the place is compared exactly, the
    // turn within 0.1 degrees.
    Step();
    EXPECT_EQ(companion.GetPosition(), hero.GetNode().GetPosition());
    EXPECT_NEAR(companion.GetEuler().y, 70, 0.1f);
    // All walks write to the one course, so the comparison comes last.
    course.Compare("Views");
}

/// Cameras that somebody moves by hand, and what a level's volumes do to them.
class CoursesOfCameras : public Testing::SteppedWorld
{
protected:
    // The test sets the last two of these itself, to parts of a scene it loaded.
    ~CoursesOfCameras() override
    {
        Services::mainCameraController = nullptr;
        Services::mainCameraComponent = nullptr;
        Services::mainCamera = nullptr;
    }

    /// Where those are after so many frames.
    void See(const std::string& deed, const std::vector<const char*>& names, int frames = 10)
    {
        // Steps first and reads afterwards, so a row shows the effect of input given just before
        // the call. The names must exist, as the result of Find is used unchecked, and subject
        // must be set beforehand.
        Step(frames);
        for (const char* const name : names)
        {
            const Node& node = *Node::Find(name);
            const Vector3 place = node.GetPosition();
            const Vector3 turn = node.GetEuler();
            course.Tell(subject, deed, name,
                        Engine::Concat(Course::Round(place.x, 2), " ", Course::Round(place.y, 2), " ",
                                       Course::Round(place.z, 2), ", ", Course::Round(turn.x, 0), " ",
                                       Course::Round(turn.y, 0)));
        }
    }
    void Hold(Engine::KeyCode key, const std::string& name, const std::vector<const char*>& names)
    {
        Input::PressKey(key);
        See(name, names);
        Input::ReleaseKey(key);
        // Gives the release a frame of its own, so that it doesn't fall together with the next
        // key's press.
        Step();
    }

    Course course;
    // Heads the rows that See writes; the test changes it before each part.
    std::string subject;
};

TEST_F(CoursesOfCameras, Cameras)
{
    // The ground box is 1 high with its centre at -0.5, so its top lies at y = 0, where the
    // walker's feet are.
    LoadScene(R"({"nodes": [
        {"name": "camera_main", "position": [0, 9, -6], "rotation": [60, 0, 0], "components": [{"type": "Engine.Camera"}]},
        {"name": "ground", "tag": "Terrain", "components": [
            {"type": "Engine.BoxCollider", "isStatic": true, "size": [40, 1, 40], "center": [0, -0.5, 0]}]},
        {"name": "walker", "position": [0, 0, -1], "components": [
            {"type": "Engine.CharacterController", "center": [0, 1, 0], "height": 2, "radius": 0.5},
            {"type": "Engine.BoxCollider", "size": [1, 2, 1], "center": [0, 1, 0]}, {"type": "Engine.Walker"}]},
        {"name": "follower", "components": [{"type": "Client.FollowMainCamera"}]},
        {"name": "cameraman", "components": [{"type": "Client.CameramanController", "Camera": "/eye", "EnableMouseControl": true}]},
        {"name": "eye", "components": [{"type": "Engine.Camera"}]}]})");
    Node& camera = *Node::Find("camera_main");
    // Set once the scene exists and before the first step taken here.
    Services::mainCamera = camera;
    Services::mainCameraComponent = camera.Get<Engine::Camera>();

    subject = "A cameraman with keys and a mouse";
    const std::vector<const char*> crew{"cameraman", "eye"};
    constexpr auto W = static_cast<Engine::KeyCode>('w');
    constexpr auto D = static_cast<Engine::KeyCode>('d');
    constexpr auto E = static_cast<Engine::KeyCode>('e');
    // Ten frames without input give the row that the others are measured against. Each key then
    // starts from where the one before left the camera.
    See("begins", crew);
    Hold(W, "w", crew);
    Hold(D, "d", crew);
    Hold(E, "e", crew);
    Hold(Engine::KeyCode::UpArrow, "up", crew);
    Hold(Engine::KeyCode::LeftArrow, "left", crew);
    Input::TurnWheel(1);
    See("wheel", crew, 1);
    // Takes a step at (100, 100) before the button goes down, so the drag that follows is 20 to
    // the right and not the whole way from the pointer's earlier place.
    Input::MovePointer({100, 100});
    Step();
    Input::PressButton(1);
    Input::MovePointer({120, 100});
    See("right button", crew, 1);
    Input::ReleaseButton(1);

    subject = "One who trails the main camera";
    See("after a while", {"follower"}, 5);
    Node::Find("cameraman")->Destroy();

    subject = "From above: a walker is chosen and sent, the view dragged";
    LoadScene(R"({"nodes": [
        {"name": "ground", "tag": "Terrain", "components": [
            {"type": "Engine.BoxCollider", "isStatic": true, "size": [40, 1, 40], "center": [0, -0.5, 0]}]},
        {"name": "walker", "components": [
            {"type": "Engine.CharacterController", "center": [0, 1, 0], "height": 2, "radius": 0.5},
            {"type": "Engine.BoxCollider", "size": [1, 2, 1], "center": [0, 1, 0]}, {"type": "Engine.Walker"}]},
        {"name": "above", "position": [0, 12, 0],
         "components": [{"type": "Client.RTSCamera", "Cam": "lens", "Bounds": [-1, 2, -3, 3]}],
         "children": [{"name": "lens", "rotation": [90, 0, 0], "components": [{"type": "Engine.Camera"}]}]}]})");
    const auto& eye = *Node::Find("above/lens")->Get<Engine::Camera>();
    // Asks the lens anew at each call, so the world point is found on the screen from wherever the
    // camera is by then.
    const auto find = [&eye](Vector3 place) { return Engine::Vector2(eye.WorldToScreen(place)); };
    const std::vector<const char*> both{"walker", "above"};
    // Aims at half the walker's height: he stands at the origin, and his 2 high capsule has its
    // centre at y = 1.
    Input::PressTouch(0, find({0, 1, 0}));
    See("chosen", both, 1);
    Input::ReleaseTouch(0, find({0, 1, 0}));
    // A point on the ground's surface, at y = 0. The step after it lets the pointer arrive before
    // the button is pressed.
    Input::MovePointer(find({3, 0, 2}));
    Step();
    Input::PressButton(1);
    See("sent", both, 40);
    Input::ReleaseButton(1);
    Input::PressTouch(0, {600, 300});
    Step();
    Input::MoveTouch(0, {640, 280});
    See("dragged", both, 1);
    // The finger stays down without moving again, so these 40 frames show where the view comes to
    // rest.
    See("as far as it goes", both, 40);
    Input::ReleaseTouch(0, {640, 280});

    for (const char* const mode : {"Rotation", "Horizontal"})
    {
        subject = Engine::Concat("A finger on the scene: ", mode);
        // The first piece must be a std::string, since two plain literals and a char pointer can't
        // be joined with +. The mode ends up inside the quotes of SlideMode.
        LoadScene(std::string(R"({"nodes": [
            {"name": "GameTerrain", "children": [{"name": "Scene_rotate_flag"}]},
            {"name": "camera", "position": [0, 0, -10], "components": [
                {"type": "Engine.Camera"}, {"type": "TavRender.SlideCamera", "SlideMode": ")") +
                  mode + R"("}]}]})");
        Input::PressTouch(0, {300, 200});
        Input::MoveTouch(0, {330, 200}); // far enough to be no tap
        Step();
        Input::MoveTouch(0, {400, 220});
        See("to the right", {"camera"}, 1);
        // Goes 150 back to the left, which ends 50 to the left of where the finger first came
        // down.
        Input::MoveTouch(0, {250, 220});
        See("to the left", {"camera"}, 1);
        Input::ReleaseTouch(0, {250, 220});
        // Ten frames after the release, so a movement that goes on without the finger would show.
        See("lets go", {"camera"});
    }

    subject = "A volume sends the camera along a path, another keeps what it follows inside";
    LoadScene(R"({"nodes": [
        {"name": "camera_main", "components": [{"type": "Engine.Camera"}, {"type": "TavRender.MainCameraController"}]},
        {"name": "hero", "tag": "Player", "components": [{"type": "Engine.BoxCollider"}]},
        {"name": "target", "position": [0, 0, 6]},
        {"name": "gate", "position": [0, 0, 4], "components": [
            {"type": "Engine.BoxCollider", "isTrigger": true, "isStatic": true},
            {"type": "TavAux.PlayCameraPath", "CamPath": "/target", "IsFollowingActor": true, "SpeedThreshold": 3}]},
        {"name": "range", "position": [0, 0, 7], "components": [
            {"type": "Engine.BoxCollider", "isTrigger": true, "isStatic": true, "size": [3, 3, 3]},
            {"type": "TavAux.CameraMovingRange", "Target": "/target"}]}]})");
    auto& controller = *Node::Find("camera_main")->Get<TavRender::MainCameraController>();
    // Switches at once, so the first row doesn't depend on a glide from the camera's starting
    // place.
    controller.SwitchToStatic({0, 5, 0}, {1, 0, 0, 0}, CameraUpdateMode::Immediate);
    // The gate stands at z = 4 and the range reaches from 5.5 to 8.5. The target is therefore put
    // inside the range at 7 and 8, and 3.5 beyond its far side at 12.
    for (const float z : {2.0f, 4.0f, 7.0f, 8.0f, 12.0f, 14.0f})
    {
        Node::Find("hero")->SetPosition({0, 0, z});
        Node::Find("target")->SetPosition({1, 0, z});
        Step();
        // Given at each stop, also at 2, before the hero has come to the gate. The step ahead of
        // it lets the volumes notice the new places first.
        controller.SetTargetPosition({0, 3, 9}); // the path's next point
        See(Engine::Concat("hero at ", z), {"camera_main", "target"}, 20);
    }
    course.Compare("Cameras");
}

} // namespace
