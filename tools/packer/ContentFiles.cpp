/*
 * Reads a content folder into a list of assets and scenes under the names they bear in bundles,
 * and works out which of them refer to which. The constructor goes in two passes: Add takes in the
 * files and fills byName, then FindReferences searches those that hold JSON. The order matters, as
 * a reference can only be told from a missing one when all names are known. A name used twice
 * throws; what is left out or missing is noted for the caller.
 */
#include "tools/packer/ContentFiles.h"
#include "client/assets/ContentPath.h"
#include "client/assets/IOUtility.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetReader.h"

namespace Tools
{

using namespace Engine;

namespace
{

// Packed in ways of their own, or not for the client at all.
const std::map<std::string, std::string_view> otherFolders{
    {"tables", ".json"}, {"texts", ".json"}, {"scripts", ".lua"}, {"shaders", ".shader .glsl"}};
// Needed before any bundle can be loaded.
const std::set<std::string_view> builtInFolders{"resources", "fonts", "server"};
const std::set<std::string_view> builtInScenes{"Startup", "LoginScene"};

} // namespace

ContentFiles::ContentFiles(const std::filesystem::path& content)
{
    for (const auto& folder : Files::FoldersIn(content))
    {
        const auto other = otherFolders.find(folder.filename().string());
        for (const auto& file : AssetBundleManagement::IOUtility::GetAllFilesInDirectory(folder))
        {
            const std::string path = file.lexically_relative(content).generic_string();
            if (other == otherFolders.end())
            {
                Add(path, Files::Read(file).value_or(""));
            }
            else if (!file.has_extension() ||
                     other->second.find(file.extension().string()) == std::string_view::npos)
            {
                warnings.push_back(Concat(path, " is left out: there only ", other->second, " is read"));
            }
        }
    }
    for (File& file : files)
    {
        const bool mayBeJson = file.data.starts_with('{') || file.data.starts_with('[');
        if (const auto tree = mayBeJson ? Json::Parse(file.data) : std::nullopt)
        {
            FindReferences(file, *tree);
        }
    }
}

void ContentFiles::Add(const std::string& path, std::string data)
{
    const std::filesystem::path parts(path);
    const std::string folder = parts.begin()->string();
    File file{path, Client::ContentPath::ToName(path), parts.filename().string(), std::move(data), {}, false};
    if (folder == "scenes")
    {
        // Scenes go by their bare name, so two in different subfolders may not share one.
        file.name = parts.stem().string();
        file.kind = ".scene";
        file.isBuiltIn = builtInScenes.contains(file.name);
    }
    else
    {
        file.isBuiltIn = builtInFolders.contains(folder);
        if (folder == "server") // for a game without one; nothing else refers to it
        {
            // The folder stays part of the name: server/a.json becomes server/a.
            file.name = std::filesystem::path(path).replace_extension().string();
        }
        if (!parts.has_extension())
        {
            // A file called NOTES gets the kind NOTES.txt, and so is looked up as a text.
            file.kind += ".txt";
        }
        if (AssetReader::Find(file.kind) == nullptr)
        {
            std::string known;
            for (const std::string& ending : AssetReader::GetEndings())
            {
                known += " " + ending;
            }
            warnings.push_back(Concat(path, " is left out: the client reads only", known));
            return;
        }
    }
    // The index is the place that push_back fills below, so nothing may be added to files in
    // between. What is left out has returned by now and takes up no name.
    const auto [place, isNew] = byName.emplace(file.name, files.size());
    if (!isNew)
    {
        throw std::runtime_error(
            Concat(path, " and ", files[place->second].path, " are both called ", file.name));
    }
    files.push_back(std::move(file));
}

void ContentFiles::FindReferences(File& file, const Json& value)
{
    for (size_t i = 0; i < value.Size(); ++i)
    {
        FindReferences(file, value.At(i));
    }
    // A text counts as a reference if it has a dot and AssetReader knows its kind. Lists and
    // objects end here too, once their members have been searched.
    if (!value.IsText() || value.AsText().find('.') == std::string::npos ||
        AssetReader::Find(value.AsText()) == nullptr)
    {
        return;
    }
    const std::string name = Client::ContentPath::ToName(value.AsText());
    if (Find(name) == nullptr)
    {
        missing.emplace_back(file.path, value.AsText());
    }
    else if (std::find(file.references.begin(), file.references.end(), name) == file.references.end())
    {
        file.references.push_back(name);
    }
}

// The pointer goes into the vector files, so it holds only while nothing is added; after the
// constructor nothing is.
const ContentFiles::File* ContentFiles::Find(const std::string& name) const
{
    const auto found = byName.find(name);
    return found != byName.end() ? &files[found->second] : nullptr;
}

} // namespace Tools
