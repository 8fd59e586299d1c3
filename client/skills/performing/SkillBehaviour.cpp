/*
 * Runs a cast as timed events, frame by frame. InitAttackerData comes first, since it finds the
 * animator, launch points and reference nodes the events use. A start method then clears the
 * previous cast and lets BeginTimeline choose the phase. From there OnFrame advances the clock,
 * and RefreshSkillState plays the group that is due and leads from singing to output to the end.
 * The progress of a cast lives in `now`, which Reset replaces as a whole.
 */
#include "client/skills/performing/SkillBehaviour.h"
#include "client/actors/Actor.h"
#include "client/actors/body/ActorFramesEvents.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/skills/performing/BossSkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::Services;

// Keeps the template's IsGuidance, so that OnEnabled can put it back each time the object is used
// again.
void SkillBehaviour::OnCreated()
{
    bossSkillBehaviour = Get<BossSkillBehaviour>();
    isGuidanceAtFirst = IsGuidance;
}

/// From the pool, like new: what an earlier battle did with it must not show in this one.
void SkillBehaviour::OnEnabled()
{
    IsGuidance = isGuidanceAtFirst;
    launchFlag = 0;
}

// Looks the nodes up by path once, so that events need not search the model while they play.
// Without a model the entries are null, and a repeated call replaces them all.
void SkillBehaviour::InitAttackerData(Actor& newAttacker)
{
    attacker = newAttacker;
    battle = newAttacker.GetBattle();
    avatar = newAttacker.GetNode();
    Engine::Node* const model = newAttacker.Avatar.Get();
    animator = model != nullptr ? model->Get<Engine::Animator>() : nullptr;
    const auto find = [model](const std::string& path)
    { return model != nullptr && !path.empty() ? model->FindChild(path) : nullptr; };

    launchPoints.clear();
    for (const std::string& path : MultiLaunchTransPath)
    {
        launchPoints.emplace_back(find(path));
    }
    // There is one entry even where no path is given or found. It may be null, which
    // GetCurrentLaunch hands on.
    if (launchPoints.empty())
    {
        launchPoints.emplace_back(find(LaunchPointTransPath));
    }
    references.clear();
    for (const Timeline* timeline : {&SkillTimeLine, &SingTimeLine})
    {
        for (const SkillTimePoint& point : *timeline)
        {
            const std::string& path = point.Event.ParticleFXSelfRefTransName;
            if (!path.empty() && FindReference(path) == nullptr)
            {
                references.emplace_back(path, find(path));
            }
        }
    }
}

Engine::Node* SkillBehaviour::GetCurrentLaunch()
{
    if (launchPoints.empty())
    {
        return nullptr;
    }
    // Wraps before the access, because a new model may have brought a shorter list. With 3 points
    // the calls give 0, 1, 2, and then 3 % 3 = 0 again.
    launchFlag %= launchPoints.size();
    return launchPoints[launchFlag++].Get();
}

namespace
{

/// What an actor is to a model that has none.
Actor& Inhabit(Engine::Node& model)
{
    // An actor already there is used again, so a second performance on the same model adds no
    // other.
    if (auto* const wearer = model.Get<Actor>())
    {
        return *wearer;
    }
    Actor& wearer = model.Add<Actor>();
    wearer.Avatar = model;
    if (auto* events = model.Get<ActorFramesEvents>())
    {
        events->SetActor(&wearer);
    }
    return wearer;
}

} // namespace

void SkillBehaviour::StartPerforming(Client::Skill& newSkill, const ActorList& targets)
{
    const ActorList given = targets; // they may be its own
    IsInPreView = false;
    Reset();
    lockedTargets = given;
    skill = newSkill;
    skillItem = newSkill.Item;
    if (bossSkillBehaviour != nullptr)
    {
        bossSkillBehaviour->StartPerforming();
    }
    // Both warnings read the locked targets, and the first also reads skillItem, so they come
    // after those are set.
    ShowTargetWarning();
    ShowSkillWarning();
    BeginTimeline();
    // Plays events at time 0 now rather than a frame later.
    RefreshSkillState();
}

void SkillBehaviour::InitActorDataForRelax(Engine::Node& model)
{
    avatar = model;
}

void SkillBehaviour::StartPerformingForRelax()
{
    // Also drops skill and targets: in menus nothing plays at a target, and a continued animation
    // lasts the fixed time used without a skill.
    EndSkill();
    if (!avatar || !avatar->IsActive()) // behind a screen nobody performs
    {
        return;
    }
    InitAttackerData(Inhabit(*avatar));
    BeginTimeline();
    RefreshSkillState();
}

// Gives the caster and each target a new hero with 100 of 100 health, so every preview starts from
// the same state. It does not refresh at once, so the first events wait for the next OnFrame.
void SkillBehaviour::StartPerformingForEditor()
{
    constexpr float health = 100;
    EndSkill();
    IsInPreView = true;
    if (!avatar)
    {
        return;
    }
    const auto bring = [](Engine::Node& model) -> Actor&
    {
        Actor& actor = Inhabit(model);
        actor.Hero = Client::InstanceDataObject::Make<Client::Hero>(0);
        actor.Hero->BattleStartAttributes[static_cast<size_t>(Client::HeroAttributes::MaxHp)] = health;
        actor.Hero->SetHP(health);
        return actor;
    };
    Actor& caster = bring(*avatar);
    InitAttackerData(caster);
    for (const auto& target : AttackTargets)
    {
        if (target)
        {
            lockedTargets.emplace_back(bring(*target));
        }
    }
    caster.CurrentSkillBehaviour = *this;
    if (bossSkillBehaviour != nullptr)
    {
        bossSkillBehaviour->StartPerforming();
    }
    BeginTimeline();
}

// Goes further than Reset, which leaves skill, skillItem and the locked targets as they are.
void SkillBehaviour::EndSkill()
{
    Reset();
    IsInPreView = false;
    skill = nullptr;
    skillItem = nullptr;
    lockedTargets.clear();
}

// The new number sets the coming performance apart from the one that ends here. `now` is fresh
// before EndAll runs, so the cleanup already sees ReadyToGo.
void SkillBehaviour::Reset()
{
    ++performances;
    now = {};
    EndAll();
}

void SkillBehaviour::EndAll()
{
    // Routines stop first, so none of them goes on working with effects that are given back below.
    StopAllRoutines();
    if (bossSkillBehaviour != nullptr)
    {
        bossSkillBehaviour->StopPerforming();
    }
    ArriveHome();
    ClearShown();
}

// One-shot and continuous kinds begin alike. With None the state stays ReadyToGo, in which the
// clock stands still and RefreshSkillState does nothing.
void SkillBehaviour::BeginTimeline()
{
    switch (SkillType)
    {
    case SkillTypes::DirectOneShot:
    case SkillTypes::DirectContinuous:
        FillUpEventCache(SkillTimeLine, 0);
        now.state = SkillStates::Outputting;
        break;
    case SkillTypes::SingOneShot:
    case SkillTypes::SingContinuous:
        FillUpEventCache(SingTimeLine, 0);
        now.state = SkillStates::Singing;
        break;
    case SkillTypes::None:
        break;
    }
}

// Story mode holds the whole performance, clock included. In MoveToTarget just the clock and the
// events wait, while the lines still follow their ends.
void SkillBehaviour::OnFrame()
{
    if (battle && battle->phase.GetState() == BattleStates::StoryMode)
    {
        return;
    }
    if (now.state == SkillStates::Singing || now.state == SkillStates::Outputting)
    {
        now.timeCounter += Engine::Time::Delta();
    }
    RefreshSkillState();
    if (!lines.empty())
    {
        RefreshLineEffect();
    }
}

/// Events of exactly the same time play together, and one group a frame.
void SkillBehaviour::FillUpEventCache(const Timeline& timeline, size_t begin)
{
    // The group runs from groupBegin up to, not including, groupEnd. With times 0, 0, 0.5, begin 0
    // gives the group 0 to 2 and begin 2 gives 2 to 3. Begin 3 leaves an empty group, and
    // PlayDueEvents then finds nothing to play.
    now.groupBegin = now.groupEnd = begin;
    if (begin >= timeline.size())
    {
        return;
    }
    now.nextTriggerTimePoint = timeline[begin].TimePoint;
    while (now.groupEnd < timeline.size() && timeline[now.groupEnd].TimePoint == now.nextTriggerTimePoint)
    {
        ++now.groupEnd;
    }
}

void SkillBehaviour::PlayDueEvents(const Timeline& timeline)
{
    // At most one group plays per call. If a long frame passes both 0.2 and 0.5, the second group
    // follows in the next frame.
    if (now.timeCounter < now.nextTriggerTimePoint)
    {
        return;
    }
    // A due group is played to its end, even if one of its events pauses the timeline. The pause
    // holds back the groups after it.
    const size_t end = now.groupEnd;
    for (size_t i = now.groupBegin; i < end; ++i)
    {
        ParseEvent(timeline[i].Event);
    }
    FillUpEventCache(timeline, end);
}

void SkillBehaviour::RefreshSkillState()
{
    if (now.state == SkillStates::Singing)
    {
        // The limit itself still belongs to the phase, so with a TimeOfSing of 0 the events at 0
        // are played. Groups still waiting once the time is past are left out.
        if (now.timeCounter <= TimeOfSing)
        {
            PlayDueEvents(SingTimeLine);
            return;
        }
        FillUpEventCache(SkillTimeLine, 0);
        now.state = SkillStates::Outputting;
        // Times in SkillTimeLine count from the start of output, so the clock begins anew. Its
        // first group plays at the next refresh, as this call ends here.
        now.timeCounter = 0;
    }
    else if (now.state == SkillStates::Outputting)
    {
        if (now.timeCounter <= TimeOfOutput)
        {
            PlayDueEvents(SkillTimeLine);
            return;
        }
        // From here the clock stands still, and a shuttle skill sends the caster home.
        now.state = SkillStates::Finished;
        if (skillItem && skillItem->IsShuttle)
        {
            StartDashHome();
        }
    }
}

void SkillBehaviour::ParseEvent(const SkillEvent& event)
{
    switch (event.Type)
    {
    case SkillEventTypes::PlayParticleFX:
        PlayParticleFX(event);
        break;
    case SkillEventTypes::PlayAudio:
        PlayAudio(event);
        break;
    case SkillEventTypes::TriggerAnimation:
        TriggerAnimation(event);
        break;
    case SkillEventTypes::MoveToTarget:
        // Pause number n waits for hop number n, both counted from 0. At the first such event
        // moveToTargetFlag goes from -1 to 0: if explosionFlag is still -1, the timeline pauses.
        // If that hop has already raised it to 0, 0 < 0 is false and the timeline runs on.
        if (now.explosionFlag < ++now.moveToTargetFlag)
        {
            now.state = SkillStates::MoveToTarget; // until that hop arrives
        }
        break;
    case SkillEventTypes::ShakeCamera:
        TavRender::LumoplayRenderMasterControlAgent::ShakeCamera(event.ShakeRange, event.ShakeDuration);
        break;
    case SkillEventTypes::PlayParticleFXAtTarget:
        PlayParticleFXAtTarget(event);
        break;
    case SkillEventTypes::PlayLineEffect:
        PlayLineEffect(event);
        break;
    // These kinds show nothing when their time comes.
    case SkillEventTypes::None:
    case SkillEventTypes::SkillEffect:
        break;
    }
}

} // namespace TavGamePlay

DESCRIBE_ENUM(TavGamePlay::SkillTypes, None, DirectOneShot, DirectContinuous, SingOneShot, SingContinuous)
DESCRIBE_ENUM(TavGamePlay::AttackTypes, None, ShortRange, LongRange)
DESCRIBE_ENUM(TavGamePlay::SkillEventTypes, None, PlayParticleFX, SkillEffect, PlayAudio, TriggerAnimation,
              MoveToTarget, ShakeCamera, PlayParticleFXAtTarget, PlayLineEffect)

DESCRIBE(TavGamePlay::SkillEvent)
{
    Field("Type", &Self::Type);
    Field("AudioClip", &Self::AudioClip);
    Field("IsLoop", &Self::IsLoop);
    Field("Volume", &Self::Volume);
    Field("NeedPauseBgMusic", &Self::NeedPauseBgMusic);
    Field("ParticleFXTemplate", &Self::ParticleFXTemplate);
    Field("ParticleFXSelfRefTransName", &Self::ParticleFXSelfRefTransName);
    Field("ParticleFXTargetRefLocatorType", &Self::ParticleFXTargetRefLocatorType);
    Field("IsAttached", &Self::IsAttached);
    Field("IsReferenceRotation", &Self::IsReferenceRotation);
    Field("IsDestroyed", &Self::IsDestroyed);
    Field("DestroyTime", &Self::DestroyTime);
    Field("AniTriggerName", &Self::AniTriggerName);
    Field("ContinueAniTriggerName", &Self::ContinueAniTriggerName);
    Field("ShakeRange", &Self::ShakeRange);
    Field("ShakeDuration", &Self::ShakeDuration);
}

DESCRIBE(TavGamePlay::SkillTimePoint)
{
    Field("TimePoint", &Self::TimePoint);
    Field("Event", &Self::Event);
}

// Lists what the template sets, not the state of a cast. AttackTargets and IsInPreView are public
// too, but stay out of it.
DESCRIBE(TavGamePlay::SkillBehaviour, Engine::Component)
{
    Field("SkillName", &Self::SkillName);
    Field("SkillType", &Self::SkillType);
    Field("AttackType", &Self::AttackType);
    Field("TimeOfSing", &Self::TimeOfSing);
    Field("TimeOfOutput", &Self::TimeOfOutput);
    Field("SingTimeLine", &Self::SingTimeLine);
    Field("SkillTimeLine", &Self::SkillTimeLine);
    Field("WarHeadTemplates", &Self::WarHeadTemplates);
    Field("LaunchPointTransPath", &Self::LaunchPointTransPath);
    Field("MultiLaunchTransPath", &Self::MultiLaunchTransPath);
    Field("IsGuidance", &Self::IsGuidance);
    Field("WarheadOnAttacker", &Self::WarheadOnAttacker);
    Field("NeedWarning", &Self::NeedWarning);
    Field("WarningTemplate", &Self::WarningTemplate);
    Method("InitActorDataForRelax", &Self::InitActorDataForRelax);
    Method("StartPerformingForRelax", &Self::StartPerformingForRelax);
    Method("StartPerformingForEditor", &Self::StartPerformingForEditor);
}
