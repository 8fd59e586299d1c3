/*
 * Hands the value names of the battle enums to DESCRIBE_ENUM, one call for each enum covered.
 * OperationModes and TeamBuffAttribute have no list here.
 */
#include "client/records/BattleTypes.h"
#include "engine/core/Describe.h"

// The names repeat the declaration in BattleTypes.h, in the same order. Nothing derives one list
// from the other, so a value added there has to be added here too.
DESCRIBE_ENUM(TavGamePlay::BattleTypes, None, PVE, MPVE, PVP, RPVP, PLOT)

DESCRIBE_ENUM(TavGamePlay::BattleModules, None, PVE_Normal, PVE_Crusade_Monster, PVE_Crusade_Hero,
              PVE_Training, PVE_Resources_Coin, PVE_Resources_EXP, MPVE_Team_Instance, MPVE_Random_Instance,
              PVE_BIG_SECRET, PVE_ENDLESS_CHALLENGE, PVE_BOSS_CHALLENGE, MPVE_ALLIANCEBOSS, PVP_Normal,
              PVP_RealTime, PVE_UltimateChallenge, PVE_ProfessionChallenge, PVE_Teach, PVE_Guide,
              PVE_Resources_Talent, PVE_Resources_Dust, PVE_World_Boss, PVE_UltimateTraining, MPVE_Dark_Area,
              PVE_RaceChallenge, MPVE_Alliance_Team, PVE_Holy_Temple, MPVE_Holy_Temple, PVP_Simulator,
              PVE_Arena, MPVE_Festival_Instance)

DESCRIBE_ENUM(TavGamePlay::BattleModes, None, BattleMode_A, BattleMode_B)

DESCRIBE_ENUM(TavGamePlay::BattleStates, None, LookingAround, StandBy, StoryMode, Patrolling,
              CheckPointBattle)

DESCRIBE_ENUM(TavGamePlay::BattleStatus, None, InProgress, Win, Lose)

DESCRIBE_ENUM(TavGamePlay::AroundDirection, None, Clockwise, Anticlockwise)
