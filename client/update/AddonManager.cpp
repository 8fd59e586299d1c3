/*
 * Installs one package a single time and notes that with a flag on disk. A check looks for the
 * flag or a download under way, then for a package file already in place, and only then asks the
 * server; both ways end in the same unpacking. Callers share one instance, so isOnItsWay keeps a
 * second check from sending a second request.
 */
#include "client/update/AddonManager.h"
#include "client/base/DiskManager.h"
#include "client/base/Settings.h"
#include "engine/core/Log.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/net/Http.h"

namespace TavDaemon
{

using Client::DiskManager;

namespace
{

std::string GetAddress()
{
    return Client::Settings::GetText("update.addonUrl");
}

} // namespace

AddonManager& AddonManager::GetInstance()
{
    static AddonManager instance;
    return instance;
}

std::filesystem::path AddonManager::GetAddonFilePath()
{
    return Engine::Application::persistentFolder / "addon.jpg";
}

void AddonManager::CheckAddonInfo()
{
    if (DiskManager::ReadTempDataFromDisk(DiskManager::Addon_Flag) == Engine::Json(true) || isOnItsWay)
    {
        return;
    }
    if (DiskManager::IsFileExists(GetAddonFilePath()))
    {
        UnzipAddonFile();
        return;
    }
    if (GetAddress().empty())
    {
        return;
    }
    isOnItsWay = true;
    const auto loaded = [this](const Engine::HttpReply& reply)
    {
        isOnItsWay = false;
        if (reply.IsOk())
        {
            UnzipAddonFile();
            return;
        }
        Engine::Log::Error("the add-on package: " + reply.Describe());
    };
    Engine::Http::Send({.url = GetAddress(), .file = GetAddonFilePath()}, loaded);
}

void AddonManager::UnzipAddonFile()
{
    if (DiskManager::DeCompressFile(GetAddonFilePath()))
    {
        // The flag is written before the package goes: cut off in between, the next check stops at
        // the flag instead of fetching it again.
        DiskManager::WriteTempDataToDisk(DiskManager::Addon_Flag, true);
        Engine::Files::Delete(GetAddonFilePath());
        return;
    }
    Engine::Log::Error("the add-on package cannot be unpacked");
    if (!GetAddress().empty())
    {
        Engine::Files::Delete(GetAddonFilePath()); // it may be damaged, and can come again
    }
}

} // namespace TavDaemon
