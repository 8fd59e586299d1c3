#include "client/update/LocalStart.h"
#include "client/assets/ABUtility.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/script/CoreBindLua.h"
#include "client/script/LuaConst.h"
#include "client/update/ContentRepair.h"
#include "client/update/DeliveredScripts.h"
#include "engine/device/Application.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

namespace Client
{

using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;
using Engine::Files;

namespace
{

constexpr const char* InstalledKey = "builtInContent";

std::filesystem::path BuiltInScripts()
{
    return Engine::Application::builtInFolder / "scripts";
}

/// What an earlier delivery, or an update since, has brought and this one lacks goes: it would hide errors.
bool InstallScripts()
{
    // The player may have been in the game already: none of the old ones run on beside these.
    auto& running = CoreBindLua::GetInstance();
    running.NeedDisposeLuaState = running.NeedDisposeLuaState || running.IsLuaStartupSuccess;
    const auto delivered = DeliveredScripts::FilesIn(BuiltInScripts());
    for (const std::string& name : DeliveredScripts::Read())
    {
        if (const auto old = Files::Inside(LuaConst::luaResDir(), name); old && !delivered.contains(name))
        {
            Files::Delete(*old);
        }
    }
    // The note comes first: without it, those that are here when this is cut off would pass for the player's.
    if (!DeliveredScripts::MakeWayFor(BuiltInScripts()) ||
        !Files::Write(DeliveredScripts::GetNote(), DeliveredScripts::ToText(delivered)))
    {
        return false;
    }
    IOUtility::DirectoryCopy(BuiltInScripts(), LuaConst::luaResDir(), true);
    return true;
}

} // namespace

bool LocalStart::InstallContent(const std::string& locale)
{
    if (!DeliveredScripts::EndPuttingAside())
    {
        return false;
    }
    const std::string delivered = Engine::Md5OfFile(Engine::Application::builtInFolder / "files.json");
    const Engine::Json installed = DiskManager::ReadTempDataFromDisk(InstalledKey);
    // A folder that was filled by hand has no such note, and keeps what it has.
    const bool isOutdated = !installed.IsNull() && installed != Engine::Json(delivered);
    // Its version comes last: without it, an earlier installation was cut off.
    const bool isComplete = std::filesystem::exists(DiskManager::GetConfigVersionPath());
    const auto texts = DiskManager::GetLocalePath() / (locale + DiskManager::BinaryEnding);
    if (!isComplete || isOutdated)
    {
        // First of all: whatever is cut off from here on is done again by the next start.
        Files::Delete(DiskManager::GetConfigVersionPath());
        DiskManager::ForgetPackages();
        Files::Delete(ABUtility::GetClientAssetBundleRootDirectory());
        Files::Delete(DiskManager::GetBinaryPath());
        Files::Copy(DiskManager::LocalVersionPathInStreaming(), DiskManager::GetLocaleVersionPath());
        Files::Delete(texts);
    }
    // A language that the program came without is fetched.
    if (const auto own = Engine::Application::builtInFolder / "Configs" / texts.filename();
        !std::filesystem::exists(texts) && std::filesystem::exists(own))
    {
        Files::Copy(own, texts);
    }
    if ((!isComplete || isOutdated || !std::filesystem::exists(LuaConst::luaResDir())) &&
        std::filesystem::is_directory(BuiltInScripts()) && !InstallScripts())
    {
        return false;
    }
    if (isComplete && !isOutdated)
    {
        (void)ContentRepair::PutBackLost(locale);
        return true;
    }
    const auto archive = DiskManager::StaticConfigZipPathInStreaming();
    const auto tables = DiskManager::GetBinaryPath();
    return !std::filesystem::exists(archive) ||
           (IOUtility::ExtractZipFile(archive, tables, true) &&
            DiskManager::WriteTempDataToDisk(InstalledKey, delivered) &&
            Files::Copy(tables / "version.json", DiskManager::GetConfigVersionPath()) &&
            Files::Delete(tables / "version.json"));
}

bool LocalStart::Clear()
{
    return DeliveredScripts::PutOthersAside() && DiskManager::ClearPersistentData();
}

} // namespace Client
