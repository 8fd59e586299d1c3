#pragma once

struct zip;

namespace Engine
{

/// Writes a zip archive, which replaces the file of that name when Finish() succeeds and not before.
class ArchiveWriter
{
public:
    /// Levels 0 (stored) to 9. A password protects the content in the format's traditional way.
    explicit ArchiveWriter(std::filesystem::path file, int level = 9, std::string password = {});
    ~ArchiveWriter();
    ArchiveWriter(const ArchiveWriter&) = delete;

    /// Parts of the name are separated by "/".
    bool Add(const std::string& name, std::string data);
    [[nodiscard]] bool Finish();

private:
    bool Fail(std::string_view entry);

    std::filesystem::path file;
    int level;
    std::string password;
    zip* archive = nullptr;
    std::list<std::string> contents; // read when the archive is finished
};

} // namespace Engine
