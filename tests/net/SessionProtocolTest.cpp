/*
 * Checks the bytes of the session protocol without a connection. A PackageStream cuts the incoming
 * stream into packages, and inside a data package a MessageProtocol reads the flags, the request's
 * number, the route and the encrypted body. Encoding a request also remembers its route, which the
 * decoding of its answer needs, so the order of calls matters there. The limits for heartbeats and
 * handshakes are tested on plain values at the end.
 */
#include "client/net/SecurityAgent.h"
#include "client/net/session/HandShakeService.h"
#include "client/net/session/HeartBeatService.h"
#include "client/net/session/MessageProtocol.h"
#include "client/net/session/PackageProtocol.h"
#include "engine/io/Digest.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

using namespace Client;
using Engine::Json;
using Engine::ToHex;
using TavSecurity::SecurityAgent;

TEST(PackageStream, GivesWholePackagesHoweverTheyArrive)
{
    const std::string stream = PackageProtocol::encode(PackageType::PKG_DATA, std::string(70'000, 'x')) +
                               PackageProtocol::encode(PackageType::PKG_HEARTBEAT) +
                               PackageProtocol::encode(PackageType::PKG_HANDSHAKE, "{}");
    // One byte of type, then three of length with the highest first: 0x011170 is 70,000.
    EXPECT_EQ(ToHex(stream.substr(0, 4)), "04011170");
    for (const size_t piece : {size_t(1), size_t(3), size_t(1024), stream.size()})
    {
        PackageStream packages;
        std::vector<std::pair<int, size_t>> taken;
        for (size_t i = 0; i < stream.size(); i += piece)
        {
            packages.Feed(std::string_view(stream).substr(i, piece),
                          [&taken](std::string_view bytes)
                          {
                              const Package package = PackageProtocol::decode(bytes);
                              taken.emplace_back(static_cast<int>(package.type), package.body.size());
                              return true;
                          });
            // The first package ends at 4 + 70,000 and the empty one four bytes later. It must be
            // given at once, not when the next byte comes. Only pieces of 1 and 3 bytes end
            // exactly there.
            if (i + piece == 70'008) // the heartbeat's last byte
            {
                EXPECT_EQ(taken.size(), 2u);
            }
        }
        EXPECT_THAT(taken, testing::ElementsAre(std::pair(4, 70'000u), std::pair(3, 0u), std::pair(1, 2u)));
    }
}

TEST(PackageStream, GivesEachPackageOnceThoughItsTakerFails)
{
    PackageStream packages;
    std::string taken;
    const auto take = [&taken](std::string_view bytes) -> bool
    {
        taken += PackageProtocol::decode(bytes).body;
        throw std::runtime_error("broken");
    };
    // The exception must neither leave Feed nor cost the package behind it, and the next Feed must
    // not repeat one.
    for (const char* const name : {"a", "b"})
    {
        packages.Feed(PackageProtocol::encode(PackageType::PKG_DATA, name) +
                          PackageProtocol::encode(PackageType::PKG_DATA, "x"),
                      take);
    }
    EXPECT_EQ(taken, "axbx");
}

TEST(PackageStream, EndsWhereItsTakerSaysSo)
{
    const std::string beat = PackageProtocol::encode(PackageType::PKG_HEARTBEAT);
    PackageStream packages;
    int count = 0;
    // The second call says no, so the third package and the later Feed are not offered.
    const auto take = [&count](std::string_view) { return ++count < 2; };
    packages.Feed(beat + beat + beat, take);
    packages.Feed(beat, take);
    EXPECT_EQ(count, 2);
}

class Messages : public testing::Test
{
protected:
    Messages() { SecurityAgent::Initialize("Sample_phrase_16"); }

    static std::string Head(const std::string& message)
    {
        // The body of an empty object is "{}", so cutting off as much as its ciphertext takes
        // leaves the head.
        return ToHex(message.substr(0, message.size() - SecurityAgent::EncryptString("{}").size()));
    }
    static std::string Push(std::string head, const char* text = "{\"a\":1}")
    {
        return head + SecurityAgent::EncryptString(text);
    }

    MessageProtocol protocol{Json::Object({{"short", 0x0102}, {std::string(256, 'r'), 7}})};
};

TEST_F(Messages, AreWrittenByteForByte)
{
    // Flags 01 say that the route is a number, then come id 1 and the route's 0102. Without an id
    // the flags are 03 and no id follows. The id 300 takes two bytes, lowest seven bits first:
    // 0xAC 0x02. A route in letters has its length before it.
    EXPECT_EQ(Head(protocol.encode("short", 1, Json::Object())), "01010102");
    EXPECT_EQ(Head(protocol.encode("short", 0, Json::Object())), "030102");
    EXPECT_EQ(Head(protocol.encode("ab", 300, Json::Object())), "00ac02026162");
    EXPECT_EQ(Head(protocol.encode(std::string(255, 'r'), 0, Json::Object())).substr(0, 6), "02ff72");
    // One byte holds the length, so 255 is the longest route.
    EXPECT_THROW(protocol.encode(std::string(256, 'r'), 5, Json::Object()),
                 std::length_error); // in the dictionary or not
}

TEST_F(Messages, AnswersFindTheirRequestOnce)
{
    protocol.encode("some.route", 300, Json::Object());
    // Flags 04 mark an answer, which carries only the id; its route comes from the request encoded
    // above.
    const std::string answer = Push({'\x04', '\xAC', '\x02'});
    const auto message = protocol.decode(answer);
    ASSERT_TRUE(message);
    EXPECT_EQ(message->route, "some.route");
    EXPECT_EQ(message->id, 300u);
    EXPECT_EQ(message->data["a"], Json(1));
    // The first answer used up the entry, and id 0 was not asked for at all.
    EXPECT_FALSE(protocol.decode(answer));
    EXPECT_FALSE(protocol.decode(Push({'\x04', '\0'})));
}

TEST_F(Messages, PushesNameTheirRouteEitherWay)
{
    EXPECT_EQ(protocol.decode(Push({'\x07', '\x01', '\x02'}))->route, "short");
    EXPECT_EQ(protocol.decode(Push({'\x06', '\x02', 'a', 'b'}))->route, "ab");
    // A whole message that cannot be placed gives nothing, whereas a damaged one throws.
    EXPECT_FALSE(protocol.decode(Push({'\x07', '\x01', '\x03'}))); // no such number
    EXPECT_FALSE(protocol.decode(Push({'\x08'})));                 // no such type
}

TEST_F(Messages, DamagedOnesAreNotReadBeyondTheirEnd)
{
    protocol.encode("some.route", 1, Json::Object());
    // Among them are an id whose bytes never end, a length of 255 before three letters, and half a
    // route number. The literal before "abc" is split because those letters are hex digits and
    // would be read as part of the escape.
    const std::string damaged[] = {"",
                                   "\x04",
                                   "\x04\xFF\xFF\xFF\xFF\xFF\xFF",
                                   "\x06",
                                   "\x06\xFF"
                                   "abc",
                                   "\x07\x01",
                                   Push("\x06\x01r", "no JSON"),
                                   "\x06\x01r"
                                   "not Base64",
                                   "\x06\x01r"};
    for (const std::string& bytes : damaged)
    {
        EXPECT_ANY_THROW(protocol.decode(bytes)) << ToHex(bytes);
    }
}

TEST(HeartBeat, WaitsTwoIntervals)
{
    using std::chrono::milliseconds;
    // Exactly two intervals are still in time; one millisecond more is not.
    EXPECT_FALSE(HeartBeatService::IsLost(milliseconds(20'000), milliseconds(10'000)));
    EXPECT_TRUE(HeartBeatService::IsLost(milliseconds(20'001), milliseconds(10'000)));
}

TEST(Handshake, SaysWhoItIsAndAcceptsOnlyAGoodAnswer)
{
    EXPECT_EQ(HandShakeService::MakeRequest(nullptr).Write(),
              R"({"sys":{"version":"0.3.0","type":"android"},"user":{}})");
    // Neither a code of 200 nor a "sys" is enough by itself.
    for (const char* reply : {R"({"code":500,"sys":{}})", R"({"code":200})", R"({"sys":{}})", "[]", "null"})
    {
        EXPECT_ANY_THROW(HandShakeService::ReadReply(Json::Parse(reply).value())) << reply;
    }
}

} // namespace
