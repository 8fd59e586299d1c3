/*
 * Wraps a file descriptor opened for appending, tracks the size and remembers the first error,
 * after which Write refuses further data.
 */
#include "client/update/PartialFile.h"
#include "engine/io/SideFile.h"

#include <fcntl.h>
#include <unistd.h>

namespace Client
{

PartialFile::PartialFile(const std::filesystem::path& path)
{
    std::error_code code;
    std::filesystem::create_directories(path.parent_path(), code);
    // Appending makes writes follow the end, even after Restart has cut the file to nothing; no
    // seek is needed.
    file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    size = file >= 0 ? lseek(file, 0, SEEK_END) : 0;
    if (file < 0)
    {
        // A folder that could not be created is the cause, the failed open only its consequence.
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
    if (!error.empty())
    {
        return false;
    }
    const size_t written = Engine::WriteAll(file, data);
    // A short write still counts, so the size matches the file.
    size += static_cast<int64_t>(written);
    return written == data.size() || Fail(errno);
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
