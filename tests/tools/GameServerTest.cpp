#include "tools/server/GameServer.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"

#include <unistd.h>

namespace
{

using Engine::Files;

/// Clients keep what was written on its pages by their address.
TEST(GameServers, ComeBackWhereTheyWere)
{
    const Testing::TemporaryFolder folder;
    const auto open = [&]
    {
        return Tools::GameServer({.folder = folder.GetPath(), .content = Testing::SampleContent().source})
            .GetAddress();
    };
    const std::string first = open();
    EXPECT_EQ(Files::Read(folder / "address"), first);

    const int process = getpid(); // nobody else's
    const std::string remembered = Engine::Concat("127.1.", process / 250 % 250 + 1, ".", process % 250 + 1);
    ASSERT_TRUE(Files::Write(folder / "address", remembered));
    EXPECT_EQ(open(), remembered);

    for (const char* const bad : {"0.0.0.0", "127.0.0.x", ""})
    {
        ASSERT_TRUE(Files::Write(folder / "address", bad));
        EXPECT_TRUE(open().starts_with("127.0.0.")) << bad;
    }
}

} // namespace
