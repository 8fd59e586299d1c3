/*
 * Runs state machines and single clips in fixed time steps and checks when their events arrive,
 * which state is current and what the clips do to nodes and fields. Controllers are written as
 * JSON, parsed, and set on a node that is switched on only when complete. Events call methods of a
 * Fighter, found by the names registered at the end, and it records each call with its time in one
 * list that the tests read. A step is 0.02 s unless a test says otherwise, so 50 steps make a
 * second.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/Animation.h"
#include "engine/core/Describe.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;

namespace Testing
{

/// Writes down which calls of the clips arrive, and when.
class Fighter : public Component
{
public:
    void OnAttackAnimationEvent() { Note("hit"); }
    void OnActorActionAudio(int id) { Note("sound " + std::to_string(id)); }
    // Switches its own node off in the middle of the event calls. Death has a second event at the
    // same moment, which must then no longer arrive.
    void OnActorDead()
    {
        Note("dead");
        GetNode().SetActive(false);
    }
    float glow = 0.25f;
    Color tint{1, 1, 1, 1};
    Vector3 aim{0};
    Vector2 size{0};
    int stage = 0;
    bool isLit = false;

    // Writes the time in whole milliseconds, as in "hit 460", so lines can be compared as text
    // without errors from adding up frames.
    void Note(const std::string& what)
    {
        trace.push_back(what + " " + std::to_string(std::lround(Time::Now() * 1000)));
    }

    // Shared by all Fighters and alive beyond a single test, so it has to be cleared before each
    // test, and also between rounds that count from its beginning.
    static inline std::vector<std::string> trace;
};

namespace
{

class AnimatorTest : public SteppedWorld
{
protected:
    AnimatorTest() { Fighter::trace.clear(); }

    // One machine for most of the tests. Idle and Run follow Speed, Attack and BeHit fall back to
    // Idle when their clip has run once, and Death and Ani_Spread_State have no way out of their
    // own. The rules under "any" apply in whichever state is current. Keys begin with their time:
    // [2, 0, 4, 0] is the position (0, 4, 0) at 2 s. Only the moment of the hit can be changed,
    // through hitAt.
    static Held<AnimatorController> Machine(const std::string& hitAt = "0.4")
    {
        return AnimatorController::Parse("fighter", R"({
            "parameters": { "Speed": 0.0, "Isdead": false, "Attack": "trigger", "BeHit": "trigger" },
            "clips": [
                { "name": "Idle", "length": 1, "loop": true },
                { "name": "Run", "length": 0.5, "loop": true, "events": [ { "time": 0.25, "call": "OnActorActionAudio", "value": 7 } ] },
                { "name": "Attack", "length": 1.2, "events": [ { "time": )" +
                                                        hitAt + R"(, "call": "OnAttackAnimationEvent" } ] },
                { "name": "BeHit", "length": 0.3, "events": [ { "time": 0, "call": "OnActorActionAudio", "value": 9 } ] },
                { "name": "Death", "length": 1, "events": [ { "time": 1, "call": "OnActorDead" },
                                                            { "time": 1, "call": "OnAttackAnimationEvent" } ] },
                { "name": "Spread", "length": 2, "fields": [
                    { "type": "Testing.Fighter", "field": "glow", "keys": [[0, 0], [2, 8]] },
                    { "type": "Testing.Fighter", "field": "tint", "keys": [[0, 1, 1, 1, 1], [2, 0, 1, 0, 1]] } ],
                  "tracks": { "Body": { "position": [[0, 0, 0, 0], [2, 0, 4, 0]] } } }
            ],
            "layers": [ { "name": "Base", "start": "Idle",
                "states": [
                    { "name": "Idle", "clip": "Idle", "transitions": [ { "to": "Run", "when": { "Speed": "> 0.1" } } ] },
                    { "name": "Run", "clip": "Run", "transitions": [ { "to": "Idle", "when": { "Speed": "< 0.1" } } ] },
                    { "name": "Attack", "clip": "Attack", "transitions": [ { "to": "Idle", "after": 1 } ] },
                    { "name": "BeHit", "clip": "BeHit", "transitions": [ { "to": "Idle", "after": 1 } ] },
                    { "name": "Death", "clip": "Death" },
                    { "name": "Ani_Spread_State", "clip": "Spread" } ],
                "any": [ { "to": "Death", "when": { "Isdead": true } },
                         { "to": "BeHit", "when": { "BeHit": "set" } },
                         { "to": "Attack", "when": { "Attack": "set" } } ] } ] })");
    }

    // The node stays switched off until child, Fighter and controller are in place, so the first
    // state starts with everything it moves or calls. Body is built at height 1, which tells a
    // body left alone from one that a clip holds at 0.
    Animator& Create(const Held<AnimatorController>& controller = Machine())
    {
        Node& node = Node::Create("fighter", nullptr, false);
        Node::Create("Body", &node).SetLocalPosition({0, 1, 0});
        node.Add<Fighter>();
        auto& animator = node.Add<Animator>();
        animator.SetController(controller);
        node.SetActive(true);
        return animator;
    }
};

using Trace = std::vector<std::string>;

TEST_F(AnimatorTest, MovedEventMovesWhatItTriggersByAsMuch)
{
    std::vector<double> times;
    for (const char* hitAt : {"0.4", "0.9"})
    {
        Fighter::trace.clear();
        Animator& animator = Create(Machine(hitAt));
        Step(3);
        const double start = Time::Now();
        animator.SetTrigger("Attack");
        // Two seconds, longer than the whole attack of 1.2 s, so a hit that came twice would be
        // counted too.
        Step(100);
        ASSERT_EQ(Fighter::trace.size(), 1u);
        // Cuts off "hit " and turns milliseconds into seconds since the trigger was set. The
        // second round starts later on the same clock, hence the subtraction.
        times.push_back(std::stod(Fighter::trace[0].substr(4)) / 1000 - start);
        animator.GetNode().Destroy();
    }
    // The trigger is set after a frame and taken in the next one.
    EXPECT_NEAR(times[0], 0.42, 1e-9);
    EXPECT_NEAR(times[1] - times[0], 0.5, 1e-9);
}

TEST_F(AnimatorTest, ClipsThatFollowEachOtherKeepTimeAtAnyFrameRate)
{
    // An attack of 1.2 s, then idle, then running from the frame in which its speed is seen.
    for (const float frameTime : {0.02f, 1.0f / 60, 1.0f / 30, 0.1f})
    {
        Fighter::trace.clear();
        Animator& animator = Create();
        animator.Play("Attack");
        animator.SetFloat("Speed", 1);
        const double start = Time::Now();
        Step(static_cast<int>(std::lround(2 / frameTime)), frameTime);
        ASSERT_GE(Fighter::trace.size(), 3u) << frameTime;
        // The hit comes at 0.4 s. The attack ends at 1.2 s, and the sound of Run lies 0.25 s into
        // its clip, which gives 1.45 s. The clip loops every 0.5 s, so the next sound is due at
        // 1.95 s. Time left over in the frame where a clip ends must carry on into the next one,
        // or long frames would add up to a growing delay.
        const std::array<double, 3> due{0.4, 1.45, 1.95};
        for (size_t i = 0; i < due.size(); ++i)
        {
            const std::string& line = Fighter::trace[i];
            const double time = std::stod(line.substr(line.rfind(' '))) / 1000 - start;
            // Nothing may come early, apart from the rounding to milliseconds.
            EXPECT_GE(time, due[i] - 0.001) << frameTime << " " << line;
            // One frame until the event is seen, and one until running begins.
            EXPECT_LE(time, due[i] + 2 * static_cast<double>(frameTime)) << frameTime << " " << line;
        }
        animator.GetNode().Destroy();
    }
}

TEST_F(AnimatorTest, ParametersLeadFromStateToState)
{
    Animator& animator = Create();
    // A name that does not exist, or a parameter of another type, changes nothing: the machine
    // stays in Idle and, as the count further down shows, gains no parameter.
    animator.SetTrigger("NoSuchTrigger");
    animator.SetBool("Attack", true); // of another type
    animator.Play("NoSuchState");
    Step();
    EXPECT_EQ(animator.GetCurrentState().name, "Idle");

    animator.SetFloat("Speed", 1);
    EXPECT_EQ(animator.GetCurrentState().name, "Idle"); // until the next turn
    Step();
    EXPECT_EQ(animator.GetCurrentState().name, "Run");

    animator.SetTrigger("BeHit");
    Step();
    EXPECT_EQ(animator.GetCurrentState().name, "BeHit");
    // Two steps were spent on Idle and Run, so the third, at 60 ms, enters BeHit and already calls
    // the event at time 0.
    EXPECT_EQ(Fighter::trace.back(), "sound 9 60"); // at its very start
    EXPECT_FLOAT_EQ(animator.GetCurrentState().length, 0.3f);
    // A tenth of a second into a clip of 0.3 s, so BeHit is still current and has to be restarted
    // from within itself.
    Step(5);
    animator.SetTrigger("BeHit"); // begins again
    Step();
    EXPECT_EQ(animator.GetCurrentState().normalizedTime, 0);

    // A trigger that is taken back before the next step was never seen by the machine.
    animator.SetTrigger("Attack");
    animator.ResetTrigger("Attack");
    Step();
    EXPECT_EQ(animator.GetCurrentState().name, "BeHit");

    animator.SetBool("Isdead", true);
    // The first step enters Death at time 0 and the other nine add 0.18 s of a clip one second
    // long. If Isdead, which stays true, led into Death again at each step, the time would remain
    // 0.
    Step(10);
    EXPECT_EQ(animator.GetCurrentState().name, "Death");
    EXPECT_FLOAT_EQ(animator.GetCurrentState().normalizedTime, 0.18f); // the bool doesn't restart it

    ASSERT_EQ(animator.GetParameters().size(), 4u);
    animator.ResetParameters();
    EXPECT_FALSE(animator.GetBool("Isdead"));
    EXPECT_EQ(animator.GetFloat("Speed"), 0);
}

TEST_F(AnimatorTest, ASilencedStateCallsNothingAndTheNextOneDoes)
{
    Animator& animator = Create();
    animator.SetTrigger("Attack");
    // The attack begins in the first step and has run 0.28 s after fifteen, short of its hit at
    // 0.4 s. The ten steps after Silence take it to 0.48 s, past the hit.
    Step(15);
    animator.Silence();
    Step(10);
    EXPECT_TRUE(Fighter::trace.empty());
    animator.SetTrigger("BeHit");
    Step(2);
    // The silence belongs to the state that was current, not to the animator: BeHit is heard
    // again.
    EXPECT_EQ(Fighter::trace.size(), 1u);
}

TEST_F(AnimatorTest, CallThatSwitchesTheModelOffEndsItsEvents)
{
    Animator& animator = Create();
    animator.SetBool("Isdead", true);
    Step(60);
    // Death is entered at 20 ms and its events are due a second later. The hit at the same time is
    // missing because the first call switched the node off.
    EXPECT_EQ(Fighter::trace, Trace{"dead 1020"});

    // Switched on again it begins anew.
    animator.GetNode().SetActive(true);
    Step();
    EXPECT_EQ(animator.GetCurrentState().name, "Idle");
    EXPECT_FALSE(animator.GetBool("Isdead"));
}

TEST_F(AnimatorTest, ImpossibleTimesAndSpeedsEnd)
{
    Animator& animator = Create();
    // Keeps the machine in Run, which it would leave for Idle at a speed below 0.1.
    animator.SetFloat("Speed", 1);
    animator.Play("Run", 0, std::numeric_limits<float>::quiet_NaN());
    Step(2);
    EXPECT_EQ(animator.GetCurrentState().name, "Run");
    // At 1e12 one frame covers 2e10 s of a clip of 0.5 s. Calling the sound for each of those
    // passes would hardly ever end, so the calls must be bounded, and infinity and NaN must
    // neither hang the animator nor spoil it for later.
    for (const float speed :
         {1e12f, 3e38f, std::numeric_limits<float>::infinity(), std::numeric_limits<float>::quiet_NaN()})
    {
        animator.speed = speed;
        Step(3);
    }
    EXPECT_LE(Fighter::trace.size(), 2000u);
    animator.speed = 1;
    animator.Play("Run");
    Fighter::trace.clear();
    Step(50);
    // One second of Run at normal speed again, with sounds at 0.25 s and 0.75 s.
    EXPECT_EQ(Fighter::trace.size(), 2u);
}

TEST_F(AnimatorTest, SpeedZeroHoldsAPlayedStateAtItsTime)
{
    Animator& animator = Create();
    Node& body = *animator.GetNode().FindChild("Body");
    // With no time passing no transition is taken either, but a state that is played still shows
    // its pose. So progress can be set by hand, as long as speed is 0.
    animator.speed = 0;
    for (const float progress : {0.5f, 0.25f, -0.5f, 1.5f})
    {
        animator.Play("Ani_Spread_State", 0, progress);
        animator.SetTrigger("Attack"); // waits
        Step(3);
        EXPECT_EQ(animator.GetCurrentState().name, "Ani_Spread_State");
        // The time is reported as it was given, even -0.5 or 1.5. Only the pose is held to the
        // ends of the clip.
        EXPECT_FLOAT_EQ(animator.GetCurrentState().normalizedTime, progress);
        const float at = std::clamp(progress, 0.0f, 1.0f);
        // Between two keys values ease in and out instead of running straight. At 0.25 the share
        // is 0.0625 * 2.5 = 0.15625, which puts Body at 0.625 and glow at 1.25.
        const float share = at * at * (3 - 2 * at);
        EXPECT_FLOAT_EQ(body.GetLocalPosition().y, 4 * share);
        EXPECT_FLOAT_EQ(animator.Get<Fighter>()->glow, 8 * share);
        EXPECT_EQ(animator.Get<Fighter>()->tint, (Color{1 - share, 1, 1 - share, 1}));
    }
    // The trigger set while the speed was 0 has been kept and is taken in the first step that
    // moves.
    animator.speed = 2;
    Step();
    EXPECT_EQ(animator.GetCurrentState().name, "Attack");
    Step(10);
    // Twelve steps at speed 0 and one to enter Attack make 260 ms, and ten more at double speed
    // reach the hit.
    EXPECT_EQ(Fighter::trace, Trace{"hit 460"});   // 0.4 s of the clip in 0.2 s
    EXPECT_FLOAT_EQ(body.GetLocalPosition().y, 1); // a clip without a track for it leaves it as it was built
    // Fields, too, return to what they held before the clip took them over.
    EXPECT_EQ(animator.Get<Fighter>()->glow, 0.25f);
}

// The state takes its speed from a parameter at each step, so the number can turn the clip round
// or hold it. Unlike a fixed speed of 0 in the controller, which is refused, a parameter may be 0.
TEST_F(AnimatorTest, ANumberDrivesAStateForwardsAndBack)
{
    Animator& animator = Create(AnimatorController::Parse("area", R"({
        "parameters": { "Speed": 1.0 },
        "clips": [ { "name": "Fill", "length": 2, "tracks": { "Body": { "position": [[0, 0, 0, 0], [2, 0, 4, 0]] } },
                     "events": [ { "time": 0.5, "call": "OnAttackAnimationEvent" } ] } ],
        "layers": [ { "name": "Base", "start": "Fill", "states": [ { "name": "Fill", "clip": "Fill", "speedBy": "Speed" } ] } ] })"));
    const auto height = [&] { return animator.GetNode().FindChild("Body")->GetLocalPosition().y; };
    Step(50);
    // One second is half of the clip, and the eased curve passes through exactly half the height
    // there.
    EXPECT_NEAR(height(), 2, 0.01);
    animator.SetFloat("Speed", -2);
    // Half a second at -2 takes back the whole second and ends at the start of the clip.
    Step(25);
    EXPECT_NEAR(height(), 0, 0.01);
    EXPECT_EQ(Fighter::trace.size(), 1u); // none on the way back
    animator.SetFloat("Speed", 1);
    Step(50);
    // Going forwards again it passes 0.5 s a second time and calls again.
    EXPECT_EQ(Fighter::trace.size(), 2u);
    animator.Play("Fill", 0, 0.75f);
    animator.SetFloat("Speed", 0);
    Step(25);
    // At 0.75 the share is 0.5625 * 1.5 = 0.84375, and four times that is 3.375. With a speed of 0
    // it stays there for all 25 steps.
    EXPECT_NEAR(height(), 3.375, 0.01);
}

TEST_F(AnimatorTest, StateIsKnownAtOnceAndPlayedByItsHash)
{
    Animator& animator = Create();
    const int idle = animator.GetCurrentState().fullPathHash;
    // The hash is taken from layer and state together, joined by a dot. Play accepts that path as
    // well as the bare name of the state.
    EXPECT_EQ(idle, AnimatorController::Hash("Base.Idle"));
    animator.Play("Base.Attack");
    EXPECT_EQ(animator.GetCurrentState().name, "Attack");

    animator.SetEnabled(false);
    // An animator that is disabled stands still, but it can be told to play something else, which
    // then starts from 0 when it is enabled.
    Step(50);
    EXPECT_EQ(animator.GetCurrentState().normalizedTime, 0);
    animator.Play(idle);
    animator.SetEnabled(true);
    Step(2);
    EXPECT_EQ(animator.GetCurrentState().name, "Idle");
    EXPECT_FLOAT_EQ(animator.GetCurrentState().normalizedTime, 0.04f);
}

TEST_F(AnimatorTest, SingleClipsPlayWithoutAStateMachine)
{
    Node& node = Node::Create("chest", nullptr, false);
    node.Add<Fighter>();
    Node& lid = Node::Create("Lid", &node);
    auto& animation = node.Add<Animation>();
    // Open states no length, so its last key, at 0.2 s, sets it. As the first clip of the list it
    // starts by itself when the node is switched on.
    animation.SetClips(
        {AnimationClip::Parse("Open", R"({ "events": [ { "time": 0.1, "call": "OnAttackAnimationEvent" } ],
                            "tracks": { "Lid": { "position": [[0, 0, 0, 0], [0.2, 0, 1, 0]] } } })"),
         AnimationClip::Parse("Shut", R"({ "length": 0.1 })")});
    node.SetActive(true);
    EXPECT_TRUE(animation.IsPlaying("Open"));
    Step(11);
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_EQ(lid.GetLocalPosition().y, 1); // stays open
    EXPECT_EQ(Fighter::trace, Trace{"hit 100"});
    EXPECT_FALSE(animation.Play("NoSuchClip"));
    EXPECT_TRUE(animation.Play("Shut"));
    Step(2);
    // Shut has no track for the lid, so the lid goes back to where it was built rather than
    // staying where Open left it.
    EXPECT_EQ(lid.GetLocalPosition().y, 0);
}

TEST_F(AnimatorTest, AClipThatWasUnloadedLeavesTheOthersPlaying)
{
    Node& node = Node::Create("chest");
    Node& lid = Node::Create("Lid", &node);
    // The test holds the clip itself in order to unload it while the animation is playing it.
    const Held<AnimationClip> gone = AnimationClip::Parse("Gone", R"({ "length": 1 })");
    auto& animation = node.Add<Animation>();
    animation.SetClips({gone, AnimationClip::Parse("Open", R"({
        "tracks": { "Lid": { "position": [[0, 0, 0, 0], [0.1, 0, 1, 0]] } } })")});
    animation.Play("Gone");
    gone->Unload();
    EXPECT_FALSE(animation.IsPlaying());
    animation.Play("Open");
    Step(10);
    EXPECT_EQ(lid.GetLocalPosition().y, 1);
}

// Compares two animators that run the same controller in step: one has its upper layer at weight 0
// and so shows the lowest layer alone, the other mixes both. After the first second Rise stands at
// 0.28, and a quarter of the way from there to 20 gives 5.21.
TEST_F(AnimatorTest, HigherLayersCoverTheLowestByTheirWeight)
{
    const auto layers = AnimatorController::Parse("layers", R"({
        "clips": [ { "name": "Rise", "length": 10, "tracks": { "Body": { "position": [[0, 0, 0, 0], [10, 0, 10, 0]] } } },
                   { "name": "High", "length": 10, "tracks": { "Body": { "position": [[0, 0, 20, 0]] } } } ],
        "layers": [ { "name": "Base", "start": "Rise", "states": [ { "name": "Rise", "clip": "Rise" } ] },
                    { "name": "Over", "weight": 0.25, "start": "High",
                      "states": [ { "name": "High", "clip": "High" } ] } ] })");
    const auto getHeight = [](const Animator& animator)
    { return animator.GetNode().FindChild("Body")->GetLocalPosition().y; };
    Animator& animator = Create(layers);
    EXPECT_EQ(animator.GetLayerWeight(1), 0.25f);
    Animator& uncovered = Create(layers);
    uncovered.SetLayerWeight(1, 0);
    // Nothing lies below the lowest: its own weight neither stops nor weakens it.
    for (const auto& [lowest, over] :
         {std::pair(1.0f, 0.25f), {0.0f, 0.0f}, {0.5f, 0.0f}, {0.0f, 0.5f}, {1.0f, 0.75f}, {0.0f, 1.0f}})
    {
        animator.SetLayerWeight(0, lowest);
        animator.SetLayerWeight(1, over);
        Step(50);
        const float low = getHeight(uncovered);
        EXPECT_NEAR(getHeight(animator), low + (20 - low) * over, 0.001f) << lowest << ", " << over;
    }
    // Six rounds of 50 steps make 6 s of 10. The share at 0.6 is 0.36 * 1.8 = 0.648, of a height
    // of 10.
    EXPECT_NEAR(getHeight(uncovered), 6.48f, 0.001f); // it has risen all the while
}

// Stage 1 meets none of the three conditions, so the machine stays in First. Each later number
// meets exactly one, and the rules apply from whatever state the number before it led to.
TEST_F(AnimatorTest, NumbersChooseBetweenStates)
{
    Animator& animator = Create(AnimatorController::Parse("stages", R"({
        "parameters": { "Stage": 1 }, "clips": [ { "name": "A", "length": 1 } ],
        "layers": [ { "name": "Base", "start": "First", "states": [
            { "name": "First", "clip": "A" }, { "name": "Second", "clip": "A" }, { "name": "Later", "clip": "A" },
            { "name": "None", "clip": "A" } ],
            "any": [ { "to": "Second", "when": { "Stage": "= 2" } }, { "to": "Later", "when": { "Stage": "> 2" } },
                     { "to": "None", "when": { "Stage": "< 1" } } ] } ] })"));
    EXPECT_EQ(animator.GetInt("Stage"), 1);
    std::string names;
    for (const int stage : {1, 2, 3, 0})
    {
        animator.SetInt("Stage", stage);
        Step();
        names += animator.GetCurrentState().name + " ";
    }
    EXPECT_EQ(names, "First Second Later None ");
    EXPECT_EQ(animator.GetInt("Stage"), 0);
    EXPECT_EQ(animator.GetCurrentState(1).name, ""); // there is no such layer
}

TEST_F(AnimatorTest, ClipsChangeFieldsOfEachKind)
{
    Node& node = Node::Create("lamp", nullptr, false);
    const auto& lamp = node.Add<Fighter>();
    // Writes a track from noughts at 0 s to the given end at 1 s. The first key has four numbers
    // for every kind of field, and those a smaller field has no use for do no harm.
    const auto field = [](const char* name, const char* end)
    {
        return Concat(R"({ "type": "Testing.Fighter", "field": ")", name, R"(", "keys": [[0, 0, 0, 0], [1, )",
                      end, "]] }");
    };
    node.Add<Animation>().SetClips({AnimationClip::Parse(
        "Grow", Concat(R"({ "length": 1, "tracks": { "Lost": { "position": [[0, 0, 0, 0]] } }, "fields": [ )",
                       field("aim", "1, 2, 3"), ", ", field("size", "4, 5"), ", ", field("stage", "6"), ", ",
                       field("isLit", "2"), ", ", field("name", "1"), " ] }"))});
    node.SetActive(true);
    // Halfway the share is one half: stage stands at 3 of 6, and isLit at 1 of 2, which reads as
    // true. The track for Lost and the field name find nothing to change. Both are logged, and the
    // rest of the clip plays on.
    Step(25); // half of it
    EXPECT_LT(Distance(lamp.aim, Vector3(0.5f, 1, 1.5f)), 0.001f);
    EXPECT_LT(Distance(Vector3(lamp.size, 0), Vector3(2, 2.5f, 0)), 0.001f);
    EXPECT_EQ(lamp.stage, 3);
    EXPECT_TRUE(lamp.isLit);
    EXPECT_TRUE(HasLogged("a clip changes name of a Testing.Fighter, which lamp does not have"));
    EXPECT_TRUE(HasLogged("a clip moves Lost, which lamp does not have"));
}

TEST_F(AnimatorTest, BrokenControllersSayWhatIsWrong)
{
    // Ends in a comma, so that it fits between an opening brace and the layers or parameters that
    // follow.
    const std::string clip = R"("clips": [ { "name": "A", "length": 1 } ], )";
    // Each text has one mistake, paired with a piece of the message it must cause. In the last
    // cases a position of three numbers lacks one, since time comes first, and two keys that share
    // the time 1 count as out of order.
    const std::pair<std::string, std::string> cases[] = {
        {"{", "fighter"},
        {"{}", "no layer"},
        {R"({"clips": [ { "name": "A" } ] })", "no length"},
        {R"({"clips": [ { "name": "A", "length": 1, "events": [ { "time": 2, "call": "B" } ] } ] })",
         "outside"},
        {"{" + clip +
             R"("layers": [ { "name": "L", "start": "S", "states": [ { "name": "S", "clip": "B" } ] } ] })",
         "no clip B"},
        {"{" + clip +
             R"("layers": [ { "name": "L", "start": "T", "states": [ { "name": "S", "clip": "A" } ] } ] })",
         "no state T"},
        {"{" + clip + R"("layers": [ { "name": "L", "start": "S", "states": [ { "name": "S", "clip": "A",
            "transitions": [ { "to": "S", "when": { "X": "set" } } ] } ] } ] })",
         "no parameter X"},
        {"{" + clip +
             R"("layers": [ { "name": "L", "start": "S", "states": [ { "name": "S", "clip": "A", "speed": 0 } ] } ] })",
         "the speed of state S"},
        {"{" + clip + R"("layers": [ { "name": "L", "start": "S", "states": [ { "name": "S", "clip": "A",
            "transitions": [ { "to": "S" } ] } ] } ] })",
         "neither"},
        {"{" + clip +
             R"("parameters": { "X": 1 }, "layers": [ { "name": "L", "start": "S", "states": [ { "name": "S", "clip": "A",
            "transitions": [ { "to": "S", "when": { "X": "~ 2" } } ] } ] } ] })",
         "no test for X: ~ 2"},
        {R"({"clips": [ { "name": "A", "tracks": { "B": { "position": [[1, 2, 3]] } } } ] })",
         "wrong count of numbers"},
        {R"({"clips": [ { "name": "A", "tracks": { "B": { "scale": [[1, 2, 3, 4], [1, 2, 3, 4]] } } } ] })",
         "order of time"},
        {R"({"clips": [ { "name": "A", "tracks": { "B": { "scale": [["x", 2, 3, 4]] } } } ] })",
         "a number is wanted"},
    };
    for (const auto& [text, reason] : cases)
    {
        // Without this the message of an earlier case could pass for that of the present one.
        log.clear();
        EXPECT_EQ(AnimatorController::Parse("fighter", text), nullptr) << text;
        EXPECT_TRUE(HasLogged(reason)) << text << " " << testing::PrintToString(log);
    }
}

} // namespace

} // namespace Testing

// Clips know fields and methods only by the strings given here, and the type as "Testing.Fighter".
// A name that is changed must be changed in the JSON above as well, or the clip will no longer
// find it.
DESCRIBE(Testing::Fighter, Engine::Component)
{
    Field("glow", &Self::glow);
    Field("tint", &Self::tint);
    Field("aim", &Self::aim);
    Field("size", &Self::size);
    Field("stage", &Self::stage);
    Field("isLit", &Self::isLit);
    Method("OnAttackAnimationEvent", &Self::OnAttackAnimationEvent);
    Method("OnActorActionAudio", &Self::OnActorActionAudio);
    Method("OnActorDead", &Self::OnActorDead);
}
