/*
 * Runs one skill button as a small state machine, from ready through cast and cooldown to the
 * hero's death and revival. InitSkillData binds the skill and resets the look; after that the
 * state changes through SetStatus, which restarts the timer that OnFrame reads. Reports on the
 * skill come in through OnSkillReady, OnSkillInCD and OnTriggerEnd, and news of silence, death and
 * birth through notifications. A tap goes through OnClick to ReleaseSkill, a tap on the heart
 * through a short guard to Revive. While the hero is dead, OnSkillReady and OnSkillInCD leave the
 * status alone.
 */
#include "client/hud/SkillButton.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/lmDebug.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Revivals.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/CountDownLabel.h"
#include "client/hud/HudColors.h"
#include "client/hud/HudTime.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/SkillItem.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/animation/RotationTween.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/KeyFocus.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/Table.h"

namespace Client
{

using TavGamePlay::Revivals;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

constexpr float ChargeInterval = 0.5f;
constexpr float LongestWait = 2; // for the server's word on a cast or a revival

} // namespace

void SkillButton::OnCreated()
{
    isInGuide = CoreBindLua::GetInstance().IsInGuide();
    auto& heart = Engine::EventListener::Get(ReviveBtn->GetNode());
    heart.onPress.Set<&SkillButton::OnHeartPressed>(*this);
    heart.onClick.Set<&SkillButton::OnHeartClicked>(*this);
}

void SkillButton::OnEnabled()
{
    CastButton::OnEnabled();
    auto& bus = NotificationCenter::GetInstance();
    bus.AddWhileOn<&SkillButton::OnSilence>(Events::SKILL_IS_SILENCE, *this);
    bus.AddWhileOn<&SkillButton::OnSilenceEnd>(Events::SKILL_SILENCE_END, *this);
    bus.AddWhileOn<&SkillButton::OnActorIsDead>(Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&SkillButton::OnActorIsBirth>(Events::ACTOR_IS_BIRTH, *this);
}

bool SkillButton::IsBigSkill() const
{
    return releaseType == SkillReleaseTypes::BigSkill;
}

void SkillButton::InitSkillData(Skill& newSkill)
{
    // Bind comes first: ShowCharges and ShowJob below read GetSkill and Owner, which must already
    // be those of the new skill.
    Bind(newSkill);
    status = SkillStatus::None;
    statusTime = 0;
    releaseType = newSkill.Item->ReleaseType;
    hasCharges = newSkill.Item->ReleaseCount > 1;
    ChargeUI->SetActive(hasCharges);
    ShowCharges();
    ShowJob();
    ChargeCDCover->SetAlpha(0);
    ReviveBtn->SetAlpha(0);
    hasHeart = false;
    AutoReviveObj->SetActive(false);
    skillTexture = SkillIcon->GetPictureTexture();
    heroTexture =
        Owner ? AssetLoader::LoadAsset<Engine::Texture>(Owner->Hero->CharacterItem->RoundIcon) : nullptr;
    isHeroShown = false;
    // This comes last, since DisableSkillButton may show the hero's face and the heart: it needs
    // the textures, and hasHeart must not be reset after it. It matters for a hero who is already
    // dead when his button is set up.
    if (Owner && Owner->IsDead())
    {
        DisableSkillButton();
    }
}

void SkillButton::ShowJob()
{
    const bool hasJob = IsBigSkill() && Owner;
    JobIcon->GetNode().SetActive(hasJob);
    if (hasJob)
    {
        JobIcon->SetSpriteName(Engine::Concat("heroType", Owner->Hero->CharacterItem->JobType));
    }
}

void SkillButton::ShowCharges()
{
    if (hasCharges)
    {
        ReleaseCount->SetText(Engine::ToText(GetSkill()->ReleaseCount));
    }
}

void SkillButton::ShowFace(bool isHero)
{
    SkillIcon->SetTexture(isHero ? heroTexture : skillTexture);
}

void SkillButton::PlayReadyEffect()
{
    ShowReadyEffect(IsBigSkill() ? "TavPrefabs/UI/BattleUI/big_skill_ready_effect.prefab"
                                 : "TavPrefabs/UI/BattleUI/small_skill_ready_effect.prefab");
}

// Each call restarts statusTime, even when the status stays the same, so the waits in OnFrame
// count from the last call. Statuses without a case here, such as Disable, InTrigger and
// WaitingToRevive, change nothing on screen.
void SkillButton::SetStatus(SkillStatus value)
{
    status = value;
    statusTime = 0;
    switch (status)
    {
    case SkillStatus::Ready:
        SkillCDCover->SetAlpha(0);
        ChargeCDCover->SetAlpha(0);
        // The flag serves small skills too: a cooldown sets it although their own icon stays. So
        // the effect plays when a cooldown ends, but not after the pause between two charges or
        // after a wait for the server that ran out.
        if (isHeroShown)
        {
            isHeroShown = false;
            ShowFace(false);
            PlayReadyEffect();
        }
        break;
    case SkillStatus::InInitCD:
    case SkillStatus::InCD:
        SkillCDCover->SetAlpha(IsBigSkill() ? 0.0f : 1.0f);
        if (!isHeroShown)
        {
            isHeroShown = true;
            ShowFace(IsBigSkill());
            // The turn into a cooldown plays the effect as well, but the first one, InInitCD,
            // passes without it.
            if (status == SkillStatus::InCD)
            {
                PlayReadyEffect();
            }
        }
        break;
    case SkillStatus::WaitingToCD:
        SkillCDCover->SetAlpha(1);
        break;
    case SkillStatus::InChargeCD:
        ChargeCDCover->SetAlpha(1);
        ChargeCDCover->SetFillAmount(1);
        break;
    default:
        break;
    }
}

void SkillButton::SetSkillButtonToReady()
{
    SkillCDCircle->SetFillAmount(0);
    SetStatus(SkillStatus::Ready);
}

void SkillButton::OnFrame()
{
    if (GetSkill() == nullptr)
    {
        return;
    }
    // Drawn before the time is added: statusTime is below ChargeInterval as long as the status is
    // InChargeCD, so the fill sinks from 1 without passing 0. After 0.2 seconds it is 0.6.
    ShowCoolDown();
    const float seconds = Engine::Time::Delta();
    if (status == SkillStatus::WaitingToCD || status == SkillStatus::InChargeCD)
    {
        statusTime += seconds;
        // Both waits end in Ready: half a second between charges, and two seconds for a cast that
        // got no answer, so that the button does not stay blocked for good.
        if (statusTime >= (status == SkillStatus::WaitingToCD ? LongestWait : ChargeInterval))
        {
            SetStatus(SkillStatus::Ready);
        }
    }
    // A revival without an answer falls back to Disable, where the heart can be offered again.
    // Once the hero lives this no longer runs, and the status is up to OnSkillReady or
    // OnSkillInCD.
    if (status == SkillStatus::WaitingToRevive && IsOwnerDead())
    {
        statusTime += seconds;
        if (statusTime >= LongestWait)
        {
            SetStatus(SkillStatus::Disable);
        }
    }
    ShowHeart();
    ShowAutoRevive();
}

void SkillButton::ShowCoolDown()
{
    switch (status)
    {
    case SkillStatus::Ready:
        if (hasCharges)
        {
            const bool isFull = GetSkill()->ReleaseCount >= GetSkill()->Item->ReleaseCount;
            ChargeCDCircle->SetFillAmount(isFull ? 0 : GetCoolDownShare());
        }
        break;
    case SkillStatus::InInitCD:
    case SkillStatus::InCD:
        SkillCDCircle->SetFillAmount(GetCoolDownShare());
        break;
    case SkillStatus::InChargeCD:
        ChargeCDCover->SetFillAmount((ChargeInterval - statusTime) / ChargeInterval);
        break;
    default:
        break;
    }
}

void SkillButton::OnClick()
{
    auto& scripts = CoreBindLua::GetInstance();
    const auto& local = Services::clientBattleManager;
    if (BattleTerms::Of(GetBattle()).IsTaught() && local && local->IsInTeachGuide)
    {
        scripts.TeacherBattleToGuideModeFunc.Try();
    }
    else if (isInGuide && scripts.IsInFirstBattleGuide())
    {
        scripts.IntoFirstBattleGuideModeFunc.Try();
    }
    const bool isUsable = status == SkillStatus::Ready || status == SkillStatus::InTrigger;
    if (isUsable && CanClick && GetSkill() != nullptr && Owner && !HudTime::IsPatrolling())
    {
        ReleaseSkill();
    }
}

void SkillButton::ReleaseSkill()
{
    if (Owner->IsTurnedOn(TavGamePlay::Actor::InCheckPointBattleState::MovingAroundTarget) &&
        !GetSkill()->Item->CanMoveAttack)
    {
        lmDebug::Log("Can not release skill when moving team");
        return;
    }
    if (Owner->CanNotCastSkill)
    {
        return;
    }
    // This must come before ChooseTarget: in this state the tap sets off what was already cast,
    // and no new target is wanted.
    if (status == SkillStatus::InTrigger)
    {
        Post(Events::START_DETONATE_WARHEAD);
        return;
    }
    if (ChooseTarget())
    {
        Post(Events::SKILL_RELEASED);
        // Until the server has answered, the button must not stay Ready, or further taps would be
        // taken as new casts. A battle on the device has nobody to wait for.
        if (!BattleTerms::Of(GetBattle()).IsClientBattle())
        {
            SetStatus(SkillStatus::WaitingToCD);
        }
    }
}

/// What still happens to a fallen hero's skill leaves the button to his revival.
bool SkillButton::IsOwnerDead() const
{
    return Owner && Owner->IsDead();
}

void SkillButton::OnSkillReady()
{
    ShowCharges();
    if (!IsOwnerDead())
    {
        SetStatus(SkillStatus::Ready);
    }
}

void SkillButton::OnSkillInCD(float seconds, bool isFirst)
{
    ShowCharges();
    if (IsOwnerDead())
    {
        return;
    }
    if (GetSkill()->Item->CanTrigger && !isFirst) // before the first cast nothing waits to be set off
    {
        SetStatus(SkillStatus::InTrigger);
        TriggerParticleFx->SetActive(true);
    }
    else if (GetSkill()->ReleaseCount < 1)
    {
        ChargeCDCircle->SetFillAmount(0);
        SkillCDCircle->SetAlpha(1);
        SkillCDCircle->SetFillAmount(1);
        SetStatus(isFirst ? SkillStatus::InInitCD : SkillStatus::InCD);
    }
    else
    {
        // Charges remain, for example 2 of 3 after one cast: the next may go after half a second,
        // and that interval replaces the seconds passed in for the countdown.
        SetStatus(SkillStatus::InChargeCD);
        seconds = ChargeInterval;
    }
    StartCountDown(seconds);
}

void SkillButton::OnTriggerEnd()
{
    // The check keeps a late call from pulling a dead hero's button out of Disable.
    if (status == SkillStatus::InTrigger)
    {
        SetStatus(SkillStatus::InCD);
    }
}

void SkillButton::OnSilence(Engine::Object*, Arguments* arguments)
{
    // Notices about other fighters arrive here as well, so each handler first asks whether its own
    // is meant. Silence is only a cover on top; status and cooldown run on beneath it.
    if (IsMyActor(*arguments))
    {
        SlienceCover->SetAlpha(1);
    }
}

void SkillButton::OnSilenceEnd(Engine::Object*, Arguments* arguments)
{
    if (IsMyActor(*arguments))
    {
        SlienceCover->SetAlpha(0);
    }
}

void SkillButton::OnActorIsDead(Engine::Object*, Arguments* arguments)
{
    if (IsMyActor(*arguments))
    {
        DisableSkillButton();
        ClearHint();
    }
}

void SkillButton::OnActorIsBirth(Engine::Object*, Arguments* arguments)
{
    if (!IsMyActor(*arguments))
    {
        if (Revivals::Of(GetBattle()).isOffered) // each one makes the next dearer
        {
            ShowReviveDisplay();
        }
        return;
    }
    // Takes back what DisableSkillButton drew. hasHeart must be cleared with it, or ShowHeart
    // would go on setting the heart and DisableCover in each frame. The status is not touched
    // here.
    CanClick = true;
    SkillCDCircle->SetAlpha(1);
    DisableCover->SetAlpha(0);
    ReviveBtn->SetAlpha(0);
    hasHeart = false;
    ChargeCDCircle->SetAlpha(1);
    ChargeCDCover->SetAlpha(0);
    AutoReviveObj->SetActive(false);
}

void SkillButton::DisableSkillButton()
{
    // The status comes first, because ShowReviveDisplay returns unless it is Disable, and
    // ShowHeart shows the heart in no other. SetStatus draws nothing for it, so circles and covers
    // are set by hand below.
    SetStatus(SkillStatus::Disable);
    if (CountDownWidget)
    {
        CountDownWidget->StopCountDown();
    }
    ChargeCDCircle->SetAlpha(0);
    ChargeCDCover->SetAlpha(0);
    SkillCDCircle->SetAlpha(0);
    SkillCDCover->SetAlpha(0);
    DisableCover->SetAlpha(1);
    // Only the button of the big skill offers the heart, so a hero with two buttons has one heart.
    hasHeart = IsBigSkill() && Revivals::Of(GetBattle()).isOffered;
    if (hasHeart)
    {
        heartSince = Engine::Time::UnscaledNow();
        ShowReviveDisplay();
        ShowHeart();
        return;
    }
    ShowAutoRevive();
}

/// With its price, while a tap on it brings him back.
void SkillButton::ShowHeart()
{
    if (hasHeart)
    {
        const bool isFelt =
            status == SkillStatus::Disable && Owner && Revivals::Of(GetBattle()).IsPossible(*Owner);
        ReviveBtn->SetAlpha(isFelt ? 1.0f : 0.0f);
        DisableCover->SetAlpha(isFelt ? 0.0f : 1.0f);
        const bool isReached = isFelt && !Engine::KeyFocus::IsCovered(ReviveBtn->GetNode());
        // The clock is set back in each frame in which the heart cannot be reached, so the guard
        // counts from the moment it can. If a panel covers it until second 10, a tap at 10.3 is
        // refused and one at 10.6 counts.
        heartSince = isReached ? heartSince : Engine::Time::UnscaledNow();
    }
}

/// It comes by itself to where the player taps the skill: what he presses just then costs him nothing.
bool SkillButton::IsHeartMeant() const
{
    constexpr double guarded = 0.5; // seconds, as for panels that come unasked
    return Engine::Time::UnscaledNow() - heartSince >= guarded;
}

void SkillButton::OnHeartPressed(Engine::Node&, bool)
{
    if (!IsHeartMeant())
    {
        // Pressed 0.4 seconds after the heart came and let go at 0.9, the click would pass the
        // test in OnHeartClicked if it were not cancelled here.
        Engine::InterfaceCamera::CancelClick(); // however slow the finger is
    }
}

void SkillButton::OnHeartClicked(Engine::Node& heart)
{
    if (IsHeartMeant()) // a key clicks without a press
    {
        OnClickReviveBtn(heart);
    }
}

int SkillButton::GetRevivePrice(bool isReviveCoin) const
{
    return Revivals::Of(GetBattle()).GetPrice(isReviveCoin);
}

void SkillButton::ShowReviveDisplay()
{
    if (status != SkillStatus::Disable || !IsBigSkill())
    {
        return;
    }
    if (!isHeroShown)
    {
        isHeroShown = true;
        ShowFace(true);
    }
    const TavGamePlay::Revivals::Price price = Revivals::Of(GetBattle()).GetPrice();
    ReviveCostCoin->GetNode().SetActive(price.isInCoins);
    ReviveCostDiamond->GetNode().SetActive(!price.isInCoins);
    const auto& texts = DescriptionFormatter::GetInstance();
    ReviveCostLabel->SetText(price.amount == 0 ? texts.DescFormat("ui_free")
                                               : texts.DescFormat("ui_xNumber", price.amount));
    ReviveCostLabel->SetColor(price.canBePaid ? HudColors::White : HudColors::Red);
    ReviveTable->Reposition();
}

void SkillButton::OnClickReviveBtn(Engine::Node&)
{
    if (status != SkillStatus::Disable || !Owner || !Revivals::Of(GetBattle()).IsPossible(*Owner))
    {
        return;
    }
    const TavGamePlay::Revivals::Price price = Revivals::Of(GetBattle()).GetPrice();
    const auto& texts = DescriptionFormatter::GetInstance();
    if (!price.canBePaid)
    {
        UIManager::ShowTextTip(texts.DescFormat("ui_canNotRevive_tip"));
    }
    else if (price.isInCoins || price.amount == 0)
    {
        Revive();
    }
    else
    {
        // The button may be gone when the player answers, so the question holds a Ref that can be
        // tested, not the bare pointer.
        const Engine::Ref self(this);
        // The hold lives on in the copy that confirm captures; without that the clock would be let
        // go at the end of this function.
        const auto pause =
            TavGamePlay::BattleClock::Of(GetBattle()).Hold(); // for as long as the question is there
        const std::string& name = Owner->Hero->CharacterItem->Name;
        UIManager::Ask({.text = texts.DescFormat("ui_costDiamondRevive_tip", price.amount, name),
                        .confirm =
                            [self, pause]
                        {
                            if (self)
                            {
                                self->Revive();
                            }
                        },
                        .isOpen = [self] { return self && self->CanRevive(); }});
    }
}

/// Much can have happened before the player confirmed it.
bool SkillButton::CanRevive() const
{
    return status == SkillStatus::Disable && Owner && Revivals::Of(GetBattle()).CanBuy(*Owner);
}

void SkillButton::Revive()
{
    if (CanRevive())
    {
        // The status changes before Buy: if the hero came back within that call, setting it
        // afterwards would overwrite a newer status. It also keeps a second call from buying
        // twice, since CanRevive asks for Disable.
        SetStatus(SkillStatus::WaitingToRevive);
        Revivals::Of(GetBattle()).Buy(*Owner);
    }
}

void SkillButton::ShowAutoRevive()
{
    const auto left = Owner && IsBigSkill() ? Revivals::Of(GetBattle()).GetTimeUntil(*Owner) : std::nullopt;
    // Replay belongs to the switching on only; called in every frame, it would keep starting the
    // turn from the beginning. The number below is renewed each time.
    if (left && !AutoReviveObj->IsActive())
    {
        AutoReviveObj->SetActive(true);
        AutoReviveTweenRotation->Replay();
    }
    if (left)
    {
        AutoReviveLeftTime->SetText(Engine::ToText(Engine::ToInt(*left)));
    }
}

} // namespace Client

DESCRIBE(Client::SkillButton, Client::CastButton)
{
    Field("ReviveBtn", &Self::ReviveBtn);
    Field("ReviveTable", &Self::ReviveTable);
    Field("ReviveCostCoin", &Self::ReviveCostCoin);
    Field("ReviveCostDiamond", &Self::ReviveCostDiamond);
    Field("ReviveCostLabel", &Self::ReviveCostLabel);
    Field("AutoReviveObj", &Self::AutoReviveObj);
    Field("AutoReviveTweenRotation", &Self::AutoReviveTweenRotation);
    Field("AutoReviveLeftTime", &Self::AutoReviveLeftTime);
    Field("ChargeUI", &Self::ChargeUI);
    Field("ReleaseCount", &Self::ReleaseCount);
    Field("ChargeCDCircle", &Self::ChargeCDCircle);
    Field("ChargeCDCover", &Self::ChargeCDCover);
    Enum<Self::SkillStatus>("SkillStatus", {{"None", Self::SkillStatus::None},
                                            {"Ready", Self::SkillStatus::Ready},
                                            {"InInitCD", Self::SkillStatus::InInitCD},
                                            {"WaitingToCD", Self::SkillStatus::WaitingToCD},
                                            {"InCD", Self::SkillStatus::InCD},
                                            {"InChargeCD", Self::SkillStatus::InChargeCD},
                                            {"InTrigger", Self::SkillStatus::InTrigger},
                                            {"Disable", Self::SkillStatus::Disable},
                                            {"WaitingToRevive", Self::SkillStatus::WaitingToRevive}});
    Property("Status", &Self::GetStatus);
    Method("InitSkillData", &Self::InitSkillData);
    Method("SetStatus", &Self::SetStatus);
    Method("SetSkillButtonToReady", &Self::SetSkillButtonToReady);
    Method("DisableSkillButton", &Self::DisableSkillButton);
    Method("GetRevivePrice", &Self::GetRevivePrice);
    Method("Revive", &Self::Revive);
    Method("OnClick", &Self::OnClick);
    // Called by name, this makes the same checks of status and owner as a tap, but not the
    // half-second guard, which sits in OnHeartClicked.
    Method("OnClickReviveBtn", &Self::OnClickReviveBtn);
}
