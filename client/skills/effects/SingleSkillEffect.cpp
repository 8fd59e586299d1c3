/*
 * Runs one cast effect from its start to its end, moved on by repeated calls to Update. StartWork
 * wipes the state of the last use, settles where the effect stands and in most cases makes the
 * first Update itself. Update waits for the delay or the capture, then sends start, effect and end
 * buffs through DoSendBuffJob, which either adds to the aura sums or finds targets and gives them
 * their buffs. Sending can end the effect in the middle of an update, so run.isStop is read again
 * between the steps. A stopped effect stays as it is until its manager returns it to the pool.
 */
#include "client/skills/effects/SingleSkillEffect.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/warheads/WarHead.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::BattleSide;
using Client::GroundPlane;
using Client::PoolManager;
using Client::ProgressEffectType;
using Client::Services;
using Client::SkillReleaseTypes;
using Client::StaticConfigManager;
using Engine::Vector3;
using Locators = Client::ComponentLocator::Locators;

namespace
{

// In seconds. Progress looks for who stands on the place only when more than this has gathered,
// and uses the last answer in between.
constexpr float CaptureCheckInterval = 0.1f;

// Whom a buff is for, seen from the caster; any other number is for all.
constexpr int ForOthers = 1;
constexpr int ForOwnSide = 2;

// When an area may change; any other number is never.
constexpr int Always = 0;
constexpr int WhileEmpty = 1;
constexpr int WhileNotEmpty = 2;

bool IsAura(const Client::Skill* skill)
{
    return skill != nullptr && skill->Item->ReleaseType == SkillReleaseTypes::AuraSkill;
}

// A whole of zero counts as done at once: a capture time of 0 makes the full step of 1 in a single
// frame, while a time of 5 and a frame of 0.1 make a step of 0.02.
float Share(float part, float whole)
{
    return whole != 0 ? part / whole : 1;
}

} // namespace

void SingleSkillEffect::StartWork(Actor& caster, const std::shared_ptr<const Client::SkillEffectItem>& record,
                                  Actor& lockedTarget, Client::Skill* skill, Engine::Node* warHead,
                                  Vector3 position, int attackCount)
{
    item = record;
    // Only logged, and the effect goes on: GetRangeValue reads numbers that are missing as 0.
    if (item->RangeValue.size() <
        EffectRange::CountNumbers(static_cast<Client::BuffEffectRangeType>(item->RangeType)))
    {
        Engine::Log::Error(Engine::Concat("skill effect ", item->ItemID, " lacks numbers of its shape"));
    }
    // The object comes from a pool, so the counters, flags and references of its last use have to
    // go before the new ones are set.
    run = {};
    run.isStop = false;
    run.actor = caster;
    run.lockedTarget = lockedTarget;
    run.skill = skill;
    run.warHead = warHead;
    run.attackCount = attackCount;
    run.isReady = !item->IsProgressEffectType;
    run.ticks = {.rule = item->EffectTimer, .count = item->EffectCount, .duration = item->EffectDuration};
    if (!item->ParticleURL.empty())
    {
        // It stands there at once, so that nothing in the fight waits for what is only seen.
        run.place = ChoosePlace(position);
        // ChoosePlace has read the warhead by now. Without it GetOwnPlace answers with the fixed
        // place, even if the warhead flies on, and ending the effect leaves the warhead alone.
        run.warHead = nullptr;
        ShowParticle();
    }
    // With a delay of 0 the start buffs go out within this call. Only a place to capture that
    // shows a particle waits for the manager's next frame.
    if (run.isReady || item->ParticleURL.empty())
    {
        Update();
    }
}

// The first that applies wins: the warhead, the given position, the caster's foot if the skill
// asks for it, else the target's foot. A position of zero means that none was given, so an effect
// cannot be put on the exact origin this way.
SingleSkillEffect::Place SingleSkillEffect::ChoosePlace(Vector3 position) const
{
    if (run.warHead)
    {
        return {run.warHead->GetPosition(), run.warHead->GetRotation()};
    }
    if (position != Vector3(0))
    {
        return {position};
    }
    if (run.skill && run.skill->Item->EffectLocatorIsAttacker)
    {
        const Vector3 own = run.actor->GetActorPart(Locators::Foot).GetPosition();
        return {own, GroundPlane::LookRotationForXZ(run.lockedTarget->GetNode().GetPosition(), own)};
    }
    return {run.lockedTarget->GetActorPart(Locators::Foot).GetPosition(),
            run.lockedTarget->GetNode().GetRotation()};
}

void SingleSkillEffect::ShowParticle()
{
    const auto arrived = [owner = Engine::Ref(this)](Engine::Node* particle)
    {
        // If the effect is gone or has stopped by the time its particle arrives, nothing later
        // would put the particle away, so it goes back at once.
        if (!owner || owner->run.isStop)
        {
            PoolManager::GetInstance().Store(particle);
            return;
        }
        owner->run.particle = particle;
        // Speed 0 holds the pose. Spread and Progress then set the point of the animation from
        // their own numbers, so the picture follows the area and the capture instead of the clock.
        if (owner->GetRangeChange() != nullptr)
        {
            owner->ShowState("Ani_Spread_State", owner->GetSpread(), 0);
        }
        if (owner->item->IsProgressEffectType)
        {
            owner->ShowState("Ani_Progress_State", 0, 0);
        }
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, item->ParticleURL, run.place->position,
                                                   run.place->rotation, nullptr, run.actor->CanBeRenderer());
}

void SingleSkillEffect::ShowState(const char* state, float normalizedTime, float speed)
{
    if (auto* animator = run.particle ? run.particle->Get<Engine::Animator>() : nullptr)
    {
        animator->Play(state, 0, normalizedTime);
        animator->speed = speed;
    }
}

SkillEffectManager* SingleSkillEffect::GetManager() const
{
    return run.actor ? run.actor->GetSkillEffectManager() : nullptr;
}

int SingleSkillEffect::GetSkillId() const
{
    return run.skill ? run.skill->ItemID : 0;
}

WarHead* SingleSkillEffect::GetWarHead() const
{
    return run.warHead ? run.warHead->Get<WarHead>() : nullptr;
}

std::optional<SingleSkillEffect::Place> SingleSkillEffect::GetOwnPlace() const
{
    return run.warHead ? Place{run.warHead->GetPosition(), run.warHead->GetRotation()} : run.place;
}

void SingleSkillEffect::Update()
{
    // Everything below uses GetManager() unchecked, so a caster that is gone or has no manager
    // ends the effect here.
    if (run.isStop || GetManager() == nullptr)
    {
        run.isStop = true;
        return;
    }
    // Negative during the delay. With a delay of 0.5 and a duration of 2, the start buffs are due
    // when the timer reaches 0.5 and the effect ends when it reaches 2.5.
    const float now = run.timer - item->DelayTime;
    const float frame = Engine::Time::Delta();
    if (run.isReady)
    {
        if (!run.isEffectExcuted && now >= 0)
        {
            run.isEffectExcuted = true;
            // The ticks of a place captured 3 seconds after the delay count from that moment, but
            // the duration does not move: of 10 seconds, 7 are left.
            run.tickStart =
                item->IsProgressEffectType ? now : 0; // who captures late still gets the first ones
            DoSendBuffJob(item->StartBuffs, false);
        }
        if (run.isEffectExcuted && !run.isStop)
        {
            if (!item->IsCheckEffectByActorMove)
            {
                Tick(now);
            }
            else if (!std::exchange(run.isZoneOpen, true))
            {
                // Sent once, to those who are inside when the zone opens. From then on
                // CheckIsInEffectRange gives and stops these buffs as fighters move.
                DoSendBuffJob(item->EffectBuffs, true);
            }
            // Those that are due now go out, even if the last tick has ended it.
            if (!run.isEndBuffsSent && now >= item->EffectDuration)
            {
                run.isEndBuffsSent = true;
                DoSendBuffJob(item->EndBuffs, false);
            }
            if (!run.isStop)
            {
                Spread();
            }
        }
    }
    else if (item->IsProgressEffectType)
    {
        Progress();
    }
    // This stands outside the branches above, so a place that nobody captures in time ends too,
    // without having sent a buff.
    if (now >= item->EffectDuration)
    {
        DoDestroyJob();
    }
    // Advanced last, so the first update sees a timer of 0. spreadTime counts only the time spent
    // spreading, so an area that pauses keeps its size and goes on from there.
    run.timer += frame;
    run.spreadTime += run.isSpreading ? frame : 0;
}

// At most one tick goes out per update, however long the frame was.
void SingleSkillEffect::Tick(float now)
{
    if (!item->EffectBuffs.empty() && run.ticks.IsDue(now - run.tickStart))
    {
        ++run.ticks.done;
        DoSendBuffJob(item->EffectBuffs, true);
    }
}

// Auras look for no targets here; their buffs go into the caster's sums. All others are given only
// in the CheckPointBattle state. The callers have set their flag or counted the tick before this
// call, so what falls outside that state is dropped and not put off.
void SingleSkillEffect::DoSendBuffJob(const std::vector<int>& buffs, bool isEffectBuff)
{
    if (buffs.empty())
    {
        return;
    }
    if (IsAura(run.skill.Get()))
    {
        for (const int id : buffs)
        {
            GetManager()->HandleAuraSkillEffect(id, item->TargetSide, run.skill->Level, true);
        }
    }
    else if (BattlePhase::Of(run.actor->GetBattle()).GetState() == BattleStates::CheckPointBattle)
    {
        HandleCommonBuffs(buffs, isEffectBuff);
    }
}

void SingleSkillEffect::HandleCommonBuffs(const std::vector<int>& buffs, bool isEffectBuff)
{
    ScratchActors targets;
    GetManager()->ConfirmAttackTargets(*targets, *this);
    // Counted before the loop skips markers and immune targets, so the number passed on with a
    // buff may be higher than the number of those who receive it.
    const int count = static_cast<int>(targets->size());
    // Read before the warhead may be destroyed below, since the place is the warhead's own while
    // there is one.
    const auto place = GetOwnPlace();
    const Vector3 position = place ? place->position : Vector3(0);
    if (WarHead* warHead = count > 0 ? GetWarHead() : nullptr;
        warHead != nullptr && warHead->IsCanBeBlocked())
    {
        warHead->DestoryObj();
    }
    for (const auto& target : *targets)
    {
        const BuffManager* manager = target ? target->GetBuffManager() : nullptr;
        if (manager == nullptr || !target->Hero || manager->IsSkillEffectImmuned(item->SkillEffectType))
        {
            continue; // a marker is a place and nothing else
        }
        for (const int id : buffs)
        {
            // Asked again for each buff, since the one before may have removed the target or the
            // caster.
            if (target && run.actor)
            {
                GiveBuff(id, *target, count, false, position);
            }
        }
        // Counts targets, not ticks, and 0 means no limit. With a limit of 3 and two targets per
        // tick, the first target of the second tick ends the effect and the other gets nothing.
        if (isEffectBuff && ++run.effectiveTimes >= item->CanEffectTimes && item->CanEffectTimes != 0)
        {
            DoDestroyJob();
            return;
        }
    }
}

// Needs a living caster and a target with a buff manager; both callers check this first. An id
// without a record gives nothing.
void SingleSkillEffect::GiveBuff(int buffId, Actor& target, int targetsCount, bool isAnySide,
                                 Vector3 position)
{
    const auto buff =
        StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetBuffItemByItemID, buffId);
    if (!buff)
    {
        return;
    }
    const bool isOwnSide = target.Side == run.actor->Side;
    // A buff for others on an enemy compares false with false and is given; on an ally it compares
    // true with false and is skipped. Zones pass isAnySide and give to whoever walks in.
    if (isAnySide || (buff->EffectSide != ForOthers && buff->EffectSide != ForOwnSide) ||
        isOwnSide == (buff->EffectSide == ForOwnSide))
    {
        target.GetBuffManager()->HandleBuffEffect(item->SkillEffectType, buff, *run.actor, run.skill.Get(),
                                                  targetsCount, position, run.attackCount);
    }
}

void SingleSkillEffect::DoDestroyJob()
{
    if (run.isStop)
    {
        return;
    }
    // Comes first, so that a call that leads back here while the effect is ending returns at once.
    StopWork();
    if (run.particle)
    {
        // The exchange lets go of the particle, so that ClearParticle cannot hand it back a second
        // time.
        PoolManager::PlayDispappearedEffect(std::exchange(run.particle, nullptr).Get());
    }
    else if (WarHead* warHead = item->CanEffectTimes >= 1 ? GetWarHead() : nullptr)
    {
        warHead->DestoryWarHead(run.warHead->GetPosition(), true, 0);
    }
}

// Only the first call after a start does anything. An object that was never started also returns
// here, before its item, still null, is read. Of the buffs, only a zone's effect buffs are
// announced for removal, one message each; start and end buffs are left to themselves.
void SingleSkillEffect::StopWork()
{
    if (std::exchange(run.isStop, true))
    {
        return;
    }
    run.isReady = false;
    run.isEffectExcuted = false;
    if (!item->IsCheckEffectByActorMove || !run.actor)
    {
        return;
    }
    namespace EventKeys = TavNotification::EventKeys;
    for (const int id : item->EffectBuffs)
    {
        TavNotification::NotificationCenter::GetInstance().Announce(
            TavNotification::Events::DELETE_BUFF,
            TavNotification::TavEventArgs()
                .Set(EventKeys::BuffKey, run.actor->GetBuffManager()->GenerateBuffKey(run.actor->ActorId, id))
                .Set(EventKeys::SkillId, GetSkillId()));
    }
}

void SingleSkillEffect::ClearParticle()
{
    PoolManager::GetInstance().Store(std::exchange(run.particle, nullptr).Get());
}

// With isNeedEffect, an effect that has not given its start buffs yet is spared and runs its whole
// course. One that has given them ends either way.
void SingleSkillEffect::OnRemoved(bool isNeedEffect)
{
    if (!isNeedEffect || run.isEffectExcuted)
    {
        DoDestroyJob();
    }
}

void SingleSkillEffect::CheckIsInEffectRange(Actor& checked)
{
    BuffManager* buffs = checked.GetBuffManager();
    if (!run.isReady || !run.isEffectExcuted || !item->IsCheckEffectByActorMove || buffs == nullptr ||
        !checked.Hero || !run.actor)
    {
        return;
    }
    const bool isInside = GetManager()->CheckActorIsInEffectRange(*this, checked);
    const auto place = GetOwnPlace();
    // isStop is read in each round, because giving or stopping a buff may end this very effect.
    for (size_t i = 0; i < item->EffectBuffs.size() && !run.isStop; ++i)
    {
        const int id = item->EffectBuffs[i];
        SingleBuff* held = buffs->FindBuff(buffs->GenerateBuffKey(run.actor->ActorId, id));
        // The key is made from the caster and the buff, not the skill, so the buff found may come
        // from another skill of the same caster. That one is left alone.
        if (held != nullptr && !isInside && held->GetSkillId() == GetSkillId())
        {
            held->StopWork();
        }
        else if (held == nullptr && isInside)
        {
            GiveBuff(id, checked, 1, true, place ? place->position : Vector3(0));
        }
    }
}

// The area that changes.

/// Which value, by how much a second, up to where, the rule, and whether it ends there; null for areas that
/// stay as they are.
const std::vector<float>* SingleSkillEffect::GetRangeChange() const
{
    const auto& change = item->ChangeRangeValueParams;
    return item->CanChangeRangeValue && change.size() >= 3 ? &change : nullptr;
}

EffectRange SingleSkillEffect::GetRange() const
{
    // The third number is passed on as stored; the other three go through GetRangeValue, which
    // applies the change.
    const auto& stored = item->RangeValue;
    return {static_cast<Client::BuffEffectRangeType>(item->RangeType), GetRangeValue(0), GetRangeValue(1),
            stored.size() > 2 ? stored[2] : 0, GetRangeValue(3)};
}

float SingleSkillEffect::GetRangeValue(size_t index) const
{
    const float stored = index < item->RangeValue.size() ? item->RangeValue[index] : 0;
    const auto* change = GetRangeChange();
    if (change == nullptr || Engine::ToInt((*change)[0]) != static_cast<int>(index))
    {
        return stored;
    }
    // Growing from 2 by 1.5 a second up to 5 gives 3.5 after one second and 5 from the second one
    // on. Shrinking from 6 at a rate of -2 down to 1 gives 4 after one second and stays at 1 from
    // 2.5 seconds on.
    const float value = stored + (*change)[1] * run.spreadTime;
    return (*change)[1] > 0 ? std::min(value, (*change)[2]) : std::max(value, (*change)[2]);
}

/// How far the area has grown, from the middle, or shrunk, from its whole size.
float SingleSkillEffect::GetSpread() const
{
    // Not checked here: callers make sure that GetRangeChange gives something.
    const auto& change = *GetRangeChange();
    const auto index = static_cast<size_t>(std::max(Engine::ToInt(change[0]), 0));
    const float value = GetRangeValue(index);
    const float stored = index < item->RangeValue.size() ? item->RangeValue[index] : 0;
    // Growing to 5, a value of 3.5 makes 0.7, and an area that begins at 2 begins at 0.4, not at
    // 0. Shrinking from 6, a value of 4 makes 1 - 4/6, about 0.33.
    return change[1] > 0 ? Share(value, change[2]) : 1 - (stored != 0 ? value / stored : 0);
}

bool SingleSkillEffect::CanSpread() const
{
    if (item->StopChangeRangeType != WhileEmpty && item->StopChangeRangeType != WhileNotEmpty)
    {
        return item->StopChangeRangeType == Always;
    }
    // The search is made only for the two rules that depend on who is inside.
    ScratchActors targets;
    GetManager()->ConfirmAttackTargets(*targets, *this);
    return targets->empty() == (item->StopChangeRangeType == WhileEmpty);
}

void SingleSkillEffect::Spread()
{
    const auto* change = GetRangeChange();
    if (change == nullptr)
    {
        return;
    }
    // Update reads this after the call and adds to spreadTime only while it is set.
    run.isSpreading = CanSpread();
    auto* animator = run.particle ? run.particle->Get<Engine::Animator>() : nullptr;
    if (!run.isSpreading)
    {
        if (animator != nullptr)
        {
            animator->speed = 0;
        }
        return;
    }
    if (const float done = GetSpread(); done < 1)
    {
        ShowState("Ani_Spread_State", done, 0);
        return;
    }
    if (animator != nullptr)
    {
        // At full spread the animation is no longer placed by hand and plays on by itself.
        animator->speed = 1;
    }
    if (change->size() > 4 && (*change)[4] == 1)
    {
        DoDestroyJob();
    }
}

// The place that has to be captured.

SingleSkillEffect::Capture SingleSkillEffect::GetCaptureState() const
{
    if (!GetOwnPlace())
    {
        return Capture::None;
    }
    const auto isThere = [this](BattleSide side)
    {
        ScratchActors found;
        GetManager()->ConfirmRangeTargets(*found, *this, side);
        return !found->empty();
    };
    const auto side = static_cast<BattleSide>(item->TargetSide);
    const bool hasOwn = isThere(side);
    // In the OneSide mode the others are not even looked for, so they can neither pause nor turn
    // the capture.
    const bool hasOthers = item->ProgressMode != ProgressEffectType::OneSide &&
                           isThere(side == BattleSide::Player ? BattleSide::Enemy : BattleSide::Player);
    if (hasOwn)
    {
        return hasOthers ? Capture::Pause : Capture::Forward;
    }
    // In the other modes the others alone count like nobody: progress drifts back towards 0, by
    // Reverse from 0.4 and by Forward from -0.4.
    if (hasOthers && item->ProgressMode == ProgressEffectType::BothSideCanInversion)
    {
        return Capture::Reverse;
    }
    if (std::abs(run.progress) <= 1e-6f) // nobody there: it drifts back
    {
        return Capture::None;
    }
    return run.progress < 0 ? Capture::Forward : Capture::Reverse;
}

void SingleSkillEffect::Progress()
{
    const float frame = Engine::Time::Delta();
    run.captureTimer += frame;
    if (run.captureTimer > CaptureCheckInterval)
    {
        run.captureTimer = 0;
        run.capture = GetCaptureState();
    }
    // At or below 0 the place leans to the others and the times change roles: Reverse is then
    // their own advance, and Forward undoes it.
    const bool isInverted =
        item->ProgressMode == ProgressEffectType::BothSideCanInversion && run.progress <= 0;
    if (run.capture == Capture::Reverse)
    {
        run.progress -=
            Share(frame, isInverted ? item->ProgressForwardTimeInversion : item->ProgressReverseTime);
        ShowState("Ani_Progress_State", run.progress, 0);
        if (run.progress <= -1) // the others have it
        {
            DoDestroyJob();
        }
    }
    else if (run.capture == Capture::Forward)
    {
        run.progress +=
            Share(frame, isInverted ? item->ProgressReverseTimeInversion : item->ProgressForwardTime);
        const bool isDone = run.progress >= 1;
        // When done, the state is set just before its end and plays on from there; until then each
        // frame sets the pose.
        ShowState("Ani_Progress_State", isDone ? 0.99f : run.progress, isDone ? 1 : 0);
        if (isDone)
        {
            run.capture = Capture::EffectExcuted;
            // From its next call on, Update takes the other branch and gives the start buffs once
            // the delay is over.
            run.isReady = true;
        }
    }
}

} // namespace TavGamePlay
