/*
 * Sends a running server what is too deep, too large, too much or too early, and checks that it
 * refuses or hangs up while others play on. The first client enters the game in the fixture's
 * constructor; the second is merely connected until a test lets it enter. So a test starts with
 * two connections, and the tests about hanging up watch that count, while those about size watch
 * the account's file.
 */
#include "engine/core/Text.h"
#include "tests/tools/OwnClient.h"

namespace
{

using Engine::Json;

/// A friend plays with a client that he has changed: he spoils his own account at most.
class ChangedClient : public Testing::OwnClient
{
protected:
    // An EXPECT, since the fatal assertions of the test library cannot be used in a constructor.
    ChangedClient() { EXPECT_EQ(Enter(first, false), 200); }

    // Wraps a 1 in so many arrays: Nest(3) is [[[1]]].
    static Json Nest(int levels)
    {
        Json value = 1;
        for (int i = 0; i < levels; ++i)
        {
            value = Json::Array({value});
        }
        return value;
    }
    /// Connections.
    bool HasSoMany(int count)
    {
        // The server opens and closes connections in its own time, so this waits for the count,
        // for about ten seconds at most.
        for (int i = 0; i < 1000 && server.GetConnector().CountConnections() != count; ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return server.GetConnector().CountConnections() == count;
    }
    size_t GetSize() const
    {
        return std::filesystem::file_size(folder / "accounts" / Engine::Concat(ann.uid, ".json"));
    }
};

TEST_F(ChangedClient, IsRefusedWhatNoOtherClientSays)
{
    const auto keep = [](const Json& data) { return Json::Object({{"clientData", data}}); };
    // Makes 37 attributes with the attack as the second and fills the rest with ones, so that only
    // the attack differs between the usual and the changed order.
    const auto weigh = [](double attack)
    {
        const Json attributes = Json::Array({0, attack});
        while (attributes.Size() < 37)
        {
            // This Json shares its array with the constant one. If it were a copy of its own, the
            // size would never grow and the loop never end.
            Json(attributes).Append(1);
        }
        return Json::Object(
            {{"heros",
              Json::Array({Json::Object({{"cid", 1}, {"battlePoint", 900}, {"attrs", attributes}})})}});
    };
    const auto choose = [](std::initializer_list<Json> heroes) {
        return Json::Object({{"name", "d1"}, {"heros", Json::Array(heroes)}});
    };
    const auto lose = [](int enemies)
    {
        Json left = Json::Array();
        for (int i = 0; i < enemies; ++i)
        {
            left.Append(Json::Object({{"HP", 1}}));
        }
        return Json::Object({{"battleState", 0}, {"gridId", 1}, {"enemyInfo", left}});
    };
    struct Case
    {
        const char* route;
        Json usual;
        Json changed;
    };
    const size_t before = GetSize();
    // Some pairs lie close about a limit, as 14 and 17 levels of nesting do; others are far beyond
    // it, as 1000 enemies where 5 are usual.
    for (const Case& one : {Case{"playerHandler.saveClientData", keep(Nest(3)), keep(Nest(450))},
                            {"playerHandler.saveClientData", keep(Nest(14)), keep(Nest(17))},
                            {"playerHandler.saveClientData", keep("x"), keep(std::string(100'000, 'x'))},
                            {"playerHandler.saveClientData", keep(1), keep(std::string(5'000'000, 'x'))},
                            {"heroHandler.setFormation", choose({2, 1}), choose({1, 1, 1, 1, 1})},
                            {"crusadeHandler.endAttackMonster", lose(5), lose(1000)},
                            {"heroHandler.commitStrength", weigh(300), weigh(1e300)}})
    {
        // The changed order goes first, so that the usual one also shows that the connection and
        // the account are still good after a refusal.
        EXPECT_NE(first.Ask(one.route, one.changed)["code"], Json(200)) << one.route;
        EXPECT_EQ(first.Ask(one.route, one.usual)["code"], Json(200)) << one.route;
    }
    // The usual orders may add a little, but the refused text of 100'000 letters would already
    // break this bound.
    EXPECT_LT(GetSize(), before + 5000);
}

/// Each order copies an account while everybody else waits.
TEST_F(ChangedClient, CannotMakeItsAccountEndless)
{
    constexpr size_t piece = 900'000;
    size_t largest = 0;
    for (int i = 0; i < 6; ++i)
    {
        // Another hero's number each time, as the same one would only replace its entry. Kept in
        // full, the six would come to 5.4 million bytes.
        const Json heroes = Json::Object({{Engine::ToText(i), std::string(piece, 'x')}});
        first.Ask("crusadeHandler.endAttackMonster",
                  Json::Object({{"battleState", 2}, {"gridId", 1}, {"herosInfo", heroes}}));
        // Measured after each order, so that a file that shrinks again later doesn't hide how
        // large it was.
        largest = std::max(largest, GetSize());
    }
    // At least one piece has to be kept, or the upper bound would be met by refusing everything.
    EXPECT_GT(largest, piece);
    EXPECT_LT(largest, 3 * piece);
    EXPECT_EQ(Buy(first), 200); // what makes it no larger is still done
}

TEST_F(ChangedClient, ThatReadsNoAnswersIsGone)
{
    constexpr int orders = 100; // and as many megabytes that come back
    const std::string text(1 << 20, 'x');
    server.SetReply("connector.long", Json::Object({{"code", 200}, {"data", text}}));
    // Both must be counted before the flood, or the 1 below could be a connection that had not
    // been noticed yet.
    EXPECT_TRUE(HasSoMany(2));
    try
    {
        for (int i = 0; i < orders; ++i)
        {
            // Nothing here reads the replies, a mebibyte each, so they pile up on the server's
            // side.
            first.Order("long", Json::Object());
        }
    }
    catch (const std::system_error&) // it is gone already
    {
    }
    EXPECT_TRUE(HasSoMany(1));
    EXPECT_EQ(Enter(second), 200);
}

TEST_F(ChangedClient, ThatOnlyConnectsMakesRoomForOthers)
{
    constexpr int most = 100; // who aren't in the game
    // A deque builds each line in place and never moves it when it grows.
    std::deque<Testing::Line> lines;
    for (int i = 0; i < most + 20; ++i)
    {
        lines.emplace_back(server.GetAddress(), certificate);
    }
    // With the second client, 121 are connected without being in the game. A hundred may stay, and
    // the first client, who is in it, counts besides.
    EXPECT_TRUE(HasSoMany(most + 1));
    EXPECT_EQ(Buy(first), 200);
    // The newest connection can still enter, so it is older ones that had to go.
    EXPECT_EQ(Enter(lines.back()), 200);
}

/// Any number of them would fill the server's memory with what they never end.
TEST_F(ChangedClient, SaysLittleBeforeItIsInTheGame)
{
    EXPECT_TRUE(HasSoMany(2));
    const std::string much(1 << 20, 'x');
    // The same mebibyte is allowed to the client that is in the game, and costs the other its
    // connection.
    first.Send(Client::PackageType::PKG_HEARTBEAT, much);
    try
    {
        second.Send(Client::PackageType::PKG_HEARTBEAT, much);
    }
    catch (const std::system_error&) // it is gone already
    {
    }
    EXPECT_TRUE(HasSoMany(1));
    EXPECT_EQ(Buy(first), 200);
}

TEST_F(ChangedClient, SaysNoMoreThanTheOthersCanRead)
{
    const auto say = [this] {
        return first.Ask("chatHandler.send", Json::Object({{"text", "Me!"}}))["code"].AsInt();
    };
    int said = 0;
    for (int i = 0; i < 50; ++i)
    {
        said += say() == 200;
    }
    EXPECT_EQ(said, 10);
    // Moves the clock instead of waiting; after three seconds at least one more message is let
    // through.
    Engine::Clock::Advance(3);
    EXPECT_EQ(say(), 200);
}

} // namespace
