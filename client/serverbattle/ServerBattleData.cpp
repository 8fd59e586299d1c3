/*
 * Reads the numbered values of a report record into typed structs, one constructor for a kind of
 * record. Value 1 is the kind, so the constructors start at value 2, and each position is fixed by
 * the server's layout rather than by the order of the members. Places go through the record, which
 * knows whether x is mirrored. A place or a skill without the numbers it needs throws a JsonError,
 * so no half-read struct reaches a caller.
 */
#include "client/serverbattle/ServerBattleData.h"
#include "engine/core/Describe.h"

namespace Client::ServerBattleData
{

using Engine::Json;
using Engine::Vector2;

namespace
{

// Keeps the order of the rows; an empty list gives an empty result.
std::vector<Ints> ReadIntRows(const Json& rows)
{
    std::vector<Ints> read;
    for (const Json& row : rows.Items())
    {
        read.push_back(ReportRecord::ToInts(row));
    }
    return read;
}

/// Places are mirrored by their x alone. `rotateTarget`: the first of them says there whom to turn to.
TargetList ReadTargets(const ReportRecord& record, int* rotateTarget)
{
    // The type of an item decides: an integer is an id, an array is a place, and anything else is
    // passed over without an error. With a mirror of -1, the items 7, [3, 4], 9 give the ids 7 and
    // 9 and the place -3, 4. Ids and places land in separate lists, so their order relative to
    // each other is lost.
    TargetList targets;
    const auto items = record.GetList(4).Items();
    for (size_t i = 0; i < items.size(); ++i)
    {
        if (items[i].IsInt())
        {
            targets.LockedTargets.push_back(items[i].AsInt());
        }
        else if (items[i].IsArray())
        {
            // Works on a clone, because the third number may be overwritten below and the record
            // itself must stay as it came.
            Json point = items[i].Clone();
            if (i == 0 && rotateTarget != nullptr && point.Size() > 2)
            {
                *rotateTarget = ReportRecord::ToInt(point.At(2));
                // The id is no coordinate, so it is zeroed once it is read: a first item [3, 4,
                // 12] reports 12 and leaves the place 3, 4, 0.
                point.SetAt(2, 0);
            }
            std::vector<float> numbers = ReportRecord::ToFloats(point);
            // Must come before numbers[0] is touched, which would be undefined for an empty place.
            if (numbers.size() < 2)
            {
                throw Engine::JsonError("a place in a record has no two numbers");
            }
            numbers[0] *= record.GetMirror();
            targets.LockedPositions.push_back(std::move(numbers));
        }
    }
    return targets;
}

} // namespace

// A point in a record is flat: its y is the z of the scene, here and in the constructors below.
// UsingSkills is filled in the body, because each of its rows has to be checked.
ActorBirthData::ActorBirthData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), ItemId(record.GetInt(3)), Level(record.GetInt(4)),
      PosX(record.GetPoint(5).x), PosZ(record.GetPoint(5).y), MaxHP(record.GetFloat(6)),
      HP(record.GetFloat(7)), Speed(record.GetFloat(15)), OwnerUid(record.GetInt(10)),
      SurvivalTime(record.GetFloat(11)), Camp(record.GetInt(14)), Buffs(ReadIntRows(record.GetList(9))),
      Talents(record.GetInts(12)), Friendships(record.GetInts(13)), MapEnemyId(record.GetInt(16))
{
    for (const Json& skill : record.GetList(8).Items())
    {
        UsingSkills.push_back(ReportRecord::ToFloats(skill));
        // A row has to name its skill, which comes first. A missing cool-down is let through:
        // [501] passes, [] throws.
        if (UsingSkills.back().empty())
        {
            throw Engine::JsonError("a skill in a record has no number");
        }
    }
}

ActorDeadData::ActorDeadData(const ReportRecord& record) : ReportId(record.GetId()), ActorId(record.GetInt(2))
{
}

ActorMoveData::ActorMoveData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), CurrentPosX(record.GetPoint(3).x),
      CurrentPosZ(record.GetPoint(3).y), TargetPosX(record.GetPoint(4).x), TargetPosZ(record.GetPoint(4).y),
      MoveTime(record.GetFloat(5))
{
}

// Laid out like ActorMoveData except for value 5, which is a speed here and a duration there.
ActorSimpleMoveData::ActorSimpleMoveData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), CurrentPosX(record.GetPoint(3).x),
      CurrentPosZ(record.GetPoint(3).y), TargetPosX(record.GetPoint(4).x), TargetPosZ(record.GetPoint(4).y),
      Speed(record.GetFloat(5))
{
}

ActorStopMoveData::ActorStopMoveData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), TargetPosX(record.GetPoint(3).x),
      TargetPosZ(record.GetPoint(3).y), TowardsId(record.GetInt(4))
{
}

SummonMove::SummonMove(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), Pos(record.ToPlace(record.GetPoint(3, false)))
{
}

ActorStopAttackData::ActorStopAttackData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2))
{
}

DefaultTargetData::DefaultTargetData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), TargetId(record.GetInt(3))
{
}

ActorAroundMoveData::ActorAroundMoveData(const ReportRecord& record)
    : ReportId(record.GetId()), UserId(record.GetInt(2)), Speed(record.GetFloat(3)),
      MoveMode(record.GetInt(4))
{
    // The centre is optional. With an empty list it stays at the 0, 0 of the member initialisers.
    if (record.GetList(5).Size() > 0)
    {
        const Vector2 centre = record.GetPoint(5, false);
        TeamCenterPosX = centre.x;
        TeamCenterPosZ = centre.y;
    }
}

TeamCenterPosData::TeamCenterPosData(const ReportRecord& record) : ReportId(record.GetId())
{
    for (const Json& team : record.GetList(2).Items())
    {
        const Json entry = ReportRecord::ToList(team);
        // Only the centre comes from the record. The rest of TeamMoveData keeps its defaults, so
        // IsMoving is false and Speed is 0 whatever the team is doing. A player who occurs twice
        // gets two entries, as this is a list of pairs and no map.
        TeamsCenterStateDic.emplace_back(
            ReportRecord::ToInt(entry.At(0)),
            TeamMoveData{.Pos = record.ToPlace(record.ToPoint(entry.At(1), false))});
    }
}

ActorReleaseSkillData::ActorReleaseSkillData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), SkillId(record.GetInt(3)),
      OriginationBulletKey(record.GetInt(5))
{
    // Has to wait for the body: the base is built before the members, so an id written from the
    // base's initialiser would be overwritten by the 0 that RotateTargetUID starts with. The cast
    // limits the assignment to the TargetList part.
    static_cast<TargetList&>(*this) = ReadTargets(record, &RotateTargetUID);
}

// With no pointer to fill, a third number in the first place stays in LockedPositions as it is.
ChangeSkillTarget::ChangeSkillTarget(const ReportRecord& record)
    : TargetList(ReadTargets(record, nullptr)), ReportId(record.GetId()), ActorId(record.GetInt(2)),
      SkillId(record.GetInt(3))
{
}

// Only the ids are kept, but places in the list are still parsed, so a malformed one throws here
// too.
ChangeBulletTarget::ChangeBulletTarget(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), BulletKey(record.GetInt(3)),
      LockedTargets(ReadTargets(record, nullptr).LockedTargets)
{
}

BulletData::BulletData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), SkillId(record.GetInt(3)),
      ExistedDuration(record.GetFloat(5))
{
    // Each projectile adds one element to each of the five lists, so an index means the same
    // projectile in all of them. A new list of this sort must be filled in this loop as well.
    for (const Json& item : record.GetList(4).Items())
    {
        const Json bullet = ReportRecord::ToList(item);
        Pos.push_back(record.ToPlace(record.ToPoint(bullet.At(0), true)));
        Direct.push_back(record.ToPlace(record.ToPoint(bullet.At(1), true)));
        RotateType.push_back(ReportRecord::ToInt(bullet.At(2)));
        Revolution.push_back(ReportRecord::ToInt(bullet.At(3)));
        BulletKey.push_back(ReportRecord::ToInt(bullet.At(4)));
    }
    // Value 6 is either a fighter's id or a place. If it is neither, TargetActorId stays -1 and
    // TargetPos stays at zero.
    const Json target = record.Find(6);
    if (target.IsInt())
    {
        TargetActorId = target.AsInt();
    }
    else if (target.IsArray())
    {
        TargetPos = record.ToPlace(record.ToPoint(target, false));
    }
}

ShowSkillEffectData::ShowSkillEffectData(const ReportRecord& record)
    : ReportId(record.GetId()), InstanceID(record.GetInt(2)), EffectID(record.GetInt(3)),
      PosX(record.GetPoint(4).x), PosZ(record.GetPoint(4).y), SkillId(record.GetInt(5)),
      ActorId(record.GetInt(6))
{
}

HideSkillEffectData::HideSkillEffectData(const ReportRecord& record)
    : ReportId(record.GetId()), InstanceID(record.GetInt(2))
{
}

// ControlValue comes in whole hundredths: 75 becomes 0.75. The cast precedes the division, since
// 75 / 100 in integers would be 0.
ControlSkillEffect::ControlSkillEffect(const ReportRecord& record)
    : ReportId(record.GetId()), InstanceID(record.GetInt(2)), ControlType(record.GetInt(3)),
      EffectID(record.GetInt(4)), ControlValue(static_cast<float>(record.GetInt(5)) / 100)
{
}

ActorAddBuffData::ActorAddBuffData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), BuffId(record.GetInt(3)),
      AttackerId(record.GetInt(4)), BuffLayers(record.GetInt(5)), BuffLevel(record.GetInt(6))
{
}

ActorEffectBuffData::ActorEffectBuffData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), BuffId(record.GetInt(3)),
      AttackerId(record.GetInt(4)), ImmuneState(record.GetInt(5))
{
    for (const Json& row : record.GetList(6).Items())
    {
        // The row is added before its values are read, so an empty one still takes its place and
        // later rows keep their index.
        std::vector<double>& values = EffectValue.emplace_back();
        for (const Json& value : ReportRecord::ToList(row).Items())
        {
            (void)ReportRecord::ToFloat(value); // or it is none
            // Stored as a double, because a float would round large whole numbers: 16777217 would
            // become 16777216. The float made above serves as a check and is dropped.
            values.push_back(value.AsNumber());
        }
    }
}

ActorDeleteBuffData::ActorDeleteBuffData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), BuffId(record.GetInt(3)),
      AttackerId(record.GetInt(4))
{
}

ImmuneBuffData::ImmuneBuffData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2))
{
}

UpdateHPData::UpdateHPData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), AttackerId(record.GetInt(5)),
      Damage(record.GetFloat(3)), HP(record.GetFloat(4))
{
}

UpdateShieldHPData::UpdateShieldHPData(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), AttackerId(record.GetInt(5)),
      Damage(record.GetFloat(3)), HP(record.GetFloat(4)), ShieldType(record.GetInt(6))
{
}

UpdateCKL::UpdateCKL(const ReportRecord& record)
    : ReportId(record.GetId()), ActorId(record.GetInt(2)), CKL(record.GetInt(3))
{
}

BattleEndData::BattleEndData(const ReportRecord& record)
    : ReportId(record.GetId()), WinnerSide(record.GetInt(2))
{
}

} // namespace Client::ServerBattleData

// Lists every member in the order of declaration. The names are strings of their own, so renaming
// a member leaves its described name unchanged, and a new member has to be added by hand.
DESCRIBE(Client::ServerBattleData::ActorBirthData)
{
    Field("ReportId", &Self::ReportId);
    Field("ActorId", &Self::ActorId);
    Field("ItemId", &Self::ItemId);
    Field("Level", &Self::Level);
    Field("PosX", &Self::PosX);
    Field("PosZ", &Self::PosZ);
    Field("MaxHP", &Self::MaxHP);
    Field("HP", &Self::HP);
    Field("Speed", &Self::Speed);
    Field("UsingSkills", &Self::UsingSkills);
    Field("OwnerUid", &Self::OwnerUid);
    Field("SurvivalTime", &Self::SurvivalTime);
    Field("Camp", &Self::Camp);
    Field("Buffs", &Self::Buffs);
    Field("Talents", &Self::Talents);
    Field("Friendships", &Self::Friendships);
    Field("MapEnemyId", &Self::MapEnemyId);
}
