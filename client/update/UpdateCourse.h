#pragma once

#include "client/config/DescriptionFormatter.h"
#include "client/update/SecondLook.h"
#include "client/update/UpdateManager.h"
#include "client/update/UpdateView.h"
#include "engine/core/Json.h"

namespace Client
{

class TableUpdate;

/// Brings the content up to the server's version, and then starts the scripts: the texts, the tables, add-on
/// packages, patches. The game does not run with half of it. What the player sees of that is the view's, on
/// whose node this lives.
///
/// Sources go by theme: UpdateCourse (texts and tables), UpdatePackages, UpdateHooks.
class UpdateCourse : public Engine::Component
{
public:
    struct Wanted
    {
        std::string patches;       // a list, as JSON text
        std::string patchUrl;      // of all packages
        std::string localeVersion; // "": there are no texts to be had
        Engine::Json tables;       // their versions
        Engine::Json tableSizes;
        std::function<void()> ended = {};
    };

    UpdateCourse();
    ~UpdateCourse() override;

    void Start(UpdateView& seenBy, Wanted content);

private:
    using Names = UpdateManager::Names;
    using UpdateMode = UpdateManager::UpdateMode;

    void OnEnabled() override;
    void OnFrame() override;
    void OnClientFixed(Engine::Object*, TavNotification::TavEventArgs*);

    // Texts and tables, by a downloader of its own.
    void CheckLocale();
    void StartDownLoadLocalFile();
    void DownloadLocaleFileCompleted(const std::string& error);
    void CheckBinaryData();
    void DownloadConfigFile();
    void DownloadFileConfigCompleted(const std::string& failure);
    bool InitBinaryFile();
    void AllBinaryFileDownloaded();
    Engine::Routine SetupUpdateManagerInstanceRoutine();
    void Download(const std::string& url, const std::filesystem::path& file,
                  void (UpdateCourse::*completed)(const std::string& error));
    void Fail(const std::string& file, const std::string& reason, std::function<void()> retry);

    // Packages, by the update engine.
    void DoFirstAction();
    void SetupLocal(const Names& paths);
    void SetupObb(const std::string& path);
    void SetupAddon();
    void SetupPatch();
    void StartDownloads();
    void StartExtraction(const Names& list);
    void SetCurrentUpdateList();
    void SetCurrentExtractList();
    void Finish(bool isPatched);
    void AskAgain(std::function<void()> retry);

    void SetUpdaterDownloadHandles();
    void SetUpdaterExtractHandles();
    void TransferSpeedHandle(int64_t speed);
    void TransferProgressHandle(float progress);
    void DownloadErrorHandle(std::string message);
    void StartDownloadFileHandle(int index, int count);
    void DownloadingFileHandle(int index, int count);
    void DownloadFileCompleteHandle(int index, int count);
    void AllFilesDownloadCompleteHandle();
    void ExtractingFileHandle(int index, int count);
    void ExtractFilesProgressHandle(float progress);
    void ExtractFileErrorHanle(std::string message);
    void AllFilesExtractCompleteHandle();
    void WriteExtractionsCompleteHandle();

    /// What is happening, in the player's language.
    template <class... Parts> void Describe(std::string_view key, const Parts&... parts);

    UpdateView* view = nullptr;
    Wanted wanted;

    std::unique_ptr<HttpDownloadManagement::HttpDownload> httpDownload; // until the tables are here
    std::unique_ptr<TableUpdate> tables;
    SecondLook secondLook;
    MoveJournal::Moves gathered; // new texts and tables, which wait for the rest
    int fileIndex = 0;
    int fileCount = 0;
    int64_t lastReceivedBytes = 0;
    float checkDowloadSpeedTimer = 0;

    Engine::Ref<UpdateManager> updaterIns;
    UpdateMode mode = UpdateMode::Addon;
    Names persistentUpdateList; // of the present stage
    Names currentUpdateList;    // what the present run fetches of it
    int downloadedFileCount = 0;
    int currentDownloadFileIndex = 0;
    Names currentExtractList;
    int extractedFileCount = 0;
    int currentExtractFileIndex = 0;
    static inline const std::string NoRoom = std::generic_category().message(ENOSPC);
    std::string problem; // the latest, in words for the log
    bool hasDownloadError = false;
    bool hasExtractError = false;
    bool hasPatched = false;
    bool hasPutBack = false;   // damaged tables, once
    bool addonFromApp = false; // the built-in archives came first: the server's follow
};

template <class... Parts> void UpdateCourse::Describe(std::string_view key, const Parts&... parts)
{
    view->Describe(DescriptionFormatter::GetInstance().DescFormat(key, parts...));
}

} // namespace Client
