/*
 * Prepares a warhead's shot and launches it, provided the WarHead component on the same node is of
 * the class that the template's rule asks for. StartPerforming stores the shot, starts the sounds
 * and particles of the event list, hands a steered bullet to the battle's runner where the client
 * does not decide, and launches last. From then on the warhead reads the shot and the shown event
 * from here and calls back to clear particles or to stop, replay and add sounds.
 */
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleRunner.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/services/Audio.h"
#include "client/skills/warheads/WarHead.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::PoolManager;
using Client::Services;
using Judge = DamageJudgeTypes;

namespace
{

enum class Steered // by the server, where it decides the battle
{
    Never,
    IfBlockable,
    Always
};

// Ties a rule to its warhead and its habits. A rule without a row, such as None, counts as having
// no warhead: HasWarHead is false and StartPerforming gives up.
struct Kind
{
    Judge rule;
    // Compared as text with the short class name, so renaming a warhead class means changing its
    // row too.
    const char* warHead; // the class that follows it
    bool canHome;
    Steered steered;
};

constexpr Kind Kinds[] = {
    {Judge::BaseOnCollider, "WarHeadBaseOnCollider", true, Steered::Never},
    {Judge::BaseOnTime, "WarHeadBaseOnTime", true, Steered::Never},
    {Judge::BaseOnCollider_Distance, "WarHeadBaseOnDistance", false, Steered::IfBlockable},
    {Judge::BaseOnCollider_Eject, "WarHeadBaseOnEject", true, Steered::Always},
    {Judge::BaseOnRotation, "WarHeadBaseOnRotation", true, Steered::Never},
    {Judge::BaseOnLink, "WarHeadBaseOnLink", true, Steered::Never},
    {Judge::BaseOnPosition, "WarHeadBaseOnPosition", false, Steered::Never},
    {Judge::BaseOnChain, "WarHeadBaseOnChain", true, Steered::Always},
    {Judge::BaseOnSpread, "WarHeadBaseOnSpread", true, Steered::Never},
    {Judge::BaseOnSourcesChain, "WarHeadBaseOnSourceChain", true, Steered::Always},
    {Judge::BaseOnRay, "WarHeadBaseOnRay", true, Steered::Always},
    {Judge::BaseOnCollider_EjectEncircle, "WarHeadBaseOnEjectEncircle", true, Steered::Always},
    {Judge::BaseOnSourceScatterChain, "WarHeadBaseOnSourceScatterChain", true, Steered::Always},
};

const Kind* FindKind(Judge rule)
{
    const auto* const found = std::find_if(std::begin(Kinds), std::end(Kinds),
                                           [rule](const Kind& kind) { return kind.rule == rule; });
    return found != std::end(Kinds) ? found : nullptr;
}

/// Null when the template's warhead is none, or follows another rule.
WarHead* FindWarHead(const Engine::Node& node, const Kind* kind)
{
    auto* warHead = node.Get<WarHead>();
    // The typeid of the object itself yields its actual class, not WarHead. The match is exact, so
    // a class derived from the named one is refused.
    const Engine::Class* const type = warHead != nullptr ? Engine::Class::Find(typeid(*warHead)) : nullptr;
    return kind != nullptr && type != nullptr && type->GetShortName() == kind->warHead ? warHead : nullptr;
}

} // namespace

bool AttackBehaviour::HasWarHead() const
{
    return FindWarHead(GetNode(), FindKind(DamageJudgeType)) != nullptr;
}

// The shot is stored before the events run, because ShowParticles reads its attacker, and Launch
// comes last so that the warhead finds the shot and its flight ready. With the wrong warhead or no
// attacker, the node goes back to the pool and nothing is launched.
void AttackBehaviour::StartPerforming(const Shot& newShot)
{
    const Kind* const kind = FindKind(DamageJudgeType);
    WarHead* const warHead = FindWarHead(GetNode(), kind);
    if (warHead == nullptr || !newShot.attacker)
    {
        Engine::Log::Error(Engine::Concat("No warhead for rule ", static_cast<int>(DamageJudgeType), " in ",
                                          GetNode().GetName()));
        PoolManager::GetInstance().Store(&GetNode());
        return;
    }
    shot = newShot;
    // Without this, a list that shows nothing would leave the event of an earlier shot in place.
    flight = nullptr;
    for (size_t i = 0; i < AttackEventList.size(); ++i)
    {
        if (AttackEventList[i].Type == AttackEventTypes::PlayAudio)
        {
            StartRoutine(PlayAudio(i));
        }
        else if (AttackEventList[i].Type == AttackEventTypes::PlayParticleFX)
        {
            ShowParticles(AttackEventList[i]);
        }
    }
    // A BaseOnChain warhead is steered in any case, a BaseOnCollider_Distance one only if it can
    // be blocked, and a BaseOnTime one never. The bullet key is made just for steered shots, so
    // others leave the skill's counter alone.
    const bool isSteered =
        kind->steered == Steered::Always || (kind->steered == Steered::IfBlockable && IsCanBeBlocked);
    const Battle& battle = shot.attacker->GetBattle();
    if (isSteered && !Client::BattleTerms::Of(battle).IsClientBattle())
    {
        BattleRunner::Of(battle)->ControlBullet(GenerateBulletKey(), *warHead);
    }
    warHead->Launch();
}

// Guidance alone is not enough: a BaseOnPosition shot with isGuidance set still does not home,
// since its row forbids it.
bool AttackBehaviour::IsHoming() const
{
    const Kind* const kind = FindKind(DamageJudgeType);
    return shot.isGuidance && kind != nullptr && kind->canHome;
}

/// The server's own, or the next one of the skill.
int AttackBehaviour::GenerateBulletKey()
{
    // Tested first, so without a skill the key is 0 even if the shot brings one. With a skill, a
    // given key of 12 is used and the counter stays; a key of 0 takes the counter, say 5, and
    // leaves it at 6.
    if (!shot.skill)
    {
        return 0;
    }
    return shot.bulletKey != 0 ? shot.bulletKey : shot.skill->OriginationBulletKey++;
}

// The last such event in the list wins, as each call replaces flight. An event without a template
// still becomes the flight, while the object of the one before stays on show. The pointer leads
// into AttackEventList, so the list must not be resized while a shot uses it.
void AttackBehaviour::ShowParticles(const AttackEvent& event)
{
    flight = &event;
    if (event.ParticleFXTemplate)
    {
        ClearParticles(0); // of an event before this one
        Engine::Node& node = GetNode();
        warHeadObject = PoolManager::GetInstance().InstantiateTemplate(*event.ParticleFXTemplate,
                                                                       node.GetPosition(), node.GetRotation(),
                                                                       &node, shot.attacker->CanBeRenderer());
    }
}

void AttackBehaviour::ClearParticles(float delay)
{
    PoolManager::GetInstance().Store(warHeadObject.Get(), delay);
    // Forgotten at once, even with a delay, so GetWarHeadObject answers null while the particles
    // may still linger.
    warHeadObject = nullptr;
}

// The index is kept across the wait and the event looked up again afterwards, so no reference into
// the list has to last that long. The audio service is likewise tested only when the sound is due.
// A WaitTime of 0 or less plays without waiting.
Engine::Routine AttackBehaviour::PlayAudio(size_t index)
{
    if (!AttackEventList[index].AudioClip)
    {
        co_return;
    }
    if (AttackEventList[index].WaitTime > 0)
    {
        co_await Engine::WaitSeconds(AttackEventList[index].WaitTime);
    }
    const AttackEvent& event = AttackEventList[index];
    if (Services::audio)
    {
        playing.push_back(
            Services::audio->PlayAudioByClip(event.AudioClip, event.IsLoop, event.Volume, false));
    }
}

void AttackBehaviour::StopPlayingAudios()
{
    StopAllRoutines(); // those that wait for their moment
    // The list is emptied before the first source is stopped, so a repeated call finds nothing
    // left to stop.
    for (const auto& source : std::exchange(playing, {}))
    {
        if (source && Services::audio)
        {
            Services::audio->StopSkillAudio(source);
        }
    }
}

// This sound is not added to playing, so StopPlayingAudios does not cut it off.
void AttackBehaviour::PlayExplosionAudio() const
{
    if (flight != nullptr && flight->ExplosionAudioClip && Services::audio)
    {
        Services::audio->PlayAudioByClip(flight->ExplosionAudioClip, flight->ExplosionIsLoop,
                                         flight->ExplosionVolume, false);
    }
}

// Each sound waits its own WaitTime again. Those already playing are not stopped here, and the new
// ones join them in playing, where StopPlayingAudios finds them.
void AttackBehaviour::ReplayWarheadAudio()
{
    for (size_t i = 0; i < AttackEventList.size(); ++i)
    {
        if (AttackEventList[i].Type == AttackEventTypes::PlayAudio)
        {
            StartRoutine(PlayAudio(i));
        }
    }
}

} // namespace TavGamePlay

DESCRIBE_ENUM(TavGamePlay::AttackEventTypes, None, PlayParticleFX, PlayAudio)
DESCRIBE_ENUM(TavGamePlay::BallisticCurveType, None, Linear, Parabolic, Arc, Snake, Spiral, Bezier,
              BezierPower3)
DESCRIBE_ENUM(TavGamePlay::DamageJudgeTypes, None, BaseOnCollider, BaseOnTime, BaseOnCollider_Distance,
              BaseOnCollider_Eject, BaseOnRotation, BaseOnLink, BaseOnPosition, BaseOnChain, BaseOnSpread,
              BaseOnSourcesChain, BaseOnRay, BaseOnCollider_EjectEncircle, BaseOnSourceScatterChain)
DESCRIBE_ENUM(TavGamePlay::WarHeadColliderType, None, CollideNormal, CollideDisappear)
DESCRIBE_ENUM(TavGamePlay::RotationModes, None, Revolution, SelfRotation, RevolutionAndRotation)
DESCRIBE_ENUM(Client::RotationTypes, None, Clockwise, Anticlockwise, RandomRotate, FollowTarget)

DESCRIBE(TavGamePlay::AttackEvent)
{
    Field("Type", &Self::Type);
    Field("AudioClip", &Self::AudioClip);
    Field("WaitTime", &Self::WaitTime);
    Field("Volume", &Self::Volume);
    Field("IsLoop", &Self::IsLoop);
    Field("ParticleFXTemplate", &Self::ParticleFXTemplate);
    Field("BallisticType", &Self::BallisticType);
    Field("FlyingSpeed", &Self::FlyingSpeed);
    Field("Rotate", &Self::Rotate);
    Field("ExplosionFXTemplate", &Self::ExplosionFXTemplate);
    Field("ExplosionAudioClip", &Self::ExplosionAudioClip);
    Field("ExplosionVolume", &Self::ExplosionVolume);
    Field("ExplosionIsLoop", &Self::ExplosionIsLoop);
}

// Only what the template says is described. The shot, flight, warHeadObject and playing belong to
// a single shot and stay out.
DESCRIBE(TavGamePlay::AttackBehaviour, Engine::Component)
{
    Field("AttackName", &Self::AttackName);
    Field("DamageJudgeType", &Self::DamageJudgeType);
    Field("AttackEventList", &Self::AttackEventList);
    Field("ColliderType", &Self::ColliderType);
    Field("DamageTimePoint", &Self::DamageTimePoint);
    Field("DestroyWarHeadTimePoint", &Self::DestroyWarHeadTimePoint);
    Field("CastTime", &Self::CastTime);
    Field("ExistedDuration", &Self::ExistedDuration);
    Field("MoveDistance", &Self::MoveDistance);
    Field("TowardTarget", &Self::TowardTarget);
    Field("FollowTargetBeforeLanuch", &Self::FollowTargetBeforeLanuch);
    Field("IsCanBeBlocked", &Self::IsCanBeBlocked);
    Field("EjectRange", &Self::EjectRange);
    Field("EjectCount", &Self::EjectCount);
    Field("ChainCount", &Self::ChainCount);
    Field("ChainDelayTime", &Self::ChainDelayTime);
    Field("ChainRange", &Self::ChainRange);
    Field("IsBaseOnSkillExplosion", &Self::IsBaseOnSkillExplosion);
    Field("Width", &Self::Width);
    Field("Length", &Self::Length);
    Field("RotateMode", &Self::RotateMode);
    Field("RevolutionRotateType", &Self::RevolutionRotateType);
    Field("SelfRotateType", &Self::SelfRotateType);
    Field("RevolutionRotateSpeed", &Self::RevolutionRotateSpeed);
    Field("SelfRotateSpeed", &Self::SelfRotateSpeed);
    Field("TargetWarningTemplate", &Self::TargetWarningTemplate);
    Field("IsNeedShakeCamera", &Self::IsNeedShakeCamera);
    Field("ShakeRange", &Self::ShakeRange);
    Field("ShakeDuration", &Self::ShakeDuration);
}
