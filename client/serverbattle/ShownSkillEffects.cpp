/*
 * Shows, drives and removes pooled effect nodes under the instance numbers of the server. A node
 * is loaded asynchronously, so each request gets an order number, and on arrival the node is kept
 * only if that order is still the awaited one; otherwise it goes straight back to the pool. A
 * control that comes before its node is remembered and applied by Add. All of this lives in one
 * shared block, which the load callbacks refer to weakly.
 */
#include "client/serverbattle/ShownSkillEffects.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/GroundPlane.h"
#include "client/records/SkillItem.h"
#include "client/records/SkillRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Node.h"

namespace Client
{

namespace
{

constexpr int Forward = 1;
constexpr int Pause = 0;
constexpr int Reverse = -1;
constexpr float StillProgress = 1e-6f;

} // namespace

// A forward time of 2 and a reverse time of 4 give -0.5, half as fast backwards. A reverse time
// near 0 gives 0 instead of a division by zero.
float ShownSkillEffects::GetReverseSpeed(const SkillEffectItem& item)
{
    if (!item.IsProgressEffectType)
    {
        return -1;
    }
    return std::abs(item.ProgressReverseTime) < StillProgress
               ? 0
               : -item.ProgressForwardTime / item.ProgressReverseTime;
}

// Only a negative share in the mode with inversion is rescaled: -0.5 with an inversion time of 3
// and a forward time of 2 becomes -0.75. The check on the forward time guards the division.
float ShownSkillEffects::GetProgressEffectForwardPercent(const SkillEffectItem& item, float percent)
{
    const bool isInverted = percent < 0 && item.ProgressMode == ProgressEffectType::BothSideCanInversion &&
                            std::abs(item.ProgressForwardTime) >= StillProgress;
    return isInverted ? percent * item.ProgressReverseTimeInversion / item.ProgressForwardTime : percent;
}

Engine::Node* ShownSkillEffects::Find(int id) const
{
    const auto found = shown->effects.find(id);
    return found != shown->effects.end() ? found->second.Get() : nullptr;
}

void ShownSkillEffects::ShowSkillEffect(const ServerBattleData::ShowSkillEffectData& data,
                                        Engine::Vector3 place, const TavGamePlay::Actor* attacker)
{
    constexpr int chest = 6;
    auto& records = StaticConfigManager::GetInstance();
    const auto item = records.GetSkillEffectItemByItemID(data.EffectID);
    Engine::Quaternion rotation = Engine::AngleAxis(0, {0, 1, 0});
    if (records.GetSkillItemByItemID(data.SkillId)->EffectLocatorIsAttacker)
    {
        // Nothing has been changed up to here, so without an attacker an effect already shown
        // under this number stays.
        if (attacker == nullptr)
        {
            return;
        }
        // Must come before the next line, which overwrites the place that the rotation is taken
        // from.
        rotation = GroundPlane::LookRotationForXZ(place, attacker->GetNode().GetPosition());
        place = attacker->GetActorPartByIndex(chest).GetPosition();
    }
    const int order = ++shown->orders;
    // Replaces an older order under the same number, so a node still loading for that one is
    // pooled when it comes.
    shown->awaited[data.InstanceID] = order;
    // The lambda holds no strong reference: once the owner is gone the lock fails, and the late
    // node is still returned to the pool.
    const auto arrived = [all = std::weak_ptr(shown), item, order, id = data.InstanceID](Engine::Node* node)
    {
        const auto living = all.lock();
        const bool isAwaited = living && living->awaited.contains(id) && living->awaited[id] == order;
        if (isAwaited)
        {
            living->awaited.erase(id);
        }
        if (node != nullptr)
        {
            if (isAwaited)
            {
                Add(*living, id, *item, *node);
            }
            else
            {
                PoolManager::GetInstance().Store(node);
            }
        }
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, item->ParticleURL, place, rotation);
}

void ShownSkillEffects::Add(Shown& shown, int id, const SkillEffectItem& item, Engine::Node& node)
{
    // The new node takes the slot first, and the one shown there before goes to the pool.
    PoolManager::GetInstance().Store(std::exchange(shown.effects[id], node).Get());
    if (item.IsProgressEffectType)
    {
        Drive(node, item, Pause, {});
    }
    // Comes after the pause above, so that an early control wins over standing still. Only its
    // type was kept, hence no share.
    if (const auto control = shown.controls.find(id); control != shown.controls.end())
    {
        Drive(node, item, control->second, {});
    }
}

void ShownSkillEffects::HideSkillEffect(int id)
{
    // An effect still loading has no node to store; without its entry here, it is pooled on
    // arrival.
    shown->awaited.erase(id);
    if (const auto effect = shown->effects.extract(id))
    {
        PoolManager::GetInstance().Store(effect.mapped().Get());
    }
}

void ShownSkillEffects::ControlSkillEffect(const ServerBattleData::ControlSkillEffect& data)
{
    if (Engine::Node* node = Find(data.InstanceID))
    {
        Drive(*node, *StaticConfigManager::GetInstance().GetSkillEffectItemByItemID(data.EffectID),
              data.ControlType, data.ControlValue);
    }
    else
    {
        shown->controls[data.InstanceID] = data.ControlType;
    }
}

/// Without a share it goes on from where it is.
void ShownSkillEffects::Drive(Engine::Node& node, const SkillEffectItem& item, int control,
                              std::optional<float> share)
{
    auto* const animator = node.Get<Engine::Animator>();
    if (animator == nullptr || control < Reverse || control > Forward)
    {
        return;
    }
    animator->speed = control == Pause ? 0 : 1;
    // An effect without progress is replayed only in reverse and with a share; otherwise setting
    // the animator's speed is all it needs.
    if (control == Pause || (!item.IsProgressEffectType && (control == Forward || !share)))
    {
        return;
    }
    const float speed = control == Forward ? 1 : GetReverseSpeed(item);
    float start = share.value_or(animator->GetCurrentState().normalizedTime);
    if (control == Forward && share)
    {
        start = GetProgressEffectForwardPercent(item, *share);
    }
    animator->SetFloat("Speed", speed);
    // A speed of 0 means that the area cannot ebb, so it is put at its beginning at once.
    animator->Play("Ani_Progress_State", 0, std::abs(speed) < StillProgress ? 0 : start);
}

void ShownSkillEffects::Clear()
{
    // In its place, as scripts may hold the controls; what still loads must not pass for a new one.
    const Shown before = std::exchange(*shown, Shown{.orders = shown->orders});
    for (const auto& [id, effect] : before.effects)
    {
        PoolManager::GetInstance().Store(effect.Get());
    }
}

} // namespace Client
