#include "client/actors/Actor.h"
#include "client/base/CtrlUtilities.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Formation.h"
#include "client/battle/InputManager.h"
#include "client/battle/WaveDirector.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/scene/Node.h"

/// The fight round a boss: the team's centre turns about him, and every hero has his place on an arc.
namespace TavGamePlay
{

using Client::CtrlUtilities;
using Client::Services;
using Engine::Node;
using Engine::Quaternion;
using Engine::Vector3;

namespace
{

constexpr float TurnSpeed = 0.5f; // degrees a step
constexpr float CentreDistance = 5.5f;

float GetBossRadius(const BattleManager& battle)
{
    const auto& boss = battle.CurrentBossActor;
    return boss && boss->Hero && boss->Hero->CharacterItem ? boss->Hero->CharacterItem->PositionRadius : 0;
}

float GetGap(float bossRadius, int count)
{
    const auto station = Client::StaticConfigManager::GetInstance().GetBossStationItemByItemID(
        Formation::GetStationClass(bossRadius));
    const float gaps[] = {station->Gap2, station->Gap3, station->Gap4, station->Gap5};
    return count >= 2 ? gaps[std::min(count, 5) - 2] : 0; // with a level's own fighters there may be more
}

std::optional<Vector3> GetMean(const ActorList& first, const ActorList& second, bool (*isMeant)(const Engine::Ref<Actor>&))
{
    Vector3 sum{0};
    int count = 0;
    for (const ActorList* team : {&first, &second})
    {
        for (const auto& actor : *team)
        {
            if (isMeant(actor))
            {
                sum += actor->GetNode().GetPosition();
                ++count;
            }
        }
    }
    return count > 0 ? std::optional(sum / static_cast<float>(count)) : std::nullopt;
}

} // namespace

void BattleManager::CaculateTeamCenterLocatorPos()
{
    if (!CurrentBoss)
    {
        return;
    }
    AroundRadius = GetBossRadius(*this) + CentreDistance;
    if (CurrentBattleType == BattleTypes::PVE && TeamCenterLocator)
    {
        const Vector3 boss = CurrentBoss->GetPosition();
        Vector3 place = boss + CurrentBoss->GetForward() * AroundRadius;
        place.y = TeamCenterLocator->GetPosition().y;
        TeamCenterLocator->SetPosition(place);
        TeamCenterLocator->SetEuler({0, CurrentBoss->GetEuler().y + 180, 0});
    }
}

bool BattleManager::IsBlockedByAirWall(float angle) const
{
    return (AirWallBlockFlag == AroundDirection::Clockwise && angle > 0) ||
           (AirWallBlockFlag == AroundDirection::Anticlockwise && angle < 0);
}

void BattleManager::CalculateCenterLocatorPos()
{
    if (IsBlockedByAirWall(AroundAngle) || !CurrentBoss || !TeamCenterLocator)
    {
        return;
    }
    AirWallBlockFlag = AroundDirection::None;
    const Vector3 boss = CurrentBoss->GetPosition();
    const Vector3 centre = TeamCenterLocator->GetPosition();
    const Quaternion direction =
        Engine::AngleAxis(AroundAngle, {0, 1, 0}) * CtrlUtilities::LookRotationForXZ(centre, boss);
    Vector3 place = boss + direction * Vector3(0, 0, AroundRadius);
    place.y = centre.y;
    TeamCenterLocator->SetPosition(place);
    TeamCenterLocator->SetRotation(CtrlUtilities::LookRotationForXZ(boss, place));
}

bool BattleManager::CanMoveTeamInBattle() const
{
    return std::ranges::any_of(PlayerTeam, [](const auto& hero)
                               { return IsLiving(hero) && !hero->GetBuffManager()->CanNotMove(); });
}

bool BattleManager::CanTurnTeam() const
{
    const BattleRunner* const runner = GetRunner();
    return CurrentBattleMode == BattleModes::BattleMode_B && runner != nullptr && runner->CanTurnTeam();
}

void BattleManager::MoveTeamInBattleModeB(float speed)
{
    BattleRunner* const runner = GetRunner();
    const bool isCircling = CurrentBattleType == BattleTypes::PVE || CurrentBattleType == BattleTypes::MPVE;
    if (runner != nullptr && isCircling && CanMoveTeamInBattle())
    {
        runner->MoveTeamInBattleModeB(speed);
    }
}

void BattleManager::StopMoveTeamInModeB()
{
    if (BattleRunner* runner = GetRunner())
    {
        runner->StopMoveTeamInModeB();
    }
}

float BattleManager::GetTeamBuff(TeamBuffAttribute attribute) const
{
    const int members = Services::clientBattleManager->PlayerAliveCount();
    return members > 0 ? TeamBuffAffectAttributes[static_cast<size_t>(attribute)] / static_cast<float>(members) : 0;
}

float BattleManager::GetClockwiseTeamMoveSpeed() const
{
    const float direction = GetTeamBuff(TeamBuffAttribute::DisturbDirection) > 0 ? -1.0f : 1.0f;
    return (1 + GetTeamBuff(TeamBuffAttribute::MoveSpeedPercent)) * TurnSpeed * direction;
}

float BattleManager::InitialMovepeed() const
{
    return GetTeamBuff(TeamBuffAttribute::InitialMovepeed);
}

void BattleManager::TransferSingle(int type, float angle, Node& target) const
{
    constexpr int fromWhereItStands = 1;
    if (!CurrentBoss)
    {
        return;
    }
    const Vector3 boss = CurrentBoss->GetPosition();
    const Vector3 way = type == fromWhereItStands
                            ? target.GetPosition() - boss
                            : Vector3(0, 0, CtrlUtilities::DistanceForXZ(boss, target.GetPosition(), 1));
    const Vector3 place = boss + Engine::AngleAxis(angle, {0, 1, 0}) * way;
    target.SetPosition({place.x, target.GetPosition().y, place.z}); // the boss may be in the air
    target.SetRotation(CtrlUtilities::LookRotationForXZ(boss, target.GetPosition()));
}

Vector3 BattleManager::GetplayerTeamCenterPos() const
{
    const auto isThere = [](const Engine::Ref<Actor>& actor) { return static_cast<bool>(actor); };
    const auto living = GetMean(PlayerTeam, {}, IsLiving);
    return living ? *living : GetMean(PlayerTeam, {}, isThere).value_or(Vector3(0));
}

Vector3 BattleManager::GetBattleTeamCenterPosition() const
{
    if (Services::clientBattleManager->CurrentState == BattleStates::CheckPointBattle)
    {
        return GetMean(PlayerTeam, EnemyTeam(), IsLiving).value_or(GetplayerTeamCenterPos());
    }
    const auto first = std::ranges::find_if(PlayerTeam, IsLiving);
    return first != PlayerTeam.end() ? (*first)->GetNode().GetPosition() : Vector3(0);
}

// The heroes of a battle of the device.

void ClientBattleManager::PlaceOnArc(float bossRadius, const Quaternion& direction, bool isRemembered) const
{
    const BattleManager& battle = *Services::battleManager;
    const Vector3 boss = battle.CurrentBoss->GetPosition();
    std::vector<std::pair<float, int>> counts; // by range: those who share one stand beside each other
    for (const auto& hero : battle.PlayerTeam)
    {
        if (IsLiving(hero))
        {
            ++Client::GetOrAdd(counts, hero->Hero->GetAttackRange());
        }
    }
    std::vector<std::pair<float, int>> placed;
    for (const auto& hero : battle.PlayerTeam)
    {
        if (!IsLiving(hero) || !hero->PositionLocator)
        {
            continue;
        }
        const float range = hero->Hero->GetAttackRange();
        const int count = *Client::FindKey(counts, range);
        const float angle =
            Formation::GetArcAngle(Client::GetOrAdd(placed, range)++, count, GetGap(bossRadius, count));
        const Vector3 place = boss + Engine::AngleAxis(angle, {0, 1, 0}) * direction * Vector3(0, 0, bossRadius + range);
        hero->PositionLocator->SetPosition({place.x, hero->GetNode().GetPosition().y, place.z});
        if (isRemembered)
        {
            hero->RecordPosInfoToCenter(battle.TeamCenterLocator->GetPosition());
        }
    }
}

void ClientBattleManager::ConfigPlayerPosInModeB()
{
    const BattleManager& battle = *Services::battleManager;
    if (battle.CurrentBoss && battle.TeamCenterLocator)
    {
        PlaceOnArc(GetBossRadius(battle),
                   CtrlUtilities::LookRotationForXZ(battle.TeamCenterLocator->GetPosition(),
                                                    battle.CurrentBoss->GetPosition()),
                   true);
    }
}

void ClientBattleManager::GatherTogether() const
{
    const BattleManager& battle = *Services::battleManager;
    const auto places = Formation::LayOutTogether(static_cast<int>(battle.PlayerTeam.size()));
    for (size_t i = 0; i < places.size(); ++i)
    {
        const auto& hero = battle.PlayerTeam[i];
        if (hero && hero->PositionLocator)
        {
            const Vector3 place =
                places[i].From(battle.TeamCenterLocator->GetPosition(), battle.TeamCenterLocator->GetRotation());
            hero->PositionLocator->SetPosition({place.x, hero->GetNode().GetPosition().y, place.z});
        }
    }
}

void ClientBattleManager::SetPlayerTeamStrategyMoving(StrategyMovingModes mode)
{
    const BattleManager& battle = *Services::battleManager;
    IsMovingTeam = false;
    wantedTurn.reset();
    if (battle.CurrentBossActor && battle.TeamCenterLocator && mode == StrategyMovingModes::Separation)
    {
        const Vector3 way = battle.TeamCenterLocator->GetPosition() - battle.CurrentBoss->GetPosition();
        PlaceOnArc(battle.CurrentBossActor->ActorRadius(), Engine::LookRotation(way), false);
    }
    else if (battle.TeamCenterLocator && mode == StrategyMovingModes::Together)
    {
        GatherTogether();
    }
    for (const auto& hero : ActorList(battle.PlayerTeam))
    {
        if (IsLiving(hero))
        {
            hero->StartStrategyMoving(mode);
        }
    }
}

bool ClientBattleManager::CanMoveTeam() const
{
    const auto& team = Services::battleManager->PlayerTeam;
    return !PlayerTeamAllDead() &&
           std::ranges::all_of(team, [](const auto& hero) { return !IsLiving(hero) || hero->IsInBattlePostion(); });
}

void ClientBattleManager::MoveTeamInBattleModeB(float angle)
{
    wantedTurn = angle;
    if (CanMoveTeam())
    {
        StartMovingTeam();
    }
}

void ClientBattleManager::StartMovingTeam()
{
    BattleManager& battle = *Services::battleManager;
    const float angle = *std::exchange(wantedTurn, std::nullopt);
    battle.AroundAngle = angle;
    IsMovingTeam = true;
    for (const ActorList* team : {&battle.PlayerTeam, &SummonTeam})
    {
        for (const auto& actor : *team)
        {
            if (IsLiving(actor) && actor->GetNode().GetTag() == Client::Tags::Player)
            {
                actor->StartAroundTarget(angle);
            }
        }
    }
}

void ClientBattleManager::StopMoveTeamInModeB()
{
    wantedTurn.reset();
    if (!std::exchange(IsMovingTeam, false))
    {
        return;
    }
    for (const ActorList* team : {&Services::battleManager->PlayerTeam, &SummonTeam})
    {
        for (const auto& actor : *team)
        {
            if (IsLiving(actor) && actor->GetNode().GetTag() == Client::Tags::Player)
            {
                actor->StopAroundTarget();
            }
        }
    }
}

void ClientBattleManager::StopAtAirWall()
{
    BattleManager& battle = *Services::battleManager;
    const AroundDirection direction = battle.AroundAngle > 0   ? AroundDirection::Clockwise
                                      : battle.AroundAngle < 0 ? AroundDirection::Anticlockwise
                                                               : AroundDirection::None;
    if (battle.AirWallBlockFlag == AroundDirection::None || battle.AirWallBlockFlag == direction)
    {
        battle.AirWallBlockFlag = battle.AroundAngle > 0 ? AroundDirection::Clockwise : AroundDirection::Anticlockwise;
        IsMovingTeam = false;
    }
}

bool ClientBattleManager::IsTeamSliding() const
{
    const auto& input = TavDaemon::InputManager::Instance;
    return input && input->IsSlideMove();
}

void ClientBattleManager::OnFixedStep()
{
    BattleManager& battle = *Services::battleManager;
    if (battle.CurrentBattleType == BattleTypes::None)
    {
        return;
    }
    GetCourse().OnFixedStep();
    if (wantedTurn && CanMoveTeam())
    {
        StartMovingTeam();
    }
    if (IsMovingTeam)
    {
        battle.CalculateCenterLocatorPos();
    }
}

} // namespace TavGamePlay
