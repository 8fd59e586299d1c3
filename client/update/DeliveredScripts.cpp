#include "client/update/DeliveredScripts.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/script/LuaConst.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/JsonFile.h"

namespace Client
{

using Engine::Json;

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

void DeliveredScripts::PutOthersAside()
{
    const Names delivered = Read();
    std::filesystem::path place = Engine::Application::persistentFolder / "OwnScripts";
    for (int i = 2; !FilesIn(place).empty(); ++i) // those of an earlier update stay
    {
        place.replace_filename(Engine::Concat("OwnScripts", i));
    }
    for (const std::string& name : FilesIn(LuaConst::luaResDir()))
    {
        if (delivered.contains(name))
        {
            continue;
        }
        std::error_code error;
        std::filesystem::create_directories((place / name).parent_path(), error);
        std::filesystem::rename(LuaConst::luaResDir() / name, place / name, error);
        Engine::Log::Warning(Engine::Concat("the script ", name,
                                            " is from before this version and no longer runs: ",
                                            error ? error.message() : "it lies in " + place.string()));
    }
}

} // namespace Client
