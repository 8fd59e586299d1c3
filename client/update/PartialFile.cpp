#include "client/update/PartialFile.h"

#include <fcntl.h>
#include <unistd.h>

namespace Client
{

PartialFile::PartialFile(const std::filesystem::path& path)
{
    std::error_code code;
    std::filesystem::create_directories(path.parent_path(), code);
    file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    size = file >= 0 ? lseek(file, 0, SEEK_END) : 0;
    if (file < 0)
    {
        Fail(code ? code.value() : errno);
    }
}

PartialFile::~PartialFile()
{
    if (file >= 0)
    {
        close(file);
    }
}

bool PartialFile::Fail(int code)
{
    error = error.empty() ? std::generic_category().message(code) : error;
    return false;
}

bool PartialFile::Write(std::string_view data)
{
    while (!data.empty() && error.empty())
    {
        const ssize_t written = write(file, data.data(), data.size());
        if (written < 0 && errno != EINTR)
        {
            return Fail(errno);
        }
        data.remove_prefix(static_cast<size_t>(std::max<ssize_t>(written, 0)));
        size += std::max<ssize_t>(written, 0);
    }
    return error.empty();
}

bool PartialFile::Restart()
{
    size = 0;
    return ftruncate(file, 0) == 0 || Fail(errno);
}

bool PartialFile::Sync()
{
    return fdatasync(file) == 0 || Fail(errno);
}

} // namespace Client
