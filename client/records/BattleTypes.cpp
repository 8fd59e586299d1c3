#include "client/records/BattleTypes.h"
#include "engine/core/Describe.h"

DESCRIBE_ENUM(TavGamePlay::BattleTypes, {"None", Self::None}, {"PVE", Self::PVE}, {"MPVE", Self::MPVE},
              {"PVP", Self::PVP}, {"RPVP", Self::RPVP}, {"PLOT", Self::PLOT})

DESCRIBE_ENUM(TavGamePlay::BattleModules, {"None", Self::None}, {"PVE_Normal", Self::PVE_Normal},
              {"PVE_Crusade_Monster", Self::PVE_Crusade_Monster},
              {"PVE_Crusade_Hero", Self::PVE_Crusade_Hero}, {"PVE_Training", Self::PVE_Training},
              {"PVE_Resources_Coin", Self::PVE_Resources_Coin},
              {"PVE_Resources_EXP", Self::PVE_Resources_EXP},
              {"MPVE_Team_Instance", Self::MPVE_Team_Instance},
              {"MPVE_Random_Instance", Self::MPVE_Random_Instance}, {"PVE_BIG_SECRET", Self::PVE_BIG_SECRET},
              {"PVE_ENDLESS_CHALLENGE", Self::PVE_ENDLESS_CHALLENGE},
              {"PVE_BOSS_CHALLENGE", Self::PVE_BOSS_CHALLENGE},
              {"MPVE_ALLIANCEBOSS", Self::MPVE_ALLIANCEBOSS}, {"PVP_Normal", Self::PVP_Normal},
              {"PVP_RealTime", Self::PVP_RealTime}, {"PVE_UltimateChallenge", Self::PVE_UltimateChallenge},
              {"PVE_ProfessionChallenge", Self::PVE_ProfessionChallenge}, {"PVE_Teach", Self::PVE_Teach},
              {"PVE_Guide", Self::PVE_Guide}, {"PVE_Resources_Talent", Self::PVE_Resources_Talent},
              {"PVE_Resources_Dust", Self::PVE_Resources_Dust}, {"PVE_World_Boss", Self::PVE_World_Boss},
              {"PVE_UltimateTraining", Self::PVE_UltimateTraining}, {"MPVE_Dark_Area", Self::MPVE_Dark_Area},
              {"PVE_RaceChallenge", Self::PVE_RaceChallenge},
              {"MPVE_Alliance_Team", Self::MPVE_Alliance_Team}, {"PVE_Holy_Temple", Self::PVE_Holy_Temple},
              {"MPVE_Holy_Temple", Self::MPVE_Holy_Temple}, {"PVP_Simulator", Self::PVP_Simulator},
              {"PVE_Arena", Self::PVE_Arena}, {"MPVE_Festival_Instance", Self::MPVE_Festival_Instance})

DESCRIBE_ENUM(TavGamePlay::BattleModes, {"None", Self::None}, {"BattleMode_A", Self::BattleMode_A},
              {"BattleMode_B", Self::BattleMode_B})

DESCRIBE_ENUM(TavGamePlay::BattleStates, {"None", Self::None}, {"LookingAround", Self::LookingAround},
              {"StandBy", Self::StandBy}, {"StoryMode", Self::StoryMode}, {"Patrolling", Self::Patrolling},
              {"CheckPointBattle", Self::CheckPointBattle})

DESCRIBE_ENUM(TavGamePlay::BattleStatus, {"None", Self::None}, {"InProgress", Self::InProgress},
              {"Win", Self::Win}, {"Lose", Self::Lose})

DESCRIBE_ENUM(TavGamePlay::AroundDirection, {"None", Self::None}, {"Clockwise", Self::Clockwise},
              {"Anticlockwise", Self::Anticlockwise})
