/*
 * Looks for the expansion file by a name made of build version and package, and has it unpacked in
 * the background into the Android bundle folder. The extraction is kept in a member while it works
 * and is dropped after its completion event.
 */
#include "client/update/OBBManager.h"
#include "client/base/DiskManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/Settings.h"
#include "client/config/ClientBuildingConfigs.h"
#include "client/update/Extraction.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"

namespace Client
{

using Engine::Concat;
using Engine::Log;
using UpdateExtraction::ExtractEventArg;
using UpdateExtraction::Extraction;
using UpdateExtraction::ExtractOutcome;

OBBManager::OBBManager() = default;
OBBManager::~OBBManager() = default;

OBBManager& OBBManager::GetInstance()
{
    static OBBManager instance;
    return instance;
}

std::string OBBManager::GetOBBFileName()
{
    // Build version 12 and package com.example give main.12.com.example.obb.
    return Concat("main.", ClientBuildingConfigs::BuildVersion, ".", Settings::GetText("application.package"),
                  ".obb");
}

bool OBBManager::IsOBBFileExist() const
{
    const auto file = std::filesystem::path(DiskManager::OBBDIRECTORY_PATH) / GetOBBFileName();
    Log::Info("OBB path is: " + file.string());
    return std::filesystem::is_regular_file(file);
}

void OBBManager::ExtractOBBFiles(const std::function<void()>& extractCallBack)
{
    if (!IsOBBFileExist())
    {
        if (extractCallBack)
        {
            extractCallBack();
        }
        return;
    }
    extraction = std::make_unique<Extraction>();
    // Handlers are added before the start, so none of the worker's events can be missed.
    extraction->ExtractProgressChanged.Add([](const ExtractEventArg& news)
                                           { Log::Info(Concat("OBB chage: ", news.ProgressPercentage)); });
    extraction->ExtractComplete.Add(
        [this](const ExtractOutcome& outcome)
        {
            Log::Info(Concat("OBB ExtractComplete ", outcome.Error));
            // The event arrives on the worker's thread, from within the extraction. Clearing the
            // member is left to the main thread, so the extraction isn't destroyed by its own
            // handler. The captured pointer stays valid, as the one instance is static.
            DoOnMainThread::ExecuteOnMainThread([this] { extraction = nullptr; });
        });
    extraction->Start(std::filesystem::path(DiskManager::OBBDIRECTORY_PATH) / GetOBBFileName(),
                      Engine::Application::persistentFolder / "AssetBundles/Android");
}

} // namespace Client
