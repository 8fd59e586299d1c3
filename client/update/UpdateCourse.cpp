/*
 * Fetches new texts, then new tables, and hands over to the update manager for the packages. Each
 * fetch ends in a completion method on the main thread, which starts the next step, repeats the
 * fetch or lets the player decide. What has come is only listed in the gathered moves, which the
 * manager gets as its besides; InitBinaryFile loads the tables and relies on those moves being
 * done. The downloader exists just during the fetching stages, and its absence stops both late
 * completions and the progress display.
 */
#include "client/update/UpdateCourse.h"
#include "client/base/DiskManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/Language.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/config/BinLoader.h"
#include "client/config/GlobalSetting.h"
#include "client/config/RegionTextLoader.h"
#include "client/net/NetWorkConnection.h"
#include "client/records/StaticConfigManager.h"
#include "client/update/ClientRepair.h"
#include "client/update/ContentRepair.h"
#include "client/update/HttpDownload.h"
#include "client/update/TableUpdate.h"
#include "client/update/TransferTexts.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "engine/scene/Time.h"

namespace Client
{

using Engine::Files;
using Engine::Json;
using HttpDownloadManagement::HttpCompleteEventArg;
using HttpDownloadManagement::HttpDownload;

namespace
{

std::filesystem::path NextLocales()
{
    return DiskManager::GetLocalePath() / "next";
}

} // namespace

UpdateCourse::UpdateCourse() = default;
UpdateCourse::~UpdateCourse() = default;

void UpdateCourse::OnEnabled()
{
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&UpdateCourse::OnClientFixed>(
        TavNotification::Events::FIX_CLIENT, *this);
}

/// The repair empties the folders, and then shows a panel of its own.
void UpdateCourse::OnClientFixed(Engine::Object*, TavNotification::TavEventArgs*)
{
    // The transfer has to end before its downloader goes. With the pointer null, a completion that
    // is still queued for the main thread does nothing.
    if (httpDownload)
    {
        httpDownload->CloseAndWait();
        httpDownload = nullptr;
    }
    StopAllRoutines();
    view->End();
}

void UpdateCourse::Start(UpdateView& seenBy, Wanted content)
{
    view = &seenBy;
    wanted = std::move(content);
    // Needed before CheckLocale, which may start a fetch at once.
    httpDownload = std::make_unique<HttpDownload>();
    view->BeginDownload();
    CheckLocale();
}

void UpdateCourse::Download(const std::string& url, const std::filesystem::path& file,
                            void (UpdateCourse::*completed)(const std::string& error))
{
    // One downloader serves one fetch after another. Without this, the completion method of the
    // previous fetch would be called again.
    httpDownload->DownloadComplete.Clear();
    httpDownload->DownloadComplete.Add(
        [self = Engine::Ref(this), completed](const HttpCompleteEventArg& result)
        {
            // The error is copied, because the call on the main thread may come after the event's
            // argument is gone. Whether this component and its downloader still exist is asked
            // only there, when it matters.
            const auto go = [self, completed, error = result.Error]
            {
                if (self && self->httpDownload)
                {
                    (self.Get()->*completed)(error);
                }
            };
            DoOnMainThread::ExecuteOnMainThread(go);
        });
    httpDownload->Start(url, file);
}

/// The player decides whether it is tried again; what was fetched stays for then.
void UpdateCourse::Fail(const std::string& file, const std::string& reason, std::function<void()> retry)
{
    Engine::Log::Error(Engine::Concat(file, ": ", reason));
    problem = reason;
    Describe("ui_update_downloadFileError", file);
    AskAgain(std::move(retry));
}

// Texts

void UpdateCourse::CheckLocale()
{
    const std::string& version = wanted.localeVersion;
    const Json known = Engine::ReadJson(DiskManager::GetLocaleVersionPath());
    const auto file = DiskManager::LocalFilePathInPersistent();
    // An empty version counts as current, and then a file that can't be loaded is no obstacle.
    // With a version, both the noted number must match and the file must load, else it is fetched
    // again.
    const bool isCurrent = version.empty() || known["locale_ver"] == Json(version);
    if (isCurrent && (RegionTextLoader::GetInstance().LoadFile(file) || version.empty()))
    {
        CheckBinaryData();
        return;
    }
    StartDownLoadLocalFile();
}

void UpdateCourse::StartDownLoadLocalFile()
{
    const std::string name = Language::locale + DiskManager::BinaryEnding;
    Describe("ui_update_language");
    view->ShowProgress(0, "0%");
    // Beside the old one, in a folder of its version: what an earlier try has got of another one is no use.
    Download(NetWorkConnection::LOCALE_URL + name, NextLocales() / Engine::Md5(wanted.localeVersion) / name,
             &UpdateCourse::DownloadLocaleFileCompleted);
}

void UpdateCourse::DownloadLocaleFileCompleted(const std::string& error)
{
    const auto known = DiskManager::LocalFilePathInPersistent();
    const std::string name = known.filename();
    const auto folder = NextLocales() / Engine::Md5(wanted.localeVersion);
    auto& texts = RegionTextLoader::GetInstance();
    // Loading comes before judging: IsWhole speaks of the texts just read, and Judge may delete
    // the file.
    bool isRead = error.empty() && texts.LoadFile(folder / name);
    const auto verdict =
        error.empty() ? secondLook.Judge(folder / name, texts.IsWhole()) : SecondLook::Verdict::Good;
    // Good is not the same as whole: bytes that came twice alike are accepted if they could be
    // read. Damaged rules out even a file that was read.
    isRead = isRead && verdict != SecondLook::Verdict::Damaged;
    // The rejected texts may be in memory by now, so the known ones are loaded again before the
    // next message to the player is made.
    if (verdict == SecondLook::Verdict::Again)
    {
        (void)texts.LoadFile(known);
        StartDownLoadLocalFile();
        return;
    }
    if (!isRead && error.empty())
    {
        Files::Delete(folder / name); // damaged
        (void)texts.LoadFile(known);
    }
    if (!isRead ||
        !Files::Write(folder / "locale.json", Json::Object({{"locale_ver", wanted.localeVersion}}).Write()))
    {
        // Texts that were read without an error leave only the failed write of locale.json as the
        // reason.
        Fail(name, error.empty() && isRead ? NoRoom : error, [this] { StartDownLoadLocalFile(); });
        return;
    }
    // The texts and their version note go into the same list of moves, so that the note doesn't
    // get ahead of the texts.
    gathered.push_back({folder / name, known});
    gathered.push_back({folder / "locale.json", DiskManager::GetLocaleVersionPath()});
    Describe("ui_update_language");
    view->ShowProgress(1, "100%");
    CheckBinaryData();
}

// Tables

void UpdateCourse::CheckBinaryData()
{
    // A retry that comes through here compares anew with what is installed and counts from the
    // first file.
    tables = std::make_unique<TableUpdate>(wanted.tables, wanted.tableSizes);
    fileIndex = 0;
    fileCount = static_cast<int>(tables->GetFiles().size());
    // Asked before the count, since a table with a bad name is left out of the files: the list
    // could be empty and look like nothing to do.
    if (!tables->GetBadName().empty())
    {
        Fail(tables->GetBadName(), "no name for a table's file", [this] { CheckBinaryData(); });
    }
    else if (fileCount == 0)
    {
        AllBinaryFileDownloaded();
    }
    else
    {
        DownloadConfigFile();
    }
}

void UpdateCourse::DownloadConfigFile()
{
    const std::string& name = tables->GetFiles()[static_cast<size_t>(fileIndex)];
    Describe("ui_update_configure", fileIndex, fileCount);
    Download(NetWorkConnection::CONFIG_URL + name + DiskManager::BinaryEnding, tables->GetPath(name),
             &UpdateCourse::DownloadFileConfigCompleted);
}

void UpdateCourse::DownloadFileConfigCompleted(const std::string& failure)
{
    const std::string& name = tables->GetFiles()[static_cast<size_t>(fileIndex)];
    const auto verdict = failure.empty()
                             ? secondLook.Judge(tables->GetPath(name), tables->IsAsAnnounced(name))
                             : SecondLook::Verdict::Good;
    // Judge has deleted the file and the index hasn't moved, so the same table is fetched once
    // more.
    if (verdict == SecondLook::Verdict::Again)
    {
        DownloadConfigFile();
        return;
    }
    const std::string error =
        verdict == SecondLook::Verdict::Damaged ? "it comes another way each time" : failure;
    if (!error.empty())
    {
        Fail(name, error, [this] { DownloadConfigFile(); });
        return;
    }
    // Moves on only after success; a retry after a failure therefore takes up the same file.
    ++fileIndex;
    if (fileIndex < fileCount)
    {
        DownloadConfigFile();
        return;
    }
    Describe("ui_update_configure", fileIndex, fileCount);
    if (!tables->AddTo(gathered))
    {
        Fail("version.json", NoRoom, [this] { CheckBinaryData(); });
        return;
    }
    AllBinaryFileDownloaded();
}

/// All new files are in their places.
bool UpdateCourse::InitBinaryFile()
{
    // The gathering folders are of no use once their files have been moved, and leftovers of other
    // versions go with them.
    TableUpdate::DeleteGathered();
    Files::Delete(NextLocales());
    const auto load = []
    {
        // Numbers that the game stands on are missed here at once, and others where they are wanted.
        return BinLoader::GetInstance().LoadBinaryFile(DiskManager::GetBinaryPath()) &&
               Engine::Guard("global_setting", [] { TavAux::GlobalSetting::GetInstance().InitBattleMod(); });
    };
    if (!load())
    {
        // The exchange allows one attempt at putting tables back. If loading fails again after
        // that, isPutBack is false and the way leads to the full repair.
        const bool isPutBack = !std::exchange(hasPutBack, true) && ContentRepair::PutBackDamagedTables();
        // A new comparison shows whether the tables put back are behind the server's. If so, the
        // course goes back to the table stage, and false tells the caller not to go on. The old
        // moves are dropped, as their sources were deleted above.
        if (isPutBack && !TableUpdate(wanted.tables, wanted.tableSizes).GetFiles().empty())
        {
            // The delivered one is older than the rest: the server's comes at once.
            gathered.clear();
            // The former downloader was given up when the tables were complete.
            httpDownload = std::make_unique<HttpDownload>();
            CheckBinaryData();
            return false;
        }
        // The second load is tried only if tables were put back and none has to be fetched.
        if (!isPutBack || !load())
        {
            // Nothing tells what is wrong, or for how long: all that was fetched goes.
            problem.clear();
            AskAgain(&ClientRepair::Run);
            return false;
        }
    }
    // Built from the loaded tables, so it must not run before a load has succeeded; the flag
    // follows when the data is there.
    StaticConfigManager::GetInstance().InitConfigData();
    Services::netWorkConnection->StaticConfigLoaded = true;
    return true;
}

void UpdateCourse::AllBinaryFileDownloaded()
{
    // Without a downloader OnFrame shows nothing more, so it doesn't write over the waiting
    // display.
    httpDownload = nullptr;
    view->BeginWaiting();
    StartRoutine(SetupUpdateManagerInstanceRoutine());
}

Engine::Routine UpdateCourse::SetupUpdateManagerInstanceRoutine()
{
    updaterIns = UpdateManager::GetInstance();
    // The manager runs its own setup routine, and the rest waits for its end. The address and the
    // gathered moves are set before DoFirstAction begins with the packages.
    const auto setup = updaterIns->StartRoutine(updaterIns->InitRoutine());
    co_await setup;
    updaterIns->SetPatchUrl(wanted.patchUrl);
    updaterIns->besides = gathered;
    DoFirstAction();
}

// While texts and tables come

void UpdateCourse::OnFrame()
{
    // Until a length is known there is no share to show.
    if (!httpDownload || httpDownload->GetTotaltLength() == 0)
    {
        return;
    }
    checkDowloadSpeedTimer += Engine::Time::UnscaledDelta();
    // The speed is what has come since the last reading, about a second ago: 5000 bytes now after
    // 3000 then shows 2000.
    if (checkDowloadSpeedTimer >= 1)
    {
        checkDowloadSpeedTimer = 0;
        const int64_t received = httpDownload->GetBytesReceived();
        view->ShowSpeed(received - std::exchange(lastReceivedBytes, received));
    }
    // With several files the share is that of finished ones: 3 of 4 gives 0.75, and 4 of 4 stays
    // at 0.99. A single file shows its own progress.
    const bool hasManyFiles = fileCount > 1;
    const float share = hasManyFiles
                            ? std::min(static_cast<float>(fileIndex) / static_cast<float>(fileCount), 0.99f)
                            : httpDownload->GetProgress();
    // During the texts the file count is still 0 and there are no tables to ask, so the transfer's
    // own length serves.
    const auto size = static_cast<float>(fileCount > 0 ? tables->GetSize() : httpDownload->GetTotaltLength());
    view->ShowProgress(share, TransferTexts::GetPercentage(share));
    // The amount is worked out from the share, not from the bytes received: 0.75 of 4000 shows
    // 3000.
    view->ShowSize(size * share, size);
}

} // namespace Client

DESCRIBE(Client::UpdateCourse, Engine::Component) {}
