/*
 * Registers two battle records and the two battle managers for scripts, by name. A name leads to a
 * member of the manager itself, to one of its parts such as the clock, the fighters or the circle,
 * or to a service. The Get functions pick the part, Passed calls a method on it, and KEPT_BY makes
 * a readable and writable property of one of its fields. Several names on both managers reach the
 * same part, so a change made through one shows through the other.
 */
#include "engine/core/Precompiled.h" // not as it is precompiled: the optimiser does less here

#include "client/actors/Actor.h"
#include "client/actors/ActorEnums.h"
#include "client/assets/AssetUnloadMode.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/MapTasks.h"
#include "client/battle/Revivals.h"
#include "client/battle/SkillPreloading.h"
#include "client/battle/TargetChoice.h"
#include "client/battle/WaveDirector.h"
#include "client/battle/WayPoints.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/script/Parts.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace
{

using namespace TavGamePlay;

/// What a part of the battle keeps, under the name that a manager had for it.
template <class Manager, auto getPart, auto field> auto Read(Manager&)
{
    // The manager passed in is ignored and the part is taken from the battleManager service, so
    // the same template serves properties of ClientBattleManager too. That service must exist when
    // a script reads the property. The return type is a plain auto, which makes the result a copy:
    // changing a list that was read this way doesn't change the battle until it is assigned back.
    return (*Client::Services::battleManager.*getPart)().*field;
}

// Takes the type that Read returns, so getter and setter of a property agree without naming it.
// The value replaces the whole field and no method of the part runs.
template <class Manager, auto getPart, auto field>
void Write(Manager&, decltype(Read<Manager, getPart, field>(std::declval<Manager&>())) value)
{
    (*Client::Services::battleManager.*getPart)().*field = std::move(value);
}

// These small functions give Passed one form for reaching any part, whether it is a field, as
// here, or comes from a getter. They return references, so the call works on the battle's own
// part.
Fighters& GetFighters(Battle& battle)
{
    return battle.fighters;
}

BossCircle& GetCircle(Battle& battle)
{
    return battle.circle;
}

FighterBirths& GetBirths(ClientBattleManager& client)
{
    return client.GetBirths();
}

BattleField& GetBattleField(ClientBattleManager& client)
{
    return client.GetField();
}

BattleReport& GetReport(ClientBattleManager& client)
{
    return client.GetReport();
}

BattleCourse& GetCourse(ClientBattleManager& client)
{
    return client.GetCourse();
}

// The unfinished battle belongs to the server battle manager, so the manager that the script calls
// on serves only to fit the signature.
Client::UnfinishedBattle& GetUnfinished(BattleManager&)
{
    return Client::Services::serverBattleManager->GetUnfinished();
}

// Usable only inside a DESCRIBE block, where Self names the described class. The same holds for
// COURSE, FIGHTERS and KEPT_BY.
#define UNFINISHED(NAME, METHOD)                                                                             \
    Method(NAME, &Passed<Self, &GetUnfinished, &Client::UnfinishedBattle::METHOD>::Call)

#define COURSE(NAME, METHOD) Method(NAME, &Passed<Self, &GetCourse, &BattleCourse::METHOD>::Call)

// The kind is fixed when the method is registered, and the listed types settle what a script has
// to pass. The values go to the report in the order given, so that order is part of what the
// report holds.
template <BattleReport::Kind kind, class... Values> void Report(ClientBattleManager& client, Values... values)
{
    client.GetReport().Add(kind, values...);
}

#define FIGHTERS(NAME, METHOD) Method(NAME, &Passed<Self, &GetFighters, &Fighters::METHOD>::Call)

// Expands to two arguments, a getter and a setter, and so fills both places of a Property. PART is
// looked up in BattleManager even where ClientBattleManager is described.
#define KEPT_BY(PART, CLASS, FIELD)                                                                          \
    &Read<Self, &BattleManager::PART, &CLASS::FIELD>, &Write<Self, &BattleManager::PART, &CLASS::FIELD>

// The circle's turning speed depends on how many players live, a number that the client manager
// has and the circle doesn't.
int CountPlayers()
{
    return Client::Services::clientBattleManager->PlayerAliveCount();
}

// Shared by the CurrentState property and the SetBattleState method, so an assignment goes through
// phase.Enter just as a call does and isn't a bare write.
void EnterState(ClientBattleManager& client, BattleStates state)
{
    client.GetBattle().phase.Enter(state);
}

} // namespace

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

// Most entries bind a member directly or hand the call to a part in one step. Where a plain
// property and a Set method exist for the same value, the property writes the field alone, while
// the method also does what the part attaches to the change.
DESCRIBE(TavGamePlay::BattleManager, Engine::Component)
{
    Field("CurrentBattleType", &Self::type);
    Field("CurrentBattleModule", &Self::module);
    KEPT("CurrentBattleMode", phase.mode);
    Field("CurrentMapLevelItem", &Self::level);
    Field("BattleHeroAttributes", &Self::BattleHeroAttributes);
    Method("SetHeroBattleAttributes", &Self::SetHeroBattleAttributes);
    Field("Seed", &Self::Seed);
    Method("IsClientBattle", &Self::IsClientBattle);
    // The plus turns the lambda into a plain function pointer. This works only for a lambda
    // without captures, so whatever it needs has to come from self, its arguments or a service.
    Method(
        "IsPVPBattle", +[](Self& self) { return self.type == BattleTypes::PVP; });
    Method("CanUseArtifactSkill", &Self::CanUseArtifactSkill);
    Static("IsAvatar", &Fighters::IsAvatar);

    KEPT_LIST("PlayerTeam", fighters.players);
    KEPT_LIST("AllianceTeam", fighters.allies);
    KEPT_LIST("AllActors", fighters.all);
    KEPT_LIST("NPCActors", fighters.waiting);
    // Offers the boss as a node, while CurrentBossActor offers the same circle.boss as an actor;
    // setting either changes both. A null node clears the boss, and reading gives null while there
    // is none.
    Property(
        "CurrentBoss", +[](Self& self) { return self.circle.boss ? &self.circle.boss->GetNode() : nullptr; },
        +[](Self& self, Engine::Node* node)
        { self.circle.boss = node != nullptr ? node->Get<Actor>() : nullptr; });
    KEPT("CurrentBossActor", circle.boss);
    KEPT("TeamCenterLocator", circle.Centre);
    // The current UI is static, so this property is the same on whichever manager it is read, and
    // setting it replaces the UI for C++ code as well.
    Property(
        "BattleUI", +[](Self&) { return Client::BattleMainUI::current; },
        +[](Self&, Client::BattleMainUI* ui) { Client::BattleMainUI::current = ui; });
    FIGHTERS("GetActorByActorId", Find);
    FIGHTERS("GetActorsByMonsterId", FindMonsters);
    // Asks the fighters for the enemies at each call and has no setter; membership changes through
    // the camp methods below.
    Method(
        "EnemyTeam", +[](Self& self) { return self.fighters.GetEnemies(); });
    FIGHTERS("InsertTargetToBattleCamp", Join);
    FIGHTERS("DeleteTargetFromBattleCamp", Leave);
    FIGHTERS("GetBattleCampTargetsBySide", GetCamp);
    Method("ConfigBattleCampTargetsBySide", &Self::ConfigBattleCampTargetsBySide);
    FIGHTERS("AddPrecedenceCampTargets", AddFirstTarget);
    FIGHTERS("RemovePrecedenceCampTargets", RemoveFirstTarget);
    FIGHTERS("GetPrecedenceCampTargets", GetFirstTargets);
    // The damage links are counted under the key of a buff, so the key given to Add has to be the
    // one given to Remove and Count.
    Method(
        "AddAverageDamageLinkByKey", +[](Self& self, int buffKey) { self.fighters.links.Add(buffKey); });
    Method(
        "RemoveAverageDamageLinkByKey",
        +[](Self& self, int buffKey) { self.fighters.links.Remove(buffKey); });
    Method(
        "GetAverageDamageLinkActorsCountByBuffKey",
        +[](Self& self, int buffKey) { return self.fighters.links.Count(buffKey); });

    Method("EndBattle", &Self::EndBattle);
    Method("ResetBattleState", &Self::ResetBattleState);
    Method("StartNextEndlessBattle", &Self::StartNextEndlessBattle);
    Method("StartNextInstanceZoneBattle", &Self::StartNextInstanceZoneBattle);
    // The server battle manager starts this battle; the manager that the script calls on isn't
    // touched.
    Method(
        "StartAllianceBossBattle",
        +[](Self&, const Engine::Json& data, int battleLevelId)
        { Client::Services::serverBattleManager->CreatBattleUDPClientForAllianceBoss(data, battleLevelId); });
    Method("PlayAgain", &Self::PlayAgain);
    Method("ReviveActor", &Self::ReviveActor);
    UNFINISHED("CheckLastBattleState", CheckLastBattleState);
    Method(
        "ResumeBattleEnterForeground",
        +[](Self&) { Client::Services::serverBattleManager->BattleResumeEnterForeground(); });
    Method("ResetTeamInfo", &Self::ResetTeamInfo);
    Method("GetBattleLoadingTips", &Self::GetBattleLoadingTips);
    Method("GetEndlessChallengeRound", &Self::GetEndlessChallengeRound);
    Method("SwitchBattleSceneRenderTiers", &Self::SwitchBattleSceneRenderTiers);
    Method("MakeBattleSceneDark", &Self::MakeBattleSceneDark);
    Method("InsertAvatarToBattle", &Self::InsertAvatarToBattle);
    Method("SplashScreenInBattle", &Self::SplashScreenInBattle);
    Method("ConfigAllianceRendererState", &Self::ConfigAllianceRendererState);
    // Comes from the fighters, whereas GetBattleTeamCenterPosition below is the manager's own
    // GetMiddle; the two names aren't interchangeable.
    FIGHTERS("GetplayerTeamCenterPos", GetTeamCentre);
    Method("GetBattleTeamCenterPosition", &Self::GetMiddle);
    Method("ActorsStartLanding", &Self::ActorsStartLanding);
    Method("SingleActorStartLanding", &Self::SingleActorStartLanding);
    Method("ConfigTeamLocator", &Self::ConfigTeamLocator);
    Method("AddShadowToAllActors", &Self::AddShadowToAllActors);
    Method("SetAllianceRendererState", &Self::SetAllianceRendererState);

    KEPT("AroundAngle", circle.Angle);
    KEPT("AroundRadius", circle.Radius);
    KEPT("AirWallBlockFlag", circle.Wall);
    // ClientBattleManager registers this name and the next one as well, each time bound to the
    // TurnTeam and StopTeam of the described class.
    Method("MoveTeamInBattleModeB", &Self::TurnTeam);
    Method("StopMoveTeamInModeB", &Self::StopTeam);
    FIGHTERS("CanMoveTeamInBattle", CanPlayersMove);
    Method(
        "IsBlockedByAirWall", +[](Self& self, float angle) { return self.circle.IsBlocked(angle); });
    // The number of living players is counted afresh at each call, so the speed follows deaths and
    // revivals without being stored.
    Method(
        "GetClockwiseTeamMoveSpeed",
        +[](Self& self) { return self.circle.GetClockwiseSpeed(CountPlayers()); });
    // The clockwise speed with its sign turned, for the same count: where the one gives 12, this
    // gives -12. A change to the clockwise rule therefore applies to both directions.
    Method(
        "GetAnticlockwiseTeamMoveSpeed",
        +[](Self& self) { return -self.circle.GetClockwiseSpeed(CountPlayers()); });
    Method(
        "InitialMovepeed", +[](Self& self) { return self.GetTurnSpeed(0); });
    // Runs the manager's PlaceTeamCentre, while CalculateCenterLocatorPos below only has the
    // circle turn. Scripts choose between the two by names that look alike.
    Method("CaculateTeamCenterLocatorPos", &Self::PlaceTeamCentre);
    Method(
        "CalculateCenterLocatorPos", +[](Self& self) { self.circle.Turn(); });
    Method("TransferSingle", &Passed<Self, &GetCircle, &BossCircle::Carry>::Call);
    Static("InstantiateSkillBehaviourByPath", &MakeSkillBehaviour);

    // Assigning AutoBattleOnDisk or TimeScaleBattleOnDisk changes only the field in the settings.
    // SetAutoBattleStateOnDisk and SetTimeScaleStateOnDisk go through KeepAutomatic and KeepSpeed
    // instead, so the two ways are not equal.
    Property("AutoBattleOnDisk", KEPT_BY(GetSettings, FightSettings, isAutomaticKept));
    Property("TimeScaleBattleOnDisk", KEPT_BY(GetSettings, FightSettings, keptSpeed));
    Method(
        "SetAutoBattleStateOnDisk",
        +[](Self& self, bool isAutomatic) { self.GetSettings().KeepAutomatic(isAutomatic); });
    Method(
        "SetTimeScaleStateOnDisk", +[](Self& self, float speed) { self.GetSettings().KeepSpeed(speed); });

    Property("BattleUsedTime", KEPT_BY(GetClock, BattleClock, used));
    Property("BattleTotalDuration", KEPT_BY(GetClock, BattleClock, total));
    // Read only: what is left is worked out by the clock when asked, so it can't be set apart from
    // the clock's other values.
    Property(
        "BattleLeftTime", +[](Self& self) { return self.GetClock().GetLeft(); });
    // Writes the clock's field directly; SetBattleTimeScale and ResetBattleTimeScale call
    // SetTimeScale, the latter with 1 for normal speed.
    Property("BattleTimeScale", KEPT_BY(GetClock, BattleClock, timeScale));
    Property("BattleTimingSpeed", KEPT_BY(GetClock, BattleClock, speed));
    Method(
        "StartBattleTiming", +[](Self& self) { self.GetClock().Start(); });
    Method(
        "StopBattleTiming", +[](Self& self) { self.GetClock().Stop(); });
    Method(
        "PauseBattle", +[](Self& self) { self.GetClock().Pause(); });
    Method(
        "ResumeBattle", +[](Self& self) { self.GetClock().Resume(); });
    Method(
        "SetBattleTimeScale", +[](Self& self, float scale) { self.GetClock().SetTimeScale(scale); });
    Method(
        "ResetBattleTimeScale", +[](Self& self) { self.GetClock().SetTimeScale(1); });
    // The function is taken by value and moved on, so the clock owns it and may call it after the
    // script's own call has returned.
    Method(
        "AdjustTimeScaleForEndBattle",
        +[](Self& self, std::function<void()> slowed) { self.GetClock().SlowDown(std::move(slowed)); });

    Property("IsChoosingTarget", KEPT_BY(GetChoice, TargetChoice, isOn));
    Property("IsInChooseTargetGuide", KEPT_BY(GetChoice, TargetChoice, isGuided));
    Property("SkillCaster", KEPT_BY(GetChoice, TargetChoice, caster));
    Property("CastingSkill", KEPT_BY(GetChoice, TargetChoice, skill));
    // Opens the choice of a target; caster and skill are references, so both must be given.
    // RefreshSkillCandidates works on the choice begun here, and EndChooseSkillTarget closes it.
    Method(
        "ReadyToChooseSkillTarget",
        +[](Self& self, Actor& caster, Client::Skill& skill) { self.GetChoice().Begin(caster, skill); });
    Method(
        "RefreshSkillCandidates", +[](Self& self) { self.GetChoice().RefreshCandidates(); });
    // The target is a pointer, unlike the caster above, so a script can end the choice with no
    // target at all.
    Method(
        "EndChooseSkillTarget", +[](Self& self, Actor* target) { self.GetChoice().End(target); });

    // The list of star states is read as a copy. Progress is counted by
    // RefreshBattleStarByRuleType after InitBattleStarLevel has begun it, and GetBattleStarLevel
    // asks for the outcome.
    Property("CurrentBattleStar", KEPT_BY(GetStars, BattleStars, states));
    Method(
        "InitBattleStarLevel", +[](Self& self) { self.GetStars().Begin(); });
    Method(
        "RefreshBattleStarByRuleType",
        +[](Self& self, Client::BattleStarRuleTypes rule) { self.GetStars().Count(rule); });
    Method(
        "GetBattleStarLevel",
        +[](Self& self, bool ignoreResult) { return self.GetStars().GetLevel(ignoreResult); });
    Method(
        "SubtractBattleSurvivalScore",
        +[](Self& self, float score) { self.GetStars().SubtractScore(score); });

    Field("PlayerExpAtBattleStart", &Self::PlayerExpAtBattleStart);
    Field("PlayerLevelAtBattleStart", &Self::PlayerLevelAtBattleStart);
    // These four values live in the Revivals part, which also holds LeftReviveTimes, registered on
    // the client manager.
    Property("IsCanRevive", KEPT_BY(GetRevivals, Revivals, isOffered));
    Property("ReviveCount", KEPT_BY(GetRevivals, Revivals, count));
    Property("DiamondBeforeBattle", KEPT_BY(GetRevivals, Revivals, diamonds));
    Property("ReviveCoinBeforeBattle", KEPT_BY(GetRevivals, Revivals, coins));
    UNFINISHED("ReconnectBattle", ReconnectBattle);
    UNFINISHED("GiveUpBattle", GiveUpBattle);
    Method("StartBattle", &Self::StartBattle);
    Method("ReadyToPlayAgain", &Self::ReadyToPlayAgain);
    Method("InitBattleData", &Self::InitBattleData);
    Method("ClearBattleData", &Self::ClearBattleData);
    Method(
        "GetBattleSettingFromDisk", +[](Self& self) { self.GetSettings().ReadKept(); });

    // What is loaded for it, and the births that are waited for.
    Field("PreloadAvatarData", &Self::PreloadAvatarData);
    Field("PreloadSkillData", &Self::PreloadSkillData);
    Field("PreloadResourcesCount", &Self::PreloadResourcesCount);
    Field("Preload_Avatar_Count", &Self::Preload_Avatar_Count);
    Field("Loaded_Avatar_Count", &Self::Loaded_Avatar_Count);
    Method("RegisterAvatarLoadedCallBack", &Self::RegisterAvatarLoadedCallBack);
    Method("DeRegisterAvatarLoadedCallBack", &Self::DeRegisterAvatarLoadedCallBack);
    Method("RefreshAvatarLoadedState", &Self::RefreshAvatarLoadedState);
    Method("PreloadBattleUI", &Self::PreloadBattleUI);

    // Who may hit whom.
    Property(
        "AverageDamageLinkedCount", +[](Self& self) { return self.fighters.links.counts; });
    Method(
        "SetAllActorsBattleState",
        +[](Self& self, TavGamePlay::Actor::States state)
        {
            // The loop walks a temporary map made from the roster, so a change of state that adds
            // or removes a fighter can't invalidate the iteration.
            for (const auto& [id, actor] : TavGamePlay::ActorMap(self.fighters.all))
            {
                // Empty entries are passed over, and the dead keep their state, so this call can't
                // bring anyone back into play.
                if (actor && !actor->IsDead())
                {
                    actor->SetActorState(state);
                }
            }
        });

    // Arrival and looks.
    KEPT("CanRendererAlliance", fighters.areAlliesShown);
    StaticProperty("SceneRenderTiers", &Self::GetSceneRenderTier);
    // The script name differs from the field: SceneRenderIndex is the manager's sceneDressing.
    // SceneRenderTiers above is static and comes from a function.
    Field("SceneRenderIndex", &Self::sceneDressing);
    Property(
        "RenderMasterControlAgent", +[](Self&) { return Client::Services::renderMasterControlAgent; });

    // Round a boss.
    KEPT_LIST("TeamBuffAffectAttributes", circle.TeamBuffs);
    Method(
        "AddShadowToSingleActor", +[](Self&, TavGamePlay::Actor& actor) { actor.AddShadow(); });
    Method(
        "DeleteSingleActorShadow",
        +[](Self&, const std::vector<int>& casters) {
            // Goes to the render agent once for each number in the list; an empty list does
            // nothing. DeleteAllActorsShadow below needs no list and removes all planar shadow
            // casters.
            std::ranges::for_each(casters,
                                  &TavRender::LumoplayRenderMasterControlAgent::DeletePlanarShadowCaster);
        });
    // Only the sign of the third team buff counts: a value of 5 gives -1, while 0 and -5 both give
    // 1. TeamBuffs must therefore have at least three entries.
    Method(
        "TeamDisturbDirection", +[](Self& self) { return self.circle.TeamBuffs[2] > 0 ? -1 : 1; });
    // Nothing has ever been done for these two.
    Method(
        "MakeCastorHighLightOn", +[](Self&, TavGamePlay::Actor*) {});
    Method(
        "MakeCastorHighLightOff", +[](Self&, TavGamePlay::Actor*) {});
    // Steps that a battle takes by itself.
    Method(
        "SetBattleDuration", +[](Self& self) { self.GetClock().SetTotal(); });
    Method("ConfigBattleSceneRender", &Self::ConfigBattleSceneRender);
    Method("PrepareBattleResources", &Self::PrepareBattleResources);
    Method("HandlePrepareResourcesCallBack", &Self::HandlePrepareResourcesCallBack);
    Method(
        "CheckClickArea", +[](Self& self) { self.GetChoice().CheckClickArea(); });
    // This and the next method make the same call and differ only in the name of the loading
    // panel. The call is static, so no manager is involved.
    Method(
        "QuitLastMPVEBattle",
        +[](Self&) { Client::UnfinishedBattle::QuitLastBattle("MultiPlayersLoadingPanel"); });
    Method(
        "QuitLastRPVPBattle",
        +[](Self&) { Client::UnfinishedBattle::QuitLastBattle("RankingBattleLoadingPanel"); });
    Method(
        "DeleteAllActorsShadow",
        +[](Self&) { TavRender::LumoplayRenderMasterControlAgent::DeleteAllPlanarShadowCasters(); });
}

// Some values here aren't the client manager's own: the KEPT_BY properties go to the battleManager
// service, and other entries reach the battle through GetBattle(). The rest are fields, methods
// and parts of the client manager itself.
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

    // Reads the state from the battle's phase, and setting it enters the state through the phase,
    // as SetBattleState does.
    Property(
        "CurrentState", +[](Self& self) { return self.GetBattle().phase.GetState(); }, &EnterState);
    Property("CurrentOperationMode", KEPT_BY(GetSettings, FightSettings, mode));
    // The flag sits in the circling team and is set as it is; TurnTeam and StopTeam are the
    // methods that scripts call to move the team or halt it.
    Property(
        "IsMovingTeam", +[](Self& self) { return self.GetCirclingTeam().IsMoving; },
        +[](Self& self, bool isMoving) { self.GetCirclingTeam().IsMoving = isMoving; });
    Field("BattleDirection", &Self::BattleDirection);
    KEPT("IsPlayAgain", GetBattle().phase.isReplay);
    Field("IsInTeachGuide", &Self::IsInTeachGuide);
    Property("LeftReviveTimes", KEPT_BY(GetRevivals, Revivals, leftTimes));
    Field("BattleDamageStatistics", &Self::BattleDamageStatistics);
    Method("GetBattleSectionsCount", &Self::GetBattleSectionsCount);
    Method("GetCurrentBattleSection", &Self::GetCurrentBattleSection);
    Method("IsLastSection", &Self::IsLastSection);

    Field("SummonTeam", &Self::SummonTeam);
    Field("HostageTeam", &Self::HostageTeam);
    Field("BossBattleHostageTeam", &Self::BossBattleHostageTeam);
    Field("Stratagem", &Self::Stratagem);
    Field("TeachModeNPC", &Self::TeachModeNPC);
    Field("TeamSoulActor", &Self::TeamSoulActor);
    Field("PlayerHeroDieCount", &Self::PlayerHeroDieCount);
    Method("GetPlayerHeros", &Self::GetPlayerHeros);
    Method("GetPlayerByCId", &Self::GetPlayerByCId);
    Method("GetEnemyByMonsterId", &Self::GetEnemyByMonsterId);
    Method("GetCurrentSectionEnemies", &Self::GetCurrentSectionEnemies);
    Method("PlayerTeamAllDead", &Self::PlayerTeamAllDead);
    Method("EnemyAllDead", &Self::EnemyAllDead);
    Method("PlayerAliveCount", &Self::PlayerAliveCount);
    Method("EnemyAliveCount", &Self::EnemyAliveCount);
    Method("EnemyDeathCount", &Self::EnemyDeathCount);
    Method("EnemyTotalCount", &Self::EnemyTotalCount);
    Method("GetEscapeThiefCount", &Self::GetEscapeThiefCount);
    // Calls the next wave for the given way through the wave director, without waiting for
    // whatever else would bring it.
    Method(
        "DoInstantiateSubEnemyJob", +[](Self& self, int way) { self.GetWaves().CallNext(way); });
    Method("HostageHPpercent", &Self::HostageHPpercent);
    // Decided by the object's tag alone, not by a look into the team's list: a node tagged as
    // Player counts even if the list doesn't have it.
    Method(
        "IsPlayerTeamMember",
        +[](Self&, const Engine::Node& object) { return object.GetTag() == Client::Tags::Player; });
    Method("GetStratagemHeroesCount", &Self::GetStratagemHeroesCount);
    Method("GetPlayerThroughPathDistance", &Self::GetPlayerThroughPathDistance);
    // Scripts give the side last, but GetPlace takes it first, so the arguments are put in another
    // order here. Three of them are plain ints, and a mix-up among those would still compile.
    Method(
        "GetPlayerPositionGuide",
        +[](Self& self, int path, int wayPoint, int position, Client::BattleSide side)
        { return self.GetField().GetPlace(side, path, wayPoint, position); });
    Method("GetSummonActorPosition", &Self::GetSummonActorPosition);
    Method("InstantiateSummonTeam", &Passed<Self, &GetBirths, &FighterBirths::InstantiateSummonTeam>::Call);
    Method("InstantiateSummonTrap", &Passed<Self, &GetBirths, &FighterBirths::InstantiateSummonTrap>::Call);
    Method("AddEscapeThiefCount", &Self::AddEscapeThiefCount);
    // Has the circling team take its places; SetPlayerTeamStrategyMoving regroups the same team by
    // a mode.
    Method(
        "ConfigPlayerPosInModeB", +[](Self& self) { self.GetCirclingTeam().TakePlaces(); });
    Method("MoveTeamInBattleModeB", &Self::TurnTeam);
    Method("StopMoveTeamInModeB", &Self::StopTeam);
    Method(
        "SetPlayerTeamStrategyMoving",
        +[](Self& self, TavGamePlay::StrategyMovingModes mode) { self.GetCirclingTeam().Regroup(mode); });

    Method("GetBattleStatus", &Self::GetBattleStatus);
    Method("SetCurrentBattleStatus", &Self::SetCurrentBattleStatus);
    Method("SetBattleState", &EnterState);
    Method("MissionAccomplished", &Self::MissionAccomplished);
    Method("BattleTimeOut", &Self::BattleTimeOut);
    Method("EndBattleRequest", &Self::EndBattleRequest);
    Method("SetPlayerTeamStandBy", &Self::SetPlayerTeamStandBy);
    Method("SetEnemyTeamStandBy", &Self::SetEnemyTeamStandBy);
    // The COURSE entries run on the BattleCourse part, while the &Self entries between them run on
    // the manager itself.
    COURSE("AllActorsStartCheckPointBattle", AllActorsStartCheckPointBattle);
    COURSE("CheckPointBattleStart", CheckPointBattleStart);
    COURSE("ReadyToSetPlayerToNextBattle", ReadyToSetPlayerToNextBattle);
    COURSE("CheckBattleState", CheckBattleState);
    Method("TerminateBattleByPlot", &Self::TerminateBattleByPlot);
    COURSE("FlashBattleToNextWaypoint", FlashBattleToNextWaypoint);
    Method("SetStratagemPauseMove", &Self::SetStratagemPauseMove);
    Method("SetStratagemResumeMove", &Self::SetStratagemResumeMove);
    Method("HasStoryLine", &Self::HasStoryLine);
    // Two overloads share this name, so the signature is spelled out to pick one. The form with a
    // number returns nothing, the one with a string returns a bool; both take a function as their
    // second argument.
    Method<void(int, std::function<void()>)>("ExcuteStoryLine", &Self::ExcuteStoryLine);
    Method<bool(const std::string&, std::function<void()>)>("ExcuteStoryLine", &Self::ExcuteStoryLine);
    // GetBattleStarCountByStarLevel and GetBattleStarState are static in C++ but are offered as
    // methods of an object, so the lambdas accept a self and drop it.
    Method(
        "GetBattleStarCountByStarLevel",
        +[](Self&, int level) { return Self::GetBattleStarCountByStarLevel(level); });
    Method(
        "GetBattleStarState", +[](Self&, int level) { return Self::GetBattleStarState(level); });

    Field("TaskData", &Self::TaskData);
    Field("TaskValue", &Self::TaskValue);
    // These five methods share the one MapTasks part. OnInterrupted and OnStarted feed it with
    // skills, the checks ask it, and Restart begins its tasks again; InitMapTaskData further down
    // calls Begin.
    Method(
        "CheckHPSatisfy", +[](Self& self) { return self.GetTasks().CheckHealth(); });
    Method(
        "CheckEnemyDeadTask", +[](Self& self) { return self.GetTasks().CheckEnemyDeaths(); });
    Method(
        "ResetTask", +[](Self& self) { self.GetTasks().Restart(); });
    Method(
        "AddInterruptCount",
        +[](Self& self, const Client::Skill& skill) { self.GetTasks().OnInterrupted(skill); });
    Method(
        "AddStartSkillCount",
        +[](Self& self, const Client::Skill& skill) { self.GetTasks().OnStarted(skill); });
    Method("OnActorDead", &Self::OnActorDead);
    Method("ReviveActor", &Self::ReviveActor);
    Method("ResetBattleStateForTeach", &Self::ResetBattleStateForTeach);
    Method("ResetPosition", &Self::ResetPosition);
    // A second name for ReadyToSetPlayerToNextBattle: both run the same method of the course, so a
    // change there affects the teaching mode too.
    COURSE("TeacherModeSetPlayerToNextBattle", ReadyToSetPlayerToNextBattle);

    Method("NeedPVEVerify", &Passed<Self, &GetReport, &BattleReport::IsOn>::Call);
    Method(
        "CheckPVEVerifyState",
        +[](Self& self)
        {
            // The report begins only for a battle that runs on the client; for others the call
            // does nothing, and scripts needn't ask first.
            if (self.GetBattle().IsClientBattle())
            {
                self.GetReport().Begin();
            }
        });
    Method("HandleActorBirthVerification", &Passed<Self, &GetReport, &BattleReport::AddBirth>::Call);
    // One int goes with a death. The entries that follow differ in kind and in their list of
    // types, and a script's arguments have to match that list in number and order.
    Method("HandleActorDeadVerification", &Report<BattleReport::Kind::Death, int>);
    // Five numbers, a list and one more number. The list is named as a const reference, so Report
    // receives it without a copy.
    Method("HandleHPVerification",
           &Report<BattleReport::Kind::HP, int, int, int, int, int, const std::vector<int>&, int>);
    // Adding and removing a buff take the same six ints and differ only in the kind, so the two
    // stay in step if both lists are changed together.
    Method("HandleBuffAddVerification", &Report<BattleReport::Kind::BuffAdded, int, int, int, int, int, int>);
    Method("HandleBuffDeleteVerification",
           &Report<BattleReport::Kind::BuffRemoved, int, int, int, int, int, int>);
    // Attributes go through AddAttribute and not through Report, as the report handles this value,
    // a float, by a method of its own.
    Method(
        "HandleAttrVerification", +[](Self& self, int targetId, int attribute, float value)
                                  { self.GetReport().AddAttribute(targetId, attribute, value); });
    // Adds an entry of kind End without values. EndReport below is a different thing: it calls the
    // report's End method.
    Method("HandleBattleEndTimeVerification", &Report<BattleReport::Kind::End>);
    Method("InsertBattleDamageStatistics", &Self::InsertBattleDamageStatistics);
    Method("EndReport", &Passed<Self, &GetReport, &BattleReport::End>::Call);

    // The road of a battle, step by step.
    Method(
        "PreparePreloadResources", +[](Self& self, std::function<void()> loaded)
                                   { self.PreparePreloadResources(loaded ? std::move(loaded) : [] {}); });
    Method("SetupBattleField", &Self::SetupBattleField);
    Method("SetupBattleFieldPlayAgain", &Self::SetupBattleFieldPlayAgain);
    // ClearBattleData and EndBattle are registered on BattleManager as well. Each entry binds to
    // the class being described, so it matters on which manager a script calls them.
    Method("ClearBattleData", &Self::ClearBattleData);
    Method("EndBattle", &Self::EndBattle);
    Method("ReadyToBattle", &Self::ReadyToBattle);
    // Returns the same field that scripts can read and set as BattleDirection.
    Method(
        "GetDirection", +[](Self& self) { return self.BattleDirection; });
    Field("CrusadeEnemyActorIDs", &Self::CrusadeEnemyActorIDs);
    Field("LockedSkillEffectTargets", &Self::LockedSkillEffectTargets);

    // Paths and places.
    Method(
        "GetWayPointByIndex",
        +[](Self& self, int index)
        {
            // The look-up gives a pointer, null for an index without a way point. Scripts get a
            // copy in an optional instead: later changes to the path don't reach it, and an absent
            // point arrives as no value.
            const Client::WayPoint* const found = self.GetWayPointByIndex(index);
            return found != nullptr ? std::optional(*found) : std::nullopt;
        });
    Method("GetBattleThiefPath", &Passed<Self, &GetBattleField, &BattleField::GetThiefPath>::Call);
    Method("GetBattleStratagemPath", &Passed<Self, &GetBattleField, &BattleField::GetStratagemPath>::Call);

    // Round a boss.
    Method(
        "CanMoveTeam", +[](Self& self) { return self.GetCirclingTeam().CanMove(); });
    Method(
        "PlayerAliveAndCanMoveCount",
        +[](Self& self)
        {
            // IsLiving is asked first, so Hero and CharacterItem are not followed for an actor
            // that isn't living.
            const auto canMove = [](const auto& actor)
            { return IsLiving(actor) && actor->Hero->CharacterItem->CanMove; };
            // Hostages count along with the players: three players and one hostage who can move
            // give 4, and two empty teams give 0. GetClockwiseTeamMoveSpeed uses PlayerAliveCount
            // and not this number.
            return static_cast<int>(std::ranges::count_if(self.GetBattle().fighters.players, canMove) +
                                    std::ranges::count_if(self.HostageTeam, canMove));
        });
    Method(
        "InitMapTaskData", +[](Self& self) { self.GetTasks().Begin(); });
    // Does the same as CalculateCenterLocatorPos on BattleManager, a turn of the circle, reached
    // here through GetBattle().
    Method(
        "RefreshCenterLocatorPos", +[](Self& self) { self.GetBattle().circle.Turn(); });
}
