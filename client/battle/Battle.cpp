/*
 * Builds and resets the parts of a battle, and answers questions that need several of them, such
 * as where its middle lies. Some parts are owned here; the others are fetched from
 * Services::clientBattleManager at each call. The Of functions at the end lead from a battle to
 * one part, so that a caller needs only that part's header.
 */
#include "client/battle/Battle.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/MapTasks.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;

// The owning pointers are declared before the references that bind to them, and so are filled
// first. No Revivals is made here: Restart must have run before GetRevivals is used.
Battle::Battle()
    : ownPhase(std::make_unique<BattlePhase>()), ownFighters(std::make_unique<Fighters>(*this)),
      ownCircle(std::make_unique<BossCircle>()), phase(*ownPhase), fighters(*ownFighters), circle(*ownCircle),
      clock(std::make_unique<BattleClock>(*this)), stars(std::make_unique<BattleStars>(*this)),
      choice(std::make_unique<TargetChoice>(*this)), settings(std::make_unique<FightSettings>(*this))
{
}

// Defaulted here because the header only declares the parts, and a unique_ptr needs the complete
// type to delete one.
Battle::~Battle() = default;

// Phase, fighters and circle are reset in place, since references to them last as long as the
// battle. Choice and revivals are replaced, so a reference to either must not be kept across a
// restart.
void Battle::Restart(bool isReplay)
{
    phase.Restart();
    fighters = Fighters(*this);
    circle = {};
    clock->Reset();
    choice = std::make_unique<TargetChoice>(*this);
    revivals = std::make_unique<Revivals>(*this);
    settings->Restart();
    stars->Restart();
    if (!isReplay)
    {
        // A replay keeps the same object. Otherwise a new one takes its place, and references from
        // GetStars end here.
        stars = std::make_unique<BattleStars>(*this);
    }
}

const ActorList& Fighters::GetEnemies() const
{
    // Static, as the function returns a reference and needs an empty list that outlives the call.
    static const ActorList nobody;
    const BattleRunner* const runner = battle->GetRunner();
    return runner != nullptr && battle->type != BattleTypes::PLOT ? runner->GetEnemies() : nobody;
}

// Outside CheckPointBattle the first living player stands for the middle; with none alive it is
// the origin.
Engine::Vector3 Battle::GetMiddle() const
{
    if (phase.GetState() == BattleStates::CheckPointBattle)
    {
        return fighters.GetFightCentre();
    }
    const auto first = std::ranges::find_if(fighters.players, IsLiving);
    return first != fighters.players.end() ? (*first)->GetNode().GetPosition() : Engine::Vector3(0);
}

std::optional<Engine::Vector3> Battle::FindMiddle() const
{
    // Without a battle type there is no middle, which tells this case from a middle at the origin.
    return type != BattleTypes::None ? std::optional(GetMiddle()) : std::nullopt;
}

Engine::Vector3 Battle::GetTeamCentre() const
{
    return fighters.GetTeamCentre();
}

// Round a boss.

void Battle::PlaceTeamCentre()
{
    // Measured for every type, while only PVE has its centre placed here.
    circle.Measure();
    if (type == BattleTypes::PVE)
    {
        circle.PlaceCentre();
    }
}

bool Battle::CanTurnTeam() const
{
    const BattleRunner* const runner = GetRunner();
    return phase.mode == BattleModes::BattleMode_B && runner != nullptr && runner->CanTurnTeam();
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
    // Unlike TurnTeam, this asks neither for the type nor whether the players can move, so a turn
    // can be stopped after either has changed.
    if (BattleRunner* runner = GetRunner())
    {
        runner->StopTeam();
    }
}

float Battle::GetTurnSpeed(int direction) const
{
    const int members = Services::clientBattleManager->PlayerAliveCount();
    // The finger's share is added to the speed without one: if those were 2 and 1, directions 1, 0
    // and -1 would give 3, 1 and -1.
    return circle.GetSpeedWithoutFinger(members) +
           static_cast<float>(direction) * circle.GetClockwiseSpeed(members);
}

// The parts of a battle of the device.

BattleField& Battle::GetField() const
{
    // Like the getters below, this dereferences the service unchecked, so the manager must exist
    // before the call.
    return Services::clientBattleManager->GetField();
}

FighterBirths& Battle::GetBirths() const
{
    return Services::clientBattleManager->GetBirths();
}

BattleCourse& Battle::GetCourse() const
{
    return Services::clientBattleManager->GetCourse();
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

// For whoever takes part in it.

void Tell(const Battle& battle, const BattleNews& news)
{
    battle.onNews.CallEach("news of a battle", news);
}

BattlePhase& BattlePhase::Of(const Battle& battle)
{
    // A const battle still gives a part that can be changed, as const does not reach through a
    // reference member.
    return battle.phase;
}

Fighters& Fighters::Of(const Battle& battle)
{
    return battle.fighters;
}

BossCircle& BossCircle::Of(const Battle& battle)
{
    return battle.circle;
}

BattleClock& BattleClock::Of(const Battle& battle)
{
    return battle.GetClock();
}

BattleStars& BattleStars::Of(const Battle& battle)
{
    return battle.GetStars();
}

TargetChoice& TargetChoice::Of(const Battle& battle)
{
    return battle.GetChoice();
}

Revivals& Revivals::Of(const Battle& battle)
{
    return battle.GetRevivals();
}

FightSettings& FightSettings::Of(const Battle& battle)
{
    return battle.GetSettings();
}

BattleField& BattleField::Of(const Battle& battle)
{
    return battle.GetField();
}

FighterBirths& FighterBirths::Of(const Battle& battle)
{
    return battle.GetBirths();
}

BattleCourse& BattleCourse::Of(const Battle& battle)
{
    return battle.GetCourse();
}

CirclingTeam& CirclingTeam::Of(const Battle& battle)
{
    return battle.GetCirclingTeam();
}

MapTasks& MapTasks::Of(const Battle& battle)
{
    return battle.GetTasks();
}

BattleReport& BattleReport::Of(const Battle& battle)
{
    return battle.GetReport();
}

ClientBattleData& ClientBattleData::Of(const Battle&)
{
    // The battle passed in is not looked at: whichever asks, the manager in Services answers.
    return *Services::clientBattleManager;
}

BattleRunner* BattleRunner::Of(const Battle& battle)
{
    // May be null, so callers have to check.
    return battle.GetRunner();
}

} // namespace TavGamePlay

namespace Client
{

const BattleTerms& BattleTerms::Of(const TavGamePlay::Battle& battle)
{
    return battle;
}

} // namespace Client
