/*
 * Answers how the team stands and moves round the boss, and where the middle of the fighters is.
 * The circle's own figures live in Circle, which learns the boss's radius before its centre is
 * placed. Requests to move are checked here and then handed to the battle's runner, which does the
 * moving. The mean positions share one helper that may find nobody, and its callers then fall back
 * step by step to a position that exists.
 */
#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/scene/Node.h"

/// The fight round a boss, as far as it is the same whoever decides it.
namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Services;
using Engine::Vector3;

namespace
{

// Gives nothing when nobody is meant, so that no division by zero happens and the caller picks the
// fallback. The check runs before the actor is used, so it has to refuse null entries itself.
std::optional<Vector3> GetMean(const ActorList& first, const ActorList& second,
                               bool (*isMeant)(const Engine::Ref<Actor>&))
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

float BattleManager::GetBossRadius() const
{
    return CurrentBossActor && CurrentBossActor->Hero && CurrentBossActor->Hero->CharacterItem
               ? CurrentBossActor->Hero->CharacterItem->PositionRadius
               : 0;
}

void BattleManager::PlaceTeamCentre()
{
    if (!CurrentBoss)
    {
        return;
    }
    // Measured whatever the battle type is; only a PVE circle that has a centre is also moved to
    // the boss.
    Circle.Measure(GetBossRadius());
    if (CurrentBattleType == BattleTypes::PVE && Circle.Centre)
    {
        Circle.PlaceCentre(*CurrentBoss);
    }
}

bool BattleManager::CanMoveTeamInBattle() const
{
    // One living hero who is free to move is enough for the whole team.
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
    // Unlike a move, a stop is passed on without conditions, so a team that has just been rooted
    // can still be halted.
    if (BattleRunner* runner = GetRunner())
    {
        runner->StopMoveTeamInModeB();
    }
}

float BattleManager::GetClockwiseTeamMoveSpeed() const
{
    return Circle.GetClockwiseSpeed(Services::clientBattleManager->PlayerAliveCount());
}

float BattleManager::InitialMovepeed() const
{
    return Circle.GetSpeedWithoutFinger(Services::clientBattleManager->PlayerAliveCount());
}

// Turns the target round the boss by an angle. Type 1 starts from where it stands: with the boss
// at (10, 2, 10), the target at (13, 0, 14) and angle 0, the way is (3, -2, 4) and it stays in
// place. Other types start from the world's z axis, at the target's distance.
void BattleManager::TransferSingle(int type, float angle, Engine::Node& target) const
{
    constexpr int fromWhereItStands = 1;
    if (!CurrentBoss)
    {
        return;
    }
    const Vector3 boss = CurrentBoss->GetPosition();
    const Vector3 way = type == fromWhereItStands
                            ? target.GetPosition() - boss
                            : Vector3(0, 0, GroundPlane::DistanceForXZ(boss, target.GetPosition(), 1));
    const Vector3 place = boss + Engine::AngleAxis(angle, {0, 1, 0}) * way;
    target.SetPosition({place.x, target.GetPosition().y, place.z}); // the boss may be in the air
    // Has to follow SetPosition, as the rotation is worked out from the new place.
    target.SetRotation(GroundPlane::LookRotationForXZ(boss, target.GetPosition()));
}

Vector3 BattleManager::GetplayerTeamCenterPos() const
{
    const auto isThere = [](const Engine::Ref<Actor>& actor) { return static_cast<bool>(actor); };
    // The living count first; if all have fallen, those who are still there do, and an empty team
    // gives the origin.
    const auto living = GetMean(PlayerTeam, {}, IsLiving);
    return living ? *living : GetMean(PlayerTeam, {}, isThere).value_or(Vector3(0));
}

Vector3 BattleManager::GetBattleTeamCenterPosition() const
{
    if (Services::clientBattleManager->CurrentState == BattleStates::CheckPointBattle)
    {
        // Each living fighter weighs the same: two heroes at x 0 and one enemy at x 9 give x 3.
        return GetMean(PlayerTeam, EnemyTeam(), IsLiving).value_or(GetplayerTeamCenterPos());
    }
    const auto first = std::ranges::find_if(PlayerTeam, IsLiving);
    return first != PlayerTeam.end() ? (*first)->GetNode().GetPosition() : Vector3(0);
}

} // namespace TavGamePlay
