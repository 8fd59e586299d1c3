#include "client/base/DoOnMainThread.h"
#include "client/net/BattleLinkClient.h"
#include "client/serverbattle/AsyncClient.h"
#include "engine/core/Restore.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"

#include <arpa/inet.h>
#include <random>
#include <sys/socket.h>
#include <unistd.h>

namespace
{

using namespace Client;
using Engine::Json;
using testing::ElementsAre;

TEST(DatagramStream, IsWrittenByteForByte)
{
    DatagramStream client;
    EXPECT_EQ(Engine::ToHex(client.Pack("ab")), "000000000008"
                                                "0000010000026162");
    EXPECT_EQ(Engine::ToHex(client.Pack("")), "00000000000e"
                                              "0000010000026162"
                                              "000002000000");
    client.Unpack(std::string("\0\0\1\0\0\0", 6));
    EXPECT_EQ(Engine::ToHex(client.Pack("c")), "00000000000d"
                                               "000002000000"
                                               "00000300000163");
}

TEST(DatagramStream, DeliversEverythingOnceAndInOrder)
{
    DatagramStream client;
    DatagramStream server;
    std::vector<std::string> got;
    std::vector<std::string> sent;
    std::vector<std::string> air;
    std::minstd_rand random(7);
    for (int i = 0; i < 400; ++i)
    {
        sent.push_back(Engine::ToText(i));
        air.push_back(client.Pack(sent.back()));
        if (random() % 3 == 0 || i == 399)
        {
            std::ranges::shuffle(air, random);
            for (const std::string& datagram : air)
            {
                if (random() % 2 == 0)
                {
                    std::ranges::copy(server.Unpack(datagram).texts, std::back_inserter(got));
                }
            }
            air.clear();
            client.Unpack(server.Pack(""));
        }
    }
    std::ranges::copy(server.Unpack(client.Repeat()).texts, std::back_inserter(got));
    EXPECT_EQ(got, sent);
}

TEST(DatagramStream, ReadsNothingBeyondTheEnd)
{
    DatagramStream client;
    DatagramStream server;
    const std::string whole = client.Pack("first") + "";
    const std::string both = client.Pack("second");
    EXPECT_TRUE(server.Unpack("").texts.empty());
    EXPECT_TRUE(server.Unpack(whole.substr(0, 5)).texts.empty());
    EXPECT_TRUE(server.Unpack(whole.substr(0, whole.size() - 1)).texts.empty());
    EXPECT_THAT(server.Unpack(both.substr(0, both.size() - 1)).texts, ElementsAre("first"));
    EXPECT_THAT(server.Unpack(both).texts, ElementsAre("second"));
    EXPECT_THROW(client.Pack(std::string(70'000, 'x')), std::length_error);
    for (int i = 0; i < 30; ++i)
    {
        EXPECT_LE(client.Pack(std::string(5000, 'x')).size(), 65'000u);
    }
}

TEST(DatagramStream, OnlyTextsWaitForAWord)
{
    DatagramStream client;
    DatagramStream server;
    client.Pack("");
    EXPECT_EQ(client.GetAwaited(), 0);
    const std::string said = client.Pack("a");
    EXPECT_EQ(client.GetAwaited(), 2);
    EXPECT_EQ(client.Repeat(), said);
    client.Unpack(std::string("\0\0\7\0\0\0", 6)); // of what was never said
    EXPECT_EQ(client.GetAwaited(), 2);
    EXPECT_FALSE(server.Unpack(said).isRepeated);
    EXPECT_TRUE(server.Unpack(said).isRepeated);
    EXPECT_FALSE(server.Unpack(client.Confirm()).isRepeated);
    client.Unpack(server.Confirm());
    EXPECT_EQ(client.GetAwaited(), 0);
    EXPECT_EQ(client.Repeat().size(), 6u);
}

TEST(BattleLink, SpeaksToItsServerUntilItsEnd)
{
    const int peer = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in place = {.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof(place);
    auto* generic = reinterpret_cast<sockaddr*>(&place);
    ASSERT_EQ(bind(peer, generic, size), 0);
    getsockname(peer, generic, &size);
    const timeval patience{5, 0};
    setsockopt(peer, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));

    std::mutex mutex;
    std::vector<std::string> heard;
    const Engine::Restore receiver(AsyncClient::HandleProtocolCallBack,
                                   [&](int, const std::string& text)
                                   {
                                       const std::lock_guard lock(mutex);
                                       heard.push_back(text);
                                   });
    Engine::World world;
    Engine::Node::Create("daemon").Add<DoOnMainThread>();
    BattleLinkClient link;
    link.send(Json::Object({{"act", 0}})); // before there is anybody
    bool isStarted = false;
    link.InitClient("127.0.0.1", ntohs(place.sin_port), [&] { isStarted = true; });
    ASSERT_TRUE(Testing::StepUntil([&] { world.Step(0.02f); }, [&] { return isStarted; }));
    link.send(Json::Object({{"act", 2}, {"progress", 50}}));

    DatagramStream server;
    std::array<char, 2000> datagram;
    sockaddr_in client = {};
    socklen_t clientSize = sizeof(client);
    const auto receive = [&]
    {
        const ssize_t got = recvfrom(peer, datagram.data(), datagram.size(), 0,
                                     reinterpret_cast<sockaddr*>(&client), &clientSize);
        return server.Unpack({datagram.data(), static_cast<size_t>(std::max<ssize_t>(got, 0))}).texts;
    };
    EXPECT_THAT(receive(), ElementsAre(R"({"act":2,"progress":50})"));
    const std::string answer = server.Pack("hello");
    sendto(peer, answer.data(), answer.size(), 0, reinterpret_cast<sockaddr*>(&client), clientSize);
    EXPECT_TRUE(receive().empty()); // it confirms
    {
        const std::lock_guard lock(mutex);
        EXPECT_THAT(heard, ElementsAre("hello"));
    }
    EXPECT_EQ(server.Pack("next").size(), 6 + 6 + 4u); // and the first is not said again
    link.disconnect();
    link.disconnect();
    link.send(Json::Object({{"act", 3}}));
    close(peer);
    DoOnMainThread::ClearThread();
}

} // namespace
