#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Label;
class ProgressBar;
} // namespace Engine

namespace Client
{

/// Shows that the game looks for a newer version of itself. The bar stops shortly before its end until the
/// answer is there.
class CheckUpdatePanel : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::ProgressBar> uiProgressBar;
    Engine::Link<Engine::Label> progressText;
    Engine::Link<Engine::Label> descriptionText;

    bool CanCheckMinClientVersion = false; // the answer is there
    std::function<void()> onFull;          // the bar has come to its end, and the panel is closed

    void OnShowCompleted(const Values& parameters) override;

private:
    void OnFrame() override;
    void ShowProgress(float progress);

    bool isShown = false;
    bool isProgressFull = false;
    float timer = 0;
};

} // namespace Client
