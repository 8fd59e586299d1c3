/*
 * Runs the bar over a fighter's head. Bars are used again for other fighters, so InitStatusBarInfo
 * must come first: it binds the actor, clears what the last one left and picks the player's or the
 * enemy's set of bars. After that OnFrame decides each frame whether the bar is seen, a bar of
 * type Time runs down by itself, and one of type HP is redrawn when SetSheildProgressValue is
 * called. The bar also carries the mark of a fighter who can be chosen, and hands a tap on it to
 * TargetChoice.
 */
#include "client/hud/HeroStatusInfoBar.h"
#include "client/actors/Actor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/EnemyHero.h"
#include "client/heroes/Hero.h"
#include "client/records/LevelRecords.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/TouchBox.h"

namespace TavGamePlay
{

using Client::Services;
using TavGamePlay::TargetChoice;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

/// Who joins fights before he has landed, and nobody sees him yet.
bool IsFlat(const Actor& actor)
{
    // A fighter without an avatar does not count as flat.
    return actor.Avatar && actor.Avatar->GetLocalScale().x == 0;
}

} // namespace

void HeroStatusInfoBar::OnCreated()
{
    // The slots are set up once here; InitStatusBarInfo only clears them for each new fighter.
    InitBuffIcon();
    if (SpellSheildBar)
    {
        SpellSheildBar->SetAlpha(0);
    }
    SetSelectFlagState(false);
    Engine::EventListener::Get(GetNode()).onClick.Set<&HeroStatusInfoBar::OnSelectFlagClicked>(*this);
    // Out of sight until somebody takes the bar and sets it up.
    GetNode().SetLocalScale(Engine::Vector3(0));
}

void HeroStatusInfoBar::OnEnabled()
{
    auto& bus = NotificationCenter::GetInstance();
    bus.AddWhileOn<&HeroStatusInfoBar::OnShowBattleUI>(Events::SHOW_BATTLE_UI, *this);
    bus.AddWhileOn<&HeroStatusInfoBar::OnHideBattleUI>(Events::HIDE_BATTLE_UI, *this);
}

void HeroStatusInfoBar::InitStatusBarInfo(Actor& newActor, StatusBarType newType, float seconds)
{
    actor = &newActor;
    type = newType;
    survivalTime = seconds;
    // Together with `seconds` this starts a Time bar afresh; otherwise it would go on from the
    // last fighter's time.
    usedTime = 0;
    isInterfaceShown = true;
    SetSelectFlagState(false);
    Widget->SetAlpha(1);
    buffs.Clear();

    const bool isMine = newActor.Side == Client::BattleSide::Player;
    // All six are hidden, not just those of the other side, because the bar may have served either
    // side before. The chosen set is shown again below.
    for (const auto& bar : {PlayerHPBar, PlayerSheildBar, PlayerSuckCureSheildBar, EnemyHPBar, EnemySheildBar,
                            EnemySuckCureSheildBar})
    {
        bar->SetAlpha(0);
    }
    bars = isMine
               ? Client::HealthBars{PlayerHPBar.Get(), PlayerSheildBar.Get(), PlayerSuckCureSheildBar.Get()}
               : Client::HealthBars{EnemyHPBar.Get(), EnemySheildBar.Get(), EnemySuckCureSheildBar.Get()};
    const auto enemy = std::dynamic_pointer_cast<Client::EnemyHero>(newActor.Hero);
    // The flag needs an enemy whose map entry has a difficulty of at least 1. A fighter on the
    // player's side never gets it.
    const bool isHard = !isMine && enemy && enemy->MapEnemyItem && enemy->MapEnemyItem->DifficultLevel >= 1;
    DifficultEnemyFlag->SetAlpha(isHard ? 1.0f : 0.0f);
    ShowTeamNumber();

    // A boss's health and buff icons stay hidden here; FighterDisplay sends his buffs to the
    // battle panel instead.
    const float shown = IsBoss() ? 0.0f : 1.0f;
    bars.health->SetAlpha(shown);
    if (auto* icons = BuffIconGrid->Get<Engine::Widget>())
    {
        icons->SetAlpha(shown);
    }
    // Comes last, since it needs `actor`, `type` and `bars` to be set. It also gives the shields
    // their alpha back if there is something in them.
    SetSheildProgressValue();
}

void HeroStatusInfoBar::ShowTeamNumber() const
{
    const bool isShared = Client::BattleTerms::Of(actor->GetBattle()).type == BattleTypes::MPVE;
    // The manager is asked only in fights of type MPVE. Zero stands for no number, which leaves
    // the label empty and transparent.
    const int number = isShared ? Services::serverBattleManager->GetTeamNumber(*actor) : 0;
    TeamNumber->SetText(number != 0 ? Engine::ToText(number) : "");
    TeamNumber->SetAlpha(number != 0 ? 1.0f : 0.0f);
}

bool HeroStatusInfoBar::IsBoss() const
{
    return actor && actor->GetNode().GetTag() == Client::Tags::Boss;
}

void HeroStatusInfoBar::SetSheildProgressValue()
{
    // A Time bar uses its health bar for the time left, so health must not overwrite it. A boss is
    // left out because his bars are hidden here.
    if (actor && actor->Hero && type == StatusBarType::HP && !IsBoss())
    {
        bars.Show(*actor->Hero);
    }
}

void HeroStatusInfoBar::OnFrame()
{
    if (!actor)
    {
        // Hiding is done by scale alone, so the component stays on and can show itself again.
        GetNode().SetLocalScale(Engine::Vector3(0));
        return;
    }
    bool isShown =
        isInterfaceShown && actor->GetState() == Actor::States::InCheckPointBattle && !IsFlat(*actor);
    // A Time bar goes by the fighter's life alone: neither the hidden interface nor his state
    // counts for it.
    if (type == StatusBarType::Time)
    {
        isShown = !actor->IsDead();
        SetTimeProgressValue();
    }
    GetNode().SetLocalScale(Engine::Vector3(isShown ? 1.0f : 0.0f));
}

void HeroStatusInfoBar::InitBuffIcon()
{
    buffs.Init(*BuffIconGrid, Client::BuffIconSlots::Order::NewestFirst);
}

void HeroStatusInfoBar::ConfigTimeProgress()
{
    GetNode().SetLocalScale(Engine::Vector3(1));
    // Takes the enemy's bar whichever side the fighter is on. InitStatusBarInfo sets `bars` anew,
    // so this has to come after it.
    bars.health = EnemyHPBar.Get();
}

void HeroStatusInfoBar::SetTimeProgressValue()
{
    if (bars.health != nullptr)
    {
        // With 10 seconds in all and 2.5 used, the bar stands at 0.75. Without a lifetime it shows
        // 0 and nothing is divided by zero.
        bars.health->SetValue(survivalTime > 0 ? 1 - usedTime / survivalTime : 0);
    }
    // Added after the value is set, so the first frame shows a full bar.
    usedTime += Engine::Time::Delta();
}

void HeroStatusInfoBar::HPDisplay(bool isShown)
{
    // The flag is what lasts. The scale only takes effect at once, until the next OnFrame weighs
    // the fighter's state as well.
    isInterfaceShown = isShown;
    GetNode().SetLocalScale(Engine::Vector3(isShown ? 1.0f : 0.0f));
}

void HeroStatusInfoBar::SetSelectFlagState(bool isOn)
{
    // The bounce starts only when the mark goes on, so repeated calls with `true` do not restart
    // it.
    if (isOn && !isMarked)
    {
        if (auto* bounce = CanSelectFlag->Get<Engine::PositionTween>())
        {
            bounce->Replay();
        }
    }
    isMarked = isOn;
    CanSelectFlag->SetAlpha(isOn ? 1.0f : 0.0f);
    if (auto* touch = Get<Engine::TouchBox>())
    {
        touch->SetEnabled(isOn); // else fingers that turn the team would get stuck here
    }
}

void HeroStatusInfoBar::OnSelectFlagClicked(Engine::Node&)
{
    if (!actor || !actor->CanBeChoosed)
    {
        return;
    }
    auto& choice = TargetChoice::Of(actor->GetBattle());
    // A tap ends the choice with this fighter only while a choice is open and not guided;
    // otherwise it does nothing.
    if (choice.isOn && !choice.isGuided)
    {
        choice.End(actor.Get());
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::HeroStatusInfoBar, Engine::Component)
{
    Field("Widget", &Self::Widget);
    Field("PlayerHPBar", &Self::PlayerHPBar);
    Field("PlayerSheildBar", &Self::PlayerSheildBar);
    Field("PlayerSuckCureSheildBar", &Self::PlayerSuckCureSheildBar);
    Field("EnemyHPBar", &Self::EnemyHPBar);
    Field("EnemySheildBar", &Self::EnemySheildBar);
    Field("EnemySuckCureSheildBar", &Self::EnemySuckCureSheildBar);
    Field("SpellSheildBar", &Self::SpellSheildBar);
    Field("CanSelectFlag", &Self::CanSelectFlag);
    Field("BuffIconGrid", &Self::BuffIconGrid);
    Field("DifficultEnemyFlag", &Self::DifficultEnemyFlag);
    Field("TeamNumber", &Self::TeamNumber);
    Enum<Self::StatusBarType>("StatusBarType", {{"None", Self::StatusBarType::None},
                                                {"HP", Self::StatusBarType::HP},
                                                {"Time", Self::StatusBarType::Time}});
    Method("InitStatusBarInfo", &Self::InitStatusBarInfo);
    Method("SetHPProgressValue", &Self::SetHPProgressValue);
    Method("SetSheildProgressValue", &Self::SetSheildProgressValue);
    Method("HPDisplay", &Self::HPDisplay);
    Method("SetSelectFlagState", &Self::SetSelectFlagState);
    // Scripts pass a fourth value, which is taken and ignored; the same goes for the flag of
    // RemoveBuffIcon.
    Method(
        "ShowBuffIcon",
        +[](Self& self, int buffId, const std::string& path, float) { self.ShowBuffIcon(buffId, path); });
    Method(
        "RemoveBuffIcon", +[](Self& self, int buffId, bool) { self.RemoveBuffIcon(buffId); });
    Method("RemoveUsedIconTexture", &Self::RemoveUsedIconTexture);
    Method("InitBuffIcon", &Self::InitBuffIcon);
    Method("ConfigTimeProgress", &Self::ConfigTimeProgress);
    Method("SetTimeProgressValue", &Self::SetTimeProgressValue);
    // A second name for the same redraw, so scripts may use either.
    Method("RefreshHPProgressUI", &Self::SetSheildProgressValue);
    Method(
        "SetHPDisplay", +[](Self&) {}); // for scripts that still call it
}
