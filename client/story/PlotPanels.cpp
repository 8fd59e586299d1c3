/*
 * Runs the black screen between plot scenes: once shown, it plays the tween on its child and
 * closes itself when that ends, with IsPlaying telling whether it is still under way.
 */
#include "client/story/PlotPanels.h"
#include "engine/animation/Tween.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void BlackScreenUI::OnShowCompleted(const Values& parameters)
{
    TemplatePanel::OnShowCompleted(parameters);
    IsPlaying = true;
    const Engine::Node* const sprite = GetNode().FindChild("Sprite");
    auto* const tween = sprite != nullptr ? sprite->Get<Engine::Tween>() : nullptr;
    if (tween == nullptr)
    {
        Engine::Log::Error("the black screen has no tween on its child Sprite");
        // Ends at once, so that IsPlaying doesn't stay true with no tween to finish it.
        OnPlayed();
        return;
    }
    // Set before the replay, so that the end can't be missed.
    tween->SetOnFinished<&BlackScreenUI::OnPlayed>(*this);
    tween->Replay();
}

void BlackScreenUI::OnPlayed()
{
    IsPlaying = false;
    Close(false);
}

} // namespace Client

DESCRIBE(Client::DialogUI, TavGameUI::TemplatePanel)
{
    Field("NarrationAndIcon", &Self::NarrationAndIcon);
    Field("Narration", &Self::Narration);
    Field("TalkPanel_Normal", &Self::TalkPanel_Normal);
    Field("TalkPanel_Thorn", &Self::TalkPanel_Thorn);
}

DESCRIBE(Client::BlackScreenUI, TavGameUI::TemplatePanel)
{
    Field("IsPlaying", &Self::IsPlaying);
}
