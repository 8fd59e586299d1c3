/*
 * Chooses fighters of one fight for skills and for their conditions. The living fighters of the
 * side asked for are gathered first, then ordered or drawn by the rule and cut to a count; an
 * effect with a shape also sifts them by their place on the ground. Results are pointers into the
 * vector of fighters that the caller owns, so they hold only until that vector grows or moves.
 * Random picks use up the fight's shared chance, so an added or dropped search changes the draws
 * after it.
 */
#include "tools/server/FightTargets.h"
#include "client/actors/ActorEnums.h"
#include "client/base/GroundPlane.h"
#include "client/base/Numbers.h"
#include "client/records/SkillEnums.h"
#include "engine/core/Rounding.h"

namespace Tools
{

using Client::BattleSide;
using Client::GroundPlane;
using Client::SkillEffectiveCondition;
using Client::ValueAt;
using Engine::Vector3;
using Rule = TavGamePlay::FindAttackTargetTypes;
using Fighter = ServedFighter;

namespace
{

float GetDistance(const Fighter& from, const Fighter& to)
{
    // The gap between the edges of two circles on the ground: centres 5 apart with radii 1 and 1.5
    // give 2.5, and overlap goes below 0.
    return std::hypot(to.x - from.x, to.z - from.z) - from.radius - to.radius;
}

/// What a rule goes by; the smallest come first.
std::optional<float> GetKey(Rule rule, const Fighter& self, const Fighter& other)
{
    switch (rule)
    {
    case Rule::Nearest_Distance:
        // His gap to himself is minus twice his radius, which would put him first, so 999 sends
        // him behind the others.
        return &self == &other ? 999 : GetDistance(self, other);
    case Rule::Farthest_Distance:
        return -GetDistance(self, other);
    case Rule::Least_HP_Percent:
        return other.GetHPShare();
    // The key is negated so that one ascending sort serves both directions: shares 0.3 and 0.9
    // become -0.3 and -0.9, and 0.9 comes first.
    case Rule::Highest_HP_Percent:
        return -other.GetHPShare();
    case Rule::Highest_HP:
        return -other.GetHP();
    case Rule::Least_HP:
        return other.GetHP();
    case Rule::Highest_Hatred:
        return -other.GetBattleValue(Client::HeroAttributes::Hatred);
    case Rule::Least_Hatred:
        return other.GetBattleValue(Client::HeroAttributes::Hatred);
    default:
        return std::nullopt;
    }
}

} // namespace

bool FightTargets::IsInRange(const Fighter& from, const Fighter& to, float range)
{
    // With a range of 2, a gap of 2.05 still counts.
    constexpr float tolerance = 0.1f;
    return range < 0 || GetDistance(from, to) <= range + tolerance;
}

FightTargets::Found FightTargets::GetCamp(const Fighter& self, int side, float range) const
{
    Found found;
    for (Fighter& other : all)
    {
        const bool isOwn = other.camp == self.camp;
        // Sides are relative to the searcher: Player means his own camp, whichever that is, and a
        // number other than Player and AllSide means whoever is not in it.
        const bool isMeant = side == static_cast<int>(BattleSide::AllSide) ||
                             isOwn == (side == static_cast<int>(BattleSide::Player));
        if (isMeant && other.IsLiving() && IsInRange(self, other, range))
        {
            found.push_back(&other);
        }
    }
    return found;
}

void FightTargets::Pick(Found& found, const Fighter& self, int rule, int count)
{
    const size_t most = count > 0 ? std::min(found.size(), static_cast<size_t>(count)) : found.size();
    const auto wanted = static_cast<Rule>(rule);
    if (wanted == Rule::AnyOne)
    {
        // A shuffle that stops early: place i gets one of the places from i on, so 2 out of 5 cost
        // two draws, among 5 and then among 4.
        for (size_t i = 0; i < most; ++i)
        {
            std::swap(found[i], found[i + chance.Pick(found.size() - i)]);
        }
    }
    else if (wanted == Rule::TargetCamp_Except_Target)
    {
        std::erase(found, &self);
    }
    else if (!found.empty() && GetKey(wanted, self, *found[0]))
    {
        // Whether there is a key depends on the rule alone, so the test with the first fighter
        // covers the rest. Equal keys keep the order of the fight.
        std::ranges::stable_sort(found, {},
                                 [&](const Fighter* other) { return *GetKey(wanted, self, *other); });
    }
    else
    {
        // Nobody was found, or the rule has no key.
        found.clear();
    }
    // Removing the searcher may leave fewer than `most`, and a plain resize would then add null
    // pointers.
    found.resize(std::min(found.size(), most));
}

FightTargets::Found FightTargets::Find(Fighter& self, int rule, int side, float range, int count)
{
    // Neither this rule nor the next looks at side, range or count.
    if (static_cast<Rule>(rule) == Rule::Myself)
    {
        return {&self};
    }
    if (static_cast<Rule>(rule) == Rule::Default_Target)
    {
        const auto target = std::ranges::find(all, self.target, &Fighter::id);
        return target != all.end() && target->IsLiving() ? Found{&*target} : Found();
    }
    Found found = GetCamp(self, side, range);
    Pick(found, self, rule, count);
    return found;
}

FightTargets::Found FightTargets::FindReached(const SkillTables::Effect& effect, Fighter& caster,
                                              const FightTarget& aim)
{
    using Range = TavGamePlay::EffectRange;
    constexpr int onCaster = 2;
    if (effect.shape == Client::BuffEffectRangeType::None)
    {
        if (static_cast<Rule>(effect.rule) == Rule::Myself)
        {
            return {&caster};
        }
        const auto target = std::ranges::find(all, aim.fighter, &Fighter::id);
        return target != all.end() && target->IsLiving() ? Found{&*target} : Found();
    }
    // No range limits the search here: the shape decides who is near enough.
    Found found = GetCamp(caster, effect.side, -1);
    if (effect.shape != Client::BuffEffectRangeType::EveryOne)
    {
        const Vector3 own{caster.x, 0, caster.z};
        const Vector3 aimed{aim.x, 0, aim.z};
        // A caster who aims at his own place gives no direction to turn to, so the shape stays
        // unturned.
        const Range::Place centre{effect.point == onCaster ? own : aimed,
                                  own == aimed ? Engine::Quaternion{1, 0, 0, 0}
                                               : GroundPlane::LookRotationForXZ(aimed, own)};
        const Range range{effect.shape, ValueAt(effect.size, 0), ValueAt(effect.size, 1),
                          ValueAt(effect.size, 2), ValueAt(effect.size, 3)};
        // A shape with too few numbers reaches nobody.
        const bool isWhole = effect.size.size() >= Range::CountNumbers(effect.shape);
        std::erase_if(found,
                      [&](const Fighter* one) {
                          return !isWhole || !range.Contains(centre, {one->x, 0, one->z});
                      });
    }
    // The count applies to those within the shape, so it comes after the sifting.
    Pick(found, caster, effect.rule, effect.count);
    return found;
}

int FightTargets::Count(const SkillTables::Condition& condition, const Fighter& searcher,
                        const Found& found) const
{
    const double value = condition.value;
    int count = 0;
    for (const Fighter* other : found)
    {
        switch (static_cast<SkillEffectiveCondition>(condition.type))
        {
        case SkillEffectiveCondition::HP: // below 0: at most so much, above: at least
            // A value of 0 counts nobody.
            count += value < 0 ? other->GetHPShare() <= -value : value > 0 && other->GetHPShare() >= value;
            break;
        case SkillEffectiveCondition::Effective_By_AbnormalState:
            count += other->Is(static_cast<Client::BuffEffectType>(Engine::ToInt(value)));
            break;
        case SkillEffectiveCondition::Effective_By_BuffLayers:
        {
            const auto buff = std::ranges::find(other->buffs, Engine::ToInt(value), &ServedBuff::id);
            // This gives layers, not fighters: the last one found with the buff sets the number.
            count = buff != other->buffs.end() ? buff->layers : count;
            break;
        }
        case SkillEffectiveCondition::Distance_InSide:
            count += GetDistance(searcher, *other) <= value;
            break;
        case SkillEffectiveCondition::Distance_OutSide:
            count += GetDistance(searcher, *other) > value;
            break;
        default:
            break;
        }
    }
    return count;
}

bool FightTargets::Hold(const SkillTables::Conditions& conditions, Fighter& searcher, float range)
{
    const auto holds = [&](const SkillTables::Condition& condition)
    {
        const Found found = Find(searcher, condition.rule, condition.side, range, 0);
        // With nobody found a condition fails, even if it asks for a count of 0.
        return !found.empty() && Count(condition, searcher, found) >= condition.count;
    };
    // Both stop at the first condition that decides, so later ones draw no chance.
    return conditions.list.empty() || (conditions.areAllNeeded ? std::ranges::all_of(conditions.list, holds)
                                                               : std::ranges::any_of(conditions.list, holds));
}

} // namespace Tools
