/*
 * Turns a targeting rule into actors in two stages: a Confirm method filters a camp by life, traps
 * and range, then Pick sorts, draws or filters those candidates and appends the chosen ones to the
 * caller's list. Default_Target, Myself and Team_Soul skip both stages and are answered from the
 * actor or the battle. Skills, conditions and default targets enter through
 * FindAttackTargetsByRuleId, while the searches for warheads gather and thin out candidates
 * themselves. Sorting writes its key into SortDataForFloat on the actors, so that field means
 * nothing after the next sort.
 */
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/actors/Actor.h"
#include "client/actors/special/LocatingActor.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/base/GroundPlane.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleData.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/SkillRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Engine::Vector3;
using Rule = FindAttackTargetTypes;

namespace
{

/// What a rule that sorts goes by; the smallest come first.
struct SortKey
{
    Rule rule;
    // `self` is the actor that distances count from, which need not be the one that chooses.
    float (*get)(const Actor& self, const Actor& other);
};

// Rules missing here are left to the switch in Pick. Where the largest should win the value is
// negated: distances 3 and 8 become -3 and -8, so 8 comes first. For the nearest rule the
// measuring actor gets 999 in place of its own distance 0, or it would beat all others; it can
// still be picked when nobody else is there.
constexpr SortKey SortKeys[]{
    {Rule::Nearest_Distance,
     [](const Actor& self, const Actor& other) { return &self == &other ? 999 : self.DistanceTo(other); }},
    {Rule::Farthest_Distance, [](const Actor& self, const Actor& other) { return -self.DistanceTo(other); }},
    {Rule::Precedence_Farthest_Distance,
     [](const Actor& self, const Actor& other) { return -self.DistanceTo(other); }},
    {Rule::Least_HP_Percent, [](const Actor&, const Actor& other) { return other.Hero->GetHPShare(); }},
    {Rule::Highest_HP_Percent, [](const Actor&, const Actor& other) { return -other.Hero->GetHPShare(); }},
    {Rule::Highest_HP, [](const Actor&, const Actor& other) { return -other.Hero->GetHP(); }},
    {Rule::Least_HP, [](const Actor&, const Actor& other) { return other.Hero->GetHP(); }},
    {Rule::Highest_Hatred, [](const Actor&, const Actor& other) { return -other.Hero->GetHatred(); }},
    {Rule::Least_Hatred, [](const Actor&, const Actor& other) { return other.Hero->GetHatred(); }},
    {Rule::Precedence_Hatred, [](const Actor&, const Actor& other) { return other.Hero->GetHatred(); }},
};

void Remove(ActorList& list, const Actor* actor)
{
    std::erase_if(list, [actor](const auto& one) { return one == actor; });
}

// Searches the whole excluded list for each entry. Those that stay keep their order, which the
// stable sort in Pick later relies on to settle ties.
void RemoveAll(ActorList& list, const ActorList& excluded)
{
    std::erase_if(list, [&](const auto& one)
                  { return std::find(excluded.begin(), excluded.end(), one) != excluded.end(); });
}

void AddFirst(ActorList& found, const ActorList& candidates, int count)
{
    // Both bounds and the count are signed, so a negative count gives 0 instead of a huge number,
    // and 99 with 4 candidates gives 4. The range can therefore not run past the end.
    const auto size = std::clamp<std::ptrdiff_t>(count, 0, static_cast<std::ptrdiff_t>(candidates.size()));
    found.insert(found.end(), candidates.begin(), candidates.begin() + size);
}

/// The player's heroes, and what they have summoned.
bool CanBeControlled(const Actor& actor)
{
    const auto& team = Fighters::Of(actor.GetBattle()).players;
    // A summoned actor is judged by its direct owner only: the owner itself has to stand among the
    // players, so a chain of summons is not followed further up.
    const Actor* master = actor.IsSummoned() ? actor.Owner.Get() : &actor;
    return std::find(team.begin(), team.end(), master) != team.end();
}

bool UsesPrecedence(Rule rule)
{
    // These rules draw from the first targets instead of the whole camp; after that Pick sorts
    // them by the table like the others.
    return rule == Rule::Precedence_Hatred || rule == Rule::Precedence_Farthest_Distance;
}

} // namespace

void FindAttackTargetsAI::OnCreated()
{
    // The searches below use this pointer without a null check, so none of them may run earlier.
    actor = Get<Actor>();
}

Client::BattleSide FindAttackTargetsAI::GetEffectiveSide() const
{
    // An actor without a buff manager counts as not charmed. Only the two Confirm methods ask for
    // this side; the partners, the team soul and the boss circle go by the actor's real side.
    const BuffManager* buffs = actor->GetBuffManager();
    return buffs != nullptr && buffs->IsCharmed() ? actor->GetOppositeSide() : actor->Side;
}

void FindAttackTargetsAI::ConfirmCandidates(ActorList& found, Side attackSide, bool includeDead, float range,
                                            bool includeTrap, int skillEffectId) const
{
    for (const auto& one : Fighters::Of(actor->GetBattle()).GetCamp(GetEffectiveSide(), attackSide))
    {
        // The sort keys read Hero unchecked, so an entry without one has to be dropped here,
        // before it can reach Pick.
        if (!one || !one->Hero || (one->IsDead() && !includeDead))
        {
            continue;
        }
        if (one->ActorType == ActorType::Trap)
        {
            // An empty list means that the trap reacts to every effect. With 12 and 15 in it, only
            // a skillEffectId of 12 or 15 lets the trap through, and even then includeTrap must be
            // set, which it is not by default.
            const auto& effects = one->Hero->SummonTrapEffectIds;
            const bool reacts =
                effects.empty() || std::find(effects.begin(), effects.end(), skillEffectId) != effects.end();
            if (!includeTrap || !reacts)
            {
                continue;
            }
        }
        // The margin of 0.1 keeps a target on the very edge: a range of 5 accepts 5.08 and refuses
        // 5.2. AnyRange is compared exactly, so it must be passed on unchanged; another negative
        // such as -2 would match nobody.
        if (range == AnyRange || actor->DistanceTo(*one) <= range + 0.1f)
        {
            found.push_back(one);
        }
    }
}

// Differs from ConfirmCandidates in the list it reads and in having no test for traps. Hero, life
// and range are checked in the same way, so the result is fit for the same sort keys.
void FindAttackTargetsAI::ConfirmPrecedenceCandidates(ActorList& found, Side attackSide, bool includeDead,
                                                      float range) const
{
    for (const auto& one : Fighters::Of(actor->GetBattle()).GetFirstTargets(GetEffectiveSide(), attackSide))
    {
        if (one && one->Hero && (includeDead || !one->IsDead()) &&
            (range == AnyRange || actor->DistanceTo(*one) <= range + 0.1f))
        {
            found.push_back(one);
        }
    }
}

void FindAttackTargetsAI::Pick(ActorList& found, Rule rule, ActorList& candidates, int count,
                               const Actor* from)
{
    const auto key = std::find_if(std::begin(SortKeys), std::end(SortKeys),
                                  [rule](const SortKey& one) { return one.rule == rule; });
    if (key != std::end(SortKeys))
    {
        // Sorting is left out when everybody will be taken anyway. With count 5 and 3 candidates
        // all 3 are added in the order of the camp, so the first one is then not necessarily the
        // best. PickOne asks for 1, so it gets a sorted list as soon as there are two candidates.
        if (count < static_cast<int>(candidates.size()))
        {
            for (const auto& one : candidates)
            {
                // The keys are worked out once per candidate before the sort, so the comparison
                // only reads a stored number and cannot change its mind halfway.
                one->SortDataForFloat = key->get(from != nullptr ? *from : *actor, *one);
            }
            // Among equals the order of the camp decides, so that a fight repeats.
            std::stable_sort(candidates.begin(), candidates.end(),
                             [](const auto& a, const auto& b)
                             { return a->SortDataForFloat < b->SortDataForFloat; });
        }
        AddFirst(found, candidates, count);
        return;
    }
    switch (rule)
    {
    case Rule::AnyOne:
        for (int i = 0; i < count && !candidates.empty(); ++i)
        {
            const int index = Engine::Random::Range(0, static_cast<int>(candidates.size()));
            found.push_back(candidates[static_cast<size_t>(index)]);
            // Taking the drawn entry out keeps it from being drawn again. It also shrinks the
            // range for the next draw and ends the loop early: count 5 with 3 candidates gives 3.
            candidates.erase(candidates.begin() + index);
        }
        break;
    case Rule::All_Team_Formation_Center:
        // Gives one marker at most, whatever the count.
        FindTeamCenterPosition(found, candidates);
        break;
    case Rule::TargetCamp_Except_Target:
        // The one left out is the choosing actor itself. The rest are taken from the front of the
        // camp without sorting.
        Remove(candidates, actor);
        AddFirst(found, candidates, count);
        break;
    case Rule::TargetCamp_Can_Control:
        std::erase_if(candidates, [](const auto& one) { return !CanBeControlled(*one); });
        AddFirst(found, candidates, count);
        break;
    // A rule known neither to the table nor to this switch adds nobody, so a caller that tries
    // several rules simply goes on to the next.
    default:
        break;
    }
}

Actor* FindAttackTargetsAI::PickOne(Rule rule, ActorList& candidates, const Actor* from)
{
    ScratchActors found;
    Pick(*found, rule, candidates, 1, from);
    // The scratch list ends with this call, and the bare pointer handed back holds no reference of
    // its own.
    return found->empty() ? nullptr : found->front().Get();
}

void FindAttackTargetsAI::FindAttackTargetsByRuleId(ActorList& found, Rule rule, Side attackSide, float range,
                                                    int count)
{
    switch (rule)
    {
    case Rule::Default_Target:
        // Without a default target nothing is added, and the caller may try its next rule. Neither
        // side, range nor count is applied to the target.
        if (Actor* target = actor->GetDefaultAttackTarget())
        {
            found.emplace_back(target);
        }
        return;
    case Rule::Myself:
        found.emplace_back(actor);
        return;
    case Rule::Team_Soul:
        FindTeamSoulActors(found, attackSide);
        return;
    default:
        break;
    }
    // From here on the dead are left out, and so are traps, since includeTrap keeps its default.
    ScratchActors candidates;
    if (UsesPrecedence(rule))
    {
        ConfirmPrecedenceCandidates(*candidates, attackSide, false, range);
    }
    else
    {
        ConfirmCandidates(*candidates, attackSide, false, range);
    }
    Pick(found, rule, *candidates, count);
}

void FindAttackTargetsAI::FindAttackTargets(ActorList& found, const Client::SkillItem& skill, int targetCount)
{
    // Has to happen before the loop: leftovers from an earlier search would look like a find of
    // the first rule and stop the others from being tried.
    found.clear();
    for (const int rule : skill.TargetTypes)
    {
        FindAttackTargetsByRuleId(found, static_cast<Rule>(rule), static_cast<Side>(skill.TargetSide),
                                  skill.AttackRange, targetCount);
        // The rules are alternatives, not a sum. With Default_Target followed by Nearest_Distance,
        // the nearest is looked for only when there is no default target.
        if (!found.empty())
        {
            return;
        }
    }
}

Actor* FindAttackTargetsAI::FindDefaultTarget()
{
    if (!actor->Hero || !actor->Hero->CharacterItem)
    {
        return nullptr;
    }
    ScratchActors found;
    for (const int rule : actor->Hero->CharacterItem->TargetRules)
    {
        // No range is set, so the target may stand far beyond the reach of any skill.
        FindAttackTargetsByRuleId(*found, static_cast<Rule>(rule),
                                  actor->Hero->CharacterItem->DefaultTargetSide, AnyRange, 1);
        if (!found->empty())
        {
            return found->front().Get();
        }
    }
    return nullptr;
}

void FindAttackTargetsAI::FindConditionTargets(ActorList& found, const Client::SkillCondition& condition,
                                               float range)
{
    found.clear();
    // With MAX_COUNT as the count, a rule that sorts lets up to 99 candidates through unsorted, so
    // what comes back is everybody in range in the order of the camp.
    FindAttackTargetsByRuleId(found, static_cast<Rule>(condition.TargetType),
                              static_cast<Side>(condition.TargetSide), range, MAX_COUNT);
}

void FindAttackTargetsAI::FindSkillEffectTargets(Rule rule, ActorList& candidates, int count)
{
    // Pick changes the candidates while it reads them and appends to its output, so the two must
    // be different lists. The swap then gives the caller the result under its own name.
    ScratchActors found;
    Pick(*found, rule, candidates, count == 0 ? MAX_COUNT : count);
    candidates.swap(*found);
}

void FindAttackTargetsAI::FindPartnersBySide(ActorList& found, bool includeDead) const
{
    const auto& battle = actor->GetBattle();
    const auto& data = ClientBattleData::Of(battle);
    const auto add = [&](const ActorList& team, bool onlyMine)
    {
        for (const auto& one : team)
        {
            // No hero is asked for here, unlike in the Confirm methods, so whoever uses the list
            // must reckon with an entry that has none.
            if (one && (includeDead || !one->IsDead()) && (!onlyMine || one->Side == actor->Side))
            {
                found.push_back(one);
            }
        }
    };
    if (actor->Side == Side::Enemy)
    {
        add(Fighters::Of(battle).GetEnemies(), false);
    }
    else if (actor->Side == Side::Player)
    {
        add(Fighters::Of(battle).players, false);
        add(data.HostageTeam, false);
    }
    else
    {
        // An actor of any other side gets no partners, not even the summoned ones.
        return;
    }
    // This list is the one filtered by side; the teams above are taken whole.
    add(data.SummonTeam, true);
}

/// Around the team; a boss aims where it circles.
void FindAttackTargetsAI::FindTeamCenterPosition(ActorList& found, const ActorList& candidates)
{
    const auto& battle = actor->GetBattle();
    const auto& centre = BossCircle::Of(battle).Centre;
    const bool isAroundBoss = BattlePhase::Of(battle).mode == BattleModes::BattleMode_B;
    // Candidates do not matter in this case: the marker is placed even when there are none.
    if (isAroundBoss && actor->Side == Side::Enemy && centre)
    {
        found.emplace_back(GetLockTargetByPos(centre->GetPosition()));
        return;
    }
    // Two sums are kept, since those in formation decide alone if there are any. With two in
    // formation at x 0 and 4 and a third outside it at 20, the centre is 2, not 8; with nobody in
    // formation all are averaged.
    Vector3 inFormation{0};
    Vector3 all{0};
    int count = 0;
    for (const auto& one : candidates)
    {
        all += one->GetNode().GetPosition();
        if (one->IsInTeamFormation())
        {
            inFormation += one->GetNode().GetPosition();
            ++count;
        }
    }
    // Guards the division by the number of candidates; without any, no marker is made.
    if (!candidates.empty())
    {
        found.emplace_back(GetLockTargetByPos(count > 0 ? inFormation / static_cast<float>(count)
                                                        : all / static_cast<float>(candidates.size())));
    }
}

/// Only round a boss: he stands for the one side, the soul of the team for the other.
void FindAttackTargetsAI::FindTeamSoulActors(ActorList& found, Side attackSide)
{
    const auto& battle = actor->GetBattle();
    const auto& boss = BossCircle::Of(battle).boss;
    const auto& soul = ClientBattleData::Of(battle).TeamSoulActor;
    if (BattlePhase::Of(battle).mode != BattleModes::BattleMode_B)
    {
        return;
    }
    const bool isEnemy = actor->Side == Side::Enemy;
    // Sides are relative, so the same value means opposite things for the two camps. An enemy
    // asking for Enemy gets the soul, a player asking for Enemy gets the boss; asking for Player
    // turns both round.
    const bool wantsBoss = attackSide == Side::AllSide || (attackSide == Side::Player) == isEnemy;
    const bool wantsSoul = attackSide == Side::AllSide || (attackSide == Side::Enemy) == isEnemy;
    if (wantsBoss && boss)
    {
        found.push_back(boss);
    }
    // A player who asks for his own side gets the soul only while there is a boss. An enemy, or a
    // search for AllSide, gets it without one.
    if (wantsSoul && soul && (boss || isEnemy || attackSide == Side::AllSide))
    {
        found.push_back(soul);
    }
}

Actor* FindAttackTargetsAI::FindRandomTargetByRange(const Actor& around, Side attackSide, float range,
                                                    const ActorList* excluded)
{
    ScratchActors candidates;
    ConfirmCandidates(*candidates, attackSide, false, AnyRange);
    if (excluded != nullptr)
    {
        RemoveAll(*candidates, *excluded);
    }
    // The candidates were gathered without a range because it counts from `around`, not from this
    // actor. It is measured on the ground and without the margin of 0.1 used elsewhere.
    const Vector3 centre = around.GetNode().GetPosition();
    std::erase_if(*candidates,
                  [&](const auto& one) {
                      return one == &around ||
                             GroundPlane::DistanceForXZ(centre, one->GetNode().GetPosition()) > range;
                  });
    return candidates->empty() ? nullptr
                               : (*candidates)[static_cast<size_t>(Engine::Random::Range(
                                                   0, static_cast<int>(candidates->size())))]
                                     .Get();
}

Actor* FindAttackTargetsAI::FindTargetBaseOnChainType(float range, const ActorList& excluded, Side targetSide)
{
    ScratchActors candidates;
    ConfirmCandidates(*candidates, targetSide, false, range);
    RemoveAll(*candidates, excluded);
    // Nearest to this actor, not to whoever was hit before; the range above counts from it too.
    return PickOne(Rule::Nearest_Distance, *candidates);
}

Actor* FindAttackTargetsAI::FindTargetBaseOnSourcesChainType(const Actor& around, float range,
                                                             const ActorList& excluded,
                                                             const Client::Skill& skill)
{
    const Client::SkillItem& item = *skill.Item;
    const auto side = static_cast<Side>(item.TargetSide);
    // The outer loop decides which list to search, the inner one how to choose from it. With
    // Precedence_Hatred and Nearest_Distance, both rules are tried on the first targets, and only
    // if neither finds anybody are both tried on the whole camp.
    for (const int source : item.TargetTypes)
    {
        ScratchActors candidates;
        if (UsesPrecedence(static_cast<Rule>(source)))
        {
            ConfirmPrecedenceCandidates(*candidates, side, false, AnyRange);
        }
        else
        {
            ConfirmCandidates(*candidates, side, false, AnyRange);
        }
        RemoveAll(*candidates, excluded);
        // `around` itself stays a candidate unless the caller has put it among the excluded.
        std::erase_if(*candidates, [&](const auto& one) { return around.DistanceTo(*one) > range + 0.1f; });
        for (const int rule : item.TargetTypes)
        {
            // Each rule needs a fresh copy, since Pick may reorder or remove entries.
            ScratchActors left;
            *left = *candidates;
            if (Actor* found = PickOne(static_cast<Rule>(rule), *left, &around))
            {
                return found;
            }
        }
    }
    return nullptr;
}

Actor* FindAttackTargetsAI::FindTargetsByRayBullet(ActorList& found, const Engine::Node& origin, float width,
                                                   float length, Side attackSide)
{
    ScratchActors candidates;
    ConfirmCandidates(*candidates, attackSide, false, AnyRange);
    Remove(*candidates, actor);
    const Vector3 start = origin.GetPosition();
    const Vector3 forward = origin.GetForward();
    const Vector3 side = origin.GetRight() * (width / 2);
    // The caller's list may already hold others; remembering its length lets only the new hits
    // compete for the nearest.
    const size_t before = found.size();
    for (const auto& one : *candidates)
    {
        const Vector3 place = one->GetNode().GetPosition();
        // Before the line that goes through a corner, at a right angle to the way back to the start.
        const auto isWithin = [&](Vector3 corner)
        { return GroundPlane::AngleForXZ(place - corner, start - corner) <= 90; };
        // The first test drops what lies behind the start, the two side corners limit the way to
        // the left and right, and the last one the way ahead. With width 2 and length 10 a place
        // counts up to 1 to either side and up to 10 ahead. Only the position of the node is
        // tested, not the size of the body.
        if (glm::dot(forward, place - start) >= 0 && isWithin(start - side) && isWithin(start + side) &&
            isWithin(start + forward * length))
        {
            found.push_back(one);
        }
    }
    ScratchActors hit;
    hit->assign(found.begin() + static_cast<std::ptrdiff_t>(before), found.end());
    // Nearest counts from this actor, which need not stand at the origin of the strip.
    return PickOne(Rule::Nearest_Distance, *hit);
}

Actor* FindAttackTargetsAI::GetLockTargetByPos(Vector3 position)
{
    return &LocatingActor::Take(position);
}

} // namespace TavGamePlay

DESCRIBE_ENUM(TavGamePlay::FindAttackTargetTypes, None, Default_Target, Myself, Nearest_Distance,
              Farthest_Distance, Least_HP_Percent, Highest_Hatred, AnyOne, Current_locked_Target,
              All_Team_Formation_Center, Team_Soul, TargetCamp_Except_Target, Highest_HP_Percent, Highest_HP,
              Least_HP, Least_Hatred, Precedence_Hatred, Precedence_Farthest_Distance, TargetCamp_Can_Control)

DESCRIBE(TavGamePlay::FindAttackTargetsAI, Engine::Component) {}
