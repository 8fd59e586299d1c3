/*
 * Plays a tip by switching its node on and restarting its tweens, and switches the node off again
 * when the alpha tween ends.
 */
#include "client/ui/panels/TextTips.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/AlphaTween.h"

namespace TavGameUI
{

void TextTips::PlayTextTips()
{
    GetNode().SetActive(true);
    // Without an AlphaTween nothing here leads to OnFinish, and the node stays on.
    if (auto* const fade = Get<Engine::AlphaTween>())
    {
        fade->SetOnFinished<&TextTips::OnFinish>(*this);
    }
    for (Engine::Tween* tween : GetNode().GetAll<Engine::Tween>())
    {
        tween->Replay();
    }
}

void TextTips::OnFinish()
{
    GetNode().SetActive(false);
    // Rewound and without callbacks, so PlayTextTips can add its own anew.
    for (Engine::Tween* tween : GetNode().GetAll<Engine::Tween>())
    {
        tween->ResetToBeginning();
        tween->onFinished.Clear();
    }
}

} // namespace TavGameUI

DESCRIBE(TavGameUI::TextTips, Engine::Component)
{
    Method("PlayTextTips", &Self::PlayTextTips);
    Method("OnFinish", &Self::OnFinish);
}
