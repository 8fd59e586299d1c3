/*
 * Runs a progress bar on time alone, with no measure of real work behind it. Showing the panel
 * resets everything, then each frame advances the timer, holds the bar near its end while
 * CanCheckMinClientVersion is false, and closes the panel once the bar is full.
 */
#include "client/ui/panels/CheckUpdatePanel.h"
#include "client/config/DescriptionFormatter.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"

namespace Client
{

namespace
{

constexpr float TOTAL_TIME = 0.5f;
constexpr float LimitPercent = 0.9f; // without an answer

} // namespace

void CheckUpdatePanel::OnShowCompleted(const Values& parameters)
{
    TemplatePanel::OnShowCompleted(parameters);
    isShown = true;
    CanCheckMinClientVersion = false;
    isProgressFull = false;
    timer = 0;
    uiProgressBar->SetValue(0);
    progressText->SetText("0%");
    descriptionText->SetText(DescriptionFormatter::GetInstance().DescFormat("ui_checkUpdate_tip"));
}

void CheckUpdatePanel::OnFrame()
{
    const float delta = Engine::Time::Delta();
    const float progress = (timer + delta) / TOTAL_TIME;
    // With 0.5 seconds in total the bar halts at 0.45. The timer is not advanced while it waits,
    // so the bar goes on from where it stood instead of jumping.
    if (!isShown || (progress > LimitPercent && !CanCheckMinClientVersion))
    {
        return;
    }
    // The full bar was set in the frame before, so it gets its turn on screen before the panel
    // closes.
    if (isProgressFull)
    {
        // Cleared before the callback, so that later frames cannot call it a second time.
        isShown = false;
        Close(true);
        if (onFull)
        {
            onFull();
        }
        return;
    }
    timer += delta;
    ShowProgress(progress);
}

void CheckUpdatePanel::ShowProgress(float progress)
{
    isProgressFull = progress > 1;
    uiProgressBar->SetValue(progress);
    progressText->SetText(isProgressFull ? "100%" : Engine::ToFixedText(progress * 100, 2) + "%");
}

} // namespace Client

DESCRIBE(Client::CheckUpdatePanel, TavGameUI::TemplatePanel)
{
    Field("uiProgressBar", &Self::uiProgressBar);
    Field("progressText", &Self::progressText);
    Field("descriptionText", &Self::descriptionText);
    Field("CanCheckMinClientVersion", &Self::CanCheckMinClientVersion);
}
