/*
 * Checks when SoundServer::IsThere finds a server, using real Unix sockets in a temporary folder
 * and environment variables that lead to them. Listen makes a socket that answers or a dead one,
 * and Variable changes a setting until the end of its scope. One test names the address outright,
 * the other leaves it empty so that the usual places are searched.
 */
#include "engine/audio/SoundServer.h"
#include "engine/core/Text.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace
{

using Engine::Concat;

/// Whatever the machine says of its own, for as long as a test runs.
class Variable
{
public:
    Variable(const char* name, const std::string& value) : name(name)
    {
        if (const char* const old = std::getenv(name))
        {
            // Copied, since setenv may change the text that getenv points at.
            before = old;
        }
        setenv(name, value.c_str(), 1);
    }
    // A copy would put the old value back too early.
    Variable(const Variable&) = delete;
    ~Variable()
    {
        if (before)
        {
            setenv(name, before->c_str(), 1);
        }
        else
        {
            unsetenv(name);
        }
    }

private:
    const char* const name;
    // Empty if the variable was not set at all, which is not the same as an empty value: it is
    // then removed again.
    std::optional<std::string> before;
};

/// One that has crashed leaves its socket behind.
int Listen(const std::string& path, bool isAlive)
{
    sockaddr_un place{};
    place.sun_family = AF_UNIX;
    // One byte less than there is room for, so that the zeroed address still ends in a zero.
    path.copy(place.sun_path, sizeof(place.sun_path) - 1);
    const int server = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    EXPECT_EQ(bind(server, reinterpret_cast<const sockaddr*>(&place), sizeof(place)), 0) << path;
    // Without listen the socket's file is there, but connecting to it is refused.
    if (isAlive)
    {
        EXPECT_EQ(listen(server, 20), 0);
    }
    // The caller has to close it.
    return server;
}

TEST(SoundServer, IsThereWhenItAnswers)
{
    const Testing::TemporaryFolder folder;
    const std::string living = folder / "living";
    const std::string dead = folder / "dead";
    const int servers[] = {Listen(living, true), Listen(dead, false)};
    // The prefixes must make no difference to the answer. The last path is longer than the address
    // of a Unix socket can hold, and counts as no server.
    const std::pair<std::string, bool> cases[] = {
        {living, true},
        {dead, false},
        {folder / "missing", false},
        {"unix:" + living, true},
        {"unix:" + dead, false},
        {"{a1b2}unix:" + living, true},
        {"{a1b2}unix:" + dead, false},
        {"tcp:elsewhere:4713", true}, // only its library can tell
        {"/" + std::string(200, 'x'), false},
    };
    for (const auto& [told, isThere] : cases)
    {
        const Variable variable("PULSE_SERVER", told);
        EXPECT_EQ(Engine::SoundServer::IsThere(), isThere) << told;
    }
    for (const int server : servers)
    {
        close(server);
    }
}

/// Nobody says where it is: it stands where such servers do.
TEST(SoundServer, IsFoundWhereItUsuallyIs)
{
    const Testing::TemporaryFolder folder;
    const Variable told("PULSE_SERVER", "");
    const Variable config("HOME", folder / "home");
    const Variable running("XDG_RUNTIME_DIR", folder / "running");
    const Variable own("PULSE_RUNTIME_PATH", folder / "own");
    // If there is one, IsThere may be true before the test has made anything, so absence is not
    // checked then.
    const bool isShared = std::filesystem::exists("/run/pulse/native"); // this machine's own
    for (const char* const place : {"running/pulse/native", "running/pipewire-0", "own/native",
                                    "home/.config/pulse/a1b2-runtime/native"})
    {
        std::filesystem::create_directories(std::filesystem::path(folder / place).parent_path());
        // The sockets of the places before are closed by now, but their files remain and must not
        // count.
        EXPECT_TRUE(!Engine::SoundServer::IsThere() || isShared) << place;
        const int server = Listen(folder / place, true);
        EXPECT_TRUE(Engine::SoundServer::IsThere()) << place;
        close(server);
    }
}

} // namespace
