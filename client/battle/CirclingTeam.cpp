/*
 * Gives the heroes their places round the boss and walks them along the circle. TakePlaces and
 * Regroup move each hero's marker and pass the centre on to his circling. Move stores the wanted
 * angle, and SetOut uses it up, at once or in a later physics step when the living have all
 * reached their places. While the team moves, each step turns the circle and takes along whoever
 * is not yet on the way. After a stop, those still away from their marker run on until they are
 * near it.
 */
#include "client/battle/CirclingTeam.h"
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/Formation.h"
#include "client/battle/InputManager.h"
#include "client/heroes/Hero.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Services;
using Engine::Quaternion;
using Engine::Vector3;

namespace
{

// Two who share a range take Gap2 at index 0, five take Gap5 at index 3, and seven are held at
// index 3 as well. Someone alone has no neighbour and needs no gap.
float GetGap(float bossRadius, int count)
{
    const auto station = Client::StaticConfigManager::GetInstance().GetBossStationItemByItemID(
        Formation::GetStationClass(bossRadius));
    const float gaps[] = {station->Gap2, station->Gap3, station->Gap4, station->Gap5};
    return count >= 2 ? gaps[std::min(count, 5) - 2] : 0; // with a level's own fighters there may be more
}

bool CanGo(const Actor& actor)
{
    return !actor.IsDead() && actor.GetState() == Actor::States::InCheckPointBattle &&
           !actor.GetBuffManager()->CanNotMove();
}

/// Whoever has stayed behind runs on until he is there.
void HaltInPlace(Actor& actor)
{
    constexpr float nearby = 0.3f; // the marker is a step ahead
    // Who cannot move, or has no marker, counts as arrived and is halted at once. For the others
    // isAway stays set, and OnFixedStep comes back here until they are within reach.
    const bool isHeld = actor.GetBuffManager()->CanNotMove() || !actor.PositionLocator;
    CircleWalk& way = actor.GetCircling();
    way.isAway = !isHeld && GroundPlane::DistanceForXZ(actor.GetNode().GetPosition(),
                                                       actor.PositionLocator->GetPosition()) > nearby;
    if (!way.isAway)
    {
        way.Halt();
    }
}

} // namespace

CirclingTeam::CirclingTeam(ClientBattleManager& client, Battle& battle) : client(client), battle(battle) {}

void CirclingTeam::PlaceOnArc(float bossRadius, const Quaternion& direction) const
{
    const Vector3 boss = BossCircle::Of(battle).boss->GetNode().GetPosition();
    // Counted in a pass of its own, because an arc angle needs the number of all who share the
    // range. Ranges 2, 2 and 5 give the first two the indices 0 and 1 of 2, and the third index 0
    // of 1.
    std::vector<std::pair<float, int>> counts; // by range: those who share one stand beside each other
    for (const auto& hero : Fighters::Of(battle).players)
    {
        if (IsLiving(hero))
        {
            ++Client::GetOrAdd(counts, hero->Hero->GetAttackRange());
        }
    }
    std::vector<std::pair<float, int>> placed;
    for (const auto& hero : Fighters::Of(battle).players)
    {
        if (!IsLiving(hero) || !hero->PositionLocator)
        {
            continue;
        }
        const float range = hero->Hero->GetAttackRange();
        // The key is there for sure, since the first pass has counted each living hero.
        const int count = *Client::FindKey(counts, range);
        const float angle =
            Formation::GetArcAngle(Client::GetOrAdd(placed, range)++, count, GetGap(bossRadius, count));
        // The range is added to the boss's radius: with radius 2 and range 3 the marker lies 5
        // from his centre, turned by the hero's angle about the vertical axis.
        const Vector3 place =
            boss + Engine::AngleAxis(angle, {0, 1, 0}) * direction * Vector3(0, 0, bossRadius + range);
        hero->PositionLocator->SetPosition({place.x, hero->GetNode().GetPosition().y, place.z});
        hero->GetCircling().TakePlace(BossCircle::Of(battle).Centre->GetPosition());
    }
}

void CirclingTeam::TakePlaces()
{
    if (isTogether)
    {
        GatherTogether();
    }
    else if (BossCircle::Of(battle).boss && BossCircle::Of(battle).Centre)
    {
        for (const auto& hero : Fighters::Of(battle).players)
        {
            if (hero)
            {
                // Cleared for everybody first, as PlaceOnArc reaches the living alone.
                // GatherTogether later reads a radius above 0 as a sign that a fallen hero once
                // had a place.
                hero->GetCircling().radius = 0; // who has fallen gets none
            }
        }
        PlaceOnArc(BossCircle::Of(battle).GetBossRadius(),
                   GroundPlane::LookRotationForXZ(BossCircle::Of(battle).Centre->GetPosition(),
                                                  BossCircle::Of(battle).boss->GetNode().GetPosition()));
    }
}

// Needs a centre, which isTogether vouches for: Regroup sets it only when there is one. The layout
// counts the dead too, so a hero's index in the team is also his place.
void CirclingTeam::GatherTogether() const
{
    const Engine::Node& centre = *BossCircle::Of(battle).Centre;
    const auto places = Formation::LayOutTogether(static_cast<int>(Fighters::Of(battle).players.size()));
    for (size_t i = 0; i < places.size(); ++i)
    {
        const auto& hero = Fighters::Of(battle).players[i];
        if (hero && hero->PositionLocator)
        {
            const Vector3 place = places[i].From(centre.GetPosition(), centre.GetRotation());
            hero->PositionLocator->SetPosition({place.x, hero->GetNode().GetPosition().y, place.z});
            if (IsLiving(hero) || hero->GetCircling().radius > 0) // else he fell before they came here
            {
                hero->GetCircling().TakePlace(centre.GetPosition());
            }
        }
    }
}

void CirclingTeam::Regroup(StrategyMovingModes mode)
{
    IsMoving = false;
    // A turn that still waited was meant for the old places, so it is dropped.
    wanted.reset();
    const auto& centre = BossCircle::Of(battle).Centre;
    isTogether = centre && mode == StrategyMovingModes::Together;
    if (BossCircle::Of(battle).boss && centre && mode == StrategyMovingModes::Separation)
    {
        const Vector3 way = centre->GetPosition() - BossCircle::Of(battle).boss->GetNode().GetPosition();
        PlaceOnArc(BossCircle::Of(battle).boss->ActorRadius(), Engine::LookRotation(way));
    }
    else if (isTogether)
    {
        GatherTogether();
    }
    // Runs over a copy, so that the loop holds even if a hero's move changes the team.
    for (const auto& hero : ActorList(Fighters::Of(battle).players))
    {
        if (IsLiving(hero))
        {
            hero->StartStrategyMoving(mode);
        }
    }
}

// The dead hold nobody up. They would also let all_of pass for a team without survivors, hence the
// first test.
bool CirclingTeam::CanMove() const
{
    return !client.PlayerTeamAllDead() &&
           std::ranges::all_of(Fighters::Of(battle).players,
                               [](const auto& hero) { return !IsLiving(hero) || hero->IsInBattlePostion(); });
}

// A second call before the team has set out replaces the first angle. Once it has set out, no call
// waits for places any more.
void CirclingTeam::Move(float angle)
{
    wanted = angle;
    if (hasSetOut || CanMove())
    {
        SetOut();
    }
}

template <class Action> void CirclingTeam::ForTeam(Action action) const
{
    for (const ActorList* team : {&Fighters::Of(battle).players, &client.SummonTeam})
    {
        for (const auto& actor : *team)
        {
            // The summoned of both sides share one list, so the tag picks the player's own.
            if (IsLiving(actor) && actor->GetNode().GetTag() == Client::Tags::Player)
            {
                action(*actor);
            }
        }
    }
}

void CirclingTeam::SetOut()
{
    // Needs a wanted angle, which both callers make sure of. Emptying it here keeps the next
    // physics step from setting out again.
    const float angle = *std::exchange(wanted, std::nullopt);
    // Noted before the test for a wall, as the circle keeps the last turn asked for. TakeAlong
    // starts latecomers with this same angle.
    BossCircle::Of(battle).Angle = angle;
    if (BossCircle::Of(battle).IsBlocked(angle))
    {
        Stop();
        return;
    }
    IsMoving = hasSetOut = true;
    const auto setOut = [angle](Actor& actor)
    {
        if (CanGo(actor))
        {
            actor.StartAroundTarget(angle);
        }
    };
    ForTeam(setOut);
}

void CirclingTeam::TakeAlong() const
{
    for (const auto& hero : Fighters::Of(battle).players)
    {
        if (!hero || hero->GetCircling().isOnTheWay)
        {
            continue;
        }
        // Marked even while he cannot go, so that he counts as behind once he is free to run.
        hero->GetCircling().StayBehind();
        if (CanGo(*hero))
        {
            hero->StartAroundTarget(BossCircle::Of(battle).Angle);
        }
    }
}

void CirclingTeam::Stop()
{
    wanted.reset();
    IsMoving = false;
    const auto halt = [](Actor& actor)
    {
        if (actor.GetCircling().isOnTheWay)
        {
            HaltInPlace(actor);
        }
    };
    ForTeam(halt);
}

void CirclingTeam::StopAtAirWall()
{
    // A wall behind the team does not block the way, and the turn goes on.
    if (BossCircle::Of(battle).Block())
    {
        Stop();
    }
}

bool CirclingTeam::IsSliding() const
{
    const auto& input = TavDaemon::InputManager::Instance;
    return input && input->IsSlideMove();
}

void CirclingTeam::OnFixedStep()
{
    // Comes first, so that a turn whose wait has just ended already moves the circle in this step.
    if (wanted && (hasSetOut || CanMove()))
    {
        SetOut();
    }
    if (!IsMoving)
    {
        const auto arrive = [](Actor& actor)
        {
            if (actor.GetCircling().isOnTheWay && actor.GetCircling().isAway)
            {
                HaltInPlace(actor);
            }
        };
        ForTeam(arrive);
    }
    else if (BossCircle::Of(battle).boss)
    {
        // The circle goes on before the latecomers are started.
        BossCircle::Of(battle).Turn();
        TakeAlong();
    }
}

} // namespace TavGamePlay
