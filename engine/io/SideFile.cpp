#include "engine/io/SideFile.h"
#include "engine/core/Text.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine
{

namespace
{

struct Names
{
    std::mutex mutex;
    std::set<std::filesystem::path> taken;
};
Names& GetNames()
{
    static auto& names = *new Names(); // transfers may end after everything else
    return names;
}

/// Two may write the same target at once (a picture that two widgets ask for): each has a file of its own.
std::filesystem::path TakeName(const std::filesystem::path& target)
{
    const std::lock_guard lock(GetNames().mutex);
    std::filesystem::path name = target.string() + std::string(SideFile::Suffix);
    for (int i = 2; !GetNames().taken.insert(name).second; ++i)
    {
        name = Concat(target.string(), ".", i, SideFile::Suffix);
    }
    return name;
}

} // namespace

size_t WriteAll(int file, std::string_view data)
{
    size_t done = 0;
    while (done < data.size())
    {
        const ssize_t written = write(file, data.data() + done, data.size() - done);
        if (written < 0 && errno != EINTR)
        {
            break;
        }
        done += static_cast<size_t>(std::max<ssize_t>(written, 0));
    }
    return done;
}

SideFile::SideFile(std::filesystem::path path) : target(std::move(path)), beside(TakeName(target))
{
    std::error_code code;
    std::filesystem::create_directories(target.parent_path(), code); // what went wrong shows in open()
    // Who may read the old version may read the new one, from its first byte on.
    struct stat old;
    const bool isThere = stat(target.c_str(), &old) == 0 && S_ISREG(old.st_mode);
    const mode_t rights = isThere ? (old.st_mode & 0777) | S_IRUSR | S_IWUSR : 0644;
    file = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, rights);
    if (file < 0)
    {
        Fail(errno);
    }
}

SideFile::~SideFile()
{
    if (file >= 0)
    {
        close(file);
        unlink(beside.c_str());
    }
    const std::lock_guard lock(GetNames().mutex);
    GetNames().taken.erase(beside);
}

bool SideFile::Fail(int code)
{
    if (error.empty())
    {
        error = std::generic_category().message(code);
    }
    return false;
}

bool SideFile::Write(std::string_view data)
{
    return error.empty() && (WriteAll(file, data) == data.size() || Fail(errno));
}

bool SideFile::Commit(bool durable)
{
    if (!error.empty())
    {
        return false;
    }
    if (durable && fdatasync(file) != 0)
    {
        return Fail(errno);
    }
    if (rename(beside.c_str(), target.c_str()) != 0)
    {
        return Fail(errno);
    }
    close(std::exchange(file, -1));
    return true;
}

} // namespace Engine
