/*
 * Gives the members of four battle types names as text, by which they can be reached without the
 * C++ declaration. The star state and the preload data offer fields alone, while the two managers
 * are described on top of Engine::Component and offer methods as well. Each name is a string of
 * its own: renaming a member in C++ leaves it as it was, and changing the string changes what
 * callers have to ask for.
 */
#include "client/assets/AssetUnloadMode.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

DESCRIBE(TavGamePlay::BattleStarLevelState)
{
    Field("RuleType", &Self::RuleType);
    Field("Progress", &Self::Progress);
    Field("TotalCount", &Self::TotalCount);
    Field("IsCompleted", &Self::IsCompleted);
}

DESCRIBE(TavGamePlay::PreloadTemplateData)
{
    Field("Count", &Self::Count);
    Field("UnloadMode", &Self::UnloadMode);
}

// The entries stand in groups: the kind of battle, its scene, the settings kept on disk, time,
// choosing targets, stars and reviving.
DESCRIBE(TavGamePlay::BattleManager, Engine::Component)
{
    Field("CurrentBattleType", &Self::CurrentBattleType);
    Field("CurrentBattleModule", &Self::CurrentBattleModule);
    Field("CurrentBattleMode", &Self::CurrentBattleMode);
    Field("CurrentMapLevelItem", &Self::CurrentMapLevelItem);
    Field("BattleHeroAttributes", &Self::BattleHeroAttributes);
    Method("SetHeroBattleAttributes", &Self::SetHeroBattleAttributes);
    Method("IsClientBattle", &Self::IsClientBattle);
    Method("IsPVPBattle", &Self::IsPVPBattle);
    Method("CanUseArtifactSkill", &Self::CanUseArtifactSkill);
    // Registered as a static: it takes no battle manager to call it on.
    Static("IsAvatar", &Self::IsAvatar);

    Field("CurrentBoss", &Self::CurrentBoss);
    Field("TeamCenterLocator", &Self::TeamCenterLocator);
    // Goes through a getter and a setter, so whatever those do also happens when the name is used,
    // unlike with the plain fields around it.
    Property("BattleUI", &Self::GetBattleUI, &Self::SetBattleUI);

    Field("AutoBattleOnDisk", &Self::AutoBattleOnDisk);
    Field("TimeScaleBattleOnDisk", &Self::TimeScaleBattleOnDisk);
    Method("SetAutoBattleStateOnDisk", &Self::SetAutoBattleStateOnDisk);
    Method("SetTimeScaleStateOnDisk", &Self::SetTimeScaleStateOnDisk);

    Field("BattleUsedTime", &Self::BattleUsedTime);
    Field("BattleTotalDuration", &Self::BattleTotalDuration);
    // Only a getter is given, so this name offers no way to set the time left.
    Property("BattleLeftTime", &Self::GetBattleLeftTime);
    // Registered as the bare member next to its methods. A value written here does not pass
    // through SetBattleTimeScale, so what that method does besides is left out.
    Field("BattleTimeScale", &Self::BattleTimeScale);
    Field("BattleTimingSpeed", &Self::BattleTimingSpeed);
    Method("StartBattleTiming", &Self::StartBattleTiming);
    Method("StopBattleTiming", &Self::StopBattleTiming);
    Method("PauseBattle", &Self::PauseBattle);
    Method("ResumeBattle", &Self::ResumeBattle);
    Method("SetBattleTimeScale", &Self::SetBattleTimeScale);
    Method("ResetBattleTimeScale", &Self::ResetBattleTimeScale);

    Field("IsChoosingTarget", &Self::IsChoosingTarget);
    Field("IsInChooseTargetGuide", &Self::IsInChooseTargetGuide);
    Field("CastingSkill", &Self::CastingSkill);

    Field("CurrentBattleStar", &Self::CurrentBattleStar);
    Method("GetBattleStarLevel", &Self::GetBattleStarLevel);

    Field("PlayerExpAtBattleStart", &Self::PlayerExpAtBattleStart);
    Field("PlayerLevelAtBattleStart", &Self::PlayerLevelAtBattleStart);
    Field("IsCanRevive", &Self::IsCanRevive);
    Field("ReviveCount", &Self::ReviveCount);
    Field("DiamondBeforeBattle", &Self::DiamondBeforeBattle);
    Field("ReviveCoinBeforeBattle", &Self::ReviveCoinBeforeBattle);
}

// Mostly what has to be known about the level and the opponents, then the state of the running
// battle.
DESCRIBE(TavGamePlay::ClientBattleManager, Engine::Component)
{
    Field("CurrentLevelId", &Self::CurrentLevelId);
    Method("InitMapLevelInfo", &Self::InitMapLevelInfo);
    Field("CrusadeGridID", &Self::CrusadeGridID);
    Field("CrusadeModule", &Self::CrusadeModule);
    Field("BigSecretNodeID", &Self::BigSecretNodeID);
    Field("ArenaEnemyData", &Self::ArenaEnemyData);
    Field("PVPSimulatorEnemyIds", &Self::PVPSimulatorEnemyIds);
    Field("PVPSimulatorHostageCids", &Self::PVPSimulatorHostageCids);
    Field("PVPSimulatorPlayerPositionCIds", &Self::PVPSimulatorPlayerPositionCIds);
    Field("PVPSimulatorEnemyPositionCIds", &Self::PVPSimulatorEnemyPositionCIds);
    Method("SetExperienceCards", &Self::SetExperienceCards);

    Field("CurrentState", &Self::CurrentState);
    Field("CurrentOperationMode", &Self::CurrentOperationMode);
    Field("IsPlayAgain", &Self::IsPlayAgain);
    Field("IsInTeachGuide", &Self::IsInTeachGuide);
    Field("LeftReviveTimes", &Self::LeftReviveTimes);
    Field("BattleDamageStatistics", &Self::BattleDamageStatistics);
    // The sections are offered through methods alone; there is no field here by which the current
    // one could be moved.
    Method("GetBattleSectionsCount", &Self::GetBattleSectionsCount);
    Method("GetCurrentBattleSection", &Self::GetCurrentBattleSection);
}
