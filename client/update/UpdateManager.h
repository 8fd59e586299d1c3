#pragma once

#include "client/base/ComponentBaseSingle.h"
#include "client/update/MoveJournal.h"
#include "client/update/PackageManifest.h"
#include "engine/core/Delegate.h"
#include "engine/core/Describe.h"

#include <atomic>
#include <mutex>

namespace TavNotification
{
class TavEventArgs;
}
namespace HttpDownloadManagement
{
class HttpDownload;
}
namespace UpdateExtraction
{
class Extraction;
struct ExtractOutcome;
} // namespace UpdateExtraction

namespace Client
{

class ActionQueue;
class PatchInstall;

/// Fetches packages, unpacks them and brings them into the asset workspace, and keeps the books about what is
/// installed there. Whoever uses it sets the hooks; they run on the main thread, one call a frame.
///
/// Sources go by theme: UpdateManager (the books), UpdateDownloads, UpdateExtractions.
class UpdateManager : public ComponentBaseSingle<UpdateManager>
{
    DESCRIBED;

public:
    enum class UpdateMode
    {
        Addon, // archives that unpack over the data folder
        Patch, // archives of what has changed
        None
    };
    enum class State
    {
        None,
        Download,
        Extract
    };
    using Path = std::filesystem::path;
    using Names = std::vector<std::string>;
    using VoidDelegate = Engine::Delegate<void()>;
    using LongDelegate = Engine::Delegate<void(int64_t)>;
    using FloatDelegate = Engine::Delegate<void(float)>;
    using StringSingleDelegate = Engine::Delegate<void(std::string)>;
    using HandlingFileDelegate = Engine::Delegate<void(int currentIndex, int fileCount)>;

    UpdateManager();
    ~UpdateManager() override;

    // The books.
    /// Makes the folders and loads the list of packages; InitRoutine() has it done on the next frame.
    void Initialize();
    Engine::Routine InitRoutine();
    void Setup();
    void SetPatchUrl(const std::string& url);
    std::string GetLocalAssetBundleDirectory() const { return localAssetBundleDiretory.string(); }
    /// Reads which version is installed, and tells it.
    void ConfigClientResVersion();
    /// False when it cannot be written: the version stays.
    bool SetClientAssetVersion(int versionNumber);
    void DeleteClientAssetVersion();
    /// Some add-on has to be installed.
    bool CheckAddon() const;
    Names GetAppAddonList() const;
    Names GetServerAddonList() const;
    static int GetDownloadPatchVersion(const std::string& downloadItem);
    /// Only those that are newer than the workspace.
    Names filterInvalidPatchDownloadItems(const Names& patchList) const;
    std::string GetLog() const { return log; }
    void ClearLog() { log.clear(); }
    /// What earlier runs have left; nothing is pending any more.
    void DeleteTemporaryFiles();

    // Runs. One that is not at its end when the next begins is broken off, and tells nothing more.
    /// Ends with allFileDownloadCompleteHandle, after downloadErrorHandle when a file could not be had.
    void StartHttpDownloadFiles(const Names& updateList, UpdateMode mode);
    int64_t GetDownloadSize() const;
    /// Ends with writeExtractionCompleteHandle; or with extractErrorHandle and allFileExtractCompleteHandle.
    void DoExtractFiles(const Names& extraList, UpdateMode mode);
    void DisPoseExtractTimer() { nextExtractSample.reset(); }

    // For scripts.
    void CopyFileByWWW(const std::string& srcPath, const std::string& destPath,
                       std::function<void(bool)> callBack);
    void ReadFileByWWW(const std::string& filePath, std::function<void(const Engine::Json&)> callBack);

    LongDelegate transferSpeedHandle;
    FloatDelegate transferProgressHandle;
    HandlingFileDelegate startDownloadFileHandle; // the engine itself calls neither of these two
    HandlingFileDelegate completeDownloadFileHandle;
    HandlingFileDelegate downloadingFileHandle;
    StringSingleDelegate downloadErrorHandle;
    VoidDelegate allFileDownloadCompleteHandle;
    HandlingFileDelegate extractingFileHandle;
    FloatDelegate extractFilesProgressHandle;
    StringSingleDelegate extractErrorHandle;
    VoidDelegate allFileExtractCompleteHandle;
    VoidDelegate writeExtractionCompleteHandle;

    /// What takes its place together with the next patches.
    MoveJournal::Moves besides;
    bool isExtractLocalZip = false; // the list names whole paths
    bool isExtractObb = false;      // it is the expansion file

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnApplicationPause(bool isPaused) override;

    void OnClientFixed(Engine::Object*, TavNotification::TavEventArgs*);
    /// Ends the run, and waits until nothing more is written.
    void ClearData();
    void Sample();

    void OnHttpDownloadTask();
    void OnHttpDownloadComplete(const std::string& error);
    void StartTransfer();
    std::string GetUriString(const std::string& name) const;

    void OnExtractTask();
    void Extract(const Path& archive);
    void OnExtractEventComplete(const UpdateExtraction::ExtractOutcome& outcome);
    void OnAllExtractTasksComplete();
    void UpdateNewVersionFiles();
    void OnInstalled(const PatchInstall& install);
    void FailExtraction(const std::string& error);
    bool UpdateInformation();
    Path GetExtractPath(size_t index) const;

    Path localAssetBundleDiretory; // the platform's workspace
    Path tempZipDirectory;         // archives on their way
    std::string patchUrl;
    PackageManifest manifest;
    std::string log;

    UpdateMode mode = UpdateMode::None;
    State state = State::None;
    std::shared_ptr<ActionQueue>
        actionQueue; // what workers hand over; a new one for each run that was broken off

    Names downloadList;
    size_t downloadFileIndex = 0;
    std::unique_ptr<HttpDownloadManagement::HttpDownload> httpDownload;
    std::optional<double> nextSpeedSample;
    int64_t lastReceivedBytes = 0;

    Names extractList;
    size_t currentExtractIndex = 0;
    int extractedCount = 0;
    std::unique_ptr<UpdateExtraction::Extraction> extraction;
    std::optional<double> nextExtractSample;
    std::shared_ptr<std::atomic<float>> extractProgress;

    std::shared_ptr<PatchInstall> install;
    std::shared_ptr<std::mutex> installTurn; // held while it works
};

} // namespace Client
