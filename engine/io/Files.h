#pragma once

namespace Engine
{

/// Whole files and folders, from any thread. Failures are logged once, here, and then given back.
class Files
{
public:
    using Path = std::filesystem::path;

    /// Nothing for a missing file, which is no failure.
    static std::optional<std::string> Read(const Path& file);
    /// Replaces the file whole or leaves it as it was, and creates missing folders.
    [[nodiscard]] static bool Write(const Path& file, std::string_view data);
    static bool Copy(const Path& from, const Path& to);

    /// Removes a file, or a folder with all in it. A link is removed, never followed.
    static bool Delete(const Path& path);
    /// All that is in the folder, but not the folder.
    static bool Empty(const Path& folder);

    /// By name, so that nothing depends on the order in which the disk has them. Empty for a missing folder.
    static std::vector<Path> FilesIn(const Path& folder);
    static std::vector<Path> FoldersIn(const Path& folder);

    /// Where a name from outside (an archive, a peer, a script) lies below the folder; both separators count.
    /// Nothing when it would lead out of it.
    static std::optional<Path> Inside(const Path& folder, std::string_view name);
};

} // namespace Engine
