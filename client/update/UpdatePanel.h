#pragma once

#include "client/ui/panels/TemplatePanel.h"
#include "client/update/UpdateView.h"

namespace Engine
{
class Label;
class ProgressBar;
} // namespace Engine

namespace Client
{

/// Tells the player how far the update has come, and asks him when something went wrong. UpdateCourse does
/// the work.
class UpdatePanel : public TavGameUI::TemplatePanel, public UpdateView
{
public:
    Engine::Link<Engine::ProgressBar> uiProgressBar;
    Engine::Link<Engine::Label> progressText;
    Engine::Link<Engine::Label> descriptionText;
    Engine::Link<Engine::Label> transferSpeedText;
    Engine::Link<Engine::Label> transferSizeText;

    /// With the lists of add-ons and patches as texts, the packages' address, the texts' version ("": there
    /// are none to be had), the tables' versions and sizes, and maybe a function to call at the end.
    void OnShowCompleted(const Values& parameters) override;

    void BeginDownload() override;
    void BeginExtraction() override;
    void BeginWaiting() override;
    void Describe(const std::string& text) override;
    void ShowProgress(float share, const std::string& text) override;
    void HideProgressText() override;
    void ShowSpeed(int64_t bytesPerSecond) override;
    void ShowSize(float done, float all) override;
    void HideSize() override;
    void AskAgain(bool isDiskFull, std::function<void()> retry) override;
    void End() override { Close(true); }
};

} // namespace Client
