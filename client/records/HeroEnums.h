#pragma once

namespace Client
{

/// The place of an attribute in every attribute array. Percentages are fractions: 0.1 is 10 %.
enum class HeroAttributes
{
    None,
    AttackDamage,
    AbilityPower,
    ArmorClass,
    SpellResist,
    MaxHp,
    AttackDamagePercent,
    AbilityPowerPercent,
    ArmorClassPercent,
    SpellResistPercent,
    MaxHPPercent,
    PhyDmgReducePercent,
    SpeDmgReducePercent,
    HitChancePercent,
    DodgeChancePercent,
    BlockChancePercent,
    BlockDamage,
    CriticalChancePercent,
    ResistCriticalChancePercent,
    CriticalEffectPercent,
    AttackIntervalPercent,
    DamageReducePercent,
    AOEDmgReducePercent,
    DamagePercent,
    CurePercent,
    BeCurePercent,
    PhyThroughPercent,
    SpeThroughPercent,
    PhySuckBloodPercent,
    SpeSuckBloodPercent,
    Hatred,
    ChangeSkillCdPercent,
    TenacityPercent,
    AttackRange,
    MoveSpeed,
    BuffHitChancePercent,
    BuffResistChancePercent
};

/// Where targets are named it is relative to the attacker: Player is the attacker's own camp.
enum class BattleSide
{
    AllSide,
    Enemy,
    Player
};

enum class HeroDamageTypes
{
    Physical = 1,
    Spell
};

enum class AttackRangeType
{
    ShortRange = 1,
    LongRange
};

/// What ends a fighter.
enum class DeathModes
{
    None,
    Death_By_HP,
    Death_By_CD,
    Death_By_Owner,
    Death_By_Battle_End
};

/// What a hero's extra gauge counts.
enum class CKLTypes
{
    None,
    Rage,
    GoldCoin
};

enum class CharacterInitialState
{
    None,
    Idle,
    Hide,
    SpecialState
};

enum class HeroQualityType
{
    White = 1,
    Green,
    Blue,
    Purple
};

} // namespace Client
