/*
 * Checks, byte for byte, what the publisher's layer sends: the signed forms, the requests made at
 * the start and on events, and the pages opened for a player. The first test calls Signature
 * directly under a fixed key and time zone, so whole hashes can be compared. The others start the
 * SDK, let it talk to the test's publisher and compare what that has heard, with Mask covering the
 * values that change from run to run. The order of the fields is part of each expectation.
 */
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/sdk/Account.h"
#include "client/publisher/sdk/FanPage.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/Signature.h"
#include "engine/graphics/Display.h"
#include "tests/publisher/PublisherTest.h"
#include "tests/support/TimeZone.h"

namespace
{

using namespace GameOrvani;

class PublisherWire : public Testing::PublisherTest
{
protected:
    /// Without what is another in each run. The server has checked the hash.
    static std::string Mask(std::string text)
    {
        // "time=" does not match inside "timestamp=", so both are listed. The last name is for
        // JSON packets, where the value ends at a comma.
        for (const std::string name :
             {"time=", "timestamp=", "hash=", "rdid=", "advid=", "data=", "\"time\":"})
        {
            for (size_t at = text.find(name); at != std::string::npos; at = text.find(name, at + 1))
            {
                const size_t value = at + name.size();
                // A value reaches to the next & or comma, or to the end of the text:
                // "time=1700007200&version=8" becomes "time=X&version=8". A JSON number in last
                // place would lose its closing brace too.
                text.replace(value, std::min(text.find_first_of("&,", value), text.size()) - value, "X");
            }
        }
        return text;
    }
};

TEST_F(PublisherWire, FormsAreSignedAsOrdinaryToolsDoIt)
{
    // Two hours east of Greenwich: the publisher wants the time that the player sees.
    const Testing::TimeZone east("Etc/GMT-2");
    SDKData::Init("vdn", false, false);
    // The expected hashes are written out, so they hold just for this key, time and user.
    SDKData::Get().Setting.MD5_KEY = "sample key";
    SDKData::Get().UserId = "u1";
    using Engine::Url;
    // This form names the platform instead of ostype and carries the version it is given, not the
    // 8 of the two others.
    EXPECT_EQ(
        Url::WriteForm(Signature::SignCheckEnv("vdn", 1)),
        "gamecode=vdn&platform=Android&time=1700007200&version=1&hash=ee98d897c49d1b71d7f02fb055fef504");
    // The caller's own fields stand between the version and the hash, in the order given.
    EXPECT_EQ(Url::WriteForm(Signature::SignEndpoint({{"language", "zh-TW"}, {"resver", "0"}})),
              "gamecode=vdn&ostype=0&time=1700007200&version=8&language=zh-TW&resver=0"
              "&hash=0604e6eea094797bc4601d10e11032a5");
    EXPECT_EQ(Url::WriteForm(Signature::SignRecord()),
              "uid=u1&gamecode=vdn&ostype=0&time=1700007200&version=8&hash=54d612f6f2f5e222c55ca2c92b553470");
}

TEST_F(PublisherWire, EachServerGetsItsFieldsInOrder)
{
    Start();
    OrvaniSDK::Instance().CheckTest("vdn", 7, [](bool) {});
    // Comes before the custom event, whose record below carries the same character_name and sid.
    OrvaniAnalytics::LoginWithServerId("77", 3);
    OrvaniAnalytics::CustomEvent("created group", 1);
    OrvaniAnalytics::CreateRole();
    Step(5);
    std::map<std::string, std::string> sent;
    for (const auto& heard : publisher.TakeHeard())
    {
        // A path that is heard twice keeps its last text.
        sent[heard.path] = Mask(heard.text);
    }
    const std::string signedStart = "gamecode=vdn&ostype=0&time=X&version=8";
    // The uid is empty because nobody has logged in here.
    const std::string identity = "&uid=&gamecode=vdn&ostype=0&time=X&version=8&hash=X";
    const std::map<std::string, std::string> expected{
        {"/CheckEnv", "gamecode=vdn&platform=Android&time=X&version=7&hash=X"},
        {"/m_get_promo_info.shtml", signedStart + "&hash=X"},
        {"/checkLanguage.shtml", signedStart + "&language=en&hash=X"},
        {"/getSDKBanner.shtml", signedStart + "&language=en&hash=X"},
        {"/getFtMenu.shtml", signedStart + "&language=en&hash=X"},
        {"/InstallRec", "language=en&country_code=US&advid=X&af=device&channel=google" + identity},
        {"/LoginServerRec",
         "character_name=77&sid=3&advid=X&af=device&system_language=en&resource_language=en"
         "&channel=google" +
             identity},
        {"/CustomRec", "character_name=77&sid=3&advid=X&af=device&channel=google&eventType=created+group"
                       "&eventValue=1" +
                           identity},
        {"/pagead/conversion/77/", "&bundleid=sample.game&lat=0&appversion=1.0.0&sdkversion=8"
                                   "&usage_tracking_enabled=1&gms=1&auto=1&timestamp=X&osversion=9&rdid=X"
                                   "&idtype=advertisingid&label=new&value=0.00"}};
    for (const auto& [path, text] : expected)
    {
        // A request that was not sent reads as an empty text and fails. Paths that are sent but
        // not listed go unnoticed.
        EXPECT_EQ(sent[path], text) << path;
    }
}

TEST_F(PublisherWire, PagesLearnWhoAsks)
{
    // Set before the start, as the pages are told this size in their width and height.
    Engine::Display::SetSize(1280, 720);
    Start();
    SDKData::Get().UserId = "u1";
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    sdk.GetAccount().loginAfterBanner();
    const std::string screen = "&request_locale=en&platform=lumoplay&width=1280&height=720";
    EXPECT_EQ(WaitFor("/MobileStartV8.shtml").text, "&deviceID=&version=8&GameID=vdn" + screen);
    // Gives the rid and sid that both packets below contain.
    OrvaniAnalytics::LoginWithServerId("77", 3);

    sdk.GetPage().innerServiceWithServerId("3", SDKData::Get().GetURL(MRP::CUSTOMER_SERVICE));
    const auto service = WaitFor("/sdkServiceV8.shtml");
    EXPECT_EQ(Mask(service.text), "&data=X&GameID=vdn" + screen);
    // The server was passed as the text "3" but is a number in the packet.
    EXPECT_EQ(Mask(service.packet.Write()),
              R"({"gamecode":"vdn","sid":3,"uid":"u1","rid":"77","ip":"127.0.0.1","time":X,"version":"8"})");

    sdk.GetFanPage().OpenFBCommunity(3, FbCommOption::TWITTER);
    const auto fans = WaitFor("/fbCommStartV8.shtml");
    EXPECT_EQ(Mask(fans.text), "&option=FANS_COUNT&data=X&version=8&GameID=vdn" + screen);
    // Compared without Mask, as this packet holds no time. The chosen option arrives as pageIndex
    // 3.
    EXPECT_EQ(fans.packet.Write(), R"({"sid":3,"uid":"u1","rid":"77","isLike":false,"isTwitter":false,)"
                                   R"("email":"member@network.example","language":"en","pageIndex":3})");
    // The packet carries the player's mail address, but the log must not show it.
    EXPECT_FALSE(HasLogged("member@network.example"));
}

} // namespace
