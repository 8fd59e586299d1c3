/*
 * Plays plots in a stepped battlefield and checks how long their events last, what they change in
 * the scene and what starts or undoes them. A test hangs a plot below the manager, gives it a part
 * with a list of events, and starts it directly, by a touch or a visitor, or through the
 * NotificationCenter. From then on Step drives everything. The manager finds plots by their ID,
 * such as "12_start" for battle 12, and a part that has ended marks its plot as played.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/Hero.h"
#include "client/render/camera/MainCameraController.h"
#include "client/story/DialogWindows.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManager.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/story/PlotMarkers.h"
#include "client/story/PlotPartBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Label.h"
#include "tests/support/Battlefield.h"

#include <glm/geometric.hpp>

namespace
{

using namespace Client;
using Engine::Node;
using Engine::Vector3;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using Type = EventTypes;

constexpr int Bandit = 2000603;
constexpr const char* Speech = "TavPrefabs/UI/Windows/Plot/Speech.prefab";

/// Plots beside a fight.
class Plots : public Testing::Battlefield
{
protected:
    // The camera is put into Services because the tests move and ask it through there, and the
    // manager has to exist before a plot can hang below it.
    Plots()
    {
        Services::mainCameraComponent = Node::Create("camera").Add<Engine::Camera>();
        manager = &Node::Create("plot_manager").Add<PlotManagerBehaviour>();
    }

    // The id becomes both the node's name and the ID by which the manager looks a plot up. The
    // plot is entered in PlotList as well as placed below the manager, and the newest one is at
    // the back, which some cases rely on.
    PlotBehaviour& AddPlot(const std::string& id)
    {
        auto& plot = Node::Create(id, &manager->GetNode()).Add<PlotBehaviour>();
        plot.ID = id;
        manager->PlotList.emplace_back(plot);
        return plot;
    }
    // The events are moved into the part, so a test that wants to look at them later has to go
    // through PlotEventList.
    static PlotPartBehaviour& AddPart(PlotBehaviour& plot, std::vector<PlotEvent> events)
    {
        auto& part = Node::Create("part", &plot.GetNode()).Add<PlotPartBehaviour>();
        part.PlotEventList = std::move(events);
        plot.PlotPartList.emplace_back(part);
        return part;
    }
    static Node& Place(Vector3 position)
    {
        Node& node = Node::Create("place");
        node.SetPosition(position);
        return node;
    }
    // The fill function runs before Make returns, so it may capture locals of the test by
    // reference. What it does not set keeps the default of PlotEvent.
    static PlotEvent Make(Type type, const std::function<void(PlotEvent&)>& fill = {})
    {
        PlotEvent event;
        event.EventType = type;
        if (fill)
        {
            fill(event);
        }
        return event;
    }
    /// Until the part has ended; -1 when it never does.
    float Play(PlotPartBehaviour& part, const std::function<void(float)>& eachFrame = {})
    {
        part.StartPlot();
        // 500 frames of 0.02 s make ten seconds, the longest that a part may take here. The check
        // comes before eachFrame and Step, so a part that ends within StartPlot gives 0, and one
        // that ends in the 25th Step gives 0.5.
        for (int frame = 0; frame < 500; ++frame)
        {
            if (!part.IsRunning())
            {
                return static_cast<float>(frame) * 0.02f;
            }
            if (eachFrame)
            {
                eachFrame(static_cast<float>(frame) * 0.02f);
            }
            Step();
        }
        return -1;
    }
    static void Post(std::string_view event) { NotificationCenter::GetInstance().PostNotification(event); }
    // Press and release fall into different frames, so a touch takes two Steps, which counts where
    // a test adds up its time.
    void Touch(Engine::Vector2 place = {10, 10})
    {
        Engine::Input::PressTouch(0, place);
        Step();
        Engine::Input::ReleaseTouch(0, place);
        Step();
    }

    PlotManagerBehaviour* manager = nullptr;
};

TEST_F(Plots, EventsTakeTheirTime)
{
    // Some of the dialogues below name no talker, which is logged but does not keep their lines
    // from being shown.
    ExpectErrors({"nobody says"});
    // Events name a fighter by side and number. Number 1 of the enemies is this first bandit, who
    // walks, talks and is hit in the cases below.
    const Engine::Animator& body = *Add(Bandit, Side::Enemy, {0, 0, 0}).ActorAnimator();
    // Held by a Ref because a case destroys him: the Ref is empty afterwards, where a plain
    // reference would dangle.
    const Engine::Ref<Actor> leaver = Add(Bandit, Side::Enemy, {0, 0, 40});
    Node& camera = Services::mainCameraComponent->GetNode();
    auto& lens = camera.Add<TavRender::MainCameraController>();
    Step();
    lens.SetEnabled(false); // else it would move what the shake is to leave alone
    camera.SetPosition({1, 2, 3});
    Node& object = Node::Create("object");
    // From 300 degrees to 0 the short way leads over 360 and is 60 degrees long. The result may
    // thus read as 0 or as 360, which is why the check at the end takes the remainder.
    object.SetEuler({0, 300, 0});
    // Fills the place of eachFrame in cases that only want to give a tolerance, which comes after
    // it.
    const auto nothing = [](float) {};
    bool isShaken = false;
    struct Case
    {
        const char* name;
        float seconds;
        PlotEvent event;
        std::function<void(float)> eachFrame = {};
        float tolerance = 0.05f;
    };
    // The cases share one scene and run in this order, each with a plot of its own. What they
    // leave behind, such as the turned and moved object, is checked after the loop.
    const std::vector<Case> cases{
        {"none", 0, Make(Type::None)},
        {"two steps", 1,
         Make(Type::Move,
              [](PlotEvent& event)
              {
                  event.MoveObjectID = 1;
                  event.ActorTagType = ActorTagType::Enemy;
                  // Two stretches of 2.75 make 5.5 units, for which the bandit needs about a
                  // second.
                  event.WayPoints = {Place({2.75f, 0, 0}), Place({5.5f, 0, 0})};
              }),
         nothing, 0.15f},
        {"the player's move", 0.5f, Make(Type::PlayerMove),
         [](float time)
         {
             // A little below 0.5, so that rounding in the 25th frame's time cannot put the
             // release off by a frame.
             if (time >= 0.49f)
             {
                 Post(Events::PLOT_MOVE_RELEASED);
             }
         }},
        {"the scene's word for it", 0.5f, Make(Type::PlayerMove),
         [this](float time)
         {
             if (time >= 0.49f)
             {
                 // The loop has just added this case's plot, so it is the last in the list, and
                 // its only part is the one that waits.
                 manager->PlotList.back()->PlotPartList.front()->OnPatrollingEnd();
             }
         }},
        {"two lines", 5.4f,
         Make(Type::Dialogue,
              [](PlotEvent& event)
              {
                  event.TalkerID = 1;
                  event.ActorTagType = ActorTagType::Enemy;
                  event.DialogName = Speech;
                  event.Text = {"One", "Two"};
                  // Each line has a time of its own, and the expected total allows 0.2 s more for
                  // each: 2 + 3 + 2 * 0.2 = 5.4.
                  event.CloseTime = {2, 3};
              }),
         nothing, 0.12f},
        {"three lines with one time", 3.6f,
         Make(Type::Dialogue,
              [](PlotEvent& event)
              {
                  event.DialogName = Speech;
                  // No closing times are set here, and 3.6 s is three times 1.2: a second for each
                  // line and the same 0.2 s on top.
                  event.Text = {"One", "Two", "Three"};
                  event.Dialog_Face.clear();
              }),
         nothing, 0.16f},
        {"an expression", 1.5f,
         Make(Type::Dialogue,
              [](PlotEvent& event)
              {
                  event.IsExpression = true;
                  // An expression lasts just its closing time, without the 0.2 s that lines of
                  // text take in addition.
                  event.CloseTime = {1.5f};
              })},
        {"no lines", 0, Make(Type::Narration, [](PlotEvent& event) { event.NarrationText.clear(); })},
        {"lines in the air", 0.7f,
         Make(Type::AirWindow,
              [](PlotEvent& event)
              {
                  event.Air_DialogName = "TavPrefabs/UI/Windows/Plot/AirLine.prefab";
                  event.Air_CloseTime = {0.5f};
              })},
        {"a face", 0.8f,
         Make(Type::Face,
              [](PlotEvent& event)
              {
                  // Created inactive, since it is the event that is to show it.
                  event.Face = Node::Create("face", nullptr, false);
                  event.CloseFaceTime = 0.8f;
              })},
        {"a shake", 0.5f,
         Make(Type::CameraShake,
              [](PlotEvent& event)
              {
                  event.ShakeTime = 0.5f;
                  event.ShakeRange = 0.5f;
              })},
        {"a single jolt", 0.3f,
         Make(Type::CameraShake,
              [](PlotEvent& event)
              {
                  // The pause between jolts is as long as the whole shake, so there is room for
                  // one. It still has to move the camera, which eachFrame notes, and to put it
                  // back, which is checked after the loop.
                  event.ShakeTime = event.ShakeCD = 0.3f;
                  event.ShakeRange = 0.5f;
              }),
         [&](float) { isShaken |= camera.GetPosition() != Vector3(1, 2, 3); }},
        {"a turn by 60 degrees", 1.3f,
         Make(Type::Rotation, [&](PlotEvent& event) { event.RotationObject = object; }), nothing, 0.4f},
        {"late", 0.6f, Make(Type::PlayCameraPath, [](PlotEvent& event) { event.EventTime = 0.6f; })},
        {"a place", 0,
         Make(Type::ObjectAppear,
              [&](PlotEvent& event)
              {
                  event.AppearObject = object;
                  event.AppearPosition = Place({7, 0, 0});
              })},
        {"a movement", body.GetCurrentState().length,
         Make(Type::PlayAnimation,
              [](PlotEvent& event)
              {
                  event.AniPlayerID = 1;
                  event.ActorTagType = ActorTagType::Enemy;
                  event.AnimationName = "BeHit";
              })},
        {"somebody goes", 0,
         Make(Type::ObjectDisappear, [&](PlotEvent& event) { event.DisappearObject = leaver->GetNode(); })},
        {"a light", 0,
         Make(Type::Effect,
              [](PlotEvent& event) {
                  event.RuntimeEffect =
                      AssetLoader::LoadAsset<Engine::Template>("TavPrefabs/Plots/Blaze.prefab");
              })},
        {"a thing", 0,
         Make(Type::ShowObject,
              [](PlotEvent& event) { event.ShowObject = Node::Create("thing", nullptr, false); })},
        {"a view that another one replaces", 0.4f,
         Make(Type::CameraLens,
              [](PlotEvent& event)
              {
                  // The controller is disabled, so this view never arrives by itself. The event
                  // ends once ViewType is no longer the one it has set, which eachFrame sees to
                  // shortly before 0.4 s.
                  event.CameraPosition = Place({1, 2, 3});
                  event.ViewType = TavRender::CameraViewType::Static;
                  event.UpdateMode = TavRender::CameraUpdateMode::Interpolated;
              }),
         [&lens](float time)
         {
             if (time > 0.38f)
             {
                 lens.ViewType = TavRender::CameraViewType::FollowSingleTarget;
             }
         }},
        {"a sound", 0, Make(Type::PlayAudio)},
        {"two who come", 0.4f,
         Make(Type::EnemyMove, [](PlotEvent& event) { event.EnemyMovePosition.resize(2); }),
         [this](float time)
         {
             // True in frames 10 and 20, at 0.2 s and 0.4 s. Two positions mean two enemies to
             // wait for, so the first release leaves the event running and the second ends it.
             if (time > 0.1f && std::lround(time * 50) % 10 == 0)
             {
                 manager->PlotList.back()->PlotPartList.front()->OnEnemyMoveRelease();
             }
         }}};
    for (const Case& each : cases)
    {
        PlotBehaviour& plot = AddPlot(each.name);
        // The event is copied into the part, so the list of cases stays as it was.
        EXPECT_NEAR(Play(AddPart(plot, {each.event}), each.eachFrame), each.seconds, each.tolerance)
            << each.name;
        EXPECT_TRUE(plot.Played) << each.name;
    }
    EXPECT_FALSE(leaver);
    EXPECT_TRUE(isShaken);
    EXPECT_NE(Node::Find("Blaze"), nullptr);
    EXPECT_TRUE(Node::Find("thing")->IsActive());
    EXPECT_EQ(camera.GetPosition(), Vector3(1, 2, 3));
    EXPECT_NEAR(std::remainder(object.GetEuler().y, 360.0f), 0, 1);
    EXPECT_EQ(object.GetPosition(), Vector3(7, 0, 0));
}

TEST_F(Plots, PutAWalkerThereWhoIsHeldOnHisWay)
{
    ExpectErrors({"the walker has not arrived"});
    Actor& walker = Add(Bandit, Side::Enemy, {0, 0, 0});
    const Vector3 goal{5.5f, 0, 0};
    const auto walk = [&](PlotEvent& event)
    {
        event.MoveObjectID = 1;
        event.ActorTagType = ActorTagType::Enemy;
        event.WayPoints = {Place({2, 0, 0}), Place(goal)};
    };
    constexpr float patience = 4; // his way takes a second
    const auto hold = [&](float time)
    {
        // He is set back in each frame until 3.9 s. In the 0.1 s that are left he can walk about
        // half a unit of his 5.5, so he reaches the goal only because the event puts him there
        // when its patience ends.
        if (time < patience - 0.1f)
        {
            walker.GetNode().SetPosition({0, 0, 0});
        }
    };
    EXPECT_NEAR(Play(AddPart(AddPlot("held"), {Make(Type::Move, walk)}), hold), patience, 0.1f);
    EXPECT_EQ(walker.GetNode().GetPosition(), goal);
    // A second would be enough to see him walk on from the goal if his order to move were still in
    // force.
    Step(50);
    EXPECT_EQ(walker.GetNode().GetPosition(), goal) << "he has stopped";
}

TEST_F(Plots, PutAWalkerThereWhosePointVanishesOnHisWay)
{
    ExpectErrors({"the walker has not arrived"});
    Actor& walker = Add(Bandit, Side::Enemy, {0, 0, 0});
    const Vector3 goal{5.5f, 0, 0};
    // The Ref empties when the node is destroyed. It thereby also keeps vanish, which runs in each
    // frame, from destroying the point twice.
    const Engine::Ref<Node> point = Place({2, 0, 0});
    const auto walk = [&](PlotEvent& event)
    {
        event.MoveObjectID = 1;
        event.ActorTagType = ActorTagType::Enemy;
        event.WayPoints = {*point, Place(goal)};
    };
    const auto vanish = [&](float time)
    {
        if (time > 0.1f && point)
        {
            point->Destroy();
        }
    };
    // By 0.1 s he has made about half a unit of the first 2, so the point is lost while he is
    // walking to it. Play gives -1 for a part that never ends and 0 for one that ends at once, and
    // neither will do.
    EXPECT_GT(Play(AddPart(AddPlot("vanishing"), {Make(Type::Move, walk)}), vanish), 0);
    EXPECT_EQ(walker.GetNode().GetPosition(), goal);
}

TEST_F(Plots, GoOnWithoutWhatIsMissing)
{
    ExpectErrors({"plot"});
    Node& gone = Node::Create("gone");
    std::vector<PlotEvent> events;
    // Goes through the kinds by their numbers, from 1 up to PlayAudio, so one that is put between
    // them is tried here as well.
    for (int type = 1; type <= static_cast<int>(Type::PlayAudio); ++type)
    {
        const auto kind = static_cast<Type>(type);
        if (kind != Type::PlayerMove && kind != Type::Narration &&
            kind != Type::BlackScreen) // others end these
        {
            events.push_back(Make(kind,
                                  [&gone](PlotEvent& event)
                                  {
                                      // No fighter has this number, so the events that look for
                                      // one by number find nobody.
                                      event.MoveObjectID = 77;
                                      event.WayPoints = {gone};
                                      event.RotationObject = gone;
                                      event.DisappearObject = gone;
                                      event.Talker = gone;
                                      event.DialogName = Speech;
                                      event.CloseTime = {};
                                  }));
        }
    }
    Node& there = Place({1, 2, 3});
    // Once the place is missing and once the object. In the first case the object must stay where
    // it is, which the check of its position shows.
    for (const auto& [object, place] : {std::pair(&there, &gone), {&gone, &there}})
    {
        events.push_back(Make(Type::ObjectAppear,
                              [&](PlotEvent& event)
                              {
                                  event.AppearObject = *object;
                                  event.AppearPosition = *place;
                              }));
    }
    // Destroyed only after the events have been filled, so they hold references to something that
    // was there once and is now gone.
    gone.Destroy();
    TavGamePlay::BattlePhase::Of(*battle).Enter(TavGamePlay::BattleStates::StandBy); // no fight to start
    // The one line has no text and no closing time, and still takes the 1 + 0.2 s of an ordinary
    // one. The other events must add nothing noticeable.
    EXPECT_NEAR(Play(AddPart(AddPlot("missing"), events)), 1.2f,
                0.1f); // a line is shown for a second all the same
    EXPECT_EQ(there.GetPosition(), Vector3(1, 2, 3));
    EXPECT_FALSE(HasLogged("or no longer")) << "an author reads which event lacks what";
}

TEST_F(Plots, LinesWaitForATouchEachForItself)
{
    ExpectErrors({"nobody says"});
    const auto talk = [](const std::string& text)
    {
        return [text](PlotEvent& event)
        {
            event.DialogName = Speech;
            event.Text = {text + "1", text + "2"};
            event.IsClickClose = true;
        };
    };
    PlotPartBehaviour& part =
        AddPart(AddPlot("talk"), {Make(Type::Dialogue, talk("a")), Make(Type::Dialogue, talk("b"))});
    part.StartPlot();
    // Two seconds, longer than a line would stay that closes by itself, so the part can still be
    // running only because it waits for a touch.
    Step(100);
    // Two dialogues of two lines need four touches. The check before each of them fails if an
    // earlier touch has closed more than one line. The five Steps after it give the next line time
    // to open.
    for (int touches = 0; touches < 4; ++touches)
    {
        EXPECT_TRUE(part.IsRunning()) << touches;
        Touch();
        Step(5);
    }
    EXPECT_FALSE(part.IsRunning());
}

TEST_F(Plots, WindowsFollowWhoeverTalksAndShakeWithHim)
{
    ASSERT_TRUE(Engine::Display::OpenHeadless(64, 36)); // where nobody sees it they stay behind
    Actor& talker = Add(Bandit, Side::Enemy, {0, 0, 5});
    Services::uiCameraComponent = Node::Create("interface").Add<Engine::Camera>();
    Services::uiCameraComponent->isOrthographic = true;
    Services::uiCameraComponent->orthographicSize = 540;
    const auto talk = [](PlotEvent& event)
    {
        event.TalkerID = 1;
        event.ActorTagType = ActorTagType::Enemy;
        event.DialogName = Speech;
        event.Text = {"#hello"};
        // Long enough for the whole test: its Steps add up to 78, or 1.56 s, so the window is
        // still open at the last check.
        event.CloseTime = {3};
        event.DialogEffect = DialogEffectType::Shake;
    };
    AddPart(AddPlot("talk"), {Make(Type::Dialogue, talk)}).StartPlot();
    Step(2);
    const Node* const window = Node::Find("Speech");
    ASSERT_NE(window, nullptr);
    EXPECT_EQ(window->GetInChildren<Engine::Label>()->GetText(), "hello"); // by its key
    // Taken before the shake begins. Later positions are compared with it, first for the shake,
    // then for its end, and at last for the talker's own move.
    const Vector3 first = window->GetPosition();
    Step(2);
    EXPECT_EQ(window->GetPosition(), first);
    Step(10);
    EXPECT_NE(window->GetPosition(), first);
    Step(60); // it has calmed down
    EXPECT_LT(Engine::Distance(window->GetPosition(), first), 0.01f);
    talker.GetNode().SetPosition({2, 0, 5});
    Step(2);
    EXPECT_GT(window->GetPosition().x, first.x);
    // So far to the side that he is out of the picture. The window must still be there with its
    // text.
    talker.GetNode().SetPosition({200, 0, 5});
    Step(2);
    EXPECT_TRUE(window->GetInChildren<Engine::Label>()) << "who has left the picture is still heard";
    Engine::Display::Close();
}

TEST_F(Plots, AnotherHeroSpeaksForOneWhoHasFallen)
{
    const auto talk = [](PlotEvent& event)
    {
        event.TalkerID = 1;
        event.DialogName = Speech;
        event.Text = {"hello"};
        event.CloseTime = {1};
    };
    Actor& fallen = Add(Bandit, Side::Player, {0, 0, 5});
    Actor& other = Add(Bandit, Side::Player, {3, 0, 5});
    // He stays number 1 of his side although he is dead, so the event still names him and has to
    // find somebody else itself.
    fallen.SetActorToDead();
    ASSERT_TRUE(fallen.IsDead());
    PlotPartBehaviour& part = AddPart(AddPlot("talk"), {Make(Type::Dialogue, talk)});
    part.StartPlot();
    Step(2);
    // The ring that marks the talker is kept in the part's own copy of the event. It hangs below a
    // foot, and its parent tells who was chosen.
    const auto& ring = part.PlotEventList.front().CheckRing;
    ASSERT_TRUE(ring);
    EXPECT_EQ(ring->GetParent(), &other.GetActorPart(Actor::Locators::Foot));
}

TEST_F(Plots, WindowsOfTheSceneGrowWithTheirDistance)
{
    auto& window = Node::Create("window").Add<DialogWindow>();
    window.GameCamera = Node::Create("far");
    window.GameCamera->SetPosition({0, 0, -250});
    Step();
    // 250 units away gives a scale of 0.5, and the depth is flattened to 0.
    EXPECT_EQ(window.GetNode().GetLocalScale(), Vector3(0.5f, 0.5f, 0));
    // Set by hand to a value that the window would not choose at this distance. If it is still
    // there after the Step, the window has not computed its scale anew.
    window.GetNode().SetLocalScale(Vector3(1));
    Step(); // nothing has moved
    EXPECT_EQ(window.GetNode().GetLocalScale(), Vector3(1));
}

/// Each kind of beginning, and what does not count as one.
TEST_F(Plots, PartsWaitForATouchOrAVisitor)
{
    // Without a node in ClickTrigger a touch anywhere counts. The other part has one with a
    // collider, and the touch has to hit it.
    PlotPartBehaviour& anywhere = AddPart(AddPlot("anywhere"), {});
    anywhere.TriggerType = PlotTriggerTypes::ClickTrigger;
    PlotPartBehaviour& there = AddPart(AddPlot("there"), {});
    there.TriggerType = PlotTriggerTypes::ClickTrigger;
    there.ClickTrigger = Place({3, 0, 8});
    there.ClickTrigger->Add<Engine::BoxCollider>();
    Step();
    EXPECT_FALSE(anywhere.GetPlot()->Played);
    Touch();
    EXPECT_TRUE(anywhere.GetPlot()->Played);
    EXPECT_FALSE(there.GetPlot()->Played);
    // The point on the screen is computed from the camera, so the touch meets the box wherever the
    // camera shows it.
    const Vector3 place = Services::mainCameraComponent->WorldToScreen({3, 0, 8});
    Touch({place.x, place.y});
    EXPECT_TRUE(there.GetPlot()->Played);

    Actor& bandit = Add(Bandit, Side::Enemy, {20, 0, 0});
    // The tag makes the bandit a visitor who counts. The stone below has a collider too but no
    // tag, and must not start anything.
    bandit.GetNode().SetTag("Enemy");
    Actor& other = Add(Bandit, Side::Enemy, {22, 0, 0});
    other.GetNode().SetTag("Enemy");
    Node& stone = Place({0, 0, 0});
    stone.Add<Engine::BoxCollider>();
    struct
    {
        Node& visitor;
        // Null means that any fitting visitor will do. Otherwise it has to be this very node, so
        // another bandit does not count.
        Node* awaited;
        bool isPlayed;
    } const cases[] = {{stone, nullptr, false},
                       {bandit.GetNode(), nullptr, true},
                       {other.GetNode(), &bandit.GetNode(), false},
                       {bandit.GetNode(), &bandit.GetNode(), true}};
    for (const auto& [visitor, awaited, isPlayed] : cases)
    {
        PlotPartBehaviour& part = AddPart(AddPlot("volume"), {});
        part.TriggerObject = awaited;
        Node& volume = Place({0, 0, 30});
        auto& box = volume.Add<Engine::BoxCollider>();
        // A trigger lets the visitor in instead of pushing him out.
        box.isTrigger = box.isStatic = true;
        volume.Add<PlotMoveTrigger>().pp = part;
        Step(3);
        // Nobody has come yet, so the volume must still be waiting.
        EXPECT_TRUE(volume.IsActive());
        const Vector3 before = visitor.GetPosition();
        visitor.SetPosition({0, 0, 30});
        Step(3);
        // Brought back because the next case puts its volume in the same place, where he would
        // otherwise already be standing.
        visitor.SetPosition(before);
        Step(3);
        // A volume serves one visit, even one that does not start the plot. The old ones therefore
        // do not disturb the cases after them.
        EXPECT_FALSE(volume.IsActive()); // whoever it was
        EXPECT_EQ(part.GetPlot()->Played, isPlayed);
    }
}

TEST_F(Plots, AFightThatTheyBeginIsAwaited)
{
    TavGamePlay::BattlePhase::Of(*battle).Enter(TavGamePlay::BattleStates::CheckPointBattle);
    PlotPartBehaviour& part = AddPart(AddPlot("12_start"), {Make(Type::StartBattle)});
    // Inactive until the part has ended, so its state shows whether the end was reached.
    part.NextPlot = Node::Create("next", nullptr, false);
    part.StartPlot();
    Step(20);
    // 20 Steps have passed without a word of victory, and the part must not end by itself.
    EXPECT_TRUE(part.IsRunning());
    EXPECT_EQ(manager->PlotID, "12_start");
    Post(Events::BATTLE_IS_WIN);
    Step(2);
    EXPECT_TRUE(part.GetPlot()->Played);
    EXPECT_TRUE(part.NextPlot->IsActive());
    EXPECT_EQ(manager->PlotIsEnd, 0); // the battle goes on by itself
    Post(Events::BATTLE_IS_WIN);      // nobody waits for the next one
    EXPECT_FALSE(part.IsRunning());

    // By name it lets another plot wait for its trigger.
    PlotPartBehaviour& other = AddPart(AddPlot("33"), {});
    // Switched off so that the notification with its name can be seen to switch it on.
    other.GetNode().SetActive(false);
    // There is no plot "34", so the first round must change nothing. The second names the plot
    // that exists, which raises PlotIsEnd to 1 and activates its part.
    for (const auto& [plot, isThere] : {std::pair("34", 0), {"33", 1}})
    {
        TavNotification::TavEventArgs arguments;
        arguments.Data.SetValue("battleId", Engine::ToValue(std::string(plot)));
        NotificationCenter::GetInstance().PostNotification(Events::BATTLE_IS_WIN, nullptr, &arguments);
        EXPECT_EQ(manager->PlotIsEnd, isThere);
        EXPECT_EQ(other.GetNode().IsActive(), isThere == 1);
    }
}

TEST_F(Plots, AShotIsAimedStraightAtWhatHangsHigher)
{
    Actor& archer = Add(Bandit, Side::Enemy, {0, 0, 0});
    const Vector3 goal(3, 2, 3);
    const auto shoot = [&](PlotEvent& event)
    {
        event.AniPlayerID = 1;
        event.ActorTagType = ActorTagType::Enemy;
        event.AnimationName = "Cast01";
        event.IsPlayEffect = true;
        // Taken from the archer's own skills, so the effect belongs to a skill that he has.
        event.EffectID = archer.Hero->Skills.front().first;
        event.EffectTarget = Place(goal);
        event.SkillTargetType = SkillTargetType::Item;
    };
    AddPart(AddPlot("shot"), {Make(Type::PlayAnimation, shoot)}).StartPlot();
    Step();
    // The direction keeps its height: from the origin to (3, 2, 3) it is about (0.64, 0.43, 0.64).
    // An archer who only turned about the upright axis would look along (0.71, 0, 0.71) and fail
    // the check.
    const Vector3 way = goal - archer.GetNode().GetPosition();
    EXPECT_LT(glm::distance(archer.GetNode().GetForward(), glm::normalize(way)), 0.01f);
}

/// Others than fighters are known to the scene by their place in a list.
TEST_F(Plots, MoveOthersOfTheSceneAndBeginByTheirNumber)
{
    Actor& other = Add(Bandit, Side::Enemy, {0, 0, 20});
    PlotManagerBehaviour& scene = Node::Create("scene").Add<PlotManagerBehaviour>();
    // Numbers count from 1, so the second entry is 2, and 3 is beyond the end and gives null.
    scene.NpcList = {Node::Create("nobody"), other.GetNode()};
    Step();
    EXPECT_EQ(scene.FindNpc(2), &other.GetNode());
    EXPECT_EQ(scene.FindNpc(3), nullptr);

    // The plots below belong to the other manager, which has no list of its own, so it is given
    // the numbers that this scene has worked out.
    manager->NpcDic = scene.NpcDic;
    const auto walk = [](float x)
    {
        return Make(Type::Move,
                    [x](PlotEvent& event)
                    {
                        event.MoveObjectID = 2;
                        event.ActorTagType = ActorTagType::Npc;
                        event.WayPoints = {Place({x, 0, 20})};
                    });
    };
    AddPart(AddPlot("7"), {walk(3)});
    AddPart(AddPlot("8"), {walk(-3)});
    // No plot has this number, so nobody may move. Plots 7 and 8 send him to opposite sides, so
    // his position afterwards shows that 7 alone has run.
    manager->CheckPlot(9);
    Step(100);
    EXPECT_NEAR(other.GetNode().GetPosition().x, 0, 0.1);
    manager->CheckPlot(7);
    Step(100);
    EXPECT_NEAR(other.GetNode().GetPosition().x, 3, 0.3);
}

TEST_F(Plots, LeaveNoTraceInAFightThatBeginsOnceMore)
{
    Node& light = Place({1, 2, 3});
    Node& stars = Node::Create("stars", nullptr, false);
    PlotPartBehaviour& part = AddPart(
        AddPlot("12_end"), {Make(Type::ObjectAppear,
                                 [&](PlotEvent& event)
                                 {
                                     event.AppearObject = light;
                                     event.AppearPosition = Place({0, -40, 0});
                                 }),
                            Make(Type::ShowObject, [&](PlotEvent& event) { event.ShowObject = stars; }),
                            Make(Type::ShowObject,
                                 [&](PlotEvent& event)
                                 {
                                     // The part is left after ten Steps, or 0.2 s, so this event
                                     // is still pending then.
                                     event.EventTime = 5; // nobody waits for it
                                     event.ShowObject = Node::Create("late", nullptr, false);
                                 })});
    // The second round shows that the part can be played again and that the places to go back to
    // are still the first ones.
    for (int time = 0; time < 2; ++time)
    {
        part.StartPlot();
        Step(10);
        EXPECT_EQ(light.GetPosition().y, -40);
        EXPECT_TRUE(stars.IsActive());
        // Leaving and beginning again are posted one after the other without a Step, so the scene
        // has to be restored within the notifications themselves.
        Post(Events::BATTLE_MODE_QUIT);
        Post(Events::PLAY_AGAIN);
        EXPECT_EQ(light.GetPosition(), Vector3(1, 2, 3));
        EXPECT_FALSE(stars.IsActive());
    }
    // Six seconds, more than the five of the late event: leaving the fight must have cancelled it,
    // or the node would be active by now.
    Step(300);
    EXPECT_FALSE(part.PlotEventList.back().ShowObject->IsActive());
}

/// Its moment comes once, however often somebody fights there.
TEST_F(Plots, KeepWhatTheSceneItselfHasSetUp)
{
    // Three heights tell who has put the boat where: 2 at first, 10 by the plot "root", 20 by the
    // plot at the end of the battle.
    Node& boat = Place({1, 2, 3});
    Node& lanterns = Node::Create("lanterns", nullptr, false);
    const auto putBoat = [&boat](float y)
    {
        return Make(Type::ObjectAppear,
                    [&boat, y](PlotEvent& event)
                    {
                        event.AppearObject = boat;
                        event.AppearPosition = Place({0, y, 0});
                    });
    };
    AddPart(AddPlot("root"),
            {putBoat(10), Make(Type::ShowObject, [&](PlotEvent& event) { event.ShowObject = lanterns; })});
    PlotPartBehaviour& end = AddPart(AddPlot("12_end"), {putBoat(20)});
    // Loading the scene starts the plot named "root". What it does becomes the state to which
    // later fights return.
    Post(Events::BATTLE_SCENE_LOADED);
    Step(10);
    for (int time = 0; time < 2; ++time)
    {
        end.StartPlot();
        Step(10);
        EXPECT_EQ(boat.GetPosition().y, 20);
        Post(Events::BATTLE_MODE_QUIT);
        Post(Events::PLAY_AGAIN);
        // Back to the height that "root" has given it, not to the 2 it had before. The lanterns
        // that "root" has lit stay on as well.
        EXPECT_EQ(boat.GetPosition().y, 10);
        EXPECT_TRUE(lanterns.IsActive());
    }
}

TEST_F(Plots, BeginWithTheBattleAndReportTheirEnds)
{
    struct Ear : Engine::Object
    {
        std::vector<std::string> heard;
        void Hear(Engine::Object*, TavNotification::TavEventArgs* arguments)
        {
            // Keeps the flag of each report, so that both their number and their order can be
            // compared.
            heard.push_back(*arguments->Data.Get(TavNotification::EventKeys::Flag));
        }
    } ear;
    NotificationCenter::GetInstance().AddEventHandler<&Ear::Hear>(Events::PLOT_IS_END, ear);
    Post(Events::BATTLE_SCENE_LOADED); // there is no "root"
    // This notification names no battle, and no plot fits. The end is reported all the same, so
    // whoever waits for it does not wait in vain.
    Post(Events::BATTLE_IS_END);
    EXPECT_EQ(ear.heard, (std::vector<std::string>{"battle_scene_loaded", "battle_end"}));

    TavNotification::TavEventArgs arguments;
    // Battle 12 leads the manager to the plot "12_start". That part has no events, so it ends at
    // once and hands on to NextPlot.
    arguments.Set(TavNotification::EventKeys::BattleId, 12);
    PlotPartBehaviour& start = AddPart(AddPlot("12_start"), {});
    start.NextPlot = Node::Create("next", nullptr, false);
    NotificationCenter::GetInstance().PostNotification(Events::BATTLE_IS_START, nullptr, &arguments);
    Step(3);
    EXPECT_TRUE(start.NextPlot->IsActive());
    EXPECT_EQ(ear.heard.back(), "battle_start");
}

} // namespace
