/*
 * Drives the main camera through a stepped world and checks where it stands after a given game
 * time. The first tests call the controller directly; others load a scene whose trigger volumes
 * move the camera when the hero enters, or use TeamCamera, which passes the view from a fallen
 * hero to the next. These parts find each other through Services, so the fixtures fill it before
 * the first step. Notifications such as PLAY_AGAIN arm the volumes again.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/TeamCamera.h"
#include "client/records/BattleTypes.h"
#include "client/records/MapLevelItem.h"
#include "client/records/RecordFields.h"
#include "client/render/camera/MainCameraController.h"
#include "engine/core/Text.h"
#include "engine/physics/BoxCollider.h"
#include "tests/support/BuffField.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;
using namespace TavRender;
using Client::Services;

namespace
{

constexpr Vector3 Forward{0, 0, 1};

std::string Show(const Vector3& vector)
{
    return Concat(vector.x, ", ", vector.y, ", ", vector.z);
}

// Allows a distance of up to 0.001. It is a macro so that a failure names the line of the test;
// actual is evaluated twice and must have no side effects.
#define EXPECT_AT(actual, expected) EXPECT_LT(Distance(actual, expected), 1e-3f) << Show(actual)

class CameraTest : public Testing::SteppedWorld
{
protected:
    CameraTest()
    {
        camera = &Node::Create("camera_main");
        controller = &camera->Add<MainCameraController>();
        anchor = &Node::Create("CameraFollowTarget");
        hero = &Node::Create("hero");
        controller->CameraFollowTarget = anchor;
        Services::mainCameraController = controller;
        // One step lets the new components start before a test uses them.
        Step();
    }
    // Services outlives a test, so it is emptied here and the next test does not find the
    // components of this one.
    ~CameraTest() override
    {
        Services::mainCameraController = nullptr;
        Services::battleManager = nullptr;
        Services::clientBattleManager = nullptr;
    }

    /// With that one in the player's team.
    static void StartBattle(Node& fighter)
    {
        Node& daemon = Node::Create("battle");
        Services::battleManager = daemon.Add<TavGamePlay::BattleManager>();
        Services::clientBattleManager = daemon.Add<TavGamePlay::ClientBattleManager>();
        // The fighter becomes the sole player, which puts the centre of the team where he stands.
        Services::battleManager->fighters.players = {fighter.Add<TavGamePlay::Actor>()};
        // The trigger volumes react while the team patrols; in StandBy they ignore the hero.
        Services::battleManager->phase.Enter(TavGamePlay::BattleStates::Patrolling);
    }

    // Two behind and one above, without tilt or turn. The order is distance, height, pitch, yaw,
    // and a negative distance lies behind.
    static CameraFollowingParameters Behind() { return {-2, 1, 0, 0}; }

    Node* camera;
    MainCameraController* controller;
    Node* anchor;
    Node* hero;
};

TEST_F(CameraTest, FollowViewsHangBehindWhomTheyFollow)
{
    struct Case
    {
        CameraViewType view;
        CameraFollowingParameters following;
        float heroYaw;
        Vector3 position;
        Vector3 euler;
    };
    // The second case turns the offset by its own yaw of 90, so two behind becomes x = -2. In the
    // third the hero's yaw of 90 does the same. The last passes the hero too, but hangs behind the
    // team's fighter at x = 10.
    const Case cases[] = {
        {CameraViewType::FollowMultiTargets, {-2, 1, 0, 0}, 0, {0, 1, -2}, {0, 0, 0}},
        {CameraViewType::FollowMultiTargets, {-2, 1, 20, 90}, 0, {-2, 1, 0}, {20, 90, 0}},
        {CameraViewType::FollowSingleTargetForPlot, {-4, 3, 30, 0}, 90, {-4, 3, 0}, {30, 90, 0}},
        {CameraViewType::FollowTeamCenterTarget, {-2, 0, 0, 0}, 0, {10, 0, -2}, {0, 0, 0}},
    };
    Node& fighter = Node::Create("fighter");
    fighter.SetPosition({10, 0, 0});
    StartBattle(fighter);
    for (const Case& item : cases)
    {
        hero->SetEuler({0, item.heroYaw, 0});
        // An immediate switch places the camera within the call, so no step is needed before
        // looking.
        controller->SwitchToFollow(item.view, hero, item.following, CameraUpdateMode::Immediate);
        EXPECT_AT(camera->GetPosition(), item.position);
        EXPECT_AT(camera->GetForward(), FromEuler(item.euler) * Forward);
    }
}

/// A view is left in a step of the game, and pictures are drawn between two steps.
TEST_F(CameraTest, NothingIsSeenOfTheWayBetweenTwoViews)
{
    // Changes the view inside a fixed step and notes the camera's x in the late part of each
    // frame, which is when a picture would show it.
    struct Cutter : Component
    {
        void OnFixedStep() override
        {
            // Takes the function out and leaves an empty one before calling it, so that a cut
            // happens in one fixed step and is not repeated.
            std::exchange(cut, [] {})();
        }
        void OnLateFrame() override { seen.push_back(camera->GetPosition().x); }
        std::function<void()> cut = [] {};
        const Node* camera = nullptr;
        std::vector<float> seen;
    };
    auto& cutter = Node::Create("cutter").Add<Cutter>();
    cutter.camera = camera;
    const auto toStatic = [this](float x) {
        controller->SwitchToStatic({x, 0, 0}, Quaternion(1, 0, 0, 0), CameraUpdateMode::Immediate);
    };
    const auto toHero = [this](float x)
    {
        hero->SetPosition({x, 0, 0});
        controller->SwitchToFollow(CameraViewType::FollowSingleTargetForPlot, hero, {},
                                   CameraUpdateMode::Immediate);
    };
    constexpr float gap = 0.5f; // short enough to be taken for a way
    int views = 0;
    const auto toMany = [this](float x)
    {
        controller->SwitchToStaticAimingMultiTarget({x, 0, 0}, Quaternion(1, 0, 0, 0), {hero},
                                                    CameraUpdateMode::Immediate);
    };
    // The first element is spelled out so that the list has a type; the others are converted to
    // it. Static comes twice, so that it is both left and entered from a follow view.
    for (const std::function<void(float)>& cut :
         {std::function<void(float)>(toStatic), {toHero}, {toStatic}, {toMany}})
    {
        // The views stand at 0.5, 1, 1.5 and 2, so each cut leads half a metre on.
        const float place = gap * static_cast<float>(++views);
        cutter.cut = [cut, place] { cut(place); };
        cutter.seen.clear();
        // Frames of 1/144 s are shorter than a fixed step of 0.02 s, so several pictures fall
        // between two steps. Twelve of them last about 0.083 s, or four steps.
        Step(12, 1 / 144.0f);
        for (const float x : cutter.seen)
        {
            // What is seen must be a multiple of the gap, meaning one of the views. An x of 0.7
            // would be 0.2 away from the nearest, 0.5, and fail as a point on the way.
            EXPECT_LT(std::abs(x - std::round(x / gap) * gap), 0.01f) << views;
        }
        EXPECT_NEAR(cutter.seen.back(), place, 0.01f) << views;
    }
}

TEST_F(CameraTest, AResetLeavesNothingOfTheLastView)
{
    const auto read = [](MainCameraController& one)
    {
        std::map<std::string, std::string> values;
        for (const Class::Member& member : FindClass<MainCameraController>()->GetMembers())
        {
            const Value value = member.get(&one);
            const auto kind = member.type->kind;
            // Objects and copies are noted just as present or absent and lists by their length;
            // other kinds are compared by their JSON text.
            values[member.name] = kind == Type::Kind::Object || kind == Type::Kind::Copy
                                      ? (value.IsNothing() ? "nothing" : "something")
                                  : kind == Type::Kind::List ? Concat(uint64_t(value.AsList().size()))
                                                             : value.AsJson().Write();
        }
        return values;
    };
    // A second controller that has shown no view is the measure of what a reset should leave. It
    // gets the same anchor, since that member is compared as well.
    auto& other = Node::Create("other").Add<MainCameraController>();
    other.CameraFollowTarget = anchor;
    other.ResetCameraData();
    const auto plain = read(other);
    // Makes sure that the reflection really delivers values; two empty maps would be equal, too.
    EXPECT_EQ(plain.at("FollowingDistance"), "-2.0");
    // From here on the first controller is filled with values that differ from the plain ones, so
    // that a member the reset forgets shows up in the comparison.
    controller->SwitchToStatic({1, 2, 3}, FromEuler({1, 2, 3}), CameraUpdateMode::Immediate);
    controller->SwitchToFollow(CameraViewType::FollowMultiTargets, hero, {-9, 8, 7, 0},
                               CameraUpdateMode::Interpolated);
    controller->Offset = {1, 1, 1};
    controller->Spring = true;
    controller->FollowingPosSmoothFactor = controller->FollowingRotSmoothFactor = 9;
    controller->FollowingUpdateTimeThreshold = controller->FollowingUpdateTimeCounter = 9;
    controller->ResetCameraData();
    EXPECT_EQ(read(*controller), plain);
    // For an object, read tells no more than that it is there, so these two are compared by value.
    EXPECT_EQ(controller->Offset, Vector3(0));
    EXPECT_EQ(controller->StaticPosition, Vector3(0));
}

TEST_F(CameraTest, GlidesAndComesToRestWithoutPassingTheGoal)
{
    controller->SwitchToStatic({0, 0, 0}, Quaternion(1, 0, 0, 0), CameraUpdateMode::Immediate);
    controller->SwitchToStatic({0, 0, 10}, FromEuler({0, 90, 0}), CameraUpdateMode::Interpolated);
    // The switch itself already moves the camera by the first step, before any Step is called.
    EXPECT_AT(camera->GetPosition(), Vector3(0, 0, 0.3f)); // 3 % in a step of 0.02 s
    // Fifty steps are one second. At 3 % of the rest per step about 0.97^51 = 0.21 of the way is
    // left, which puts the camera near 7.9.
    Step(50);
    const float after = camera->GetPosition().z;
    EXPECT_GT(after, 7);
    Step(600);
    EXPECT_AT(camera->GetPosition(), Vector3(0, 0, 10));
    EXPECT_AT(camera->GetForward(), Vector3(1, 0, 0));
}

TEST_F(CameraTest, EndCallbackRunsOnceWhenTheCameraArrives)
{
    Node& marker = Node::Create("marker");
    marker.SetPosition({0, 0, 5});
    int calls = 0;
    float distance = 0;
    const auto count = [&]
    {
        // The function goes through a script value into the controller's own callback type. It
        // refers to local variables of the test, which outlive the controller's use of it.
        return MainCameraController::Callback(
            FromValue<MainCameraController::Callback>(ToValue(std::function<void()>(
                [&]
                {
                    ++calls;
                    distance = Distance(camera->GetPosition(), marker.GetPosition());
                }))));
    };
    controller->FollowingPosSmoothFactor = 5;
    controller->OnCameraTriggerEntered(&marker, CameraViewType::Static, {}, nullptr,
                                       CameraUpdateMode::Interpolated, count());
    // After 0.2 s the camera is still on its way, so the callback must not have run.
    Step(10);
    EXPECT_EQ(calls, 0);
    Step(100);
    EXPECT_EQ(calls, 1);
    // Measured inside the callback, so it shows how near the camera was at that moment and not
    // where it came to rest.
    EXPECT_LT(distance, 0.1f);
    // It holds still from there until somebody asks for a view.
    const Vector3 rest = camera->GetPosition();
    Step(20);
    // Compared exactly: even a tiny remainder of gliding after the arrival would fail.
    EXPECT_EQ(camera->GetPosition(), rest);

    // Views that follow never come by the marker: the story goes on at once.
    StartBattle(*hero);
    // No Step follows the call, so the callback has to run within it. The battle is started first
    // because the view of the team's centre needs a fighter.
    for (const auto view : {CameraViewType::FollowSingleTarget, CameraViewType::FollowTeamCenterTarget})
    {
        calls = 0;
        controller->OnCameraTriggerEntered(&marker, view, Behind(), hero, CameraUpdateMode::Interpolated,
                                           count());
        EXPECT_EQ(calls, 1);
    }
}

TEST_F(CameraTest, LensTiltsTheMarkersViewEachTimeTheSame)
{
    Node& marker = Node::Create("marker");
    marker.SetEuler({0, 90, 0});
    // The tilt comes from a child of the marker named len: its pitch of 20 joins the marker's yaw
    // of 90.
    Node::Create("len", &marker).SetLocalEuler({20, 0, 0});
    // Each view is entered twice in a row. A tilt added to the last result would give 40 the
    // second time instead of 20.
    for (const auto view :
         {CameraViewType::Static, CameraViewType::Static, CameraViewType::StaticAimingSingleTarget,
          CameraViewType::StaticAimingSingleTarget})
    {
        controller->OnCameraTriggerEntered(&marker, view, {}, nullptr, CameraUpdateMode::Immediate);
        EXPECT_AT(camera->GetForward(), FromEuler({20, 90, 0}) * Forward);
    }
}

TEST_F(CameraTest, GlidingCameraKeepsUpWithARunningHero)
{
    controller->FollowingPosSmoothFactor = 4;
    controller->SwitchToFollow(CameraViewType::FollowSingleTarget, hero, Behind(),
                               CameraUpdateMode::Interpolated);
    int goals = 0;
    Vector3 last = anchor->GetPosition();
    for (int i = 0; i < 500; ++i)
    {
        // Five metres a second for 500 steps of 0.02 s, which makes 50 m in 10 s.
        hero->Translate({0, 0, 5 * Time::FixedDelta});
        Step();
        // The anchor is the goal of the camera and jumps when it is renewed, so a changed position
        // counts as one new goal.
        goals += anchor->GetPosition() != last;
        last = anchor->GetPosition();
    }
    EXPECT_NEAR(goals, 32, 1); // every 0.3 s
    // Between two goals the hero runs about 5 * 0.3 = 1.5 m, so the anchor may lag behind but must
    // not lose him.
    EXPECT_LT(Distance(anchor->GetPosition(), hero->GetPosition()), 4);
    EXPECT_LT(Distance(camera->GetPosition(), hero->GetPosition()), 8);
}

TEST_F(CameraTest, IsTiedToItsGoalOnceItHasArrived)
{
    controller->SwitchToFollow(CameraViewType::FollowSingleTarget, hero, Behind(),
                               CameraUpdateMode::Interpolated);
    controller->FollowingPosSmoothFactor = 10;
    controller->ArriveSwitchImmediate = true;
    controller->RangeValue = 0.5f;
    // Stops as soon as the controller ties itself to the goal, or after 200 steps, which is 4 s;
    // the check below then tells the two apart.
    for (int i = 0; i < 200 && controller->UpdateMode != CameraUpdateMode::Immediate; ++i)
    {
        Step();
    }
    EXPECT_EQ(controller->UpdateMode, CameraUpdateMode::Immediate);
    // The wish is used up by the arrival, and the range goes from the 0.5 set above back to 0.1,
    // so neither affects a later view.
    EXPECT_FALSE(controller->ArriveSwitchImmediate);
    EXPECT_FLOAT_EQ(controller->RangeValue, 0.1f);
}

TEST_F(CameraTest, PathPointViewSpeedsUpAndKeepsItsHeightAtFirst)
{
    controller->SwitchToStatic({0, 0, 0}, Quaternion(1, 0, 0, 0), CameraUpdateMode::Immediate);
    // The view and the mode are set by hand, and the goal is given as a bare point instead of a
    // node to follow.
    controller->ViewType = CameraViewType::FollowCameraPathPoint;
    controller->UpdateMode = CameraUpdateMode::Interpolated;
    controller->SetTargetPosition({0, 1, 10});
    float step = 0;
    float before = 0;
    for (int i = 0; i < 4; ++i)
    {
        Step();
        const float now = camera->GetPosition().z;
        // The way covered in a step has to grow from one step to the next, unlike gliding, where
        // the first step is the longest.
        EXPECT_GT(now - before, step);
        // exchange returns the old position and stores the new one, so this is the length of the
        // step just made.
        step = now - std::exchange(before, now);
    }
    // The goal is one higher, yet the height must not have changed at all in the first four steps.
    EXPECT_EQ(camera->GetPosition().y, 0);
    for (int i = 0; i < 3000; ++i)
    {
        Step();
        // Speeding up must not carry the camera beyond the goal, so this is checked in each of the
        // 3000 steps and stops at the first miss.
        ASSERT_LE(camera->GetPosition().z, 10);
    }
    EXPECT_AT(camera->GetPosition(), Vector3(0, 1, 10));
}

/// Walks ahead in each fixed step, and notes where the camera is.
class Dummy : public Component
{
public:
    Node* camera = nullptr;
    // Gets one entry per fixed step, however many frames are drawn, so tracks from different frame
    // rates can be compared by index.
    std::vector<Vector3> track;

private:
    void OnFixedStep() override
    {
        GetNode().Translate({0, 0, 3 * Time::FixedDelta});
        track.push_back(camera->GetPosition());
    }
};

/// A level with a view that follows, and a fixed one at its gate.
class CameraTriggerTest : public CameraTest
{
protected:
    CameraTriggerTest()
    {
        // The volumes are one deep, so glade reaches from z = 5.5 to 6.5 and gate from 19.5 to
        // 20.5. A hero who walks along z from 0 meets the view that follows first and the fixed
        // one later.
        LoadScene(R"({"nodes": [
            {"name": "glade", "position": [0, 0, 6], "components": [
                {"type": "Engine.BoxCollider", "isTrigger": true, "isStatic": true, "size": [6, 4, 1]},
                {"type": "TavAux.CameraTriggerBehaviour", "ViewType": "FollowSingleTarget", "UpdateMode": "Interpolated",
                 "FollowingPosSmoothFactor": 3, "Following": {"_distance": -6, "_height": 4, "_rotationUpAndDwon": 25}}]},
            {"name": "gate", "position": [0, 0, 20], "components": [
                {"type": "Engine.BoxCollider", "isTrigger": true, "isStatic": true, "size": [6, 4, 1]},
                {"type": "TavAux.CameraTriggerBehaviour", "ViewType": "Static", "UpdateMode": "Interpolated",
                 "FollowingPosSmoothFactor": 3, "FollowingRotSmoothFactor": 3, "CameraPosition": "/gate view"}]},
            {"name": "gate view", "position": [8, 6, 24], "rotation": [0, -120, 0],
             "children": [{"name": "len", "rotation": [30, 0, 0]}]}
        ]})");
        // Hero and anchor are created again after the scene is loaded, and the pointers of the
        // base fixture now mean these. The controller is the one made there.
        anchor = &Node::Create("CameraFollowTarget");
        controller->CameraFollowTarget = anchor;
        hero = &Node::Create("hero");
        // A volume looks at the tag of whoever enters, and it needs a collider on him to notice
        // him.
        hero->SetTag("Player");
        hero->Add<BoxCollider>();
        StartBattle(*hero);
        Services::battleManager->type = TavGamePlay::BattleTypes::PVE;
    }

    static TavAux::CameraTriggerBehaviour& GetTrigger(const char* name)
    {
        return *Node::Find(name)->Get<TavAux::CameraTriggerBehaviour>();
    }
    void PutHeroInto(const char* name)
    {
        // Two steps give the physics time to find the overlap and the trigger time to act on it.
        hero->SetPosition(Node::Find(name)->GetPosition());
        Step(2);
    }
};

TEST_F(CameraTriggerTest, CameraTakesTheSameWayAtAnyFrameRate)
{
    std::vector<Vector3> tracks[2];
    for (int i = 0; i < 2; ++i)
    {
        // Both runs must begin alike, so the camera, its goal and the hero go back before the
        // second one.
        controller->ResetCameraData();
        anchor->SetPosition(Vector3(0));
        hero->SetPosition(Vector3(0));
        Dummy& dummy = hero->Add<Dummy>();
        dummy.camera = camera;
        const int rate = i == 0 ? 30 : 60;
        // Twelve seconds in either run, or about 600 fixed steps. At 30 frames a second a frame
        // holds one or two of them, at 60 one or none.
        Step(rate * 12, 1 / static_cast<float>(rate));
        tracks[i] = std::move(dummy.track);
        // Without this the second run would have two walkers on the hero, who would then go twice
        // as fast.
        dummy.Destroy();
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::PLAY_AGAIN);
    }
    const size_t steps = std::min(tracks[0].size(), tracks[1].size());
    // Slightly below 600, since the sum of the frame times may miss a step by rounding.
    ASSERT_GT(steps, 590u);
    for (size_t i = 0; i < steps; ++i)
    {
        // Exact equality is meant: the way may depend on fixed steps alone, not on the time of a
        // frame.
        ASSERT_EQ(tracks[0][i], tracks[1][i]) << "step " << i;
    }
    const auto at = [&](float second) { return tracks[0][static_cast<size_t>(second / Time::FixedDelta)]; };
    EXPECT_AT(at(1), Vector3(0));            // before the first volume
    // After 6 s at 3 m/s the hero is at z = 18, and the view hangs 6 behind him. The wide
    // tolerance allows for the lag of gliding.
    EXPECT_NEAR(at(6).z, 18 - 6, 3);         // behind the hero
    EXPECT_NEAR(at(6).y, 4, 0.1f);           //
    EXPECT_AT(at(11.7f), Vector3(8, 6, 24)); // at the gate
}

TEST_F(CameraTriggerTest, OnlyWhoIsMeantSetsAVolumeOff)
{
    // Tells whether glade takes the camera, then undoes it: the hero leaves, PLAY_AGAIN arms the
    // volume and the reset removes the view, so that an old one is not taken for a new one.
    const auto fires = [this]
    {
        PutHeroInto("glade");
        const bool fired = controller->ViewType == CameraViewType::FollowSingleTarget;
        hero->SetPosition(Vector3(0));
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::PLAY_AGAIN);
        controller->ResetCameraData();
        Step(2);
        return fired;
    };
    EXPECT_TRUE(fires());
    EXPECT_TRUE(fires()); // armed again
    // From here each condition is broken alone and put right before the next, so a refusal has a
    // single cause. PVP comes last and is not undone.
    Services::battleManager->phase.Enter(TavGamePlay::BattleStates::StandBy);
    EXPECT_FALSE(fires());
    Services::battleManager->phase.Enter(TavGamePlay::BattleStates::Patrolling);
    hero->SetTag("Npc");
    EXPECT_FALSE(fires());
    hero->SetTag("Player");
    GetTrigger("glade").TriggerObject = anchor;
    EXPECT_FALSE(fires());
    GetTrigger("glade").TriggerObject = hero;
    EXPECT_TRUE(fires());
    Services::battleManager->type = TavGamePlay::BattleTypes::PVP;
    EXPECT_FALSE(fires());
}

TEST_F(CameraTriggerTest, AVolumeMovesTheCameraForCutScenesWhereThereIsOne)
{
    auto& cutScenes = Node::Create("camera_cutscenes").Add<MainCameraController>();
    // The copy is made when the camera for cut scenes already exists, and replaces the volume that
    // was loaded before it.
    Node& copy = GetTrigger("glade").GetNode().Clone();
    GetTrigger("glade").GetNode().Destroy();
    // PutHeroInto looks the volume up by name, so the copy takes over the name of the original.
    copy.SetName("glade");
    Step(2);
    PutHeroInto("glade");
    EXPECT_EQ(cutScenes.ViewType, CameraViewType::FollowSingleTarget);
    EXPECT_NE(controller->ViewType, CameraViewType::FollowSingleTarget);
}

/// The ground and a boss's friends walk or lie in his volume long before the team comes.
TEST_F(CameraTriggerTest, TeamAloneEntersTheViewOfItsBoss)
{
    GetTrigger("glade").Target = Node::Create("teamCenterLocator");
    Services::battleManager->phase.Enter(TavGamePlay::BattleStates::CheckPointBattle);
    // The player comes last, since his entry leaves its view in place; the two before him must
    // change neither the spring nor the view.
    for (const char* tag : {"", "Npc", "Player"})
    {
        hero->SetTag(tag);
        PutHeroInto("glade");
        const bool isTaken = tag == std::string_view("Player");
        EXPECT_EQ(controller->Spring, isTaken) << tag;
        EXPECT_EQ(controller->ViewType == CameraViewType::FollowSingleTarget, isTaken) << tag;
        hero->SetPosition(Vector3(0));
        Step(2);
    }
}

TEST_F(CameraTest, GoesOnWithTheTeamWhenTheFirstHeroFalls)
{
    StartBattle(*hero);
    Node& next = Node::Create("next");
    next.SetPosition({0, 0, -3});
    auto& battle = *Services::battleManager;
    // The second player stands 3 behind the first, far enough for a jump of the camera to be
    // noticed.
    battle.fighters.players.emplace_back(next.Add<TavGamePlay::Actor>());
    battle.phase.mode = TavGamePlay::BattleModes::BattleMode_A;
    controller->SwitchToFollow(CameraViewType::FollowSingleTarget, hero, Behind(),
                               CameraUpdateMode::Immediate);
    controller->Spring = true; // left by a boss
    TavGamePlay::TeamCamera team(battle);
    team.FollowFirstHero();
    Step();
    const Vector3 before = camera->GetPosition();

    // Keeps hold of the fallen actor, because his place in the team is emptied before he is
    // reported dead.
    const auto fallen = battle.fighters.players[0];
    battle.fighters.players[0] = nullptr;
    team.OnActorIsDead(*fallen);
    Step();
    // The view now belongs to somebody 3 m further back, but one step may move it by less than
    // 0.1.
    EXPECT_LT(Distance(camera->GetPosition(), before), 0.1f);
    for (int i = 0; i < 500; ++i)
    {
        next.Translate({0, 0, 4 * Time::FixedDelta});
        // This TeamCamera is a local object and no component of the world, so the test has to pass
        // its steps on.
        team.OnFixedStep();
        Step();
    }
    // The next hero walks at 4 m/s, so half a second of lag is 2 m, on top of the distance of 2.
    EXPECT_NEAR(next.GetPosition().z - camera->GetPosition().z, 2 + 2,
                0.1f); // its distance, and half a second
    EXPECT_AT(camera->GetForward(), Forward);
}

using TeamCameraTest = Testing::BuffField;

TEST_F(TeamCameraTest, LeavesABodyForWhoeverRisesFirst)
{
    auto& controller = Node::Create("camera_main").Add<MainCameraController>();
    Services::mainCameraController = controller;
    controller.FollowingSingleTransform = hero.GetNode();
    TavGamePlay::TeamCamera team(*Services::battle);
    Actor& other = Add(Bandit, Side::Player, {2, 0, 0});
    // The first hero is still alive, so somebody else's return must not take the view from him.
    team.OnRevived(other);
    EXPECT_EQ(controller.FollowingSingleTransform.Get(), &hero.GetNode()) << "he lives";
    hero.SetActorToDead();
    team.OnRevived(other);
    EXPECT_EQ(controller.FollowingSingleTransform.Get(), &other.GetNode());
    // This fixture is not a CameraTest, whose destructor would do it, so the service is emptied by
    // hand.
    Services::mainCameraController = nullptr;
}

TEST_F(CameraTriggerTest, HeroStaysWhereHeIsWhenTheLevelIsPlayedAgain)
{
    PutHeroInto("glade");
    // The notification arms the volumes again, but it must not send the hero back to a starting
    // point.
    TavNotification::NotificationCenter::GetInstance().PostNotification(TavNotification::Events::PLAY_AGAIN);
    EXPECT_AT(hero->GetPosition(), Vector3(0, 0, 6));
}

TEST_F(CameraTriggerTest, BossIsIntroducedInAViewOfItsOwn)
{
    auto level = std::make_shared<TavGamePlay::MapLevelItem>();
    // Both the level and the volume have to ask for the introduction.
    level->NeedBossIntroduce = true;
    Services::battleManager->level = level;
    auto& trigger = GetTrigger("glade");
    trigger.NeedBossIntroduce = true;
    // Differs from the -6 of the ordinary view, so the distance alone tells which of the two is in
    // use.
    trigger.BIFollowing._distance = -20;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    PutHeroInto("glade");
    EXPECT_EQ(controller->FollowingDistance, -20);
    bus.PostNotification(TavNotification::Events::BOSS_INTRODUCE_END);
    EXPECT_EQ(controller->FollowingDistance, -6);
    // The way back from the boss is a cut, although the volume itself asks for an interpolated
    // view.
    EXPECT_EQ(controller->UpdateMode, CameraUpdateMode::Immediate);

    // The hero leaves the volume first, so that he can enter it anew after it has been armed.
    hero->SetPosition(Vector3(0));
    Step(2);
    TavGamePlay::BattlePhase::Of(*Services::battle).isReplay = true; // everybody knows the boss by now
    bus.PostNotification(TavNotification::Events::PLAY_AGAIN);
    PutHeroInto("glade");
    EXPECT_EQ(controller->FollowingDistance, -6);
}

TEST_F(CameraTriggerTest, RangeTargetDriftsToTheFightInsideItsRectangle)
{
    auto& trigger = GetTrigger("glade");
    Node& range = Node::Create("range");
    range.SetPosition({50, 0, 0});
    // The yaw of 90 turns the depth of the range along x and its width along z, so a mix-up of the
    // two axes shows in the result.
    range.SetEuler({0, 90, 0});
    Node& target = Node::Create("target");
    target.SetPosition({50, 0, 0});
    trigger.ViewType = CameraViewType::FollowRangeTarget;
    trigger.TargetMovingRange = range;
    trigger.Target = target;
    trigger.Damping = 0;
    PutHeroInto("glade");
    hero->SetPosition({60, 0, 1}); // ten metres ahead of the range, which is three deep and six wide
    Step(500);
    // Half of the depth of three is 1.5, so the target stops at 50 + 1.5 although the hero stands
    // at 60. It comes close to the edge and must not cross it.
    EXPECT_NEAR(target.GetPosition().x, 51.5f, 0.2f);
    EXPECT_LE(target.GetPosition().x, 51.5f);
    hero->SetPosition({50, 0, 1});
    Step(500);
    // A z of 1 lies within half the width of 3, so here the target reaches the hero's own
    // position.
    EXPECT_NEAR(target.GetPosition().z, 1, 0.1f);
}

} // namespace
