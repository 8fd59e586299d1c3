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
    /// What a server tells its clients, and the certificate that they trust.
    std::pair<Json, std::string> Open() const { return Open(folder.GetPath()); }
    static std::pair<Json, std::string> Open(const std::filesystem::path& path)
    {
        const Tools::GameServer server({.folder = path, .content = Testing::SampleContent().source});
        const Json settings = Json::Object(
            {{"server", server.GetClientSettings()}, {"publisher", server.GetPublisherSettings()}});
        return {settings, Files::Read(settings["server"]["certificates"].AsText()).value()};
    }

    const Testing::TemporaryFolder folder;
    const std::filesystem::path identity = folder / "identity.json";
};

/// Clients may stay while their server is started anew.
TEST_F(GameServers, ComeBackAsWhoTheyWere)
{
    Json known = Open().first;
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(identity).permissions(), perms::owner_read | perms::owner_write);

    const int process = getpid(); // its address is nobody else's
    known["server"].Set("gateway", Engine::Concat("127.1.", process / 250 % 250 + 1, ".", process % 250 + 1));
    ASSERT_TRUE(Files::Write(identity, known.Write()));
    const auto first = Open();
    EXPECT_EQ(first.first["server"], known["server"]);
    EXPECT_EQ(first.first["publisher"]["AES_KEY"], known["publisher"]["AES_KEY"]);
    EXPECT_EQ(Open(), first);
}

TEST_F(GameServers, StayOnTheLoopback)
{
    for (const char* const bad : {"0.0.0.0", "127.0.0.x", ""})
    {
        ASSERT_TRUE(
            Files::Write(identity, Json::Object({{"server", Json::Object({{"gateway", bad}})}}).Write()));
        EXPECT_TRUE(Open().first["server"]["gateway"].AsText().starts_with("127.")) << bad;
    }
}

/// Clients may stand in another folder than their server.
TEST_F(GameServers, NameTheirCertificateInFull)
{
    const std::filesystem::path certificate =
        Open(std::filesystem::relative(folder.GetPath())).first["server"]["certificates"].AsText();
    EXPECT_TRUE(certificate.is_absolute()) << certificate;
}

} // namespace
