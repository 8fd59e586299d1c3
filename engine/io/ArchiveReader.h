#pragma once

struct zip;

namespace Engine
{

/// A zip archive to read from, on one thread at a time. What fails is logged once and given back as nothing.
class ArchiveReader
{
public:
    struct Entry
    {
        std::string name; // parts separated by "/", whatever the archive has
        uint64_t size = 0;
        bool isFolder = false;
        bool isLink = false; // its content names another file: nothing to extract
    };

    static std::optional<ArchiveReader> Open(const std::filesystem::path& file,
                                             std::string_view password = {});
    /// `data` must outlive the reader.
    static std::optional<ArchiveReader> OpenMemory(std::string_view data, std::string_view password = {});

    const std::vector<Entry>& GetEntries() const { return entries; }
    std::optional<std::string> Read(size_t index) const;
    /// Piece by piece, until `take` has had enough. True at the end of an entry that is whole.
    bool ReadChunks(size_t index, const std::function<bool(std::string_view)>& take) const;
    /// Writes the entry's bytes as this file; a broken entry leaves the file as it was.
    [[nodiscard]] bool Extract(size_t index, const std::filesystem::path& file) const;
    /// All files and folders below the folder, which is created. Links and what would lead out of it are left
    /// out. Without `replace`, files that are there stay. Stops at the first failure; what is extracted
    /// stays.
    [[nodiscard]] bool ExtractAll(const std::filesystem::path& folder, bool replace = true) const;

private:
    struct Closer
    {
        void operator()(zip* archive) const;
    };

    ArchiveReader(zip* opened, std::string name, std::string_view password);

    std::unique_ptr<zip, Closer> archive;
    std::string name;
    std::vector<Entry> entries;
};

} // namespace Engine
