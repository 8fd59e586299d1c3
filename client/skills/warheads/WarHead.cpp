/*
 * Carries one use of a pooled object from Launch to its single end. Launch copies the shot into
 * the fields that the kinds share and starts the flight, at once or after the cast, and the
 * GuidanceSystem beside it does the moving. Touches of colliders reach the kinds through OnTouch,
 * and they answer with SendRow. A hit, a miss and an event on the bus all end in DestoryWarHead,
 * where isDetonated lets one call through until the next Launch.
 */
#include "client/skills/warheads/WarHead.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/skills/warheads/GuidanceSystem.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::PoolManager;
using Client::Services;
using Engine::Vector3;
using TavNotification::Events;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

constexpr int PartWithoutSkill = 2;
constexpr float ExplosionTime = 2.5f;
constexpr float LongestFlight = 20; // seconds

/// The body of a fighter hangs below him.
Actor* GetActorOf(const Engine::Collider& body)
{
    const Engine::Node& node = body.GetNode();
    return (node.GetParent() != nullptr ? *node.GetParent() : node).Get<Actor>();
}

} // namespace

Vector3 Aim::GetPlace()
{
    // Remembers the place as long as there is one to read, so that a flight whose target is lost
    // still has somewhere to go: the last place seen.
    if (!IsLost())
    {
        lastPlace = actor->GetActorPartByIndex(part).GetPosition();
    }
    return lastPlace;
}

bool Aim::IsLost() const
{
    // A dead actor still counts while his Avatar is there; one that is gone is lost in any case.
    return !actor || (actor->IsDead() && !actor->Avatar);
}

bool Aim::HasBody() const
{
    return actor && actor->Avatar;
}

void WarHead::OnCreated()
{
    settings = Get<AttackBehaviour>();
    guidance = Get<LumoAI::GuidanceSystem>();
}

void WarHead::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&WarHead::OnStartDetonateWarhead>(Events::START_DETONATE_WARHEAD, *this);
    bus.AddWhileOn<&WarHead::OnPlayAgain>(Events::PLAY_AGAIN, *this);
    bus.AddWhileOn<&WarHead::OnPlayAgain>(Events::CLEAR_ALL_BATTLE_EFFECT, *this);
    // Asked when the object is enabled, so a kind's answer must not hang on the shot that Launch
    // reads.
    if (EndsWithSkill())
    {
        bus.AddWhileOn<&WarHead::OnStopSkillAttack>(Events::STOP_SKILL_ATTACK, *this);
    }
}

bool WarHead::IsCanBeBlocked() const
{
    return settings->IsCanBeBlocked;
}

Actor* WarHead::FindActor(int id) const
{
    return battle->fighters.Find(id);
}

bool WarHead::IsSteered() const
{
    return !battle->IsClientBattle();
}

void WarHead::Launch()
{
    const AttackBehaviour::Shot& shot = settings->GetShot();
    isDetonated = false;
    owner = shot.attacker;
    battle = owner->GetBattle();
    skill = shot.skill;
    explosionFlag = shot.explosionFlag;
    fixedPlace = shot.oldTargetPos;
    aim = {shot.target, skill ? skill->Item->ShowPostion : PartWithoutSkill, fixedPlace};
    // Called for what it stores: lastPlace becomes the target's present place, in case he is lost
    // before the flight begins.
    aim.GetPlace();
    if (const AttackEvent* flight = settings->GetFlight(); flight != nullptr && guidance != nullptr)
    {
        guidance->BallisticType = flight->BallisticType;
        // For None the guidance jumps to the aim without using Speed or Rotate, so both keep their
        // values.
        if (flight->BallisticType != BallisticCurveType::None)
        {
            guidance->Speed = flight->FlyingSpeed;
            guidance->Rotate = flight->Rotate;
        }
    }
    if (settings->TargetWarningTemplate)
    {
        warning = PoolManager::GetInstance().InstantiateTemplate(*settings->TargetWarningTemplate, fixedPlace,
                                                                 GetNode().GetRotation(), nullptr,
                                                                 owner && owner->CanBeRenderer());
    }
    if (settings->CastTime > 0)
    {
        CallLater(settings->CastTime, [this] { StartFlight(); });
    }
    else
    {
        // Without a cast time this runs inside Launch. A kind that overrides Launch must therefore
        // reset its own state before it calls this one, or it would wipe what StartFlight has just
        // set.
        StartFlight();
    }
}

void WarHead::StartFlight()
{
    Fly(GetLaunchPlace());
}

Vector3 WarHead::GetLaunchPlace() const
{
    const auto& point = settings->GetShot().launchPoint;
    return point ? point->GetPosition() : GetNode().GetPosition();
}

void WarHead::Fly(Vector3 from)
{
    if (guidance != nullptr)
    {
        // An Aim without an actor counts as lost, so its GetPlace gives fixedPlace in each step
        // and the way stays put.
        guidance->Launch(from, settings->IsHoming() ? aim : Aim{nullptr, 0, fixedPlace}, explosionFlag);
    }
}

void WarHead::EndIfLost()
{
    // True before the flight too, as guidance that is not launched reports arrival. A warhead
    // still waiting for its cast thus ends here if its target's body is gone, while one whose
    // target has a body goes on.
    const bool hasArrived = guidance == nullptr || guidance->HasArrived();
    // GetCruiseTime starts at 0 with each Fly, so the 20 seconds count for one leg and not for the
    // whole use.
    const bool hasMissed = guidance != nullptr && guidance->GetCruiseTime() > LongestFlight;
    if (!IsEnded() && ((hasArrived && !aim.HasBody()) || hasMissed))
    {
        DestoryWarHead(aim.lastPlace, false, 0);
    }
}

void WarHead::TurnTo(Vector3 place)
{
    GetNode().SetRotation(Client::GroundPlane::LookRotationForXZ(place, GetNode().GetPosition()));
}

void WarHead::SendRow(int row, Actor* target, int attackCount)
{
    if (owner && skill && target != nullptr && owner->GetSkillEffectManager() != nullptr)
    {
        owner->GetSkillEffectManager()->SendSkillBuff(skill.Get(), target, row, &GetNode(),
                                                      SkillEffectiveTimeTypes::Common, attackCount);
    }
}

void WarHead::OnTriggerEnter(Engine::Collider& other)
{
    if (IsEnded())
    {
        return;
    }
    const auto* warHead = other.GetNode().Get<WarHead>();
    // Of two warheads that meet, the CollideDisappear one ends. The CollideNormal one fails this
    // test from its own side and goes on.
    if (settings->ColliderType == WarHeadColliderType::CollideDisappear && warHead != nullptr &&
        warHead->settings->ColliderType == WarHeadColliderType::CollideNormal)
    {
        End();
    }
    else if (Actor* actor = GetActorOf(other))
    {
        OnTouch(*actor, true);
    }
}

void WarHead::TouchAgain(const Engine::Collider& body)
{
    if (Actor* actor = IsEnded() ? nullptr : GetActorOf(body))
    {
        OnTouch(*actor, false);
    }
}

void WarHead::End(bool isNeedDisEffect)
{
    DestoryWarHead(GetNode().GetPosition(), isNeedDisEffect, 0);
}

void WarHead::DestoryWarHead(Vector3 position, bool isNeedDisEffect, float delay)
{
    // Set before anything else happens, so that a call which comes back here from one of the steps
    // below returns at once, and nothing is shown or stored twice.
    if (std::exchange(isDetonated, true))
    {
        return;
    }
    ShowExplosion(position);
    if (isNeedDisEffect && skill && !skill->WarheadDisEffect.empty() && owner &&
        owner->GetSkillEffectManager() != nullptr)
    {
        owner->GetSkillEffectManager()->SendSkillBuff(skill.Get(), aim.actor.Get(), explosionFlag, &GetNode(),
                                                      SkillEffectiveTimeTypes::Warhead_Disappear);
    }
    if (guidance != nullptr)
    {
        // The node may stay out for `delay` yet; guidance that was still launched would keep
        // moving it.
        guidance->ResetData();
    }
    settings->ClearParticles(delay);
    settings->StopPlayingAudios();
    // The kind gives back its own things while the node is still out of the pool.
    CleanUp();
    // The object will be used again, and a routine left running would act on the next shot.
    StopAllRoutines();
    if (skill && skill->Item->CanTrigger && owner)
    {
        TavNotification::NotificationCenter::GetInstance().Announce(
            Events::WARHEAD_WAS_DETONATED, TavNotification::TavEventArgs()
                                               .Set(EventKeys::SkillId, skill->InstanceID)
                                               .Set(EventKeys::ActorId, owner->ActorId));
    }
    if (settings->IsNeedShakeCamera)
    {
        TavRender::LumoplayRenderMasterControlAgent::ShakeCamera(settings->ShakeRange,
                                                                 settings->ShakeDuration);
    }
    // Goes back with the warhead, after the same delay.
    PoolManager::GetInstance().Store(warning.Get(), delay);
    PoolManager::GetInstance().Store(&GetNode(), delay);
}

void WarHead::ShowExplosion(Vector3 position)
{
    const AttackEvent* flight = settings->GetFlight();
    if (flight == nullptr || !flight->ExplosionFXTemplate)
    {
        return;
    }
    // A position of exactly zero means that none was given: the explosion then goes to the target,
    // or to his last place if he is gone. The chain ends this way.
    const Vector3 place = position != Vector3(0) ? position
                          : aim.actor            ? aim.actor->GetNode().GetPosition()
                                                 : aim.lastPlace;
    Engine::Node& explosion = PoolManager::GetInstance().InstantiateTemplate(
        *flight->ExplosionFXTemplate, place, GetNode().GetRotation(), nullptr,
        owner && owner->CanBeRenderer());
    settings->PlayExplosionAudio();
    // The explosion has no parent and its own time of 2.5, so it outlasts a warhead that is stored
    // at once.
    PoolManager::GetInstance().Store(&explosion, ExplosionTime);
}

Engine::Node* WarHead::ShowHitEffect()
{
    const AttackEvent* flight = settings->GetFlight();
    // What is not lost has an actor, which the lines below rely on.
    if (flight == nullptr || !flight->ExplosionFXTemplate || aim.IsLost())
    {
        return nullptr;
    }
    // Hung on the part of the body that is aimed at, so it moves along with him.
    return &PoolManager::GetInstance().InstantiateTemplate(
        *flight->ExplosionFXTemplate, aim.GetPlace(), GetNode().GetRotation(),
        &aim.actor->GetActorPartByIndex(aim.part), owner && owner->CanBeRenderer());
}

/// Of this skill and this caster.
bool WarHead::IsMeant(Arguments& arguments) const
{
    // An ended warhead still holds the skill and owner of its last use, so that is ruled out
    // first.
    return !IsEnded() && skill && owner && arguments.Data.Get(EventKeys::SkillId) == skill->Item->ItemID &&
           arguments.Data.Get(EventKeys::ActorId) == owner->ActorId;
}

void WarHead::OnStartDetonateWarhead(Engine::Object*, Arguments* arguments)
{
    if (IsMeant(*arguments))
    {
        End();
    }
}

void WarHead::OnStopSkillAttack(Engine::Object*, Arguments* arguments)
{
    if (IsMeant(*arguments))
    {
        End();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHead, Engine::Component) {}
