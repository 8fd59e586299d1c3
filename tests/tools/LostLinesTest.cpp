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
    static int Buy(Line& line, const Json& numbers = Json::Object())
    {
        const Json order = numbers.Clone();
        Json(order).Set("id", 4);
        return line.Ask("shopHandler.buy", order)["code"].AsInt();
    }
    int CountGems() { return server.GetGame("Ariane")["player_info"]["diamond"].AsInt(); }

    const Testing::TemporaryFolder folder;
    const std::filesystem::path content = Testing::SampleContent().source;
    const Tools::Accounts::Account ann = Tools::Accounts(folder / "accounts", content).LogIn("Ariane");
    const Tools::GameServer::Options options{
        .folder = folder.GetPath(), .content = content, .passPhrase = Phrase};
    Tools::GameServer server{options};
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

/// The client names what it sends again by the number that this had first. All that it buys is the same.
TEST_F(LateOrders, AreCarriedOutOnceAndEachThatIsNew)
{
    ASSERT_EQ(Enter(first, false), 200);
    int gems = CountGems();
    const auto pays = [&](Line& line, const char* numbers)
    {
        EXPECT_EQ(Buy(line, *Json::Parse(numbers)), 200);
        return std::exchange(gems, CountGems()) > gems;
    };
    EXPECT_TRUE(pays(first, R"({"transId": 5})"));
    ASSERT_EQ(Enter(second), 200);
    Engine::Clock::Advance(3600); // however long he has been away
    EXPECT_FALSE(pays(second, R"({"transId": 8, "repeats": 5})"));
    EXPECT_FALSE(pays(second, R"({"transId": 9, "repeats": 5})")) << "this answer was lost, too";
    EXPECT_TRUE(pays(second, R"({"transId": 12, "repeats": 10})")) << "10 never came here";
    EXPECT_FALSE(pays(second, R"({"transId": 13, "repeats": 10})"));

    Line third(server.GetAddress(), certificate);
    ASSERT_EQ(Enter(third, false), 200);
    EXPECT_TRUE(pays(third, R"({"transId": 15, "repeats": 10})")) << "another client has numbers of its own";
}

/// The server was killed before its answer went out.
TEST_F(LateOrders, AreKnownToAServerThatWasStartedAnew)
{
    ASSERT_EQ(Enter(first, false), 200);
    const Json called = first.Ask("heroHandler.recruit", Json::Object({{"transId", 5}}));
    const int after = CountGems();
    std::destroy_at(&server);
    std::construct_at(&server, options);
    Line back(server.GetAddress(), certificate);
    ASSERT_EQ(Enter(back), 200);
    const Json again = back.Ask("heroHandler.recruit", Json::Object({{"transId", 8}, {"repeats", 5}}));
    EXPECT_EQ(again["data"], called["data"]);
    EXPECT_TRUE(again["data"].Has("character"));
    EXPECT_EQ(CountGems(), after);
}

/// It is another day by the time he is back, and he may buy as much again.
TEST_F(LateOrders, TellNothingThatIsOlderThanTheAccount)
{
    constexpr double day = 86'400;
    ASSERT_EQ(Enter(first, false), 200);
    ASSERT_EQ(Buy(first, Json::Object({{"transId", 5}})), 200);
    Engine::Clock::Advance(day);
    ASSERT_EQ(Enter(second), 200);
    const Json order = Json::Object({{"id", 4}, {"transId", 8}, {"repeats", 5}});
    const Json again = second.Ask("shopHandler.buy", order);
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
