/*
 * Plays the records of a served battle on the fighters in the scene. Execute wraps the JSON in a
 * ReportRecord, looks up the handler for its type and runs it; the handler reads the record into a
 * data struct, finds the fighter by number and passes the order on. Births fill the lists that
 * later handlers work through: the souls and team members by owner, and the enemies. This state
 * sits in one member, now, which Reset replaces as a whole. Numbers that lead to no fighter are
 * passed over, since a record may name somebody who is not there.
 */
#include "client/serverbattle/ServedField.h"
#include "client/actors/ActorNews.h"
#include "client/actors/body/CircleWalk.h"
#include "client/assets/AssetLoader.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/battle/InputManager.h"
#include "client/battle/Revivals.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/render/camera/MainCameraController.h"
#include "client/serverbattle/BattleEnding.h"
#include "client/serverbattle/BattleSides.h"
#include "client/serverbattle/ServerBuffManager.h"
#include "client/serverbattle/ServerHero.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/skills/warheads/WarHead.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace Client
{

using Engine::Vector3;
using ServerBattleData::BattleActionTypes;
using TavGamePlay::BattleTypes;
using TavGamePlay::ServerActor;
using TavGamePlay::ServerTeamSoulActor;

namespace
{

// Null both for a number that nobody has and for a fighter of another class, so callers need just
// one check.
ServerActor* Find(int id)
{
    return dynamic_cast<ServerActor*>(Services::battle->fighters.Find(id));
}

// For orders that make sense only while the fighter lives, such as skills and buffs. Unlike
// FindLivingBody, it does not ask for a movement.
ServerActor* FindLiving(int id)
{
    ServerActor* const actor = Find(id);
    return actor != nullptr && !actor->IsDead() ? actor : nullptr;
}

/// Who can move, and die: not the soul of a team.
ServerActor* FindBody(int id)
{
    ServerActor* const actor = Find(id);
    return actor != nullptr && actor->GetMovement() != nullptr ? actor : nullptr;
}

// For orders to move: it leaves out the dead as well as those without a movement.
ServerActor* FindLivingBody(int id)
{
    ServerActor* const actor = FindBody(id);
    return actor != nullptr && !actor->IsDead() ? actor : nullptr;
}

// The ground is as high as the centre of the circle, or at 0 as long as there is no centre.
float GetHeight()
{
    const auto& centre = Services::battle->circle.Centre;
    return centre ? centre->GetPosition().y : 0;
}

// Never returns null: a template that does not load and one without the wanted component both
// throw. Births rely on this and use the result without a check.
template <class T> T* Make(const char* path)
{
    const auto source = AssetLoader::LoadAsset<Engine::Template>(path);
    T* const made = source ? source->Instantiate().Get<T>() : nullptr;
    if (made == nullptr)
    {
        throw std::runtime_error(Engine::Concat(path, " makes no fighter"));
    }
    return made;
}

void Add(TavGamePlay::ActorList& team, TavGamePlay::Actor& actor)
{
    // Compares by identity. A revived fighter passes through Birth again and must not stand in a
    // list twice, or it would get each team order twice.
    if (std::ranges::find(team, &actor, &Engine::Ref<TavGamePlay::Actor>::Get) == team.end())
    {
        team.emplace_back(actor);
    }
}

} // namespace

void ServedField::Reset()
{
    skillEffects.Clear();
    // The souls are put to sleep while now still holds them; after the assignment below they could
    // no longer be reached from here.
    for (const auto& [uid, soul] : now.souls)
    {
        if (soul)
        {
            soul->SleepSoul();
        }
    }
    now = {};
}

const ServedField::Handler* ServedField::FindHandler(int type)
{
    using Self = ServedField;
    using Types = BattleActionTypes;
    // Built once, at the first call. To support another kind of record, add its type here with a
    // method that takes a ReportRecord; the name serves for the log.
    static const std::map<BattleActionTypes, Handler> handlers = {
        {Types::ActorBirth, {"InstantiateActor", &Self::InstantiateActor}},
        {Types::ActorDead, {"ActorDead", &Self::ActorDead}},
        {Types::ActorMove, {"ActorMove", &Self::ActorMove}},
        {Types::ActorStopMove, {"ActorStopMove", &Self::ActorStopMove}},
        {Types::TeamCenterPos, {"ConfigTeamsCenterPos", &Self::ConfigTeamsCenterPos}},
        {Types::ActorReleaseSkill, {"ActorReleaseSkill", &Self::ActorReleaseSkill}},
        {Types::BuffAdd, {"ActorAddBuff", &Self::ActorAddBuff}},
        {Types::BuffEffect, {"ActorEffectBuff", &Self::ActorEffectBuff}},
        {Types::BuffDelete, {"ActorDeleteBuff", &Self::ActorDeleteBuff}},
        {Types::ActorAroundMove, {"ActorAroundMove", &Self::ActorAroundMove}},
        {Types::ConfirmDefaultTarget, {"ConfirmDefaultTarget", &Self::ConfirmDefaultTarget}},
        {Types::ActorSimpleMove, {"ActorSimpleMove", &Self::ActorSimpleMove}},
        {Types::UpdateHP, {"UpdateActorHP", &Self::UpdateActorHP}},
        {Types::InstantiateBullet, {"InstantiateBullets", &Self::InstantiateBullets}},
        {Types::ChangeSkillTarget, {"ChangeSkillTarget", &Self::ChangeSkillTarget}},
        {Types::ChangeBulletTarget, {"ChangeBulletTarget", &Self::ChangeBulletTarget}},
        {Types::ActorStopAttack, {"ActorStopAttack", &Self::ActorStopAttack}},
        {Types::SummonMove, {"SummonMove", &Self::SummonMove}},
        {Types::UpdateCKL, {"UpdateCKL", &Self::UpdateCKL}},
        {Types::ImmuneBuff, {"ImmuneBuff", &Self::ImmuneBuff}},
        {Types::UpdateActorShieldValue, {"UpdateActorShieldValue", &Self::UpdateActorShieldValue}},
        {Types::BattleEnd, {"ExcuteBattleEndReport", &Self::EndByRecord}},
        {Types::ShowSkillEffect, {"ShowSkillEffect", &Self::ShowSkillEffect}},
        {Types::HideSkillEffect, {"HideSkillEffect", &Self::HideSkillEffect}},
        {Types::ControlSkillEffect, {"ControlSkillEffect", &Self::ControlSkillEffect}}};
    const auto found = handlers.find(static_cast<BattleActionTypes>(type));
    // A type without an entry gives null, and Execute then skips the record without an error.
    return found != handlers.end() ? &found->second : nullptr;
}

void ServedField::Execute(const Json& json)
{
    // Mirror and height are read anew for each record, so a change of side or of the circle's
    // centre shows from the next record on.
    const ReportRecord record(json, {.mirror = sides.MirrorFlag, .height = GetHeight()});
    if (const Handler* handler = FindHandler(record.GetType()))
    {
        if (Engine::Log::IsOn())
        {
            Engine::Log::Info(Engine::Concat(handler->name, ": ", record.GetId()));
        }
        (this->*handler->run)(record);
    }
}

// Births.

/// One that fails still counts among those whom the loading screen waits for.
void ServedField::InstantiateActor(const ReportRecord& record)
{
    const auto make = [&]
    {
        // The record is read inside the guarded step, so one that is malformed also ends up in the
        // count below.
        const ServerBattleData::ActorBirthData birth(record);
        if (birth.ItemId == ServerBattleData::ActorBirthData::TeamSoul)
        {
            BirthTeamSoul(birth);
        }
        else
        {
            Birth(birth);
        }
    };
    if (!Engine::GuardOutside("birth", make))
    {
        Services::battleManager->RefreshAvatarLoadedState();
    }
}

void ServedField::BirthTeamSoul(const ServerBattleData::ActorBirthData& birth)
{
    if (now.souls.contains(birth.OwnerUid))
    {
        // An owner has one soul. A repeated birth makes no second one but still counts for the
        // loading screen, which would otherwise go on waiting for it.
        Services::battleManager->RefreshAvatarLoadedState();
        return;
    }
    ServerTeamSoulActor& soul = *Make<ServerTeamSoulActor>("TavPrefabs/Avatar/ServerTeamSoulBase.prefab");
    soul.GetNode().SetName(Engine::Concat("TeamSoulActor_", birth.OwnerUid));
    now.souls[birth.OwnerUid] = soul;
    // Entered under its actor number as well, so that records can find the soul like any other
    // fighter.
    GetOrAdd(Services::battleManager->fighters.all, birth.ActorId) = soul;
    // Ownership and side are set before BirthSoul and AwakenSoul run, so both already see them.
    soul.IsMyActor = birth.OwnerUid == Player::GetOwnUid();
    soul.Side = birth.Camp == sides.MyCamp ? BattleSide::Player : BattleSide::Enemy;
    soul.BirthSoul(birth);
    soul.AwakenSoul(birth.OwnerUid);
}

// Serves for new fighters and for revivals. Only a new one gets a hero, a node from the prefab and
// an entry among all fighters; place, lists, side and facing are set in both cases.
void ServedField::Birth(const ServerBattleData::ActorBirthData& birth)
{
    const bool isOwn = birth.OwnerUid == Player::GetOwnUid();
    const bool isReplay = Services::battleManager->type == BattleTypes::PVP;
    // In PVP the camp in the record is ignored: the player's own fighters count as camp 1 and all
    // others as camp 2. A record with camp 2 and the player's own uid therefore gives camp 1.
    const int camp = !isReplay ? birth.Camp : isOwn ? 1 : 2;
    const bool isFriend = camp == sides.MyCamp;
    const bool isBoss = Services::battleManager->type == BattleTypes::MPVE && birth.ActorId == 1;
    // Friends are told apart by owner: the player's own, those of another player, and those with
    // owner 0, who belong to nobody. Among the others, only the boss has a tag of its own.
    const char* const tag = isFriend ? (isOwn                 ? Tags::Player
                                        : birth.OwnerUid != 0 ? Tags::Alliance
                                                              : Tags::Npc)
                            : isBoss ? Tags::Boss
                                     : Tags::Enemy;
    // The dead are found here too, and that is what makes a revival: whoever already has a body
    // under this number is used again.
    ServerActor* actor = FindBody(birth.ActorId);
    const bool isRevive = actor != nullptr;
    std::shared_ptr<ServerHero> hero;
    if (!isRevive)
    {
        hero = ServerHero::Create(birth); // first: whom we have no record of takes no part
        actor = Make<ServerActor>("TavPrefabs/Avatar/ServerHeroBase.prefab");
        actor->GetNode().SetTag(tag);
        GetOrAdd(Services::battleManager->fighters.all, birth.ActorId) = actor;
    }
    // Only the player's own revivals are counted.
    Services::battleManager->GetRevivals().count += isRevive && isOwn ? 1 : 0;
    Engine::Node& node = actor->GetNode();
    node.SetName(Engine::Concat(tag, "_", birth.ActorId));
    node.SetPosition({birth.PosX, GetHeight(), birth.PosZ});
    // The tag points to one of the constants themselves, so comparing pointers is enough.
    actor->IsMyActor = tag == Tags::Player;
    actor->IsAlliance = tag == Tags::Alliance;
    if (isBoss && !isFriend)
    {
        // Circling, the team locator and GoOn do nothing until this is set.
        Services::battleManager->circle.boss = actor;
    }
    if (!isFriend)
    {
        Add(now.enemies, *actor);
    }
    else if (birth.SurvivalTime <= 0)
    {
        // A friend with a survival time above 0 gets into none of these lists, so orders to a
        // whole team and StopTeams do not reach it.
        Add(isOwn ? Services::battleManager->fighters.players : Services::battleManager->fighters.allies,
            *actor);
        // Owner 0 is no player and has no team to circle with.
        if (birth.OwnerUid != 0)
        {
            Add(now.teamActors[birth.OwnerUid], *actor);
        }
    }
    actor->Side = isFriend ? BattleSide::Player : BattleSide::Enemy;
    // For a revival the hero is still null here, because none was created above.
    actor->Birth(birth, std::move(hero));
    if (Services::battleManager->type != BattleTypes::MPVE)
    {
        // The two halves of the field face opposite ways: born at x = -4, a fighter is turned by
        // 90 degrees, at x = 4 by -90.
        node.SetEuler({0, birth.PosX < 0 ? 90.0f : -90.0f, 0});
    }
    else if (!isFriend)
    {
        node.SetEuler({0, 180, 0});
    }
    else if (birth.PosX != 0 || birth.PosZ != 0)
    {
        // At the origin itself there is no direction to derive, so a friend born there keeps the
        // rotation it has.
        node.SetRotation(GroundPlane::LookRotationForXZ(Vector3(0), node.GetPosition()));
    }
}

// Moves.

void ServedField::ActorDead(const ReportRecord& record)
{
    // Not limited to the living, so the order is also passed on for a fighter that is already
    // dead.
    if (ServerActor* actor = FindBody(ServerBattleData::ActorDeadData(record).ActorId))
    {
        actor->SetActorDead();
    }
}

void ServedField::ActorMove(const ReportRecord& record)
{
    const ServerBattleData::ActorMoveData data(record);
    // A move that arrives after the death of its fighter is dropped. ActorStopMove differs in
    // this: it reaches the dead as well.
    if (ServerActor* actor = FindLivingBody(data.ActorId))
    {
        actor->StartMove(data);
    }
}

void ServedField::ActorSimpleMove(const ReportRecord& record)
{
    const ServerBattleData::ActorSimpleMoveData data(record);
    if (ServerActor* actor = FindLivingBody(data.ActorId))
    {
        actor->StartSimpleMove(data);
    }
}

void ServedField::ActorStopMove(const ReportRecord& record)
{
    const ServerBattleData::ActorStopMoveData data(record);
    if (ServerActor* actor = FindBody(data.ActorId))
    {
        actor->StopMove(data);
    }
}

void ServedField::SummonMove(const ReportRecord& record)
{
    const ServerBattleData::SummonMove data(record);
    if (ServerActor* actor = FindLivingBody(data.ActorId))
    {
        // The summoned fighter is first put where the record says, and then goes on from there:
        // towards its target if a buff is moving it, otherwise around the target in the direction
        // that its buff gave.
        actor->GetNode().SetPosition(data.Pos);
        if (actor->GetBuffManager()->IsMovingToTarget())
        {
            actor->TurnOnBattleState(Actor::InCheckPointBattleState::MovingToTargetPosition);
        }
        else
        {
            actor->StartAroundTarget(actor->MoveAroundBuffDirection);
        }
    }
}

void ServedField::ConfigTeamsCenterPos(const ReportRecord& record)
{
    const ServerBattleData::TeamCenterPosData data(record);
    // The centres are stored in every battle, while the fighters take up places around them only
    // in one that can be joined.
    now.teams.ConfigTeamsCenterPos(data);
    if (!Services::battleManager->CanBeJoined())
    {
        return;
    }
    for (const auto& [uid, state] : data.TeamsCenterStateDic)
    {
        // Indexing creates an empty list for an owner without fighters, so the loop then simply
        // has nothing to do.
        for (const auto& actor : now.teamActors[uid])
        {
            if (actor)
            {
                actor->GetCircling().TakePlace(state.Pos);
            }
        }
    }
}

void ServedField::ActorAroundMove(const ReportRecord& record)
{
    const ServerBattleData::ActorAroundMoveData data(record);
    const auto& boss = Services::battleManager->circle.boss;
    if (!boss)
    {
        // The circle is measured from the boss, so without one the order has no meaning and is
        // dropped.
        return;
    }
    // TeamCentres decides what the record means and answers in two independent parts: whether the
    // centre was moved, and whether the team starts or stops circling. Both can apply to one
    // record, and the move comes first so that fighters start from their corrected places.
    const auto order =
        now.teams.ActorAroundMove(data, boss->GetNode().GetPosition(), {Player::GetOwnUid(), GetDragSpeed()});
    if (order.isMoved)
    {
        PlaceTeamLocator();
        AdjustActorPosition(data.UserId);
    }
    if (order.kind == TeamCentres::Order::Kind::Start)
    {
        StartAroundByTeamUID(data.UserId, order.state);
    }
    else if (order.kind == TeamCentres::Order::Kind::Stop)
    {
        StopAround(now.teamActors[data.UserId]);
    }
}

void ServedField::StartAroundByTeamUID(int uid, const TeamCentres::TeamMoveData& state)
{
    for (const auto& actor : now.teamActors[uid])
    {
        // The dead stay where they are, and so do characters that cannot move.
        if (IsLiving(actor) && actor->Hero->CharacterItem->CanMove)
        {
            if (state.IsSliding)
            {
                actor->StartSlideMoveAroundTarget(state.MoveMode);
            }
            else
            {
                actor->StartAroundTarget(state.MoveMode);
            }
        }
    }
}

void ServedField::AdjustActorPosition(int uid)
{
    for (const auto& actor : now.teamActors[uid])
    {
        // The cast gives null for an empty reference and for other kinds of actor, and both are
        // skipped.
        if (auto* const fighter = dynamic_cast<ServerActor*>(actor.Get()))
        {
            fighter->AdjustActorPosition();
        }
    }
}

void ServedField::StopAround(const TavGamePlay::ActorList& team)
{
    for (const auto& actor : team)
    {
        auto* const fighter = dynamic_cast<TavGamePlay::ServerActor*>(actor.Get());
        if (fighter != nullptr && !fighter->IsDead())
        {
            const Engine::Vector3 place = fighter->GetNode().GetPosition();
            // Each fighter stops on the spot where it stands now, not at a place that the server
            // named.
            fighter->StopAroundTarget(place.x, place.z);
        }
    }
}

void ServedField::TransferTeam(int uid, float x, float z)
{
    // Nothing follows if the centre was not transferred. Otherwise the locator is set before the
    // fighters are adjusted, the same order as in ActorAroundMove.
    if (!now.teams.Transfer(uid, x, z))
    {
        return;
    }
    PlaceTeamLocator();
    AdjustActorPosition(uid);
    // The camera goes along only with the player's own team.
    if (uid == Player::GetOwnUid() && Services::mainCameraController)
    {
        Services::mainCameraController->UpdateCameraForTransfer();
    }
}

void ServedField::PlaceTeamLocator()
{
    const auto* const team = now.teams.Find(Player::GetOwnUid());
    const auto& locator = Services::battleManager->circle.Centre;
    // The locator follows the player's own centre, whichever team was moved. It needs that centre,
    // the locator node and a boss, and otherwise stays as it is.
    if (team != nullptr && locator && Services::battleManager->circle.boss)
    {
        // Only x and z come from the team; the height is kept, as GetHeight takes the ground from
        // this node. The position has to be set first, because the rotation below is worked out
        // from it.
        locator->SetPosition({team->Pos.x, locator->GetPosition().y, team->Pos.z});
        locator->SetRotation(GroundPlane::LookRotationForXZ(
            Services::battleManager->circle.boss->GetNode().GetPosition(), locator->GetPosition()));
    }
}

void ServedField::StopTeams()
{
    // Covers the player's own fighters and the allies; enemies go on.
    StopAround(Services::battleManager->fighters.players);
    StopAround(Services::battleManager->fighters.allies);
}

TavGamePlay::ServerTeamSoulActor* ServedField::GetOwnSoul() const
{
    const auto found = now.souls.find(Player::GetOwnUid());
    // Null if the player has no soul yet, or if the reference to it is empty.
    return found != now.souls.end() ? found->second.Get() : nullptr;
}

int ServedField::GetTeamNumber(const Actor& actor) const
{
    const auto* const fighter = dynamic_cast<const TavGamePlay::ServerActor*>(&actor);
    // 0 for an actor that is not run by the server, as it has no owner to look up.
    return fighter != nullptr ? sides.GetTeamNumberByUID(fighter->OwnerUID()) : 0;
}

void ServedField::GoOn()
{
    const auto& circle = Services::battleManager->circle;
    if (circle.boss)
    {
        // The centres are worked out again from where the boss stands now and the circle's radius,
        // and the locator is then set to the result.
        now.teams.RefreshCenterLocatorPos(circle.boss->GetNode().GetPosition(), circle.Radius);
        PlaceTeamLocator();
    }
}

float ServedField::GetDragSpeed()
{
    const auto& input = TavDaemon::InputManager::Instance;
    // Without an input manager the speed is 0.
    return input ? input->TeamMoveSpeed : 0;
}

// Skills.

void ServedField::ActorReleaseSkill(const ReportRecord& record)
{
    const ServerBattleData::ActorReleaseSkillData data(record);
    if (ServerActor* actor = FindLiving(data.ActorId))
    {
        // Set before the release, so that ReleaseSkill already finds the target to turn to.
        actor->RotateTargetUID = data.RotateTargetUID;
        actor->ReleaseSkill(data);
    }
}

void ServedField::ConfirmDefaultTarget(const ReportRecord& record)
{
    const ServerBattleData::DefaultTargetData data(record);
    if (ServerActor* actor = FindLiving(data.ActorId))
    {
        // The target is looked up without asking whether it lives, and may be null.
        actor->SetActorDefaultTarget(Find(data.TargetId));
    }
}

void ServedField::InstantiateBullets(const ReportRecord& record)
{
    const ServerBattleData::BulletData data(record);
    // The shooter may have died in the meantime: its bullets still appear. The same goes for the
    // targets of its current skill in ChangeSkillTarget.
    if (ServerActor* actor = Find(data.ActorId))
    {
        actor->InstantiateBullets(data);
    }
}

void ServedField::ChangeSkillTarget(const ReportRecord& record)
{
    const ServerBattleData::ChangeSkillTarget data(record);
    if (ServerActor* actor = Find(data.ActorId))
    {
        actor->ChangeCurrentSkillTargets(data);
    }
}

void ServedField::ChangeBulletTarget(const ReportRecord& record)
{
    const ServerBattleData::ChangeBulletTarget data(record);
    const auto found = now.bullets.find(data.BulletKey);
    if (found == now.bullets.end())
    {
        return;
    }
    // Copied out of the map, because the entry may be erased before the bullet is used.
    const Engine::Ref<TavGamePlay::WarHead> bullet = found->second; // null once it is back in the pool
    if (data.LockedTargets.empty() || !bullet)
    {
        // An empty list of targets is the last change for a bullet, so its entry goes. With
        // targets [7] and a live bullet the entry stays; with [] it is erased, yet the bullet is
        // still told below.
        now.bullets.erase(found);
    }
    if (bullet)
    {
        bullet->ChangeBulletTarget(data.LockedTargets);
    }
}

void ServedField::ActorStopAttack(const ReportRecord& record)
{
    if (ServerActor* actor = FindLiving(ServerBattleData::ActorStopAttackData(record).ActorId))
    {
        actor->StopSkillAttack();
    }
}

void ServedField::ShowSkillEffect(const ReportRecord& record)
{
    const ServerBattleData::ShowSkillEffectData data(record);
    // The effect is placed at the height of the ground. It is shown even if its actor is not
    // found, in which case null is passed.
    skillEffects.ShowSkillEffect(data, record.ToPlace({data.PosX, data.PosZ}), Find(data.ActorId));
}

void ServedField::HideSkillEffect(const ReportRecord& record)
{
    skillEffects.HideSkillEffect(ServerBattleData::HideSkillEffectData(record).InstanceID);
}

void ServedField::ControlSkillEffect(const ReportRecord& record)
{
    skillEffects.ControlSkillEffect(ServerBattleData::ControlSkillEffect(record));
}

// Buffs and health.

void ServedField::ActorAddBuff(const ReportRecord& record)
{
    const ServerBattleData::ActorAddBuffData data(record);
    // Adding, effecting and deleting buffs all ask for a living fighter, so records that come
    // after its death leave its buffs untouched.
    if (ServerActor* actor = FindLiving(data.ActorId))
    {
        actor->GetServerBuffs()->AddBuff(data);
    }
}

void ServedField::ActorEffectBuff(const ReportRecord& record)
{
    const ServerBattleData::ActorEffectBuffData data(record);
    if (ServerActor* actor = FindLiving(data.ActorId))
    {
        actor->GetServerBuffs()->EffectBuff(data);
    }
}

void ServedField::ActorDeleteBuff(const ReportRecord& record)
{
    const ServerBattleData::ActorDeleteBuffData data(record);
    if (ServerActor* actor = FindLiving(data.ActorId))
    {
        actor->GetServerBuffs()->DeleteBuff(data);
    }
}

void ServedField::UpdateActorHP(const ReportRecord& record)
{
    const ServerBattleData::UpdateHPData data(record);
    if (ServerActor* actor = Find(data.ActorId))
    {
        // Looked up without regard to life, so late damage still arrives. The attacker may be null
        // if nobody has that number.
        actor->GetDamage(data.Damage, data.HP, Find(data.AttackerId), TavGamePlay::DamageResultTypes::Normal);
    }
}

void ServedField::UpdateActorShieldValue(const ReportRecord& record)
{
    constexpr int againstHeals = 3;
    const ServerBattleData::UpdateShieldHPData data(record);
    if (ServerActor* actor = Find(data.ActorId))
    {
        // Shield type 3 has its own method, which needs no type; every other type goes through
        // GetShieldDamage together with its number.
        if (data.ShieldType == againstHeals)
        {
            actor->UpdateSuckCureShieldData(data.Damage, data.HP, Find(data.AttackerId));
        }
        else
        {
            actor->GetShieldDamage(data.Damage, data.HP, Find(data.AttackerId), data.ShieldType);
        }
    }
}

void ServedField::UpdateCKL(const ReportRecord& record)
{
    const ServerBattleData::UpdateCKL data(record);
    if (ServerActor* actor = FindLiving(data.ActorId))
    {
        // The value replaces the former one and is not added to it, so a repeated record does no
        // harm.
        actor->Hero->CKLValue = static_cast<float>(data.CKL);
    }
}

void ServedField::ImmuneBuff(const ReportRecord& record)
{
    if (ServerActor* actor = FindLiving(ServerBattleData::ImmuneBuffData(record).ActorId))
    {
        actor->Tell(TavGamePlay::News::Immune{-1});
    }
}

void ServedField::EndByRecord(const ReportRecord& record)
{
    const ServerBattleData::BattleEndData end(record);
    // The result is handed over as a list, with the number of the report first and the winning
    // side last. The middle place is always 99 here.
    ending.End(Json::Array({end.ReportId, 99, end.WinnerSide}));
}

} // namespace Client
