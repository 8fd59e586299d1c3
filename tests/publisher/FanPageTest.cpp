/*
 * Takes a member, a guest and a fan through the publisher's web pages, with a simulated social
 * network and replies that the tests set for the publisher. A press on a page or a followed
 * address sets the SDK going; a test then waits for the next request, page or call to the phone
 * and looks at what was sent, stored or drawn. Where the same path is awaited again, requests
 * heard earlier must be taken out first. The network and the time scale are shared, so their state
 * is set anew or put back.
 */
#include "client/publisher/sdk/FanPage.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/phone/SDKCapture.h"
#include "client/publisher/phone/SDKShare.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/standin/SocialNetworkStandIn.h"
#include "engine/device/Application.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Images.h"
#include "engine/io/Files.h"
#include "tests/publisher/PublisherTest.h"

namespace
{

using namespace GameOrvani;
using LumoplayChannel::ChannelManager;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

class PublisherFriends : public Testing::PublisherTest
{
protected:
    PublisherFriends()
    {
        // The network object is shared between tests, so a login or a cancel left by an earlier
        // one is undone here.
        network.LogOut();
        network.isCancelling = false;
        // 4 by 2 pixels of 4 bytes, each byte 200: one even colour, which survives a change of
        // size.
        const Engine::Images::Pixels picture{4, 2, std::vector<uint8_t>(4 * 2 * 4, 200)};
        const auto file = folder / "share.png";
        EXPECT_TRUE(Engine::Images::WritePng(file, picture));
        publisher.SetPicture(Engine::Files::Read(file).value_or(""));
    }

    void OpenFanPage()
    {
        Start();
        OrvaniAnalytics::LoginWithServerId("77", 0);
        OrvaniSDK::Instance().GetFanPage().OpenFBCommunity(0, FbCommOption::FANS_COUNT);
        ASSERT_TRUE(WaitForPage("/fbCommStartV8.shtml"));
        // The page's own request is dropped, because later reports use the same path and a wait
        // for one of them could otherwise find this old one.
        publisher.TakeHeard();
    }

    // The cast to a reference throws if the network in place is of another type.
    SocialNetworkStandIn& network = dynamic_cast<SocialNetworkStandIn&>(Outside<SocialNetwork>::Get());
    const std::filesystem::path kept = Engine::Application::persistentFolder / "share_icon.png";
};

TEST_F(PublisherFriends, AMemberOfTheNetworkLogsInWithHisAccount)
{
    Start();
    std::string user;
    const auto logIn = [&user]
    {
        ChannelManager::GetInstance().StartLogin([&user](const std::string& userId, const std::string&)
                                                 { user = userId; });
    };
    network.isCancelling = true;
    logIn();
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    Press("With a social network");
    Step(10);
    EXPECT_EQ(user, "");
    EXPECT_FALSE(GetView().IsShown());

    network.isCancelling = false;
    logIn();
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    Press("With a social network");
    // While the login runs, the network works under the publisher's id; a later expectation checks
    // that the game's own id is back.
    EXPECT_EQ(network.GetAppId(), "6001") << "the publisher's";
    EXPECT_THAT(WaitFor("/MobileLoginFBV8.shtml").text,
                HasSubstr("&fb_id=70001&email=member%40network.example&GameID=vdn"));
    ASSERT_TRUE(StepUntil([&user] { return !user.empty(); }));
    EXPECT_EQ(SDKData::Get().UserName, "Friend 70001");
    EXPECT_EQ(network.GetAppId(), SDKData::Get().GetFB(FBData::GAME_APP_ID)); // the game's again
    EXPECT_FALSE(HasLogged("member@network.example"));
}

// The like is reported in a request for the same page, and the page that then comes back shows the
// thanks.
TEST_F(PublisherFriends, WhoeverLikesUsComesBackToAPageThatKnows)
{
    OpenFanPage();
    Press("Like us");
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_EQ(WaitFor("/fbCommStartV8.shtml").packet["isLike"], Engine::Json(true));
    EXPECT_THAT(GetCalls("android.net.Uri.parse"), Contains(HasSubstr("https://network.example/5002")));
    ASSERT_TRUE(WaitForPage("/fbCommStartV8.shtml"));
    EXPECT_THAT(ReadPage(), Contains("Thank you for liking us!"));

    Press("Invite friends");
    const auto invited = WaitFor("/fbCommStartV8.shtml");
    EXPECT_THAT(invited.text, HasSubstr("&option=INVITE&"));
    EXPECT_EQ(invited.packet["inviteList"].Write(), R"(["70002","70003"])");
}

TEST_F(PublisherFriends, WhoeverFollowsUsComesBackToAPageThatKnows)
{
    OpenFanPage();
    GetView().Follow("orvani://FbComm?result=GotoTwitter");
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_THAT(GetCalls("android.net.Uri.parse"),
                Contains(HasSubstr("https://messages.example/sample_game)")));
    const auto told = WaitFor("/fbCommStartV8.shtml");
    EXPECT_THAT(told.text, HasSubstr("&option=TWITTER&"));
    EXPECT_EQ(told.packet["isTwitter"], Engine::Json(true));
    EXPECT_EQ(told.packet["pageIndex"], Engine::Json(3));
    ASSERT_TRUE(WaitForPage("/fbCommStartV8.shtml"));
    // Takes out the reload's request, so that the next wait sees the one for page 1.
    publisher.TakeHeard();
    GetView().Follow("orvani://FbComm?result=OpenShare");
    EXPECT_EQ(WaitFor("/fbCommStartV8.shtml").packet["pageIndex"], Engine::Json(1));
}

TEST_F(PublisherFriends, APictureGoesWithWhatIsShared)
{
    OpenFanPage();
    // Bytes that are no picture must neither be kept as the icon nor lead to the question whether
    // to share.
    publisher.SetReply("/share.png", "this is no picture");
    Press("Share");
    WaitFor("/share.png");
    Step(5);
    EXPECT_FALSE(std::filesystem::exists(kept));
    EXPECT_THAT(questions, testing::Not(Contains(HasSubstr("Share this?"))));

    publisher.SetReply("/share.png", "");
    Press("Share");
    const auto told = WaitFor("/fbCommStartV8.shtml");
    EXPECT_THAT(told.text, HasSubstr("&option=SHARE&"));
    EXPECT_EQ(told.packet["pageIndex"], Engine::Json(1));
    const auto picture = Engine::Images::Read("shared", Engine::Files::Read(kept).value_or(""));
    ASSERT_TRUE(picture);
    // The 4 by 2 picture has been brought to 800 by 420, and the byte of 200 shows that its colour
    // came through.
    EXPECT_EQ(std::pair(picture->width, picture->height), std::pair(800, 420));
    EXPECT_EQ(picture->bytes[0], 200);

    ASSERT_TRUE(WaitForPage("/fbCommStartV8.shtml"));
    publisher.TakeHeard();
    Press("Share"); // with the picture that is here
    // The question was asked once before, so a second copy of the last one marks the point where
    // the new share has got as far as asking. The paths are looked at after that.
    ASSERT_TRUE(StepUntil([this] { return std::ranges::count(questions, questions.back()) == 2; }));
    EXPECT_THAT(TakePaths(), testing::Not(Contains("/share.png")));
}

TEST_F(PublisherFriends, AGuestWhoRefusesThePictureHasGivenUp)
{
    Start();
    int cancelled = 0;
    OrvaniSDK::Instance().OnServiceCancel = [&cancelled] { ++cancelled; };
    ChannelManager::GetInstance().StartLogin({});
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    answers = {true, false, false}; // why, the phone's question, once more?
    Press("As a guest");
    ASSERT_TRUE(StepUntil([&cancelled] { return cancelled > 0; }));
    EXPECT_FALSE(GetView().IsShown());
    // With the phone's question refused, the screenshot is never started and the login counts as
    // cancelled.
    EXPECT_THAT(GetCalls("SDKProxyHelper.startScreenShot"), IsEmpty());
}

TEST_F(PublisherFriends, AGuestHasAPictureThatNamesHim)
{
    ASSERT_TRUE(Engine::Display::OpenHeadless(320, 180));
    Start();
    ChannelManager::GetInstance().StartLogin({});
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    publisher.TakeHeard();
    Press("As a guest");
    ASSERT_TRUE(WaitForPage("/MobileOneKeyCaptureV8.shtml"));
    const std::string pictured = SDKData::Get().UserName;
    EXPECT_THAT(GetView().GetPage().items, Contains(testing::Field(&WebPage::Item::value, pictured)));
    const auto folder = Engine::Application::persistentFolder / "Pictures/sample.game";
    const auto files = Engine::Files::FilesIn(folder);
    ASSERT_EQ(files.size(), 1u);
    const auto picture = Engine::Images::Read("guest", *Engine::Files::Read(files.front()));
    ASSERT_TRUE(picture);
    EXPECT_EQ(std::pair(picture->width, picture->height), std::pair(320, 180));
    // The two start at opposite edges and move with each bright pixel until they frame the text.
    // The pixels run row by row, so i % 320 is the column and i / 320 the row: i = 650 is column
    // 10 of row 2.
    int left = 320;
    int right = 0;
    for (int i = 0; i < 320 * 180; ++i)
    {
        if (picture->bytes[static_cast<size_t>(i) * 4] > 150)
        {
            left = std::min(left, i % 320);
            right = std::max(right, i % 320);
            EXPECT_LT(i / 320, 24) << "in a band at the top";
        }
    }
    EXPECT_NEAR((left + right) / 2, 160, 4);
    Engine::Display::Close();
}

TEST_F(PublisherFriends, ANameIsAPictureOfItsOwn)
{
    Start();
    SDKData::Get().UserName = "Ariane";
    const auto file = folder / "name.png";
    SDKCapture& capture = OrvaniSDK::Instance().GetCapture();
    capture.StartRoutine(capture.CaptureText(file));
    Step();
    const auto picture = Engine::Images::Read("name", Engine::Files::Read(file).value_or(""));
    ASSERT_TRUE(picture);
    ASSERT_EQ(std::pair(picture->width, picture->height), std::pair(1024, 1024));
    int left = 1024;
    int right = 0;
    for (int i = 0; i < 1024 * 1024; ++i)
    {
        // Here the fourth byte, the opacity, tells the text from its ground, where the guest's
        // picture went by the first byte.
        if (picture->bytes[static_cast<size_t>(i) * 4 + 3] > 100)
        {
            left = std::min(left, i % 1024);
            right = std::max(right, i % 1024);
            EXPECT_NEAR(i / 1024, 635, 40);
        }
    }
    EXPECT_NEAR((left + right) / 2, 1023 - 140, 5); // in the middle of its room
    // Some width is asked for, so that a stray dot does not pass for the name.
    EXPECT_GT(right - left, 100);
}

TEST_F(PublisherFriends, WhoeverChoosesTheMessengerWritesThere)
{
    OpenFanPage();
    answers = {false};
    Press("Share");
    ASSERT_TRUE(
        StepUntil([this] { return !questions.empty() && questions.back().starts_with("Share this?"); }));
    Step(3); // refused: nobody is told
    // The page's first request was already taken out in OpenFanPage, so a report found here would
    // come from the refused share.
    EXPECT_THAT(TakePaths(), testing::Not(Contains("/fbCommStartV8.shtml")));

    bool isShared = false;
    SDKShare& share = *OrvaniSDK::Instance().GetNode().Get<SDKShare>();
    share.UpdateCustomDesc("& bring a friend");
    // The link holds two parts around a star, and the second goes to the end of the message, after
    // the text and the custom description. Encoding turns ! into %21, & into %26 and a space into
    // +; a bare & would end the text parameter early.
    share.directFBShare("", {"a.example*b.example", "App", "Come!", "c.example/1.png"},
                        [&isShared](bool ok) { isShared = ok; });
    share.OnShareResult("3"); // the network has yet to answer
    EXPECT_FALSE(isShared);
    share.OnShareResult("4");
    EXPECT_TRUE(isShared);
    EXPECT_THAT(GetCalls("android.net.Uri.parse"),
                Contains(HasSubstr(
                    "https://messages.example/intent/tweet?text=Come%21+%26+bring+a+friend+b.example")));
}

TEST_F(PublisherFriends, TheGameHearsWhetherItWasShared)
{
    Start();
    SDKShare& share = *OrvaniSDK::Instance().GetNode().Get<SDKShare>();
    // As the phone's chooser answers; nobody is told what is still open.
    const std::pair<const char*, std::optional<bool>> cases[] = {
        {"", {}}, {"3", {}}, {"7", {}}, {"0", true}, {"1", false}, {"2", false}, {"4", true}};
    for (const auto& [result, wanted] : cases)
    {
        // Empty means that nobody was told, which a plain bool could not keep apart from a
        // refusal.
        std::optional<bool> told;
        share.directFBShare("", {"a.example*b.example", "App", "Come!", "c.example/1.png"},
                            [&told](bool isShared) { told = isShared; });
        share.OnShareResult(result);
        EXPECT_EQ(told, wanted) << result;
    }
}

TEST_F(PublisherFriends, TimeStandsStillBehindTheNetworkAndGoesOnAsItWas)
{
    Start();
    // A scale other than 1 shows that the old value comes back and not a default.
    Engine::Time::SetScale(1.4f);
    // Each state is announced twice. The second hiding must not store 0 as the scale to return to,
    // and the second showing must not change it again.
    for (const auto& [isGameShown, scale] :
         {std::pair(false, 0.0f), std::pair(false, 0.0f), std::pair(true, 1.4f), std::pair(true, 1.4f)})
    {
        network.shown(isGameShown);
        EXPECT_EQ(Engine::Time::GetScale(), scale);
    }
    Engine::Time::SetScale(1);
}

} // namespace
