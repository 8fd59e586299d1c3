/*
 * Reads zip archives through libzip, from a file or from memory. Both ways of opening end in the
 * constructor, which lists the entries once; from then on a place in that list is also libzip's
 * index. ReadChunks does all the reading and holds each entry to its stated size. Read gathers its
 * pieces in a string, Extract sends them into a SideFile, and ExtractAll walks the list with
 * Extract.
 */
#include "engine/io/ArchiveReader.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/io/SideFile.h"

#include <sys/stat.h>
#include <zip.h>

namespace Engine
{

namespace
{

// The text may lie in memory that belongs to the error, so it is copied before zip_error_fini
// frees that.
std::string Take(zip_error_t& error)
{
    std::string text = zip_error_strerror(&error);
    zip_error_fini(&error);
    return text;
}

// Always gives false, so a caller can log and give up in one expression.
bool Fail(std::string_view archive, std::string_view entry, std::string_view reason)
{
    Log::Error(Concat("archive ", archive, entry.empty() ? "" : ": ", entry, ": ", reason));
    return false;
}

} // namespace

void ArchiveReader::Closer::operator()(zip* archive) const
{
    // Closes without writing anything, and has no failure to report, unlike zip_close.
    zip_discard(archive);
}

ArchiveReader::ArchiveReader(zip* opened, std::string name, std::string_view password)
    : archive(opened), name(std::move(name))
{
    if (!password.empty())
    {
        zip_set_default_password(opened, std::string(password).c_str());
    }
    // A negative count would become a huge one without its sign, so it is raised to 0.
    const auto count = static_cast<uint64_t>(std::max<int64_t>(zip_get_num_entries(opened, 0), 0));
    for (uint64_t i = 0; i < count; ++i)
    {
        zip_stat_t status;
        zip_stat_init(&status);
        // Added even when the entry's data can't be had, then with an empty name: leaving it out
        // would shift all later indexes against libzip's.
        Entry& entry = entries.emplace_back();
        if (zip_stat_index(opened, i, 0, &status) == 0 && status.name != nullptr)
        {
            // The separators are replaced first, because a folder is told by the slash at its end:
            // "a\b\" becomes "a/b/".
            entry = {Replace(status.name, "\\", "/"), status.size, false};
            entry.isFolder = entry.name.ends_with('/');
            uint8_t system = 0;
            uint32_t attributes = 0;
            // Archives from Unix have the file's mode in the upper 16 bits of the attributes; from
            // other systems those bits don't mean that.
            entry.isLink = zip_file_get_external_attributes(opened, i, 0, &system, &attributes) == 0 &&
                           system == ZIP_OPSYS_UNIX && S_ISLNK(attributes >> 16);
        }
    }
}

std::optional<ArchiveReader> ArchiveReader::Open(const std::filesystem::path& file, std::string_view password)
{
    int code = 0;
    zip_t* opened = zip_open(file.c_str(), ZIP_RDONLY, &code);
    if (opened == nullptr)
    {
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        Fail(file.string(), {}, Take(error));
        return std::nullopt;
    }
    return ArchiveReader(opened, file.string(), password);
}

std::optional<ArchiveReader> ArchiveReader::OpenMemory(std::string_view data, std::string_view password)
{
    zip_error_t error;
    zip_error_init(&error);
    // The 0 tells libzip not to free the buffer. It makes no copy either, which is why `data` must
    // outlive the reader.
    zip_source_t* source = zip_source_buffer_create(data.data(), data.size(), 0, &error);
    zip_t* opened = source != nullptr ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
    if (opened == nullptr)
    {
        // zip_open_from_source takes the source over only when it succeeds. Until then it is ours
        // to free, and null is allowed.
        zip_source_free(source);
        Fail("in memory", {}, Take(error));
        return std::nullopt;
    }
    return ArchiveReader(opened, "in memory", password);
}

bool ArchiveReader::ReadChunks(size_t index, const std::function<bool(std::string_view)>& take) const
{
    // An index past the end gets an empty name for the message. zip_fopen_index then fails, so
    // entries[index] below is reached only with a valid one.
    const std::string entry = index < entries.size() ? entries[index].name : "";
    zip_file_t* file = zip_fopen_index(archive.get(), index, 0);
    if (file == nullptr)
    {
        return Fail(name, entry, zip_strerror(archive.get()));
    }
    std::array<char, 65536> chunk;
    int64_t got = 0;
    uint64_t left = entries[index].size;
    while ((got = zip_fread(file, chunk.data(), chunk.size())) > 0)
    {
        // The stated size is a limit: with 10 bytes left and 12 read, nothing of this chunk
        // reaches `take`.
        if (static_cast<uint64_t>(got) > left)
        {
            Fail(name, entry, "is larger than it says");
            break;
        }
        left -= static_cast<uint64_t>(got);
        if (!take({chunk.data(), static_cast<size_t>(got)}))
        {
            break; // its taker says why
        }
    }
    if (got < 0)
    {
        Fail(name, entry, zip_file_strerror(file));
    }
    zip_fclose(file);
    // Only the real end leaves `got` at 0. After a break it is still positive and after an error
    // negative, so neither is reported a second time here. If the data ends with 5 bytes left, the
    // entry is too short.
    return got == 0 && (left == 0 || Fail(name, entry, "is shorter than it says"));
}

std::optional<std::string> ArchiveReader::Read(size_t index) const
{
    std::string data;
    const auto add = [&data](std::string_view chunk)
    {
        data += chunk;
        return true;
    };
    return ReadChunks(index, add) ? std::optional(std::move(data)) : std::nullopt;
}

bool ArchiveReader::Extract(size_t index, const std::filesystem::path& path) const
{
    SideFile file(path);
    if (!ReadChunks(index, [&file](std::string_view chunk) { return file.Write(chunk); }))
    {
        // Without an error in the SideFile it was the reading that failed, and ReadChunks has
        // logged that. Otherwise the writing failed, and only the SideFile knows why.
        return file.GetError().empty() ? false : Fail(name, path.string(), file.GetError());
    }
    return file.Commit(false) || Fail(name, path.string(), file.GetError());
}

bool ArchiveReader::ExtractAll(const std::filesystem::path& folder, bool replace) const
{
    std::error_code code;
    std::filesystem::create_directories(folder, code);
    if (code)
    {
        return Fail(name, folder.string(), code.message());
    }
    for (size_t i = 0; i < entries.size(); ++i)
    {
        if (entries[i].isLink)
        {
            continue;
        }
        const auto path = Files::Inside(folder, entries[i].name);
        if (!path)
        {
            Fail(name, entries[i].name, "leads out of the folder, left out");
            continue;
        }
        if (entries[i].isFolder)
        {
            std::filesystem::create_directories(*path, code);
            if (code)
            {
                return Fail(name, entries[i].name, code.message());
            }
            continue;
        }
        // If looking fails, exists() says false, so Extract is tried and reports what is wrong.
        if ((replace || !std::filesystem::exists(*path, code)) && !Extract(i, *path))
        {
            return false;
        }
    }
    return true;
}

} // namespace Engine
