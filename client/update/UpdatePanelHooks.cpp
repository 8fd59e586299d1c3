/*
 * Ties the updater's delegates to the panel and shows what they report. A download tells of its
 * files one by one and then of the end of all; extraction does the same and adds the end of
 * writing. On the way the handlers note the index of the current file, the last problem and an
 * error flag for each of the two phases. The delegates have to be set before the work starts, or
 * its first reports are lost.
 */
#include "client/update/HttpDownload.h"
#include "client/update/TableUpdate.h"
#include "client/update/TransferTexts.h"
#include "client/update/UpdatePanelTexts.h"
#include "engine/core/Log.h"

namespace Client
{

void UpdatePanel::SetUpdaterDownloadHandles()
{
    using Hooks = UpdateManager;
    // TransferProgressHandle fills this text without turning it on, so that is done here.
    transferSizeText->GetNode().SetActive(true);
    Hooks& updater = *updaterIns;
    updater.transferSpeedHandle = Hooks::LongDelegate::To<&UpdatePanel::TransferSpeedHandle>(*this);
    updater.transferProgressHandle = Hooks::FloatDelegate::To<&UpdatePanel::TransferProgressHandle>(*this);
    updater.downloadErrorHandle = Hooks::StringSingleDelegate::To<&UpdatePanel::DownloadErrorHandle>(*this);
    updater.startDownloadFileHandle =
        Hooks::HandlingFileDelegate::To<&UpdatePanel::StartDownloadFileHandle>(*this);
    updater.downloadingFileHandle =
        Hooks::HandlingFileDelegate::To<&UpdatePanel::DownloadingFileHandle>(*this);
    updater.completeDownloadFileHandle =
        Hooks::HandlingFileDelegate::To<&UpdatePanel::DownloadFileCompleteHandle>(*this);
    updater.allFileDownloadCompleteHandle =
        Hooks::VoidDelegate::To<&UpdatePanel::AllFilesDownloadCompleteHandle>(*this);
}

void UpdatePanel::SetUpdaterExtractHandles()
{
    using Hooks = UpdateManager;
    // Sets the extraction's delegates only; those of the download stay as they are.
    Hooks& updater = *updaterIns;
    updater.extractingFileHandle = Hooks::HandlingFileDelegate::To<&UpdatePanel::ExtractingFileHandle>(*this);
    updater.extractFilesProgressHandle =
        Hooks::FloatDelegate::To<&UpdatePanel::ExtractFilesProgressHandle>(*this);
    updater.extractErrorHandle = Hooks::StringSingleDelegate::To<&UpdatePanel::ExtractFileErrorHanle>(*this);
    updater.allFileExtractCompleteHandle =
        Hooks::VoidDelegate::To<&UpdatePanel::AllFilesExtractCompleteHandle>(*this);
    updater.writeExtractionCompleteHandle =
        Hooks::VoidDelegate::To<&UpdatePanel::WriteExtractionsCompleteHandle>(*this);
}

void UpdatePanel::TransferSpeedHandle(int64_t speed)
{
    // Turned on with each report, since RefreshUpdateExtractUI hides it.
    transferSpeedText->GetNode().SetActive(true);
    transferSpeedText->SetText(TransferTexts::GetTransferSpeedString(speed));
}

void UpdatePanel::TransferProgressHandle(float progress)
{
    // A float holds whole numbers exactly up to 16,777,216. Larger sizes are rounded, which
    // touches only the text on the screen.
    const auto size = static_cast<float>(updaterIns->GetDownloadSize());
    // The progress is a share from 0 to 1: 0.256 of a size of 2000 fills about a quarter of the
    // bar and reads as "25.60%", with 512 of 2000 done.
    uiProgressBar->SetValue(progress);
    progressText->SetText(Engine::ToFixedText(progress * 100, 2) + "%");
    transferSizeText->SetText(TransferTexts::GetTransferProgressString(progress * size, size));
}

void UpdatePanel::DownloadErrorHandle(std::string message)
{
    Engine::Log::Error("download error : " + message);
    problem = message;
    // The name is that of the file in the last start or progress report. The index counts within
    // the current list, not the whole one, and at() throws if it lies outside.
    Describe("ui_update_downloadFileError",
             currentUpdateList.at(static_cast<size_t>(currentDownloadFileIndex)));
    hasDownloadError = true;
}

void UpdatePanel::StartDownloadFileHandle(int index, int count)
{
    currentDownloadFileIndex = index;
    // Indexes start at 0 but the player counts from 1, so index 0 of 3 files is shown as 1 and 3.
    Describe("ui_update_downloadStart", index + 1, count);
}

void UpdatePanel::DownloadingFileHandle(int index, int count)
{
    currentDownloadFileIndex = index;
    Describe("ui_update_downloading", index + 1, count);
}

void UpdatePanel::DownloadFileCompleteHandle(int index, int count)
{
    // The index stays on the file just finished until the next start report moves it on.
    Describe("ui_update_fileDownloadComplete", index + 1, count);
}

void UpdatePanel::ExtractingFileHandle(int index, int count)
{
    Describe("ui_update_extractionFile", index + 1, count);
    currentExtractFileIndex = index;
    hasExtractError = false;
}

void UpdatePanel::ExtractFilesProgressHandle(float progress)
{
    uiProgressBar->SetValue(progress);
    // The cast cuts off instead of rounding: 0.999 reads as "99%", and "100%" appears only when
    // the share reaches 1.
    progressText->SetText(Engine::Concat(static_cast<int>(progress * 100), "%"));
}

void UpdatePanel::ExtractFileErrorHanle(std::string message)
{
    Engine::Log::Error("extraction error : " + message);
    problem = message;
    Describe("ui_update_extractionFileError");
    // Stays hidden beside the error until a new extraction or download turns it on again.
    progressText->GetNode().SetActive(false);
    hasExtractError = true;
}

void UpdatePanel::RefreshUpdateDownloadUI()
{
    // The list holds pointers, so the links themselves are not copied.
    for (const auto* label : {&progressText, &descriptionText, &transferSpeedText})
    {
        (*label)->GetNode().SetActive(true);
    }
    uiProgressBar->GetNode().SetActive(true);
    uiProgressBar->SetValue(0);
    progressText->SetText("0%");
    descriptionText->SetText("");
    transferSpeedText->SetText(TransferTexts::GetTransferSpeedString(0));
    // Only emptied here; SetUpdaterDownloadHandles turns it on.
    transferSizeText->SetText("");
}

void UpdatePanel::RefreshUpdateExtractUI()
{
    progressText->GetNode().SetActive(true);
    descriptionText->GetNode().SetActive(true);
    uiProgressBar->GetNode().SetActive(true);
    // Nothing is transferred during extraction, so the speed left from the download must not stay
    // in view.
    transferSpeedText->GetNode().SetActive(false);
    uiProgressBar->SetValue(0);
}

void UpdatePanel::ShowProgress(const std::string& description, const std::string& progress, float share)
{
    // Text and share come separately and are not compared: "50%" needs a share of 0.5 beside it.
    Describe(description);
    progressText->SetText(progress);
    uiProgressBar->SetValue(share);
}

} // namespace Client
