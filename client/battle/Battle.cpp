#include "client/battle/Battle.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/records/MapLevelItem.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;

Battle::Battle()
    : ownFighters(std::make_unique<Fighters>()), ownCircle(std::make_unique<BossCircle>()),
      fighters(*ownFighters), circle(*ownCircle), clock(std::make_unique<BattleClock>(*this)),
      stars(std::make_unique<BattleStars>(*this)), choice(std::make_unique<TargetChoice>(*this)),
      settings(std::make_unique<FightSettings>(*this))
{
}

Battle::~Battle() = default;

void Battle::Restart(bool isReplay)
{
    ++number;
    mode = {};
    fighters = {};
    circle = {};
    clock->Reset();
    choice = std::make_unique<TargetChoice>(*this);
    revivals = std::make_unique<Revivals>(*this);
    settings->Restart();
    stars->Restart();
    if (!isReplay)
    {
        stars = std::make_unique<BattleStars>(*this);
    }
}

const MapLevelItem& Battle::GetLevel() const
{
    static const MapLevelItem none;
    return level ? *level : none;
}

bool Battle::IsAvatar(const Engine::Node& object)
{
    using Client::Tags;
    return std::ranges::any_of(std::array{Tags::Player, Tags::Enemy, Tags::Boss, Tags::Alliance},
                               [&object](const char* tag) { return object.GetTag() == tag; });
}

const ActorList& Battle::EnemyTeam() const
{
    static const ActorList nobody;
    const BattleRunner* const runner = GetRunner();
    return runner != nullptr && type != BattleTypes::PLOT ? runner->GetEnemies() : nobody;
}

Engine::Vector3 Battle::GetMiddle() const
{
    if (state == BattleStates::CheckPointBattle)
    {
        return fighters.GetFightCentre(EnemyTeam());
    }
    const auto first = std::ranges::find_if(fighters.players, IsLiving);
    return first != fighters.players.end() ? (*first)->GetNode().GetPosition() : Engine::Vector3(0);
}

// Round a boss.

void Battle::PlaceTeamCentre()
{
    circle.Measure();
    if (type == BattleTypes::PVE)
    {
        circle.PlaceCentre();
    }
}

bool Battle::CanTurnTeam() const
{
    const BattleRunner* const runner = GetRunner();
    return mode == BattleModes::BattleMode_B && runner != nullptr && runner->CanTurnTeam();
}

void Battle::TurnTeam(float speed)
{
    BattleRunner* const runner = GetRunner();
    const bool isCircling = type == BattleTypes::PVE || type == BattleTypes::MPVE;
    if (runner != nullptr && isCircling && fighters.CanPlayersMove())
    {
        runner->TurnTeam(speed);
    }
}

void Battle::StopTeam()
{
    if (BattleRunner* runner = GetRunner())
    {
        runner->StopTeam();
    }
}

float Battle::GetTurnSpeed(int direction) const
{
    const int members = Services::clientBattleManager->PlayerAliveCount();
    return circle.GetSpeedWithoutFinger(members) +
           static_cast<float>(direction) * circle.GetClockwiseSpeed(members);
}

// The parts of a battle of the device.

BattleField& Battle::GetField() const
{
    return Services::clientBattleManager->GetField();
}

FighterBirths& Battle::GetBirths() const
{
    return Services::clientBattleManager->GetBirths();
}

CirclingTeam& Battle::GetCirclingTeam() const
{
    return Services::clientBattleManager->GetCirclingTeam();
}

MapTasks& Battle::GetTasks() const
{
    return Services::clientBattleManager->GetTasks();
}

BattleReport& Battle::GetReport() const
{
    return Services::clientBattleManager->GetReport();
}

} // namespace TavGamePlay
