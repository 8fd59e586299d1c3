/*
 * Holds a skill as the skill_base table describes it, along with what is worked out from it.
 * Members with a column are filled first; those without one get their values in Complete(), and
 * the ones taken from SpecialArgs mean something only for the SpecialType that sets them. Some
 * columns feed two members through different converters, such as condition and operationHint. The
 * resource lists follow the skill's effects to their buffs, so reading one skill also reads those
 * records into the registry.
 */
#pragma once

#include "client/records/SkillRecords.h"

namespace Client
{

/// One skill, with what a battle must load before the skill can be shown: ResourcesURL (templates),
/// SummonInfo (summoned monsters by id, with their number) and AudioIds.
struct SkillItem : Record
{
    using CountsById = std::vector<std::pair<int, int>>;

    static constexpr auto Table = "skill_base";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Description, TextKey("desc"));
    FIELD(SkillReleaseTypes, ReleaseType, "releaseType");
    FIELD(Text, Icon, "icon");
    FIELD(float, InitTime, "initTime");
    FIELD(float, CDTime, "cdTime");
    FIELD(float, AttackRange, "attackRange");
    FIELD(Texts, SkillAction, "skillAction");
    FIELD(Ints, ActionList, "actionList");
    // One cell gives both this operator and the ids in Conditions, so its rows must keep the order
    // that OperatorOf and ConditionsOf expect.
    FIELD(LogicalOperators, ConditionType, "condition", OperatorOf);
    FIELD(Ints, Conditions, "condition", ConditionsOf);
    FIELD(SkillTriggerCondition, TriggerCondition, "triggerCondition");
    FIELD(Ints, TargetTypes, "targetTypes");
    FIELD(int, TargetCount, "targetCount");
    FIELD(int, Priority, "priority");
    FIELD(int, TargetSide, "targetSide");
    FIELD(float, SingDuration, "singDuration");
    FIELD(float, GuideDuration, "guideDuration");
    FIELD(float, ActionDuration, "actionDuration");
    FIELD(float, EffectInterval, "effectInterval");
    // For a Rotation skill with an interval other than 0, ReadSpecialArgs() overwrites this with
    // the duration divided by the interval.
    FIELD(int, EffectCount, "effectCount");
    FIELD(int, ShowPostion, "showPostion");
    FIELD(bool, CanBeInterrupt, "canBeInterrupt");
    // The same cell as CanBeInterrupt, read as a number instead of a flag.
    FIELD(int, InterruptCount, "canBeInterrupt");
    // operateTypes is a list, so a skill may have both this and CanTrigger: {1, 2} sets the two.
    FIELD(bool, CanChooseTarget, "operateTypes", Contains<1>);
    FIELD(bool, CanTrigger, "operateTypes", Contains<2>);
    FIELD(int, UnlockCon, "unlockCondition");
    FIELD(SkillPosType, PosType, "posType");
    FIELD(TextRows, DescComCalParams, "descComCalParams");
    FIELD(int, MaxLevel, "maxLevel");
    FIELD(Floats, HitPoints, "hitPoints");
    FIELD(IntRows, StartEffect, "startEffect");
    FIELD(IntRows, CommonEffect, "commonEffect");
    FIELD(IntRows, WarheadDisEffect, "warheadDisEffect");
    FIELD(bool, CanMoveAttack, "canMoveAttack");
    FIELD(Ints, Strategy, "strategy");
    FIELD(Ints, OperationHint, "operationHint", HintsOf);
    // Where HintsOf keeps the first number of each row, this keeps the one of the last row whose
    // second number is 1.
    FIELD(SkillOperationHint, BossSkillBarOperationHint, "operationHint", BossHintOf);
    FIELD(Floats, TriggerGuide, "triggerGuide");
    FIELD(bool, NeedSelfRotation);
    FIELD(float, RotateSpeed);
    FIELD(float, RotateDuration);
    FIELD(RotationTypes, RotateType);
    FIELD(FloatRows, SpecialArgs, "specialArgs");
    FIELD(SkillSpecialArgTypes, SpecialType);
    FIELD(bool, NeedFixedBulletPos);
    FIELD(bool, NeedDependAttackerRotation);
    FIELD(float, MinBirthAngle);
    FIELD(float, MaxBirthAngle);
    FIELD(float, MinRadius);
    FIELD(float, MaxRadius);
    // True unless SpecialArgs gives a tenth row for a BulletPosInfo skill; then the offset radii
    // have a range of their own.
    FIELD(bool, IsUseBirthRadius);
    FIELD(float, MaxOffsetRadius);
    FIELD(float, MinOffsetRadius);
    FIELD(float, DirectMinDegree);
    FIELD(float, DirectMaxDegree);
    FIELD(float, NextExplosionMinDegree);
    FIELD(float, NextExplosionMaxDegree);
    FIELD(float, NextBulletMinDegree);
    FIELD(float, NextBulletMaxDegree);
    FIELD(float, NextExplosionMinRadius);
    FIELD(float, NextExplosionMaxRadius);
    FIELD(float, NextBulletMinRadius);
    FIELD(float, NextBulletMaxRadius);
    FIELD(int, BulletCount);
    // Tests only the first number, so this and EffectLocatorIsAttacker can't both be true.
    FIELD(bool, BulletNeedRotate, "specialEffectArgs", StartsWith<1>);
    FIELD(bool, NeedDependLastBullet);
    FIELD(bool, IsBulletCountLimit);
    FIELD(bool, EffectLocatorIsAttacker, "specialEffectArgs", StartsWith<2>);
    FIELD(Texts, ResourcesURL);
    FIELD(CountsById, SummonInfo);
    FIELD(Ints, AudioIds);
    FIELD(TextRows, TargetWaringEffect, "warningEffect");
    FIELD(bool, IsShuttle);
    FIELD(float, FindNextTargetRange);
    FIELD(float, MoveToTargetDuration);
    FIELD(int, ReleaseCount, "releaseCount", OneForZero);
    FIELD(Text, Details, TextKey("details"));

protected:
    void Complete(RecordSource&) override;

private:
    // The value is a template argument, so that Contains<1> is a plain function of the cell and
    // can stand as a converter in FIELD.
    template <int value> static bool Contains(const Ints& values)
    {
        return std::find(values.begin(), values.end(), value) != values.end();
    }
    template <int value> static bool StartsWith(const Ints& values)
    {
        return !values.empty() && values[0] == value;
    }
    static Ints HintsOf(const IntRows& hints);
    static SkillOperationHint BossHintOf(const IntRows& hints);

    void ReadSpecialArgs();
    void ReadBulletPlacement();
    void CollectSkillResources();
    void ArrageEffectItemResources(int id);
    void ArrangeBuffItemResources(int id);
};

} // namespace Client
