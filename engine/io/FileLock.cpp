/*
 * Holds an flock lock through an open descriptor. The lock belongs to that descriptor, so closing
 * it in the destructor gives it up.
 */
#include "engine/io/FileLock.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Engine
{

std::optional<FileLock> FileLock::Try(const std::filesystem::path& path, Kind kind)
{
    FileLock lock(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (lock.handle < 0)
    {
        return std::nullopt;
    }
    if (flock(lock.handle, (kind == Kind::Alone ? LOCK_EX : LOCK_SH) | LOCK_NB) != 0)
    {
        if (errno == EWOULDBLOCK)
        {
            return std::nullopt;
        }
        // Any other failure still returns an object, which holds the file open but no lock.
        Log::Warning(Concat(path.string(), " can't be locked: ", std::generic_category().message(errno)));
    }
    return lock;
}

FileLock& FileLock::operator=(FileLock&& other) noexcept
{
    // The former handle goes to the other object, whose destructor closes it.
    std::swap(handle, other.handle);
    return *this;
}

FileLock::~FileLock()
{
    if (handle >= 0)
    {
        close(handle);
    }
}

} // namespace Engine
