#pragma once

#include "client/actors/ComponentLocator.h"
#include "engine/core/Asset.h"

namespace Engine
{
class AudioClip;
class Template;
} // namespace Engine

namespace TavGamePlay
{

enum class SkillEventTypes
{
    None,
    PlayParticleFX,
    SkillEffect,
    PlayAudio,
    TriggerAnimation,
    MoveToTarget,
    ShakeCamera,
    PlayParticleFXAtTarget,
    PlayLineEffect
};

/// What a skill's timeline does at one moment. Each kind reads its own fields.
struct SkillEvent
{
    SkillEventTypes Type = SkillEventTypes::None;

    Engine::Held<Engine::AudioClip> AudioClip;
    bool IsLoop = false;
    float Volume = 1;
    bool NeedPauseBgMusic = false;

    Engine::Held<Engine::Template> ParticleFXTemplate;
    std::string ParticleFXSelfRefTransName; // a path below the caster's model
    Client::ComponentLocator::Locators ParticleFXTargetRefLocatorType{};
    bool IsAttached = false;
    bool IsReferenceRotation = false;
    bool IsDestroyed = false;
    float DestroyTime = 0;

    std::string AniTriggerName;
    std::string ContinueAniTriggerName;

    float ShakeRange = 0.25f;
    float ShakeDuration = 0.8f;
};

struct SkillTimePoint
{
    float TimePoint = 0; // seconds since its phase began
    SkillEvent Event;
};

} // namespace TavGamePlay
