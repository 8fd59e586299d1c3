#include "client/update/HttpDownload.h"
#include "client/update/TableUpdate.h"
#include "client/update/UpdateCourse.h"
#include "engine/core/Log.h"

namespace Client
{

void UpdateCourse::SetUpdaterDownloadHandles()
{
    using Hooks = UpdateManager;
    Hooks& updater = *updaterIns;
    updater.transferSpeedHandle = Hooks::LongDelegate::To<&UpdateCourse::TransferSpeedHandle>(*this);
    updater.transferProgressHandle = Hooks::FloatDelegate::To<&UpdateCourse::TransferProgressHandle>(*this);
    updater.downloadErrorHandle = Hooks::StringSingleDelegate::To<&UpdateCourse::DownloadErrorHandle>(*this);
    updater.startDownloadFileHandle =
        Hooks::HandlingFileDelegate::To<&UpdateCourse::StartDownloadFileHandle>(*this);
    updater.downloadingFileHandle =
        Hooks::HandlingFileDelegate::To<&UpdateCourse::DownloadingFileHandle>(*this);
    updater.completeDownloadFileHandle =
        Hooks::HandlingFileDelegate::To<&UpdateCourse::DownloadFileCompleteHandle>(*this);
    updater.allFileDownloadCompleteHandle =
        Hooks::VoidDelegate::To<&UpdateCourse::AllFilesDownloadCompleteHandle>(*this);
}

void UpdateCourse::SetUpdaterExtractHandles()
{
    using Hooks = UpdateManager;
    Hooks& updater = *updaterIns;
    updater.extractingFileHandle =
        Hooks::HandlingFileDelegate::To<&UpdateCourse::ExtractingFileHandle>(*this);
    updater.extractFilesProgressHandle =
        Hooks::FloatDelegate::To<&UpdateCourse::ExtractFilesProgressHandle>(*this);
    updater.extractErrorHandle = Hooks::StringSingleDelegate::To<&UpdateCourse::ExtractFileErrorHanle>(*this);
    updater.allFileExtractCompleteHandle =
        Hooks::VoidDelegate::To<&UpdateCourse::AllFilesExtractCompleteHandle>(*this);
    updater.writeExtractionCompleteHandle =
        Hooks::VoidDelegate::To<&UpdateCourse::WriteExtractionsCompleteHandle>(*this);
}

void UpdateCourse::TransferSpeedHandle(int64_t speed)
{
    view->ShowSpeed(speed);
}

void UpdateCourse::TransferProgressHandle(float progress)
{
    const auto size = static_cast<float>(updaterIns->GetDownloadSize());
    view->ShowProgress(progress, Engine::ToFixedText(progress * 100, 2) + "%");
    view->ShowSize(progress * size, size);
}

void UpdateCourse::DownloadErrorHandle(std::string message)
{
    Engine::Log::Error("download error : " + message);
    problem = message;
    Describe("ui_update_downloadFileError",
             currentUpdateList.at(static_cast<size_t>(currentDownloadFileIndex)));
    hasDownloadError = true;
}

void UpdateCourse::StartDownloadFileHandle(int index, int count)
{
    currentDownloadFileIndex = index;
    Describe("ui_update_downloadStart", index + 1, count);
}

void UpdateCourse::DownloadingFileHandle(int index, int count)
{
    currentDownloadFileIndex = index;
    Describe("ui_update_downloading", index + 1, count);
}

void UpdateCourse::DownloadFileCompleteHandle(int index, int count)
{
    Describe("ui_update_fileDownloadComplete", index + 1, count);
}

void UpdateCourse::ExtractingFileHandle(int index, int count)
{
    Describe("ui_update_extractionFile", index + 1, count);
    currentExtractFileIndex = index;
    hasExtractError = false;
}

void UpdateCourse::ExtractFilesProgressHandle(float progress)
{
    view->ShowProgress(progress, Engine::Concat(static_cast<int>(progress * 100), "%"));
}

void UpdateCourse::ExtractFileErrorHanle(std::string message)
{
    Engine::Log::Error("extraction error : " + message);
    problem = message;
    Describe("ui_update_extractionFileError");
    view->HideProgressText();
    hasExtractError = true;
}

} // namespace Client
