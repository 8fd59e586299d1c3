#include "client/update/DeliveredScripts.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/script/LuaConst.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "engine/io/SideFile.h"

#include <unistd.h>

namespace Client
{

using Engine::Files;
using Engine::Json;

namespace
{

/// Where all scripts lie until only the player's own are left of them.
std::filesystem::path GetBegun()
{
    return Engine::Application::persistentFolder / Engine::Concat("OwnScripts", Engine::SideFile::Suffix);
}

/// Whether the folder is there with any in it. Empty ones go, itself among them.
bool HasFiles(const std::filesystem::path& folder)
{
    for (const auto& inner : Files::FoldersIn(folder))
    {
        HasFiles(inner);
    }
    rmdir(folder.c_str()); // only what is empty
    std::error_code ignored;
    return std::filesystem::exists(std::filesystem::symlink_status(folder, ignored));
}

bool Move(const std::filesystem::path& from, const std::filesystem::path& to)
{
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (error)
    {
        Engine::Log::Error(
            Engine::Concat("cannot move ", from.string(), " to ", to.string(), ": ", error.message()));
    }
    return !error;
}

} // namespace

std::filesystem::path DeliveredScripts::GetNote()
{
    return DiskManager::GetConfigVersionPath().parent_path() / "scripts.json";
}

DeliveredScripts::Names DeliveredScripts::Read()
{
    Names names;
    for (const Json& name : Engine::ReadJson(GetNote()).Items())
    {
        names.insert(name.ToText());
    }
    return names;
}

std::string DeliveredScripts::ToText(const Names& names)
{
    Json list = Json::Array();
    for (const std::string& name : names)
    {
        list.Append(name);
    }
    return list.Write();
}

DeliveredScripts::Names DeliveredScripts::FilesIn(const std::filesystem::path& folder)
{
    Names names;
    if (std::filesystem::is_directory(folder))
    {
        for (const auto& file : AssetBundleManagement::IOUtility::GetAllFilesInDirectory(folder))
        {
            names.insert(file.lexically_relative(folder).generic_string());
        }
    }
    return names;
}

bool DeliveredScripts::PutOthersAside()
{
    if (!EndPuttingAside())
    {
        return false;
    }
    // The whole folder in one step, which a full disk allows too. What was delivered is taken out there.
    const std::filesystem::path scripts = LuaConst::luaResDir();
    if (std::filesystem::is_symlink(scripts))
    {
        Engine::Log::Warning(Engine::Concat("the scripts in ",
                                            std::filesystem::read_symlink(scripts).string(),
                                            " stay there, and no longer run"));
        return true; // only the link is deleted
    }
    return !std::filesystem::exists(scripts) || (Move(scripts, GetBegun()) && EndPuttingAside());
}

bool DeliveredScripts::MakeWayFor(const std::filesystem::path& coming)
{
    const Names known = Read();
    for (const std::string& name : FilesIn(coming))
    {
        const std::filesystem::path own = LuaConst::luaResDir() / name;
        if (known.contains(name) || !std::filesystem::exists(own) ||
            Engine::Md5OfFile(own) == Engine::Md5OfFile(coming / name))
        {
            continue;
        }
        std::error_code ignored; // it shows in the move
        std::filesystem::create_directories((GetBegun() / name).parent_path(), ignored);
        if (!Move(own, GetBegun() / name))
        {
            return false;
        }
    }
    return EndPuttingAside();
}

bool DeliveredScripts::EndPuttingAside()
{
    const std::filesystem::path begun = GetBegun();
    if (!std::filesystem::exists(begun))
    {
        return true;
    }
    const Names delivered = Read();
    // Not those behind a link, which lie in a folder of the player's.
    for (const std::string& name : FilesIn(begun))
    {
        // Also what is left of one that was just being written.
        const bool isPart = name.ends_with(Engine::SideFile::Suffix);
        if (delivered.contains(isPart ? name.substr(0, name.size() - Engine::SideFile::Suffix.size()) : name))
        {
            Files::Delete(begun / name);
        }
    }
    if (!HasFiles(begun))
    {
        return true;
    }
    std::filesystem::path place = Engine::Application::persistentFolder / "OwnScripts";
    for (int i = 2; HasFiles(place); ++i) // those of an earlier time stay
    {
        place.replace_filename(Engine::Concat("OwnScripts", i));
    }
    if (!Move(begun, place))
    {
        return false;
    }
    for (const std::string& name : FilesIn(place))
    {
        Engine::Log::Warning(
            Engine::Concat("the script ", name, " no longer runs: it lies in ", place.string()));
    }
    return true;
}

} // namespace Client
