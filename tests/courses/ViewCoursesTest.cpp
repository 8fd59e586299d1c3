#include "client/actors/mind/ClientActor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/TeamCamera.h"
#include "client/records/MapLevelItem.h"
#include "client/render/camera/MainCameraController.h"
#include "engine/core/Text.h"
#include "engine/physics/BoxCollider.h"
#include "tests/courses/Course.h"
#include "tests/support/BuffField.h"

namespace
{

using Client::Services;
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
        Node& camera = Node::Create("camera_main");
        controller = &camera.Add<TavRender::MainCameraController>();
        Services::mainCameraController = controller;
        Services::battle = battle;
        auto& opening = Node::Create("maincamera_position").Add<CameraTriggerBehaviour>();
        opening.ViewType = CameraViewType::FollowSingleTarget;
        opening.UpdateMode = CameraUpdateMode::Immediate;
        opening.Following = {-9, 6, 25, 10};
        Add(Bandit, Side::Player, {-3, 0, 0});
        marker.SetPosition({6, 5, 1});
        marker.SetEuler({0, -60, 0});
        Node::Create("len", &marker).SetLocalEuler({30, 0, 0});
        range.SetPosition({1, 0, 4.5f});
        range.SetEuler({0, 45, 0});
        auto level = std::make_shared<TavGamePlay::MapLevelItem>();
        level->NeedBossIntroduce = true;
        battle->level = level;
    }
    ~CoursesOfViews() override { Services::mainCameraController = nullptr; }

    CameraTriggerBehaviour& MakeVolume(CameraViewType view, CameraUpdateMode mode)
    {
        Node& volume = Node::Create("volume", nullptr, false);
        volume.SetPosition({0, 0, 3});
        auto& box = volume.Add<Engine::BoxCollider>();
        box.isTrigger = box.isStatic = true;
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
        trigger.BIFollowing = {-5, 2, 5, 90};
        trigger.BIUpdateMode = CameraUpdateMode::Interpolated;
        trigger.BIFollowingPosSmoothFactor = 4;
        trigger.BIFollowingRotSmoothFactor = 5;
        volume.SetActive(true);
        return trigger;
    }
    void Walk(const std::string& subject, const std::function<void(double)>& meanwhile = {})
    {
        target.SetPosition({2, 0, 5});
        target.SetEuler({0, 20, 0});
        hero.GetNode().SetPosition(Vector3(0));
        hero.GetNode().SetEuler(Vector3(0));
        battle->phase.Enter(TavGamePlay::BattleStates::Patrolling);
        TavGamePlay::TeamCamera team(*battle);
        team.Begin();
        for (int frame = 0; frame <= 200; ++frame)
        {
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
            if (frame < 150)
            {
                hero.GetNode().Translate({0, 0, 0.04f});
            }
            if (meanwhile)
            {
                meanwhile(frame * 0.02);
            }
            team.OnFixedStep();
            Step();
        }
    }

    Course course;
    TavRender::MainCameraController* controller;
    Node& marker = Node::Create("marker");
    Node& target = Node::Create("target");
    Node& range = Node::Create("range");
};

TEST_F(CoursesOfViews, Views)
{
    for (const auto view : {CameraViewType::Static, CameraViewType::StaticAimingSingleTarget,
                            CameraViewType::FollowSingleTarget, CameraViewType::FollowMultiTargets,
                            CameraViewType::FollowRangeTarget, CameraViewType::FollowTeamCenterTarget})
    {
        for (const auto mode : {CameraUpdateMode::Immediate, CameraUpdateMode::Interpolated})
        {
            Node& volume = MakeVolume(view, mode).GetNode();
            Walk(Engine::Concat("View ", static_cast<int>(view),
                                mode == CameraUpdateMode::Immediate ? ", at once" : ", gliding"));
            volume.Destroy();
        }
    }
    auto& trigger = MakeVolume(CameraViewType::FollowSingleTarget, CameraUpdateMode::Interpolated);
    trigger.ArriveSwitchImmediate = true;
    trigger.RangeValue = 2;
    Walk("Tied to its goal from two metres on");
    trigger.ArriveSwitchImmediate = false;
    NotificationCenter::GetInstance().PostNotification(Events::PLAY_AGAIN);
    trigger.NeedBossIntroduce = true;
    const auto introduce = [](double time)
    {
        if (time == 2.5)
        {
            NotificationCenter::GetInstance().PostNotification(Events::BOSS_INTRODUCE_END);
        }
    };
    Walk("A boss is introduced until 2.5", introduce);
    NotificationCenter::GetInstance().PostNotification(Events::PLAY_AGAIN);
    clientBattle->IsPlayAgain = true;
    Walk("He is known already");
    NotificationCenter::GetInstance().PostNotification(Events::PLAY_AGAIN);
    target.SetName("teamCenterLocator");
    Walk("Round a boss");
    course.Compare("Views");
}

} // namespace
