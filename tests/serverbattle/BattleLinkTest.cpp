/*
 * Checks the link to the battle server on two levels. The first tests pass datagrams by hand
 * between DatagramStream objects and look at bytes, numbering and repetition. The later ones let
 * the real clients speak over loopback to Peer, a small server with a socket and a stream of its
 * own. Peer learns where to answer from the datagram it received last, so the client has to speak
 * first. The BattleLink fixture steps a world while a test waits.
 */
#include "client/base/DoOnMainThread.h"
#include "client/net/AsyncClient.h"
#include "client/net/BattleLinkClient.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "engine/core/Restore.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"
#include "engine/net/NetworkThread.h"
#include "tests/support/HeldNetworkClock.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"
#include "tools/server/Settle.h"

#include <arpa/inet.h>
#include <numeric>
#include <random>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace
{

using namespace Client;
using namespace std::chrono_literals;
using Engine::Json;
using testing::ElementsAre;

TEST(DatagramStream, IsWrittenByteForByte)
{
    DatagramStream client;
    // Six bytes of head come first: the number of the last text heard, here 0, and the length of
    // the rest, here 8. Each text then has its number, its length and its letters, so 3 + 3 + 2 =
    // 8.
    EXPECT_EQ(Engine::ToHex(client.Pack("ab")), "000000000008"
                                                "0000010000026162");
    // An empty text takes a number too. Nothing is confirmed yet, so "ab" goes along again, and
    // the rest is 8 + 6 = 14, or 0e.
    EXPECT_EQ(Engine::ToHex(client.Pack("")), "00000000000e"
                                              "0000010000026162"
                                              "000002000000");
    // This confirms number 1 and says nothing itself. "ab" is dropped, number 2 stays, and the
    // rest becomes 6 + 7 = 13, or 0d.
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
        // Datagrams gather until a draw of one in three, or the last text, sends them off in mixed
        // order, and about half of them are lost. What is lost has to come with a later datagram.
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
    // The last datagrams may be lost with no further text to carry them, so the rest is asked for
    // once more.
    std::ranges::copy(server.Unpack(client.Repeat()).texts, std::back_inserter(got));
    EXPECT_EQ(got, sent);
}

TEST(DatagramStream, ReadsNothingBeyondTheEnd)
{
    DatagramStream client;
    DatagramStream server;
    const std::string whole = client.Pack("first") + "";
    // Nobody has confirmed the first text, so this datagram holds both.
    const std::string both = client.Pack("second");
    EXPECT_TRUE(server.Unpack("").texts.empty());
    EXPECT_TRUE(server.Unpack(whole.substr(0, 5)).texts.empty());
    EXPECT_TRUE(server.Unpack(whole.substr(0, whole.size() - 1)).texts.empty());
    // The first text is whole although the second is cut, so it comes alone. The next line brings
    // only the second, as the first has been heard.
    EXPECT_THAT(server.Unpack(both.substr(0, both.size() - 1)).texts, ElementsAre("first"));
    EXPECT_THAT(server.Unpack(both).texts, ElementsAre("second"));
    EXPECT_THROW(client.Pack(std::string(70'000, 'x')), std::length_error);
    for (int i = 0; i < 30; ++i)
    {
        // These are never confirmed. With 6 bytes for number and length, twelve take 12 × 5006 =
        // 60,072 bytes and thirteen would take 65,078, so the others have to be left out.
        EXPECT_LE(client.Pack(std::string(5000, 'x')).size(), 65'000u);
    }
}

TEST(DatagramStream, OnlyTextsWaitForAWord)
{
    DatagramStream client;
    DatagramStream server;
    client.Pack("");
    // An empty text needs no answer, but it has used up number 1, and the next one is number 2.
    EXPECT_EQ(client.GetAwaited(), 0);
    const std::string said = client.Pack("a");
    EXPECT_EQ(client.GetAwaited(), 2);
    EXPECT_EQ(client.Repeat(), said);
    // Were this believed, number 2 would be dropped before the server has heard it.
    client.Unpack(std::string("\0\0\7\0\0\0", 6)); // of what was never said
    EXPECT_EQ(client.GetAwaited(), 2);
    EXPECT_FALSE(server.Unpack(said).isRepeated);
    EXPECT_TRUE(server.Unpack(said).isRepeated);
    EXPECT_FALSE(server.Unpack(client.Confirm()).isRepeated);
    client.Unpack(server.Confirm());
    EXPECT_EQ(client.GetAwaited(), 0);
    EXPECT_EQ(client.Repeat().size(), 6u);
}

/// A battle server of few words, on its own socket.
class Peer
{
public:
    // Port 0 lets the system choose a free one, which getsockname writes back into place for
    // GetPort. Receive gives up after five seconds, so that a silent client fails a test instead
    // of hanging it.
    Peer()
    {
        socklen_t size = sizeof(place);
        auto* const generic = reinterpret_cast<sockaddr*>(&place);
        const timeval patience{5, 0};
        if (bind(link, generic, size) != 0 || getsockname(link, generic, &size) != 0 ||
            setsockopt(link, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience)) != 0)
        {
            throw std::runtime_error("no socket for the test");
        }
    }
    Peer(const Peer&) = delete;
    ~Peer() { close(link); }

    int GetPort() const { return ntohs(place.sin_port); }
    // Takes one datagram, remembers its sender in client and returns the texts that are new. A
    // timeout gives -1, which is read as an empty datagram. No texts can therefore mean silence, a
    // bare confirmation or a repetition.
    std::vector<std::string> Receive(int flags = 0)
    {
        std::array<char, 65'536> datagram;
        socklen_t size = sizeof(client);
        const ssize_t got = recvfrom(link, datagram.data(), datagram.size(), flags,
                                     reinterpret_cast<sockaddr*>(&client), &size);
        return stream.Unpack({datagram.data(), static_cast<size_t>(std::max<ssize_t>(got, 0))}).texts;
    }
    // Counts datagrams, not texts, so repetitions count too. Peeking leaves each datagram in the
    // queue, and Receive then takes it without waiting.
    int CountWaiting()
    {
        int count = 0;
        char first = 0;
        while (recv(link, &first, 1, MSG_DONTWAIT | MSG_PEEK) >= 0)
        {
            Receive();
            ++count;
        }
        return count;
    }
    void Send(const std::string& datagram) const { SendTo(client, datagram); }
    void SendTo(const sockaddr_in& other, const std::string& datagram) const
    {
        sendto(link, datagram.data(), datagram.size(), 0, reinterpret_cast<const sockaddr*>(&other),
               sizeof(other));
    }

    DatagramStream stream;
    sockaddr_in client = {};

private:
    const int link = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    sockaddr_in place = {.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
};

class BattleLink : public testing::Test
{
protected:
    BattleLink() { Engine::Node::Create("daemon").Add<DoOnMainThread>(); }
    // This runs while the world still stands, as the members are destroyed after it.
    ~BattleLink() override { DoOnMainThread::ClearThread(); }
    bool StepUntil(const std::function<bool()>& isSo)
    {
        return Testing::StepUntil([this] { world.Step(0.02f); }, isSo);
    }

    Engine::World world;
    Peer server;
};

TEST_F(BattleLink, SpeaksToItsServerUntilItsEndAndHearsNobodyElse)
{
    std::mutex mutex;
    std::vector<std::string> heard;
    // The handler may be called on another thread, so heard is touched only under the lock.
    const Engine::Restore receiver(AsyncClient::HandleProtocolCallBack,
                                   [&](int, const std::string& text)
                                   {
                                       const std::lock_guard lock(mutex);
                                       heard.push_back(text);
                                   });
    BattleLinkClient link;
    link.send(Json::Object({{"act", 0}})); // before there is anybody
    bool isStarted = false;
    link.InitClient("127.0.0.1", server.GetPort(), [&] { isStarted = true; });
    ASSERT_TRUE(StepUntil([&] { return isStarted; }));
    link.send(Json::Object({{"act", 2}, {"progress", 50}}));
    // The exact match shows that the message sent too early was dropped, not kept. Receive also
    // fills in server.client, which the stranger uses as well.
    EXPECT_THAT(server.Receive(), ElementsAre(R"({"act":2,"progress":50})"));
    Peer stranger;
    stranger.SendTo(server.client, stranger.stream.Pack("follow me"));
    server.Send(server.stream.Pack("hello"));
    EXPECT_TRUE(server.Receive().empty()); // it confirms
    {
        const std::lock_guard lock(mutex);
        EXPECT_THAT(heard, ElementsAre("hello"));
    }
    // An unconfirmed "hello" would add 6 + 5 bytes and make it 27 instead of 16.
    EXPECT_EQ(server.stream.Pack("next").size(), 6 + 6 + 4u); // and the first is not said again
    link.disconnect();
    link.disconnect();
    link.send(Json::Object({{"act", 3}}));
}

/// What the server hears of one word that it never confirms, in ten checks of a quarter of a second.
TEST_F(BattleLink, WhatIsUnheardIsSaidAgainEachSecond)
{
    const Testing::HeldNetworkClock clock;
    BattleLinkClient link;
    bool isStarted = false;
    link.InitClient("127.0.0.1", server.GetPort(), [&] { isStarted = true; });
    ASSERT_TRUE(StepUntil([&] { return isStarted; }));
    link.send(Json::Object({{"act", 2}}));
    std::string heard;
    for (int i = 0; i < 10; ++i)
    {
        clock.Pass(250ms);
        heard += Engine::Concat(server.CountWaiting(), " ");
    }
    // The first check hears the word itself, the fourth and the eighth hear it again, after 1000
    // and 2000 milliseconds on the held clock.
    EXPECT_EQ(heard, "1 0 0 1 0 0 0 1 0 0 ");
    server.Send(server.stream.Confirm());
    // The confirmation gets its turn before three seconds go by, in which an unheard word would be
    // repeated.
    clock.Pass(0ms);
    clock.Pass(3000ms);
    EXPECT_EQ(server.CountWaiting(), 0) << "of what it has confirmed";
}

/// More than anybody can hear at once is said again by the server, and so comes in its turn.
TEST_F(BattleLink, AFloodArrivesInOrderAndNeverPilesUp)
{
    constexpr int count = 3000;
    std::vector<int> heard;
    auto& link = ServerBattleUDPClient::GetInstance();
    const Engine::Restore handler(link.Handle, [&](auto, const Json& message)
                                  { heard.push_back(message["number"].AsInt()); });
    link.CreatClient(7, "127.0.0.1", server.GetPort(), "secret", 0);
    std::vector<std::string> first;
    ASSERT_TRUE(StepUntil(
        [&]
        {
            first = server.Receive(MSG_DONTWAIT);
            return !first.empty();
        }));
    EXPECT_NE(first[0].find(ServerBattleUDPClient::Sign(0, 7, "secret")), std::string::npos);

    const std::string filling(5000, 'x');
    std::atomic<bool> isEnding = false;
    std::atomic<bool> isPaused = false;
    std::atomic<int> repeated = 0;
    // Until it is joined, this thread alone uses server, whose stream has no lock. It shares only
    // the atomics with the test.
    std::thread flood(
        [&]
        {
            for (int i = 0; i < count; ++i)
            {
                server.Send(server.stream.Pack(
                    Engine::Concat(R"({"act": 4, "number": )", i, R"(, "filling": ")", filling, R"("})")));
                server.Receive(MSG_DONTWAIT);
            }
            while (!isEnding)
            {
                if (!isPaused)
                {
                    server.Send(server.stream.Repeat());
                    server.Receive(MSG_DONTWAIT);
                }
                // A paused round counts too, so the test can wait for rounds in which nothing is
                // sent.
                ++repeated;
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });
    // The game is busy elsewhere: what comes now is not kept.
    const auto stay = [](const auto& isOver) { return Testing::StepUntil([] {}, isOver); };
    // These waits make no step of the world, so messages gather until the client calls itself
    // flooded.
    ASSERT_TRUE(stay([] { return AsyncClient::IsFlooded.load(); }));
    const int rounds = repeated;
    ASSERT_TRUE(stay([&] { return repeated >= rounds + 20; }));
    isPaused = true;
    ASSERT_TRUE(stay([&] { return repeated >= rounds + 22; }));
    Tools::Settle(Engine::NetworkThread::GetContext());
    world.Step(0.02f);
    // With 5000 letters of filling each, eight million letters are at most 1600 messages; 1700
    // leaves a little room.
    EXPECT_LT(heard.size(), 1700u); // eight million letters
    isPaused = false;
    EXPECT_TRUE(StepUntil([&] { return heard.size() >= count; }));
    isEnding = true;
    flood.join();
    link.DisConnect();
    // The numbers 0 to 2999 match only if none is missing, doubled or out of turn.
    std::vector<int> all(count);
    std::iota(all.begin(), all.end(), 0);
    EXPECT_EQ(heard, all);
}

} // namespace
