#include "client/base/ActionQueue.h"
#include "client/update/ContentVersion.h"
#include "client/update/Extraction.h"
#include "client/update/HttpDownload.h"
#include "client/update/UpdateManager.h"
#include "client/update/UpdateNames.h"
#include "engine/core/Log.h"
#include "engine/scene/Time.h"

namespace Client
{

using Engine::Concat;
using HttpDownloadManagement::HttpCompleteEventArg;
using HttpDownloadManagement::HttpDownload;

void UpdateManager::StartHttpDownloadFiles(const Names& updateList, UpdateMode newMode)
{
    Engine::Log::Info(
        Concat("start download files in mode : ", newMode == UpdateMode::Patch ? "Patch" : "Addon", " | ",
               uint64_t(updateList.size())));
    ClearData();
    downloadFileIndex = 0;
    downloadList = updateList;
    mode = newMode;
    state = State::Download;
    httpDownload = std::make_unique<HttpDownload>();
    lastReceivedBytes = 0;
    OnHttpDownloadTask();
    downloadingFileHandle(static_cast<int>(downloadFileIndex), static_cast<int>(downloadList.size()));
}

int64_t UpdateManager::GetDownloadSize() const
{
    return httpDownload ? httpDownload->GetTotaltLength() : 0;
}

std::string UpdateManager::GetUriString(const std::string& name) const
{
    return UpdateNames::Join(patchUrl, mode == UpdateMode::Patch ? "patch" : "addon", name);
}

void UpdateManager::OnHttpDownloadTask()
{
    while (mode == UpdateMode::Patch && downloadFileIndex < downloadList.size())
    {
        const int version = GetDownloadPatchVersion(downloadList[downloadFileIndex]);
        Engine::Log::Info(Concat("patchVersion", version));
        if (version < 1 || version > ContentVersion::Resources)
        {
            break;
        }
        ++downloadFileIndex; // that one is installed already
    }
    if (downloadFileIndex == downloadList.size())
    {
        nextSpeedSample.reset();
        httpDownload = nullptr;
        actionQueue->Post([this] { allFileDownloadCompleteHandle(); });
        return;
    }
    const std::string& name = downloadList[downloadFileIndex];
    if (!UpdateNames::IsPlain(name))
    {
        actionQueue->Post([this, name] { OnHttpDownloadComplete("a package is called " + name); });
        return;
    }
    log += Concat("\t >>> on mode ", mode == UpdateMode::Patch ? "Patch" : "Addon",
                  " download uri : ", GetUriString(name), "\n");
    StartTransfer();
    actionQueue->Post(
        [this]
        {
            Engine::Log::Info(" > call handling file delegate !! ");
            downloadingFileHandle(static_cast<int>(downloadFileIndex), static_cast<int>(downloadList.size()));
        });
}

void UpdateManager::StartTransfer()
{
    const std::string& name = downloadList[downloadFileIndex];
    nextSpeedSample = nextSpeedSample ? nextSpeedSample : Engine::Time::UnscaledNow();
    httpDownload->DownloadComplete.Clear();
    httpDownload->DownloadComplete.Add(
        [this, queue = actionQueue, index = downloadFileIndex](const HttpCompleteEventArg& result)
        {
            const auto go = [this, index, error = result.Error]
            {
                // A pause may have started a file again that was complete already: it counts once.
                if (httpDownload && index == downloadFileIndex)
                {
                    OnHttpDownloadComplete(error);
                }
            };
            queue->Post(go);
        });
    httpDownload->Start(GetUriString(name), tempZipDirectory / name);
}

void UpdateManager::OnHttpDownloadComplete(const std::string& error)
{
    if (error.empty())
    {
        ++downloadFileIndex;
        OnHttpDownloadTask();
        return;
    }
    nextSpeedSample.reset();
    httpDownload = nullptr; // the partial file stays for the next run
    downloadErrorHandle(error);
    allFileDownloadCompleteHandle();
}

} // namespace Client
