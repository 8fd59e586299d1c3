/*
 * Reads, writes, copies, lists and deletes files, and reports failures by the return value and
 * mostly in the log rather than by exceptions of its own. What is written goes through a SideFile,
 * which is committed as the last step. Listings are sorted, as a folder's own order is not
 * defined.
 */
#include "engine/io/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/SideFile.h"

#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine
{

namespace
{

// Returns false so that callers can log and fail in one expression, after "||" or "return".
bool Fail(std::string_view what, const Files::Path& path, std::string_view reason)
{
    Log::Error(Concat(what, " ", path.string(), ": ", reason));
    return false;
}

std::vector<Files::Path> List(const Files::Path& folder, bool folders)
{
    std::vector<Files::Path> found;
    std::error_code code;
    for (std::filesystem::directory_iterator entry(folder, code), end; !code && entry != end;
         entry.increment(code))
    {
        // A link to a folder is no folder of this tree.
        const bool isFolder = entry->is_directory(code) && !entry->is_symlink(code);
        if (isFolder == folders)
        {
            found.push_back(entry->path());
        }
    }
    std::sort(found.begin(), found.end());
    return found;
}

} // namespace

std::optional<std::string> Files::Read(const Path& path)
{
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
    {
        // A missing file is an ordinary answer and is not logged.
        if (errno != ENOENT)
        {
            Fail("cannot read", path, std::generic_category().message(errno));
        }
        return std::nullopt;
    }
    struct stat status = {};
    fstat(file, &status);
    // For 100 bytes the first read can give 100, and the second, with one byte of room, gives 0
    // and ends the loop. Without that byte the buffer would be doubled just to find the end.
    std::string data(static_cast<size_t>(status.st_size) + 1, '\0'); // one more, to see the end
    size_t size = 0;
    for (ssize_t got = 1; got != 0;)
    {
        if (size == data.size())
        {
            data.resize(size * 2); // it has grown meanwhile
        }
        got = read(file, data.data() + size, data.size() - size);
        // An interrupted read is tried again: -1 doesn't end the loop, and below it counts as no
        // bytes.
        if (got < 0 && errno != EINTR)
        {
            Fail("cannot read", path, std::generic_category().message(errno));
            close(file);
            return std::nullopt;
        }
        size += static_cast<size_t>(std::max<ssize_t>(got, 0));
    }
    close(file);
    data.resize(size);
    return data;
}

bool Files::Write(const Path& path, std::string_view data)
{
    SideFile file(path);
    // Commit is reached only when the write succeeded.
    return (file.Write(data) && file.Commit()) || Fail("cannot write", path, file.GetError());
}

bool Files::Copy(const Path& from, const Path& to)
{
    std::ifstream source(from, std::ios::binary);
    if (!source || std::filesystem::is_directory(from))
    {
        return Fail("cannot copy", from, "there is no such file");
    }
    SideFile target(to);
    std::array<char, 65536> chunk;
    while (source.read(chunk.data(), chunk.size()), source.gcount() > 0)
    {
        target.Write({chunk.data(), static_cast<size_t>(source.gcount())});
    }
    // The loop ends the same way at the end of the file and on a read error; only bad() tells them
    // apart. Returning here leaves the copy uncommitted.
    if (source.bad())
    {
        return Fail("cannot copy", from, "it cannot be read to its end");
    }
    return target.Commit() || Fail("cannot write", to, target.GetError());
}

bool Files::Delete(const Path& path)
{
    std::error_code code;
    // A path that isn't there is no error, so deleting it succeeds. Of a link, only the link goes.
    std::filesystem::remove_all(path, code);
    return !code || Fail("cannot delete", path, code.message());
}

bool Files::Empty(const Path& folder)
{
    bool isEmpty = true;
    // The entries are gathered first, because it is unspecified whether an iterator sees changes
    // made to the folder meanwhile.
    std::vector<Path> entries;
    std::error_code code;
    for (const auto& entry : std::filesystem::directory_iterator(folder, code))
    {
        entries.push_back(entry.path());
    }
    for (const Path& entry : entries)
    {
        // Delete stands on the left so that it runs for the remaining entries even after one has
        // failed.
        isEmpty = Delete(entry) && isEmpty;
    }
    return isEmpty;
}

std::vector<Files::Path> Files::FilesIn(const Path& folder)
{
    return List(folder, false);
}

std::vector<Files::Path> Files::FoldersIn(const Path& folder)
{
    return List(folder, true);
}

std::optional<Files::Path> Files::Inside(const Path& folder, std::string_view name)
{
    // The normal form resolves "a/../b" to "b" and moves any ".." that is left to the front, as in
    // "../b" from "a/../../b", so looking at the first part is enough.
    const Path relative = Path(Replace(name, "\\", "/")).lexically_normal();
    // Emptiness is tested first, as an empty path has no first part. An absolute path would
    // replace the folder when joined, and a zero byte would cut the name short in system calls.
    if (relative.empty() || relative.is_absolute() || *relative.begin() == ".." || relative == "." ||
        name.find('\0') != std::string_view::npos)
    {
        return std::nullopt;
    }
    return folder / relative;
}

} // namespace Engine
