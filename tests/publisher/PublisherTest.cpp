#include "tests/publisher/PublisherTest.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/Settings.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/standin/PluginStandIn.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "engine/device/AndroidStandIn.h"
#include "engine/net/Http.h"
#include "tests/support/StepUntil.h"

namespace Testing
{

using GameOrvani::OrvaniSDK;
using GameOrvani::PluginStandIn;
using GameOrvani::SDKData;
using LumoplayChannel::ChannelManager;

PublisherTest::PublisherTest()
    : server([this](const Tools::HttpServer::Request& request)
             { return publisher.Answer(request).value_or(Tools::HttpServer::Reply{.status = 404}); },
             true)
{
    Engine::Http::Trust(server.GetCertificate());
    publisher.SetOrigin(server.GetUrl(""));
    Client::Settings::Use(Engine::Json::Object({{"publisher", publisher.GetClientSettings()}}));
    OpenSample();
    SDKData::Forget();
    GameOrvani::OrvaniAnalytics::Forget();
    GameOrvani::SDKSystemInfo::Forget();
    GameOrvani::GameOrvaniString::SetLang(nullptr);
    GameOrvani::ServiceNotes::Take();
    GetView().Hide();
    PluginStandIn::Forget();
    PluginStandIn::ask = [this](const PluginStandIn::Question& question, const PluginStandIn::Answer& answer)
    {
        questions.push_back(question.text);
        const bool isYes = answers.empty() || answers.front();
        answers.empty() ? void() : answers.pop_front();
        answer(isYes);
    };
    Engine::Node::Find("daemon")->Add<Client::DoOnMainThread>();
}

PublisherTest::~PublisherTest()
{
    world.reset();
    PluginStandIn::ask = {};
    Client::DoOnMainThread::ClearThread();
    Client::Settings::Use({});
    Engine::Http::Trust({});
}

void PublisherTest::Start()
{
    ChannelManager::GetInstance().Init({});
    ASSERT_TRUE(StepUntil([] { return OrvaniSDK::Instance().IsInit(); }));
}

bool PublisherTest::StepUntil(const std::function<bool()>& isSo)
{
    return Testing::StepUntil([this] { Step(); }, isSo);
}

bool PublisherTest::WaitForPage(const std::string& address)
{
    return StepUntil(
        [&address]
        {
            const auto& view = GetView();
            return !view.IsLoading() && view.IsShown() &&
                   view.GetAddress().find(address) != std::string::npos;
        });
}

std::vector<std::string> PublisherTest::ReadPage()
{
    std::vector<std::string> lines;
    std::ranges::transform(GetView().GetPage().items, std::back_inserter(lines),
                           &GameOrvani::WebPage::Item::text);
    return lines;
}

void PublisherTest::Press(const std::string& link)
{
    const auto items = GetView().GetPage().items; // the page may go
    const auto found = std::ranges::find(items, link, &GameOrvani::WebPage::Item::text);
    ASSERT_NE(found, items.end()) << link;
    GetView().Follow(found->target);
}

void PublisherTest::LogIn(const std::string& name)
{
    ASSERT_TRUE(WaitForPage("/MobileStartV8.shtml"));
    GetView().Submit(0, {{"name", name}});
    ASSERT_TRUE(StepUntil([] { return !GetView().IsShown(); }));
}

Tools::Publisher::Heard PublisherTest::WaitFor(const std::string& path)
{
    std::optional<Tools::Publisher::Heard> last;
    EXPECT_TRUE(StepUntil(
        [&]
        {
            for (auto& heard : publisher.TakeHeard())
            {
                last = heard.path == path ? std::optional(std::move(heard)) : last;
            }
            return last.has_value();
        }))
        << path;
    return last.value_or(Tools::Publisher::Heard());
}

std::vector<std::string> PublisherTest::TakePaths()
{
    std::vector<std::string> paths;
    for (const auto& heard : publisher.TakeHeard())
    {
        paths.push_back(heard.path);
    }
    return paths;
}

std::vector<std::string> PublisherTest::GetCalls(const std::string& start)
{
    std::vector<std::string> calls;
    for (const std::string& call :
         dynamic_cast<Engine::AndroidStandIn&>(Engine::AndroidBridge::Get()).GetCalls())
    {
        if (call.starts_with(start))
        {
            calls.push_back(call);
        }
    }
    return calls;
}

GameOrvani::WebViewStandIn& PublisherTest::GetView()
{
    return dynamic_cast<GameOrvani::WebViewStandIn&>(GameOrvani::Outside<GameOrvani::WebView>::Get());
}

} // namespace Testing
