/*
 * Shows an update to the player and turns the parameters it was opened with into an order for
 * UpdateCourse, which sits on the same node. The course calls back through the methods of
 * UpdateView, and these only set texts, the bar and what is visible. The three Begin methods build
 * on one another, so a change to BeginExtraction reaches downloads and waiting too.
 */
#include "client/update/UpdatePanel.h"
#include "client/config/DescriptionFormatter.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/TransferTexts.h"
#include "client/update/UpdateCourse.h"
#include "engine/core/Describe.h"
#include "engine/scene/World.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"

namespace Client
{

void UpdatePanel::OnShowCompleted(const Values& parameters)
{
    // Reading starts at index 1; the parameter at 0 is not used here.
    UpdateCourse::Wanted wanted{.patches = Need<std::string>(parameters, 1, "the list of files"),
                                .patchUrl = Need<std::string>(parameters, 2, "the patches' address"),
                                .localeVersion = Need<std::string>(parameters, 3, "the texts' version"),
                                .tables = Need<Engine::Json>(parameters, 4, "the tables"),
                                .tableSizes = Need<Engine::Json>(parameters, 5, "the tables' sizes")};
    // With seven parameters or more, the last one is taken as the function, whatever its index.
    if (parameters.size() > 6)
    {
        wanted.ended = Engine::FromValue<std::function<void()>>(parameters.back());
    }
    TemplatePanel::OnShowCompleted(parameters);
    UpdateCourse* course = GetNode().Get<UpdateCourse>();
    // A panel that is shown again starts the course it has, instead of adding a second one to the
    // node.
    course = course != nullptr ? course : &GetNode().Add<UpdateCourse>();
    course->Start(*this, std::move(wanted));
}

void UpdatePanel::BeginDownload()
{
    // Comes first because it hides the speed, which a download shows again on the next line.
    BeginExtraction();
    transferSpeedText->GetNode().SetActive(true);
    progressText->SetText("0%");
    descriptionText->SetText("");
    transferSpeedText->SetText(TransferTexts::GetTransferSpeedString(0));
    transferSizeText->SetText("");
}

void UpdatePanel::BeginExtraction()
{
    progressText->GetNode().SetActive(true);
    descriptionText->GetNode().SetActive(true);
    uiProgressBar->GetNode().SetActive(true);
    transferSpeedText->GetNode().SetActive(false);
    uiProgressBar->SetValue(0);
}

void UpdatePanel::BeginWaiting()
{
    // Hiding has to follow this call, which turns the percentage and the speed on.
    BeginDownload();
    HideProgressText();
    transferSpeedText->GetNode().SetActive(false);
    HideSize();
}

void UpdatePanel::Describe(const std::string& text)
{
    descriptionText->SetText(text);
}

void UpdatePanel::ShowProgress(float share, const std::string& text)
{
    uiProgressBar->SetValue(share);
    progressText->SetText(text);
}

void UpdatePanel::HideProgressText()
{
    progressText->GetNode().SetActive(false);
}

void UpdatePanel::ShowSpeed(int64_t bytesPerSecond)
{
    transferSpeedText->GetNode().SetActive(true);
    transferSpeedText->SetText(TransferTexts::GetTransferSpeedString(bytesPerSecond));
}

void UpdatePanel::ShowSize(float done, float all)
{
    // BeginDownload empties this text but does not show it, so a report has to turn it on after
    // HideSize.
    transferSizeText->GetNode().SetActive(true);
    transferSizeText->SetText(TransferTexts::GetTransferProgressString(done, all));
}

void UpdatePanel::HideSize()
{
    transferSizeText->GetNode().SetActive(false);
}

void UpdatePanel::AskAgain(bool isDiskFull, std::function<void()> retry)
{
    UIManager::Ask({.text = DescriptionFormatter::GetInstance().DescFormat(
                        isDiskFull ? "ui_update_noRoom" : "ui_update_needTryAgain"),
                    .confirm =
                        [self = Engine::Ref(this), retry = std::move(retry)]
                    {
                        // The question can outlast the panel. The retry works on a course that
                        // belongs to the panel's node, so it runs only while the panel is there.
                        if (self)
                        {
                            retry();
                        }
                    },
                    .cancel = [] { Engine::World::Quit(); }});
}

} // namespace Client

DESCRIBE(Client::UpdatePanel, TavGameUI::TemplatePanel)
{
    Field("uiProgressBar", &Self::uiProgressBar);
    Field("progressText", &Self::progressText);
    Field("descriptionText", &Self::descriptionText);
    Field("transferSpeedText", &Self::transferSpeedText);
    Field("transferSizeText", &Self::transferSizeText);
}
