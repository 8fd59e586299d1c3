#include "tools/server/BattleRoom.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/Accounts.h"

#include <asio/io_context.hpp>
#include <asio/ip/udp.hpp>

namespace
{

using asio::ip::udp;
using Engine::Json;

/// By a name players come to any of the machine's addresses, and hear only the one that they came to.
TEST(BattleRooms, AnswerFromWhereTheyAreAsked)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const auto ann = accounts.LogIn("Ann");
    const Tools::ServedFight fight({{.uid = ann.uid, .heroes = ann.data["game"]["user_hero"]}}, 0,
                                   [&accounts](const std::string& table, const Json& id)
                                   { return accounts.FindRow(table, id); });
    constexpr int id = 1;
    Tools::BattleRoom room({.address = "some-name", .id = id, .players = {ann.uid}}, fight);
    const Json place = Json::Object();
    room.AddPlace(ann.uid, place);
    const std::string signature =
        Client::ServerBattleUDPClient::Sign(ann.uid, id, place["secretCode"].AsText());
    const Json hello =
        Json::Object({{"act", static_cast<int>(Client::ServerBattleUDPClient::BattleAction::StartupConnect)},
                      {"uid", ann.uid},
                      {"sig", signature}});
    for (const char* const address : {"127.0.0.1", "127.0.1.1"})
    {
        asio::io_context context;
        udp::socket socket(context, udp::v4());
        socket.connect({asio::ip::make_address(address), static_cast<uint16_t>(place["port"].AsInt())});
        socket.send(asio::buffer(Client::DatagramStream().Pack(hello.Write())));
        bool isAnswered = false;
        std::array<char, 4096> answer;
        socket.async_receive(asio::buffer(answer), [&isAnswered](const std::error_code& error, size_t size)
                             { isAnswered = !error && size > 0; });
        context.run_for(std::chrono::seconds(10));
        EXPECT_TRUE(isAnswered) << address;
    }
}

} // namespace
