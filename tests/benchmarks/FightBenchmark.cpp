/*
 * Measures frames of an automatic battle, with or without interface and drawing. LastingFight
 * enters a level, waits for its battle to begin, fills up both sides with monsters, raises MaxHp
 * and plays on for a while, all in its constructor, so that the timed loop meets a steady state.
 * Fight() then times Frame() together with Graphics::Finish() and reports allocations, blows and
 * draw calls. The battle is reached through the global Services and the blows through a static
 * counter, so fights have to run one after another.
 */
#include "client/actors/ActorNews.h"
#include "client/actors/mind/ClientActor.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/heroes/EnemyHero.h"
#include "client/hud/BattleMainUI.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/widgets/InterfaceRoot.h"
#include "tests/battle/LevelSession.h"
#include "tests/benchmarks/Allocations.h"

#include <benchmark/benchmark.h>

namespace
{

using Client::Services;
using TavGamePlay::Actor;
using TavGamePlay::BattleStates;
using Side = Client::BattleSide;

/// So many a side in a level of the sample game. Nobody falls, so that every frame has as much to do.
class LastingFight : public Testing::LevelSession
{
public:
    LastingFight(int level, int side)
    {
        Engine::Camera::SetDrawingFrames(false); // thousands until it is measured
        Enter();
        Run("require('ui.Settings').Set('teamFrame', 1)");
        Begin(level);
        // Ends when the level reaches its battle, or after 5000 frames at the latest.
        for (int i = 0;
             i < 5000 && Services::battleManager->phase.GetState() != BattleStates::CheckPointBattle; ++i)
        {
            Frame();
        }
        Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
        for (const Side camp : {Side::Player, Side::Enemy})
        {
            // Count() is read once, so the loop adds what is lacking and numbers the places on
            // from there: with 3 present and a side of 10, places 3 to 9 are filled. A camp that
            // is already full gets nobody.
            for (int count = Count(camp); count < side; ++count)
            {
                Join(camp, count);
            }
        }
        for (const auto& [id, actor] : Services::battleManager->fighters.all)
        {
            if (IsLiving(actor) && actor->Hero)
            {
                At(actor->Hero->BattleAttributes, Client::HeroAttributes::MaxHp) += 1e6f;
                actor->onNews.Add(
                    Engine::Delegate<void(const TavGamePlay::ActorNews&)>::To<&LastingFight::CountBlow>());
            }
        }
        for (int i = 0; i < 1500; ++i) // every skill has been seen once
        {
            Frame();
        }
        // Drops the blows of the warm-up and of any fight before this one, as the counter is
        // static.
        blows = 0;
        Engine::Camera::SetDrawingFrames(true);
    }

    void Frame()
    {
        Services::battleManager->GetClock().used = 1;
        // Calls SetHeroHP() for the living in frames 10, 20, 30 and so on. Together with the
        // raised MaxHp this is what keeps the sides from thinning out.
        if (++frame % 10 == 0)
        {
            for (const auto& [id, actor] : Services::battleManager->fighters.all)
            {
                if (IsLiving(actor) && actor->Hero)
                {
                    actor->Hero->SetHeroHP();
                }
            }
        }
        Step();
    }

    // Counts the living of one side that have a statusInfoBar. Fighters without one are left out,
    // both when the sides are filled up and in the final counters.
    static int Count(Side side)
    {
        const auto& all = Services::battleManager->fighters.all;
        return static_cast<int>(std::ranges::count_if(
            all, [side](const auto& one)
            { return IsLiving(one.second) && one.second->Side == side && one.second->statusInfoBar; }));
    }

    // Static, as the delegate is bound to a static function and has no object to count in.
    static inline int blows = 0;

private:
    void TestBody() override {}
    static void CountBlow(const TavGamePlay::ActorNews& news)
    {
        blows += std::holds_alternative<TavGamePlay::News::Damaged>(news) ? 1 : 0;
    }

    // Adds one monster to a side. Birth() is given two callbacks: `come` sets the actor's position
    // and whether it is the player's, `fight` enters it among the fighters and starts its battle.
    void Join(Side side, int place)
    {
        static constexpr std::array monsters{1000201, 1000301, 1000401, 1000502};
        // Goes round the four kinds by place: place 5 gives 5 % 4 = 1, so 1000301.
        const int monster = monsters[static_cast<size_t>(place) % monsters.size()];
        auto& battle = *Services::battleManager;
        auto hero = Client::InstanceDataObject::Make<Client::EnemyHero>(monster);
        hero->InitHeroInfo(side);
        const char* tag = side == Side::Player ? "Player" : "Enemy";
        const auto come = [&](Actor& actor)
        {
            actor.IsMyActor = side == Side::Player;
            // A row along x for each side, the two 6 apart in z: place 0 stands at -5 from the
            // middle and place 9 at 4.
            actor.GetNode().SetPosition(battle.GetMiddle() +
                                        Engine::Vector3(place - 5, 0, side == Side::Player ? -3 : 3));
        };
        const auto fight = [&battle](Actor& actor)
        {
            battle.fighters.Join(actor);
            actor.StartCheckPointBattle();
        };
        Services::clientBattleManager->GetBirths().Birth({.name = tag, .tag = tag, .side = side}, hero, come,
                                                         fight);
    }

    int frame = 0;
};

void Fight(benchmark::State& state, int level, bool hasInterface, bool isDrawn, int side = 10)
{
    if (isDrawn && !Engine::Display::OpenHeadless(1280, 720))
    {
        state.SkipWithError("no display");
        return;
    }
    {
        // Has a block of its own, so that the session is over before the display is closed below.
        LastingFight fight(level, side);
        Services::uiRoot->GetNode().SetActive(hasInterface);
        // Keeps the frame in which the interface is switched on or off out of the measurement.
        fight.Frame();
        const Testing::Allocations allocations;
        for (auto _ : state)
        {
            fight.Frame();
            Engine::Graphics::Finish(); // or frames are counted that nobody paints
        }
        const auto frames = static_cast<double>(state.iterations());
        // A frame stands for 0.02 s of play, so 500 frames in one second give 10.
        state.counters["times real time"] = benchmark::Counter(frames * 0.02, benchmark::Counter::kIsRate);
        state.counters["allocations"] = static_cast<double>(allocations.Count()) / frames;
        state.counters["blows"] = LastingFight::blows / frames;
        state.counters["draw calls"] = Engine::Graphics::GetLastCounters().drawCalls;
        // Shows whether both sides were still complete at the end; with fewer fighters the frames
        // had less to do.
        state.counters["ours"] = LastingFight::Count(Side::Player);
        state.counters["theirs"] = LastingFight::Count(Side::Enemy);
    }
    if (isDrawn)
    {
        Engine::Display::Close();
    }
}

constexpr int Forest = 10002;
constexpr int Boss = 20801;

BENCHMARK_CAPTURE(Fight, Forest, Forest, false, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Fight, ForestWithInterface, Forest, true, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Fight, Boss, Boss, false, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Fight, BossWithInterface, Boss, true, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Fight, ForestOf6, Forest, false, false, 6)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Fight, ForestOf40, Forest, false, false, 40)->Unit(benchmark::kMicrosecond);
// When drawing, the CPU time of the whole process covers other threads too, and wall time includes
// the wait in Finish().
BENCHMARK_CAPTURE(Fight, BossDrawn, Boss, false, true)
    ->Unit(benchmark::kMicrosecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();
BENCHMARK_CAPTURE(Fight, BossDrawnWithInterface, Boss, true, true)
    ->Unit(benchmark::kMicrosecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

} // namespace
