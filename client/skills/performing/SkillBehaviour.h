#pragma once

#include "client/battle/ActorList.h"
#include "client/skills/performing/SkillEvent.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
struct SkillItem;
} // namespace Client

namespace Engine
{
class Animator;
class AudioSource;
class LineRenderer;
} // namespace Engine

namespace TavGamePlay
{

class Battle;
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
///
/// SkillBehaviour.cpp has the timelines, SkillWaves.cpp what hits and the dashes, SkillShow.cpp what is seen
/// and heard.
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
    /// Nor is there a fight: authors see it whole, at those who stand there.
    void StartPerformingForEditor();
    std::vector<Engine::Ref<Engine::Node>> AttackTargets; // of that
    bool IsInPreView = false;

    // The server's.
    void SetLockedTargets(const ActorList& targets) { lockedTargets = targets; }
    void ChangeSkillTargets(const ActorList& targets);

    SkillStates GetState() const { return now.state; }
    /// It is only being prepared.
    bool AwaitsAttack() const { return now.awaitsAttack; }
    float GetTimeCounter() const { return now.timeCounter; }
    const Client::SkillItem* GetSkillItem() const { return skillItem.get(); }
    const ActorList& GetLockedTargets() const { return lockedTargets; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

    /// It keeps its own: a hit may begin the next performance while its wave still goes through its targets.
    struct Wave
    {
        Engine::Held<Engine::Template> warHead; // none: it hits directly
        ActorList targets;
        int explosionFlag = 0;
    };
    /// One shot: the bullet among those at one target, and the target.
    virtual void InstantiateWarHead(const Wave& /*wave*/, int /*bulletFlag*/, int /*targetFlag*/) {}
    /// Several take turns, from cast to cast. Null for none.
    Engine::Node* GetCurrentLaunch();

    Engine::Ref<Battle> battle; // the attacker's
    Engine::Ref<Actor> attacker;
    Engine::Ref<Engine::Node> avatar; // the attacker's node; in menus the model itself
    Engine::Ref<Client::Skill> skill;
    std::shared_ptr<const Client::SkillItem> skillItem; // as the cast began
    ActorList lockedTargets;
    BossSkillBehaviour* bossSkillBehaviour = nullptr;

private:
    using Timeline = std::vector<SkillTimePoint>;

    /// One cast, thrown away with it.
    struct Performance
    {
        SkillStates state = SkillStates::ReadyToGo;
        float timeCounter = 0;          // in the phase
        size_t groupBegin = 0;          // of the phase's timeline: what is due next
        size_t groupEnd = 0;            // all at the same moment
        float nextTriggerTimePoint = 0; // which is this
        bool awaitsAttack = true;
        int explosionFlag = -1;    // of the latest wave or hop
        int moveToTargetFlag = -1; // of the latest pause for a dash
        std::string continueAniName;
        std::string currentAniName;
    };
    struct Line
    {
        Engine::Ref<Engine::LineRenderer> renderer;
        Engine::Ref<Engine::Node> from;
        Client::ComponentLocator::Locators to{};
        size_t target = 0; // among the locked ones
    };

    void EndAll();
    void EndSkill();
    void BeginTimeline();
    void FillUpEventCache(const Timeline& timeline, size_t begin);
    void PlayDueEvents(const Timeline& timeline);
    void RefreshSkillState();
    void ParseEvent(const SkillEvent& event);

    void DoSkillAttackJob();
    bool NeedInstantiateBullet() const;
    Engine::Routine RepeatWaves(int count, float interval);
    void DoWave();
    void InstantiateWarHeads(const Wave& wave);
    void SendSkillBuffs(const Wave& wave);
    bool IsAttackTargetsExist();
    bool RelockTargets();
    bool FindNextShuttleTarget();
    void StartDash(Actor& target);
    Engine::Routine MoveToTarget(Engine::Ref<Actor> target);
    void StartDashHome();
    Engine::Routine MoveHome();
    void ArriveHome();
    void ShowBars(bool isShown);

    void PlayParticleFX(const SkillEvent& event);
    void PlayParticleFXAtTarget(const SkillEvent& event);
    void PlayAudio(const SkillEvent& event);
    void TriggerAnimation(const SkillEvent& event);
    void PlayLineEffect(const SkillEvent& event);
    void TriggerContinueAnimation();
    Engine::Routine TriggerIdleAnimation(float duration);
    void RefreshLineEffect();
    void ClearShown();
    void ShowTargetWarning();
    void ShowSkillWarning();
    void DestoryTargetWarning();
    void ClearSkillWarning();
    Engine::Node* FindReference(const std::string& path) const;
    Engine::Node& ShowEffect(const SkillEvent& event, Engine::Node* reference, const Actor& wearer);

    Performance now;
    int performances = 0; // begun or stopped so far: names the running one
    bool isGuidanceAtFirst = true;
    bool isAway = false; // the model, on a dash
    Engine::Ref<Engine::Animator> animator;
    std::vector<Engine::Ref<Engine::Node>> launchPoints;
    size_t launchFlag = 0;
    std::vector<std::pair<std::string, Engine::Ref<Engine::Node>>> references; // by path below the model

    std::vector<Engine::Ref<Engine::Node>> particles;
    std::vector<Engine::Ref<Engine::AudioSource>> sounds;
    std::vector<Line> lines;
    std::vector<Engine::Ref<Engine::Node>> skillWarnings;
    std::vector<Engine::Ref<Engine::Node>> targetWarnings;
    int targetWarningRequest = 0; // late answers to an older one go straight back
};

} // namespace TavGamePlay
