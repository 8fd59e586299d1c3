/*
 * Fetches the ticked packages one after another and unpacks each over the data folder. A click
 * fills updateList; then Download, OnDownloaded, OnExtracted and GoOn move selectFileIndex along
 * until the list ends, while state tells which step is running. Results of the downloader and the
 * extraction are handed to the main thread before they touch the panel; only the extraction's
 * share is passed directly, in an atomic that OnFrame reads. What is installed is noted on disk,
 * so that the rows can show it the next time.
 */
#include "client/update/DebugUpdatePanel.h"
#include "client/base/DiskManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/StartUpRoad.h"
#include "client/script/CoreBindLua.h"
#include "client/update/DebugDownLoadItem.h"
#include "client/update/Extraction.h"
#include "client/update/HttpDownload.h"
#include "client/update/LocalStart.h"
#include "client/update/TransferTexts.h"
#include "client/update/UpdateNames.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Toggle.h"

namespace Client
{

using Engine::EventListener;
using Engine::Json;
using Engine::Node;
using HttpDownloadManagement::HttpCompleteEventArg;
using HttpDownloadManagement::HttpDownload;
using UpdateExtraction::ExtractEventArg;
using UpdateExtraction::Extraction;
using UpdateExtraction::ExtractOutcome;

// Shared with the progress handler of OnCreated, since the extraction's worker may still report
// after the panel is gone.
DebugUpdatePanel::DebugUpdatePanel() : extracted(std::make_shared<std::atomic<float>>(0.0f)) {}
DebugUpdatePanel::~DebugUpdatePanel() = default;

void DebugUpdatePanel::OnCreated()
{
    EventListener::Get(*BtnClear).onClick.Add<&DebugUpdatePanel::OnClickClear>(*this);
    EventListener::Get(*BtnDownLoad).onClick.Add<&DebugUpdatePanel::OnClickDownLoad>(*this);
    EventListener::Get(*BtnEnterGame).onClick.Add<&DebugUpdatePanel::OnClickEnterGame>(*this);
    EventListener::Get(*Confirm).onClick.Add<&DebugUpdatePanel::CloseClearPanel>(*this);

    httpDownload = std::make_unique<HttpDownload>();
    // The panel may be gone by the time the main thread gets to this, so the reference is tested
    // there and not here. The error is copied, as the event's argument need not outlast the call.
    httpDownload->DownloadComplete.Add(
        [self = Engine::Ref(this)](const HttpCompleteEventArg& result)
        {
            const auto go = [self, error = result.Error]
            {
                if (self)
                {
                    self->OnDownloaded(error);
                }
            };
            DoOnMainThread::ExecuteOnMainThread(go);
        });
    updateExtraction = std::make_unique<Extraction>();
    updateExtraction->ExtractProgressChanged.Add([percent = extracted](const ExtractEventArg& news)
                                                 { *percent = news.ProgressPercentage; });
    updateExtraction->ExtractComplete.Add(
        [self = Engine::Ref(this)](const ExtractOutcome& outcome)
        {
            const auto go = [self, outcome]
            {
                if (self)
                {
                    self->OnExtracted(outcome);
                }
            };
            DoOnMainThread::ExecuteOnMainThread(go);
        });
}

void DebugUpdatePanel::OnEnabled()
{
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&DebugUpdatePanel::OnClientFixed>(
        TavNotification::Events::FIX_CLIENT, *this);
}

/// The repair empties the folders: nothing may write there any more.
void DebugUpdatePanel::OnClientFixed(Engine::Object*, TavNotification::TavEventArgs*)
{
    // ClientRepair::Run announces this event before it calls LocalStart::Clear, so the handler
    // must not return while a file could still be written.
    httpDownload->CloseAndWait();
    updateExtraction->CancelAndWait();
    Close(true);
}

void DebugUpdatePanel::OnShowCompleted(const Values& parameters)
{
    const auto data = Need<Json>(parameters, 0, "the files' names");
    const auto address = Need<std::string>(parameters, 1, "their address");
    TemplatePanel::OnShowCompleted(parameters);
    names = data;
    downloadUrl = address + "/debug";
    const Json installed = DiskManager::ReadTempDataFromDisk(DiskManager::DebugUpdateFilesKey);
    // Anything but an object, such as no note at all, becomes an empty one: the rows ask it for
    // keys.
    updateFilesData = installed.IsObject() ? installed : Json::Object();
    PercentPanel->SetActive(false);
    ClearPanel->SetActive(false);
    RefreshUI();
}

std::vector<DebugDownLoadItem*> DebugUpdatePanel::GetRows() const
{
    std::vector<DebugDownLoadItem*> rows;
    for (const Node* row : Grid->GetNode().GetChildren())
    {
        rows.push_back(row->Get<DebugDownLoadItem>());
    }
    return rows;
}

void DebugUpdatePanel::RefreshUI()
{
    // Rows are added and never removed. With 5 rows and 3 names none is cloned, and the rows at 3
    // and 4 are hidden below, kept for a longer list.
    for (size_t i = GetRows().size(); i < names.Size(); ++i)
    {
        Node& row = Item->Clone(&Grid->GetNode());
        row.SetLocalPosition(Engine::Vector3(0));
        row.SetLocalScale(Engine::Vector3(1));
    }
    const auto rows = GetRows();
    for (size_t i = 0; i < rows.size(); ++i)
    {
        rows[i]->GetNode().SetActive(i < names.Size());
        const std::string name = i < names.Size() ? names.At(i).ToText() : "";
        rows[i]->GetNode().SetName(name);
        rows[i]->FoldName->SetText(name);
        rows[i]->Tips->SetText(updateFilesData.Has(name) ? "已下载" : "未下载");
    }
    Grid->Reposition();
}

void DebugUpdatePanel::OnClickClear(Node&)
{
    // Not while a package is under way: it would be unpacked into what is being cleared, and then
    // noted as installed.
    if (state != State::None)
    {
        return;
    }
    LocalStart::Clear();
    CoreBindLua::GetInstance().NeedDisposeLuaState = true;
    // The list in memory has to follow the disk, or the rows would still show the packages as
    // installed and the next download would write the old entries back.
    updateFilesData = Json::Object();
    RefreshUI();
    ClearPanel->SetActive(true);
}

void DebugUpdatePanel::CloseClearPanel(Node&)
{
    ClearPanel->SetActive(false);
}

void DebugUpdatePanel::OnClickEnterGame(Node&)
{
    if (state == State::None)
    {
        GetNode().SetActive(false);
        Services::netWorkConnection->GetRoad().CheckMinClientVersion();
    }
}

// Needs selectFileIndex to lie within updateList, which holds while state is not None.
std::filesystem::path DebugUpdatePanel::GetPackage() const
{
    return DiskManager::GetDebugTempDataPath() / updateList[selectFileIndex];
}

void DebugUpdatePanel::OnClickDownLoad(Node&)
{
    if (state != State::None)
    {
        return;
    }
    updateList.clear();
    for (const DebugDownLoadItem* row : GetRows())
    {
        const std::string& name = row->GetNode().GetName();
        // A row that is hidden now may still be ticked from before, so both are asked.
        if (!row->GetNode().IsActive() || !row->Select->GetValue())
        {
            continue;
        }
        // The name becomes part of an address and of a path on disk, so one that is not plain is
        // logged and left out, while the other ticked ones go on.
        if (!UpdateNames::IsPlain(name))
        {
            Engine::Log::Error("a test package is called " + name);
            continue;
        }
        updateList.push_back(name);
        // The old file and its entry go before the download, and the shortened list is saved
        // below. Should the download fail, the package counts as not installed, even if an earlier
        // copy was.
        Engine::Files::Delete(DiskManager::GetDebugTempDataPath() / name);
        updateFilesData.Remove(name);
    }
    selectFileIndex = 0;
    if (!updateList.empty())
    {
        DiskManager::WriteTempDataToDisk(DiskManager::DebugUpdateFilesKey, updateFilesData);
        Download();
    }
}

void DebugUpdatePanel::Download()
{
    state = State::Download;
    httpDownload->Start(Engine::Concat(downloadUrl, "/", updateList[selectFileIndex]), GetPackage());
}

void DebugUpdatePanel::OnDownloaded(const std::string& error)
{
    if (!error.empty())
    {
        // A package that fails does not end the series: GoOn takes the next one.
        Engine::Log::Error(Engine::Concat(updateList[selectFileIndex], ": ", error));
        GoOn();
        return;
    }
    // The share goes back to 0 before the start, else the bar would show where the last package
    // ended until the first news comes.
    state = State::Extraction;
    *extracted = 0;
    updateExtraction->Start(GetPackage(), Engine::Application::persistentFolder);
}

void DebugUpdatePanel::OnExtracted(const ExtractOutcome& outcome)
{
    if (outcome.Error.empty()) // else it has said so in the log
    {
        // Only the key counts, as the rows ask for nothing but Has(). It is saved after each
        // package, so that a later failure does not lose those already done.
        updateFilesData.Set(updateList[selectFileIndex], 1);
        CoreBindLua::GetInstance().NeedDisposeLuaState = true; // the package may hold scripts
        DiskManager::WriteTempDataToDisk(DiskManager::DebugUpdateFilesKey, updateFilesData);
    }
    GoOn();
}

void DebugUpdatePanel::GoOn()
{
    // With two packages the index goes from 0 to 1, where the second is fetched, and then to 2,
    // where all is done. It stays past the end until OnClickDownLoad sets it to 0.
    if (++selectFileIndex < updateList.size())
    {
        Download();
        return;
    }
    state = State::None;
    RefreshUI();
}

void DebugUpdatePanel::OnFrame()
{
    PercentPanel->SetActive(state != State::None);
    // The test also guards the index into updateList, which is past the end or the list empty
    // while nothing runs.
    if (state != State::None)
    {
        const bool isDownload = state == State::Download;
        const float share = isDownload ? httpDownload->GetProgress() : extracted->load();
        Slider->SetValue(share);
        LabelPercent->SetText(TransferTexts::GetPercentage(share));
        LabelDesc->SetText((isDownload ? "正在下载：" : "正在解压：") + updateList[selectFileIndex]);
    }
}

} // namespace Client

DESCRIBE(Client::DebugUpdatePanel, TavGameUI::TemplatePanel)
{
    Field("BtnClear", &Self::BtnClear);
    Field("BtnDownLoad", &Self::BtnDownLoad);
    Field("BtnEnterGame", &Self::BtnEnterGame);
    Field("ClearPanel", &Self::ClearPanel);
    Field("PercentPanel", &Self::PercentPanel);
    Field("Confirm", &Self::Confirm);
    Field("Grid", &Self::Grid);
    Field("Item", &Self::Item);
    Field("Slider", &Self::Slider);
    Field("LabelPercent", &Self::LabelPercent);
    Field("LabelDesc", &Self::LabelDesc);
}
