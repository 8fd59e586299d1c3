/*
 * The attack frame enters through StartSkillAttack or StartMultiSkillAttack, and DoSkillAttackJob
 * then runs one wave at once or several in a routine. A wave settles its targets, raises the
 * explosion flag, and either spawns warheads or sends hits directly; a shuttle skill dashes on
 * after its hits. In a battle the client does not decide, direct hits are not sent from here, and
 * ChangeSkillTargets starts the dashes. A hit may end the performance in the middle of a call, so
 * callers keep the number in performances and compare it afterwards.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ActorShow.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/Beat.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Random.h"
#include "engine/scene/Node.h"

/// What a performance does from its attack frame on: waves of warheads or direct hits, the dashes of a
/// shuttle skill from target to target, and the end before its time.
namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Services;
using Engine::Vector3;

namespace
{

// Tag shared by the way out and the way home, so that starting either one stops the other.
constexpr auto Dash = "dash";
constexpr Vector3 ThinLine{0, 1, 0}; // the model while it dashes

} // namespace

void SkillBehaviour::StartSkillAttack()
{
    // The exchange takes the flag before the job runs, so a second call for the same attack does
    // nothing. StartMultiSkillAttack asks for no flag and works on each call.
    if (std::exchange(now.awaitsAttack, false))
    {
        DoSkillAttackJob();
    }
}

void SkillBehaviour::StartMultiSkillAttack()
{
    DoSkillAttackJob();
}

void SkillBehaviour::DoSkillAttackJob()
{
    const int performance = performances;
    if (WarHeadTemplates.empty() ? static_cast<bool>(skill) : NeedInstantiateBullet())
    {
        // An EffectCount of 3 gives three waves, but a single one when IsBulletCountLimit is set.
        // The routine is not awaited, so the clean-up below does not wait for the last wave.
        const int count = skill && !skillItem->IsBulletCountLimit ? skill->EffectCount : 1;
        if (count > 1)
        {
            StartRoutine(RepeatWaves(count, skill->EffectInterval));
        }
        else
        {
            DoWave();
        }
    }
    if (performance == performances) // its first hit may have ended it
    {
        DestoryTargetWarning();
        ClearSkillWarning();
        TriggerContinueAnimation();
    }
}

/// In other battles the server says where such warheads begin.
bool SkillBehaviour::NeedInstantiateBullet() const
{
    return !skillItem || battle->IsClientBattle() ||
           (!skillItem->NeedFixedBulletPos && !skillItem->BulletNeedRotate);
}

Engine::Routine SkillBehaviour::RepeatWaves(int count, float interval)
{
    Beat beat(interval);
    for (int i = 0; i < count; ++i)
    {
        DoWave();
        co_await beat.Next();
    }
}

// Targets are settled while the flag still has its old value, because FindNextShuttleTarget takes
// 0 to mean the first wave. A wave without a living attacker or without targets returns before the
// flag is raised and uses up no number.
void SkillBehaviour::DoWave()
{
    const bool isDirect = WarHeadTemplates.empty();
    if (isDirect && !battle->IsClientBattle())
    {
        now.explosionFlag += skillItem->IsShuttle ? 1 : 0; // the server sends the hits, and the hops too
        return;
    }
    if (!attacker || attacker->IsDead() || !IsAttackTargetsExist())
    {
        return;
    }
    const auto flag = static_cast<size_t>(++now.explosionFlag);
    Wave wave;
    // A copy, so that the wave goes through the same targets even if lockedTargets changes under
    // it.
    wave.targets = lockedTargets;
    wave.explosionFlag = now.explosionFlag;
    if (isDirect)
    {
        SendSkillBuffs(wave);
        return;
    }
    // The flag is already raised: with three templates, flags 1 and 2 take those indices, and 3
    // and above take index 0.
    wave.warHead = WarHeadTemplates[flag < WarHeadTemplates.size() ? flag : 0];
    InstantiateWarHeads(wave);
}

void SkillBehaviour::InstantiateWarHeads(const Wave& wave)
{
    // BulletCount counts for each target: 3 bullets and 2 targets make six calls, and a count of 0
    // still makes one per target.
    const int bullets = skillItem && skillItem->NeedFixedBulletPos ? std::max(skillItem->BulletCount, 1) : 1;
    for (int target = 0; target < static_cast<int>(wave.targets.size()); ++target)
    {
        for (int bullet = 0; bullet < bullets; ++bullet)
        {
            InstantiateWarHead(wave, bullet, target);
        }
    }
}

void SkillBehaviour::SendSkillBuffs(const Wave& wave)
{
    // Kept from before the loop, because a hit can end the performance or change the skill while
    // targets remain. After such an end no further dash starts.
    const int performance = performances;
    const Engine::Ref<Client::Skill> sent = skill;
    const bool isShuttle = skillItem->IsShuttle;
    for (const auto& target : wave.targets)
    {
        if (!attacker || !sent)
        {
            return;
        }
        if (!target)
        {
            continue;
        }
        attacker->GetSkillEffectManager()->SendSkillBuff(sent.Get(), target.Get(), wave.explosionFlag,
                                                         nullptr, SkillEffectiveTimeTypes::Common);
        const bool goesOn = performance == performances && now.state != SkillStates::Finished;
        if (isShuttle && goesOn && target)
        {
            StartDash(*target);
        }
    }
}

/// Before each wave. False: there will be none.
bool SkillBehaviour::IsAttackTargetsExist()
{
    if (!skill || !battle->IsClientBattle())
    {
        return true;
    }
    if (skillItem->SpecialType == Client::SkillSpecialArgTypes::ReLockTargets)
    {
        return RelockTargets();
    }
    return !skillItem->IsShuttle || FindNextShuttleTarget();
}

// The result goes to the attacker and into lockedTargets alike, so the two agree for this wave. An
// empty search stops the attack before either is written.
bool SkillBehaviour::RelockTargets()
{
    ScratchActors found;
    attacker->GetFindAttackTargetsAI()->FindAttackTargets(*found, *skillItem, skill->TargetCount);
    if (found->empty())
    {
        attacker->StopSkillAttack();
        return false;
    }
    attacker->SetLockedTargets(*found);
    attacker->GetShow().MarkTargets();
    lockedTargets = *found;
    return true;
}

// The first wave finds explosionFlag at 0 and keeps the first locked target. Later waves ask for a
// random one within FindNextTargetRange of it. If none is found, a current target that still lives
// is taken again; with a dead one the attack stops. Whoever is chosen becomes the sole locked
// target.
bool SkillBehaviour::FindNextShuttleTarget()
{
    const Engine::Ref<Actor> current = lockedTargets.empty() ? nullptr : lockedTargets[0];
    Actor* next = current.Get();
    if (next != nullptr && now.explosionFlag != 0)
    {
        next = attacker->GetFindAttackTargetsAI()->FindRandomTargetByRange(
            *current, static_cast<Client::BattleSide>(skillItem->TargetSide), skillItem->FindNextTargetRange);
    }
    if (next == nullptr && current && !current->IsDead())
    {
        next = current.Get();
    }
    lockedTargets.clear();
    if (next != nullptr)
    {
        lockedTargets.emplace_back(next);
        return true;
    }
    attacker->StopSkillAttack(); // a charge ends where it began
    attacker->TurnOnBattleState(Actor::InCheckPointBattleState::InAttackinterval);
    return false;
}

// Null entries are dropped before the test for an empty list, so index 0 is a real target when the
// dash begins. Only that first one is dashed to.
void SkillBehaviour::ChangeSkillTargets(const ActorList& targets)
{
    lockedTargets = ActorList(targets);
    std::erase_if(lockedTargets, [](const auto& target) { return !target; });
    if (!attacker)
    {
        return;
    }
    if (lockedTargets.empty())
    {
        attacker->StopSkillAttack();
        return;
    }
    ++now.explosionFlag;
    StartDash(*lockedTargets[0]);
}

void SkillBehaviour::StartDash(Actor& target)
{
    if (attacker && attacker->Avatar && skillItem)
    {
        StopRoutines(Dash);
        StartRoutine(MoveToTarget(target), Dash);
    }
}

// The place is fixed at the start, beside the body on one of four random sides, so a target that
// walks on is not followed. Both actors are tested again after the wait: without the attacker or
// its model nothing more happens, without the target only the turn is left out.
Engine::Routine SkillBehaviour::MoveToTarget(Engine::Ref<Actor> target)
{
    isAway = true;
    ShowBars(false);
    const float duration = skillItem->MoveToTargetDuration;
    const Engine::Node& node = target->GetNode();
    const Vector3 sides[] = {-node.GetForward(), node.GetForward(), node.GetRight(), -node.GetRight()};
    const Vector3 place = target->GetActorPart(Actor::Locators::Body).GetPosition() +
                          sides[static_cast<size_t>(Engine::Random::Range(0, 4))];
    attacker->Avatar->SetLocalScale(ThinLine);
    Engine::PositionTween::Begin(*attacker->Avatar, duration, place, true).isScaled = true;
    co_await Engine::WaitSeconds(duration);

    if (!attacker || !attacker->Avatar)
    {
        co_return;
    }
    Engine::Node& model = *attacker->Avatar;
    if (target)
    {
        model.SetRotation(
            GroundPlane::LookRotationForXZ(target->GetNode().GetPosition(), model.GetPosition()));
    }
    model.SetLocalScale(Vector3(1));
    now.state = SkillStates::Outputting;
    now.timeCounter = now.nextTriggerTimePoint; // what has waited for the arrival
    RefreshSkillState();
}

void SkillBehaviour::StartDashHome()
{
    if (isAway)
    {
        StopRoutines(Dash);
        StartRoutine(MoveHome(), Dash);
    }
}

Engine::Routine SkillBehaviour::MoveHome()
{
    const float duration = skillItem->MoveToTargetDuration;
    if (attacker && attacker->Avatar)
    {
        attacker->Avatar->SetLocalScale(ThinLine);
        Engine::PositionTween::Begin(*attacker->Avatar, duration, Vector3(0)).isScaled = true;
    }
    co_await Engine::WaitSeconds(duration);
    ArriveHome();
}

/// Wherever the model is, it stands under its fighter again.
void SkillBehaviour::ArriveHome()
{
    // Clearing isAway within the test makes a second call do nothing.
    if (!std::exchange(isAway, false) || !attacker)
    {
        return;
    }
    if (attacker->Avatar)
    {
        Engine::Node& model = *attacker->Avatar;
        if (auto* tween = model.Get<Engine::PositionTween>())
        {
            // The tween is switched off first, or one still under way would move the model off the
            // zero set below.
            tween->SetEnabled(false);
        }
        model.SetLocalPosition(Vector3(0));
        model.SetLocalRotation({1, 0, 0, 0});
        model.SetLocalScale(attacker->OldLocalScale);
    }
    ShowBars(true);
}

void SkillBehaviour::ShowBars(bool isShown)
{
    if (isShown)
    {
        attacker->Tell(News::NumbersHidden{0});
    }
    else
    {
        attacker->Tell(News::NumbersHidden{TimeOfOutput});
    }
    attacker->Tell(News::BarHidden{!isShown});
}

void SkillBehaviour::StopSkillAttack()
{
    // Raised so that calls still on the stack can tell from their kept number that this
    // performance is over.
    ++performances;
    now.state = SkillStates::Interrupted;
    now.awaitsAttack = false;
    if (animator)
    {
        // An attack trigger not yet used is withdrawn, so that it does not compete with Idle.
        animator->ResetTrigger(now.currentAniName);
        animator->SetTrigger("Idle");
    }
    EndAll();
}

} // namespace TavGamePlay
