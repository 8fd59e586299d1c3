/*
 * Writes the remaining time of a battle on its clocks and counts down the last ten seconds.
 * Configure comes first: it empties the list of clocks and enters the one that suits the battle,
 * and ShowIn can add others later. Refresh writes the same text on all of them and calls CountDown
 * when the whole second has changed.
 */
#include "client/hud/LeftTime.h"
#include "client/battle/BattleClock.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/NumberTexts.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/services/Audio.h"
#include "engine/animation/ScaleTween.h"
#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace Client
{

void LeftTime::Configure()
{
    panel.PVPTimeContainer->SetActive(false);
    clocks.clear();
    ShowIn(panel.GetTerms().IsBetweenPlayers() ? *panel.PVPTimeContainer : *panel.BattleInfoContainer);
    lastSecond = 0;
    HideCountDown();
}

void LeftTime::ShowIn(const Engine::Node& clock)
{
    clocks.emplace_back(clock.FindChild("leftTimeLabel")->Get<Engine::Label>());
    // The title may be missing; the label above it may not, as it is used unchecked.
    if (const Engine::Node* title = clock.FindChild("timeFlagLabel"))
    {
        title->Get<Engine::Label>()->SetText(
            DescriptionFormatter::GetInstance().DescFormat("ui_battleMainUI_countDown"));
    }
}

void LeftTime::HideCountDown() const
{
    panel.TenSecondsCountDown->GetNode().SetActive(false);
    panel.TimeEndEffect->SetActive(false);
}

void LeftTime::Refresh()
{
    // Held at 0, since negative seconds would keep changing and start the end effect again each
    // time.
    const float left = std::max(TavGamePlay::BattleClock::Of(panel.GetBattle()).GetLeft(), 0.0f);
    const std::string text = NumberTexts::FormatDurationToMinute(left);
    for (const auto& clock : clocks)
    {
        clock->SetText(text);
    }
    const int seconds = Engine::ToInt(left);
    // Comparing with the last second keeps a figure from pulsing and sounding again while the same
    // second lasts.
    if (!panel.GetTerms().IsLesson() && seconds <= 10 && seconds != lastSecond)
    {
        CountDown(seconds);
    }
}

void LeftTime::CountDown(int seconds)
{
    constexpr int sound = 2054;
    lastSecond = seconds;
    Engine::Label& figure = *panel.TenSecondsCountDown;
    figure.GetNode().SetActive(seconds > 0);
    if (seconds > 0)
    {
        Audio::PlayEffect(sound);
        figure.SetText(Engine::ToText(seconds));
        if (auto* pulse = figure.Get<Engine::ScaleTween>())
        {
            pulse->Replay();
        }
        return;
    }
    // Reached only at 0, after the figure has been hidden above.
    HudEffects::Restart(*panel.TimeEndEffect);
    if (panel.GetTerms().CanBeJoined())
    {
        panel.GetNode().SetActive(false);
    }
}

} // namespace Client
