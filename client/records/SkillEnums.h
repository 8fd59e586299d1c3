/*
 * Gives names to the numbers in the skill and buff tables. Cells are cast straight to these types,
 * for instance by OperatorOf and SkillItem::ReadSpecialArgs, so an enumerator's position is its
 * number in the data: a new one belongs at the end, and none may be moved or removed.
 */
#pragma once

namespace Client
{

// SkillItem.cpp lists these names again for the description, so a new one has to be added there
// too.
enum class SkillReleaseTypes
{
    None,
    JobSkill,
    SmallSkill,
    BigSkill,
    PassiveSkill,
    BuffSkill,
    AuraSkill,
    ArtifactSkill,
    ImmediatePassiveSkill,
    BattleSkill
};

enum class SkillPosType
{
    // Counting starts here at 0, with no None before it.
    JobSkill,
    BigSkill,
    SmallSkill,
    PassiveSkill1,
    PassiveSkill2,
    PassiveSkill3,
    PassiveSkill4,
    PassiveSkill5,
    PassiveSkill6
};

/// How the conditions of one list combine.
enum class LogicalOperators
{
    None,
    Or,
    And
};

/// What sets off a triggered skill or buff.
enum class SkillTriggerCondition
{
    None,
    Trigger_By_CastSkill,
    Trigger_By_EnemyDead,
    Trigger_By_PlayerDead,
    Trigger_By_Before_MySelfDead,
    Trigger_By_After_MySelfDead,
    Trigger_By_After_NormalAttack,
    Trigger_By_Target_Critical_Damage,
    Trigger_By_Attacker_Critical_Damage,
    Trigger_By_GetDamage_Percent_30,
    Trigger_By_After_GetDamage,
    Trigger_By_Cure,
    Trigger_By_Miss,
    Trigger_By_Block,
    Trigger_By_EnemysNum,
    Trigger_By_TeamMemberNum,
    Trigger_By_GetDamage_Spell,
    Trigger_By_GetDamage_Physical,
    Trigger_By_Skill_Interrupt,
    Trigger_By_Click_Actor,
    Trigger_By_After_HpChange
};

/// What a SkillCondition tests.
enum class SkillEffectiveCondition
{
    None,
    HP,
    Effective_By_AbnormalState,
    Effective_By_Actor_Arounding,
    Effective_By_BuffLayers,
    // BuffLayers is 4 and this is 6, so 5 has no name; the two after it are 7 and 8.
    Distance_InSide = 6,
    Distance_OutSide,
    CKL_Value
};

enum class SkillOperationHint
{
    None,
    Interrupt,
    Avoid,
    Stun,
    Dispel,
    Increase_HP,
    Damage_Reduction,
    BeTaunt,
    Shelter
};

enum class RotationTypes
{
    None,
    Clockwise,
    Anticlockwise,
    RandomRotate,
    FollowTarget
};

enum class SkillSpecialArgTypes
{
    None,
    Rotation,
    BulletPosInfo,
    LimitBulletCount,
    GamblerBossDice,
    ReLockTargets,
    Shuttle
};

enum class SkillEffectTypes
{
    None,
    Spell,
    Physical
};

enum class ProgressEffectType
{
    OneSide,
    // Number 1, the one mode for which SkillEffectItem reads two further times.
    BothSideCanInversion,
    BothSidePause
};

} // namespace Client
