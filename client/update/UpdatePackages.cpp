/*
 * Takes an update through its packages in steps: archives already on the device, add-ons from the
 * server, patches, and last the start of the scripts. A step puts its files into
 * persistentUpdateList; the handles then lead from download to extraction to writing, and on to
 * the next step. The counters are offsets into that list, so a retry can go on at the file that
 * failed. Finish closes the course, also when there was nothing to install.
 */
#include "client/assets/ABManager.h"
#include "client/assets/ABUtility.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/ResourcesLoadManager.h"
#include "client/base/DiskManager.h"
#include "client/base/lmDebug.h"
#include "client/base/Settings.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/ClientRepair.h"
#include "client/update/HttpDownload.h"
#include "client/update/TableUpdate.h"
#include "client/update/UpdateCourse.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"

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
    // Without a package name the answer is empty whatever the disk holds, and DoFirstAction turns
    // to the server.
    return !package.empty() && DiskManager::IsFileExists(file) ? file : "";
}

} // namespace

void UpdateCourse::DoFirstAction()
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
    // The first source that has something wins: the app's own archives, then the expansion file,
    // then the server.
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

void UpdateCourse::SetupLocal(const Names& paths)
{
    addonFromApp = true;
    // Tells a retry after a failed extraction that these archives are on the device, so that it
    // extracts again and downloads nothing.
    updaterIns->isExtractLocalZip = true;
    persistentUpdateList = paths;
    StartExtraction(persistentUpdateList);
}

void UpdateCourse::SetupObb(const std::string& path)
{
    addonFromApp = false;
    updaterIns->isExtractLocalZip = true;
    updaterIns->isExtractObb = true;
    persistentUpdateList = {path};
    StartExtraction(persistentUpdateList);
}

void UpdateCourse::SetupAddon()
{
    addonFromApp = false;
    mode = UpdateMode::Addon;
    updaterIns->isExtractLocalZip = false;
    // Without a server they are done without.
    persistentUpdateList = Settings::HasServer() ? updaterIns->GetServerAddonList() : Names();
    // Both go to 0 together, because StartDownloads adds them up: a rest from the former list
    // would skip files of the new one.
    downloadedFileCount = 0;
    currentDownloadFileIndex = 0;
    if (persistentUpdateList.empty())
    {
        SetupPatch();
    }
    else
    {
        StartDownloads();
    }
}

void UpdateCourse::SetupPatch()
{
    mode = UpdateMode::Patch;
    updaterIns->isExtractLocalZip = false;
    Names patches;
    for (const Json& name : Json::Parse(wanted.patches).value_or(Json()).Items())
    {
        patches.push_back(name.ToText());
    }
    persistentUpdateList = updaterIns->filterInvalidPatchDownloadItems(patches);
    downloadedFileCount = 0;
    currentDownloadFileIndex = 0;
    if (persistentUpdateList.empty())
    {
        // False tells Finish that no patch was written, so it has to move the files in besides
        // itself.
        Finish(false);
    }
    else
    {
        StartDownloads();
    }
}

/// Also once more, from the file on that was missing.
void UpdateCourse::StartDownloads()
{
    // Left standing, the flag of the last attempt would send even a good one back to the question.
    hasDownloadError = false;
    updaterIns->Setup();
    view->BeginDownload();
    // The handles are set before the transfer starts, as its reports come through them.
    SetUpdaterDownloadHandles();
    SetCurrentUpdateList();
    updaterIns->StartHttpDownloadFiles(currentUpdateList, mode);
}

void UpdateCourse::SetCurrentUpdateList()
{
    // The index counts within the current list, the sum within the whole one. Of five files, a
    // failure at index 2 makes the sum 2 and leaves files 2 to 4. If the retry fails at its own
    // index 1, the sum becomes 3 and files 3 and 4 are left. Setting the index to 0 keeps it from
    // being added twice.
    downloadedFileCount += currentDownloadFileIndex;
    currentDownloadFileIndex = 0;
    currentUpdateList.assign(persistentUpdateList.begin() + downloadedFileCount, persistentUpdateList.end());
}

void UpdateCourse::SetCurrentExtractList()
{
    // The same sum as for downloads, kept apart because the two phases can fail at different
    // files.
    extractedFileCount += currentExtractFileIndex;
    currentExtractFileIndex = 0;
    currentExtractList.assign(persistentUpdateList.begin() + extractedFileCount, persistentUpdateList.end());
}

void UpdateCourse::StartExtraction(const Names& list)
{
    hasExtractError = false;
    updaterIns->Setup();
    view->BeginExtraction();
    SetUpdaterExtractHandles();
    updaterIns->DoExtractFiles(list, mode);
}

void UpdateCourse::AllFilesDownloadCompleteHandle()
{
    // The end is reported after a failure too, so the flag decides whether extraction may begin.
    if (hasDownloadError)
    {
        Describe("ui_update_updateFailed");
        AskAgain([this] { StartDownloads(); });
        return;
    }
    Describe("ui_update_updateComplete");
    view->HideSize();
    // The whole list is extracted, with the files that came before a retry, not just those of the
    // last attempt. So the count starts at 0.
    extractedFileCount = 0;
    currentExtractFileIndex = 0;
    StartExtraction(persistentUpdateList);
}

void UpdateCourse::AllFilesExtractCompleteHandle()
{
    // Extraction is not the end of a step: the files are still to be written, and
    // WriteExtractionsCompleteHandle goes on from there.
    if (!hasExtractError)
    {
        Describe("ui_update_writting");
        updaterIns->DisPoseExtractTimer();
        view->ShowProgress(0, "0%");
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

void UpdateCourse::WriteExtractionsCompleteHandle()
{
    view->ShowProgress(1, "100%");
    if (mode == UpdateMode::Patch)
    {
        // The last patch in the list gives the version, so the list's order matters. back() is
        // allowed here because SetupPatch starts nothing for an empty list.
        if (!updaterIns->SetClientAssetVersion(
                UpdateManager::GetDownloadPatchVersion(persistentUpdateList.back())))
        {
            // AskAgain looks for this text in problem and then asks about room on the disk instead
            // of a plain retry.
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
    // After the app's own archives the server's add-ons still follow; the other add-ons lead
    // straight to the patches.
    if (addonFromApp)
    {
        SetupAddon();
    }
    else
    {
        SetupPatch();
    }
}

// Puts the new content into use. The order counts: files are moved first, then old scripts and
// bundles are let go, and only then do the loader and the scripts start.
void UpdateCourse::Finish(bool isPatched)
{
    // Once set it stays set, even when Finish is called again with false.
    hasPatched = hasPatched || isPatched;
    // Has to be worked out before besides is cleared below, or moved files would no longer count
    // as new.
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
    // On false the view stays open and the scripts do not start.
    if (!InitBinaryFile())
    {
        return;
    }
    // The player may have been in the game already: nothing of the old content stays in use, nor does a panel
    // of scripts that start over.
    auto& scripts = CoreBindLua::GetInstance();
    // New files call for a restart only if the scripts have run before. On a first start with
    // patches this is false, yet hasPatched alone still lets go of the loaded content below.
    const bool isAnew = (isNew && scripts.IsLuaStartupSuccess) || scripts.NeedDisposeLuaState;
    if (isAnew)
    {
        // The panels go before the state in which their scripts run.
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
    // The function is called at most once: here after patches, before the scripts start, or else
    // at the very end, after they have started.
    if (hasPatched && wanted.ended)
    {
        wanted.ended();
    }
    updaterIns->ClearLog();
    view->End();
    DiskManager::WriteTempDataToDisk("clientVersion", Engine::Application::version);
    // The course may be gone once the scripts have started, so its members are read afterwards
    // only if this still holds.
    const Engine::Ref self(this);
    ClientRepair::IsRunning = false;
    if (!Engine::Guard("the scripts", [&scripts] { scripts.StartUpLua(); }))
    {
        ClientRepair::Ask(); // they may be damaged
        return;
    }
    if (self && !hasPatched && wanted.ended)
    {
        wanted.ended();
    }
}

void UpdateCourse::AskAgain(std::function<void()> retry)
{
    view->AskAgain(problem.find(NoRoom) != std::string::npos, std::move(retry));
}

} // namespace Client
