#pragma once

#include "client/serverbattle/ReportRecord.h"

/// The records of a battle server's report, each read from its list of values. Times are seconds, lengths
/// those of the scene.
namespace Client::ServerBattleData
{

using Ints = std::vector<int>;
using Rows = std::vector<std::vector<float>>;

/// What a record is about.
enum class BattleActionTypes
{
    None,
    ActorBirth,
    ActorDead,
    ActorMove,
    ActorReleaseSkill,
    BuffAdd,
    BuffEffect,
    BuffDelete,
    ActorAroundMove = 9,
    TeamCenterPos = 11,
    ConfirmDefaultTarget = 13,
    ActorSimpleMove,
    UpdateHP,
    InstantiateBullet,
    ShowSkillEffect,
    HideSkillEffect,
    ChangeSkillTarget,
    ChangeBulletTarget,
    ActorStopMove,
    ActorStopAttack,
    ControlSkillEffect,
    UpdateActorShieldValue,
    SummonMove = 26,
    UpdateCKL,
    ImmuneBuff,
    PrepareInitialDataComplete = 98,
    BattleEnd
};

inline bool IsBirth(const Engine::Json& record)
{
    return record.At(1) == Engine::Json(static_cast<int>(BattleActionTypes::ActorBirth));
}

// Fighters.

struct ActorBirthData
{
    ActorBirthData() = default;
    explicit ActorBirthData(const ReportRecord& record);

    static constexpr int TeamSoul = -1; // an ItemId

    int ReportId = 0;
    int ActorId = 0;
    int ItemId = 0;
    int Level = 0;
    float PosX = 0;
    float PosZ = 0;
    float MaxHP = 0;
    float HP = 0; // 0: it has fallen already
    float Speed = 0;
    Rows UsingSkills;        // a skill, and the milliseconds that are left of its cool-down
    int OwnerUid = 0;        // 0: no player's
    float SurvivalTime = 0;  // above 0: it is summoned
    int Camp = 0;            // 1 or 2
    std::vector<Ints> Buffs; // a buff, who has cast it, its layers
    Ints Talents;
    Ints Friendships;
    int MapEnemyId = 0;
};

struct ActorDeadData
{
    explicit ActorDeadData(const ReportRecord& record);

    int ReportId;
    int ActorId;
};

struct ActorMoveData
{
    explicit ActorMoveData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    float CurrentPosX;
    float CurrentPosZ;
    float TargetPosX;
    float TargetPosZ;
    float MoveTime;
};

struct ActorSimpleMoveData
{
    explicit ActorSimpleMoveData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    float CurrentPosX;
    float CurrentPosZ;
    float TargetPosX;
    float TargetPosZ;
    float Speed;
};

struct ActorStopMoveData
{
    explicit ActorStopMoveData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    float TargetPosX;
    float TargetPosZ;
    int TowardsId; // whom it looks at then
};

struct SummonMove
{
    explicit SummonMove(const ReportRecord& record);

    int ReportId;
    int ActorId;
    Engine::Vector3 Pos;
};

struct ActorStopAttackData
{
    explicit ActorStopAttackData(const ReportRecord& record);

    int ReportId;
    int ActorId;
};

struct DefaultTargetData
{
    explicit DefaultTargetData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int TargetId;
};

// Teams that turn about a boss.

/// How one team turns. Angles are degrees a physics step; above 0 it is clockwise.
struct TeamMoveData
{
    Engine::Vector3 Pos{0}; // its centre
    bool IsMoving = false;
    bool IsSliding = false;
    bool IsFingerMove = false; // the player steers it
    float AroundAngle = 0;
    float StartMoveTime = 0;
    float MoveMode = 0;
    float ServerPosX = 0; // the centre as the server last had it
    float ServerPosZ = 0;
    float Speed = 0; // the server's
};

struct ActorAroundMoveData
{
    explicit ActorAroundMoveData(const ReportRecord& record);

    int ReportId;
    int UserId;
    float Speed;
    int MoveMode;
    float TeamCenterPosX = 0;
    float TeamCenterPosZ = 0;
};

struct TeamCenterPosData
{
    explicit TeamCenterPosData(const ReportRecord& record);

    int ReportId;
    std::vector<std::pair<int, TeamMoveData>> TeamsCenterStateDic; // by player
};

// Skills and what they show.

/// Whom and where: ids and places in the order of the record.
struct TargetList
{
    Ints LockedTargets;
    Rows LockedPositions;
};

struct ActorReleaseSkillData : TargetList
{
    explicit ActorReleaseSkillData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int SkillId;
    int RotateTargetUID = 0; // the player whose team it turns to
    int OriginationBulletKey;
};

struct ChangeSkillTarget : TargetList
{
    explicit ChangeSkillTarget(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int SkillId;
};

struct ChangeBulletTarget
{
    explicit ChangeBulletTarget(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int BulletKey;
    Ints LockedTargets;
};

struct BulletData
{
    explicit BulletData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int TargetActorId = -1;
    Engine::Vector3 TargetPos{0};
    int SkillId;
    // One of each for every projectile.
    std::vector<Engine::Vector3> Pos;
    std::vector<Engine::Vector3> Direct;
    Ints RotateType;
    Ints Revolution;
    Ints BulletKey;
    float ExistedDuration;
};

struct ShowSkillEffectData
{
    explicit ShowSkillEffectData(const ReportRecord& record);

    int ReportId;
    int InstanceID;
    int EffectID;
    float PosX;
    float PosZ;
    int SkillId;
    int ActorId;
};

struct HideSkillEffectData
{
    explicit HideSkillEffectData(const ReportRecord& record);

    int ReportId;
    int InstanceID;
};

struct ControlSkillEffect
{
    explicit ControlSkillEffect(const ReportRecord& record);

    int ReportId;
    int InstanceID;
    int ControlType;
    int EffectID;
    float ControlValue; // a share
};

// Buffs and health.

struct ActorAddBuffData
{
    ActorAddBuffData() = default;
    explicit ActorAddBuffData(const ReportRecord& record);

    int ReportId = 0;
    int ActorId = 0;
    int BuffId = 0;
    int AttackerId = 0;
    int BuffLayers = 0;
    int BuffLevel = 0;
};

struct ActorEffectBuffData
{
    explicit ActorEffectBuffData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int BuffId;
    int AttackerId;
    int ImmuneState;
    std::vector<std::vector<double>> EffectValue;
};

struct ActorDeleteBuffData
{
    explicit ActorDeleteBuffData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int BuffId;
    int AttackerId;
};

struct ImmuneBuffData
{
    explicit ImmuneBuffData(const ReportRecord& record);

    int ReportId;
    int ActorId;
};

struct UpdateHPData
{
    explicit UpdateHPData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int AttackerId;
    float Damage;
    float HP; // after it
};

struct UpdateShieldHPData
{
    explicit UpdateShieldHPData(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int AttackerId;
    float Damage;
    float HP; // the shield's, after it
    int ShieldType;
};

struct UpdateCKL
{
    explicit UpdateCKL(const ReportRecord& record);

    int ReportId;
    int ActorId;
    int CKL;
};

struct BattleEndData
{
    explicit BattleEndData(const ReportRecord& record);

    int ReportId;
    int WinnerSide;
};

} // namespace Client::ServerBattleData
