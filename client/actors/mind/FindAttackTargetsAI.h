#pragma once

#include "client/actors/ActorEnums.h"
#include "client/battle/ActorList.h"
#include "client/records/HeroEnums.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
struct SkillCondition;
struct SkillItem;
} // namespace Client

namespace TavGamePlay
{

/// How a fighter chooses whom to act on. Sides are seen from it, distances measured from it, and while it is
/// charmed it looks at the opposite camps.
///
/// Whatever is found goes into the caller's list, since skills nest: take a ScratchActors.
class FindAttackTargetsAI : public Engine::Component
{
public:
    using Side = Client::BattleSide;
    using Rule = FindAttackTargetTypes;

    static constexpr int MAX_COUNT = 99;
    static constexpr float AnyRange = -1;

    /// By a skill's rules in turn, until one finds somebody. Replaces what is in the list.
    void FindAttackTargets(ActorList& found, const Client::SkillItem& skill, int targetCount);
    Actor* FindDefaultTarget();
    void FindConditionTargets(ActorList& found, const Client::SkillCondition& condition, float range);
    /// Leaves in the list whom the rule picks; count 0 means all.
    void FindSkillEffectTargets(Rule rule, ActorList& candidates, int count);
    /// One rule; adds to the list.
    void FindAttackTargetsByRuleId(ActorList& found, Rule rule, Side attackSide, float range, int count);

    /// Who may be chosen at all: adds them in the order of the camp. Traps take part only in effects that
    /// they react to.
    void ConfirmCandidates(ActorList& found, Side attackSide, bool includeDead, float range,
                           bool includeTrap = false, int skillEffectId = 0) const;
    /// The same among those who must be attacked first.
    void ConfirmPrecedenceCandidates(ActorList& found, Side attackSide, bool includeDead, float range) const;
    /// Its own camp with it and the summoned, charmed or not.
    void FindPartnersBySide(ActorList& found, bool includeDead) const;

    // For warheads; null when there is nobody.
    Actor* FindRandomTargetByRange(const Actor& around, Side attackSide, float range,
                                   const ActorList* excluded = nullptr);
    Actor* FindTargetBaseOnChainType(float range, const ActorList& excluded, Side targetSide);
    /// Chosen by this fighter's eyes, near another.
    Actor* FindTargetBaseOnSourcesChainType(const Actor& around, float range, const ActorList& excluded,
                                            const Client::Skill& skill);
    /// Everybody in a strip on the ground along the node's forward axis; gives the nearest.
    Actor* FindTargetsByRayBullet(ActorList& found, const Engine::Node& origin, float width, float length,
                                  Side attackSide);

    /// A marker to aim at a place with.
    static Actor* GetLockTargetByPos(Engine::Vector3 position);

protected:
    void OnCreated() override;

private:
    /// Its own, or the other one while it is charmed.
    Side GetEffectiveSide() const;
    /// Adds those whom the rule picks; the candidates are used up. Distances count from `from`, without one
    /// from this fighter.
    void Pick(ActorList& found, Rule rule, ActorList& candidates, int count, const Actor* from = nullptr);
    Actor* PickOne(Rule rule, ActorList& candidates, const Actor* from = nullptr);
    void FindTeamCenterPosition(ActorList& found, const ActorList& candidates);
    void FindTeamSoulActors(ActorList& found, Side attackSide);

    Actor* actor = nullptr;
};

} // namespace TavGamePlay
