/*
 * Plays what happens to a player's orders when a connection is lost and he returns over another
 * one. The first tests use the server and the two lines of OwnClient: an order goes out over one
 * line, the player enters over the other, and the gems in the server's books show whether
 * something was paid twice. The last test runs a bare Connector with a held network clock, to see
 * when a silent client counts as away.
 */
#include "engine/core/Text.h"
#include "tests/support/HeldNetworkClock.h"
#include "tests/tools/OwnClient.h"

#include <unistd.h>

namespace
{

using namespace Client;
using Engine::Json;
using Testing::Line;

class LateOrders : public Testing::OwnClient
{
};

// The second line comes back into the game that the first one began. From then on the old line
// gets 401 for orders and for log-ins alike, and costs nothing.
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
    // Order 5 is paid. 8 and 9 both repeat 5 and cost nothing. 12 repeats 10, which the server has
    // not seen, so it is paid and remembered as 10, and 13 is then free.
    EXPECT_TRUE(pays(first, R"({"transId": 5})"));
    ASSERT_EQ(Enter(second), 200);
    Engine::Clock::Advance(3600); // however long he has been away
    EXPECT_FALSE(pays(second, R"({"transId": 8, "repeats": 5})"));
    EXPECT_FALSE(pays(second, R"({"transId": 9, "repeats": 5})")) << "this answer was lost, too";
    EXPECT_TRUE(pays(second, R"({"transId": 12, "repeats": 10})")) << "10 never came here";
    EXPECT_FALSE(pays(second, R"({"transId": 13, "repeats": 10})"));

    Line third(server.GetAddress(), certificate);
    // A fresh log-in and no return, so 10 is an unknown number again and order 15 is paid.
    ASSERT_EQ(Enter(third, false), 200);
    EXPECT_TRUE(pays(third, R"({"transId": 15, "repeats": 10})")) << "another client has numbers of its own";
}

/// The server was killed before its answer went out.
TEST_F(LateOrders, AreKnownToAServerThatWasStartedAnew)
{
    ASSERT_EQ(Enter(first, false), 200);
    const Json called = first.Ask("heroHandler.recruit", Json::Object({{"transId", 5}}));
    const int after = CountGems();
    // The fixture destroys this member at its end, so the new server has to be made in the very
    // same place. It gets the same options and so finds the same folder.
    std::destroy_at(&server);
    std::construct_at(&server, options);
    Line back(server.GetAddress(), certificate);
    ASSERT_EQ(Enter(back), 200);
    const Json again = back.Ask("heroHandler.recruit", Json::Object({{"transId", 8}, {"repeats", 5}}));
    // The answer names a character, so equal data shows that the first answer was kept and not
    // worked out again.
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
    // The order still counts as done, but the part about the day is left out: it would put
    // yesterday's purchases over today's.
    EXPECT_TRUE(again["new_data"]["today"].IsNull());
}

/// A lid is closed, or a debugger has stopped the client. Only the former is gone for long.
TEST(SilentClients, AreAwayUntilTheyAreHeardAgain)
{
    const Testing::HeldNetworkClock clock;
    const TavSecurity::BodyCipher cipher("Sample_phrase_16");
    const int process = getpid(); // its address is nobody else's
    const std::string address = Engine::Concat("127.4.", process / 250 % 250 + 1, ".", process % 250 + 1);
    Tools::Door door(address);
    Tools::Connector connector(
        address, 3010, cipher, [](const auto&) { return Json::Object(); }, &door);
    connector.SetHeartbeat(10);
    // The question is asked from within the connector's own work, and the promise brings the
    // answer back to this thread.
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
    // After 10, 20 and 30 seconds of silence he still counts as there, from 40 on no more. The
    // heartbeats go on reaching him, so his connection stays open all the while.
    for (int beat = 1; beat <= 6; ++beat)
    {
        connector.Settle();
        Engine::NetworkClock::Advance(std::chrono::seconds(10));
        // Once the heartbeat has arrived, the connector has dealt with the step of the clock, and
        // the question below comes late enough.
        line.Await(PackageType::PKG_HEARTBEAT);
        EXPECT_EQ(isThere(), beat < 4) << beat;
    }
    // One sign of life is enough to count as there again.
    line.Send(PackageType::PKG_HEARTBEAT);
    connector.Settle();
    EXPECT_TRUE(isThere());
}

} // namespace
