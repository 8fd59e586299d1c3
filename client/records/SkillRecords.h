/*
 * Describes the records around a skill: costs by level, conditions, effects and buffs. A
 * SkillEffectItem names its buffs by id in three lists, and SkillItem follows these ids to find
 * what a battle must load. Skills and buffs share one format of conditions, which OperatorOf and
 * ConditionsOf take apart from the same cell. Ids aren't resolved here, so a record may name one
 * that its table lacks.
 */
#pragma once

#include "client/records/BuffEnums.h"
#include "client/records/Record.h"
#include "client/records/SkillEnums.h"

namespace Client
{

/// A cell of conditions: the first row holds the operator, the last further one the ids of the conditions.
LogicalOperators OperatorOf(const Record::IntRows& condition);
// Empty unless the cell has two rows or more, even if OperatorOf finds an operator.
Record::Ints ConditionsOf(const Record::IntRows& condition);

struct SkillLevelItem : Record
{
    static constexpr auto Table = "skill_level";
    FIELD(int, ItemID, "id");
    FIELD(int, Cost1, "cost1");
    FIELD(int, Cost2, "cost2");
    FIELD(int, Cost3, "cost3");
    FIELD(int, Cost4, "cost4");
    FIELD(int, Cost5, "cost5");
};

/// A condition that a skill or a buff waits for.
struct SkillCondition : Record
{
    static constexpr auto Table = "skill_condition";
    FIELD(int, ConditionID, "id");
    FIELD(int, TargetSide, "targetSide");
    FIELD(int, TargetCount, "targetCount");
    FIELD(int, TargetType, "targetType");
    FIELD(SkillEffectiveCondition, ConditionType, "conditionType");
    FIELD(double, ConditionValue, "conditionValue");
    FIELD(float, Chance, "chance");
};

/// Whom a skill hits, when, and with which buffs.
struct SkillEffectItem : Record
{
    static constexpr auto Table = "skill_effect";
    FIELD(int, ItemID, "id");
    FIELD(Text, Desc);
    FIELD(SkillEffectTypes, SkillEffectType, "skillEffectType");
    FIELD(int, TargetSide, "targetSide");
    FIELD(int, TargetType, "targetType");
    FIELD(int, TargetCount, "targetCount");
    FIELD(int, RangeType, "rangeType");
    FIELD(int, RangePoint, "rangePoint");
    FIELD(Floats, RangeValue, "rangeValue");
    FIELD(int, EffectTimer, "effectTimer");
    FIELD(float, EffectDuration, "effectDuration");
    FIELD(int, EffectCount, "effectCount");
    // SkillItem goes through all three lists when it collects resources, so a further list of
    // buffs has to be added there as well.
    FIELD(Ints, StartBuffs, "startBuffs");
    FIELD(Ints, EffectBuffs, "effectBuffs");
    FIELD(Ints, EndBuffs, "endBuffs");
    FIELD(Text, ParticleURL, "particleURL");
    // Has no column: Complete() sets it from a row of specialArgs that begins with 1, and an
    // effect without such a row leaves it as it was.
    FIELD(int, CanEffectTimes);
    FIELD(float, DelayTime);
    FIELD(bool, CanChangeRangeValue);
    FIELD(OrNone<Floats>, ChangeRangeValueParams);
    FIELD(int, StopChangeRangeType);
    FIELD(bool, IsProgressEffectType);
    FIELD(float, ProgressForwardTime);
    FIELD(float, ProgressReverseTime);
    // OneSide is 0, so the mode alone can't tell a progress effect from any other;
    // IsProgressEffectType has to be tested first.
    FIELD(ProgressEffectType, ProgressMode);
    // Set only with BothSideCanInversion, whose row needs six numbers where the other modes need
    // four.
    FIELD(float, ProgressForwardTimeInversion);
    FIELD(float, ProgressReverseTimeInversion);
    FIELD(bool, IsCheckEffectByActorMove);

protected:
    // Reads specialArgs straight from the source, as no member keeps the raw rows.
    void Complete(RecordSource& source) override;
};

/// A row of Effects begins with a BuffEffectType, the rest is that type's own. A row of particles is a
/// template and its place on the actor.
struct BuffItem : Record
{
    static constexpr auto Table = "buff_base";
    FIELD(int, ItemID, "id");
    FIELD(int, EffectSide, "effectSide");
    FIELD(std::vector<InterruptBuffType>, InterruptConditions, "interruptCon");
    FIELD(bool, CanBeDispel, "canBeDispel");
    FIELD(int, Bod, "bod");
    FIELD(int, EffectTimer, "effectTimer");
    FIELD(float, BuffDuration, "buffDuration");
    FIELD(int, EffectCount, "effectCount");
    FIELD(int, MaxLayers, "maxLayers");
    FIELD(TextRows, ParticleURL1, "particleURL1");
    FIELD(TextRows, ParticleURL2, "particleURL2");
    FIELD(TextRows, ParticleURL3, "particleURL3");
    FIELD(int, Audio1, "audio1");
    FIELD(int, Audio2, "audio2");
    FIELD(int, Audio3, "audio3");
    FIELD(SkillTriggerCondition, TriggerCondition, "triggerCondition");
    FIELD(int, CanEffectiveCount, "canEffectiveCount");
    FIELD(LogicalOperators, ConditionType, "effectConditions", OperatorOf);
    FIELD(Ints, EffectConditions, "effectConditions", ConditionsOf);
    // Kept as doubles, so the type and ids in a row have to pass through ToInt before use.
    FIELD(DoubleRows, Effects, "effects");
    FIELD(Floats, Chance, "chance");
    FIELD(Texts, FloatingEffect, "floatingEffect");
    FIELD(Text, BuffIcon, "buffIcon");
    FIELD(Ints, EffectType, "effectType");
};

} // namespace Client
