/*
 * Sets up the publisher's layer with its own local server, and offers the steps that the tests
 * share. Requests reach the server through the door and are answered by publisher, or with 404
 * where it has no answer. Order matters in the constructor: certificates, origin and settings are
 * in place before the language is configured and any test can start the channel. The helpers step
 * the world until the view or the server shows what is wanted.
 */
#include "tests/publisher/PublisherTest.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/Settings.h"
#include "client/config/RegionTextLoader.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/GameChannels.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "engine/net/Credentials.h"
#include "tests/support/StepUntil.h"

namespace Testing
{

using GameOrvani::OrvaniSDK;
using LumoplayChannel::ChannelManager;

PublisherTest::PublisherTest()
    : server([this](const Tools::HttpServer::Request& request)
             { return publisher.Answer(request).value_or(Tools::HttpServer::Reply{.status = 404}); },
             &door)
{
    Engine::Credentials::Use({.authorities = door.GetCertificate(), .own = door.GetClientCertificate()});
    // Can't be done any earlier, because the address is known once the server exists.
    publisher.SetOrigin(server.GetUrl(""));
    Client::Settings::Use(Engine::Json::Object({{"publisher", publisher.GetClientSettings()}}));
    OpenSample();
    EXPECT_TRUE(Client::RegionTextLoader::GetInstance().LoadFile(SampleContent().texts / "en_us.bbb"));
    LumoplayChannel::GameChannels::ConfigLanguage();
    Engine::Node::Find("daemon")->Add<Client::DoOnMainThread>();
}

PublisherTest::~PublisherTest()
{
    // The world goes first, while the settings and certificates that its objects may use are still
    // there.
    world.reset();
    Client::DoOnMainThread::ClearThread();
    Client::Settings::Use({});
    Engine::Credentials::Use({});
}

void PublisherTest::Start()
{
    ChannelManager::GetInstance().Init({});
    ASSERT_TRUE(StepUntil([] { return OrvaniSDK::Instance().IsInit(); }));
}

bool PublisherTest::StepUntil(const std::function<bool()>& isSo)
{
    // Each round moves the world by one step, and then the condition is asked again.
    return Testing::StepUntil([this] { Step(); }, isSo);
}

bool PublisherTest::WaitForPage(const std::string& address)
{
    return StepUntil([&address] { return Shows(address); });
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
    // Ends this function but not the test that called it, which goes on with the page unchanged.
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
                // Keeps the latest match: of /a, /b, /a a wait for /a returns the third. The
                // others of that batch are gone for later calls, because TakeHeard has handed them
                // over.
                last = heard.path == path ? std::optional(std::move(heard)) : last;
            }
            return last.has_value();
        }))
        << path;
    // When the wait has failed this is an empty record, so that the caller can go on to its own
    // checks.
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

} // namespace Testing
