/*
 * Drives coroutines frame by frame and checks when their parts run, what they wait for and what
 * ends them. The routines of Runner write words with the frame number into trace, or hold a shared
 * token whose use count tells whether a suspended routine still exists. A test starts them on the
 * fixture's runner, advances time with Step, at 0.02 s a frame unless told otherwise, and compares
 * trace, count or log.
 */
#include "tests/support/SteppedWorld.h"

namespace RoutineTest
{

using namespace Engine;
using testing::ElementsAre;

class Runner : public Component
{
public:
    std::vector<std::string> trace;
    void Say(const std::string& what) { trace.push_back(what + "@" + std::to_string(Time::GetFrame())); }

    Routine Blink()
    {
        Say("start");
        co_await WaitSeconds(0.5);
        Say("half");
        co_await WaitSeconds(0);
        Say("next");
        // Nap runs as a routine of its own, and Blink resumes a frame after it has finished:
        // nap@127, then end@128.
        co_await StartRoutine(Nap());
        Say("end");
    }
    Routine Nap()
    {
        co_await NextFrame();
        Say("nap");
    }
    Routine NapInRealTime()
    {
        co_await WaitRealSeconds(0.5);
        Say("awake");
    }
    Routine Until(int frame)
    {
        const auto isDue = [frame] { return Time::GetFrame() >= frame; };
        co_await WaitUntil(isDue);
        Say("due");
        throw std::runtime_error("broken routine");
    }
    // Taking the token by value gives the suspended routine its own copy, which goes when the
    // routine is destroyed.
    Routine Guarded(std::shared_ptr<int> token)
    {
        co_await WaitSeconds(100);
        Say(std::to_string(*token));
    }
    Routine StopMyself()
    {
        co_await NextFrame();
        // This ends the running routine too, but not before its next co_await: the line below
        // still runs, the last one does not.
        StopAllRoutines();
        Say("slice goes on");
        co_await NextFrame();
        Say("never");
    }
};

class Routines : public Testing::SteppedWorld
{
protected:
    Runner& runner = Node::Create("runner").Add<Runner>();
};

TEST_F(Routines, WaitInScaledGameTime)
{
    runner.StartRoutine(runner.Blink());
    EXPECT_THAT(runner.trace, ElementsAre("start@0"));
    Step(10);
    Time::SetScale(std::nanf("")); // as good as 0
    Step(100);
    EXPECT_THAT(runner.trace, ElementsAre("start@0"));
    Time::SetScale(1);
    Step(20);
    // Frames 1 to 10 bring 0.2 s of the half second and frames 111 to 125 the other 0.3. A wait of
    // 0 still costs a frame, hence next@126.
    EXPECT_THAT(runner.trace, ElementsAre("start@0", "half@125", "next@126", "nap@127", "end@128"));
}

TEST_F(Routines, MayWaitInRealTime)
{
    for (const float scale : {0.0f, 4.0f})
    {
        Time::SetScale(scale);
        runner.trace.clear();
        runner.StartRoutine(runner.NapInRealTime());
        // 24 frames are 0.48 s, two more make 0.52. Measured in game time, scale 4 would end the
        // wait after 7 frames.
        Step(24);
        EXPECT_THAT(runner.trace, ElementsAre()) << scale;
        Step(2);
        EXPECT_EQ(runner.trace.size(), 1u) << scale;
    }
    Time::SetScale(1);
}

TEST_F(Routines, StartFromTheFirstHookToTheLast)
{
    class Starter : public Component
    {
    public:
        std::shared_ptr<int> token = std::make_shared<int>(0);

    private:
        void OnCreated() override { StartRoutine(Count()); }
        void OnDestroyed() override { StartRoutine(Count()); }
        Routine Count()
        {
            const auto held = token;
            co_await NextFrame();
            ++*held;
        }
    };
    auto& starter = Node::Create("starter").Add<Starter>();
    const auto token = starter.token;
    Step();
    EXPECT_EQ(*token, 1);
    starter.GetNode().Destroy();
    Step(2);
    EXPECT_EQ(*token, 1);
    // The test's copy is the last one, so nothing started in OnDestroyed still holds the token.
    EXPECT_EQ(token.use_count(), 1);
}

TEST_F(Routines, EndWithTheirComponentAtOnce)
{
    const auto token = std::make_shared<int>(1);
    auto handle = runner.StartRoutine(runner.Guarded(token));
    EXPECT_EQ(token.use_count(), 2);
    runner.StopRoutine(handle);
    EXPECT_EQ(token.use_count(), 1);
    EXPECT_FALSE(handle);

    runner.StartRoutine(runner.Guarded(token), "guard");
    // A name may be shared; stopping it ends both routines.
    runner.StartRoutine(runner.Guarded(token), "guard");
    runner.StopRoutines("guard");
    EXPECT_EQ(token.use_count(), 1);

    runner.StartRoutine(runner.Guarded(token));
    runner.SetEnabled(false); // goes on
    EXPECT_EQ(token.use_count(), 2);
    runner.GetNode().SetActive(false);
    EXPECT_EQ(token.use_count(), 1);
    EXPECT_FALSE(runner.StartRoutine(runner.Guarded(token)));
    EXPECT_EQ(token.use_count(), 1);
}

TEST_F(Routines, ThatFailAreLoggedAndThatStopThemselvesFinishTheirSlice)
{
    runner.StartRoutine(runner.Until(3));
    runner.StartRoutine(runner.StopMyself());
    Step(5);
    // StopMyself also stopped Until(3) in frame 1, so there is no due@3.
    EXPECT_THAT(runner.trace, ElementsAre("slice goes on@1"));
    runner.StartRoutine(runner.Until(7));
    Step(5);
    EXPECT_TRUE(HasLogged("broken routine"));
}

TEST_F(Routines, CallsRepeatUntilStopped)
{
    int calls = 0;
    runner.CallLater(
        0.1f, [&] { ++calls; }, 0.2f, "tick");
    Step(4);
    EXPECT_EQ(calls, 0);
    Step(1);
    EXPECT_EQ(calls, 1);
    Step(20);
    EXPECT_EQ(calls, 3);
    runner.StopRoutines("tick");
    Step(50);
    EXPECT_EQ(calls, 3);

    runner.CallLater(
        0, [&] { ++calls; }, 1);
    Step(1);
    EXPECT_EQ(calls, 4);
    Step(99, 0.3f); // no second is lost to the frames between
    // 99 frames of 0.3 s are 29.7 s. Counting each second anew from the frame of the last call
    // would take 4 frames a call and give only 24.
    EXPECT_EQ(calls, 4 + 29);
}

} // namespace RoutineTest
