/*
 * Turns taps on a button into lost shield points and damage. Init ties the button to a fighter and
 * must run before a tap has any effect. Each tap then takes one point, hurts the carrier and sets
 * off an animation. The tap that uses up the shield interrupts the buffs waiting for that, which
 * may remove the button's own target in the middle of the tap.
 */
#include "client/skills/buffs/ClickButtonSkillBehaviour.h"
#include "client/actors/Actor.h"
#include "client/base/NotificationCenter.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Hero.h"
#include "client/records/BuffEnums.h"
#include "client/render/camera/UIFollowTarget.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"

namespace TavGamePlay
{

void ClickButtonSkillBehaviour::OnEnabled()
{
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&ClickButtonSkillBehaviour::OnFightOver>(
        TavNotification::Events::BATTLE_IS_END, *this);
}

/// The shield may outlive the fight, but its button has nothing to do on the panel that ends it.
void ClickButtonSkillBehaviour::OnFightOver(Engine::Object*, TavNotification::TavEventArgs*)
{
    GetNode().SetActive(false);
}

void ClickButtonSkillBehaviour::Init(Actor& shielded, Actor* caster)
{
    carrier = shielded;
    attacker = caster;
    // A copy: taps count down here and leave the numbers in the hero as they are.
    shieldData = shielded.Hero->ClickShieldData;
    canClick = true;
    SetProgressBarValue();
    if (Words)
    {
        Words->SetText(Client::DescriptionFormatter::GetInstance().DescFormat("ui_tapShield"));
    }
    if (auto* follower = Get<Client::UIFollowTarget>())
    {
        follower->Follow(shielded.GetActorPart(Client::ComponentLocator::Locators::Body));
    }
}

void ClickButtonSkillBehaviour::OnClickButton()
{
    if (!canClick || !carrier)
    {
        return;
    }
    const Engine::Ref<Actor> hit = carrier; // the end of the shield takes the button away
    RefreshShieldValue();
    HandleDamage();
    if (hit && hit->ActorAnimator() != nullptr)
    {
        hit->ActorAnimator()->SetTrigger("BeClicked");
    }
}

void ClickButtonSkillBehaviour::RefreshShieldValue()
{
    // With 3 points the third tap reaches 0. Taps are refused before the buffs are interrupted, so
    // one that comes in during the interruption does not count again.
    if (--shieldData.ShieldValue <= 0)
    {
        canClick = false;
        carrier->GetBuffManager()->InterruptBuffsByType(
            Client::InterruptBuffType::Interrupt_By_Click_Shield_Zero);
    }
    SetProgressBarValue();
}

/// Grows with what the shielded one has now.
void ClickButtonSkillBehaviour::HandleDamage()
{
    // Asked again, because the interruption in RefreshShieldValue may have cleared the reference
    // since OnClickButton looked.
    if (carrier)
    {
        // The damage of a tap is from the button's copy, but the growth is read from the hero at
        // each tap: 40 with a growth of 0.5 gives 60.
        float damage = shieldData.ClickDamage * (1 + carrier->Hero->ClickShieldData.DamageGrow);
        carrier->GetDamage(damage, attacker.Get(), DamageResultTypes::Normal, Client::BuffEffectType::None);
    }
}

void ClickButtonSkillBehaviour::SetProgressBarValue()
{
    if (ProgressBar)
    {
        // Both are made floats first, so 3 of 12 gives 0.25 and not 0. A maximum of 0 shows an
        // empty bar instead of dividing by it.
        ProgressBar->SetValue(shieldData.MaxShieldValue > 0
                                  ? static_cast<float>(shieldData.ShieldValue) /
                                        static_cast<float>(shieldData.MaxShieldValue)
                                  : 0);
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ClickButtonSkillBehaviour, Engine::Component)
{
    Field("ProgressBar", &Self::ProgressBar);
    Field("Words", &Self::Words);
    Method("OnClickButton", &Self::OnClickButton);
}
