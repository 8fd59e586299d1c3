#include "client/assets/ABUtility.h"
#include "client/base/ActionQueue.h"
#include "client/script/CoreBindLua.h"
#include "client/update/ContentVersion.h"
#include "client/update/Extraction.h"
#include "client/update/HttpDownload.h"
#include "client/update/PatchInstall.h"
#include "client/update/UpdateManager.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/io/Files.h"
#include "engine/scene/Time.h"

namespace Client
{

using AssetBundleManagement::ABUtility;
using Engine::Concat;
using Engine::Files;
using Engine::Log;
using UpdateExtraction::ExtractEventArg;
using UpdateExtraction::Extraction;
using UpdateExtraction::ExtractOutcome;

void UpdateManager::DoExtractFiles(const Names& extraList, UpdateMode newMode)
{
    Log::Info(Concat("start extract files on mode : ", newMode == UpdateMode::Patch ? "Patch" : "Addon"));
    ClearData();
    mode = newMode;
    state = State::Extract;
    extractList = extraList;
    currentExtractIndex = 0;
    extractedCount = 0;
    extraction = std::make_unique<Extraction>();
    extraction->ExtractComplete.Add([this, queue = actionQueue](const ExtractOutcome& outcome)
                                    { queue->Post([this, outcome] { OnExtractEventComplete(outcome); }); });
    extraction->ExtractProgressChanged.Add([progress = extractProgress](const ExtractEventArg& news)
                                           { *progress = news.ProgressPercentage; });
    *extractProgress = 0;
    nextExtractSample = Engine::Time::UnscaledNow();
    if (mode == UpdateMode::Patch)
    {
        // Of a run that was cut off: what it has begun to install, it still needs.
        if (!MoveJournal::Resume())
        {
            actionQueue->Post([this] { FailExtraction("an earlier patch is not installed yet"); });
            return;
        }
        Files::Empty(GetExtractPath(0).parent_path());
    }
    OnExtractTask();
}

/// Each patch has a folder of its own: its lists must not replace those of the one before it.
UpdateManager::Path UpdateManager::GetExtractPath(size_t index) const
{
    return mode == UpdateMode::Patch
               ? Engine::Application::persistentFolder / "tempExtract" / Engine::ToText(uint64_t(index))
               : Engine::Application::persistentFolder;
}

void UpdateManager::OnExtractTask()
{
    if (currentExtractIndex == extractList.size())
    {
        OnAllExtractTasksComplete();
        return;
    }
    const std::string& name = extractList[currentExtractIndex];
    const Path source = isExtractLocalZip ? Path(name) : tempZipDirectory / name;
    Log::Info(" >>>> OnExtractTask " + source.string());
    const Path copy = tempZipDirectory / source.filename();
    if (source == copy)
    {
        Extract(copy);
        return;
    }
    if (!std::filesystem::is_regular_file(source))
    {
        Log::Error(source.string() + " is missing and stays to be installed");
        ++currentExtractIndex;
        OnExtractTask();
        return;
    }
    const auto isCopied = std::make_shared<bool>(false);
    Engine::Background::Run([=] { *isCopied = Files::Copy(source, copy); },
                            [=, this, queue = actionQueue]
                            {
                                queue->Post(
                                    [=, this]
                                    {
                                        if (*isCopied)
                                        {
                                            Extract(copy);
                                        }
                                        else
                                        {
                                            FailExtraction(source.string() + " cannot be copied");
                                        }
                                    });
                            });
}

void UpdateManager::Extract(const Path& archive)
{
    extractingFileHandle(static_cast<int>(currentExtractIndex), static_cast<int>(extractList.size()));
    const Path target = GetExtractPath(currentExtractIndex);
    Log::Info(Concat(">>>> extraction.Start : sourceZipPath '", archive.string(), "' , extractPath '",
                     target.string(), "'"));
    extraction->Start(archive, target);
}

void UpdateManager::OnExtractEventComplete(const ExtractOutcome& outcome)
{
    const Path archive = Path(extractList[currentExtractIndex]).filename();
    if (!outcome.Error.empty())
    {
        if (outcome.IsArchiveDamaged)
        {
            Files::Delete(tempZipDirectory / archive); // or the next try would take it again
        }
        FailExtraction(outcome.Error);
        return;
    }
    ++extractedCount;
    if (mode == UpdateMode::Addon && manifest.Find(archive.string()) != nullptr)
    {
        manifest.Find(archive.string())->isDownloaded = true;
    }
    ++currentExtractIndex;
    OnExtractTask();
}

void UpdateManager::FailExtraction(const std::string& error)
{
    DisPoseExtractTimer();
    extraction = nullptr;
    if (mode == UpdateMode::Addon && !manifest.Write(localAssetBundleDiretory / ABUtility::PACKAGE_MANIFEST))
    {
        Log::Error("what is installed could not be noted");
    }
    extractErrorHandle(error);
    allFileExtractCompleteHandle();
}

void UpdateManager::OnAllExtractTasksComplete()
{
    Log::Info(" >>> OnAllExtractTasksComplete: ");
    extraction = nullptr;
    DisPoseExtractTimer();
    if (mode == UpdateMode::Patch && !extractList.empty())
    {
        UpdateNewVersionFiles();
        return;
    }
    if (extractedCount > 0 && std::exchange(isExtractObb, false))
    {
        manifest.MarkServerAddons();
    }
    const auto end = [this]
    {
        if (!manifest.Write(localAssetBundleDiretory / ABUtility::PACKAGE_MANIFEST) ||
            (extractedCount > 0 && !UpdateInformation()))
        {
            FailExtraction("what is installed cannot be noted");
            return;
        }
        if (extractedCount > 0)
        {
            Files::Empty(tempZipDirectory);
        }
        state = State::None;
        extractFilesProgressHandle(1);
        writeExtractionCompleteHandle();
    };
    actionQueue->Post(end);
}

void UpdateManager::UpdateNewVersionFiles()
{
    allFileExtractCompleteHandle();
    std::vector<Path> folders;
    for (size_t i = 0; i < extractList.size(); ++i)
    {
        folders.push_back(GetExtractPath(i));
    }
    install = std::make_shared<PatchInstall>(folders, GetDownloadPatchVersion(extractList.back()), besides);
    const auto tell = [this, queue = actionQueue](float share)
    { queue->Post([this, share] { extractFilesProgressHandle(share); }); };
    const auto work = [this, install = install, turn = installTurn, queue = actionQueue, tell]
    {
        const std::lock_guard lock(*turn);
        install->Run(tell);
        queue->Post([this, install] { OnInstalled(*install); });
    };
    Engine::Background::RunLong(work, [install = install] { install->isStopped = true; });
}

void UpdateManager::OnInstalled(const PatchInstall& done)
{
    const auto kept = std::exchange(install, nullptr);
    log += done.GetLog();
    if (!done.GetError().empty())
    {
        if (const auto damaged = done.GetDamaged())
        {
            Files::Delete(tempZipDirectory / extractList[*damaged]); // another one may come under its name
        }
        FailExtraction(done.GetError());
        return;
    }
    CoreBindLua::ReImportLuaFiles = done.GetScripts();
    besides.clear();
    extractFilesProgressHandle(1);
    const int version = GetDownloadPatchVersion(extractList.back());
    mode = UpdateMode::None;
    state = State::None;
    writeExtractionCompleteHandle();
    // Whoever started the run has raised the version; until then all this would be wanted again.
    if (ContentVersion::Resources >= version)
    {
        DeleteTemporaryFiles();
    }
}

} // namespace Client
