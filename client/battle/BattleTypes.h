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

} // namespace TavGamePlay
