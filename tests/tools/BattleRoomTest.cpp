#include "tools/server/BattleRoom.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "engine/core/Clock.h"
#include "tests/support/NoRoomForThreads.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/Accounts.h"

#include <asio/io_context.hpp>
#include <asio/ip/udp.hpp>

namespace
{

using asio::ip::udp;
using Engine::Json;

/// Many heroes about a giant, who all do what they want, and a client of the first player's.
class BattleRooms : public testing::Test
{
protected:
    void Open(Tools::BattleRoom::Options options)
    {
        constexpr int giant = 1000308;
        options.id = 1;
        options.players = {ann.uid};
        std::vector<Tools::ServedFight::Team> teams;
        for (int i = 0; i < 5; ++i)
        {
            teams.push_back(
                {.uid = ann.uid + i, .heroes = ann.data["game"]["user_hero"], .isAutomatic = true});
        }
        const auto find = [this](const std::string& table, const Json& id)
        { return accounts.FindRow(table, id); };
        room = std::make_unique<Tools::BattleRoom>(options, Tools::ServedFight(teams, giant, find));
        room->AddPlace(ann.uid, place);
    }
    void Greet(udp::socket& socket, const char* address)
    {
        Greet(socket, address, place["secretCode"].AsText());
    }
    void Greet(udp::socket& socket, const char* address, const std::string& secret)
    {
        using Client::ServerBattleUDPClient;
        const std::string signature = ServerBattleUDPClient::Sign(ann.uid, room->GetId(), secret);
        const Json hello =
            Json::Object({{"act", static_cast<int>(ServerBattleUDPClient::BattleAction::StartupConnect)},
                          {"uid", ann.uid},
                          {"sig", signature}});
        socket.connect({asio::ip::make_address(address), static_cast<uint16_t>(place["port"].AsInt())});
        socket.non_blocking(true);
        socket.send(asio::buffer(stream.Pack(hello.Write())));
    }
    /// What a room that is stepped makes of all that it was sent.
    bool IsAnswered(udp::socket& socket)
    {
        room->GoOn();
        std::string bytes(1 << 16, 0);
        std::error_code error;
        bool isAnswered = false;
        while (socket.receive(asio::buffer(bytes), 0, error) > 0)
        {
            isAnswered = true;
        }
        return isAnswered;
    }

    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts{folder.GetPath(), Testing::SampleContent().source};
    const Tools::Accounts::Account ann = accounts.LogIn("Ann");
    const Json place = Json::Object();
    std::unique_ptr<Tools::BattleRoom> room;
    Client::DatagramStream stream;
    asio::io_context context;
};

/// Or a few more tries would have all of them.
TEST_F(BattleRooms, ThatCannotBeOpenedGiveTheirPortBack)
{
    const std::string address = "127.0.0.2"; // nobody else takes a port there meanwhile
    Open({.address = address});
    const Json port = place["port"];
    room.reset();
    {
        const Testing::NoRoomForThreads full;
        EXPECT_THROW(Open({.address = address}), std::system_error);
    }
    Open({.address = address});
    EXPECT_EQ(place["port"], port);
}

/// By a name players come to any of the machine's addresses, and hear only the one that they came to.
TEST_F(BattleRooms, AnswerFromWhereTheyAreAsked)
{
    Open({.address = "some-name"});
    for (const char* const address : {"127.0.0.1", "127.0.1.1"})
    {
        udp::socket socket(context, udp::v4());
        stream = {};
        Greet(socket, address);
        bool isAnswered = false;
        std::array<char, 4096> answer;
        socket.async_receive(asio::buffer(answer), [&isAnswered](const std::error_code& error, size_t size)
                             { isAnswered = !error && size > 0; });
        context.restart();
        context.run_for(std::chrono::seconds(10));
        EXPECT_TRUE(isAnswered) << address;
    }
}

TEST_F(BattleRooms, LetInWhomTheyHaveGivenASecret)
{
    Open({.address = "127.0.0.1", .isStepped = true});
    udp::socket stranger(context, udp::v4());
    Greet(stranger, "127.0.0.1", "a guess");
    EXPECT_FALSE(IsAnswered(stranger));
    udp::socket socket(context, udp::v4());
    stream = {};
    Greet(socket, "127.0.0.1");
    EXPECT_TRUE(IsAnswered(socket));
    EXPECT_FALSE(IsAnswered(stranger));
}

/// The player has not heard the answer, and would say the same until he gives up.
TEST_F(BattleRooms, AnswerAgainWhatComesOnceMore)
{
    Engine::Clock::Hold(Engine::Clock::Wall()); // else they repeat by themselves what nobody has confirmed
    Open({.address = "127.0.0.1", .isStepped = true});
    udp::socket socket(context, udp::v4());
    Greet(socket, "127.0.0.1");
    EXPECT_TRUE(IsAnswered(socket));
    EXPECT_FALSE(IsAnswered(socket));
    socket.send(asio::buffer(stream.Repeat()));
    EXPECT_TRUE(IsAnswered(socket));
    Engine::Clock::Release();
}

/// The server was held up for as long as the fight takes.
TEST_F(BattleRooms, TellAllThatWasMissed)
{
    Engine::Clock::Hold(Engine::Clock::Wall());
    Open({.address = "127.0.0.1", .isUnderWay = true, .isStepped = true});
    udp::socket socket(context, udp::v4());
    Greet(socket, "127.0.0.1");
    std::string bytes(1 << 16, 0);
    std::string last;
    for (int i = 0; i < 100 && last.find(",99,") == std::string::npos; ++i) // the record of the end
    {
        room->GoOn();
        std::error_code error;
        while (const size_t size = socket.receive(asio::buffer(bytes), 0, error))
        {
            for (const std::string& text : stream.Unpack(std::string_view(bytes).substr(0, size)).texts)
            {
                last = text;
            }
            socket.send(asio::buffer(stream.Confirm()));
        }
        Engine::Clock::Advance(i == 0 ? 200 : 2);
    }
    Engine::Clock::Release();
    EXPECT_THAT(last, testing::HasSubstr(",99,"));
}

} // namespace
