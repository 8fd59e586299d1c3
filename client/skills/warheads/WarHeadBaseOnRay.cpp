/*
 * Casts a straight ray from the caster that strikes at launch and then at a fixed interval. Check
 * finds the target, or takes the server's when steered, and Strike draws the ray and sends the
 * hit. StartFlight has to come before OnFrame does anything, and CleanUp takes the drawn line and
 * the hit effect away again.
 */
#include "client/skills/warheads/WarHeadBaseOnRay.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/assets/PoolManager.h"
#include "client/base/GroundPlane.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/skills/warheads/WarheadSegments.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Engine::Vector3;

void WarHeadBaseOnRay::Launch()
{
    // Cleared before the base's Launch, so that a StartFlight called from there wouldn't be
    // undone.
    isLaunched = false;
    serverTarget = nullptr;
    WarHead::Launch();
    GetNode().SetRotation(settings->GetShot().calculateRotation);
    hitEffect = ShowHitEffect();
    CallLater(settings->DestroyWarHeadTimePoint, [this] { End(); });
    Check();
}

void WarHeadBaseOnRay::StartFlight()
{
    isLaunched = true;
    serverTarget = aim.actor;
    refreshTimer = 0;
}

void WarHeadBaseOnRay::OnFrame()
{
    if (IsEnded() || !isLaunched)
    {
        return;
    }
    constexpr float slack = 1e-4f; // sums of frames miss it by their last digit
    refreshTimer += Engine::Time::Delta();
    if (refreshTimer >= CheckInterval - slack)
    {
        // With an interval of 0.1 and frames of 0.04, the third frame brings 0.12: one check, and
        // 0.02 is kept. A very long frame still makes one check, and the frames after it catch up.
        refreshTimer -= CheckInterval; // the rest counts: it hits as often on every machine
        Check();
    }
    // Tested again, because Check may just have ended the ray.
    if (IsEnded() || !owner)
    {
        return;
    }
    const BuffManager* buffs = owner->GetBuffManager();
    if (buffs != nullptr && buffs->GetCounters().BulletRotationSpeed != 0 && !buffs->CanNotMove())
    {
        const Vector3 euler = GetNode().GetEuler();
        // The speed is in degrees a second: 90 with a frame of 0.02 turns it by 1.8.
        GetNode().SetEuler(
            {euler.x, euler.y + buffs->GetCounters().BulletRotationSpeed * Engine::Time::Delta(), euler.z});
    }
    // The caster faces along the ray in each of these frames, even when no buff turns it.
    owner->GetNode().SetRotation(GetNode().GetRotation());
}

void WarHeadBaseOnRay::Check()
{
    if (!owner || owner->IsDead() || !skill)
    {
        End();
        return;
    }
    if (IsSteered())
    {
        Strike(serverTarget.Get());
        return;
    }
    ScratchActors inside;
    Strike(owner->GetFindAttackTargetsAI()->FindTargetsByRayBullet(
        *inside, GetNode(), settings->Width, settings->Length,
        static_cast<Client::BattleSide>(skill->Item->TargetSide)));
}

/// The ray ends at the first target.
void WarHeadBaseOnRay::Strike(Actor* target)
{
    // Needs the skill, which both callers test first. Without a target the ray is drawn at full
    // length and Send gets null.
    const Vector3 from = skill->Item->NeedFixedBulletPos ? GetNode().GetPosition() : GetLaunchPlace();
    const float length = target != nullptr
                             ? Client::GroundPlane::DistanceForXZ(
                                   from, target->GetActorPart(Actor::Locators::Body_Bone).GetPosition())
                             : settings->Length;
    // Only the length comes from the target; the direction stays the node's own.
    WarheadSegments::Draw(GetNode(), from, from + GetNode().GetForward() * length);
    Send(target);
}

void WarHeadBaseOnRay::CleanUp()
{
    Client::PoolManager::GetInstance().Store(hitEffect.Get());
    WarheadSegments::Hide(GetNode());
}

void WarHeadBaseOnRay::ChangeBulletTarget(const std::vector<int>& actorIds)
{
    // Only the first id counts. An empty list clears the target, and the next steered Check then
    // draws the full ray.
    serverTarget = actorIds.empty() ? nullptr : FindActor(actorIds[0]);
    if (serverTarget && skill)
    {
        Strike(serverTarget.Get());
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnRay, TavGamePlay::WarHead) {}
