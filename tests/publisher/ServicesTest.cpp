#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/outside/GoogleTracker.h"
#include "client/publisher/phone/SDKPermission.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "client/publisher/wire/AES.h"
#include "client/publisher/wire/Signature.h"
#include "engine/core/Clock.h"
#include "engine/io/Digest.h"
#include "tests/publisher/PublisherTest.h"

namespace
{

using namespace GameOrvani;
using Engine::Json;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;

class PublisherServices : public Testing::PublisherTest
{
protected:
    /// What the plug-in tells the layer.
    static void Send(const std::string& method, const std::string& text)
    {
        const std::array values{Engine::Value::OfText(text)};
        OrvaniSDK::Instance().GetNode().Send(method, values);
    }
};

TEST(PublisherPacket, IsWhatOrdinaryToolsMakeOfIt)
{
    const std::string key = "0123456789abcdef";
    const std::string vector = "fedcba9876543210";
    EXPECT_EQ(AES::EncryptRJ(key, vector, "sixteen letters!"), "8ojmvtf9vrvTSzS9FJyb2A==");
    EXPECT_EQ(AES::EncryptRJ(key, vector, "seventeen letters"),
              "5+T5R5jqH3nVyecxRDqbRs/g4L/a74ESeAC8PkaRWc4=");
    EXPECT_EQ(AES::EncryptRJ(key + "01234567", vector, "{}"), "hyYEsnHH84zG1m7WvLjKaA==");
    EXPECT_EQ(AES::EncryptRJ(key + key, vector, "{}"), "QfLPln8kzhFp3Ju0O45pIA==");
    EXPECT_EQ(AES::EncryptRJ(key, vector, ""), "");
    EXPECT_EQ(AES::DecryptRJ(key, vector, "8ojmvtf9vrvTSzS9FJyb2A=="), "sixteen letters!");
    EXPECT_THROW(AES::EncryptRJ("short", vector, "{}"), std::invalid_argument);
}

TEST_F(PublisherServices, TheStartAsksInOrderAndKeepsTheTexts)
{
    Start();
    EXPECT_THAT(TakePaths(),
                IsSupersetOf({"/checkLanguage.shtml", "/m_get_promo_info.shtml", "/getFtMenu.shtml",
                              "/getSDKBanner.shtml", "/resourceLanguage.shtml", "/InstallRec"}));
    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage(), "en");
    EXPECT_EQ(SDKData::Get().GetLanguageResVer(), "1");
    SDKData::Get().SetUserSelectLanguage("ja");
    EXPECT_EQ(SDKData::Get().GetLanguageResVer(), "0"); // its texts are not here
    SDKData::Get().SetUserSelectLanguage("zh-TW");
    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage_b(), "zh_TW");
}

TEST_F(PublisherServices, APermissionIsAskedForTwiceAndThenNeverAgain)
{
    Start();
    questions.clear();
    std::vector<int> results;
    const auto ask = [&results]
    {
        OrvaniSDK::Instance().AskPermission("android.permission.CAMERA", "Why", "Sure?", "Yes", "No", true,
                                            [&results](int result) { results.push_back(result); });
    };
    answers = {true, false, true, false};
    ask();
    ASSERT_TRUE(StepUntil([&results] { return !results.empty(); }));
    EXPECT_THAT(questions, ElementsAre("Why", "Allow the game CAMERA?", "Sure?", "Allow the game CAMERA?"));
    ask(); // at once, and nobody is asked
    constexpr int never = static_cast<int>(PermissionResult::NEVERASK);
    EXPECT_THAT(results, ElementsAre(never, never));
    EXPECT_EQ(questions.size(), 4u);
}

TEST_F(PublisherServices, TheMenuOpensPagesThatLearnWhoPlays)
{
    Start();
    SDKData::Get().UserId = "u1";
    const std::string page = SDKData::Get().GetURL(MRP::CUSTOMER_SERVICE);
    Send("OnMenuResult", page);
    EXPECT_FALSE(GetView().IsShown()); // nobody plays yet
    OrvaniAnalytics::LoginWithServerId("77", 0);
    Send("OnMenuResult", "https://stranger.example/page");
    EXPECT_FALSE(GetView().IsShown());
    publisher.TakeHeard();
    Send("OnMenuResult", page);
    ASSERT_TRUE(WaitForPage("/sdkServiceV8.shtml"));
    EXPECT_THAT(ReadPage(), Contains("Player 77 on server 0, how can we help?"));
    const auto heard = publisher.TakeHeard();
    const auto service = std::ranges::find(heard, "/sdkServiceV8.shtml", &Tools::Publisher::Heard::path);
    ASSERT_NE(service, heard.end()); // records of the role come at the same time
    EXPECT_EQ(service->packet["uid"], Json("u1"));
    EXPECT_EQ(service->packet["gamecode"], Json("vdn"));
}

TEST_F(PublisherServices, EveryServiceHearsOfWhatAPlayerDoes)
{
    struct Broken : GoogleTracker
    {
        void Start(const Setup&) override {}
        void LogEvent(const Hit&) override { throw std::runtime_error("this service is broken"); }
    } broken;
    Start();
    ServiceNotes::Take();
    OrvaniAnalytics::RankUp(0, 1);
    EXPECT_THAT(ServiceNotes::Take(),
                ElementsAre(R"(Network fb_mobile_level_achieved {"fb_level":1})",
                            "Google Player Rank/Complete/0/1", "Google Player Rank/Start/1/1",
                            "GameAnalytics complete/Rank 0 1", "GameAnalytics start/Rank 1",
                            R"(Firebase level_up {"before":0,"after":1})",
                            R"(Engine rank_up {"userId":"","beforeLv":0,"afterLv":1})"));
    Outside<GoogleTracker>::Set(&broken);
    OrvaniAnalytics::CustomEvent("createGroup", 1);
    Outside<GoogleTracker>::Set(nullptr);
    EXPECT_THAT(ServiceNotes::Take(),
                ElementsAre(R"(Network createGroup {"userId":"","value":1})",
                            R"(AppsFlyer createGroup {"value":"1"})", R"(Firebase createGroup {"value":1})",
                            R"(Engine createGroup {"value":1})"));
}

TEST_F(PublisherServices, AReturnOnAnotherDayIsALogIn)
{
    Start();
    OrvaniAnalytics::LoginWithServerId("77", 0);
    Step(3);
    TakePaths();
    OrvaniAnalytics::GoBackToApp();
    Step(3);
    EXPECT_THAT(TakePaths(), ElementsAre());
    Engine::Clock::Advance(86'400);
    OrvaniAnalytics::GoBackToApp();
    Step(3);
    EXPECT_THAT(TakePaths(), ElementsAre("/LoginServerRec"));
}

} // namespace
