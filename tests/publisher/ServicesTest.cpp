/*
 * Runs the publisher's layer against a local server and checks what it asks, keeps, shows and
 * reports. Tests begin with Start, or with an Init of their own where the first steps matter. They
 * then act through OrvaniSDK and OrvaniAnalytics, through plug-in messages sent to its node, or
 * through addresses that the web view follows. The effects are read from the requests heard, the
 * recorded Android calls, the service notes, the questions and the log. Taking requests or notes
 * empties their list, so a test often takes them once beforehand to be rid of older ones.
 */
#include "client/base/Language.h"
#include "client/base/NotificationCenter.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/outside/GoogleTracker.h"
#include "client/publisher/outside/PushMessaging.h"
#include "client/publisher/phone/SDKAlertMessage.h"
#include "client/publisher/phone/SDKPermission.h"
#include "client/publisher/sdk/Languages.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/RatingPrompt.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/standin/PluginStandIn.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "client/publisher/wire/AES.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "client/publisher/wire/Signature.h"
#include "engine/core/Clock.h"
#include "engine/core/Restore.h"
#include "engine/scene/Hooks.h"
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
    // Sixteen letters fill one block exactly and give one block back, so no padding is added to a
    // full one. The seventeenth letter in the next case costs a whole second block: 32 bytes, 44
    // characters in Base64.
    EXPECT_EQ(AES::EncryptRJ(key, vector, "sixteen letters!"), "8ojmvtf9vrvTSzS9FJyb2A==");
    EXPECT_EQ(AES::EncryptRJ(key, vector, "seventeen letters"),
              "5+T5R5jqH3nVyecxRDqbRs/g4L/a74ESeAC8PkaRWc4=");
    // Keys of 24 and, below, 32 characters are taken as they are and choose the longer forms of
    // the cipher.
    EXPECT_EQ(AES::EncryptRJ(key + "01234567", vector, "{}"), "hyYEsnHH84zG1m7WvLjKaA==");
    EXPECT_EQ(AES::EncryptRJ(key + key, vector, "{}"), "QfLPln8kzhFp3Ju0O45pIA==");
    EXPECT_EQ(AES::EncryptRJ(key, vector, ""), "");
    EXPECT_EQ(AES::DecryptRJ(key, vector, "8ojmvtf9vrvTSzS9FJyb2A=="), "sixteen letters!");
    // Five characters are no key length; that is refused, not filled up.
    EXPECT_THROW(AES::EncryptRJ("short", vector, "{}"), std::invalid_argument);
}

TEST_F(PublisherServices, TheStartAsksInOrderAndKeepsTheTexts)
{
    Start();
    // These six have to be among the requests; others may come with them.
    EXPECT_THAT(TakePaths(),
                IsSupersetOf({"/checkLanguage.shtml", "/m_get_promo_info.shtml", "/getFtMenu.shtml",
                              "/getSDKBanner.shtml", "/resourceLanguage.shtml", "/InstallRec"}));
    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage(), "en");
    EXPECT_EQ(SDKData::Get().GetLanguageResVer(), "2");
    // The version belongs to the texts of one language, so another choice brings it from 2 back to
    // 0.
    SDKData::Get().SetUserSelectLanguage("ja");
    EXPECT_EQ(SDKData::Get().GetLanguageResVer(), "0"); // its texts are not here
    SDKData::Get().SetUserSelectLanguage("zh-TW");
    // The same choice in its second spelling, with an underscore.
    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage_b(), "zh_TW");
}

TEST_F(PublisherServices, SpeakTheLanguageOfTheGame)
{
    // The fixture has already configured English, so the type is changed afterwards and before
    // Start, which passes the language on.
    const Engine::Restore type(Client::Language::type, Client::Language::LanguageType::ZH_CN);
    Start();
    // The ampersands on both sides make sure that the value is neither longer nor shorter.
    EXPECT_THAT(WaitFor("/getFtMenu.shtml").text, testing::HasSubstr("&language=zh-CN&"));
    EXPECT_EQ(GameOrvaniString::GetLang(GameOrvaniString::LANG_Ok), "确定");
}

/// No refusal is for good where there is no page of the phone's settings to take it back.
TEST_F(PublisherServices, APermissionIsAskedForTwiceAndLaterOnceMore)
{
    Start();
    questions.clear();
    std::vector<int> results;
    const auto ask = [&results]
    {
        OrvaniSDK::Instance().AskPermission("android.permission.CAMERA", "Why", "Sure?", "Yes", "No", true,
                                            [&results](int result) { results.push_back(result); });
    };
    // Yes to "Why", no to the phone, yes to "Sure?", no to the phone again: four questions and one
    // result, DENY.
    answers = {true, false, true, false};
    ask();
    ASSERT_TRUE(StepUntil([&results] { return !results.empty(); }));
    EXPECT_THAT(questions, ElementsAre("Why", "Allow the game to take pictures?", "Sure?",
                                       "Allow the game to take pictures?"));
    GameOrvani::Preferences::Write(std::string(GameOrvaniString::MR_PERMISSION_PRE) +
                                       "android.permission.CAMERA",
                                   static_cast<int>(PermissionResult::NEVERASK)); // by an earlier version
    // The queue is empty by now, so the answers are yes. The stored refusal does not end the
    // matter: two more questions make six, and the result is ALLOW.
    ask();
    ASSERT_TRUE(StepUntil([&results] { return results.size() == 2; }));
    EXPECT_THAT(results, ElementsAre(static_cast<int>(PermissionResult::DENY),
                                     static_cast<int>(PermissionResult::ALLOW)));
    EXPECT_EQ(questions.size(), 6u);
    // What is already granted is reported without a question, so the count stays at six.
    ask(); // for what he has got
    ASSERT_TRUE(StepUntil([&results] { return results.size() == 3; }));
    EXPECT_EQ(results.back(), static_cast<int>(PermissionResult::GRANTED));
    EXPECT_EQ(questions.size(), 6u);
}

/// A phone that never asks again has a page where he can change his mind.
TEST_F(PublisherServices, WhatIsRefusedForGoodLeadsToThePhonesSettings)
{
    Start();
    bool isAsked = false;
    // Takes the place of the fixture's handler and gives no answer, so that the test can send the
    // phone's result itself.
    PluginStandIn::ask = [&isAsked](const PluginStandIn::Question&, const PluginStandIn::Answer&)
    { isAsked = true; };
    const size_t shown = GetCalls("startActivity").size();
    for (const bool isImportant : {false, true})
    {
        int answer = -1;
        isAsked = false;
        OrvaniSDK::Instance().AskPermission("android.permission.CAMERA", "", "", "Yes", "No", isImportant,
                                            [&answer](int result) { answer = result; });
        // The result must not be sent before the question is open, or nobody would be waiting for
        // it.
        ASSERT_TRUE(StepUntil([&isAsked] { return isAsked; }));
        // A text that is no number is passed over, and the request stays open for the proper
        // result that follows.
        Send("AskPermissionFromNative", "no number");
        EXPECT_EQ(answer, -1);
        Send("AskPermissionFromNative", "3");
        EXPECT_EQ(answer, static_cast<int>(PermissionResult::NEVERASK));
        // The flag counts as 0 or 1: the first round adds no call, the second exactly one, for the
        // page of settings.
        EXPECT_EQ(GetCalls("startActivity").size(), shown + isImportant);
    }
    EXPECT_EQ(GetCalls("android.net.Uri.fromParts").back(),
              "android.net.Uri.fromParts(a text package, a text sample.game, nothing )");
}

TEST_F(PublisherServices, ADialogHasATitle)
{
    Start();
    questions.clear();
    answers = {true, false, true};
    std::vector<bool> told;
    // All three are opened without waiting, so they have to queue and each answer has to find its
    // own callback.
    for (const char* const text : {"Go there?", "Stay?", "Sure?"})
    {
        OrvaniSDK::Instance().GetAlert().ShowAlertDialog("News", text, "Yes", "No",
                                                         [&told](bool isYes) { told.push_back(isYes); });
    }
    ASSERT_TRUE(StepUntil([&told] { return told.size() == 3; }));
    EXPECT_THAT(told, ElementsAre(true, false, true));
    EXPECT_THAT(questions, ElementsAre("News\nGo there?", "News\nStay?", "News\nSure?"));
}

/// A page that comes too late, a player who has left: neither reaches the next one.
TEST_F(PublisherServices, NothingOfAPlayerWhoHasLeftIsThere)
{
    Start();
    // From here on somebody plays; the menu does not open its pages before that.
    OrvaniAnalytics::LoginWithServerId("77", 0);
    OrvaniSDK::Instance().ShowFloatingMenu(true);
    const std::string page = SDKData::Get().GetURL(MRP::CUSTOMER_SERVICE);
    Send("OnMenuResult", page);
    ASSERT_TRUE(GetView().IsShown());
    // The log-out has to take away both what is open now, the page, and the menu that could open
    // it again.
    TavNotification::NotificationCenter::GetInstance().PostNotification(
        TavNotification::Events::LOG_OUT_GAME);
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_TRUE(GetCalls("SDKProxyHelper.toggleMenu").back().ends_with("False)"));
    // The same message that opened the page a moment ago now comes to nothing.
    Send("OnMenuResult", page);
    EXPECT_FALSE(GetView().IsShown());
}

TEST_F(PublisherServices, TheMenuOpensPagesThatLearnWhoPlays)
{
    Start();
    SDKData::Get().UserId = "u1";
    const std::string page = SDKData::Get().GetURL(MRP::CUSTOMER_SERVICE);
    Send("OnMenuResult", page);
    EXPECT_FALSE(GetView().IsShown()); // nobody plays yet
    OrvaniAnalytics::LoginWithServerId("77", 0);
    // Somebody plays by now, so it is the foreign address alone that keeps this page shut.
    Send("OnMenuResult", "https://stranger.example/page");
    EXPECT_FALSE(GetView().IsShown());
    publisher.TakeHeard();
    Send("OnMenuResult", page);
    ASSERT_TRUE(WaitForPage("/sdkServiceV8.shtml"));
    // The 77 and the 0 come from LoginWithServerId and have travelled to the server with the
    // page's request.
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
        // Throws in the middle of an event, to see whether the services after it are still told.
        void LogEvent(const Hit&) override { throw std::runtime_error("this service is broken"); }
    } broken;
    Start();
    // The exact notes in their exact order; taking them also clears the list for the events below.
    EXPECT_THAT(ServiceNotes::Take(),
                ElementsAre("Push subscribe vdn", "Google start UA-1 Ash on the Water sample.game 1.0.0 True",
                            "GameAnalytics start 1.0.0", "AppsFlyer start sample.game", "Firebase on",
                            "Firebase app_open {}"));
    SDKData::Get().UserId = "u1";
    using Analytics = OrvaniAnalytics;
    // The order of the rows matters, since each event builds on the state left by the ones before:
    // role creation has no "by u1" in Google's note, while the login and what follows it have.
    // RankUp(1, 3) completes rank 1, starts rank 3 and gives Google the difference, 2.
    // GameProgress with "a", "" and "c" gives GameAnalytics just "a", while Google gets all three
    // joined.
    const std::vector<std::pair<std::function<void()>, std::vector<std::string>>> events{
        {[] { Analytics::CreateRole(); },
         {R"(Network createRole {"userId":"u1"})", "Google Create Role/Complete//0",
          "GameAnalytics complete/Create Role", "AppsFlyer createRole {}", "Firebase create_role {}",
          "Engine create_role {}"}},
        {[] { Analytics::MRLoginFinish(); },
         {"AppsFlyer user u1", "Firebase property mrID=Google", "Firebase user u1"}},
        {[] { Analytics::LoginWithServerId("77", 3); },
         {R"(Network login {"userId":"u1","character_name":"77","serverId":3})",
          "Google Login/Complete/3/1 by u1", R"(AppsFlyer af_login {"serverId":"3"})",
          R"(Firebase login {"server_id":3})",
          R"(Engine login {"userId":"u1","character_name":"77","serverId":3})"}},
        {[] { Analytics::FinishTutorial("first"); },
         {R"(Network fb_mobile_tutorial_completion {"fb_content_id":"first","fb_success":1})",
          "Google Finish Tutorial/Complete/first/0 by u1", R"(AppsFlyer finishTutorial {"value":"first"})",
          R"(Firebase tutorial_complete {"contentId":"first"})",
          R"(Engine finish_tutorial {"userId":"u1","contentId":"first"})"}},
        {[] { Analytics::RankUp(1, 3); },
         {R"(Network fb_mobile_level_achieved {"fb_level":3})", "Google Player Rank/Complete/1/2 by u1",
          "Google Player Rank/Start/3/2 by u1", "GameAnalytics complete/Rank 1 2",
          "GameAnalytics start/Rank 3", R"(Firebase level_up {"before":1,"after":3})",
          R"(Engine rank_up {"userId":"u1","beforeLv":1,"afterLv":3})"}},
        {[] { Analytics::GameProgress(ProgressionStatus::FAIL, "a", "", "c"); },
         {R"(Network gameProgress {"userId":"u1","status":3,"class1":"a","class2":"","class3":"c"})",
          "Google Game Progress/FAIL/a :  : c/0 by u1", "GameAnalytics fail/a",
          R"(Firebase GameProgress {"status":"FAIL","class1":"a","class2":"","class3":"c"})",
          R"(Engine game_progress {"userId":"u1","status":"FAIL","class1":"a","class2":"","class3":"c"})"}},
        {[] { Analytics::GetMoney("coin", 5, "quest", "river"); },
         {"Google GetMoney/quest : river/coin/5 by u1", "GameAnalytics source 5 coin quest/river",
          R"(Firebase get_money {"item_category":"quest","item_name":"river","price":5,"currency":"coin"})",
          R"(Engine get_money {"userId":"u1","srcItemType":"quest","srcItemName":"river","amount":5,"currency":"coin"})"}},
        {[] { Analytics::BuyItem("coin", 5, "hero", "Bryn"); },
         {"Google BuyItem/hero : Bryn/coin/5 by u1", "GameAnalytics sink 5 coin hero/Bryn",
          R"(Firebase buy_item {"item_category":"hero","item_name":"Bryn","price":5,"currency":"coin"})",
          R"(Engine buy_item {"userId":"u1","itemType":"hero","itemName":"Bryn","cost":5,"currency":"coin"})"}}};
    for (const auto& [happen, told] : events)
    {
        happen();
        // Nothing but the notes of this one event may be there, and in this order.
        EXPECT_THAT(ServiceNotes::Take(), testing::ElementsAreArray(told));
    }
    Outside<GoogleTracker>::Set(&broken);
    OrvaniAnalytics::CustomEvent("createGroup", 1);
    // The broken service is a local object and must be unhooked before it goes out of scope.
    Outside<GoogleTracker>::Set(nullptr);
    // Google's line is missing, as its service threw, but the ones that come after it have been
    // told all the same.
    EXPECT_THAT(ServiceNotes::Take(),
                ElementsAre(R"(Network createGroup {"userId":"u1","value":1})",
                            R"(AppsFlyer createGroup {"value":"1"})", R"(Firebase createGroup {"value":1})",
                            R"(Engine createGroup {"value":1})"));
}

TEST_F(PublisherServices, AReturnOnAnotherDayIsALogIn)
{
    Start();
    // A day passes between the start and the login. If the day were counted from the start, the
    // first return below would wrongly look like one on another day.
    Engine::Clock::Advance(86'400); // he hesitates past midnight
    OrvaniAnalytics::LoginWithServerId("77", 0);
    Step(3);
    TakePaths();
    Engine::Hooks::RaisePause(true);
    // Back on the same day, so there is nothing to report.
    Engine::Hooks::RaisePause(false);
    Step(3);
    EXPECT_THAT(TakePaths(), ElementsAre());
    Engine::Hooks::RaisePause(true);
    // 86'400 seconds are one whole day, so the return falls on another date at whatever hour the
    // test runs.
    Engine::Clock::Advance(86'400);
    Engine::Hooks::RaisePause(false);
    Step(3);
    EXPECT_THAT(TakePaths(), ElementsAre("/LoginServerRec"));
}

TEST_F(PublisherServices, TheEnvironmentCheckTellsWhichServersToUse)
{
    std::vector<bool> answers;
    const auto check = [&](const char* reply)
    {
        publisher.SetReply("/CheckEnv", reply);
        // Counted before the call, so the wait is also right if the answer comes at once.
        const size_t count = answers.size() + 1;
        OrvaniSDK::Instance().CheckTest("vdn", 1, [&answers](bool isTest) { answers.push_back(isTest); });
        ASSERT_TRUE(StepUntil([&answers, count] { return answers.size() == count; }));
    };
    // Result 0 with message 1 is the one reply that means test servers. Another message, an error
    // code and a text that is no JSON all give false, so the caller is not left waiting.
    for (const char* const reply : {R"({"result":"0","message":1})", R"({"result":"0","message":2})",
                                    R"({"result":"E001","message":1})", "no reply"})
    {
        check(reply);
    }
    EXPECT_THAT(answers, ElementsAre(true, false, false, false));
    // Three answers were false but the toast came twice: a false answer alone is no failure.
    EXPECT_EQ(GetCalls("GameOrvaniSDKPlugin.toast(a text Orvani Server Connect Fail)").size(), 2u);
}

TEST_F(PublisherServices, PlayersOfAnOldVersionHearOfTheNewOne)
{
    Start();
    const auto logIn = [this](const char* here, const char* newest)
    {
        questions.clear();
        // Both versions are set before the login, which is when they are compared.
        SDKData::Get().Setting.packageVersion = here;
        SDKData::Get().SetNotify(NotifyData::GOOLGE_VERSION, newest);
        LumoplayChannel::ChannelManager::GetInstance().StartLogin({});
        LogIn("Ariane");
        Step(3);
        // Asked exactly once; a second question in the same login would fail too.
        return std::ranges::count(questions, "There is a newer version. Get it now?") == 1;
    };
    EXPECT_TRUE(logIn("1.2", "1.3"));
    // The empty queue says yes, and that leads to the game's page in the store.
    EXPECT_THAT(GetCalls("android.net.Uri.parse"),
                Contains("android.net.Uri.parse(a text market://details?id=sample.game)"));
    // Read as a decimal number 1.10 equals 1.1, which is less than 1.2, so nothing is asked.
    EXPECT_FALSE(logIn("1.2", "1.10")); // they are decimal numbers
    EXPECT_FALSE(logIn("1.2", ""));
}

TEST_F(PublisherServices, TheMenuComesBackAfterEveryQuestionAndPage)
{
    Start();
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    // Looks at the last call alone, so there must have been one; that is why the menu is shown
    // before the first question.
    const auto isMenuShown = [] { return GetCalls("SDKProxyHelper.toggleMenu").back().ends_with("True)"); };
    sdk.ShowFloatingMenu(true);
    const auto ask = [&](std::deque<bool> wanted)
    {
        answers = std::move(wanted);
        sdk.GetRating().AskRating();
        // Checked before any step: the menu has to go together with the call, not some frames
        // later.
        EXPECT_FALSE(isMenuShown());
        Step(10);
    };
    ask({true}); // rates it
    EXPECT_TRUE(isMenuShown());
    EXPECT_THAT(GetCalls("android.net.Uri.parse"),
                Contains("android.net.Uri.parse(a text market://details?id=sample.game)"));
    // The first no declines the rating, the second the offer to write to the publisher.
    ask({false, false}); // says nothing
    EXPECT_TRUE(isMenuShown());
    ask({false, true}); // would write, but nobody plays yet
    EXPECT_TRUE(isMenuShown());
    OrvaniAnalytics::LoginWithServerId("77", 0);
    // With a player logged in, the same answers now open the service page, and the menu stays away
    // until that page is closed.
    ask({false, true});
    ASSERT_TRUE(WaitForPage("/sdkServiceV8.shtml"));
    EXPECT_FALSE(isMenuShown());
    GetView().PressClose();
    EXPECT_TRUE(isMenuShown());
    ask({false, true});
    ASSERT_TRUE(WaitForPage("/sdkServiceV8.shtml"));
    // A refusal that comes from the page itself must bring the menu back just as the close button
    // does.
    GetView().Follow("orvani://Service?result=E001"); // the page cannot serve him
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_TRUE(isMenuShown());

    // The player has put the menu away himself. The call after it, though it asks for the menu,
    // must not reach the phone, so the count stays the same.
    Send("OnMenuUserHide", "");
    const size_t count = GetCalls("SDKProxyHelper.toggleMenu").size();
    sdk.ShowFloatingMenu(true);
    EXPECT_EQ(GetCalls("SDKProxyHelper.toggleMenu").size(), count);
}

TEST_F(PublisherServices, APageLeadsElsewhereAndSaysHowLargeItIs)
{
    Start();
    const auto open = [this]
    {
        // The service page needs a player, so each opening logs one in first.
        OrvaniAnalytics::LoginWithServerId("77", 0);
        Send("OnMenuResult", SDKData::Get().GetURL(MRP::CUSTOMER_SERVICE));
        ASSERT_TRUE(WaitForPage("/sdkServiceV8.shtml"));
    };
    open();
    // The message gives width and height in percent. Half of 1000 leaves 500, of which 250 lie to
    // the left; 300 percent is more than the screen has, and the top inset is 0, not negative.
    GetView().Follow("orvani://NotifySize?result=0&message=50,300");
    const auto insets = GetView().listener.getInsets(1000, 400);
    EXPECT_EQ(insets.left, 250);
    EXPECT_EQ(insets.top, 0);
    // One number is missing, so the message is dropped as a whole and the size from before stays.
    GetView().Follow("orvani://NotifySize?result=0&message=80");
    EXPECT_EQ(GetView().listener.getInsets(1000, 400).left, 250) << "half of an answer is none";
    GetView().Follow("orvani://Dance?result=0");
    EXPECT_TRUE(HasLogged("OrvaniSDK: protocol error Dance"));
    // Without a scheme in message there is no address to open, and the page stays where it is.
    GetView().Follow("orvani://Open?result=nowhere");
    EXPECT_TRUE(GetView().IsShown());
    // The address is put together from both fields, message as the scheme and the decoded result
    // as the rest; then the page gives way.
    GetView().Follow("orvani://Open?message=https&result=river.example%2Fnews");
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_THAT(GetCalls("android.net.Uri.parse"),
                Contains("android.net.Uri.parse(a text https://river.example/news)"));
    // The previous message has closed the page, so it is opened again, with the number of started
    // activities noted first.
    const size_t count = GetCalls("startActivity").size();
    open();
    // The scheme decides: a file is not handed to the phone even though the publisher's own page
    // asks for it.
    GetView().Follow("orvani://Open?message=file&result=%2Fetc%2Fpasswd");
    EXPECT_EQ(GetCalls("startActivity").size(), count);
    EXPECT_TRUE(HasLogged("an address that the game does not open: file"));
}

TEST_F(PublisherServices, ANoticeIsOnlyNoted)
{
    struct Notices : PushMessaging
    {
        void Listen(std::function<void(const std::string&)>,
                    std::function<void(const Message&)> onMessage) override
        {
            // Keeps the layer's handler, so that the test can deliver a notice whenever it likes.
            tell = std::move(onMessage);
        }
        void Subscribe(const std::string&) override {}
        std::function<void(const Message&)> tell;
    } notices;
    // Must be in place before Start, during which the layer registers its handler; otherwise tell
    // would be empty and calling it would throw.
    Outside<PushMessaging>::Set(&notices);
    Start();
    Step();
    notices.tell(
        {.title = "Come back", .body = "", .from = "river", .id = "7", .type = "", .data = {{"gift", "5"}}});
    Step(2);
    // Unhooked before the local object is gone; the checks below need nothing but the log.
    Outside<PushMessaging>::Set(nullptr);
    for (const char* const line : {"title: Come back", "from: river", "  gift: 5", "MessageId: 7"})
    {
        EXPECT_TRUE(HasLogged(line)) << line;
    }
    // The body and the type were empty, and empty fields get no line.
    EXPECT_FALSE(HasLogged("body: ") || HasLogged("MessageType: "));
}

TEST_F(PublisherServices, TheChannelSignsOutAndShowsTheFansGroup)
{
    Start();
    // Start may have signed out already, so the test compares with the count from before.
    const size_t signOuts = GetCalls("GoogleActivity.stop").size();
    LumoplayChannel::ChannelManager::GetInstance().Logout();
    EXPECT_EQ(GetCalls("GoogleActivity.stop").size(), signOuts + 1);
    LumoplayChannel::ChannelManager::GetInstance().OpenFacebookApp();
    EXPECT_THAT(GetCalls("com.lumoplay.gwebviewlib").back(),
                testing::EndsWith("https://network.example/groups/5003)"));
}

TEST_F(PublisherServices, ThePushTokenReachesWhoeverAskedButNoLog)
{
    std::vector<std::string> tokens;
    const auto note = [&tokens](const std::string& token) { tokens.push_back(token); };
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    sdk.SetFCMTokenCallBack(note); // too early
    sdk.Init("vdn", false, false, "en");
    // Registered a second time before the token comes, the callback still hears of it once.
    sdk.SetFCMTokenCallBack(note);
    Step(3);
    ASSERT_EQ(tokens.size(), 1u);
    // The token is known by now, so the callback runs inside this call, without a step in between.
    sdk.SetFCMTokenCallBack(note); // it is here
    EXPECT_EQ(tokens.size(), 2u);
    EXPECT_FALSE(HasLogged(tokens[0]));
}

TEST_F(PublisherServices, WhereThePublisherDecidesThePlayerChoosesALanguage)
{
    // Init of the data comes first, because the setting has to be there when the SDK's own Init
    // looks at it.
    SDKData::Init("vdn", false, false);
    SDKData::Get().Setting.USE_MR_LANGUAGE = true;
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    sdk.Init("vdn", false, false, "en");
    EXPECT_TRUE(HasLogged("Should not init languge with MRLanguage option"));
    // The form of Init without a language is the one that goes with this setting, and it opens the
    // page of choices.
    sdk.Init("vdn", false, false);
    ASSERT_TRUE(WaitForPage("/selectLanguageV8.shtml"));
    publisher.TakeHeard();
    Press("中文");
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage(), "zh-CN");
    // The version 0 in the request says that no texts of this language are here yet.
    EXPECT_THAT(WaitFor("/resourceLanguage.shtml").text, testing::HasSubstr("&language=zh-CN&resver=0&"));
    ASSERT_TRUE(StepUntil([] { return SDKData::Get().GetLanguageResVer() == "2"; }));
    EXPECT_EQ(GameOrvaniString::GetLang(GameOrvaniString::LANG_Cancel), "取消");
}

TEST_F(PublisherServices, TheNextStartSpeaksTheChosenLanguageAtOnce)
{
    SDKData::Init("vdn", false, false);
    SDKData::Get().Setting.USE_MR_LANGUAGE = true;
    OrvaniSDK::Instance().Init("vdn", false, false);
    ASSERT_TRUE(WaitForPage("/selectLanguageV8.shtml"));
    Press("中文");
    ASSERT_TRUE(StepUntil([] { return SDKData::Get().GetLanguageResVer() == "2"; }));
    // Written as a preference, so it outlasts the resets in the loop below.
    Preferences::Write(GameOrvaniString::MR_GAME_LANGUAGE, "ja");
    // Chosen twice in a row, ja must survive a start that follows zh-CN and one that follows ja
    // itself.
    for (const char* const chosen : {"zh-CN", "ja", "ja"})
    {
        SDKData::Get().SetUserSelectLanguage(chosen);
        // Acts as the end of the program: what was in memory is gone, what was stored as a
        // preference stays.
        SDKData::Forget();
        GameOrvaniString::SetLang(nullptr);
        // Proves that the texts have really gone, so that finding them again after Init means they
        // were read from storage.
        EXPECT_NE(GameOrvaniString::GetLang(GameOrvaniString::LANG_Cancel), "取消");
        SDKData::Init("vdn", false, false);
        EXPECT_EQ(SDKData::Get().GetUserSelectLanguage(), chosen);
        // Holds for ja as well: as long as its own texts are missing, the stored Chinese ones are
        // used.
        EXPECT_EQ(GameOrvaniString::GetLang(GameOrvaniString::LANG_Cancel), "取消");
        // One side is made a string because comparing two char pointers would compare addresses.
        // For ja the version is 0, so its texts will still be fetched.
        EXPECT_EQ(SDKData::Get().GetLanguageResVer(), chosen == std::string("ja") ? "0" : "2");
        EXPECT_EQ(SDKData::Get().Language, "") << "the game says it anew";
    }
}

/// The channel asks the setting which of the two forms it is.
TEST_F(PublisherServices, TextsOfALanguageThatWasLeftAreDropped)
{
    SDKData::Init("vdn", false, false);
    SDKData::Get().Setting.USE_MR_LANGUAGE = true;
    LumoplayChannel::ChannelManager::GetInstance().Init({});
    ASSERT_TRUE(WaitForPage("/selectLanguageV8.shtml"));
    int answers = 0;
    const std::function<void()> note = [&answers] { ++answers; };
    // Counts the answers, which tells the test when the late one has been dealt with.
    OrvaniSDK::Instance().GetLanguages().OnResourceLanguage.Add(
        decltype(Languages::OnResourceLanguage)::Handler(Engine::ToValue(note).AsFunction()));
    Press("中文");
    // The request for the Chinese texts has to be under way before the language changes, or there
    // would be no late answer to drop.
    ASSERT_TRUE(StepUntil([this] { return HasLogged("GetLanguageResourceFromServer begin"); }));
    SDKData::Get().SetUserSelectLanguage("en"); // before they are here
    ASSERT_TRUE(StepUntil([&answers] { return answers > 0; }));
    // Neither the version nor the texts of the late answer may have been taken over for English.
    EXPECT_EQ(SDKData::Get().GetLanguageResVer(), "0");
    EXPECT_NE(GameOrvaniString::GetLang(GameOrvaniString::LANG_Cancel), "取消");
}

TEST_F(PublisherServices, ItsPagesKeepTheirLanguageAsLongAsTheGameKeepsItsOwn)
{
    // With this reply the start stores no language, so the choice made below is the first.
    publisher.SetReply("/checkLanguage.shtml", R"({"result": "1"})"); // nothing that would be kept
    Start();
    publisher.SetReply("/checkLanguage.shtml", "");
    Languages& languages = OrvaniSDK::Instance().GetLanguages();
    languages.ShowLanguageSelect();
    ASSERT_TRUE(WaitForPage("/selectLanguageV8.shtml"));
    Press("中文");
    // Drops the requests made so far, so that the count at the end covers just the two calls of
    // SetLanguage.
    publisher.TakeHeard();
    SDKData::Forget(); // the next start
    SDKData::Init("vdn", false, false);
    // The game names the language it had before, so the player's own choice for the pages stands.
    languages.SetLanguage("en", false);
    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage(), "zh-CN");
    // Now the game's language has changed, and the pages follow it once the server has answered.
    languages.SetLanguage("zh-TW", false);
    ASSERT_TRUE(StepUntil([] { return SDKData::Get().GetUserSelectLanguage() == "zh-TW"; }));
    // Of the two calls one asked the server; the unchanged language cost no request.
    EXPECT_EQ(std::ranges::count(TakePaths(), "/checkLanguage.shtml"), 1);
}

TEST_F(PublisherServices, AnAnswerAboutALanguageThatWasLeftChangesNothing)
{
    Start();
    // Start has written the same line already, and the wait below would end at once on the old
    // one.
    log.clear();
    OrvaniSDK::Instance().GetLanguages().SetLanguage("zh-CN", false);
    // Set by hand while the request for zh-CN is still open, so that its answer no longer fits the
    // language of the game.
    SDKData::Get().Language = "en"; // whose answer was faster
    ASSERT_TRUE(StepUntil([this] { return HasLogged("GetLanguageInfoFromServer end"); }));
    EXPECT_EQ(SDKData::Get().GetUserSelectLanguage(), "en");
}

} // namespace
