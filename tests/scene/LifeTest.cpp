/*
 * Checks the life of nodes and components: the order of their hooks, destruction, scene changes,
 * pooling, reading from JSON, templates and transforms. Tracer writes a line to the shared trace
 * for each hook it gets, and may then throw or call back into the test, so a test can act from
 * within a hook. Life makes tracers on inactive nodes, switches them on, steps the world and
 * compares what Take returns. The trace outlives worlds and tests, so it has to be cleared before
 * each use.
 */
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Template.h"
#include "tests/support/SteppedWorld.h"

namespace LifeTest
{

using namespace Engine;
using testing::ElementsAre;

// Global and not a member, so that lines written while a world is being torn down can still be
// read afterwards.
std::vector<std::string> trace;

class Tracer : public Component
{
public:
    std::string id;
    // Holds a hook's name as Say gets it, such as "frame".
    std::string skipped; // hooks that throw
    Ref<Tracer> other;
    std::vector<Ref<Node>> nodes;
    Vector3 goal;
    std::map<int, std::vector<std::string>> words;
    const Class* kind = nullptr;
    // Set by tests only; it is not among the described fields, so a file cannot fill it.
    std::function<void(const std::string&)> onHook;

private:
    void OnCreated() override { Say("created"); }
    void OnEnabled() override { Say("enabled"); }
    void OnStarted() override { Say("started"); }
    void OnFixedStep() override { Say("step"); }
    void OnFrame() override { Say("frame"); }
    void OnLateFrame() override { Say("late"); }
    void OnTriggerEnter(Collider&) override { Say("touched"); }
    void OnDisabled() override { Say("disabled"); }
    void OnDestroyed() override { Say("destroyed"); }

    // The line is written before anything else, so a hook that throws still shows in the trace,
    // but does not reach onHook.
    void Say(const std::string& hook)
    {
        trace.push_back(id + " " + hook);
        if (hook == skipped)
        {
            throw std::runtime_error("no " + hook);
        }
        if (onHook)
        {
            onHook(hook);
        }
    }
};

class Life : public Testing::SteppedWorld
{
protected:
    Life() { trace.clear(); }

    // The node is made inactive, so no hook runs before the id is set. The caller switches it on
    // when the test is ready.
    Tracer& Add(const std::string& id, Node* parent = nullptr)
    {
        Node& node = Node::Create(id, parent, false);
        auto& tracer = node.Add<Tracer>();
        tracer.id = id;
        return tracer;
    }
    // Empties the trace as it returns it, so each check sees only what came since the last one.
    std::vector<std::string> Take() { return std::exchange(trace, {}); }
};

} // namespace LifeTest

// The names here are the keys a scene file uses. Between them the fields cover text, references, a
// list, a vector, a map and a class.
DESCRIBE(LifeTest::Tracer, Engine::Component)
{
    Field("id", &Self::id);
    Field("skipped", &Self::skipped);
    Field("other", &Self::other);
    Field("nodes", &Self::nodes);
    Field("goal", &Self::goal);
    Field("words", &Self::words);
    Field("kind", &Self::kind);
}

namespace LifeTest
{

// Each phase runs through all components before the next begins, parents before children and roots
// in file order. The node that is off gets no hook at all, not even created.
TEST_F(Life, ASceneRunsItsHooksInTheFixedOrder)
{
    const char* scene = R"({"nodes": [
        {"name": "a", "components": [{"type": "LifeTest.Tracer", "id": "a"}],
         "children": [{"name": "b", "components": [{"type": "LifeTest.Tracer", "id": "b"}]}]},
        {"name": "c", "components": [{"type": "LifeTest.Tracer", "id": "c"}]},
        {"name": "off", "active": false, "components": [{"type": "LifeTest.Tracer", "id": "off"}]}]})";
    struct Witness : Object
    {
        void See(const std::string& name) { trace.push_back("loaded " + name); }
    } witness;
    // Puts the loaded event into the same trace, which places it after the last enabled and before
    // the first started.
    Scenes::Loaded().Add<&Witness::See>(witness);
    LoadScene(scene);
    EXPECT_THAT(Take(),
                ElementsAre("a created", "b created", "c created", "a enabled", "b enabled", "c enabled",
                            "loaded test", "a started", "b started", "c started", "a step", "b step",
                            "c step", "a frame", "b frame", "c frame", "a late", "b late", "c late"));
    // Destroying runs both hooks at once; no step is needed.
    Node::Find("b")->Destroy();
    EXPECT_THAT(Take(), ElementsAre("b disabled", "b destroyed"));
}

TEST_F(Life, SwitchingRunsTheHooksBeforeItReturns)
{
    Tracer& a = Add("a");
    Tracer& b = Add("b", &a.GetNode());
    b.GetNode().SetActive(true);
    EXPECT_THAT(Take(), ElementsAre()); // its parent is off
    // Switching the parent on wakes the whole branch, with both parts created before either is
    // enabled.
    a.GetNode().SetActive(true);
    EXPECT_THAT(Take(), ElementsAre("a created", "b created", "a enabled", "b enabled"));
    // A part already disabled is not told again when its node goes off, so only b speaks on the
    // next line.
    a.SetEnabled(false);
    a.GetNode().SetActive(false);
    EXPECT_THAT(Take(), ElementsAre("a disabled", "b disabled"));
    Step();
    EXPECT_THAT(Take(), ElementsAre());
}

// A part that disables itself while being enabled gets its disabled hook only after the enabled
// hook has returned, as the order of the last two lines shows.
TEST_F(Life, AComponentsOwnHooksNeverNest)
{
    Tracer& a = Add("a");
    a.onHook = [&a](const std::string& hook)
    {
        if (hook == "enabled")
        {
            a.SetEnabled(false);
            trace.push_back("a enabled ends");
            a.onHook = nullptr;
        }
    };
    a.GetNode().SetActive(true);
    EXPECT_THAT(Take(), ElementsAre("a created", "a enabled", "a enabled ends", "a disabled"));
}

TEST_F(Life, AFailingHookIsLoggedAndTheFrameGoesOn)
{
    Tracer& a = Add("a");
    Tracer& b = Add("b");
    a.skipped = "frame";
    a.GetNode().SetActive(true);
    b.GetNode().SetActive(true);
    Step();
    // The log names the node's path, the type, the hook and the message of the exception.
    EXPECT_TRUE(HasLogged("/a LifeTest.Tracer (frame): no frame"));
    EXPECT_THAT(Take(), testing::Contains("b frame"));
}

TEST_F(Life, WhatIsDestroyedReadsNullAtOnceAndIsSafeToWalkOver)
{
    Tracer& a = Add("a");
    Tracer& b = Add("b");
    a.GetNode().SetActive(true);
    b.GetNode().SetActive(true);
    const Ref<Node> node = b.GetNode();
    const Ref<Tracer> part = b;
    a.onHook = [&](const std::string& hook)
    {
        // a was added first, so its frame hook runs before b's. The world is in the middle of its
        // walk when b goes, and must pass over it.
        if (hook == "frame" && node)
        {
            node->Destroy();
            EXPECT_FALSE(node);
            EXPECT_FALSE(part);
            EXPECT_EQ(Node::Find("b"), nullptr);
        }
    };
    Step();
    EXPECT_THAT(trace, testing::Not(testing::Contains("b frame")));
}

TEST_F(Life, WhatIsBeingDestroyedFindsNoOtherPlace)
{
    // Tries the escape from each of the two hooks that run during destruction. If moving were
    // allowed there, a dying node would end up below a living one.
    for (const char* last : {"disabled", "destroyed"})
    {
        Node& parent = Node::Create("parent");
        Tracer& a = Add("a", &parent);
        Node& refuge = Node::Create("refuge");
        a.GetNode().SetActive(true);
        a.onHook = [&](const std::string& hook)
        {
            if (hook == last)
            {
                a.GetNode().SetParent(&refuge);
            }
        };
        parent.Destroy();
        Step();
        EXPECT_EQ(refuge.GetChildCount(), 0u) << last;
    }
}

TEST_F(Life, WhatIsDestroyedLaterGoesInGameTime)
{
    Tracer& a = Add("a");
    Tracer& b = Add("b");
    const Ref<Node> node = a.GetNode();
    const Ref<Node> other = b.GetNode();
    const Ref<Tracer> part = b;
    // One call is for a whole node and the other for a component, whose node has to survive it.
    a.GetNode().Destroy(0.1f);
    b.Destroy(0.06f);
    // At scale 0 no game time passes, however many steps are run.
    Time::SetScale(0);
    Step(50);
    EXPECT_TRUE(node);
    Time::SetScale(2);
    // At double speed two steps have to pass 0.06 but not 0.1, and a third has to pass 0.1. That
    // holds for a step between about 0.017 and 0.025 seconds, so the delays depend on the
    // fixture's step length.
    Step(2);
    EXPECT_TRUE(node);
    EXPECT_FALSE(part);
    EXPECT_TRUE(other);
    Step();
    EXPECT_FALSE(node);
}

TEST_F(Life, AContactMeetsOnlyWhatHasStarted)
{
    // Both come into being within one fixed step, as a bullet and its target's shield may.
    const auto addBody = [this](const std::string& id)
    {
        Tracer& tracer = Add(id);
        // Neither body is moved, so the two spheres overlap from the start.
        tracer.GetNode().Add<SphereCollider>().isTrigger = true;
        tracer.GetNode().SetActive(true);
    };
    Tracer& gunner = Add("gunner");
    gunner.onHook = [&](const std::string& hook)
    {
        if (hook == "step")
        {
            gunner.onHook = nullptr;
            addBody("bullet");
            addBody("shield");
        }
    };
    gunner.GetNode().SetActive(true);
    // Drops the gunner's own created and enabled, so that the list below begins at its start.
    Take();
    Step();
    const auto all = Take();
    // Each body is started directly before its first contact, so the shield starts after the
    // bullet was touched. Only ten lines are compared, since the frame hooks follow.
    EXPECT_THAT(std::vector(all.begin(), all.begin() + 10),
                ElementsAre("gunner started", "gunner step", "bullet created", "bullet enabled",
                            "shield created", "shield enabled", "bullet started", "bullet touched",
                            "shield started", "shield touched"));
}

TEST_F(Life, WhatHooksMakeAtTheEndIsNotFoundByTheNextWorld)
{
    Tracer& a = Add("a");
    a.onHook = [this](const std::string& hook)
    {
        if (hook == "disabled")
        {
            Add("ghost").GetNode().SetActive(true);
        }
    };
    a.GetNode().SetActive(true);
    // The old world has to be gone before the new one is built. A plain assignment would build the
    // new one first, and the ghost would be made while both exist.
    world.reset();
    world = std::make_unique<World>();
    EXPECT_EQ(Node::Find("ghost"), nullptr);
}

TEST_F(Life, ASceneChangeKeepsTheMarkedNodes)
{
    Tracer& kept = Add("kept");
    Tracer& lost = Add("lost");
    // The child is not marked itself; it stays because its parent does.
    const Ref<Node> child = Node::Create("child", &kept.GetNode());
    const Ref<Node> lostNode = lost.GetNode();
    kept.GetNode().KeepAcrossScenes();

    scenes["next"] =
        R"({"nodes": [{"name": "new", "components": [{"type": "LifeTest.Tracer", "id": "new"}]}]})";
    Scenes::Load("next");
    Scenes::Load("next");                  // by somebody else
    EXPECT_EQ(Node::Find("new"), nullptr); // not before the caller has returned
    Step();
    // Two requests for the same scene before the step build it once.
    EXPECT_EQ(std::ranges::count(Take(), "new created"), 1);
    EXPECT_NE(Node::Find("new"), nullptr);
    EXPECT_TRUE(child);
    EXPECT_FALSE(lostNode);
    EXPECT_EQ(Scenes::GetActiveName(), "next");
}

TEST_F(Life, AnAsynchronousLoadWaitsAtItsGate)
{
    scenes["next"] = R"({"nodes": [{"name": "new"}]})";
    const auto load = Scenes::LoadAsync("next");
    // With the gate shut the load stops at 0.9 and builds no nodes, however many steps pass.
    // Opening it lets the next step finish.
    load->allowActivation = false;
    Step(3);
    EXPECT_EQ(load->GetProgress(), 0.9f);
    EXPECT_EQ(Node::Find("new"), nullptr);
    load->allowActivation = true;
    Step();
    EXPECT_TRUE(load->IsDone());
    EXPECT_NE(Node::Find("new"), nullptr);

    const auto missing = Scenes::LoadAsync("nowhere");
    Step();
    // A load that fails still counts as done, so nobody waits for it forever, and the active scene
    // remains the old one.
    EXPECT_TRUE(missing->IsDone());
    EXPECT_TRUE(HasLogged("scene nowhere"));
    EXPECT_EQ(Scenes::GetActiveName(), "next");
}

// Each fault is logged with the file, the node's path and, where there is one, the component and
// field. Paths are relative to the node that holds the component, so ".." is a, and "../c" would
// be a child of a.
TEST_F(Life, BrokenContentIsReportedWithFileAndPath)
{
    LoadScene(R"({"nodes": [
        {"name": "a", "children": [{"name": "b", "colour": 1, "components": [
            {"type": "LifeTest.Tracer", "id": "b", "speed": 3, "other": "../c", "nodes": ["..", "."]},
            {"type": "Nobody"}]}]}]})");
    EXPECT_TRUE(HasLogged("scene test: /a/b: a node has no colour"));
    EXPECT_TRUE(HasLogged("scene test: /a/b: no component Nobody"));
    EXPECT_TRUE(HasLogged("scene test: /a/b LifeTest.Tracer: no field speed"));
    EXPECT_TRUE(HasLogged("scene test: /a/b LifeTest.Tracer.other: no node ../c"));
    auto* tracer = Node::Find("a/b")->Get<Tracer>();
    EXPECT_EQ(tracer->id, "b"); // the rest is built
    EXPECT_EQ(tracer->nodes[0], Node::Find("a"));

    // Text that is no JSON must not cost the player the scene already standing, so a is still
    // found afterwards.
    scenes["broken"] = "{";
    Scenes::Load("broken");
    Step();
    EXPECT_TRUE(HasLogged("scene broken"));
    EXPECT_NE(Node::Find("a"), nullptr);
}

// Each text is pasted into an open component object, so some cases close that object, add other
// members and end inside a new one. The closing brackets added below then fit them all.
TEST_F(Life, AValueOfAnotherShapeIsReported)
{
    const std::pair<const char*, const char*> cases[] = {
        {R"("goal": [1, 2, 3, 4])", "Tracer.goal: Engine.Vector3 has no 4 fields"},
        {R"("goal": "far")", "Tracer.goal: Engine.Vector3 is written as an object or an array"},
        {R"("nodes": ".")", "Tracer.nodes: a list is written as an array"},
        {R"("other": "b"}], "children": [{"name": "b"}], "layer": 1, "tags": [{"x": 1)",
         "node b has no LifeTest.Tracer"},
        {R"("id": "a"}, {"type": "Engine.Component")", "Engine.Component is no component that can be made"},
        {R"("id": "a"}, {"type": "Engine.Widget", "pivot": "Middle")", "has no Middle"},
        {R"("id": "a"}], "children": [3], "components": [{"type": "LifeTest.Tracer")",
         "a node is written as an object"},
        {R"("id": "a"}], "children": [{"name": "c", "template": "d"}], "tag": "x", "components": [{"type": "LifeTest.Tracer")",
         "/c: no template d"},
    };
    for (const auto& [field, expected] : cases)
    {
        LoadScene(Concat(R"({"nodes": [{"name": "a", "components": [{"type": "LifeTest.Tracer", )", field,
                         "}]}]}"));
        EXPECT_TRUE(HasLogged(expected)) << field;
    }
}

TEST_F(Life, FieldsOfEachKindAreReadFromAFile)
{
    LoadScene(
        R"({"nodes": [{"name": "a", "components": [{"type": "LifeTest.Tracer", "id": "a", "goal": {"y": 4},
        "nodes": [".", null], "kind": "Engine.Panel", "words": {"3": ["x"], "-1": ["y", "z"]}}]}]})");
    const auto& read = *Node::FindComponent<Tracer>();
    // Members left out of a vector stay 0.
    EXPECT_EQ(read.goal, Vector3(0, 4, 0));
    // A null in a list keeps its place as an empty entry.
    ASSERT_EQ(read.nodes.size(), 2u);
    EXPECT_EQ(read.nodes[0], &read.GetNode());
    EXPECT_EQ(read.kind, Class::Find("Engine.Panel"));
    // JSON keys are text, so the map's numbers are read from them, the negative one included.
    EXPECT_EQ(read.words, (std::map<int, std::vector<std::string>>{{3, {"x"}}, {-1, {"y", "z"}}}));
}

TEST_F(Life, ANodeTurnsToWhereItLooks)
{
    Node& node = Node::Create("a");
    node.SetPosition({1, 0, 0});
    node.LookAt({1, 0, -5});
    EXPECT_NEAR(node.GetForward().z, -1, 1e-5);
    node.LookAt({4, 0, 0});
    EXPECT_NEAR(node.GetForward().x, 1, 1e-5);
    // A target at the node's own place gives no direction, so the node keeps looking along x as
    // before.
    node.LookAt({1, 0, 0}); // there it stands
    EXPECT_NEAR(node.GetForward().x, 1, 1e-5);
}

TEST_F(Life, AMemberOfANodeThatIsWrittenWronglyIsReported)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {
        // a member, what it may not be, and what is said
        {"name", "3", "a text"},
        {"tag", "true", "a text"},
        {"template", "{}", "a text"},
        {"active", "\"yes\"", "true or false"},
        {"keep", "1", "true or false"},
        {"layer", "\"UI\"", "a number"},
        {"components", "{}", "an array"},
        {"children", "\"b\"", "an array"},
        {"position", "[1, 2]", "three numbers"},
        {"rotation", "[1, 2, \"z\"]", "three numbers"},
        {"scale", "2", "three numbers"},
    };
    for (const auto& [member, value, wanted] : cases)
    {
        // Cleared so that a match can only come from this load.
        log.clear();
        LoadScene(Concat(R"({"nodes": [{")", member, "\": ", value, "}]}"));
        EXPECT_TRUE(HasLogged(Concat("its ", member, " is written as ", wanted))) << member;
    }
    log.clear();
    // The counterpart: one well-formed value for nearly every member above must not be reported.
    LoadScene(R"({"nodes": [{"name": "a", "tag": "t", "active": true, "keep": false, "layer": 5,
        "components": [], "children": [], "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": [1, 1, 1]}]})");
    EXPECT_FALSE(HasLogged("is written as"));
}

// References in a template are paths, so each copy has to resolve them within itself. If they were
// shared, the second wolf would point at the first one's head.
TEST_F(Life, ACopyRefersToItsOwnParts)
{
    const auto wolf = Template::Parse("wolf", R"({"name": "wolf", "position": [1, 2, 3],
        "components": [{"type": "LifeTest.Tracer", "id": "w", "other": "head", "nodes": ["head"]}],
        "children": [{"name": "head", "components": [{"type": "LifeTest.Tracer", "id": "h", "other": ".."}]}]})");
    Node& first = wolf->Instantiate();
    // A given place replaces the template's own; (1, 0, 0, 0) is no rotation, with w first.
    Node& second = wolf->Instantiate({5, 0, 0}, {1, 0, 0, 0});
    Tracer* body = second.Get<Tracer>();
    EXPECT_EQ(&body->other->GetNode(), second.FindChild("head"));
    EXPECT_EQ(body->nodes[0], second.FindChild("head"));
    EXPECT_EQ(body->other->other, body);
    EXPECT_NE(first.Get<Tracer>(), body);
    EXPECT_EQ(first.GetPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(second.GetPosition(), Vector3(5, 0, 0));
    EXPECT_EQ(first.Clone(&second).GetParent(), &second);
}

TEST_F(Life, ATemplateThatContainsItselfIsReported)
{
    const auto snake = Template::Parse("snake", R"({"name": "snake", "children": [{"template": "snake"}]})");
    // The source is set after parsing, so the inner template is only looked up when a copy is
    // made. It hands out the snake for any name.
    AssetSource::Set([&](const std::string&, const Class&) { return snake.Share(); });
    // The child node itself is made, but its contents are not, which ends the recursion.
    EXPECT_EQ(snake->Instantiate().GetChildCount(), 1u);
    EXPECT_TRUE(HasLogged("template snake: /snake/: snake would contain itself"));
    // The source holds a reference to the local snake and must be gone before the snake is.
    AssetSource::Set(nullptr);
}

TEST_F(Life, APooledNodeIsNobodysUntilItIsTakenAgain)
{
    Tracer& a = Add("a");
    Tracer& b = Add("b");
    a.GetNode().SetActive(true);
    b.GetNode().SetActive(true);
    Step();
    const Ref<Tracer> ref = a;
    const Link<Tracer> link = a;
    a.GetNode().SetActive(false);
    a.GetNode().Retire();
    // Retiring makes a Ref read null as if the node were destroyed, while a Link still holds.
    EXPECT_FALSE(ref);
    EXPECT_TRUE(link);
    Step();
    a.GetNode().Renew();
    a.GetNode().SetActive(true);
    Take();
    Step();
    // A renewed node goes to the end of the order, so b now comes first. It is not started a
    // second time.
    EXPECT_THAT(Take(), ElementsAre("b step", "a step", "b frame", "a frame", "b late", "a late"));

    // Retired before it has started, it starts once it is used.
    Tracer& c = Add("c");
    c.GetNode().SetActive(true);
    c.GetNode().Retire();
    c.GetNode().Renew();
    Take();
    Step();
    EXPECT_THAT(Take(), testing::Contains("c frame"));
}

TEST(World, EndsWithWhoCameLast)
{
    // There is no fixture here to clear the trace.
    trace.clear();
    {
        const Engine::World world;
        auto& service = Node::Create("service").Add<Tracer>();
        auto& user = Node::Create("user").Add<Tracer>();
        user.other = service;
        user.onHook = [&user](const std::string& hook)
        { trace.push_back(hook + (user.other ? " with the service" : " without it")); };
        // Drops the lines from creating the two parts, so only the end of the world is compared.
        trace.clear();
    }
    // The user came last and ends first, so it can still reach the service in both of its hooks.
    // The lines that begin with a space are from Say, as no id was set.
    EXPECT_THAT(trace, ElementsAre(" disabled", "disabled with the service", " destroyed",
                                   "destroyed with the service", " disabled", " destroyed"));
}

TEST(Transform, ComposesPlacesDownTheTree)
{
    const Engine::World world;
    Node& parent = Node::Create("parent");
    Node& child = Node::Create("child", &parent);
    parent.SetPosition({10, 0, 0});
    parent.SetEuler({0, 90, 0});
    parent.SetLocalScale(Vector3(2));
    child.SetLocalPosition({0, 0, 1});
    // The local z of 1 is doubled by the scale, turned to x and added to the parent's 10, which
    // makes 12.
    EXPECT_LT(Distance(child.GetPosition(), {12, 0, 0}), 1e-5f); // left-handed: 90° about y turns z to x
    EXPECT_LT(Distance(child.GetForward(), {1, 0, 0}), 1e-5f);
    EXPECT_LT(Distance(parent.ToLocal(child.GetPosition()), {0, 0, 1}), 1e-5f);
    const Vector3 place = child.GetPosition();
    child.SetParent(nullptr);
    // Leaving the parent keeps the place in the world, so the local values have to be worked out
    // anew; the scale of 2 is kept as well.
    EXPECT_LT(Distance(child.GetPosition(), place), 1e-5f);
    EXPECT_EQ(child.GetScale(), Vector3(2));

    // Each x lies within 90 degrees of level, 300 being -60, so the same angles can come back. At
    // x = 90 the turns about y and z act alike, and the result is expected to put all of it into
    // y.
    for (const Vector3& angles :
         {Vector3(10, 20, 30), Vector3(300, 200, 100), Vector3(0, 359, 0), Vector3(90, 40, 0)})
    {
        EXPECT_LT(Distance(ToEuler(FromEuler(angles)), angles), 0.05f)
            << angles.x << " " << angles.y << " " << angles.z;
    }
    // Turning about x first takes z to -y, which the turn about y leaves alone. The other way
    // round it would end at x.
    EXPECT_LT(Distance(FromEuler({90, 90, 0}) * Vector3(0, 0, 1), {0, -1, 0}), 1e-5f); // x before y
    EXPECT_LT(Distance(LookRotation({1, 0, 0}) * Vector3(0, 0, 1), {1, 0, 0}), 1e-5f);
    // A zero vector has no direction and gives no rotation instead of a division by its length.
    EXPECT_EQ(LookRotation(Vector3(0)), Quaternion(1, 0, 0, 0));
    // The shorter way from 10 to 350 degrees passes 0, so halfway is 0 and not 180.
    EXPECT_NEAR(Angle(Lerp(FromEuler({0, 10, 0}), FromEuler({0, 350, 0}), 0.5f), {1, 0, 0, 0}), 0, 0.05f);
    // A factor of 7 is held at 1 and stops at the target of 40 degrees.
    EXPECT_NEAR(Angle(Lerp(FromEuler({0, 10, 0}), FromEuler({0, 40, 0}), 7), FromEuler({0, 40, 0})), 0,
                0.05f);
}

} // namespace LifeTest
