/*
 * Brings a fighter's model in line with what his buffs do to him. The buff manager decides whether
 * he is frozen or held; the methods here read that and set the animator's speed and triggers. An
 * interruption is first checked against the skill's own rules, then carried out by
 * GetSkillInterruptedForce. Changes of model go through ChangeActorAvatar, whose callback gives
 * the buffs' looks and the right animation to the new model.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/base/Services.h"
#include "client/battle/MapTasks.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/BuffShow.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

/// What buffs make of a fighter's body: stunned, frozen, a sheep.
namespace TavGamePlay
{

using Client::Services;

// Only remembers the trigger; StartAbnormalAction fires it.
void Actor::AddAbnormalState(const std::string& actionName)
{
    abnormalActionName = actionName;
}

void Actor::StartAbnormalAction()
{
    Engine::Animator* animator = ActorAnimator();
    if (animator == nullptr)
    {
        return;
    }
    // Speed 0 holds the pose, so no trigger is set. The dead are let through, or they would stop
    // in the middle of falling.
    if (buffManager->IsFreeze() && !IsDead())
    {
        animator->speed = 0;
        return;
    }
    // A trigger stays set until a transition uses it; one left from an earlier state would end the
    // new one at once.
    animator->ResetTrigger("AbnormalEnd");
    if (!abnormalActionName.empty())
    {
        animator->ResetTrigger("Idle");
        animator->SetTrigger(abnormalActionName);
    }
}

void Actor::RemoveAbnormalState()
{
    Engine::Animator* animator = ActorAnimator();
    if (animator == nullptr)
    {
        return;
    }
    // Undoes only the halt of a freeze; another speed, such as the 2 of SetAnimatorSpeed, is kept.
    if (animator->speed == 0 && !buffManager->IsFreeze())
    {
        animator->speed = 1;
    }
    // The action ends as soon as he may attack or move again; while both are barred, another buff
    // still holds him.
    if (!buffManager->CanNotAttack() || !buffManager->CanNotMove())
    {
        animator->SetTrigger("AbnormalEnd");
    }
}

void Actor::GetSkillInterrupted()
{
    if (!CurrentSkill)
    {
        return;
    }
    const Client::SkillItem& item = *CurrentSkill->Item;
    if (!item.CanBeInterrupt)
    {
        // A skill that cannot be interrupted reports immunity only if it is sung or guided; a
        // quick one ignores the attempt silently.
        if (item.SingDuration > 0 || CurrentSkill->GuideDuration > 0)
        {
            Tell(News::Immune{static_cast<int>(Client::BuffEffectType::SkillInterrupt)});
        }
    }
    else if (CurrentSkill->CanbeInterruptByInterruptCount())
    {
        // The qualified name calls this class's own version, whatever a subclass may define.
        Actor::GetSkillInterruptedForce();
    }
}

void Actor::GetSkillInterruptedForce()
{
    // Reported before StopSkillAttack, while the current skill is still at hand. Without one, the
    // news, the stop and the hit animation follow all the same.
    if (CurrentSkill)
    {
        MapTasks::Of(GetBattle()).OnInterrupted(*CurrentSkill);
    }
    Tell(News::Interrupted{});
    StopSkillAttack();
    if (ActorAnimator() != nullptr)
    {
        ActorAnimator()->SetTrigger("BeHit");
    }
}

void Actor::ChangeActorToSheep(int heroId)
{
    const auto sheep = Client::StaticConfigManager::GetInstance().Find(
        &Client::StaticConfigManager::GetHeroItemByItemID, heroId);
    // An unknown hero id, or one without a character record, leaves the model as it is.
    if (!sheep || !sheep->CharacterItem)
    {
        return;
    }
    ChangeActorAvatar(sheep->CharacterItem->ModelURL);
    if (Avatar && Services::mainCamera) // it looks at the player
    {
        // The opposite of the camera's heading: at 30 he is turned to -150.
        Avatar->SetEuler({0, Services::mainCamera->GetEuler().y - 180, 0});
    }
}

void Actor::OnChangeSheepEnd()
{
    ChangeActorAvatar(Hero->CharacterItem->ModelURL);
}

void Actor::ChangeActorAvatar(const std::string& url)
{
    ChangeAvatar(url, true, [](Actor* self) { self->ChangeHeroAvatarCallBack(self); });
}

void Actor::ChangeHeroAvatarCallBack(Actor*)
{
    // The buffs' looks belonged to the old model, so each buff is told to deal with the new one.
    for (const auto& [key, buff] : buffManager->GetAllBuffs())
    {
        buff->GetShow().ChangeHeroCharacter();
    }
    Engine::Animator* const animator = ActorAnimator();
    // A new animator knows nothing of the death and must be told again.
    if (animator != nullptr && IsDead() && state == States::Dying)
    {
        animator->SetBool("Isdead", true);
    }
    else if (animator != nullptr && (state == States::Patrolling || state == States::InCheckPointBattle))
    {
        animator->Play("Idle"); // a new model arrives first, and hears no order to strike until it has
    }
}

void Actor::SetAnimatorSpeed()
{
    if (ActorAnimator() != nullptr)
    {
        // A switch between two speeds: 1 becomes 2, anything else becomes 1.
        ActorAnimator()->speed = ActorAnimator()->speed == 1 ? 2.0f : 1.0f;
    }
}

} // namespace TavGamePlay
