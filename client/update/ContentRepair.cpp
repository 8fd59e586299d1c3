/*
 * Tests the data folder's files and replaces those that fail from the program's built-in folder.
 * Tables come out of one archive and have their versions noted one by one, texts are one file per
 * locale beside a version file, and scripts are looked at file by file. For tables and texts the
 * version is written before the content, so a repair that was cut off is found to be needed again.
 */
#include "client/update/ContentRepair.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/config/BinLoader.h"
#include "client/config/RegionTextLoader.h"
#include "client/script/LuaConst.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"

namespace Client
{

using Engine::Files;
using Engine::Json;

namespace
{

using Path = std::filesystem::path;

/// A file that can't be read just now is not lost.
bool IsLost(const Path& file)
{
    std::error_code code;
    const auto size = std::filesystem::file_size(file, code);
    return code ? code == std::errc::no_such_file_or_directory : size == 0;
}

Json ReadVersions(const Path& file)
{
    // A missing or unusable list becomes an empty object, so that the loops over its members
    // simply find nothing.
    const Json versions = Engine::ReadJson(file);
    return versions.IsObject() ? versions : Json::Object();
}

/// A table's entry holds its version and the name of its file.
std::string FileOf(const Json& entry)
{
    const std::string name = entry.At(1).ToText();
    return name.ends_with(DiskManager::BinaryEnding) ? name : name + DiskManager::BinaryEnding;
}

bool PutBackTables(const std::function<bool(const Path&)>& isWanted)
{
    const Path folder = DiskManager::GetBinaryPath();
    const Json delivered = ReadVersions(Engine::Application::builtInFolder / "Configs/version.json");
    Json versions = ReadVersions(DiskManager::GetConfigVersionPath());
    std::set<std::string> wanted;
    // Both lists are asked: the data folder's may name tables that the program came without, and
    // may itself be gone. A file named by several entries is held once by the set.
    for (const Json& list : {versions, delivered})
    {
        for (const auto& [table, entry] : list.Members())
        {
            if (const std::string name = FileOf(entry); isWanted(folder / name))
            {
                wanted.insert(name);
            }
        }
    }
    if (wanted.empty())
    {
        return true;
    }
    const auto archive = Engine::ArchiveReader::Open(DiskManager::StaticConfigZipPathInStreaming());
    if (!archive)
    {
        return false;
    }
    // The entries of wanted files are replaced by the delivered ones, or dropped where there is
    // none: with version 7 noted here and 3 delivered, 3 is noted afterwards.
    for (const auto& [table, entry] : versions.Members())
    {
        if (wanted.contains(FileOf(entry)))
        {
            versions.Remove(table);
        }
    }
    for (const auto& [table, entry] : delivered.Members())
    {
        if (wanted.contains(FileOf(entry)))
        {
            versions.Set(table, entry);
        }
    }
    // First of all: should the rest be cut off, the files are still seen to be missing.
    if (!Files::Write(DiskManager::GetConfigVersionPath(), versions.Write()))
    {
        return false;
    }
    for (size_t i = 0; i < archive->GetEntries().size(); ++i)
    {
        const std::string& name = archive->GetEntries()[i].name;
        // Names found in the archive leave the set. What stays in it cannot be put back, and its
        // files are deleted at the end.
        if (wanted.erase(name) > 0)
        {
            Engine::Log::Warning("a table is put back: " + name);
            if (!archive->Extract(i, folder / name))
            {
                return false;
            }
        }
    }
    return std::ranges::all_of(wanted, [&](const std::string& name) { return Files::Delete(folder / name); });
}

bool PutBackTexts(const std::string& locale)
{
    const Path texts = DiskManager::GetLocalePath() / (locale + DiskManager::BinaryEnding);
    const Path delivered = Engine::Application::builtInFolder / "Configs" / texts.filename();
    // A file that can't be read is not called damaged; only one that was read and that the loader
    // refuses is.
    const bool isDamaged =
        !IsLost(texts) && Files::Read(texts) && !RegionTextLoader::GetInstance().LoadFile(texts);
    if ((!isDamaged && !IsLost(texts)) || !std::filesystem::exists(delivered))
    {
        return true;
    }
    Engine::Log::Warning("texts are put back: " + texts.string());
    return Files::Copy(DiskManager::LocalVersionPathInStreaming(), DiskManager::GetLocaleVersionPath()) &&
           Files::Copy(delivered, texts);
}

bool PutBackScripts()
{
    const Path source = Engine::Application::builtInFolder / "scripts";
    if (!std::filesystem::is_directory(source))
    {
        return true;
    }
    const auto scripts = AssetBundleManagement::IOUtility::GetAllFilesInDirectory(source);
    return std::ranges::all_of(scripts,
                               [&source](const Path& script)
                               {
                                   // The path below the source is kept: "scripts/ui/a.lua" goes to
                                   // "ui/a.lua" of the target. An empty delivered script is passed
                                   // over, as its copy would count as lost again.
                                   const Path target =
                                       LuaConst::luaResDir() / script.lexically_relative(source);
                                   return !IsLost(target) || IsLost(script) || Files::Copy(script, target);
                               });
}

} // namespace

bool ContentRepair::PutBackLost(const std::string& locale)
{
    // Stops at the first part that fails: scripts are tried only once tables and texts have
    // succeeded.
    return PutBackTables(&IsLost) && PutBackTexts(locale) && PutBackScripts();
}

bool ContentRepair::PutBackDamagedTables()
{
    return PutBackTables(&BinLoader::IsDamaged);
}

} // namespace Client
