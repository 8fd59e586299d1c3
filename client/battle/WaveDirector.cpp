/*
 * Brings the enemies of a level into the fight, section by section and wave by wave.
 * PlaceFirstWaves sets up the first wave of each section in advance; later ones come through
 * JoinNext, when Check finds the next one due or CallNext asks for it. Place turns a row of heroes
 * into actors at the places marked in the scene, and Land brings late ones down and into the
 * fight. The members section and wave say where the battle stands, and sections keeps the actors,
 * the boss and the number of fallen who were dropped from the lists.
 */
#include "client/battle/WaveDirector.h"
#include "client/actors/mind/ClientActor.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/EnemyLocations.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/battle/Formation.h"
#include "client/battle/HeroRoster.h"
#include "client/heroes/Hero.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Services;
using Client::Tags;
using Engine::Vector3;

namespace
{

// Stop cancels by this name, so it must be the one that the timer was started with.
constexpr auto nextWave = "next wave"; // the routine that waits for one

// A section without an entry gives an empty list that lives as long as the program, so the
// reference can be kept.
const std::vector<SubSectionInfo>& GetWaves(const BattleManager& battle, int section)
{
    static const std::vector<SubSectionInfo> none;
    const auto* const waves = Client::FindKey(battle.GetLevel().BattleSections, section);
    return waves != nullptr ? *waves : none;
}

/// Where one enemy of a wave stands.
struct Spot
{
    const Engine::Node& node;
    int number; // among the places of the section's first object; 0: an object of its own
    bool isBoss;
};

// The numbers count from 1, and 0 or a missing one means an object of its own. With 2 objects, an
// enemy with index 4 and no number stands at the second, as the index is held at the last. Whoever
// has a number takes his tag from the first object, not from his place. There must be at least one
// object.
Spot FindSpot(const std::vector<TavAux::EnemyLocators*>& objects, const std::vector<int>& numbers,
              size_t enemy)
{
    const TavAux::EnemyLocators& first = *objects.front();
    const int number = enemy < numbers.size() ? numbers[enemy] : 0;
    const auto place = static_cast<size_t>(number - 1);
    const bool isNumbered = number > 0 && place < first.Locators.size() && first.Locators[place];
    const Engine::Node& object =
        isNumbered ? first.GetNode() : objects[std::min(enemy, objects.size() - 1)]->GetNode();
    return {isNumbered ? *first.Locators[place] : object, isNumbered ? number : 0,
            object.GetTag() == Tags::Boss};
}

} // namespace

WaveDirector::WaveDirector(ClientBattleManager& client, BattleManager& battle)
    : client(client), battle(battle)
{
}

// The rows of all sections lie in one list, and a section without waves still takes up one row. If
// sections 0 and 1 have 3 and 0 waves, wave 1 of section 2 is row 1 + 3 + 1 = 5. The current wave
// is added whatever section is asked for, so for any but the current one the row fits only while
// wave is 0.
int WaveDirector::GetRow(int ofSection) const
{
    int row = wave;
    for (int i = 0; i < ofSection; ++i)
    {
        row += std::max(static_cast<int>(GetWaves(battle, i).size()), 1);
    }
    return row;
}

const ActorList& WaveDirector::GetEnemies(int ofSection) const
{
    static const ActorList nobody;
    return ofSection >= 0 && static_cast<size_t>(ofSection) < sections.size()
               ? sections[static_cast<size_t>(ofSection)].enemies
               : nobody;
}

Engine::Node* WaveDirector::GetDirection(int ofSection) const
{
    return ofSection >= 0 && static_cast<size_t>(ofSection) < sections.size()
               ? sections[static_cast<size_t>(ofSection)].direction.Get()
               : nullptr;
}

BattleModes WaveDirector::GetMode(int ofSection) const
{
    const bool isMarked =
        locations && ofSection >= 0 && static_cast<size_t>(ofSection) < locations->Sections.size();
    const BattleModes mode =
        isMarked ? locations->Sections[static_cast<size_t>(ofSection)].Mode : BattleModes::BattleMode_A;
    // A section that is unmarked, or marked with no mode, is fought in mode A.
    return mode != BattleModes::None ? mode : BattleModes::BattleMode_A;
}

int WaveDirector::CountAlive() const
{
    return static_cast<int>(std::ranges::count_if(battle.fighters.GetEnemies(), IsLiving));
}

int WaveDirector::CountDead() const
{
    int count = 0;
    for (const Section& one : sections)
    {
        // The fallen are dropped from a section's list when its next wave is placed; forgotten
        // keeps their number, so the sum doesn't shrink.
        count += one.forgotten + static_cast<int>(std::ranges::count_if(one.enemies, std::not_fn(IsLiving)));
    }
    return count;
}

void WaveDirector::PlaceFirstWaves()
{
    Engine::Node* const node = Engine::Node::Find("enemy_locations");
    locations = node != nullptr ? node->Get<TavAux::EnemyLocations>() : nullptr;
    // Sized before the places are checked, so a level without them still has its sections, only
    // empty ones.
    sections.assign(static_cast<size_t>(client.GetBattleSectionsCount()), {});
    if (!locations)
    {
        Engine::Log::Error(
            Engine::Concat("level ", battle.GetLevel().ItemID, " has no places for its enemies"));
        return;
    }
    for (int i = 0; i < client.GetBattleSectionsCount(); ++i)
    {
        Place(i, Arrival::None);
    }
    for (auto* locators : locations->GetNode().GetAllInChildren<TavAux::EnemyLocators>(true))
    {
        // Done after the placing; later waves still read their positions from these nodes.
        locators->GetNode().SetActive(false); // the author's markers
    }
}

void WaveDirector::PlaceHeroes()
{
    // Here the enemies are a team of heroes: one section, filled from the first list alone.
    sections.assign(1, {});
    const auto& lists = client.GetHeroes().enemies;
    if (lists.empty())
    {
        return;
    }
    for (const auto& hero : lists.front())
    {
        client.GetBirths().Birth({.name = Tags::Enemy,
                                  .tag = Tags::Enemy,
                                  .side = Client::BattleSide::Enemy,
                                  .isAwaited = true,
                                  .isReported = false},
                                 hero,
                                 [this](Actor& actor)
                                 {
                                     sections.front().enemies.emplace_back(actor);
                                     client.CrusadeEnemyActorIDs.push_back(actor.ActorId);
                                 });
    }
}

// How far the team's middle lies beyond a place, measured along the battle's direction. At a
// distance of 10 and an angle of 60 degrees it is 5; at 120 degrees the middle lies behind the
// place, and it is -5.
float WaveDirector::GetAdvance(Vector3 place) const
{
    if (!client.BattleDirection)
    {
        return 0;
    }
    const Vector3 centre = battle.GetMiddle();
    const float angle = GroundPlane::AngleForXZ(client.BattleDirection->GetForward(), centre - place);
    const float along =
        std::abs(GroundPlane::DistanceForXZ(centre, place) * std::cos(angle * Engine::Radians));
    return angle <= 90 ? along : -along;
}

void WaveDirector::Place(int ofSection, Arrival arrival)
{
    Section& target = sections[static_cast<size_t>(ofSection)];
    // Has to come before the new wave is added. Those dropped are counted here, as CountDead can't
    // find them in the list any more.
    target.forgotten += static_cast<int>(std::erase_if(target.enemies, std::not_fn(IsLiving)));
    const auto objects =
        locations ? locations->EnemiesInSection(ofSection) : std::vector<TavAux::EnemyLocators*>();
    const auto row = static_cast<size_t>(GetRow(ofSection));
    const auto& lists = client.GetHeroes().enemies;
    if (objects.empty() || row >= lists.size())
    {
        Engine::Log::Error(
            Engine::Concat("section ", ofSection + 1, " of level ", battle.GetLevel().ItemID,
                           objects.empty() ? " has no places for its enemies" : " has no enemies"));
        return;
    }
    const TavAux::EnemyLocators& first = *objects.front();
    // Without a reference of its own, the section takes its direction from the first object.
    target.direction = first.ReferenceTrans ? first.ReferenceTrans : Engine::Ref(first.GetNode());
    const auto& rows = battle.GetLevel().Locations;
    const std::vector<int> numbers = row < rows.size() ? rows[row] : std::vector<int>();
    const auto& heroes = lists[row];
    const bool isLate = arrival != Arrival::None;
    // Those who are called come from behind their places, ten steps from the team's middle.
    const bool comesFromBehind = arrival == Arrival::Time || arrival == Arrival::LeftCount;
    // If the middle is 4 beyond the reference, they start 6 behind it, and if it is 3 short of it,
    // 13 behind. Both make ten steps when the reference looks along the battle's direction.
    const Vector3 behind =
        comesFromBehind && first.ReferenceTrans
            ? -first.ReferenceTrans->GetForward() * (10 - GetAdvance(first.ReferenceTrans->GetPosition()))
            : Vector3(0);
    if (battle.Is(BattleModules::PVE_Crusade_Monster))
    {
        // Cleared for each wave, so in this module the list holds the ids of the wave placed last.
        client.CrusadeEnemyActorIDs.clear();
    }
    // One counter for the whole wave, shared by the callbacks, so that the last of them can tell
    // that it is the last.
    const auto joining = std::make_shared<Joining>(Joining{static_cast<int>(heroes.size())});
    for (size_t i = 0; i < heroes.size(); ++i)
    {
        const Spot spot = FindSpot(objects, numbers, i);
        // Holds references to this turn of the loop, so it has to run before Birth returns. The
        // ready callback below copies what it needs and may come later.
        const auto prepare = [&](Actor& actor)
        {
            // Only numbered places are moved back; an object of its own is used where it stands.
            actor.GetNode().SetPosition(spot.node.GetPosition() + (spot.number > 0 ? behind : Vector3(0)));
            actor.GetNode().SetRotation(spot.node.GetRotation());
            if (spot.number > 0)
            {
                actor.FormationSequence = Formation::GetRowOfLocation(spot.number);
            }
            target.enemies.emplace_back(actor);
            if (battle.Is(BattleModules::PVE_Crusade_Monster))
            {
                client.CrusadeEnemyActorIDs.push_back(actor.ActorId);
            }
            if (spot.isBoss)
            {
                target.boss = &actor;
                // With the first waves of all sections placed at once, the last boss to be placed
                // stays in the circle until EnterSection takes the right one.
                TakeBoss(target);
                if (isLate && battle.IsTaught())
                {
                    const Vector3 place = actor.GetNode().GetPosition();
                    actor.GetNode().SetRotation(GroundPlane::LookRotationForXZ(battle.GetMiddle(), place));
                }
            }
        };
        const auto ready =
            [this, isBoss = spot.isBoss, isLate, joining, index = static_cast<int>(i)](Actor& actor)
        {
            if (isBoss)
            {
                client.GetBirths().BirthProfessionAllies();
            }
            if (isLate)
            {
                Land(actor, index, joining);
            }
        };
        client.GetBirths().Birth({.name = Engine::Concat(Tags::Enemy, ofSection, "_"),
                                  .tag = spot.isBoss ? Tags::Boss : Tags::Enemy,
                                  .side = Client::BattleSide::Enemy,
                                  .hasParticles = isLate,
                                  .isAwaited = !isLate,
                                  .owner = battle.Is(BattleModules::PVE_UltimateChallenge) ? -3 : 0},
                                 heroes[i], prepare, ready);
    }
}

// Spreads a wave out in time. The enemy with index 3 gets a delay of 0.6 s; 0.5 s after he has
// landed he may fight, and 0.3 s later he joins the other fighters. The steps hold a Ref, as he
// may be gone before they run.
void WaveDirector::Land(Actor& enemy, int index, const std::shared_ptr<Joining>& joining)
{
    constexpr float apart = 0.2f;
    constexpr float beforeFight = 0.5f;
    constexpr float beforeCamp = 0.3f;
    const auto join = [this, joining, self = Engine::Ref(enemy)]
    {
        if (self && !self->IsDead())
        {
            battle.fighters.Join(*self);
        }
        // Counted down for the dead and the missing as well, else the wave would never be complete
        // and nobody would be told to choose targets anew.
        if (--joining->left == 0)
        {
            TavNotification::NotificationCenter::GetInstance().Announce(
                TavNotification::Events::RETARGET_ACTOR_DEFAULT_TARGET);
        }
    };
    const auto fight = [this, join, self = Engine::Ref(enemy)]
    {
        // If the phase has changed meanwhile he doesn't start to fight, but the joining still
        // follows.
        if (self && battle.phase.GetState() == BattleStates::CheckPointBattle)
        {
            self->StartCheckPointBattle();
        }
        client.CallLater(beforeCamp, join);
    };
    const auto landed = [this, fight](Actor*) { client.CallLater(beforeFight, fight); };
    battle.SingleActorStartLanding(enemy, landed, false, apart * static_cast<float>(index), true);
}

void WaveDirector::TakeBoss(const Section& from) const
{
    // A section without a boss leaves the one in the circle as he is.
    if (from.boss)
    {
        battle.circle.boss = from.boss;
    }
}

void WaveDirector::EnterSection(int newSection)
{
    // A timer from the old section would otherwise bring its wave into the new one.
    Stop();
    section = newSection;
    wave = 0;
    if (section >= 0 && static_cast<size_t>(section) < sections.size())
    {
        TakeBoss(sections[static_cast<size_t>(section)]);
    }
}

void WaveDirector::ReturnTo(int oldSection)
{
    EnterSection(oldSection);
    // Stands at the last wave, so no further one is called: with 3 waves that is 2. It comes after
    // EnterSection, which sets the wave to 0.
    wave = std::max(static_cast<int>(GetWaves(battle, section).size()) - 1, 0);
}

void WaveDirector::Stop()
{
    client.StopRoutines(nextWave);
    // The cancelled routine can't clear this any more, and while it is set, Check starts no new
    // timer.
    isWaiting = false;
}

bool WaveDirector::HasFurtherWaves() const
{
    return wave + 1 < static_cast<int>(GetWaves(battle, section).size());
}

void WaveDirector::CallNext(int way)
{
    if (HasFurtherWaves() && battle.phase.GetState() == BattleStates::CheckPointBattle)
    {
        Stop(); // else the one after it would come in its time
        JoinNext(static_cast<Arrival>(way));
    }
}

void WaveDirector::JoinNext(Arrival arrival)
{
    // Raised before Place, which finds its row by it.
    ++wave;
    Place(section, arrival);
    // The wave after this one may be due already, in which case this calls JoinNext again before
    // the course judges.
    Check();
    client.GetCourse().JudgeIfNobodyCame();
}

void WaveDirector::Check()
{
    // The cast turns a negative section into a huge number, so one comparison covers both ends.
    if (!HasFurtherWaves() || static_cast<size_t>(section) >= sections.size())
    {
        return;
    }
    const SubSectionInfo& next = GetWaves(battle, section)[static_cast<size_t>(wave + 1)];
    switch (static_cast<Arrival>(next.Type))
    {
    case Arrival::LocalBattle:
        if (CountAlive() < 1)
        {
            const auto arrived = [this]
            {
                JoinNext(Arrival::LocalBattle);
                client.GetCourse().PlayerTeamCheckPointBattle();
            };
            // The next wave is placed once the team has walked back, and the team's fight starts
            // after that.
            client.GetCourse().WalkBack(arrived);
        }
        break;
    case Arrival::LeftCount:
        // With a value of 2, the wave comes as soon as two or fewer enemies are alive.
        if (CountAlive() <= Engine::ToInt(next.TypeValue))
        {
            JoinNext(Arrival::LeftCount);
        }
        break;
    case Arrival::Time:
        // Check may run many times while the clock is going; the first call starts it and the
        // others find it set.
        if (!std::exchange(isWaiting, true))
        {
            const auto join = [this]
            {
                // Cleared before JoinNext, whose own Check may have to start the clock for the
                // wave after this one.
                isWaiting = false;
                JoinNext(Arrival::Time);
            };
            battle.phase.CallLater(client, next.TypeValue, join, nextWave);
        }
        break;
    case Arrival::None:
    default: // a way that this build doesn't know: nobody may wait for it for ever
        if (CountAlive() < 1)
        {
            Engine::Log::Error(Engine::Concat("level ", battle.GetLevel().ItemID, ", section ", section + 1,
                                              ": wave ", wave + 2, " comes in way ", next.Type,
                                              ", which is unknown: it comes after the last"));
            // Taken as a called wave, so its numbered enemies come from behind their places.
            JoinNext(Arrival::LeftCount);
        }
        break;
    }
}

} // namespace TavGamePlay
