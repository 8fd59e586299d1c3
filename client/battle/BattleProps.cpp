/*
 * Moves the props of a battle scene: a boss held at a fixed angle, a summoning boss that attacks
 * the air from time to time, a gear that follows the turning of its node, and animators grouped by
 * section of the level. The first and the third act only while a battle runs. The section
 * animators share one speed rule: Freeze stops them at 0, and Pull or Rewind must set 1 again
 * before they can move. Play starts a section and leaves the waiting to its caller, whereas
 * PlayAll waits by itself.
 */
#include "client/battle/BattleProps.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Tags.h"
#include "client/heroes/BattleTerms.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

namespace
{

bool IsBattleRunning()
{
    return Client::BattleTerms::Get().type != BattleTypes::None;
}

// Entries without an animator are skipped, so a list may have gaps.
void Pull(const std::vector<AnimatorData>& list)
{
    for (const AnimatorData& one : list)
    {
        if (one.Anim)
        {
            // Freeze may have left the speed at 0, and a trigger alone wouldn't get the animator
            // moving again.
            one.Anim->speed = 1;
            one.Anim->SetTrigger(one.Trigger);
        }
    }
}

} // namespace

/// After everybody who may have turned it.
void BossRotationController::OnLateFrame()
{
    if (IsBattleRunning())
    {
        // Writes all three angles, so any tilt is removed along with the turn.
        GetNode().SetEuler({0, RotationEulerY, 0});
    }
}

void BossSummonAnimationController::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&BossSummonAnimationController::OnActorIsDead>(TavNotification::Events::ACTOR_IS_DEAD,
                                                                  *this);
    bus.AddWhileOn<&BossSummonAnimationController::OnPlayAgain>(TavNotification::Events::PLAY_AGAIN, *this);
}

/// Only seen: the fight's own chances must not depend on it.
float BossSummonAnimationController::DrawInterval()
{
    return Engine::Random::Look(3, 10);
}

void BossSummonAnimationController::OnStarted()
{
    timer = 0;
    // Drawn at the start too; the first attack thus comes after 3 to 10 seconds and not at once.
    interval = DrawInterval();
}

void BossSummonAnimationController::OnFrame()
{
    timer += Engine::Time::Delta();
    if (timer < interval)
    {
        return;
    }
    // Begins the next wait even if the node has no animator.
    timer = 0;
    interval = DrawInterval();
    if (auto* animator = Get<Engine::Animator>())
    {
        animator->SetTrigger("Attack01");
    }
}

void BossSummonAnimationController::OnActorIsDead(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    auto* animator = Get<Engine::Animator>();
    // Goes by the tag alone: the death of whichever actor is tagged Boss counts.
    if (animator != nullptr && arguments->Data.Get(TavNotification::EventKeys::Tag) == Client::Tags::Boss)
    {
        animator->SetBool("Isdead", true);
    }
}

void BossSummonAnimationController::OnPlayAgain(Engine::Object*, TavNotification::TavEventArgs*)
{
    if (auto* animator = Get<Engine::Animator>())
    {
        // Takes back what the boss's death set, so that the replay begins with a living one.
        animator->SetBool("Isdead", false);
        animator->SetTrigger("Idle");
    }
}

void GargoyleAnimationController::OnStarted()
{
    // Without this the first comparison would take the node's starting angle for a turn.
    oldYaw = GetNode().GetEuler().y;
}

void GargoyleAnimationController::OnFrame()
{
    // The flag is used up by the comparison, and only during a battle. Frames without a step are
    // passed over; the unchanged angle would otherwise read as standing still and stop the gear.
    if (!IsBattleRunning() || !std::exchange(hasStepped, false))
    {
        return;
    }
    const float yaw = GetNode().GetEuler().y;
    // Old angle minus new, so a growing angle gives a negative turn. From 10 to 30 is -20,
    // clockwise. Across the full circle the sign flips: from 350 to 10 is 340, above 180 and
    // therefore clockwise as well. Exactly 0 or 180 counts as no turn.
    const float turn = std::exchange(oldYaw, yaw) - yaw;
    const bool isAnticlockwise = turn < -180 || (turn > 0 && turn < 180);
    const bool isClockwise = turn > 180 || (turn < 0 && turn > -180);
    Show(isAnticlockwise ? RotateType::AntiClockwise
         : isClockwise   ? RotateType::Clockwise
                         : RotateType::None);
}

void GargoyleAnimationController::Show(RotateType type)
{
    auto* animator = Get<Engine::Animator>();
    // The same direction again changes nothing, so the clip isn't restarted with every step.
    // Without an animator, shown keeps its old value.
    if (animator == nullptr || std::exchange(shown, type) == type)
    {
        return;
    }
    for (const char* trigger : {"RotateAntiClockwise", "RotateClockwise", "RotateFast"})
    {
        // Clears what an earlier direction may have left waiting, so that it can't start after the
        // new one.
        animator->ResetTrigger(trigger);
    }
    // Standing still has no clip of its own; the current one is held where it is.
    animator->speed = type == RotateType::None ? 0.0f : 1.0f;
    // The clips are named after the gear on the other side.
    if (type == RotateType::Clockwise)
    {
        animator->SetTrigger("RotateAntiClockwise");
    }
    else if (type == RotateType::AntiClockwise)
    {
        animator->SetTrigger("RotateClockwise");
        animator->Play("RotateClockwise");
    }
}

void CheckPointTrigger::OnCreated()
{
    // Its node starts switched off, so it notices nobody until something switches the node on.
    GetNode().SetActive(false);
}

void CheckPointTrigger::OnTriggerEnter(Engine::Collider&)
{
    Engine::Log::Info("&&&&&&&&&&&& CheckPointTrigger other &&&&&&&&&&&&&&&&&&&&&");
}

// Returns the seconds that the caller should wait, and 0 for a section that doesn't exist.
float BattleAnimatorManager::Play(int section, bool isStart) const
{
    if (section < 0 || static_cast<size_t>(section) >= AnimatorList.size())
    {
        return 0;
    }
    const BattleAnimator& animator = AnimatorList[static_cast<size_t>(section)];
    Pull(isStart ? animator.StartAnimatorDataList : animator.EndAnimatorDataList);
    return isStart ? animator.StartBattleWiatTime : animator.EndBattleWiatTime;
}

void BattleAnimatorManager::Rewind() const
{
    for (const BattleAnimator& section : AnimatorList)
    {
        for (const auto* list : {&section.StartAnimatorDataList, &section.EndAnimatorDataList})
        {
            for (const AnimatorData& one : *list)
            {
                // A node that is switched off stays so; switching it off and on here would make it
                // appear.
                if (one.Anim && one.Anim->GetNode().IsActive())
                {
                    one.Anim->speed = 1;
                    one.Anim->GetNode().SetActive(false); // an animator begins anew with its node
                    one.Anim->GetNode().SetActive(true);
                }
            }
        }
    }
}

// Stops only the animators of the section's start list. A section out of range is ignored.
void BattleAnimatorManager::Freeze(int section) const
{
    if (section >= 0 && static_cast<size_t>(section) < AnimatorList.size())
    {
        for (const AnimatorData& one : AnimatorList[static_cast<size_t>(section)].StartAnimatorDataList)
        {
            if (one.Anim)
            {
                one.Anim->speed = 0;
            }
        }
    }
}

// Runs through the sections in order, each with its start and then its end. Two sections with
// waits of 2 and 1, then 3 and 0, take 6 seconds together.
Engine::Routine BattleAnimatorManager::PlayAll()
{
    for (size_t i = 0; i < AnimatorList.size(); ++i)
    {
        Pull(AnimatorList[i].StartAnimatorDataList);
        co_await Engine::WaitSeconds(AnimatorList[i].StartBattleWiatTime);
        Pull(AnimatorList[i].EndAnimatorDataList);
        co_await Engine::WaitSeconds(AnimatorList[i].EndBattleWiatTime);
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::BossRotationController, Engine::Component)
{
    Field("RotationEulerY", &Self::RotationEulerY);
}

// Nothing to set from outside: the timer and the interval are made anew in OnStarted.
DESCRIBE(TavGamePlay::BossSummonAnimationController, Engine::Component) {}

DESCRIBE(TavGamePlay::GargoyleAnimationController, Engine::Component) {}

DESCRIBE(TavGamePlay::CheckPointTrigger, Engine::Component)
{
    Field("CheckPointNumber", &Self::CheckPointNumber);
}

DESCRIBE(TavGamePlay::AnimatorData)
{
    Field("Anim", &Self::Anim);
    Field("Trigger", &Self::Trigger);
}

DESCRIBE(TavGamePlay::BattleAnimator)
{
    Field("StartAnimatorDataList", &Self::StartAnimatorDataList);
    Field("EndAnimatorDataList", &Self::EndAnimatorDataList);
    Field("StartBattleWiatTime", &Self::StartBattleWiatTime);
    Field("EndBattleWiatTime", &Self::EndBattleWiatTime);
    Field("IsFold", &Self::IsFold);
}

DESCRIBE(TavGamePlay::BattleAnimatorManager, Engine::Component)
{
    Field("AnimatorList", &Self::AnimatorList);
    Method("PreView", &Self::PreView);
}

DESCRIBE(TavGamePlay::BattleEditorCenter, Engine::Component)
{
    Field("becList", &Self::becList);
}
