#pragma once

#include "client/battle/ActorList.h"
#include "client/records/SkillEnums.h"
#include "client/skills/warheads/WarheadEnums.h"
#include "engine/core/Asset.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
}

namespace Engine
{
class AudioClip;
class AudioSource;
class Template;
} // namespace Engine

namespace TavGamePlay
{

class WarHead;

enum class AttackEventTypes
{
    None,
    PlayParticleFX,
    PlayAudio
};

/// What a warhead shows and lets hear when it is let go. Each kind of event reads its own fields.
struct AttackEvent
{
    AttackEventTypes Type = AttackEventTypes::None;

    Engine::Held<Engine::AudioClip> AudioClip;
    float WaitTime = 0;
    float Volume = 1;
    bool IsLoop = false;

    Engine::Held<Engine::Template> ParticleFXTemplate; // what flies; chains make their segments of it
    BallisticCurveType BallisticType = BallisticCurveType::None;
    float FlyingSpeed = 5;
    bool Rotate = true; // along its way
    Engine::Held<Engine::Template> ExplosionFXTemplate;
    Engine::Held<Engine::AudioClip> ExplosionAudioClip;
    float ExplosionVolume = 1;
    bool ExplosionIsLoop = false;
};

/// Beside every WarHead: how it was made, in the template, and what this shot is about, from the skill that
/// lets it go. It shows the shot and launches the warhead, which reads all else from here.
class AttackBehaviour : public Engine::Component
{
public:
    // What the template says. Which of it counts is the warhead kind's affair.
    std::string AttackName;
    DamageJudgeTypes DamageJudgeType = DamageJudgeTypes::None;
    std::vector<AttackEvent> AttackEventList;
    WarHeadColliderType ColliderType = WarHeadColliderType::None;
    float DamageTimePoint = 0; // seconds since the launch, like the next
    float DestroyWarHeadTimePoint = 0;
    float CastTime = 0;        // before it flies
    float ExistedDuration = 0; // of its life, at the launch
    float MoveDistance = 0;
    bool TowardTarget = false;
    bool FollowTargetBeforeLanuch = false;
    bool IsCanBeBlocked = false;
    float EjectRange = 0;
    int EjectCount = 0;
    int ChainCount = 0;
    float ChainDelayTime = 0;
    float ChainRange = 0;
    bool IsBaseOnSkillExplosion = false;
    float Width = 0;
    float Length = 0;
    RotationModes RotateMode = RotationModes::SelfRotation;
    Client::RotationTypes RevolutionRotateType{};
    Client::RotationTypes SelfRotateType{};
    float RevolutionRotateSpeed = 0; // degrees a second
    float SelfRotateSpeed = 0;
    Engine::Held<Engine::Template> TargetWarningTemplate; // on the ground where it aims
    bool IsNeedShakeCamera = false;
    float ShakeRange = 0.25f;
    float ShakeDuration = 0.8f;

    /// What each shot brings.
    struct Shot
    {
        Engine::Ref<Actor> attacker;
        Engine::Ref<Actor> target;
        Engine::Ref<Client::Skill> skill;
        Engine::Ref<Engine::Node> launchPoint;
        Engine::Vector3 oldTargetPos;                     // where it goes without guidance
        Engine::Quaternion calculateRotation{1, 0, 0, 0}; // of a ray
        bool isGuidance = true;
        int explosionFlag = 0;
        // From the server.
        int bulletKey = 0;
        int rotateValue = 0;
        int revolutionValue = 0;
    };

    /// Beside it is the warhead that follows its rule; without one nothing is hit.
    bool HasWarHead() const;
    void StartPerforming(const Shot& shot);
    const Shot& GetShot() const { return shot; }
    /// Follows the living target. Some kinds never do.
    bool IsHoming() const;

    // Of the last event that shows something; null without one.
    const AttackEvent* GetFlight() const { return flight; }
    Engine::Node* GetWarHeadObject() const { return warHeadObject.Get(); }

    // For the warhead.
    void ClearParticles(float delay);
    void StopPlayingAudios();
    void PlayExplosionAudio() const;
    void ReplayWarheadAudio();

private:
    void ShowParticles(const AttackEvent& event);
    Engine::Routine PlayAudio(size_t index);
    int GenerateBulletKey();

    Shot shot;
    const AttackEvent* flight = nullptr;
    Engine::Ref<Engine::Node> warHeadObject;
    std::vector<Engine::Ref<Engine::AudioSource>> playing;
};

} // namespace TavGamePlay
