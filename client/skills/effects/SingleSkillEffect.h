#pragma once

#include "client/assets/ObjectPool.h"
#include "client/battle/ActorList.h"
#include "client/skills/effects/EffectRange.h"
#include "client/skills/Ticks.h"
#include "engine/core/Math.h"

namespace Client
{
class Skill;
struct SkillEffectItem;
} // namespace Client

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

class SkillEffectManager;
class WarHead;

/// One skill effect in progress: it waits its delay, gives its start buffs, its effect buffs in ticks, its
/// end buffs, and ends. Its caster's manager takes it from the pool, updates it each frame and gives it back.
///
/// Three modes change that. An area may grow or shrink meanwhile. A place may have to be captured first, by
/// standing on it. In a zone the effect buffs belong to whoever is inside, and to nobody else.
class SingleSkillEffect : public Client::PooledObject
{
public:
    using Place = EffectRange::Place;

    void StartWork(Actor& caster, const std::shared_ptr<const Client::SkillEffectItem>& record,
                   Actor& lockedTarget, Client::Skill* skill, Engine::Node* warHead, Engine::Vector3 position,
                   int attackCount);
    void Update();
    /// Ends it; nothing that it shows is given back by this alone.
    void StopWork();
    void ClearParticle();
    bool IsStop() const { return run.isStop; }

    const Client::SkillEffectItem& GetItem() const { return *item; }
    Actor* GetLockedTarget() const { return run.lockedTarget.Get(); }
    /// The area as it has grown or shrunk by now.
    EffectRange GetRange() const;
    /// Where its warhead is, or what it has put up itself.
    std::optional<Place> GetOwnPlace() const;

    /// Of a zone: somebody may have walked in or out.
    void CheckIsInEffectRange(Actor& checked);
    void OnRemoved(bool isNeedEffect);

private:
    enum class Capture
    {
        None,
        Forward,
        Reverse,
        EffectExcuted,
        Pause
    };

    /// One use of the object.
    struct Run
    {
        Engine::Ref<Actor> actor;
        Engine::Ref<Actor> lockedTarget;
        Engine::Ref<Client::Skill> skill;
        Engine::Ref<Engine::Node> warHead;
        int attackCount = 0;
        std::optional<Place> place; // of what it shows itself, from the first moment on
        Engine::Ref<Engine::Node> particle;

        float timer = 0;
        float tickStart = 0; // when its ticks begin to count
        Ticks ticks;
        int effectiveTimes = 0; // targets hit by effect buffs
        bool isReady = false;
        bool isEffectExcuted = false; // the start buffs are given
        bool isEndBuffsSent = false;
        bool isZoneOpen = false;
        bool isStop = true;

        bool isSpreading = false;
        float spreadTime = 0;
        Capture capture{};
        float captureTimer = 0;
        float progress = 0; // from the other side's to its own
    };

    SkillEffectManager* GetManager() const;
    int GetSkillId() const;
    WarHead* GetWarHead() const;
    Place ChoosePlace(Engine::Vector3 position) const;
    void ShowParticle();
    void ShowState(const char* state, float normalizedTime, float speed);
    const std::vector<float>* GetRangeChange() const;
    float GetRangeValue(size_t index) const;
    /// `now` counts from the end of the delay.
    void Tick(float now);
    void DoSendBuffJob(const std::vector<int>& buffs, bool isEffectBuff);
    void HandleCommonBuffs(const std::vector<int>& buffs, bool isEffectBuff);
    void GiveBuff(int buffId, Actor& target, int targetsCount, bool isAnySide, Engine::Vector3 position);
    float GetSpread() const;
    void Spread();
    bool CanSpread() const;
    void Progress();
    Capture GetCaptureState() const;
    void DoDestroyJob();

    std::shared_ptr<const Client::SkillEffectItem> item;
    Run run;
};

} // namespace TavGamePlay
