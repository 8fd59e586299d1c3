/*
 * Plays out on one fighter what the server's records say of him: birth, moves, skills, bullets,
 * damage and death. Health and shield values are taken from the records, not worked out here.
 * Birth keeps its record, and OnLoaded applies the buffs and cooldowns in it once loading is done.
 * Moves share targetPos, and skill orders fill lockedTargets before anything is performed. In the
 * circle round the boss, PositionLocator marks where he belongs and the body follows. The player's
 * own casts are only sent as requests; the performance starts when a record reaches ReleaseSkill.
 */
#include "client/serverbattle/ServerActor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ActorShow.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/AttackMotion.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/body/Movable.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/battle/InputManager.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/playerdata/Player.h"
#include "client/records/AppearanceCode.h"
#include "client/records/LevelRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerBuffManager.h"
#include "client/serverbattle/ServerHero.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/ui/panels/UIManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::AppearanceCode;
using Client::BattleTerms;
using Client::GroundPlane;
using Client::Services;
using Client::SkillReleaseTypes;
using Engine::Vector3;
namespace Data = Client::ServerBattleData;
namespace EventKeys = TavNotification::EventKeys;
using TavNotification::Events;

namespace
{

// Moves and attacks run under separate names, so that StopMove can cancel a walk without ending a
// skill.
constexpr auto moving = "timed move";
constexpr auto attacking = "skill attack";
constexpr int LaunchPart = 6;

// Needs a running ServerBattleManager; the pointer isn't checked.
Client::ServerBattleManager& Playback()
{
    return *Services::serverBattleManager;
}

void Post(std::string_view event, int actorId, int skillId = 0)
{
    TavNotification::NotificationCenter::GetInstance().Announce(
        event,
        TavNotification::TavEventArgs().Set(EventKeys::ActorId, actorId).Set(EventKeys::SkillId, skillId));
}

} // namespace

// Null when there is no hero yet or he is of another kind, so callers that can't be sure have to
// check.
Client::ServerHero* ServerActor::GetServerHero() const
{
    return dynamic_cast<Client::ServerHero*>(Hero.get());
}

ServerBuffManager* ServerActor::GetServerBuffs() const
{
    return dynamic_cast<ServerBuffManager*>(GetBuffManager());
}

// Birth.

void ServerActor::SetData(const Data::ActorBirthData& data)
{
    // Kept whole, because OnLoaded and StartUpSkills read its buffs and skills after loading, when
    // the caller's record may be gone.
    birth = data;
    ActorId = data.ActorId;
    ownerUID = data.OwnerUid;
    survivalTime = data.SurvivalTime;
}

// A null hero means a revival: the present hero is filled anew and the fighter's state reset.
// Otherwise the given hero is taken over. Either way the avatar is then loaded, except for one who
// is already dead.
void ServerActor::Birth(const Data::ActorBirthData& data, std::shared_ptr<Client::ServerHero> hero)
{
    const bool isRevive = hero == nullptr;
    if (isRevive)
    {
        GetServerHero()->ResetHeroData(data);
        // Comes before ResetActorState, which announces the birth with the new ActorId.
        SetData(data);
        ResetActorState();
    }
    else
    {
        SetData(data);
        Hero = std::move(hero);
        At(Hero->BattleStartAttributes, Client::HeroAttributes::MoveSpeed) = data.Speed;
    }
    SetActorState(States::InCheckPointBattle);
    if (BattleTerms::Of(GetBattle()).type == BattleTypes::MPVE)
    {
        // Made once and kept through revivals, then put where the fighter stands. Birth makes it
        // in MPVE only, which is why the circling methods test for it.
        if (!PositionLocator)
        {
            PositionLocator = Engine::Node::Create(Engine::Concat(ActorId, "_PositionLocator"));
        }
        PositionLocator->SetPosition(GetNode().GetPosition());
    }
    // A survival time above 0 is what marks a summon. Summons don't join the Fighters here, and a
    // revived fighter isn't joined a second time.
    const bool isSummoned = survivalTime > 0;
    ActorType = isSummoned ? TavGamePlay::ActorType::Summon : TavGamePlay::ActorType::Actor;
    if (!isSummoned && !isRevive)
    {
        Fighters::Of(GetBattle()).Join(*this);
    }
    if (const auto* team = Playback().GetField().GetTeams().Find(ownerUID))
    {
        GetCircling().TakePlace(team->Pos);
    }
    const auto loaded = [this, isRevive](Actor*) { OnLoaded(isRevive); };
    // No avatar is made for him, only his skills are set up, and OnLoaded still follows. isDead is
    // set first so that OnLoaded leaves out his buffs. A summon with 0 HP takes the usual way.
    if (data.HP == 0 && !isSummoned) // it fell before we came
    {
        life.isDead = true;
        // The callback may come late, so it goes through a Ref and checks it instead of using
        // this.
        GetActorSkillManager()->InitActorSkills(
            [self = Engine::Ref(this), isRevive]
            {
                if (self)
                {
                    self->OnLoaded(isRevive);
                }
            });
        SetActorState(States::Dead);
        return;
    }
    InstantiateAvatar(data.ItemId, true, loaded, false);
}

void ServerActor::OnLoaded(bool isRevive)
{
    if (ServerBuffManager* buffs = GetServerBuffs(); buffs != nullptr && !IsDead())
    {
        // A row holds buff, attacker and layers, and short rows are filled up: {12} gives buff 12,
        // attacker 0 and one layer.
        for (const auto& row : birth.Buffs)
        {
            Data::ActorAddBuffData added;
            added.BuffId = !row.empty() ? row[0] : 0;
            added.AttackerId = row.size() > 1 ? row[1] : 0;
            added.BuffLayers = row.size() > 2 ? row[2] : 1;
            buffs->AddBuff(added);
        }
    }
    const bool isActor = ActorType == TavGamePlay::ActorType::Actor;
    if (BattleTerms::Of(GetBattle()).CanBeJoined() && isActor)
    {
        if (GetNode().GetTag() == Client::Tags::Player)
        {
            if (Client::BattleMainUI* ui = Client::BattleMainUI::current.Get())
            {
                ui->skills.InsertOf(*this);
            }
            Playback().IsInRevivingState = false;
        }
        // A revival starts the skills further down, in whatever kind of battle, so they are never
        // started twice in one call.
        if (!isRevive)
        {
            StartUpSkills();
        }
    }
    if (isRevive)
    {
        if (isActor)
        {
            StartUpSkills();
        }
        Services::battleManager->SingleActorStartLanding(*this, {}, true, 0, false);
    }
    // Reached for the living and the dead alike.
    Services::battleManager->RefreshAvatarLoadedState();
}

void ServerActor::StartUpSkills()
{
    GetActorSkillManager()->StartUpSkills();
    // Runs after StartUpSkills so that the record's values stand last. A row {301, 8} sets the
    // timer of skill 301 to 8 and what is left of it to 0. Rows without a time and skills the hero
    // lacks are passed over.
    for (const auto& row : birth.UsingSkills)
    {
        const auto skill = row.size() > 1 ? Hero->GetSkillByItemId(static_cast<int>(row[0])) : nullptr;
        if (skill)
        {
            skill->SetServerBattleCDTimer(row[1]);
            skill->ChangeSkillLeftCD(0.0f);
        }
    }
}

void ServerActor::ResetActorState()
{
    // Has to come first: a leftover EndMove or EndSkillAttack from the last life would otherwise
    // act on the new one.
    StopAllRoutines();
    // A revival may come while he is still dying. He is taken on to Dead and checked before life
    // is cleared below.
    if (GetState() == States::Dying || GetState() == States::Dead)
    {
        SetActorState(States::Dead);
        CheckActorState();
    }
    InitActorData();
    life = {};
    GetCircling().Stop();
    GetAttack().Reset();
    moveTimer = 0;
    Post(Events::ACTOR_IS_BIRTH, ActorId);
}

/// A monster's fighter wears its colours, in his own size.
ServerActor::Look ServerActor::GetLook() const
{
    Look look = Actor::GetLook();
    const int monster = GetServerHero() != nullptr ? GetServerHero()->MapEnemyItemId : 0;
    auto& records = Client::StaticConfigManager::GetInstance();
    // Without a monster number, or with one the records don't know, the base look stays. Otherwise
    // only the colour and the special effect are replaced.
    if (const auto item = monster != 0
                              ? records.Find(&Client::StaticConfigManager::GetMapEnemyItemByItemID, monster)
                              : nullptr)
    {
        look.color = AppearanceCode::GetColorIdWithCode(item->AvatarColor);
        look.specialEffect = AppearanceCode::GetSpecialEffectIdWithCode(item->AvatarColor);
    }
    return look;
}

// Moves.

void ServerActor::StartMove(const Data::ActorMoveData& data)
{
    // Records carry only x and z, so the present height is kept throughout.
    const float height = GetNode().GetPosition().y;
    const Vector3 from{data.CurrentPosX, height, data.CurrentPosZ};
    targetPos = {data.TargetPosX, height, data.TargetPosZ};
    // No time means a jump, and it keeps the division below from meeting a 0.
    if (data.MoveTime <= 0)
    {
        GetNode().SetPosition(targetPos);
        return;
    }
    // The speed follows from way and time: from (0, 0) to (6, 8) in 2 seconds is a distance of 10,
    // so 5 per second. It is kept for the second Move at the end of that time.
    walkSpeed = glm::distance(from, targetPos) / data.MoveTime;
    GetNode().SetPosition(from);
    GetMovement()->Move(targetPos, walkSpeed);
    // Two clocks for the same purpose: in RPVP Step counts moveTimer down in fixed steps,
    // elsewhere a routine waits. Whoever cancels a move has to stop both, as StopMove and
    // SetActorDead do.
    if (BattleTerms::Of(GetBattle()).type == BattleTypes::RPVP)
    {
        moveTimer = data.MoveTime;
    }
    else
    {
        StartRoutine(EndMove(data.MoveTime), moving);
    }
}

/// Once more, in case something held it up on the way.
Engine::Routine ServerActor::EndMove(float seconds)
{
    co_await Engine::WaitSeconds(seconds);
    GetMovement()->Move(targetPos, walkSpeed);
}

void ServerActor::StartSimpleMove(const Data::ActorSimpleMoveData& data)
{
    // A waiting EndMove would send him to the new targetPos at the old walkSpeed.
    StopRoutines(moving);
    const float height = GetNode().GetPosition().y;
    targetPos = {data.TargetPosX, height, data.TargetPosZ};
    GetNode().SetPosition({data.CurrentPosX, height, data.CurrentPosZ});
    GetMovement()->Move(targetPos, data.Speed);
}

void ServerActor::StopMove(const Data::ActorStopMoveData& data)
{
    // Both clocks are stopped before he is placed, or the repeated Move would set him walking
    // again after the halt.
    moveTimer = 0;
    StopRoutines(moving);
    targetPos = {data.TargetPosX, GetNode().GetPosition().y, data.TargetPosZ};
    GetNode().SetPosition(targetPos);
    GetMovement()->StopMove(true);
    if (const Actor* other = Fighters::Of(GetBattle()).Find(data.TowardsId);
        other != nullptr && other != this)
    {
        GetNode().SetRotation(GroundPlane::LookRotationForXZ(other->GetNode().GetPosition(), targetPos));
    }
}

void ServerActor::TurnOnBattleState(InCheckPointBattleState bits)
{
    // The two states of a pair exclude each other: turning on SkillAttacking turns off
    // InAttackinterval, and the other way round. The comparison is exact, so several bits passed
    // at once switch no opposite off.
    constexpr std::pair<State, State> opposites[] = {{State::MovingAroundTarget, State::StopAroundTarget},
                                                     {State::SkillAttacking, State::InAttackinterval}};
    Actor::TurnOnBattleState(bits);
    for (const auto& [one, other] : opposites)
    {
        if (bits == one || bits == other)
        {
            TurnOffBattleState(bits == one ? other : one);
        }
    }
    // The walk starts at once, so MoveToTargetPos has to be set before this state is turned on.
    if (bits == State::MovingToTargetPosition && GetMovement() != nullptr) // a team's soul has none
    {
        const auto arrived = [this]
        {
            TurnOffBattleState(State::MovingTowardTarget);
            TurnOnBattleState(State::Idle);
            GetBuffManager()->GetCounters().Moving_To_Target_Pos_Counter = 0;
        };
        GetNode().SetRotation(GroundPlane::LookRotationForXZ(MoveToTargetPos, GetNode().GetPosition()));
        GetMovement()->Move(MoveToTargetPos, Hero->GetMoveSpeed(), arrived);
    }
}

void ServerActor::TurnOffBattleState(InCheckPointBattleState bits)
{
    // TurnOnBattleState calls this for opposites that may not be on. Without the check, turning
    // off MovingToTargetPosition could halt a walk that began in another way.
    if (IsTurnedOn(bits))
    {
        Actor::TurnOffBattleState(bits);
        if (bits == State::MovingToTargetPosition && GetMovement() != nullptr)
        {
            GetMovement()->StopMove(false);
        }
    }
}

void ServerActor::Step()
{
    if (GetState() == States::None)
    {
        return;
    }
    Actor::Step();
    // Fires once, in the step that takes it to 0 or below: with 0.05 left and steps of 0.02 that
    // is the third. After that the first test fails until the next StartMove.
    if (moveTimer > 0 && (moveTimer -= Engine::Time::FixedDelta) <= 0)
    {
        GetMovement()->Move(targetPos, walkSpeed);
    }
    if (IsTurnedOn(State::SkillAttacking))
    {
        GetAttack().TurnToTarget();
    }
    if (IsTurnedOn(State::StopAroundTarget))
    {
        GetCircling().WaitAfterHalt();
    }
    // A boss turns back only between attacks; during one, TurnToTarget above has the say.
    if (IsTurnedOn(State::InAttackinterval) && GetNode().GetTag() == Client::Tags::Boss)
    {
        RotationToDefault();
    }
}

// Round the boss.

void ServerActor::StartAroundTargetBySpeed(float speed)
{
    // Cleared even if he can't move now, so that RefreshPositionLocator walks him the next time.
    GetCircling().isSliding = false;
    if (!IsDead() && !GetBuffManager()->CanNotMove())
    {
        Actor::StartAroundTarget(speed);
    }
}

void ServerActor::StartSlideMoveAroundTarget(float direction)
{
    if (!IsDead() && !GetBuffManager()->CanNotMove())
    {
        Actor::StartSlideMoveAroundTarget(direction);
    }
}

void ServerActor::StopAroundTarget(float posX, float posZ)
{
    const Vector3 place{posX, GetNode().GetPosition().y, posZ};
    GetNode().SetPosition(place);
    // The locator moves along with him, or it would still mark a place away from where the server
    // stopped him.
    if (PositionLocator)
    {
        PositionLocator->SetPosition(place);
    }
    GetCircling().Halt();
}

// Takes x and z from the place and the height from the fighter. Callers have to make sure that
// there is a locator.
void ServerActor::PlaceLocator(Vector3 place)
{
    PositionLocator->SetPosition({place.x, GetNode().GetPosition().y, place.z});
}

void ServerActor::RefreshPositionLocator()
{
    if (!GetCircling().isOnTheWay || IsDead() || !Playback().IsBattleStart || !PositionLocator ||
        !BossCircle::Of(GetBattle()).boss)
    {
        return;
    }
    // With a team, his place follows from its centre and the boss. Without one, the locator itself
    // is turned round the boss. In both cases it is placed before the body sets off.
    if (const auto* team = Playback().GetField().GetTeams().Find(ownerUID))
    {
        PlaceLocator(
            GetCircling().GetPlace(BossCircle::Of(GetBattle()).boss->GetNode().GetPosition(), team->Pos));
        if (GetCircling().isSliding)
        {
            GetCircling().Slide();
        }
        else
        {
            GetCircling().Walk();
        }
    }
    else if (GetBuffManager()->IsMovingAroundTarget())
    {
        // Turns on from the locator's last position, not the fighter's, so a body that lags behind
        // doesn't bend the circle.
        PlaceLocator(GetCircling().Turn(BossCircle::Of(GetBattle()).boss->GetNode().GetPosition(),
                                        PositionLocator->GetPosition(), GetCircling().direction));
        GetCircling().Walk();
    }
}

// Puts him on his place at once, where RefreshPositionLocator would walk him there. If he can't
// move, only the locator changes, and he catches up later.
void ServerActor::AdjustActorPosition()
{
    const auto* const team = Playback().GetField().GetTeams().Find(ownerUID);
    if (!IsDead() && team != nullptr && PositionLocator && BossCircle::Of(GetBattle()).boss)
    {
        PlaceLocator(
            GetCircling().GetPlace(BossCircle::Of(GetBattle()).boss->GetNode().GetPosition(), team->Pos));
        if (!GetBuffManager()->CanNotMove())
        {
            GetNode().SetPosition(PositionLocator->GetPosition());
        }
    }
}

Vector3 ServerActor::GetRotateTargetPos() const
{
    const auto* const team = Playback().GetField().GetTeams().Find(RotateTargetUID);
    // The zero vector stands for a missing team, so a caller can't tell it from a centre at the
    // origin.
    return team != nullptr ? team->Pos : Vector3(0);
}

// Skills.

/// False when the record names fighters, and none of them is there.
bool ServerActor::LockTargets(const Data::TargetList& targets)
{
    lockedTargets.clear();
    for (const int id : targets.LockedTargets)
    {
        // Fighters who aren't there are left out: of 3 and 7 with only 7 present, 7 is locked and
        // the result is true.
        if (Actor* target = Fighters::Of(GetBattle()).Find(id))
        {
            lockedTargets.emplace_back(target);
        }
    }
    // Judged before the positions are added, so they can't hide a miss. A record that names no
    // fighters is never one.
    const bool isMissed = !targets.LockedTargets.empty() && lockedTargets.empty();
    for (const auto& place : targets.LockedPositions)
    {
        // Positions stand behind the fighters, so the first entry is a fighter whenever one was
        // found.
        lockedTargets.emplace_back(
            FindAttackTargetsAI::GetLockTargetByPos({place[0], GetNode().GetPosition().y, place[1]}));
    }
    return !isMissed;
}

void ServerActor::ReleaseSkill(const Data::ActorReleaseSkillData& data)
{
    // LockTargets comes last because it overwrites lockedTargets; a fighter who isn't ready keeps
    // his old ones.
    if (!isInstantiated || !GetNode().IsActive() || !LockTargets(data))
    {
        return;
    }
    ActorSkillManager& skills = *GetActorSkillManager();
    if (Hero->ItemID == Data::ActorBirthData::TeamSoul)
    {
        ReleaseBySoul(data.SkillId);
        return;
    }
    const auto item = Client::StaticConfigManager::GetInstance().GetSkillItemByItemID(data.SkillId);
    // Leaves CurrentSkill and the attack state alone, so a buff skill can go off during another
    // attack.
    if (item->ReleaseType == SkillReleaseTypes::BuffSkill)
    {
        if (Client::Skill* skill = ActorSkillManager::Find(skills.GetBuffSkills(), data.SkillId))
        {
            skill->OriginationBulletKey = data.OriginationBulletKey;
            skills.ReleaseBuffSkill(*skill, &lockedTargets);
        }
        return;
    }
    // The job skill is taken whatever its number; others are looked up by SkillId, and an unknown
    // one ends the release before any state changes.
    const bool isJob = item->ReleaseType == SkillReleaseTypes::JobSkill;
    Client::Skill* const skill =
        isJob ? skills.GetJobSkill().get() : ActorSkillManager::Find(skills.GetSkills(), data.SkillId);
    if (skill == nullptr)
    {
        return;
    }
    using Performance = SkillBehaviour::SkillStates;
    const auto performed = CurrentSkillBehaviour ? CurrentSkillBehaviour->GetState() : Performance::Finished;
    if (performed == Performance::Singing || performed == Performance::Outputting)
    {
        Actor::StopSkillAttack(); // for the server it is over, and its warning would stay on the ground
    }
    CurrentSkill = skill;
    skill->OriginationBulletKey = data.OriginationBulletKey;
    TurnOnBattleState(State::SkillAttacking);
    // The old timer would cut the new attack short: if a 1.5 second skill is followed after 1
    // second by another, that one would end after half a second.
    StopRoutines(attacking);
    StartRoutine(EndSkillAttack(GetSkillReleaseRate(*skill)), attacking);
    if (isJob)
    {
        GetAttack().BeginNormalAttack();
        return;
    }
    // Job skills have returned by now, so no cooldown is started for them here.
    if (BattleTerms::Of(GetBattle()).type != BattleTypes::PVP)
    {
        skill->SetToCDState(false);
    }
    GetAttack().Begin(0);
}

void ServerActor::ReleaseBySoul(int skillId)
{
    const auto* const performers = GetActorSkillManager()->GetSkillBehaviours(skillId);
    Client::Skill* const skill = ActorSkillManager::Find(GetActorSkillManager()->GetSkills(), skillId);
    // Only the first behaviour performs. There is no SkillAttacking state and no end timer, unlike
    // a fighter's skill.
    if (performers != nullptr && !performers->empty() && performers->front() && skill != nullptr)
    {
        CurrentSkill = skill;
        skill->SendStartSkillEffect(lockedTargets);
        performers->front()->StartPerforming(*skill, lockedTargets);
        performers->front()->StartSkillAttack();
    }
    // Decided apart from the performance: a skill that couldn't be performed still goes on
    // cooldown, while a missing one or an artifact's is announced as disabled.
    if (skill == nullptr || skill->Item->ReleaseType == SkillReleaseTypes::ArtifactSkill)
    {
        Post(Events::SKILL_IS_DISABLE, ActorId, skillId);
    }
    else
    {
        skill->SetToCDState(false);
    }
}

// Closes the attack that ReleaseSkill opened. Turning on the interval also turns SkillAttacking
// off, as its opposite.
Engine::Routine ServerActor::EndSkillAttack(float seconds)
{
    co_await Engine::WaitSeconds(seconds);
    GetAttack().End();
    TurnOnBattleState(State::InAttackinterval);
}

void ServerActor::ChangeCurrentSkillTargets(const Data::ChangeSkillTarget& data)
{
    const auto* const item = CurrentSkillBehaviour ? CurrentSkillBehaviour->GetSkillItem() : nullptr;
    // A record about a skill other than the one being performed leaves lockedTargets as they are.
    if (item != nullptr && item->ItemID == data.SkillId)
    {
        // The result isn't asked for: if nobody is found, the performance goes on with an empty
        // list.
        LockTargets(data);
        CurrentSkillBehaviour->SetLockedTargets(lockedTargets);
        if (item->IsShuttle)
        {
            CurrentSkillBehaviour->ChangeSkillTargets(lockedTargets);
        }
    }
}

void ServerActor::InstantiateBullets(const Data::BulletData& data)
{
    const auto* const performers = GetActorSkillManager()->GetSkillBehaviours(data.SkillId);
    if (performers == nullptr || performers->empty() || !performers->front() ||
        performers->front()->WarHeadTemplates.empty())
    {
        return;
    }
    const SkillBehaviour& performer = *performers->front();
    const auto& templates = performer.WarHeadTemplates;
    // Stops just short of the count, so that cutting the fraction gives a valid index: with 3
    // templates the limit is 2.999 and the highest index 2. One template is drawn for the whole
    // record.
    const auto last = static_cast<float>(templates.size()) - 0.001f;
    const auto& source = templates[static_cast<size_t>(Engine::Random::Look(0, last))];
    // Pos sets the number of bullets; Direct, BulletKey, RotateType and Revolution are read at the
    // same index and must be at least as long.
    for (size_t i = 0; source && i < data.Pos.size(); ++i)
    {
        const Vector3 from =
            performer.WarheadOnAttacker ? GetActorPartByIndex(LaunchPart).GetPosition() : data.Pos[i];
        // Direct[i] is passed as a point to face from the start, not as a direction.
        Engine::Node& made = Client::PoolManager::GetInstance().InstantiateTemplate(
            *source, from, GroundPlane::LookRotationForXZ(data.Direct[i], from), nullptr, CanBeRenderer());
        auto* const attack = made.Get<AttackBehaviour>();
        if (attack == nullptr)
        {
            // Without an AttackBehaviour nothing would steer it, so it goes straight back to the
            // pool.
            Client::PoolManager::GetInstance().Store(&made);
            continue;
        }
        AttackBehaviour::Shot shot;
        shot.attacker = this;
        shot.target = Fighters::Of(GetBattle()).Find(data.TargetActorId);
        shot.skill = GetSkillByID(data.SkillId);
        shot.oldTargetPos = from;
        shot.isGuidance = performer.IsGuidance;
        shot.bulletKey = data.BulletKey[i];
        shot.rotateValue = data.RotateType[i];
        shot.revolutionValue = data.Revolution[i];
        attack->StartPerforming(shot);
    }
}

void ServerActor::StopSkillAttack()
{
    Actor::StopSkillAttack();
    TurnOffBattleState(State::SkillAttacking);
}

void ServerActor::AddAbnormalState(const std::string& actionName)
{
    Actor::AddAbnormalState(actionName);
    StartAbnormalAction();
}

void ServerActor::GetSkillInterrupted()
{
    if (IsTurnedOn(State::SkillAttacking | State::NormalAttacking))
    {
        Actor::GetSkillInterrupted();
    }
}

void ServerActor::OnSkillRelease(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    // Other fighters' events pass by here, and one without an ActorId never matches. The request
    // goes out with target 0, naming nobody.
    if (arguments->Data.Get(EventKeys::ActorId) == ActorId)
    {
        SendReleaseSkillRequest(arguments->Data.Get(EventKeys::SkillId).value_or(0), 0);
    }
}

void ServerActor::ReleaseSkillToChoosedTarget(Actor& target)
{
    if (const auto& skill = TargetChoice::Of(GetBattle()).skill)
    {
        SendReleaseSkillRequest(skill->InstanceID, target.ActorId);
    }
}

void ServerActor::SendReleaseSkillRequest(int skillId, int targetId) const
{
    // A request made before the battle starts is dropped, not kept for later.
    if (Playback().IsBattleStart)
    {
        Client::ServerBattleUDPClient::GetInstance().Send(
            Client::ServerBattleUDPClient::BattleAction::CastSkill,
            {{"cid", ActorId}, {"skillId", skillId}, {"targetId", targetId}});
    }
}

// Health and death.

void ServerActor::GetDamage(float damage, float hp, const Actor* attacker, DamageResultTypes result)
{
    // Told before the health changes, so listeners still find the old value; HealthChanged follows
    // with the new one. The hp is what remains, and damage isn't subtracted from it.
    Tell(News::Damaged{damage, result, attacker});
    Hero->SetHP(hp);
    Tell(News::HealthChanged{});
}

void ServerActor::GetShieldDamage(float damage, float hp, const Actor* attacker, int type)
{
    auto& shield = Hero->ShieldData;
    shield.ShieldType = type;
    shield.ShieldValue = hp;
    // Damage means a hit, anything else a shield given or renewed. With damage 0 and hp 500, value
    // and maximum become 500; a later hit of 120 with hp 380 leaves the maximum at 500.
    if (damage > 0)
    {
        Tell(News::Absorbed{damage, attacker});
    }
    else
    {
        shield.MaxShieldValue = hp;
    }
    Tell(News::HealthChanged{});
}

void ServerActor::UpdateSuckCureShieldData(float damage, float hp, const Actor* attacker)
{
    auto& shield = Hero->ShieldSuckCureData;
    shield.ShieldValue = hp;
    // The same rule as in GetShieldDamage, for a shield that is kept separately.
    if (damage > 0)
    {
        Tell(News::Absorbed{damage, attacker});
    }
    else
    {
        shield.MaxShieldValue = hp;
    }
    Tell(News::HealthChanged{});
}

void ServerActor::SetActorToTeleSport(const std::vector<double>& row, const Actor* target)
{
    // The row needs at least three values, with x second and z third. x is multiplied by
    // MirrorFlag: with a flag of -1, 4 becomes -4.
    const Vector3 place{static_cast<float>(row.at(1)) * Playback().GetSides().MirrorFlag,
                        GetNode().GetPosition().y, static_cast<float>(row.at(2))};
    GetNode().SetPosition(place);
    // The first locked target goes before the one passed in. He doesn't turn if that is himself.
    const Actor* const looked = !lockedTargets.empty() && lockedTargets[0] ? lockedTargets[0].Get() : target;
    if (looked != nullptr && looked != this)
    {
        GetNode().SetRotation(GroundPlane::LookRotationForXZ(looked->GetNode().GetPosition(), place));
    }
}

void ServerActor::SetActorDead()
{
    // A death that is reported twice is shown and announced once.
    if (IsDead())
    {
        return;
    }
    if (isInstantiated && ActorAnimator() != nullptr)
    {
        // A changed animation speed mustn't carry over into the death.
        ActorAnimator()->speed = 1;
    }
    StopSkillAttack();
    // The move and attack clocks would otherwise still act on the body after death.
    StopRoutines(moving);
    StopRoutines(attacking);
    moveTimer = 0;
    // Set before the news and the event go out, so that whoever hears of the death already finds
    // him dead.
    life.isDead = true;
    SetActorState(States::Dying);
    Tell(News::BarEnded{});
    GetShow().ShowDeath();
    GetShow().PlayDeathAudio();
    Post(Events::ACTOR_IS_DEAD, ActorId);
    if (!isInstantiated) // no animation will end it
    {
        SetActorState(States::Dead);
    }
    // What follows concerns the local player's own fighters; his summons and everyone else end
    // here.
    if (ActorType != TavGamePlay::ActorType::Actor || !Services::player || ownerUID != Services::player->UID)
    {
        return;
    }
    const bool isAllianceBoss = BattleTerms::Of(GetBattle()).CanBeJoined();
    const bool staysPut =
        BattleTerms::Of(GetBattle()).type != BattleTypes::RPVP && !Fighters::Of(GetBattle()).CanPlayersMove();
    if (TavDaemon::InputManager::Instance && (isAllianceBoss || staysPut))
    {
        TavDaemon::InputManager::Instance->EndDrag();
    }
    if (isAllianceBoss)
    {
        // Stays set until OnLoaded sees the player's fighter loaded again.
        Playback().IsInRevivingState = true;
        Client::UIManager::ShowTipPanel("AllianceBossPlayerDeadPanel");
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ServerActor, TavGamePlay::Actor)
{
    // Property and method both lead to OwnerUID, so a change there reaches both names.
    Property("OwnerUID", &Self::OwnerUID);
    Method("GetOwnerUID", &Self::OwnerUID);
}
