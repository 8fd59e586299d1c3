#pragma once

namespace TavGamePlay
{

enum class ActorType
{
    None,
    Actor,
    Summon,
    Trap
};

/// How a team takes new places in a fight around a boss.
enum class StrategyMovingModes
{
    None,
    Together,
    Separation
};

/// Whom a skill, a condition, an effect or a fighter's own habit picks. Tables name them by number.
enum class FindAttackTargetTypes
{
    None,
    Default_Target,
    Myself,
    Nearest_Distance,
    Farthest_Distance,
    Least_HP_Percent,
    Highest_Hatred,
    AnyOne,
    Current_locked_Target,
    All_Team_Formation_Center,
    Team_Soul,
    TargetCamp_Except_Target,
    Highest_HP_Percent,
    Highest_HP,
    Least_HP,
    Least_Hatred,
    Precedence_Hatred,
    Precedence_Farthest_Distance,
    TargetCamp_Can_Control
};

/// What became of a hit.
enum class DamageResultTypes
{
    Normal,
    Hit,
    Miss,
    Block,
    Critical,
    Immune_Physical,
    Immune_Spell,
    Immune_Single
};

/// The word that floats over whoever shrugs something off.
enum class ImmuneTextType
{
    Control,
    Physical,
    Spell,
    Interrupt,
    Normal
};

} // namespace TavGamePlay
