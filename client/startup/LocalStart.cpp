/*
 * Puts the delivered tables, texts and scripts into the data folder and loads the tables and texts
 * from there. InstallContent compares a digest of what was delivered with the one noted at the
 * last installation, and from this decides whether to replace everything or only to fill gaps.
 * LoadContent reads the places that InstallContent fills, so it has to come second.
 */
#include "client/startup/LocalStart.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/BuiltInContent.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/config/BinLoader.h"
#include "client/config/GlobalSetting.h"
#include "client/config/RegionTextLoader.h"
#include "client/records/StaticConfigManager.h"
#include "client/script/LuaConst.h"
#include "engine/core/Log.h"
#include "engine/device/Application.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

namespace Client
{

using AssetBundleManagement::IOUtility;
using Engine::Files;

namespace
{

constexpr const char* InstalledKey = "builtInContent";

std::filesystem::path BuiltInScripts()
{
    return Engine::Application::builtInFolder / "scripts";
}

/// Changes with anything that is installed.
std::string GetDelivered()
{
    // A version file that can't be read counts as empty text, so the digest can be formed without
    // it.
    std::string all = Files::Read(Engine::Application::builtInFolder / "Configs/version.json").value_or("") +
                      Files::Read(DiskManager::LocalVersionPathInStreaming()).value_or("");
    if (std::filesystem::is_directory(BuiltInScripts()))
    {
        for (const auto& file : IOUtility::GetAllFilesInDirectory(BuiltInScripts()))
        {
            // Scripts count by their content: one changed script gives another digest even when
            // both version files stay the same.
            all += Engine::Md5OfFile(file);
        }
    }
    return Engine::Md5(all);
}

} // namespace

void LocalStart::InstallContent(const std::string& locale)
{
    const std::string delivered = GetDelivered();
    const Engine::Json installed = DiskManager::ReadTempDataFromDisk(InstalledKey);
    // A folder that was filled by hand has no such note, and keeps what it has.
    const bool isOutdated = !installed.IsNull() && installed != Engine::Json(delivered);
    // Its version comes last: without it, an earlier installation was cut off.
    const bool isComplete = std::filesystem::exists(DiskManager::GetConfigVersionPath());
    // With a complete and current installation only missing targets are wanted; otherwise all are,
    // even those that exist. So a deleted text file comes back alone, while a changed digest
    // replaces the texts, scripts and tables together.
    const auto isWanted = [isKept = isComplete && !isOutdated](const std::filesystem::path& target)
    { return !isKept || !std::filesystem::exists(target); };

    if (const auto version = DiskManager::GetLocaleVersionPath(); isWanted(version))
    {
        Files::Copy(DiskManager::LocalVersionPathInStreaming(), version);
    }
    if (const auto texts = DiskManager::GetLocalePath() / (locale + ".bbb"); isWanted(texts))
    {
        Files::Copy(Engine::Application::builtInFolder / "Configs" / texts.filename(), texts);
    }
    // A delivery without a script folder is allowed, and leaves the scripts in the data folder as
    // they are.
    if (isWanted(LuaConst::luaResDir()) && std::filesystem::is_directory(BuiltInScripts()))
    {
        IOUtility::DirectoryCopy(BuiltInScripts(), LuaConst::luaResDir(), true);
    }
    const auto tables = DiskManager::GetBinaryPath();
    // The archive is unpacked only when the version file is wanted. If unpacking fails, neither
    // the note nor the version is written, so the next start finds the installation outdated or
    // incomplete and tries again.
    if (const auto version = DiskManager::GetConfigVersionPath();
        isWanted(version) &&
        IOUtility::ExtractZipFile(DiskManager::StaticConfigZipPathInStreaming(), tables, true))
    {
        // Last of all: whatever is cut off before this is done again by the next start.
        DiskManager::WriteTempDataToDisk(InstalledKey, delivered);
        Files::Copy(tables / "version.json", version);
        Files::Delete(tables / "version.json");
    }
}

bool LocalStart::LoadContent(const std::string& locale)
{
    BuiltInContent::InstallWorkspace();
    AssetLoader::Initialize();
    // The texts are tried only after the tables have loaded, and a failure of either ends the
    // start before the set-up below.
    if (!BinLoader::GetInstance().LoadBinaryFile(DiskManager::GetBinaryPath()) ||
        !RegionTextLoader::GetInstance().LoadFile(DiskManager::GetLocalePath() / (locale + ".bbb")))
    {
        Engine::Log::Error("the data folder's tables or texts are damaged: delete it for a fresh start");
        return false;
    }
    // These two run once the tables and texts are in memory.
    TavAux::GlobalSetting::GetInstance().InitBattleMod();
    StaticConfigManager::GetInstance().InitConfigData();
    return true;
}

} // namespace Client
