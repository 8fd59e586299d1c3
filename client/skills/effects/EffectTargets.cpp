/*
 * Decides whom a skill effect reaches. ConfirmAttackTargets is the way in: without a range the
 * effect takes the caster or its locked target, otherwise ConfirmRangeTargets gathers candidates,
 * cuts them down to the shape and lets the rule choose among the rest. Results are appended to the
 * caller's list. CheckActorIsInEffectRange answers for one given actor, using the same centre and
 * range.
 */
#include "client/actors/Actor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/battle/ClientBattleData.h"
#include "client/records/SkillRecords.h"
#include "client/skills/effects/SingleSkillEffect.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::BattleSide;
using Client::BuffEffectRangeType;
using Client::SkillEffectItem;
using Rule = FindAttackTargetTypes;

namespace
{

// What a shape is laid on.
constexpr int OnTarget = 1;
constexpr int OnCaster = 2;
constexpr int OnWarHead = 3;

EffectRange::Place PlaceOf(const Actor& actor)
{
    return {actor.GetNode().GetPosition(), actor.GetNode().GetRotation()};
}

bool HasNumbers(const SkillEffectItem& item)
{
    return item.RangeValue.size() >=
           EffectRange::CountNumbers(static_cast<BuffEffectRangeType>(item.RangeType));
}

} // namespace

std::optional<EffectRange::Place> SkillEffectManager::GetCentre(const SingleSkillEffect& effect) const
{
    // Empty if the locked target is gone, the effect has no place of its own or the number is
    // unknown. Callers then treat a shape that needs a centre as reaching nobody.
    const int point = effect.GetItem().RangePoint;
    if (point == OnTarget && effect.GetLockedTarget() != nullptr)
    {
        return PlaceOf(*effect.GetLockedTarget());
    }
    if (point == OnCaster)
    {
        return PlaceOf(*actor);
    }
    return point == OnWarHead ? effect.GetOwnPlace() : std::nullopt;
}

void SkillEffectManager::ConfirmAttackTargets(ActorList& found, const SingleSkillEffect& effect) const
{
    if (effect.GetItem().RangeType == 0)
    {
        FindTargetsInNoneRange(found, effect);
    }
    else
    {
        ConfirmRangeTargets(found, effect, static_cast<BattleSide>(effect.GetItem().TargetSide));
    }
}

void SkillEffectManager::FindTargetsInNoneRange(ActorList& found, const SingleSkillEffect& effect) const
{
    // The caster is taken whether he lives or not, while a locked target must be alive.
    if (static_cast<Rule>(effect.GetItem().TargetType) == Rule::Myself)
    {
        found.emplace_back(actor);
    }
    else if (effect.GetLockedTarget() != nullptr && !effect.GetLockedTarget()->IsDead())
    {
        found.emplace_back(effect.GetLockedTarget());
    }
}

void SkillEffectManager::ConfirmRangeTargets(ActorList& found, const SingleSkillEffect& effect,
                                             BattleSide side) const
{
    const SkillEffectItem& item = effect.GetItem();
    // A list stored for this effect replaces the whole search: neither shape, rule nor count is
    // applied to it.
    if (const auto* locked =
            Client::FindKey(ClientBattleData::Of(actor->GetBattle()).LockedSkillEffectTargets, item.ItemID))
    {
        found.insert(found.end(), locked->begin(), locked->end());
        return;
    }
    FindAttackTargetsAI& finder = *actor->GetFindAttackTargetsAI();
    const Rule rule = static_cast<Rule>(item.TargetType);
    ScratchActors candidates;
    // Both ways gather without regard to distance, because the effect's shape is applied further
    // down.
    if (rule == Rule::Precedence_Hatred || rule == Rule::Precedence_Farthest_Distance)
    {
        finder.ConfirmPrecedenceCandidates(*candidates, side, false, FindAttackTargetsAI::AnyRange);
    }
    else
    {
        finder.ConfirmCandidates(*candidates, side, false, FindAttackTargetsAI::AnyRange, true, item.ItemID);
    }
    const EffectRange range = effect.GetRange();
    const auto centre = GetCentre(effect);
    if (!EffectRange::IsShape(range.type))
    {
        // Without a known shape at most the first candidate is left, before the rule gets to
        // choose.
        candidates->resize(std::min<size_t>(candidates->size(), 1));
    }
    else if (range.type != BuffEffectRangeType::EveryOne)
    {
        const bool isPlaced = centre && HasNumbers(item);
        // isPlaced is tested first, so an empty centre isn't read; everybody is struck off
        // instead.
        std::erase_if(*candidates, [&](const auto& one)
                      { return !isPlaced || !range.Contains(*centre, one->GetNode().GetPosition()); });
    }
    // Runs after the cut, so the count is filled from those inside: with ten candidates, five in
    // the circle and a count of 3, the choice is among the five.
    finder.FindSkillEffectTargets(rule, *candidates, item.TargetCount);
    found.insert(found.end(), candidates->begin(), candidates->end());
}

bool SkillEffectManager::CheckActorIsInEffectRange(const SingleSkillEffect& effect,
                                                   const Actor& checked) const
{
    const SkillEffectItem& item = effect.GetItem();
    // The first two rules are settled by who the actor is, wherever he stands. The third shuts out
    // the caster and then goes on to the shape like the rest.
    switch (static_cast<Rule>(item.TargetType))
    {
    case Rule::Myself:
        return &checked == actor;
    case Rule::Default_Target:
        return &checked == actor->GetDefaultAttackTarget();
    case Rule::TargetCamp_Except_Target:
        if (&checked == actor)
        {
            return false;
        }
        break;
    default:
        break;
    }
    const EffectRange range = effect.GetRange();
    // Comes before the centre is looked up, so a lost target doesn't matter to an effect that
    // reaches everyone.
    if (range.type == BuffEffectRangeType::EveryOne)
    {
        return true;
    }
    const auto centre = GetCentre(effect);
    return centre && HasNumbers(item) && range.Contains(*centre, checked.GetNode().GetPosition());
}

} // namespace TavGamePlay
