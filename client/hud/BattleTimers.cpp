/*
 * Shows the remaining time and the wave, plays the effects that open a fight, and fills the star
 * rules, the PVP skip and the lesson's task. The Config methods find the labels and hide what
 * isn't due yet, and the other methods rely on what they found. ConfigTimeLabels has to come
 * before ConfigPVP, because both set leftTimeLabel and the later one wins. The opening effects are
 * ended by the battle's CallLater, while the countdown to the skip button runs on the panel's own
 * routines.
 */
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleStars.h"
#include "client/battle/ClientBattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/NumberTexts.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/services/Audio.h"
#include "client/ui/labels/UIRichLabel.h"
#include "engine/animation/ScaleTween.h"
#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

/// The battle's time, its waves, the effects that open a fight, and its stars.
namespace Client
{

using TavGamePlay::BattleClock;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleStars;
using TavGamePlay::BattleTypes;

namespace
{

constexpr int LastSecondSound = 2054;
constexpr int StartSound = 2020;
constexpr int NemesisSound = 2019;
// The first number the player sees before the skip button appears.
constexpr int PVP_COUNTDOWN_TIME = 6;

} // namespace

void BattleMainUI::ConfigTimeLabels()
{
    leftTimeLabel = BattleInfoContainer->FindChild("leftTimeLabel")->Get<Engine::Label>();
    sectionLabel = BattleInfoContainer->FindChild("sectionLabel")->Get<UIRichLabel>();
    // Since 0 counts as already shown, a battle whose time stands at 0 from the start doesn't set
    // off the end effect; a second from 10 to 1 has to be shown first.
    lastSecond = 0;
    TenSecondsCountDown->GetNode().SetActive(false);
    TimeEndEffect->SetActive(false);
    BattleStartEffect->SetActive(false);
    NemesisIncomingEffect->SetActive(false);
    // Needs sectionLabel, so it must stay below the lookup above.
    RefreshBattleSectionLabel(1);
}

void BattleMainUI::RefreshLeftTime()
{
    // Past the end the clock may give less than 0; the label then stays at zero.
    const float left = std::max(BattleClock::Of(GetBattle()).GetLeft(), 0.0f);
    if (leftTimeLabel)
    {
        leftTimeLabel->SetText(NumberTexts::FormatDurationToMinute(left));
    }
    const int seconds = Engine::ToInt(left);
    // This may be called many times within a second, and lastSecond lets each number through once:
    // 10 is announced, a second 10 is not, 9 is again. Lessons have no final countdown.
    if (!BattleTerms::Of(GetBattle()).IsLesson() && seconds <= 10 && seconds != lastSecond)
    {
        ShowLastSeconds(seconds);
    }
}

void BattleMainUI::ShowLastSeconds(int seconds)
{
    lastSecond = seconds;
    // From 10 to 1 the number is shown with a sound and a pulse. At 0 it is hidden and the end
    // effect runs instead, after which an alliance boss battle hides the whole panel.
    TenSecondsCountDown->GetNode().SetActive(seconds > 0);
    if (seconds > 0)
    {
        Audio::PlayEffect(LastSecondSound);
        TenSecondsCountDown->SetText(Engine::ToText(seconds));
        if (auto* pulse = TenSecondsCountDown->Get<Engine::ScaleTween>())
        {
            pulse->Replay();
        }
        return;
    }
    HudEffects::Restart(*TimeEndEffect);
    if (BattleTerms::Of(GetBattle()).Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        GetNode().SetActive(false);
    }
}

void BattleMainUI::RefreshBattleSectionLabel(int count)
{
    const auto& texts = DescriptionFormatter::GetInstance();
    // The endless challenge shows its round from the battle manager and ignores count; other
    // battles show count out of the number of sections.
    sectionLabel->SetText(
        BattleTerms::Of(GetBattle()).Is(BattleModules::PVE_ENDLESS_CHALLENGE)
            ? texts.DescFormat("ui_battleMainUI_level", Services::battleManager->GetEndlessChallengeRound())
            : texts.DescFormat("ui_battleMainUI_wave", count,
                               Services::clientBattleManager->GetBattleSectionsCount()));
}

void BattleMainUI::PlayBattleStartEffect(Callback callBack)
{
    PlayEffect(*BattleStartEffect, StartSound, std::move(callBack));
}

void BattleMainUI::PlayNemesisIncomingEffect(Callback callBack)
{
    PlayEffect(*NemesisIncomingEffect, NemesisSound, std::move(callBack));
}

void BattleMainUI::PlayEffect(Node& effect, int sound, Callback callBack)
{
    HudEffects::Restart(effect);
    Audio::PlayEffect(sound);
    const auto ended =
        [self = Engine::Ref(this), effect = Engine::Ref(&effect), callBack = std::move(callBack)]
    {
        // The panel may be gone by the time the effect ends. Then only the hiding and the layout
        // are skipped; the callback runs in either case, so whatever waits for the effect still
        // goes on.
        if (self)
        {
            effect->SetActive(false);
            // Done before the callback, so that the callback finds the layout already brought up
            // to date.
            self->RefreshContainerState();
        }
        if (callBack)
        {
            callBack();
        }
    };
    battle->CallLater(TavGamePlay::Battle::StartEffectTime, ended);
}

void BattleMainUI::RefreshBattleStar()
{
    const auto& stars = BattleStars::Of(GetBattle()).states;
    // Stars and states are matched by position, and the shorter list sets the limit: 3 states with
    // 2 sprites change 2 sprites. Before ConfigStarRules has filled ruleStars this does nothing.
    for (size_t i = 0; i < std::min(stars.size(), ruleStars.size()); ++i)
    {
        ruleStars[i]->SetSpriteName(stars[i].IsCompleted ? "star_on" : "star_off");
    }
}

void BattleMainUI::ConfigStarRules()
{
    const auto& rules = BattleTerms::Of(GetBattle()).GetLevel().StarRules;
    const Node& container = StarRuleContainer->GetNode();
    StarRuleContainer->GetNode().SetActive(false);
    ruleStars.clear();
    for (size_t i = 0; i < rules.size(); ++i)
    {
        // The nodes are numbered from 1, so rules[0] belongs to "star1" and "rule1".
        Node* star = container.FindChild(Engine::Concat("star", i + 1));
        Node* text = container.FindChild(Engine::Concat("rule", i + 1));
        const auto rule = StaticConfigManager::GetInstance().Find(
            &StaticConfigManager::GetBattleStarRuleItemByItemID, rules[i]);
        if (star != nullptr && text != nullptr)
        {
            // The sprite is kept even when no record is found for the rule. Its star is hidden and
            // its text emptied, but it holds its place, so the stars after it still match their
            // states.
            ruleStars.emplace_back(star->Get<Engine::Sprite>());
            star->SetActive(rule != nullptr);
            text->Get<Engine::Label>()->SetText(rule ? rule->Desc : "");
        }
    }
    RefreshBattleStar();
}

void BattleMainUI::ConfigPVP()
{
    const BattleTypes type = BattleTerms::Of(GetBattle()).type;
    const auto& texts = DescriptionFormatter::GetInstance();
    // Hidden for every type, so a battle that isn't PVP or RPVP leaves here with both containers
    // out of sight.
    PVPTimeContainer->SetActive(false);
    PVPContainer->SetAlpha(0);
    if (type == BattleTypes::PVP || type == BattleTypes::RPVP)
    {
        PVPTimeContainer->FindChild("timeFlagLabel")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_battleMainUI_countDown"));
        // From here on RefreshLeftTime writes to this label and no longer to the one in
        // BattleInfoContainer.
        leftTimeLabel = PVPTimeContainer->FindChild("leftTimeLabel")->Get<Engine::Label>();
    }
    // Only PVP gets the hint and the skip button; RPVP has just the time label above.
    if (type == BattleTypes::PVP)
    {
        const Node& container = PVPContainer->GetNode();
        container.FindChild("HintLabel")->Get<Engine::Label>()->SetText(texts.DescFormat("ui_pvp_hint"));
        container.FindChild("SkipButton/SkipLabel")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_pvp_skip"));
        Engine::EventListener::Get(*container.FindChild("SkipButton"))
            .onClick.Set<&BattleMainUI::SkipPVPBattle>(*this);
    }
}

void BattleMainUI::OnClickSkipPVPBattle()
{
    Services::serverBattleManager->SkipPVPBattle();
}

void BattleMainUI::ShowPVPContaier()
{
    PVPContainer->SetAlpha(0);
    Engine::AlphaTween::Begin(PVPContainer->GetNode(), 0.5f, 1);
    PVPContainer->GetNode().FindChild("SkipButton")->SetActive(false);
    // One too many, because CountDownToSkip takes one off before it writes. The direct call shows
    // 6 at once, the repeated ones 5, 4 and so on, and the button appears with 0, about 6 seconds
    // after the start.
    pvpCountDown = PVP_COUNTDOWN_TIME + 1;
    CountDownToSkip();
    // Ends a countdown left from an earlier showing. Two at once would both lower pvpCountDown,
    // and the button would come too soon.
    StopRoutines("skip");
    CallLater(
        1, [this] { CountDownToSkip(); }, 1, "skip");
}

void BattleMainUI::CountDownToSkip()
{
    --pvpCountDown;
    auto& label = *PVPContainer->GetNode().FindChild("CountDownLabel")->Get<Engine::Label>();
    label.SetText(DescriptionFormatter::GetInstance().DescFormat("ui_pvp_skip_countDown", pvpCountDown));
    label.SetAlpha(pvpCountDown > 0 ? 1.0f : 0.0f);
    if (pvpCountDown <= 0)
    {
        // The routine repeats until it is stopped by its tag; left running, it would count on
        // below 0.
        StopRoutines("skip");
        PVPContainer->GetNode().FindChild("SkipButton")->SetActive(true);
    }
}

void BattleMainUI::ConfigTaskInfoContainer()
{
    const auto& texts = DescriptionFormatter::GetInstance();
    const auto& terms = BattleTerms::Of(GetBattle());
    TaskContainer->SetActive(false);
    TaskContainer->FindChild("Bg/Reward")
        ->Get<Engine::Label>()
        ->SetText(texts.DescFormat("ui_teamBattleEnd_coin"));
    // The amount is written only for lessons; in other battles the label keeps the text it had.
    if (terms.IsLesson())
    {
        TaskContainer->FindChild("Bg/Reward/RewardNum")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_xNumber", terms.GetLevel().TeachRewardNum));
    }
}

void BattleMainUI::ShowTaskInfoContainer(const std::string& desc, bool isPassMission)
{
    TaskContainer->SetActive(true);
    Node& text = *TaskContainer->FindChild("Bg/Label");
    text.Get<Engine::Label>()->SetText(desc);
    TaskContainer->FindChild("Bg/Reward")->SetActive(!isPassMission);
    // Once the mission is passed the reward is hidden and the text moves to the origin of its
    // parent "Bg". Otherwise its position isn't touched.
    if (isPassMission)
    {
        text.SetLocalPosition(Engine::Vector3(0));
    }
}

} // namespace Client
