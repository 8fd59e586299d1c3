#pragma once

#include "client/battle/ActorList.h"
#include "client/skills/performing/SkillEvent.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
struct SkillItem;
} // namespace Client

namespace TavGamePlay
{

class BossSkillBehaviour;

/// Which phase begins; None plays no timeline.
enum class SkillTypes
{
    None,
    DirectOneShot,
    DirectContinuous,
    SingOneShot,
    SingContinuous
};

enum class AttackTypes
{
    None,
    ShortRange,
    LongRange
};

/// Performs one cast of a skill, on an object made from the skill's template: two timelines of things to
/// show, and from the attack frame of the caster's animation on the waves that hit. An actor keeps one for
/// each action of each skill.
class SkillBehaviour : public Engine::Component
{
public:
    enum class SkillStates
    {
        ReadyToGo,
        Singing,
        Outputting,
        Paused,
        Interrupted,
        MoveToTarget,
        Finished
    };

    // What the template says.
    std::string SkillName;
    SkillTypes SkillType = SkillTypes::None;
    AttackTypes AttackType = AttackTypes::None;
    float TimeOfSing = 0;
    float TimeOfOutput = 0;
    std::vector<SkillTimePoint> SingTimeLine; // in order of time
    std::vector<SkillTimePoint> SkillTimeLine;
    std::vector<Engine::Held<Engine::Template>> WarHeadTemplates; // by explosion; none: it hits directly
    std::string LaunchPointTransPath;                             // below the caster's model
    std::vector<std::string> MultiLaunchTransPath;                // in turn, in place of the one above
    bool IsGuidance = true;
    bool WarheadOnAttacker = false;
    bool NeedWarning = false;
    Engine::Held<Engine::Template> WarningTemplate;

    /// Whose it is; again after each change of the model.
    void InitAttackerData(Actor& attacker);
    Actor* Attacker() const;
    void StartPerforming(Client::Skill& skill, const ActorList& targets);
    /// The attack frame; once in a performance.
    void StartSkillAttack();
    /// A further one of the same animation: another set of waves.
    void StartMultiSkillAttack();
    /// Ends all of it at once; what already flies or runs goes on.
    void StopSkillAttack();
    /// Before it goes back to the pool.
    void Reset();

    // In menus, on a model without an actor.
    void InitActorDataForRelax(Engine::Node& avatar);
    void StartPerformingForRelax();

    // The server's.
    void SetLockedTargets(const ActorList& targets) { lockedTargets = targets; }
    void ChangeSkillTargets(const ActorList& targets);

    SkillStates GetState() const { return state; }
    float GetTimeCounter() const { return timeCounter; }
    const Client::SkillItem* GetSkillItem() const { return skillItem.get(); }
    const ActorList& GetLockedTargets() const { return lockedTargets; }

protected:
    void OnStarted() override;
    void OnFrame() override;

    /// One shot. The indices: the wave, the bullet among those at one target, the target.
    virtual void InstantiateWarHead(int /*explosionFlag*/, int /*bulletFlag*/, int /*targetFlag*/) {}

    Engine::Ref<Actor> attacker;
    Engine::Ref<Client::Skill> skill;
    std::shared_ptr<const Client::SkillItem> skillItem; // as the cast began
    ActorList lockedTargets;
    BossSkillBehaviour* bossSkillBehaviour = nullptr;

private:
    SkillStates state = SkillStates::ReadyToGo;
    float timeCounter = 0;
};

} // namespace TavGamePlay
