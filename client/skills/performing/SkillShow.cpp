/*
 * Turns timeline events into pooled effects, sounds, animation triggers and lines, and shows the
 * warnings at the start of a cast. What is shown is noted in the lists of SkillBehaviour, from
 * which ClearShown gives it back. Particle events go through ShowEffect. Lines need
 * RefreshLineEffect in each frame, as their ends move. Target warnings arrive by callback, and
 * targetWarningRequest tells whether they are still wanted.
 */
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/services/Audio.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

/// What a performance shows and lets hear. Nothing here changes the battle.
namespace TavGamePlay
{

using Client::GroundPlane;
using Client::ParticleScaler;
using Client::PoolManager;
using Client::Services;
using Engine::Vector3;
using Locators = Client::ComponentLocator::Locators;

namespace
{

// The name under which the wait for idle runs, so that it can be stopped without touching other
// routines.
constexpr auto Continue = "continue";
// In seconds; used where no skill gives a GuideDuration, as in menus.
constexpr float GuideWithoutSkill = 10;

void StoreAll(std::vector<Engine::Ref<Engine::Node>>& shown)
{
    // The list is emptied before the first node is given back, so it never holds nodes that are
    // already back in the pool.
    for (const auto& one : std::exchange(shown, {}))
    {
        PoolManager::GetInstance().Store(one.Get());
    }
}

} // namespace

// Null has two meanings: the path was not collected by InitAttackerData, or the model has no such
// node.
Engine::Node* SkillBehaviour::FindReference(const std::string& path) const
{
    const auto found = std::find_if(references.begin(), references.end(),
                                    [&](const auto& one) { return one.first == path; });
    return found != references.end() ? found->second.Get() : nullptr;
}

/// At that place, or on it; at the origin without one. `wearer` is whose model it belongs to.
Engine::Node& SkillBehaviour::ShowEffect(const SkillEvent& event, Engine::Node* reference,
                                         const Actor& wearer)
{
    // A free effect takes the rotation of its place. An attached one does so if
    // IsReferenceRotation is set, and otherwise is set to no rotation below.
    const bool turns = reference != nullptr && (!event.IsAttached || event.IsReferenceRotation);
    Engine::Node& effect = PoolManager::GetInstance().InstantiateTemplate(
        *event.ParticleFXTemplate, reference != nullptr ? reference->GetPosition() : Vector3(0),
        turns ? reference->GetRotation() : Engine::Quaternion(1, 0, 0, 0),
        event.IsAttached ? reference : nullptr, wearer.CanBeRenderer());
    if (event.IsAttached && reference != nullptr && !turns)
    {
        effect.SetRotation({1, 0, 0, 0}); // a new one stands as its parent does
    }
    if (auto* scaler = effect.Get<ParticleScaler>())
    {
        // The x of the model's scale stands for its whole size. At a model of scale 2 the scaler
        // gets 2, while an effect without a scaler is put back to 1.
        scaler->SetParticleScale(wearer.Avatar ? wearer.Avatar->GetLocalScale().x : 1);
    }
    else
    {
        effect.SetLocalScale(Vector3(1));
    }
    // Timed effects are noted as well, so that ClearShown can take them back before DestroyTime is
    // over.
    particles.emplace_back(effect);
    if (event.IsDestroyed)
    {
        PoolManager::GetInstance().Store(&effect, event.DestroyTime);
    }
    return effect;
}

void SkillBehaviour::PlayParticleFX(const SkillEvent& event)
{
    if (event.ParticleFXTemplate && attacker)
    {
        Engine::Node& effect = ShowEffect(event, FindReference(event.ParticleFXSelfRefTransName), *attacker);
        effect.SetLocalScale(Vector3(1)); // at a target the object may grow too, here only its particles
    }
}

void SkillBehaviour::PlayParticleFXAtTarget(const SkillEvent& event)
{
    for (size_t i = 0; event.ParticleFXTemplate && i < lockedTargets.size(); ++i)
    {
        if (const auto& target = lockedTargets[i])
        {
            const Locators part = event.ParticleFXTargetRefLocatorType;
            // Without a body part the reference is null, and the effect appears at the origin.
            ShowEffect(event, part != Locators::None ? &target->GetActorPart(part) : nullptr, *target);
        }
    }
}

void SkillBehaviour::PlayAudio(const SkillEvent& event)
{
    if (event.AudioClip && Services::audio)
    {
        // The source is kept because a looping sound would otherwise outlast the cast.
        sounds.push_back(Services::audio->PlayAudioByClip(event.AudioClip, event.IsLoop, event.Volume,
                                                          event.NeedPauseBgMusic));
    }
}

void SkillBehaviour::TriggerAnimation(const SkillEvent& event)
{
    // A wait left from the previous animation would send its stop trigger into this one and clear
    // the name set below.
    StopRoutines(Continue);
    now.continueAniName = event.ContinueAniTriggerName;
    now.currentAniName = event.AniTriggerName;
    if (animator)
    {
        // An Idle trigger not yet used up could lead straight out of the new animation.
        animator->ResetTrigger("Idle");
        animator->SetTrigger(now.currentAniName);
    }
}

// Holds the follow-up animation, and each further call starts the wait anew. With a duration of 3,
// calls at 0 and 2 end it at 5. Once the wait is over the name is empty, and calls do nothing
// until the next TriggerAnimation event names another.
void SkillBehaviour::TriggerContinueAnimation()
{
    if (now.continueAniName.empty() || !animator)
    {
        return;
    }
    animator->SetTrigger(now.continueAniName);
    // A stop trigger left over from an earlier round would end the animation at once.
    animator->ResetTrigger(now.continueAniName + "_stop");
    StopRoutines(Continue);
    StartRoutine(TriggerIdleAnimation(skill ? skill->GuideDuration : GuideWithoutSkill), Continue);
}

Engine::Routine SkillBehaviour::TriggerIdleAnimation(float duration)
{
    co_await Engine::WaitSeconds(duration);
    // Tested after the wait, since the model may have gone in the meantime.
    if (animator)
    {
        animator->SetTrigger(now.continueAniName + "_stop");
    }
    now.continueAniName.clear();
}

void SkillBehaviour::PlayLineEffect(const SkillEvent& event)
{
    if (!event.ParticleFXTemplate || !attacker)
    {
        return;
    }
    // A line keeps the index of its target, not the actor, so it follows whoever takes that place
    // when the locked targets change. Empty places get an effect too, which stays without points.
    for (size_t i = 0; i < lockedTargets.size(); ++i)
    {
        Engine::Node& effect = PoolManager::GetInstance().InstantiateTemplate(
            *event.ParticleFXTemplate, Vector3(0), {1, 0, 0, 0}, nullptr, attacker->CanBeRenderer());
        for (auto* const renderer : effect.GetAllInChildren<Engine::LineRenderer>())
        {
            lines.push_back({*renderer, FindReference(event.ParticleFXSelfRefTransName),
                             event.ParticleFXTargetRefLocatorType, i});
        }
        particles.emplace_back(effect);
        // Lines are always timed: IsDestroyed is not asked here, as it is in ShowEffect.
        PoolManager::GetInstance().Store(&effect, event.DestroyTime);
    }
    // Sets the ends now, so the renderers do not show the points they came with until the next
    // frame.
    RefreshLineEffect();
}

void SkillBehaviour::RefreshLineEffect()
{
    std::erase_if(lines, [](const Line& line) { return !line.renderer; }); // its time is over
    for (const Line& line : lines)
    {
        const Actor* target = line.target < lockedTargets.size() ? lockedTargets[line.target].Get() : nullptr;
        if (target == nullptr || !line.from)
        {
            // No points means nothing is drawn. The line itself stays and is drawn again once both
            // ends exist.
            line.renderer->SetPointCount(0);
            continue;
        }
        line.renderer->SetPointCount(2);
        line.renderer->SetPoint(0, line.from->GetPosition());
        line.renderer->SetPoint(1, target->GetActorPart(line.to).GetPosition());
    }
}

/// A row has a template and the number of a body part.
void SkillBehaviour::ShowTargetWarning()
{
    for (const auto& row : skillItem->TargetWaringEffect)
    {
        // A missing or unreadable number skips this row with an error, and the other rows still
        // show.
        const auto part = row.size() > 1 ? Engine::ParseInt(row[1]) : std::nullopt;
        if (!part)
        {
            Engine::Log::Error(
                Engine::Concat("Skill ", skillItem->ItemID, " has a warning without a body part"));
            continue;
        }
        for (const auto& target : lockedTargets)
        {
            if (!target)
            {
                continue;
            }
            // The answer may come after the cast has ended or this object is gone. If it was asked
            // for under number 4 and DestoryTargetWarning has since made that 5, the warning goes
            // back to the pool.
            const auto arrived =
                [self = Engine::Ref(this), request = targetWarningRequest](Engine::Node* warning)
            {
                if (self && self->targetWarningRequest == request)
                {
                    self->targetWarnings.emplace_back(warning);
                }
                else
                {
                    PoolManager::GetInstance().Store(warning);
                }
            };
            Engine::Node& place = target->GetActorPartByIndex(*part);
            PoolManager::GetInstance().InstantiateTemplate(arrived, row[0], place.GetPosition(),
                                                           target->GetNode().GetRotation(), &place);
        }
    }
}

void SkillBehaviour::ShowSkillWarning()
{
    if (!NeedWarning || !WarningTemplate || !avatar)
    {
        return;
    }
    for (const auto& target : lockedTargets)
    {
        if (target)
        {
            const Vector3 goal = target->GetNode().GetPosition();
            const Vector3 own = avatar->GetPosition();
            // WarheadOnAttacker moves just the place. The rotation comes from the same two
            // positions either way.
            skillWarnings.emplace_back(PoolManager::GetInstance().InstantiateTemplate(
                *WarningTemplate, WarheadOnAttacker ? own : goal, GroundPlane::LookRotationForXZ(goal, own)));
        }
    }
}

void SkillBehaviour::DestoryTargetWarning()
{
    // Raising the number disowns warnings still on their way, which are in no list yet and so
    // cannot be stored here.
    ++targetWarningRequest;
    StoreAll(targetWarnings);
}

void SkillBehaviour::ClearSkillWarning()
{
    StoreAll(skillWarnings);
}

void SkillBehaviour::ClearShown()
{
    // The renderers belong to effects in `particles`, so the lines are dropped before those go
    // back.
    lines.clear();
    StoreAll(particles);
    ClearSkillWarning();
    DestoryTargetWarning();
    for (const auto& sound : std::exchange(sounds, {}))
    {
        // A sound may have ended by itself, which leaves nothing to stop.
        if (sound && Services::audio)
        {
            Services::audio->StopSkillAudio(sound);
        }
    }
}

} // namespace TavGamePlay
