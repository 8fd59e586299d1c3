#include "client/ui/panels/TextTips.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/AlphaTween.h"

namespace TavGameUI
{

void TextTips::PlayTextTips()
{
    GetNode().SetActive(true);
    auto* fade = Get<Engine::AlphaTween>();
    auto* rise = Get<Engine::PositionTween>();
    fade->SetOnFinished<&TextTips::OnFinish>(*this);
    for (Engine::Tween* tween : {static_cast<Engine::Tween*>(fade), static_cast<Engine::Tween*>(rise)})
    {
        tween->PlayForward();
        tween->ResetToBeginning();
    }
}

void TextTips::OnFinish()
{
    GetNode().SetActive(false);
    auto* fade = Get<Engine::AlphaTween>();
    Get<Engine::PositionTween>()->ResetToBeginning();
    fade->ResetToBeginning();
    fade->onFinished.Clear();
}

} // namespace TavGameUI

DESCRIBE(TavGameUI::TextTips, Engine::Component)
{
    Method("PlayTextTips", &Self::PlayTextTips);
    Method("OnFinish", &Self::OnFinish);
}
