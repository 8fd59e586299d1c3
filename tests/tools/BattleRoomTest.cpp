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
        using Client::ServerBattleUDPClient;
        const std::string signature =
            ServerBattleUDPClient::Sign(ann.uid, room->GetId(), place["secretCode"].AsText());
        const Json hello =
            Json::Object({{"act", static_cast<int>(ServerBattleUDPClient::BattleAction::StartupConnect)},
                          {"uid", ann.uid},
                          {"sig", signature}});
        socket.connect({asio::ip::make_address(address), static_cast<uint16_t>(place["port"].AsInt())});
        socket.send(asio::buffer(stream.Pack(hello.Write())));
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
    Open({.address = "127.0.0.1"});
    const Json port = place["port"];
    room.reset();
    {
        const Testing::NoRoomForThreads full;
        EXPECT_THROW(Open({.address = "127.0.0.1"}), std::system_error);
    }
    Open({.address = "127.0.0.1"});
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

/// The server was held up for as long as the fight takes.
TEST_F(BattleRooms, TellAllThatWasMissed)
{
    Engine::Clock::Hold(Engine::Clock::Wall());
    Open({.address = "127.0.0.1", .isUnderWay = true, .isStepped = true});
    udp::socket socket(context, udp::v4());
    Greet(socket, "127.0.0.1");
    socket.non_blocking(true);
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
