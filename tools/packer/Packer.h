#pragma once

#include "tools/packer/ContentFiles.h"

namespace Tools
{

/// Turns a content folder into the one that the client is delivered with: bundles with their manifest and the
/// asset map, what must be at hand before them, tables, texts and scripts. What has not changed is not
/// written. Throws what is wrong with the content.
class Packer
{
public:
    Packer(std::filesystem::path content, std::filesystem::path output);
    void Run();

    const ContentFiles& GetFiles() const { return files; }
    int CountWritten() const { return written; }

private:
    using Names = std::vector<std::string>;

    void PackBuiltIn();
    void PackBundles();
    void PackConfigurations();
    void PackScripts();
    void Write(const std::filesystem::path& file, std::string_view data);
    void WriteDigests();
    void DeleteOld(const std::filesystem::path& folder);
    std::string BundleOf(const ContentFiles::File& file) const;
    void FindParents();

    std::filesystem::path content;
    std::filesystem::path output;
    ContentFiles files;
    std::set<std::string> parents;              // folders that hold further ones
    std::set<std::filesystem::path> current;    // all that belongs to this content
    std::map<std::string, std::string> digests; // of what was written, by name
    int written = 0;
};

} // namespace Tools
