#pragma once

#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Json.h"

#include <atomic>

namespace Engine
{
class Grid;
class Label;
class ProgressBar;
} // namespace Engine
namespace HttpDownloadManagement
{
class HttpDownload;
}
namespace UpdateExtraction
{
class Extraction;
struct ExtractOutcome;
} // namespace UpdateExtraction
namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

class DebugDownLoadItem;

/// For testers, before the game starts: packages of the server that unpack over the data folder.
class DebugUpdatePanel : public TavGameUI::TemplatePanel
{
public:
    DebugUpdatePanel();
    ~DebugUpdatePanel() override;

    template <class T> using Link = Engine::Link<T>;
    Link<Engine::Node> BtnClear, BtnDownLoad, BtnEnterGame;
    Link<Engine::Node> ClearPanel;   // tells that all is gone
    Link<Engine::Node> PercentPanel; // what is under way
    Link<Engine::Node> Confirm;
    Link<Engine::Grid> Grid;
    Link<Engine::Node> Item; // a row of it
    Link<Engine::ProgressBar> Slider;
    Link<Engine::Label> LabelPercent, LabelDesc;

    /// With the list of their names, and the address above their folder "debug".
    void OnShowCompleted(const Values& parameters) override;

private:
    enum class State
    {
        Download,
        Extraction,
        None
    };

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnClientFixed(Engine::Object*, TavNotification::TavEventArgs*);

    void OnClickClear(Engine::Node&);
    void OnClickDownLoad(Engine::Node&);
    void OnClickEnterGame(Engine::Node&);
    void CloseClearPanel(Engine::Node&);

    void RefreshUI();
    std::vector<DebugDownLoadItem*> GetRows() const;
    void Download();
    void OnDownloaded(const std::string& error);
    void OnExtracted(const UpdateExtraction::ExtractOutcome& outcome);
    void GoOn();
    std::filesystem::path GetPackage() const;

    Engine::Json names; // names
    std::string downloadUrl;
    Engine::Json updateFilesData; // has the installed ones as its keys
    std::vector<std::string> updateList;
    size_t selectFileIndex = 0; // which of them is fetched
    State state = State::None;
    std::unique_ptr<HttpDownloadManagement::HttpDownload> httpDownload;
    std::unique_ptr<UpdateExtraction::Extraction> updateExtraction;
    std::shared_ptr<std::atomic<float>> extracted; // of the extraction
};

} // namespace Client
