#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Animator;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

// Things of battle scenes that move by themselves or with the fight.

/// Looks one way, whoever turns it.
class BossRotationController : public Engine::Component
{
public:
    float RotationEulerY = 0;

private:
    void OnLateFrame() override;
};

/// Calls for help now and then, until the boss falls.
class BossSummonAnimationController : public Engine::Component
{
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnActorIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnPlayAgain(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    static float DrawInterval();

    float interval = 0;
    float timer = 0;
};

/// Plays as its object turns, and stands still with it.
class GargoyleAnimationController : public Engine::Component
{
    enum class RotateType
    {
        None,
        Clockwise,
        AntiClockwise
    };

    void OnStarted() override;
    void OnFixedStep() override { hasStepped = true; }
    void OnFrame() override;
    void Show(RotateType type);

    float oldYaw = 0;
    bool hasStepped = false; // what goes round a boss turns in steps, and there are more frames than those
    std::optional<RotateType> shown;
};

/// Marks the place of a fight for the scene's author. Once a script has switched it on, the log has a line
/// for each visit.
class CheckPointTrigger : public Engine::Component
{
public:
    int CheckPointNumber = 0;

private:
    void OnCreated() override;
    void OnTriggerEnter(Engine::Collider& other) override;
};

struct AnimatorData
{
    Engine::Ref<Engine::Animator> Anim;
    std::string Trigger;
};

/// What the scene plays as a section's fight begins and as it ends, and how long the fight waits for that.
struct BattleAnimator
{
    std::vector<AnimatorData> StartAnimatorDataList;
    std::vector<AnimatorData> EndAnimatorDataList;
    float StartBattleWiatTime = 0;
    float EndBattleWiatTime = 0;
    bool IsFold = true;
};

class BattleAnimatorManager : public Engine::Component
{
public:
    std::vector<BattleAnimator> AnimatorList; // by section

    /// Gives the seconds to wait; 0 when the section has nothing to show.
    float Play(int section, bool isStart) const;
    /// As the scene began, for a replay.
    void Rewind() const;
    /// What played at the start stands still from now on.
    void Freeze(int section) const;
    /// All of them in turn, for the scene's author.
    void PreView() { StartRoutine(PlayAll()); }

private:
    Engine::Routine PlayAll();
};

/// Objects that the scene's author keeps together.
class BattleEditorCenter : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Node>> becList;
};

} // namespace TavGamePlay
