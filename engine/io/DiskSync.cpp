/*
 * Flushes the whole file system that holds the folder, by syncfs on a descriptor of the folder
 * itself.
 */
#include "engine/io/DiskSync.h"

#include <fcntl.h>
#include <unistd.h>

namespace Engine
{

bool SyncDisk(const std::filesystem::path& folder)
{
    const int file = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0)
    {
        return false;
    }
    const bool isSynced = syncfs(file) == 0;
    close(file);
    return isSynced;
}

} // namespace Engine
