/*
 * Builds a zip archive with libzip. Add only registers an entry and how it is to be packed; Finish
 * has all of them compressed and written in one go, so the contents stay in memory as long as the
 * writer. If the archive couldn't be opened, Add and Finish give false, and a writer that goes
 * without a successful Finish discards its entries.
 */
#include "engine/io/ArchiveWriter.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

#include <zip.h>

namespace Engine
{

ArchiveWriter::ArchiveWriter(std::filesystem::path path, int level, std::string password)
    : file(std::move(path)), level(std::clamp(level, 0, 9)), password(std::move(password))
{
    int code = 0;
    archive = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (archive == nullptr)
    {
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        Log::Error(Concat("archive ", file.string(), ": ", zip_error_strerror(&error)));
        zip_error_fini(&error);
    }
}

ArchiveWriter::~ArchiveWriter()
{
    if (archive != nullptr)
    {
        zip_discard(archive);
    }
}

bool ArchiveWriter::Fail(std::string_view entry)
{
    Log::Error(Concat("archive ", file.string(), ": ", entry, ": ", zip_strerror(archive)));
    return false;
}

bool ArchiveWriter::Add(const std::string& name, std::string data)
{
    if (archive == nullptr)
    {
        return false;
    }
    // libzip keeps a pointer into this string until the archive is closed. A list never moves its
    // elements, so the pointer holds while more are added; a vector would break it.
    const std::string& content = contents.emplace_back(std::move(data));
    zip_source_t* source = zip_source_buffer(archive, content.data(), content.size(), 0);
    // A name that is there already has its entry replaced rather than refused.
    const int64_t index =
        source != nullptr ? zip_file_add(archive, name.c_str(), source, ZIP_FL_OVERWRITE | ZIP_FL_ENC_UTF_8)
                          : -1;
    if (index < 0)
    {
        // Only a successful zip_file_add takes the source over.
        zip_source_free(source);
        return Fail(name);
    }
    const auto entry = static_cast<uint64_t>(index);
    constexpr size_t worthIt = 300; // bytes: fewer hardly shrink, and to begin takes longest
    // 299 bytes are stored as they are, 300 are deflated unless the level is 0.
    const int method = level == 0 || content.size() < worthIt ? ZIP_CM_STORE : ZIP_CM_DEFLATE;
    const bool isSet = zip_set_file_compression(archive, entry, method, static_cast<uint32_t>(level)) == 0 &&
                       (password.empty() ||
                        zip_file_set_encryption(archive, entry, ZIP_EM_TRAD_PKWARE, password.c_str()) == 0);
    return isSet || Fail(name);
}

bool ArchiveWriter::Finish()
{
    if (archive == nullptr)
    {
        return false;
    }
    if (contents.empty())
    {
        // The library would write no file. An archive without entries is its end record alone.
        zip_discard(std::exchange(archive, nullptr));
        // 4 bytes of signature and 18 of zeros make 22, the length of an end record that counts no
        // entries and has no comment.
        return Files::Write(file, "PK\5\6" + std::string(18, '\0'));
    }
    // When closing fails the archive stays open and ours, and the destructor discards it. Success
    // frees it, so the pointer must be cleared below.
    if (zip_close(archive) != 0)
    {
        return Fail("writing it");
    }
    archive = nullptr;
    return true;
}

} // namespace Engine
