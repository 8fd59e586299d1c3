#include "client/battle/CirclingTeam.h"
#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/Battle.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/Formation.h"
#include "client/battle/InputManager.h"
#include "client/heroes/Hero.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Services;
using Engine::Quaternion;
using Engine::Vector3;

namespace
{

float GetGap(float bossRadius, int count)
{
    const auto station = Client::StaticConfigManager::GetInstance().GetBossStationItemByItemID(
        Formation::GetStationClass(bossRadius));
    const float gaps[] = {station->Gap2, station->Gap3, station->Gap4, station->Gap5};
    return count >= 2 ? gaps[std::min(count, 5) - 2] : 0; // with a level's own fighters there may be more
}

} // namespace

CirclingTeam::CirclingTeam(ClientBattleManager& client, Battle& battle) : client(client), battle(battle) {}

void CirclingTeam::PlaceOnArc(float bossRadius, const Quaternion& direction, bool isRemembered) const
{
    const Vector3 boss = battle.circle.boss->GetNode().GetPosition();
    std::vector<std::pair<float, int>> counts; // by range: those who share one stand beside each other
    for (const auto& hero : battle.fighters.players)
    {
        if (IsLiving(hero))
        {
            ++Client::GetOrAdd(counts, hero->Hero->GetAttackRange());
        }
    }
    std::vector<std::pair<float, int>> placed;
    for (const auto& hero : battle.fighters.players)
    {
        if (!IsLiving(hero) || !hero->PositionLocator)
        {
            continue;
        }
        const float range = hero->Hero->GetAttackRange();
        const int count = *Client::FindKey(counts, range);
        const float angle =
            Formation::GetArcAngle(Client::GetOrAdd(placed, range)++, count, GetGap(bossRadius, count));
        const Vector3 place =
            boss + Engine::AngleAxis(angle, {0, 1, 0}) * direction * Vector3(0, 0, bossRadius + range);
        hero->PositionLocator->SetPosition({place.x, hero->GetNode().GetPosition().y, place.z});
        if (isRemembered)
        {
            hero->RecordPosInfoToCenter(battle.circle.Centre->GetPosition());
        }
    }
}

void CirclingTeam::TakePlaces()
{
    if (battle.circle.boss && battle.circle.Centre)
    {
        PlaceOnArc(battle.circle.GetBossRadius(),
                   GroundPlane::LookRotationForXZ(battle.circle.Centre->GetPosition(),
                                                  battle.circle.boss->GetNode().GetPosition()),
                   true);
    }
}

void CirclingTeam::GatherTogether() const
{
    const Engine::Node& centre = *battle.circle.Centre;
    const auto places = Formation::LayOutTogether(static_cast<int>(battle.fighters.players.size()));
    for (size_t i = 0; i < places.size(); ++i)
    {
        const auto& hero = battle.fighters.players[i];
        if (hero && hero->PositionLocator)
        {
            const Vector3 place = places[i].From(centre.GetPosition(), centre.GetRotation());
            hero->PositionLocator->SetPosition({place.x, hero->GetNode().GetPosition().y, place.z});
        }
    }
}

void CirclingTeam::Regroup(StrategyMovingModes mode)
{
    IsMoving = false;
    wanted.reset();
    const auto& centre = battle.circle.Centre;
    if (battle.circle.boss && centre && mode == StrategyMovingModes::Separation)
    {
        const Vector3 way = centre->GetPosition() - battle.circle.boss->GetNode().GetPosition();
        PlaceOnArc(battle.circle.boss->ActorRadius(), Engine::LookRotation(way), false);
    }
    else if (centre && mode == StrategyMovingModes::Together)
    {
        GatherTogether();
    }
    for (const auto& hero : ActorList(battle.fighters.players))
    {
        if (IsLiving(hero))
        {
            hero->StartStrategyMoving(mode);
        }
    }
}

bool CirclingTeam::CanMove() const
{
    return !client.PlayerTeamAllDead() &&
           std::ranges::all_of(battle.fighters.players,
                               [](const auto& hero) { return !IsLiving(hero) || hero->IsInBattlePostion(); });
}

void CirclingTeam::Move(float angle)
{
    wanted = angle;
    if (CanMove())
    {
        SetOut();
    }
}

void CirclingTeam::SetOut()
{
    const float angle = *std::exchange(wanted, std::nullopt);
    battle.circle.Angle = angle;
    IsMoving = true;
    for (const ActorList* team : {&battle.fighters.players, &client.SummonTeam})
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

void CirclingTeam::Stop()
{
    wanted.reset();
    IsMoving = false;
    for (const ActorList* team : {&battle.fighters.players, &client.SummonTeam})
    {
        for (const auto& actor : *team)
        {
            if (IsLiving(actor) && actor->IsArounding() && actor->GetNode().GetTag() == Client::Tags::Player)
            {
                actor->StopAroundTarget();
            }
        }
    }
}

void CirclingTeam::StopAtAirWall()
{
    IsMoving = !battle.circle.Block() && IsMoving;
}

bool CirclingTeam::IsSliding() const
{
    const auto& input = TavDaemon::InputManager::Instance;
    return input && input->IsSlideMove();
}

void CirclingTeam::OnFixedStep()
{
    if (wanted && CanMove())
    {
        SetOut();
    }
    if (IsMoving && battle.circle.boss)
    {
        battle.circle.Turn();
    }
}

} // namespace TavGamePlay
