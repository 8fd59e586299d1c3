/*
 * Builds skills from table rows, together with the effects and buffs that they lead to. ReadHero
 * gathers the ids that a hero has learned, lets talents and friendships add, replace and change
 * skills, and reads the effects last. Effects and buffs are kept by id in two maps that all skills
 * share. ReadEffect and ReadBuff fill these and call each other, since an effect gives buffs and a
 * buff can trigger an effect.
 */
#include "tools/server/SkillTables.h"
#include "client/base/Numbers.h"
#include "client/records/BuffEnums.h"
#include "client/records/SkillEnums.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Tools
{

using Client::BuffEffectType;
using Client::IntOf;
using Client::SkillSpecialArgTypes;
using Client::ValueAt;
using Engine::Json;
using Engine::ToInt;

namespace
{

template <class Number> std::vector<Number> ReadNumbers(const Json& cell)
{
    std::vector<Number> numbers;
    for (const Json& number : cell.Items())
    {
        if constexpr (std::is_same_v<Number, int>)
        {
            numbers.push_back(ToInt(number.AsNumber()));
        }
        else
        {
            numbers.push_back(static_cast<Number>(number.AsNumber()));
        }
    }
    return numbers;
}

// Rows keep their own lengths: [[2, 10], [3]] gives one of two numbers and one of one.
template <class Number> std::vector<std::vector<Number>> ReadRows(const Json& cell)
{
    std::vector<std::vector<Number>> rows;
    for (const Json& row : cell.Items())
    {
        rows.push_back(ReadNumbers<Number>(row));
    }
    return rows;
}

float ReadFloat(const Json& cell)
{
    return static_cast<float>(cell.AsNumber());
}

/// What a talent or a friendship does: the first number of its rows.
enum Growth
{
    ReplacesSkill = 2,
    AddsSkill,
    ChangesSkill
};

} // namespace

// An id that stands in more than one of the lists comes more than once; ReadBuff passes over those
// it has already.
SkillTables::Ints SkillTables::Effect::GetBuffs() const
{
    Ints all = startBuffs;
    all.insert(all.end(), tickBuffs.begin(), tickBuffs.end());
    all.insert(all.end(), endBuffs.begin(), endBuffs.end());
    return all;
}

// The order of the steps matters: ids are added, then replaced, and only then read and changed, so
// that each step sees what the ones before it made.
std::vector<SkillTables::Skill> SkillTables::ReadHero(const Json& hero)
{
    const Json row = findRow("hero_base", hero["heroId"]);
    std::vector<std::pair<int, int>> learned;
    for (const Json& id : findRow("hero_character", row["cid"])["skills"].Items())
    {
        if (IntOf(findRow("skill_base", id)["unlockCondition"]) <= IntOf(row["starLevel"]))
        {
            // A learned skill has at least level 1, even if the hero's record gives it 0.
            learned.emplace_back(IntOf(id), std::max(IntOf(hero["skills"][id.ToText()]), 1));
        }
    }
    // A soul part with skill 0 adds nothing.
    if (const int added = IntOf(findRow("soul_part", hero["soulId"])["skill"]); added != 0)
    {
        learned.emplace_back(added, 1);
    }

    std::vector<std::pair<Row, size_t>> growth; // and its level
    const auto grow = [&](const char* table, const Json& id, int level)
    {
        for (const Row& effect : ReadRows<double>(findRow(table, id)["effect"]))
        {
            // The level is used as an index into the row later; a negative one would turn into a
            // huge size_t.
            growth.emplace_back(effect, static_cast<size_t>(std::max(level, 0)));
        }
    };
    for (const auto& [id, level] : hero["talents"].Members())
    {
        if (IntOf(level) > 0)
        {
            grow("hero_talent", Engine::ParseInt(id).value_or(0), IntOf(level));
        }
    }
    for (const Json& id : hero["friendshipSkill"].Items())
    {
        grow("friendship_skill", id, 1);
    }
    const auto find = [&learned](int id)
    { return std::ranges::find(learned, id, &std::pair<int, int>::first); };
    // The level picks the number in the row: {3, 101, 102} adds 101 at level 1 and 102 at level 2.
    // A skill that is already learned isn't added twice.
    for (const auto& [effect, level] : growth)
    {
        const int added = ToInt(ValueAt(effect, level));
        if (ToInt(ValueAt(effect, 0)) == AddsSkill && find(added) == learned.end())
        {
            learned.emplace_back(added, 1);
        }
    }
    // Here the old id stands before the new ones, so the index is one higher: {2, 100, 201, 202}
    // at level 2 turns 100 into 202. The learned level stays. This runs after all additions, so an
    // added skill can be replaced too, and a later row can replace what an earlier one put in.
    for (const auto& [effect, level] : growth)
    {
        const auto replaced = find(ToInt(ValueAt(effect, 1)));
        if (ToInt(ValueAt(effect, 0)) == ReplacesSkill && replaced != learned.end())
        {
            replaced->first = ToInt(ValueAt(effect, level + 1));
        }
    }

    std::vector<Skill> skills;
    for (const auto& [id, level] : learned)
    {
        // An id without a row in skill_base is dropped here.
        if (const auto skill = ReadSkill(id, level))
        {
            skills.push_back(*skill);
        }
    }
    for (Skill& skill : skills)
    {
        for (const auto& [effect, level] : growth)
        {
            // This compares with the id after replacement, so a change meant for the old skill
            // doesn't reach the new one.
            if (ToInt(ValueAt(effect, 0)) == ChangesSkill && ToInt(ValueAt(effect, 1)) == skill.id)
            {
                skill.Change(effect, 1);
            }
        }
        // Limit waits until all changes are in, and ReadEffects follows the effect lists as they
        // are left after that.
        skill.Limit();
        ReadEffects(skill);
    }
    return skills;
}

// Reads a single skill without any hero: no growth is applied, and Limit isn't called. An unknown
// id gives nullopt.
std::optional<SkillTables::Skill> SkillTables::Read(int id, int level)
{
    const auto skill = ReadSkill(id, level);
    if (skill)
    {
        ReadEffects(*skill);
    }
    return skill;
}

// Fills in the skill alone. The effects it names aren't loaded until the caller passes it to
// ReadEffects.
std::optional<SkillTables::Skill> SkillTables::ReadSkill(int id, int level) const
{
    const Json row = findRow("skill_base", id);
    if (!row.IsObject())
    {
        return std::nullopt;
    }
    Skill skill;
    skill.id = id;
    skill.level = level;
    skill.type = static_cast<Client::SkillReleaseTypes>(IntOf(row["releaseType"]));
    skill.side = IntOf(row["targetSide"]);
    skill.rules = ReadNumbers<int>(row["targetTypes"]);
    skill.range = ReadFloat(row["attackRange"]);
    skill.priority = IntOf(row["priority"]);
    skill.hitPoint = ReadFloat(row["hitPoints"].At(0));
    // With 0 charges, the charges - 1 in the reckoning of pauses would be negative and put the
    // first charge later than full.
    skill.charges = std::max(IntOf(row["releaseCount"]), 1);
    skill.interruptions = IntOf(row["canBeInterrupt"]);
    skill.conditions = ReadConditions(row["condition"]);
    skill.isTriggered = IntOf(row["triggerCondition"]) != 0;
    skill.SkillCD = ReadFloat(row["cdTime"]);
    skill.SkillInitCD = ReadFloat(row["initTime"]);
    skill.SingDuration = ReadFloat(row["singDuration"]);
    skill.GuideDuration = ReadFloat(row["guideDuration"]);
    skill.ActionDuration = ReadFloat(row["actionDuration"]);
    skill.EffectCount = IntOf(row["effectCount"]);
    skill.EffectInterval = ReadFloat(row["effectInterval"]);
    skill.TargetCount = IntOf(row["targetCount"]);
    skill.StartEffect = ReadRows<int>(row["startEffect"]);
    skill.CommonEffect = ReadRows<int>(row["commonEffect"]);
    skill.WarheadDisEffect = ReadRows<int>(row["warheadDisEffect"]);
    const auto special = ReadRows<float>(row["specialArgs"]);
    // The first number of the first row tells the kind. For Shuttle the range is the first number
    // of the second row, so [[kind], [6.5]] gives 6.5, and a lone first row gives 0.
    const auto kind = special.empty() ? SkillSpecialArgTypes::None
                                      : static_cast<SkillSpecialArgTypes>(ToInt(ValueAt(special[0], 0)));
    skill.looksAgain = kind == SkillSpecialArgTypes::ReLockTargets;
    if (kind == SkillSpecialArgTypes::Shuttle)
    {
        skill.dashRange = special.size() > 1 ? ValueAt(special[1], 0) : 0;
    }
    return skill;
}

void SkillTables::ReadEffects(const Skill& skill)
{
    for (const auto* rows : {&skill.StartEffect, &skill.CommonEffect, &skill.WarheadDisEffect})
    {
        for (const Ints& hit : *rows)
        {
            std::ranges::for_each(hit, [this](int id) { ReadEffect(id); });
        }
    }
}

// Loads an effect once, with all that hangs on it; a known id or one without a row changes
// nothing.
void SkillTables::ReadEffect(int id)
{
    const Json row = findRow("skill_effect", id);
    if (!row.IsObject() || effects.contains(id))
    {
        return;
    }
    // The entry has to be there before the buffs are read: if one of them triggers this same
    // effect again, the check above finds it and the recursion ends.
    Effect& effect = effects[id];
    effect.side = IntOf(row["targetSide"]);
    effect.rule = IntOf(row["targetType"]);
    effect.count = IntOf(row["targetCount"]);
    effect.point = IntOf(row["rangePoint"]);
    effect.shape = static_cast<Client::BuffEffectRangeType>(IntOf(row["rangeType"]));
    effect.size = ReadNumbers<float>(row["rangeValue"]);
    effect.ticks = {.rule = IntOf(row["effectTimer"]),
                    .count = IntOf(row["effectCount"]),
                    .duration = ReadFloat(row["effectDuration"])};
    effect.startBuffs = ReadNumbers<int>(row["startBuffs"]);
    effect.tickBuffs = ReadNumbers<int>(row["effectBuffs"]);
    effect.endBuffs = ReadNumbers<int>(row["endBuffs"]);
    effect.isShown = row["particleURL"].IsText();
    for (const auto& special : ReadRows<float>(row["specialArgs"]))
    {
        constexpr int times = 1;
        constexpr int delay = 2;
        const int kind = ToInt(ValueAt(special, 0));
        // Each row sets one of the two and leaves the other: [[1, 3], [2, 0.5]] gives most 3 and
        // delay 0.5. Of two rows of one kind the later wins.
        effect.most = kind == times ? ToInt(ValueAt(special, 1)) : effect.most;
        effect.delay = kind == delay ? ValueAt(special, 1) : effect.delay;
    }
    for (const int buff : effect.GetBuffs())
    {
        ReadBuff(buff);
    }
}

void SkillTables::ReadBuff(int id)
{
    const Json row = findRow("buff_base", id);
    if (!row.IsObject() || buffs.contains(id))
    {
        return;
    }
    // Entered before its rows are followed, for the same reason as an effect: a circle of buffs
    // and effects ends here.
    Buff& buff = buffs[id];
    buff.rows = ReadRows<double>(row["effects"]);
    buff.side = IntOf(row["effectSide"]);
    buff.kind = IntOf(row["bod"]);
    buff.ticks = {.rule = IntOf(row["effectTimer"]),
                  .count = IntOf(row["effectCount"]),
                  .duration = ReadFloat(row["buffDuration"])};
    buff.layers = IntOf(row["maxLayers"]);
    buff.chance = ReadNumbers<double>(row["chance"]);
    buff.endings = ReadNumbers<int>(row["interruptCon"]);
    buff.canBeDispelled = IntOf(row["canBeDispel"]) != 0;
    buff.conditions = ReadConditions(row["effectConditions"]);
    // ReadEffect can add further buffs during this loop, so the container must not move its
    // entries when it grows.
    for (const Row& effect : buff.rows)
    {
        if (static_cast<BuffEffectType>(ToInt(ValueAt(effect, 0))) == BuffEffectType::TriggerNewEffect)
        {
            // The second number of such a row is the id of the effect.
            ReadEffect(ToInt(ValueAt(effect, 1)));
        }
    }
}

/// One that is not known never holds.
SkillTables::Conditions SkillTables::ReadConditions(const Json& cell) const
{
    Conditions conditions;
    const auto rows = ReadRows<int>(cell);
    const auto operation = rows.empty() ? 0 : ValueAt(rows[0], 0);
    conditions.areAllNeeded = operation == static_cast<int>(Client::LogicalOperators::And);
    // The first row holds the operator and the last one the ids, as in [[operator], [11, 12]]. A
    // single row therefore gives an empty list.
    for (const int id : rows.size() > 1 ? rows.back() : Ints())
    {
        const Json row = findRow("skill_condition", id);
        constexpr int never = std::numeric_limits<int>::max();
        conditions.list.push_back({.side = IntOf(row["targetSide"]),
                                   .rule = IntOf(row["targetType"]),
                                   .count = row.IsObject() ? IntOf(row["targetCount"]) : never,
                                   .type = IntOf(row["conditionType"]),
                                   .value = row["conditionValue"].AsNumber()});
    }
    return conditions;
}

} // namespace Tools
