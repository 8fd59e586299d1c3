/*
 * Follows a login from the address a page leads to up to the callback that gets the player's id
 * and token. The first tests feed texts straight to WebMessage and WebPage, the parsers behind the
 * web view. The others use a fixture that starts the login through ChannelManager, lets the view
 * submit, follow or close, and steps the world until the local server has answered. A login that
 * succeeds adds a pair to logins; the tests of closed and foreign pages prove their point by that
 * list staying empty.
 */
#include "client/publisher/ChannelManager.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/WebMessage.h"
#include "client/publisher/standin/WebPage.h"
#include "engine/net/Http.h"
#include "tests/publisher/PublisherTest.h"

namespace
{

using GameOrvani::OrvaniSDK;
using GameOrvani::SDKData;
using LumoplayChannel::ChannelManager;
using testing::ElementsAre;

TEST(PublisherMessage, IsReadFromTheAddressThatAPageLeadsTo)
{
    using GameOrvani::WebMessage;
    // The query is cut at each ampersand and a part at its first equals sign, before anything is
    // decoded: %2B gives a plus and %26 an ampersand, while a bare plus gives a space. The slash
    // after Login is dropped, and the empty part and the lone x do no harm.
    const auto message =
        WebMessage::Parse("orvani://Login/?result=1&message=YWJj%2Bw==&user_name=A+b%26c&result=0&&x");
    EXPECT_EQ(message.scheme, "orvani");
    EXPECT_EQ(message.path, "Login");
    EXPECT_EQ(message.Get("message"), "YWJj+w=="); // a token keeps its end
    EXPECT_EQ(message.Get("user_name"), "A b&c");
    EXPECT_EQ(message.Get("result"), "0"); // the last one counts
    // A field that is absent and one without a value, as in the last address, both read as empty,
    // so callers need not tell them apart.
    for (const char* const broken : {"", "orvani", "orvani://", "://?", "?=&=", "orvani://Login?result"})
    {
        EXPECT_EQ(WebMessage::Parse(broken).Get("result"), "") << broken;
    }
}

TEST(WebPage, IsReadAsItsReaderSeesIt)
{
    using GameOrvani::WebPage;
    using Kind = WebPage::Item::Kind;
    // Title, script, the hidden input and the button of type button must give no item, and a line
    // break inside a paragraph counts as one space. Attributes come with double, single and no
    // quotes, and options without closing tags.
    const WebPage page = WebPage::Read(R"(<title>x</title><h1>Caf&eacute; &amp; more</h1><p>One
        <b>line</b></p><a href='/next?a=1&amp;b=2'>Next</a><script>var a = "<p>no</p>";</script>
        <form action=/go method=POST><input type=hidden name=id value=7><input name=user placeholder=Name>
        <input type=password name=secret><label>Stay <input type=checkbox name=stay checked></label>
        <select name=lang><option value=de>Deutsch<option value=en selected>English</select>
        <button name=how value=fast>Log <i>in</i></button><button type=button>Script</button></form>)");
    const std::vector<std::pair<Kind, std::string>> wanted{{Kind::Heading, "Café & more"},
                                                           {Kind::Text, "One line"},
                                                           {Kind::Link, "Next"},
                                                           {Kind::Field, "Name"},
                                                           {Kind::Field, ""},
                                                           {Kind::Tick, "Stay"},
                                                           {Kind::Choice, ""},
                                                           {Kind::Button, "Log in"}};
    ASSERT_EQ(page.items.size(), wanted.size());
    for (size_t i = 0; i < wanted.size(); ++i)
    {
        EXPECT_EQ(page.items[i].kind, wanted[i].first) << i;
        EXPECT_EQ(page.items[i].text, wanted[i].second);
    }
    // Entities are decoded in attributes as well as in text.
    EXPECT_EQ(page.items[2].target, "/next?a=1&b=2");
    EXPECT_TRUE(page.items[4].isPassword && page.items[5].isTicked);
    EXPECT_EQ(page.items[6].value, "en");
    EXPECT_EQ(page.items[7].value, "fast");
    ASSERT_EQ(page.forms.size(), 1u);
    EXPECT_TRUE(page.forms[0].isPost);
    // Hidden inputs are no items, since nobody sees them, but the form keeps them to be sent
    // along.
    EXPECT_EQ(page.forms[0].hidden.size(), 1u);

    const WebPage dense = WebPage::Read("one<h2>two</h2>three<a href=x>four</a>five");
    std::string kinds;
    for (const WebPage::Item& item : dense.items)
    {
        // Each kind gets its own mark: a space for text, an exclamation mark for a heading, an
        // angle bracket for the rest. The expected string so checks order, text and kind in one
        // go.
        kinds += item.text + (item.kind == Kind::Text ? " " : item.kind == Kind::Heading ? "! " : "> ");
    }
    EXPECT_EQ(kinds, "one two! three four> five ");

    std::string deep;
    for (int i = 0; i < 100'000; ++i)
    {
        deep += "<div>";
    }
    // 100'000 opening tags, 500'000 characters, come back as a single item instead of exhausting
    // the stack.
    EXPECT_EQ(WebPage::Read(deep).items.size(), 1u);
    // The cut counts characters, not tags: 90'000 of them are 18'000 nested elements, which hold
    // nothing to show and give no item.
    EXPECT_EQ(WebPage::Read(deep.substr(0, 90'000)).items.size(), 0u);
    // The same for one tag with 100'000 attributes, none of which has a value.
    std::string wide = "<a";
    for (int i = 0; i < 100'000; ++i)
    {
        wide += " a" + std::to_string(i);
    }
    EXPECT_EQ(WebPage::Read(wide + ">").items.size(), 1u);
}

/// Whatever way a page writes it, the player reads what he ticks.
TEST(WebPage, ABoxIsNamedByTheTextThatBelongsToIt)
{
    const std::string a = "<input type=checkbox name=a>";
    const std::string b = "<input type=radio name=b>";
    for (const std::string& form :
         {a + "Stay " + b + "News", "<label>" + a + "Stay</label> <label>" + b + "News</label>",
          a + "<label for=a>Stay</label>" + b + "<label for=b>News</label>", "<p>Stay " + a + "</p>News " + b,
          "<label for=a>Stay</label>" + a + "<label>News" + b + "</label>"})
    {
        const auto page = GameOrvani::WebPage::Read("<form>" + form + "</form>");
        ASSERT_EQ(page.items.size(), 2u) << form;
        // The two texts are joined without a separator, so a space left over at either end would
        // fail here.
        EXPECT_EQ(page.items[0].text + page.items[1].text, "StayNews") << form;
    }
    // Neither box has text of its own here, so each is called by its name attribute, and the words
    // before them stay an item of their own.
    const auto page = GameOrvani::WebPage::Read("<form>Choose: <label>" + a + "</label>" + b + "</form>");
    ASSERT_EQ(page.items.size(), 3u);
    EXPECT_EQ(page.items[1].text + page.items[2].text, "ab");
}

class PublisherLogin : public Testing::PublisherTest
{
protected:
    void StartLogin()
    {
        // The callback adds to the list each time it runs, so a login reported twice would show as
        // two entries.
        ChannelManager::GetInstance().StartLogin([this](const std::string& userId, const std::string& token)
                                                 { logins.emplace_back(userId, token); });
    }

    std::vector<std::pair<std::string, std::string>> logins;
};

TEST_F(PublisherLogin, APageNamesThePlayerAndHisToken)
{
    // As soon as the channel calls back, although its servers are still being asked.
    ChannelManager::GetInstance().Init([this] { StartLogin(); });
    LogIn("Ariane");
    ASSERT_EQ(logins.size(), 1u);
    // The server looks the pair up, which proves that the callback got what the server had issued,
    // and in the right order.
    EXPECT_EQ(publisher.FindName(logins[0].first, logins[0].second), "Ariane");
    EXPECT_EQ(SDKData::Get().UserName, "Ariane");
    EXPECT_FALSE(HasLogged(logins[0].second));

    int second = 0;
    ChannelManager::GetInstance().Init([&second] { ++second; }); // changes nothing
    EXPECT_EQ(second, 1);
    // The new callback takes the place of the one from StartLogin: after the next login second
    // goes from 1 to 2 while logins stays at one entry.
    ChannelManager::GetInstance().SwitchAccount([&second](const std::string&, const std::string&)
                                                { ++second; });
    LogIn("Corvin");
    EXPECT_EQ(second, 2);
    EXPECT_EQ(logins.size(), 1u);
}

TEST_F(PublisherLogin, WhoeverClosesThePageIsNotLoggedIn)
{
    Start();
    int cancelled = 0;
    OrvaniSDK::Instance().OnServiceCancel = [&cancelled] { ++cancelled; };
    ChannelManager::GetInstance().ToggleFloatingMenu(true);
    StartLogin();
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    // The code E017 in a Login message counts as closing the page: the view hides and
    // OnServiceCancel runs.
    GetView().Follow("orvani://Login?result=E017");
    EXPECT_EQ(cancelled, 1);
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_TRUE(GetCalls("SDKProxyHelper.toggleMenu").back().ends_with("True)")) << "it comes back";
    // A cancelled login must leave nothing behind that would block the next one.
    StartLogin();
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    GetView().PressClose();
    EXPECT_FALSE(GetView().IsShown());
    EXPECT_THAT(logins, ElementsAre());
}

TEST_F(PublisherLogin, WhoeverClosesThePageBeforeItsAnswerIsNotLoggedIn)
{
    Start();
    StartLogin();
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    // Empties the list of requests, so that the wait below ends with the submitted form and not
    // with the page's own request.
    publisher.TakeHeard();
    GetView().Submit(0, {{"name", "Ariane"}});
    GetView().PressClose();
    ASSERT_TRUE(StepUntil([this] { return !publisher.TakeHeard().empty(); })); // it has come to the server
    // This request starts after the form has reached the server, so its finished answer serves as
    // a mark in time: by then the answer to the form has been given as well.
    const auto later = Engine::Http::Send({.url = server.GetUrl("/later")});
    ASSERT_TRUE(StepUntil([&later] { return later->IsDone(); })); // and so is that answer
    // A few more steps give a late answer the chance to do damage before the list is checked.
    Step(5);
    EXPECT_THAT(logins, ElementsAre());
}

/// A site knows its visitor by what it has given him, also on the way of a redirection.
TEST_F(PublisherLogin, PagesGetBackTheCookiesOfTheirSiteAlone)
{
    const auto serve = [](const Tools::HttpServer::Request& request) -> Tools::HttpServer::Reply
    {
        // A form or a redirection that arrived with another method would show this text instead of
        // the cookies.
        if (request.method != "GET")
        {
            return {.status = 405, .body = "<p>nothing is sent here</p>"};
        }
        if (request.path == "/enter")
        {
            // Both cookies come with the redirection itself, so they are lost unless the view
            // stores them before it asks for the next page.
            return {.status = 302,
                    .headers = "Location: /inside\r\nSet-Cookie: session=a=1; Path=/; HttpOnly\r\n"
                               "Set-Cookie: theme=dark\r\n"};
        }
        const auto cookies = request.headers.find("cookie");
        return {.body = "<p>" + (cookies != request.headers.end() ? cookies->second : "nobody") + "</p>",
                .headers = request.path == "/light"   ? "Set-Cookie: theme=light\r\n"
                           : request.path == "/leave" ? "Set-Cookie: session=x; Max-Age=0\r\n"
                                                      : ""};
    };
    const Tools::HttpServer site(serve);
    // Both servers run the same handler, so a cookie shown here could come from nowhere but the
    // other one.
    const Tools::HttpServer stranger(serve);
    const auto read = [this](const std::string& url)
    {
        GetView().Load(url);
        EXPECT_TRUE(StepUntil([] { return !GetView().IsLoading(); }));
        return ReadPage();
    };
    EXPECT_THAT(read(site.GetUrl("/")), ElementsAre("nobody"));
    // The name of a cookie ends at the first equals sign; the value a=1 keeps its own.
    EXPECT_THAT(read(site.GetUrl("/enter")), ElementsAre("session=a=1; theme=dark"));
    EXPECT_THAT(read(stranger.GetUrl("/")), ElementsAre("nobody"));
    // A new value replaces the old one under that name, and session stays as it was.
    read(site.GetUrl("/light"));
    EXPECT_THAT(read(site.GetUrl("/")), ElementsAre("session=a=1; theme=light"));
    // An age of zero removes the cookie, whatever its value says.
    read(site.GetUrl("/leave"));
    EXPECT_THAT(read(site.GetUrl("/")), ElementsAre("theme=light"));
}

TEST_F(PublisherLogin, APageOfSomebodyElseCanOnlyBeClosed)
{
    Start();
    StartLogin();
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    const Tools::HttpServer stranger([](const Tools::HttpServer::Request&)
                                     { return Tools::HttpServer::Reply{.body = "<p>Free diamonds</p>"}; });
    GetView().Follow(stranger.GetUrl("/gift"));
    ASSERT_TRUE(WaitForPage("/gift"));
    EXPECT_THAT(ReadPage(), ElementsAre("Free diamonds"));
    const size_t opened = GetCalls("startActivity").size();
    // Each of these would have an effect if it came from the publisher's page: a login, a browser,
    // another language, another size.
    for (const char* const message :
         {"Login?result=0&user_id=1&message=token", "Open?message=https&result=x.example",
          "SelectLanguage?result=ja", "NotifySize?result=0&message=1,1"})
    {
        GetView().Follow(std::string("orvani://") + message);
        EXPECT_TRUE(GetView().IsShown()) << message;
    }
    EXPECT_THAT(logins, ElementsAre());
    EXPECT_EQ(GetCalls("startActivity").size(), opened);
    EXPECT_NE(SDKData::Get().GetUserSelectLanguage(), "ja");
    // Closing is the exception: E017 is obeyed on a foreign page too, whatever the path, or the
    // player would be left with it.
    GetView().Follow("orvani://Any?result=E017");
    EXPECT_FALSE(GetView().IsShown());
}

} // namespace
