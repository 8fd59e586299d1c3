#pragma once

#include "client/battle/ActorList.h"
#include "client/records/HeroEnums.h"
#include "client/skills/effects/EffectRange.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class SingleSkillEffect;

/// Which of a skill's three lists of effects is sent.
enum class SkillEffectiveTimeTypes
{
    None,
    Common,
    Warhead_Disappear,
    StartPerformingSkill
};

/// The effects that one fighter has cast and that still run, and whom they reach (EffectTargets.cpp).
class SkillEffectManager : public Engine::Component
{
public:
    /// Starts the row of that explosion (past the end: the first) at the target. Nothing in battles that the
    /// server decides. `attackCount` reaches every buff: how many hits of this attack came before, and one.
    void SendSkillBuff(Client::Skill* skill, Actor* lockedTarget, int explosionFlag, Engine::Node* warHead,
                       SkillEffectiveTimeTypes time, int attackCount = 0);
    /// The same for effects by id. `position` places them where there is no warhead; zero: at the target.
    void HandleEffectItems(const std::vector<int>& effects, Actor& lockedTarget, Client::Skill* skill,
                           Engine::Node* warHead, Engine::Vector3 position, int attackCount = 0);

    /// What an aura gives the two teams: into the caster's sums, or out of them.
    void HandleAuraSkillEffect(int buffId, int targetSide, int level, bool isAdd);
    void InsertAuraSkill(const Client::Skill& skill, bool isAdd);

    // Whom an effect reaches; these add to the list.
    void ConfirmAttackTargets(ActorList& found, const SingleSkillEffect& effect) const;
    void ConfirmRangeTargets(ActorList& found, const SingleSkillEffect& effect,
                             Client::BattleSide side) const;
    /// Of either side, alive or not.
    bool CheckActorIsInEffectRange(const SingleSkillEffect& effect, const Actor& checked) const;

    size_t CountRunning() const { return running.size(); }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

private:
    using Arguments = TavNotification::TavEventArgs;

    void OnClear(Engine::Object* sender, Arguments* arguments);
    void OnRemoveSkillEffect(Engine::Object* sender, Arguments* arguments);
    void OnCheckIsInEffectRange(Engine::Object* sender, Arguments* arguments);
    /// Back to the pool with those that have ended.
    void RemoveStopped();
    std::optional<EffectRange::Place> GetCentre(const SingleSkillEffect& effect) const;
    void FindTargetsInNoneRange(ActorList& found, const SingleSkillEffect& effect) const;

    Actor* actor = nullptr;
    std::vector<std::shared_ptr<SingleSkillEffect>> running; // in the order of their start
    bool isWalking = false;
};

} // namespace TavGamePlay
