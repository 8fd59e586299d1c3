/*
 * Starts the game server on the loopback and looks at the settings that it gives to clients and to
 * the publisher. Open runs a server in the test's folder just long enough to collect both, so two
 * calls in a row amount to a restart over the same identity.json. Tests change that file between
 * the calls or ask for other addresses. Addresses made from the process number keep test processes
 * that run side by side out of each other's way.
 */
#include "tools/server/GameServer.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"

#include <unistd.h>

namespace
{

using Engine::Files;
using Engine::Json;

class GameServers : public testing::Test
{
protected:
    /// What a server tells its clients.
    Json Open(const std::string& address = {}) const
    {
        // Ends with this call, which frees its ports for the next one.
        const Tools::GameServer server(
            {.folder = folder.GetPath(), .content = Testing::SampleContent().source, .address = address});
        return Json::Object(
            {{"server", server.GetClientSettings()}, {"publisher", server.GetPublisherSettings()}});
    }

    const Testing::TemporaryFolder folder;
    const std::filesystem::path identity = folder / "identity.json";
};

/// Clients may stay while their server is started anew.
TEST_F(GameServers, ComeBackAsWhoTheyWere)
{
    Json known = Open();
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(identity).permissions(), perms::owner_read | perms::owner_write);

    const int process = getpid(); // its address is nobody else's
    known["server"].Set("gateway", Engine::Concat("127.1.", process / 250 % 250 + 1, ".", process % 250 + 1));
    ASSERT_TRUE(Files::Write(identity, known.Write()));
    const Json first = Open();
    known["server"].Set("certificates", first["server"]["certificates"]); // another address, another one
    EXPECT_EQ(first["server"], known["server"]);
    EXPECT_EQ(first["publisher"]["AES_KEY"], known["publisher"]["AES_KEY"]);
    EXPECT_EQ(Open(), first);
}

TEST_F(GameServers, StayOnTheLoopback)
{
    // All interfaces, a malformed address and none at all: the server replaces what it finds in
    // the file instead of failing or obeying.
    for (const char* const bad : {"0.0.0.0", "127.0.0.x", ""})
    {
        ASSERT_TRUE(
            Files::Write(identity, Json::Object({{"server", Json::Object({{"gateway", bad}})}}).Write()));
        EXPECT_TRUE(Open()["server"]["gateway"].AsText().starts_with("127.")) << bad;
    }
}

/// Each further one is told that the ports are taken, not only that something is wrong.
TEST_F(GameServers, SayThatAnotherHasTheirPlace)
{
    const std::string place = Engine::Concat("127.4.", getpid() / 250 % 250 + 1, ".", getpid() % 250 + 1);
    const Testing::TemporaryFolder other;
    // Has a folder of its own, so that the two can clash over nothing but the address.
    const Tools::GameServer first(
        {.folder = other.GetPath(), .content = Testing::SampleContent().source, .address = place});
    try
    {
        Open(place);
        FAIL() << "two in one place";
    }
    catch (const std::system_error& error)
    {
        EXPECT_EQ(error.code(), std::errc::address_in_use);
    }
}

/// IPv6 has many spellings, pages and certificates one.
TEST_F(GameServers, SpellTheirAddressAsPagesDo)
{
    const int process = getpid();
    const std::string place = Engine::Concat(process / 250 % 250 + 1, ".", process % 250 + 1);
    // This is an IPv4 address mapped into IPv6 and written out in full. It has to come back in its
    // plain IPv4 form.
    EXPECT_EQ(Open("0:0:0:0:0:FFFF:127.5." + place)["server"]["gateway"], Json("127.5." + place));
}

/// One file is all that a friend needs, and it stays good while this machine plays alone.
TEST_F(GameServers, TellFriendsAllInOneFile)
{
    const std::string place = Engine::Concat(getpid() / 250 % 250 + 1, ".", getpid() % 250 + 1);
    const Json told = Open("127.2." + place);
    const std::string certificate = told["server"]["certificates"].AsText();
    EXPECT_TRUE(certificate.starts_with("-----BEGIN CERTIFICATE-----")) << certificate;
    EXPECT_EQ(certificate.find("PRIVATE"), std::string::npos);
    // A stay at another address in between must not cost the first one its certificate, or the
    // file that friends have would be worthless.
    EXPECT_NE(Open("127.3." + place), told);
    EXPECT_EQ(Open("127.2." + place), told);
}

TEST_F(GameServers, AreNowhereThatNobodyReaches)
{
    // An address that is asked for is refused with an exception, unlike a bad one in
    // identity.json. The first two mean every interface, 300 doesn't fit into a byte, and the last
    // two are no bare addresses.
    for (const char* const bad :
         {"0.0.0.0", "::", "fe80::1", "192.168.1.300", "https://ben.example", "ben:3001"})
    {
        EXPECT_THROW(Open(bad), std::invalid_argument) << bad;
    }
}

} // namespace
