#pragma once

namespace TavGamePlay
{

/// Who decides a battle: PVE and PLOT are simulated on the device, the others played back from the server.
enum class BattleTypes
{
    None,
    PVE,
    MPVE,
    PVP,
    RPVP,
    PLOT
};

/// The game mode that a battle belongs to: it chooses the heroes, the result request and the panels.
enum class BattleModules
{
    None,
    PVE_Normal,
    PVE_Crusade_Monster,
    PVE_Crusade_Hero,
    PVE_Training,
    PVE_Resources_Coin,
    PVE_Resources_EXP,
    MPVE_Team_Instance,
    MPVE_Random_Instance,
    PVE_BIG_SECRET,
    PVE_ENDLESS_CHALLENGE,
    PVE_BOSS_CHALLENGE,
    MPVE_ALLIANCEBOSS,
    PVP_Normal,
    PVP_RealTime,
    PVE_UltimateChallenge,
    PVE_ProfessionChallenge,
    PVE_Teach,
    PVE_Guide,
    PVE_Resources_Talent,
    PVE_Resources_Dust,
    PVE_World_Boss,
    PVE_UltimateTraining,
    MPVE_Dark_Area,
    PVE_RaceChallenge,
    MPVE_Alliance_Team,
    PVE_Holy_Temple,
    MPVE_Holy_Temple,
    PVP_Simulator,
    PVE_Arena,
    MPVE_Festival_Instance
};

/// How the team fights: where it stands, or walking round a boss.
enum class BattleModes
{
    None,
    BattleMode_A,
    BattleMode_B
};

/// Where a battle of the device stands. Clock, skills and buffs stand still in StoryMode, and buffs take hold
/// only in CheckPointBattle.
enum class BattleStates
{
    None,
    LookingAround,
    StandBy,
    StoryMode,
    Patrolling,
    CheckPointBattle
};

enum class BattleStatus
{
    None,
    InProgress,
    Win,
    Lose
};

/// Who chooses the skills of the player's team.
enum class OperationModes
{
    None,
    Manually,
    Automatic
};

enum class AroundDirection
{
    None,
    Clockwise,
    Anticlockwise
};

/// What buffs change of the way round a boss: a place in BossCircle::TeamBuffs.
enum class TeamBuffAttribute
{
    None,
    MoveSpeedPercent,
    DisturbDirection,
    InitialMovepeed
};

} // namespace TavGamePlay
