/*
 * Settles through file locks whether this process owns a folder or joins the server there. The
 * lock on the folder marks the owner; a shared lock on the settings file marks each one who
 * joined. The owner calls Open to let others in, and Close to learn whether they have all left.
 */
#include "tools/server/ServerFolder.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

#include <thread>

namespace Tools
{

using Engine::FileLock;
using Engine::Files;

ServerFolder::ServerFolder(std::filesystem::path path)
    : settings(std::filesystem::absolute(path / "settings.json"))
{
    using namespace std::chrono_literals;
    constexpr int tries = 200;
    std::filesystem::create_directories(path);
    // 200 tries, 100 ms apart, wait about 20 seconds before this throws.
    for (int i = 0; i < tries; ++i)
    {
        if ((server = FileLock::Try(path)))
        {
            Files::Delete(settings); // of one that was ended before it could
            return;
        }
        if ((players = FileLock::Try(settings, FileLock::Kind::Shared)))
        {
            return;
        }
        std::this_thread::sleep_for(100ms); // it begins or ends
    }
    throw std::runtime_error(Engine::Concat("the server that runs in ", path.string(), " doesn't get ready"));
}

ServerFolder::~ServerFolder()
{
    // Whoever only joined must leave the file to the others. The owner still holds the folder's
    // lock here, as members go after this body.
    if (IsOurs())
    {
        (void)Files::Delete(settings);
    }
}

bool ServerFolder::Open(const Engine::Json& clientSettings)
{
    return WriteSecret(settings, clientSettings.Write(true));
}

bool ServerFolder::WriteSecret(const std::filesystem::path& file, std::string_view secret)
{
    using std::filesystem::perms;
    // A new file is made empty first, so that its permissions are narrowed before the secret is in
    // it.
    if (!std::filesystem::exists(file) && !Files::Write(file, ""))
    {
        return false;
    }
    std::filesystem::permissions(file, perms::owner_read | perms::owner_write); // which it keeps
    return Files::Write(file, secret);
}

bool ServerFolder::Close()
{
    // This lock isn't a shared one, so it fails while somebody who joined holds his. Once taken it
    // is kept in players, which bars newcomers.
    players = FileLock::Try(settings);
    return players || !std::filesystem::exists(settings);
}

} // namespace Tools
