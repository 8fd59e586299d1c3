#pragma once

#include "client/assets/ObjectPool.h"
#include "client/battle/ActorList.h"
#include "engine/core/Math.h"

namespace Client
{
class Skill;
struct SkillEffectItem;
} // namespace Client

namespace TavGamePlay
{

/// One skill effect in progress: it waits its delay, gives its start buffs, its effect buffs in ticks, its
/// end buffs, and ends. Its caster's manager takes it from the pool, updates it each frame and gives it back.
class SingleSkillEffect : public Client::PooledObject
{
public:
    void StartWork(Actor& caster, int effectId, Actor& lockedTarget, Client::Skill* skill,
                   Engine::Node* warHead, Engine::Vector3 position, int attackCount);
    void Update();
    /// Ends it; nothing that it shows is given back by this alone.
    void StopWork();
    void ClearParticle();
    bool IsStop() const { return isStop; }

    const Client::SkillEffectItem& GetItem() const { return *item; }
    /// As the area has grown or shrunk by now.
    float GetRangeValue(size_t index) const;

private:
    std::shared_ptr<const Client::SkillEffectItem> item;
    bool isStop = true;
};

} // namespace TavGamePlay
