#pragma once

#include "tests/publisher/FreshPhone.h"
#include "tests/support/PackedContent.h"
#include "tools/server/Door.h"
#include "tools/server/HttpServer.h"
#include "tools/server/Publisher.h"

namespace Testing
{

/// The publisher's layer without a game, on a phone on which it was never started, and his servers.
class PublisherTest : public PackedContent, protected FreshPhone
{
protected:
    PublisherTest();
    ~PublisherTest() override;

    /// Through the channel, as the game does it, until the start-up requests are answered.
    void Start();
    bool StepUntil(const std::function<bool()>& isSo);
    /// A page is there, and nothing is on its way.
    bool WaitForPage(const std::string& address);
    /// What the page says and offers.
    static std::vector<std::string> ReadPage();
    /// The line of that text.
    static void Press(const std::string& link);
    void LogIn(const std::string& name);
    /// What was sent there, the latest of what nobody has taken yet.
    Tools::Publisher::Heard WaitFor(const std::string& path);
    std::vector<std::string> TakePaths();

    Tools::Publisher publisher;
    Tools::Door door{"127.0.0.1"};
    Tools::HttpServer server;
};

} // namespace Testing
