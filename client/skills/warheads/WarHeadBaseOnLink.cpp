/*
 * Holds a beam between its caster and one target and hits through it, either once or in timed
 * rows. Launch starts the hits and the timer for the end, while OnFrame fits the beam to both ends
 * again each frame and ends it when either of them is dead or gone.
 */
#include "client/skills/warheads/WarHeadBaseOnLink.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/Beat.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Engine::Vector3;

void WarHeadBaseOnLink::Launch()
{
    WarHead::Launch();
    hitEffect = ShowHitEffect();
    CallLater(settings->DestroyWarHeadTimePoint, [this] { End(); });
    Stretch();
    if (skill && skill->Item->IsBulletCountLimit)
    {
        StartRoutine(SendWaves(skill->EffectCount, skill->EffectInterval));
    }
    else
    {
        Send(aim.actor.Get());
    }
}

Engine::Routine WarHeadBaseOnLink::SendWaves(int count, float interval)
{
    Beat beat(interval);
    // The target is tested before each row, as it may have died during the wait; a count of 0
    // sends nothing.
    for (int wave = 0; wave < count && aim.actor && !aim.actor->IsDead(); ++wave)
    {
        SendRow(wave, aim.actor.Get(), 0);
        co_await beat.Next();
    }
}

void WarHeadBaseOnLink::OnFrame()
{
    if (IsEnded())
    {
        return;
    }
    if (!owner || owner->IsDead() || !aim.actor || aim.actor->IsDead())
    {
        End();
        return;
    }
    Stretch();
}

/// The beam is made one unit long.
void WarHeadBaseOnLink::Stretch()
{
    const Vector3 from = GetLaunchPlace();
    const Vector3 way = aim.GetPlace() - from;
    GetNode().SetPosition(from);
    // Only z is scaled: with the target 7 units away, the one-unit beam gets a z scale of 7.
    GetNode().SetLocalScale({1, 1, Engine::Length(way)});
    GetNode().SetRotation(Engine::LookRotation(way));
}

void WarHeadBaseOnLink::CleanUp()
{
    Client::PoolManager::GetInstance().Store(hitEffect.Get());
    // Takes back the stretch from Stretch, so that it doesn't outlast this use of the node.
    GetNode().SetLocalScale(Vector3(1));
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnLink, TavGamePlay::WarHead) {}
