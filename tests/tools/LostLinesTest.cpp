#include "client/net/SecurityAgent.h"
#include "client/net/session/MessageProtocol.h"
#include "client/net/session/PackageProtocol.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "tests/support/HeldNetworkClock.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/GameServer.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/ssl.hpp>
#include <asio/write.hpp>
#include <unistd.h>

namespace
{

using namespace Client;
using Engine::Json;

constexpr const char* Phrase = "Sample_phrase_16";

/// A connection that its client may have given up: what it was to carry arrives all the same, whenever a test
/// wants it to.
class Line
{
public:
    Line(const std::string& address, const std::string& own)
    {
        secret.use_certificate(asio::buffer(own), asio::ssl::context::pem);
        secret.use_private_key(asio::buffer(own), asio::ssl::context::pem);
        socket.emplace(context, secret);
        socket->next_layer().connect({asio::ip::make_address(address), 3010});
        socket->handshake(asio::ssl::stream_base::client);
    }

    void Send(PackageType type, const std::string& body = {})
    {
        asio::write(*socket, asio::buffer(PackageProtocol::encode(type, body)));
    }
    /// The body of the next one.
    std::string Await(PackageType type)
    {
        while (true)
        {
            while (!heard.empty())
            {
                const auto [next, body] = heard.front();
                heard.pop_front();
                isEnded |= next == PackageType::PKG_KICK;
                if (next == type)
                {
                    return body;
                }
            }
            std::array<char, 4096> chunk;
            packages.Feed({chunk.data(), socket->read_some(asio::buffer(chunk))},
                          [this](std::string_view bytes)
                          {
                              const Package package = PackageProtocol::decode(bytes);
                              heard.emplace_back(package.type, package.body);
                              return true;
                          });
        }
    }
    Json Ask(const std::string& route, const Json& body)
    {
        Send(PackageType::PKG_DATA, messages.encode("connector." + route, ++lastId, body));
        while (true)
        {
            const auto message = messages.decode(Await(PackageType::PKG_DATA));
            if (message && message->type == MessageType::MSG_RESPONSE)
            {
                return message->data;
            }
        }
    }

    bool isEnded = false; // the server has said that somebody else is in the game

private:
    std::deque<std::pair<PackageType, std::string>> heard;
    asio::io_context context;
    asio::ssl::context secret{asio::ssl::context::tls_client};
    std::optional<asio::ssl::stream<asio::ip::tcp::socket>> socket;
    PackageStream packages;
    MessageProtocol messages;
    uint32_t lastId = 0;
};

class LateOrders : public testing::Test
{
protected:
    LateOrders()
    {
        constexpr double noon = 1'700'049'600;
        Engine::Clock::Hold(noon);
        TavSecurity::SecurityAgent::Initialize(Phrase);
    }
    ~LateOrders() override { Engine::Clock::Release(); }

    int Enter(Line& line, bool isBack = true) const
    {
        const Json body = Json::Object(
            {{"uid", ann.uid}, {"token", ann.token}, {"assetsVer", 0}, {"relogin", isBack ? 0 : 1}});
        return line.Ask("playerHandler.enterGame", body)["code"].AsInt();
    }
    static int Buy(Line& line)
    {
        return line.Ask("shopHandler.buy", Json::Object({{"id", 4}}))["code"].AsInt();
    }
    int CountGems() { return server.GetGame("Ariane")["player_info"]["diamond"].AsInt(); }

    const Testing::TemporaryFolder folder;
    const std::filesystem::path content = Testing::SampleContent().source;
    const Tools::Accounts::Account ann = Tools::Accounts(folder / "accounts", content).LogIn("Ariane");
    Tools::GameServer server{{.folder = folder.GetPath(), .content = content, .passPhrase = Phrase}};
    const std::string certificate = server.GetClientSettings()["clientCertificate"].AsText();
    Line first{server.GetAddress(), certificate};
    Line second{server.GetAddress(), certificate};
};

TEST_F(LateOrders, CountNoMoreOnceThePlayerIsBackOverAnotherLine)
{
    ASSERT_EQ(Enter(first, false), 200);
    ASSERT_EQ(Enter(second), 200);
    const int before = CountGems();
    EXPECT_EQ(Buy(first), 401);
    EXPECT_EQ(CountGems(), before);

    EXPECT_EQ(Enter(first), 401) << "his own log-in, from before he came back";
    EXPECT_EQ(Buy(second), 200);
    EXPECT_LT(CountGems(), before);
    EXPECT_FALSE(second.isEnded);
}

TEST_F(LateOrders, AreCarriedOutOnceOnASlowLine)
{
    constexpr double wayThereAndBack = 4; // seconds
    ASSERT_EQ(Enter(first, false), 200);
    ASSERT_EQ(Buy(first), 200);
    const int after = CountGems();
    ASSERT_EQ(Enter(second), 200);
    Engine::Clock::Advance(wayThereAndBack);
    second.Ask("playerHandler.afterEnterGame", Json::Object());
    Engine::Clock::Advance(wayThereAndBack);
    EXPECT_EQ(Buy(second), 200);
    EXPECT_EQ(CountGems(), after);
    EXPECT_EQ(Buy(second), 200);
    EXPECT_LT(CountGems(), after) << "this one is new";
}

/// It is another day by the time he is back, and he may buy as much again.
TEST_F(LateOrders, TellNothingThatIsOlderThanTheAccount)
{
    constexpr double day = 86'400;
    ASSERT_EQ(Enter(first, false), 200);
    ASSERT_EQ(Buy(first), 200);
    Engine::Clock::Advance(day);
    ASSERT_EQ(Enter(second), 200);
    second.Ask("playerHandler.afterEnterGame", Json::Object());
    const Json again = second.Ask("shopHandler.buy", Json::Object({{"id", 4}}));
    EXPECT_EQ(again["code"], Json(200));
    EXPECT_TRUE(again["new_data"]["today"].IsNull());
}

/// A lid is closed, or a debugger has stopped the client. Only the former is gone for long.
TEST(SilentClients, AreAwayUntilTheyAreHeardAgain)
{
    const Testing::HeldNetworkClock clock;
    const TavSecurity::BodyCipher cipher(Phrase);
    const int process = getpid(); // its address is nobody else's
    const std::string address = Engine::Concat("127.4.", process / 250 % 250 + 1, ".", process % 250 + 1);
    Tools::Door door(address);
    Tools::Connector connector(
        address, 3010, cipher, [](const auto&) { return Json::Object(); }, &door);
    connector.SetHeartbeat(10);
    const auto isThere = [&connector]
    {
        std::promise<bool> answer;
        connector.Later(0, [&] { answer.set_value(connector.IsThere(1)); });
        return answer.get_future().get();
    };
    Line line(address, door.GetClientCertificate());
    line.Send(PackageType::PKG_HANDSHAKE, R"({"sys":{"version":"0.3.0"}})");
    line.Await(PackageType::PKG_HANDSHAKE);
    line.Send(PackageType::PKG_HANDSHAKE_ACK);
    for (int beat = 1; beat <= 6; ++beat)
    {
        connector.Settle();
        Engine::NetworkClock::Advance(std::chrono::seconds(10));
        line.Await(PackageType::PKG_HEARTBEAT);
        EXPECT_EQ(isThere(), beat < 4) << beat;
    }
    line.Send(PackageType::PKG_HEARTBEAT);
    connector.Settle();
    EXPECT_TRUE(isThere());
}

} // namespace
