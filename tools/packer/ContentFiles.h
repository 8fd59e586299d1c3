#pragma once

#include "engine/core/Json.h"
#include "engine/io/BundleFile.h"

namespace Tools
{

/// All assets and scenes of a content folder, with what each refers to.
class ContentFiles
{
public:
    struct File
    {
        std::string path; // below the content folder
        std::string name; // in its bundle
        std::string kind;
        std::string data;
        std::vector<std::string> references; // names
        bool isBuiltIn = false;

        Engine::BundleFile::Member ToMember() const { return {name, kind, references, data}; }
    };

    /// Of the folder `server`, what scripts read, too: it travels with them, as modules of these names.
    static constexpr std::array<std::string_view, 3> ScriptLists{"recruits", "trials", "week"};

    explicit ContentFiles(const std::filesystem::path& content);

    const std::vector<File>& GetFiles() const { return files; }
    const File* Find(const std::string& name) const;
    /// One line for each file that is left out.
    const std::vector<std::string>& GetWarnings() const { return warnings; }
    /// Files, and what they refer to though it is not there.
    const std::vector<std::pair<std::string, std::string>>& GetMissing() const { return missing; }

private:
    void Add(const std::string& path, std::string data);
    void FindReferences(File& file, const Engine::Json& value);

    std::vector<File> files;
    std::unordered_map<std::string, size_t> byName;
    std::vector<std::string> warnings;
    std::vector<std::pair<std::string, std::string>> missing;
};

} // namespace Tools
