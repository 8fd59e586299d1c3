#pragma once

#include "client/battle/ActorList.h"
#include "client/serverbattle/ShownSkillEffects.h"
#include "client/serverbattle/TeamCentres.h"

namespace TavGamePlay
{
class ServerTeamSoulActor;
class WarHead;
} // namespace TavGamePlay

namespace Client
{

class BattleEnding;
class BattleSides;

/// Who fights in a battle that a server decides, and what its records do to them.
class ServedField
{
public:
    using Json = Engine::Json;
    using Actor = TavGamePlay::Actor;
    using ActorList = TavGamePlay::ActorList;
    using Souls = std::map<int, Engine::Ref<TavGamePlay::ServerTeamSoulActor>>;
    using Bullets = std::map<int, Engine::Ref<TavGamePlay::WarHead>>;

    ServedField(const BattleSides& sides, BattleEnding& ending) : sides(sides), ending(ending) {}
    /// Another battle.
    void Reset();
    void Execute(const Json& record);

    const ActorList& GetEnemies() const { return now.enemies; }
    ActorList& GetEnemies() { return now.enemies; }
    TeamCentres& GetTeams() { return now.teams; }
    Souls& GetSouls() { return now.souls; } // of the teams, by player
    TavGamePlay::ServerTeamSoulActor* GetOwnSoul() const;
    int GetTeamNumber(const Actor& actor) const; // of his player, from 1; 0 for who belongs to none
    /// Those that end where the server says, by their numbers.
    Bullets& GetBullets() { return now.bullets; }
    ShownSkillEffects& GetSkillEffects() { return skillEffects; }

    /// One step round the boss for all who move.
    void GoOn();
    /// A player's team turns as its state says.
    void StartAroundByTeamUID(int uid, const TeamCentres::TeamMoveData& state);
    void StopAroundByTeamUID(int uid) { StopAround(now.teamActors[uid]); }
    void StopAround(const ActorList& team);
    void StopTeams();
    void AdjustActorPosition(int uid);
    /// A player's whole team is put elsewhere.
    void TransferTeam(int uid, float x, float z);
    /// Where the camera looks: the local team's centre, facing the boss.
    void PlaceTeamLocator();
    /// Of the finger that turns the player's team.
    static float GetDragSpeed();

private:
    struct Handler
    {
        const char* name;
        void (ServedField::*run)(const ReportRecord&);
    };
    struct State
    {
        ActorList enemies;
        TeamCentres teams;
        std::map<int, ActorList> teamActors; // by player
        Souls souls;
        Bullets bullets;
    };

    static const Handler* FindHandler(int type);

    void InstantiateActor(const ReportRecord& record);
    void Birth(const ServerBattleData::ActorBirthData& birth);
    void BirthTeamSoul(const ServerBattleData::ActorBirthData& birth);
    void ActorDead(const ReportRecord& record);
    void ActorMove(const ReportRecord& record);
    void ActorSimpleMove(const ReportRecord& record);
    void ActorStopMove(const ReportRecord& record);
    void SummonMove(const ReportRecord& record);
    void ActorAroundMove(const ReportRecord& record);
    void ConfigTeamsCenterPos(const ReportRecord& record);
    void ActorReleaseSkill(const ReportRecord& record);
    void ConfirmDefaultTarget(const ReportRecord& record);
    void InstantiateBullets(const ReportRecord& record);
    void ChangeSkillTarget(const ReportRecord& record);
    void ChangeBulletTarget(const ReportRecord& record);
    void ActorStopAttack(const ReportRecord& record);
    void ShowSkillEffect(const ReportRecord& record);
    void HideSkillEffect(const ReportRecord& record);
    void ControlSkillEffect(const ReportRecord& record);
    void ActorAddBuff(const ReportRecord& record);
    void ActorEffectBuff(const ReportRecord& record);
    void ActorDeleteBuff(const ReportRecord& record);
    void UpdateActorHP(const ReportRecord& record);
    void UpdateActorShieldValue(const ReportRecord& record);
    void UpdateCKL(const ReportRecord& record);
    void ImmuneBuff(const ReportRecord& record);
    void EndByRecord(const ReportRecord& record);

    const BattleSides& sides;
    BattleEnding& ending;
    State now;
    ShownSkillEffects skillEffects;
};

} // namespace Client
