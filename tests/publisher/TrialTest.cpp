/*
 * Runs the publisher's layer on a headless display with one SDKTest node and presses its buttons
 * by touch, at places given in pixels. The fixture opens display and node, Tap sends the touches,
 * and SaysSomething reads the drawn picture to learn whether text has appeared. What a button did
 * is then looked for in plugin calls, notes, log lines and requests. The long test is one
 * sequence, in which the order of the taps matters; a short one covers the line breaks of
 * InsertFormat.
 */
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/SDKTest.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "client/publisher/wire/Preferences.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/input/Input.h"
#include "tests/publisher/PublisherTest.h"

namespace
{

using namespace GameOrvani;
using testing::Contains;
using testing::HasSubstr;

/// The scene in which the publisher's layer is tried without the game.
class PublisherTrial : public Testing::PublisherTest
{
protected:
    PublisherTrial()
    {
        EXPECT_TRUE(Engine::Display::OpenHeadless(1400, 900));
        Engine::Node::Create("publisher").Add<SDKTest>();
    }
    ~PublisherTrial() override
    {
        // The world has to go first: left to the base class, it would end only after the display
        // is closed.
        world.reset();
        Engine::Display::Close();
    }
    /// In the middle of the button whose upper left corner is there.
    void Tap(float x, float y)
    {
        // Touches count y from the bottom, the given corner from the top. Tap(200, 100) thus
        // touches (350, 740).
        const Engine::Vector2 place(x + 150, 900 - y - 60);
        Engine::Input::PressTouch(0, place);
        Step(2);
        Engine::Input::ReleaseTouch(0, place);
        Step(2);
    }
    /// Something is written in the line below the title.
    bool SaysSomething()
    {
        Step();
        const auto frame = Engine::Display::GetTarget()->ReadBytes();
        // A pixel has four bytes, of which the first is enough here. Rows are stored from the
        // bottom up, so y = 60 is row 839.
        const auto isWhite = [&](int x, int y)
        { return frame.at(static_cast<size_t>((899 - y) * 1400 + x) * 4) > 200; };
        for (int y = 60; y < 90; ++y)
        {
            for (int x = 5; x < 150; ++x)
            {
                if (isWhite(x, y))
                {
                    return true;
                }
            }
        }
        return false;
    }
};

TEST_F(PublisherTrial, EachButtonDoesWhatItSays)
{
    ASSERT_TRUE(StepUntil([] { return OrvaniSDK::Exists() && OrvaniSDK::Instance().IsInit(); }));
    EXPECT_EQ(SDKData::Get().GameCode, "sdktest");
    ASSERT_TRUE(StepUntil([this] { return SaysSomething(); })) << "the token for notices has come, or texts";
    // Drops the notes of the start, so that later ones come from the taps.
    ServiceNotes::Take();

    Tap(200, 100);
    LogIn("Ariane");
    EXPECT_TRUE(HasLogged("login success:userId="));
    publisher.TakeHeard();
    EXPECT_THAT(WaitFor("/LoginServerRec").text, HasSubstr("1234"));
    Tap(200, 240);
    EXPECT_TRUE(GetCalls("SDKProxyHelper.toggleMenu").back().ends_with("True)"));
    ServiceNotes::Take();
    Tap(200, 520);
    const auto told = ServiceNotes::Take();
    EXPECT_THAT(told, Contains(HasSubstr("create_role")));
    EXPECT_THAT(told, Contains(HasSubstr("battle training")));
    EXPECT_THAT(told, Contains(HasSubstr(R"("beforeLv":0,"afterLv":1)")));
    EXPECT_THAT(told, Contains(HasSubstr(R"("status":"COMPLETE","class1":"test")")));
    Tap(600, 100);
    EXPECT_THAT(ServiceNotes::Take(), Contains(R"(Engine createGroup {"value":1})"));
    const size_t signOuts = GetCalls("GoogleActivity.stop").size(); // of earlier tests, too
    Tap(600, 380);
    EXPECT_EQ(GetCalls("GoogleActivity.stop").size(), signOuts + 1);
    questions.clear();
    Tap(600, 520);
    EXPECT_FALSE(questions.empty());

    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage(), "zh-TW");
    publisher.TakeHeard();
    Tap(600, 660);
    EXPECT_THAT(WaitFor("/resourceLanguage.shtml").text, HasSubstr("&language=zh-CN&"));
    Tap(600, 240);
    // Tap runs just four steps, so this sees the SDK while it is down, before the wait below
    // brings it back.
    EXPECT_FALSE(OrvaniSDK::Exists() && OrvaniSDK::Instance().IsInit());
    ASSERT_TRUE(StepUntil([] { return OrvaniSDK::Exists() && OrvaniSDK::Instance().IsInit(); }));
    EXPECT_EQ(SDKData::Get().Language, "zh-CN") << "the one that was chosen last";
}

TEST(PublisherTrialText, IsBrokenAfterFiftyCharacters)
{
    const std::string line(50, 'a');
    EXPECT_EQ(SDKTest::InsertFormat(line), line);
    // 101 characters get two breaks, while exactly 50 get none at their end.
    EXPECT_EQ(SDKTest::InsertFormat(line + line + "b"), line + "\n" + line + "\nb");
}

} // namespace
