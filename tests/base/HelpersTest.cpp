/*
 * Checks the small helpers that the rest of the client leans on: rounding, geometry on the ground
 * plane, lookups by quality and code, texts, easing curves, containers, single instances and work
 * done once a frame. Most tests call static functions and compare them with numbers worked out by
 * hand. Those about components create a node, add the component and call Step to let a frame pass.
 * Some helpers keep static state, such as the language and the queue of actions for the main
 * thread.
 */
#include "client/base/ABMultimap.h"
#include "client/base/BaseSingle.h"
#include "client/base/CircleQueue.h"
#include "client/base/ComponentBaseSingle.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/GroundPlane.h"
#include "client/base/IllegalCharacterFilter.h"
#include "client/base/Language.h"
#include "client/base/LumoplayStack.h"
#include "client/base/LumoTween.h"
#include "client/base/Numbers.h"
#include "client/base/TavEventArgs.h"
#include "client/base/UpdateSimulator.h"
#include "client/config/NumberTexts.h"
#include "client/records/AppearanceCode.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/ui/labels/QualityLooks.h"
#include "engine/core/Describe.h"
#include "tests/support/SteppedWorld.h"

#include <thread>

namespace HelpersTest
{

using namespace Client;
using testing::ElementsAre;

class Helpers : public Testing::SteppedWorld
{
};

// Passes itself as the template argument, so that the base can look for this very type in the
// scene.
struct Single : ComponentBaseSingle<Single>
{
};

TEST_F(Helpers, NumbersAreRoundedEachInItsOwnWay)
{
    // A half goes away from zero here: -12.5 tenths become -13.
    EXPECT_FLOAT_EQ(Numbers::FormatFloat(-1.25f, 1), -1.3f);
    // Ten times 1e18 doesn't fit into a signed 64-bit integer, so the largest one, about 9.22e18,
    // is divided by 10 instead.
    EXPECT_FLOAT_EQ(Numbers::FormatFloat(1e18f, 1), 9.2233718e17f); // saturates
    // Here a half goes to the even neighbour: 2.5 tenths become 2, and 3.5 become 4.
    EXPECT_FLOAT_EQ(Numbers::FormatFloatByRoundMode(0.25f, 1), 0.2f);
    EXPECT_FLOAT_EQ(Numbers::FormatFloatByRoundMode(0.35f, 1), 0.4f);
    EXPECT_EQ(Numbers::FormatAttributesValue(2.5f, 1), 3);
    EXPECT_EQ(Numbers::FormatAttributesValue(2.5f, 5), 0);
    EXPECT_THROW(Numbers::FormatFloat(1, 7), std::out_of_range);
    // Fractions are cut towards zero, not rounded.
    EXPECT_THAT(Numbers::ConvertFloatArrayToIntArray({-1.9f, 1.9f}), ElementsAre(-1, 1));
    EXPECT_FLOAT_EQ(Numbers::ConvertJsondataToFloat("1.5"), 1.5f);
    EXPECT_THROW(Numbers::ConvertJsondataToDouble("much"), std::invalid_argument);
}

TEST_F(Helpers, GeometryLiesOnTheGround)
{
    // The heights 5 and -2 don't count, which leaves the sides 3 and 4 and so a distance of 5.
    EXPECT_FLOAT_EQ(GroundPlane::DistanceForXZ({0, 5, 0}, {3, -2, 4}), 5);
    // The distance is cut to tenths: rounding would make 0.2 of 0.15.
    EXPECT_FLOAT_EQ(GroundPlane::DistanceForXZ({0, 0, 0}, {0.15f, 0, 0}), 0.1f);
    // Without the heights, the way from the second point to the first runs along +x, a quarter
    // turn about the y axis.
    EXPECT_NEAR(Engine::ToEuler(GroundPlane::LookRotationForXZ({5, 9, 0}, {0, 1, 0})).y, 90, 1e-4);
    // Both points lie on the same spot of the ground, so there is no direction to look in, and the
    // answer is no rotation at all.
    EXPECT_EQ(GroundPlane::LookRotationForXZ({1, 2, 1}, {1, 7, 1}), Engine::Quaternion(1, 0, 0, 0));
    EXPECT_NEAR(GroundPlane::AngleForXZ({0, 3, 1}, {1, -3, 0}), 90, 1e-4);
    EXPECT_EQ(GroundPlane::CrossForXZ({1, 0, 0}, {0, 0, 1}), Engine::Vector3(0, -1, 0));
}

TEST_F(Helpers, QualitiesHaveTheirFramesAndColours)
{
    EXPECT_EQ(QualityLooks::GetHeroBorder(9), "hero_purple2");
    EXPECT_EQ(QualityLooks::GetNameQuality(9), "+2");
    EXPECT_EQ(QualityLooks::GetBorderBG(9), "bg_purple");
    EXPECT_EQ(QualityLooks::GetBorderBG(15), "bg_white");
    EXPECT_THROW(QualityLooks::GetHeroBorder(0), std::out_of_range);
    // The colour is held in the thousands of the code and the effect in its last three digits:
    // 1005007 gives 5 and 7. The shorter 999999 has no effect, although it ends in 999.
    EXPECT_EQ(AppearanceCode::GetColorIdWithCode(1005007), 5);
    EXPECT_EQ(AppearanceCode::GetSpecialEffectIdWithCode(1005007), 7);
    EXPECT_EQ(AppearanceCode::GetSpecialEffectIdWithCode(999999), 0);
    // The scale is twice the radius, but it stops growing: a radius of 2 gives 3 and not 4.
    for (const auto& [radius, scale] : std::map<float, float>{{0.3f, 0.6f}, {0.5f, 1}, {0.9f, 1.8f}, {2, 3}})
    {
        EXPECT_FLOAT_EQ(ParticleScaler::GetParticleFxScale(radius), scale);
    }
}

TEST_F(Helpers, TextsOfPlayersAndClocks)
{
    // Seconds are cut, so 59.9 is not yet a minute. The hours appear once there are any: 3725
    // seconds are 1 hour, 2 minutes and 5 seconds.
    EXPECT_EQ(NumberTexts::FormatDurationToMinute(59.9f), "00:59");
    EXPECT_EQ(NumberTexts::FormatDurationToMinute(3725), "01:02:05");
    Language::type = Language::LanguageType::EN_US;
    EXPECT_EQ(NumberTexts::FormatNumber(999), "999");
    // The same price factor of 0.8 reads as 20 percent off in English and as 8 tenths to pay in
    // Chinese.
    EXPECT_EQ(NumberTexts::FormatDiscount(0.8f), "-20");
    Language::type = Language::LanguageType::ZH_CN;
    EXPECT_EQ(NumberTexts::FormatNumber(9999), "9999");
    EXPECT_EQ(NumberTexts::FormatDiscount(0.8f), "8");
    // The first text ends in a four-byte UTF-8 character. The three-byte characters and the line
    // break of the second must not be taken for an emoji.
    EXPECT_TRUE(IllegalCharacterFilter::ContainsEmoji("hi \xF0\x9F\x98\x80"));
    EXPECT_FALSE(IllegalCharacterFilter::ContainsEmoji("\xE8\x8B\xB1\xE9\x9B\x84\n"));
    // Punctuation may stand beside a letter, but a text of nothing else is refused, as is an empty
    // one.
    EXPECT_TRUE(IllegalCharacterFilter::CheckIsLegal("a!"));
    EXPECT_FALSE(IllegalCharacterFilter::CheckIsLegal("!?\xE3\x80\x82"));
    EXPECT_FALSE(IllegalCharacterFilter::CheckIsLegal(""));
}

TEST_F(Helpers, EasingRunsFromStartToEnd)
{
    using T = LumoTween;
    // Goes through the curves by number, so the types from QUAD to BOUNCE and the directions from
    // EASEIN to EASEINOUT must stay without gaps.
    for (int type = T::QUAD; type <= T::BOUNCE; ++type)
    {
        for (int direction = T::EASEIN; direction <= T::EASEINOUT; ++direction)
        {
            // Starts at 10 and changes by 4 within a time of 2, so it has to end at 14.
            const auto at = [&](float t) {
                return T::TweenRun(static_cast<T::Type>(type), static_cast<T::Direction>(direction), t, 10, 4,
                                   2);
            };
            EXPECT_NEAR(at(0), 10, 1e-4) << type << direction;
            EXPECT_NEAR(at(2), 14, 1e-4) << type << direction;
            // A time past the end gives the end value and does not run on.
            EXPECT_EQ(at(9), at(2)) << type << direction;
        }
    }
    // The linear ones don't follow the rule of the loop above: easing in stands at 14 at time 0,
    // and easing in and out reaches 14 at half time and is back at 10 at the end.
    EXPECT_EQ(T::LinearEaseIn(0, 10, 4, 2), 14);
    EXPECT_EQ(T::LinearEaseInOut(1, 10, 4, 2), 14);
    EXPECT_EQ(T::LinearEaseInOut(2, 10, 4, 2), 10);
    // 1.5 of 2 lies in the second half: 0.5 * ((1.5 - 2)^3 + 2) = 0.9375.
    EXPECT_NEAR(T::CubicEaseInOut(1.5f, 0, 1, 2), 0.9375f, 1e-6);
    EXPECT_NEAR(T::BounceEaseOut(1.5f / 2.75f, 0, 1, 1), 0.75f, 1e-6);
    // This curve first swings back, so a quarter of the way in it is still below its start.
    EXPECT_NEAR(T::BackEaseInOut(0.25f, 0, 1, 1), -0.0996819f, 1e-6);
    // At 0.3 the swing is 2^-3 below the goal: 1 - 0.125 = 0.875.
    EXPECT_NEAR(T::ElasticEaseOut(0.3f, 0, 1, 1), 0.875f, 1e-5);
    EXPECT_NEAR(T::ElasticEaseOut(2, 0, 1, 1), 1, 1e-6);
    // A duration of 0 ends at once and must not lead to a division by it.
    EXPECT_EQ(T::QuadEaseIn(0, 10, 4, 0), 14);
    // Each at its half: the further it is from a straight line, the later it comes.
    const std::tuple<float (*)(float, float, float, float), T::Type, float> curves[] = {
        {&T::QuadEaseIn, T::QUAD, 0.25f},         {&T::CubicEaseIn, T::CUBIC, 0.125f},
        {&T::QuartEaseIn, T::QUART, 0.0625f},     {&T::QuintEaseIn, T::QUINT, 0.03125f},
        {&T::SineEaseIn, T::SINE, 0.2928932f},    {&T::ExpoEaseIn, T::EXPO, 0.03125f},
        {&T::CircleEaseIn, T::CIRCLE, 0.1339746f}};
    for (const auto& [curve, type, half] : curves)
    {
        EXPECT_NEAR(curve(0.5f, 0, 1, 1), half, 2e-3f) << type;
        // Exact equality shows that TweenRun hands over to this very function and has no formula
        // of its own.
        EXPECT_EQ(curve(0.5f, 0, 1, 1), T::TweenRun(type, T::EASEIN, 0.5f, 0, 1, 1)) << type;
    }
    // One time from each half, since easing in and out uses a different formula on either side of
    // the middle.
    for (const float t : {0.2f, 0.7f})
    {
        EXPECT_EQ(T::ElasticEaseIn(t, 0, 1, 1), T::TweenRun(T::ELASTIC, T::EASEIN, t, 0, 1, 1));
        EXPECT_EQ(T::ElasticEaseInOut(t, 0, 1, 1), T::TweenRun(T::ELASTIC, T::EASEINOUT, t, 0, 1, 1));
        EXPECT_EQ(T::QuartEaseOut(t, 0, 1, 1), T::TweenRun(T::QUART, T::EASEOUT, t, 0, 1, 1));
        EXPECT_EQ(T::SineEaseInOut(t, 0, 1, 1), T::TweenRun(T::SINE, T::EASEINOUT, t, 0, 1, 1));
    }
    // A number that stands for no curve leaves the value at its start.
    EXPECT_EQ(T::TweenRun(static_cast<T::Type>(11), T::EASEIN, 1, 10, 4, 2), 10);
}

TEST_F(Helpers, ContainersKeepTheirRules)
{
    LumoplayStack<std::string> stack;
    stack.Push("a");
    stack.Push("b");
    // Pushing what is already there moves it to the top, so "a" is counted once and comes out
    // before "b".
    stack.Push("a");
    EXPECT_EQ(stack.Count(), 2);
    EXPECT_EQ(stack.Pop(), "a");
    EXPECT_EQ(stack.Pop(), "b");
    EXPECT_THROW(stack.Pop(), std::out_of_range);

    TavNotification::EventData data;
    data.SetValue("who", Engine::ToValue(1));
    data.SetValue("where", Engine::ToValue(2));
    data.SetValue("who", Engine::ToValue(3));
    EXPECT_EQ(data.GetValue("who").AsInt(), 3);
    // Setting "who" twice left one entry, so a single removal is enough and the old value does not
    // come back.
    data.Remove("who");
    EXPECT_FALSE(data.Has("who"));
    EXPECT_TRUE(data.Has("where"));

    CircleQueue<int> queue;
    int taken = 0;
    // EnQueue answers false once the queue is full, which ends the loop. Taking one out then makes
    // room for one more.
    while (queue.EnQueue(taken))
    {
        ++taken;
    }
    EXPECT_EQ(taken, 65535);
    EXPECT_TRUE(queue.DeQueue());
    EXPECT_TRUE(queue.EnQueue(0));
    EXPECT_EQ(queue.Count(), 65535);

    ABMultimap<std::string, int> map;
    map.Add("x", 1);
    map.Add("x", 2);
    EXPECT_THAT(map["x"], ElementsAre(1, 2));
    // A position past the end gives an empty key, whereas removing an unknown key throws.
    EXPECT_EQ(map.GetKeyAt(5), "");
    EXPECT_THROW(map.RemoveKey("y"), std::out_of_range);
    EXPECT_TRUE(map.RemoveKey("x"));
}

TEST_F(Helpers, TheFirstCallersShareOneInstance)
{
    struct Only : BaseSingle<Only>
    {
        // The slow constructor keeps the first call busy long enough for the other thread to
        // arrive in the middle of it.
        Only() { std::this_thread::sleep_for(std::chrono::milliseconds(5)); }
    };
    Only* other = nullptr;
    std::thread caller([&other] { other = &Only::GetInstance(); });
    Only* const own = &Only::GetInstance();
    // The other thread writes the pointer, so it may be read only after the join.
    caller.join();
    EXPECT_EQ(own, other);
}

TEST_F(Helpers, ASingleComponentIsFoundInTheScene)
{
    // The instance is looked up and never made on demand. It is gone as soon as its node is
    // destroyed, without a step in between.
    EXPECT_THROW(Single::GetInstance(), std::runtime_error);
    Engine::Node& node = Engine::Node::Create("single");
    Single& single = node.Add<Single>();
    EXPECT_EQ(&Single::GetInstance(), &single);
    node.Destroy();
    EXPECT_THROW(Single::GetInstance(), std::runtime_error);
}

TEST_F(Helpers, OneFailingTickDoesNotStopTheOthers)
{
    struct Ticking : Engine::Object
    {
        void Tick()
        {
            ++ticks;
            if (fails)
            {
                throw std::runtime_error("a skill fails");
            }
        }
        int ticks = 0;
        bool fails = false;
    } bad, good;
    bad.fails = true;
    Engine::Node::Create("daemon").Add<UpdateSimulator>();
    // The failing one is added first, so its exception would keep the good one from its tick if it
    // weren't caught for each handler.
    UpdateSimulator::OnUpdate().Add<&Ticking::Tick>(bad);
    UpdateSimulator::OnUpdate().Add<&Ticking::Tick>(good);
    Step();
    EXPECT_EQ(good.ticks, 1);
    EXPECT_TRUE(HasLogged("a skill fails"));
    UpdateSimulator::OnUpdate().Remove<&Ticking::Tick>(good);
    Step();
    EXPECT_EQ(good.ticks, 1);
}

TEST_F(Helpers, TheMainThreadRunsWhatOthersHandOverInOrder)
{
    std::vector<int> ran;
    // All 50 actions are handed over before the component exists, so the queue must not depend on
    // it.
    std::thread(
        [&]
        {
            for (int i = 0; i < 50; ++i)
            {
                DoOnMainThread::ExecuteOnMainThread(
                    [&ran, i]
                    {
                        ran.push_back(i);
                        if (i == 10)
                        {
                            // Handed over while the queue is being worked off, this one must go to
                            // the end, behind 11 to 49. It must not wait on a lock that the
                            // running turn holds.
                            DoOnMainThread::ExecuteOnMainThread([&ran] { ran.push_back(100); });
                            throw std::runtime_error("an action fails");
                        }
                    });
            }
        })
        .join();
    Engine::Node::Create("daemon").Add<DoOnMainThread>();
    Step();
    EXPECT_EQ(ran.size(), 11u); // the failing one ends the frame's turn
    // The second frame runs the 39 actions left over and the nested one: 11 + 40 = 51.
    Step();
    ASSERT_EQ(ran.size(), 51u);
    EXPECT_TRUE(std::is_sorted(ran.begin(), ran.end()));

    DoOnMainThread::ExecuteOnMainThread([&ran] { ran.clear(); });
    // Drops what is waiting, or the next step would empty the list.
    DoOnMainThread::ClearThread();
    Step();
    EXPECT_EQ(ran.size(), 51u);
}

} // namespace HelpersTest

DESCRIBE(HelpersTest::Single, Engine::Component) {}
