/*
 * Shows one skill of the team as a button and casts it on a click. The status decides what is
 * drawn and what a click does: Ready casts, InTrigger asks for the warhead to be detonated, and
 * the other states ignore it. Notices about the cool-down, the end of the trigger and disabling
 * move the status, while the fixed step only redraws the circle.
 */
#include "client/hud/ArtifactSkillButton.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/base/lmDebug.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/hud/CountDownLabel.h"
#include "client/hud/HudTime.h"
#include "client/records/SkillItem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavNotification::Events;

void ArtifactSkillButton::OnEnabled()
{
    CastButton::OnEnabled();
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&ArtifactSkillButton::OnSkillDisable>(
        Events::SKILL_IS_DISABLE, *this);
}

void ArtifactSkillButton::InitSkillData(Skill& newSkill)
{
    Bind(newSkill);
    // Set directly and not through SetStatus; None would leave the cover as it is anyway. Clicks
    // are ignored until a notice brings a usable status.
    status = SkillStatus::None;
}

void ArtifactSkillButton::RefreshActor()
{
    CastButton::RefreshActor();
    // The base class finds the actor first. One that is not a TeamSoulActor becomes null here, so
    // OnClick casts nothing for it.
    Owner = dynamic_cast<TavGamePlay::TeamSoulActor*>(Owner.Get());
}

void ArtifactSkillButton::SetStatus(SkillStatus value)
{
    status = value;
    // Runs each time Ready is set, even if the button was ready before.
    if (status == SkillStatus::Ready)
    {
        ShowReadyEffect("TavPrefabs/UI/BattleUI/big_skill_ready_effect.prefab");
    }
    // None and InTrigger leave the cover as the status before them had it.
    if (status != SkillStatus::None && status != SkillStatus::InTrigger)
    {
        const bool isCoolingDown = status == SkillStatus::InInitCD || status == SkillStatus::InCD;
        SkillCDCover->SetAlpha(isCoolingDown ? 1.0f : 0.0f);
    }
}

void ArtifactSkillButton::OnFixedStep()
{
    if (status == SkillStatus::InInitCD || status == SkillStatus::InCD)
    {
        SkillCDCircle->SetFillAmount(GetCoolDownShare());
    }
}

void ArtifactSkillButton::OnClick()
{
    const bool isUsable = status == SkillStatus::Ready || status == SkillStatus::InTrigger;
    if (!isUsable || !CanClick || GetSkill() == nullptr || HudTime::IsPatrolling())
    {
        return;
    }
    if (status == SkillStatus::InTrigger)
    {
        lmDebug::Log("神器技能二次点击");
        Post(Events::START_DETONATE_WARHEAD);
        return;
    }
    // Without a target the click ends here, and the skill stays ready.
    if (!ChooseTarget())
    {
        return;
    }
    // In a server battle the button only announces the cast; in a client battle the soul casts the
    // skill itself.
    if (!BattleTerms::Of(GetBattle()).IsClientBattle())
    {
        Post(Events::SKILL_RELEASED);
    }
    else if (auto* soul = dynamic_cast<TavGamePlay::TeamSoulActor*>(Owner.Get()))
    {
        soul->CastSkill(*GetSkill(), nullptr);
    }
}

void ArtifactSkillButton::OnSkillInCD(float seconds, bool isFirst)
{
    SkillCDCircle->SetAlpha(1);
    DisableCover->SetAlpha(0);
    // After a cast, a skill that can be triggered waits for a second click while its time already
    // counts down. The first cool-down of a battle follows no cast, so there is nothing to trigger
    // then.
    if (GetSkill()->Item->CanTrigger && !isFirst)
    {
        SetStatus(SkillStatus::InTrigger);
        TriggerParticleFx->SetActive(true);
    }
    else
    {
        // Full at once, as the share is not drawn before the next fixed step.
        SkillCDCircle->SetFillAmount(1);
        SetStatus(isFirst ? SkillStatus::InInitCD : SkillStatus::InCD);
    }
    StartCountDown(seconds);
}

void ArtifactSkillButton::OnTriggerEnd()
{
    // Only a waiting button moves on, so a late notice cannot overwrite Ready or Disable.
    if (status == SkillStatus::InTrigger)
    {
        SetStatus(SkillStatus::InCD);
    }
}

void ArtifactSkillButton::OnSkillDisable(Engine::Object*, Arguments* arguments)
{
    // The event concerns one skill but reaches the other buttons too.
    if (IsMine(*arguments))
    {
        SkillCDCircle->SetAlpha(0);
        DisableCover->SetAlpha(1);
        SetStatus(SkillStatus::Disable);
        if (CountDownWidget)
        {
            CountDownWidget->StopCountDown();
        }
    }
}

} // namespace Client

DESCRIBE(Client::ArtifactSkillButton, Client::CastButton)
{
    Enum<Self::SkillStatus>("SkillStatus", {{"None", Self::SkillStatus::None},
                                            {"Ready", Self::SkillStatus::Ready},
                                            {"InInitCD", Self::SkillStatus::InInitCD},
                                            {"InCD", Self::SkillStatus::InCD},
                                            {"InTrigger", Self::SkillStatus::InTrigger},
                                            {"Disable", Self::SkillStatus::Disable}});
    Property("Status", &Self::GetStatus);
    Method("InitSkillData", &Self::InitSkillData);
    Method("SetStatus", &Self::SetStatus);
    Method("OnClick", &Self::OnClick);
}
