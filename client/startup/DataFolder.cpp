/*
 * Claims a folder by making it, testing that it can be written and locking it, and tries numbered
 * folders inside the wanted one while the lock is taken. The lock stays with the process, which
 * keeps later clients out.
 */
#include "client/startup/DataFolder.h"
#include "engine/core/Numbers.h"
#include "engine/device/Application.h"
#include "engine/io/FileLock.h"

#include <cstdio>
#include <unistd.h>

namespace Client
{

bool DataFolder::Open(const std::filesystem::path& wanted)
{
    constexpr int mostClients = 100;
    static std::optional<Engine::FileLock> held; // until the program ends
    held.reset();
    std::filesystem::path& folder = Engine::Application::persistentFolder;
    folder = wanted;
    for (int i = 2; i <= mostClients; ++i)
    {
        std::error_code error;
        std::filesystem::create_directories(folder, error);
        // Making a folder that exists already gives no error, even where it is read-only, so
        // writing is tested apart.
        if (!error && access(folder.c_str(), W_OK) != 0)
        {
            error = {errno, std::generic_category()};
        }
        if (error)
        {
            std::fprintf(stderr, "data folder %s: %s\n", folder.c_str(), error.message().c_str());
            return false;
        }
        if ((held = Engine::FileLock::Try(folder)))
        {
            if (folder != wanted)
            {
                std::printf("another client plays in %s: this one keeps its things in %s\n", wanted.c_str(),
                            folder.c_str());
            }
            return true;
        }
        // Built from the wanted folder, not from the last one tried: after data/2 comes data/3,
        // not data/2/3.
        folder = wanted / Engine::ToText(i);
    }
    std::fprintf(stderr, "data folder %s: it can't be locked\n", wanted.c_str());
    return false;
}

} // namespace Client
