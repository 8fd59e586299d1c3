/*
 * Runs the wait before a PVP battle can be skipped. Configure comes first: it hides the container
 * and, for PVP alone, fills in the texts and the click handler. Start then fades the container in
 * and counts down in a named routine of the panel, with Show writing each number.
 */
#include "client/hud/SkipCountDown.h"
#include "client/base/Services.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"

namespace Client
{

namespace
{

void OnSkip(Engine::Node&)
{
    SkipCountDown::Skip();
}

} // namespace

void SkipCountDown::Configure()
{
    panel.PVPContainer->SetAlpha(0);
    if (panel.GetTerms().type != TavGamePlay::BattleTypes::PVP)
    {
        return;
    }
    const auto& texts = DescriptionFormatter::GetInstance();
    const Engine::Node& container = panel.PVPContainer->GetNode();
    container.FindChild("HintLabel")->Get<Engine::Label>()->SetText(texts.DescFormat("ui_pvp_hint"));
    Engine::Node& button = *container.FindChild("SkipButton");
    button.FindChild("SkipLabel")->Get<Engine::Label>()->SetText(texts.DescFormat("ui_pvp_skip"));
    Engine::EventListener::Get(button).onClick.Set(Engine::Delegate<void(Engine::Node&)>::To<&OnSkip>());
}

void SkipCountDown::Skip()
{
    Services::serverBattleManager->SkipPVPBattle();
}

void SkipCountDown::Start()
{
    constexpr int duration = 6; // seconds
    constexpr const char* routine = "skip";
    HudEffects::FadeIn(*panel.PVPContainer);
    panel.PVPContainer->GetNode().FindChild("SkipButton")->SetActive(false);
    // Ends a countdown still under way, so that a second Start does not leave two of them writing
    // to one label.
    panel.StopRoutines(routine);
    Show(duration);
    // The closure keeps its own count from call to call: 6 is shown at once, the first call shows
    // 5, and the sixth reaches 0, stops the routine and brings the button.
    const auto count = [this, left = duration]() mutable
    {
        Show(--left);
        if (left <= 0)
        {
            panel.StopRoutines(routine);
            panel.PVPContainer->GetNode().FindChild("SkipButton")->SetActive(true);
        }
    };
    panel.CallLater(1, count, 1, routine);
}

void SkipCountDown::Show(int seconds) const
{
    auto& label = *panel.PVPContainer->GetNode().FindChild("CountDownLabel")->Get<Engine::Label>();
    label.SetText(DescriptionFormatter::GetInstance().DescFormat("ui_pvp_skip_countDown", seconds));
    // At 0 the number vanishes, just as the button appears.
    label.SetAlpha(seconds > 0 ? 1.0f : 0.0f);
}

} // namespace Client
