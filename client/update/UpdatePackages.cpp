#include "client/assets/ABManager.h"
#include "client/assets/ABUtility.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/ResourcesLoadManager.h"
#include "client/base/DiskManager.h"
#include "client/base/lmDebug.h"
#include "client/base/Settings.h"
#include "client/net/NetWorkConnection.h"
#include "client/script/CoreBindLua.h"
#include "client/startup/Daemon.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/HttpDownload.h"
#include "client/update/TableUpdate.h"
#include "client/update/UpdatePanelTexts.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/scene/World.h"

namespace Client
{

using AssetBundleManagement::ABUtility;
using Engine::Json;

namespace
{

/// Where the device keeps the archive that came beside the program; empty when there is none.
std::string FindExpansionFile()
{
    const std::string package = Settings::GetText("application.package");
    const std::string file =
        Engine::Concat("/storage/emulated/0/Android/obb/", package, "/", package, ".main.obb");
    return !package.empty() && DiskManager::IsFileExists(file) ? file : "";
}

} // namespace

void UpdatePanel::DoFirstAction()
{
    if (!updaterIns->CheckAddon())
    {
        SetupPatch();
        return;
    }
    Names paths;
    for (const std::string& name : updaterIns->GetAppAddonList())
    {
        paths.push_back((ABUtility::GetStreamingAssetBundlePlatFormPath() / name).string());
    }
    if (!paths.empty())
    {
        SetupLocal(paths);
    }
    else if (const std::string expansion = FindExpansionFile(); !expansion.empty())
    {
        SetupObb(expansion);
    }
    else
    {
        SetupAddon();
    }
}

void UpdatePanel::SetupLocal(const Names& paths)
{
    addonFromApp = true;
    updaterIns->isExtractLocalZip = true;
    persistentUpdateList = paths;
    StartExtraction(persistentUpdateList);
}

void UpdatePanel::SetupObb(const std::string& path)
{
    addonFromApp = false;
    updaterIns->isExtractLocalZip = true;
    updaterIns->isExtractObb = true;
    persistentUpdateList = {path};
    StartExtraction(persistentUpdateList);
}

void UpdatePanel::SetupAddon()
{
    addonFromApp = false;
    mode = UpdateMode::Addon;
    updaterIns->isExtractLocalZip = false;
    // Without a server they are done without.
    persistentUpdateList = NetWorkConnection::HasServer() ? updaterIns->GetServerAddonList() : Names();
    downloadedFileCount = 0;
    currentDownloadFileIndex = 0;
    persistentUpdateList.empty() ? SetupPatch() : StartDownloads();
}

void UpdatePanel::SetupPatch()
{
    mode = UpdateMode::Patch;
    updaterIns->isExtractLocalZip = false;
    Names patches;
    for (const Json& name : Json::Parse(updateListString).value_or(Json()).Items())
    {
        patches.push_back(name.ToText());
    }
    persistentUpdateList = updaterIns->filterInvalidPatchDownloadItems(patches);
    downloadedFileCount = 0;
    currentDownloadFileIndex = 0;
    persistentUpdateList.empty() ? Finish(false) : StartDownloads();
}

/// Also once more, from the file on that was missing.
void UpdatePanel::StartDownloads()
{
    hasDownloadError = false;
    updaterIns->Setup();
    RefreshUpdateDownloadUI();
    SetUpdaterDownloadHandles();
    SetCurrentUpdateList();
    updaterIns->StartHttpDownloadFiles(currentUpdateList, mode);
}

void UpdatePanel::SetCurrentUpdateList()
{
    downloadedFileCount += currentDownloadFileIndex;
    currentDownloadFileIndex = 0;
    currentUpdateList.assign(persistentUpdateList.begin() + downloadedFileCount, persistentUpdateList.end());
}

void UpdatePanel::SetCurrentExtractList()
{
    extractedFileCount += currentExtractFileIndex;
    currentExtractFileIndex = 0;
    currentExtractList.assign(persistentUpdateList.begin() + extractedFileCount, persistentUpdateList.end());
}

void UpdatePanel::StartExtraction(const Names& list)
{
    hasExtractError = false;
    updaterIns->Setup();
    RefreshUpdateExtractUI();
    SetUpdaterExtractHandles();
    updaterIns->DoExtractFiles(list, mode);
}

void UpdatePanel::AllFilesDownloadCompleteHandle()
{
    if (hasDownloadError)
    {
        Describe("ui_update_updateFailed");
        AskAgain([this] { StartDownloads(); });
        return;
    }
    Describe("ui_update_updateComplete");
    transferSizeText->GetNode().SetActive(false);
    extractedFileCount = 0;
    currentExtractFileIndex = 0;
    StartExtraction(persistentUpdateList);
}

void UpdatePanel::AllFilesExtractCompleteHandle()
{
    if (!hasExtractError)
    {
        Describe("ui_update_writting");
        updaterIns->DisPoseExtractTimer();
        uiProgressBar->SetValue(0);
        progressText->SetText("0%");
        return;
    }
    Describe("ui_update_extractionFailed");
    const auto retry = [this]
    {
        if (updaterIns->isExtractLocalZip)
        {
            SetCurrentExtractList();
            StartExtraction(currentExtractList);
            return;
        }
        // A damaged archive is deleted by now, and has to come again; the others are still here.
        downloadedFileCount = 0;
        currentDownloadFileIndex = 0;
        StartDownloads();
    };
    AskAgain(retry);
}

void UpdatePanel::WriteExtractionsCompleteHandle()
{
    uiProgressBar->SetValue(1);
    progressText->SetText("100%");
    if (mode == UpdateMode::Patch)
    {
        if (!updaterIns->SetClientAssetVersion(
                UpdateManager::GetDownloadPatchVersion(persistentUpdateList.back())))
        {
            problem = NoRoom;
            Describe("ui_update_updateFailed");
            AskAgain([this] { StartDownloads(); });
            return;
        }
        Finish(true);
        return;
    }
    lmDebug::Log("Asset Log : \n" + updaterIns->GetLog());
    updaterIns->ClearLog();
    addonFromApp ? SetupAddon() : SetupPatch();
}

void UpdatePanel::Finish(bool isPatched)
{
    hasPatched = hasPatched || isPatched;
    const bool isNew = hasPatched || !updaterIns->besides.empty();
    // Patches have taken the rest with them. Without any, the rest takes its place now.
    if (!isPatched && !MoveJournal::Run(updaterIns->besides))
    {
        problem = NoRoom;
        Describe("ui_update_updateFailed");
        AskAgain([this] { Finish(false); });
        return;
    }
    updaterIns->besides.clear();
    if (!InitBinaryFile())
    {
        return;
    }
    // The player may have been in the game already: nothing of the old content stays in use, nor does a panel
    // of scripts that start over.
    auto& scripts = CoreBindLua::GetInstance();
    const bool isAnew = (isNew && scripts.IsLuaStartupSuccess) || scripts.NeedDisposeLuaState;
    if (isAnew)
    {
        UIManager::EndScriptPanels();
        scripts.DisposetLuaState();
        scripts.NeedDisposeLuaState = true;
    }
    if (hasPatched || isAnew)
    {
        ABManager::ReleaseKept();
        AssetLoader::UnloadAllLoadedBundles(false, true);
        ResourcesLoadManager::GetInstance().RemoveAllAtlas();
        lmDebug::Log("Asset Log : \n" + updaterIns->GetLog());
    }
    if (!hasPatched)
    {
        updaterIns->DeleteTemporaryFiles();
    }
    AssetLoader::Initialize();
    if (hasPatched && onUpdateComplete)
    {
        onUpdateComplete();
    }
    updaterIns->ClearLog();
    Close(true);
    DiskManager::WriteTempDataToDisk("clientVersion", Engine::Application::version);
    const Engine::Ref self(this);
    if (!Engine::Guard("the scripts", [&scripts] { scripts.StartUpLua(); }))
    {
        TavDaemon::Daemon::FixClient(); // they may be damaged
        return;
    }
    if (self && !hasPatched && onUpdateComplete)
    {
        onUpdateComplete();
    }
}

void UpdatePanel::AskAgain(std::function<void()> retry)
{
    const bool isDiskFull = problem.find(NoRoom) != std::string::npos;
    UIManager::Ask({.text = DescriptionFormatter::GetInstance().DescFormat(
                        isDiskFull ? "ui_update_noRoom" : "ui_update_needTryAgain"),
                    .confirm =
                        [self = Engine::Ref(this), retry = std::move(retry)]
                    {
                        if (self)
                        {
                            retry();
                        }
                    },
                    .cancel = [] { Engine::World::Quit(); }});
}

} // namespace Client
