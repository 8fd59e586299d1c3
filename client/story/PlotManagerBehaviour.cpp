/*
 * Decides which plot runs at which moment of a battle, and holds the battle up where a plot needs
 * it. Bus events lead to Play, which finds a plot by its text id and announces PLOT_IS_END at once
 * if none begins. While checkPlotFlag is set, each frame compares the health of enemies with the
 * conditions in their records, and BeginInBattle may pause the fight for the plot that is due.
 * Plots report back through OnPlotEnd, OnWalkAwaited and OnFightCalled. There plotInBattle and
 * paused tell whether the battle has to go on.
 */
#include "client/story/PlotManagerBehaviour.h"
#include "client/actors/Actor.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/heroes/MonsterHero.h"
#include "client/records/LevelRecords.h"
#include "client/records/SkillRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManager.h"
#include "client/story/PlotPartBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

using TavGamePlay::BattleCourse;
using TavGamePlay::BattlePhase;
using TavGamePlay::BattleStates;
using TavGamePlay::Fighters;
using TavNotification::Events;
using TavNotification::NotificationCenter;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

/// The battle's number as a text, however the poster writes it. Empty: he has not said which.
std::string GetBattleId(const TavNotification::TavEventArgs* arguments)
{
    const Engine::Value value =
        arguments != nullptr ? arguments->Data.GetValue(EventKeys::BattleId.name) : Engine::Value();
    return value.IsNothing() ? "" : value.AsJson().ToText();
}

void PostWeatherPlotEnd(int plotIsEnd)
{
    NotificationCenter::GetInstance().Announce(
        Events::WEATHER_PLOT_IS_END, TavNotification::TavEventArgs().Set(EventKeys::PlotIsEnd, plotIsEnd));
}

} // namespace

void PlotManagerBehaviour::OnEnabled()
{
    auto& bus = NotificationCenter::GetInstance();
    bus.AddWhileOn<&PlotManagerBehaviour::OnBattleSceneLoaded>(Events::BATTLE_SCENE_LOADED, *this);
    bus.AddWhileOn<&PlotManagerBehaviour::OnBattleStart>(Events::BATTLE_IS_START, *this);
    bus.AddWhileOn<&PlotManagerBehaviour::OnBattleEnd>(Events::BATTLE_IS_END, *this);
    bus.AddWhileOn<&PlotManagerBehaviour::OnBattleWin>(Events::BATTLE_IS_WIN, *this);
    bus.AddWhileOn<&PlotManagerBehaviour::OnBattleModeQuit>(Events::BATTLE_MODE_QUIT, *this);
    bus.AddWhileOn<&PlotManagerBehaviour::OnPlayAgain>(Events::PLAY_AGAIN, *this);
}

void PlotManagerBehaviour::OnStarted()
{
    for (size_t i = 0; i < NpcList.size(); ++i)
    {
        // Numbers start at 1: NpcList[0] is found as 1. An entry that NpcDic already has under
        // that number is replaced.
        GetOrAdd(NpcDic, static_cast<int>(i) + 1) = NpcList[i];
    }
}

Engine::Node* PlotManagerBehaviour::FindNpc(int id) const
{
    // An entry whose node is empty counts as missing, so the search goes on among the actors of
    // the plot manager.
    const auto* const npc = FindKey(NpcDic, id);
    return npc != nullptr && *npc  ? npc->Get()
           : Services::plotManager ? Services::plotManager->FindAvatar(id)
                                   : nullptr;
}

PlotBehaviour* PlotManagerBehaviour::Find(const std::string& id) const
{
    // Empty references in the list are skipped, and of several plots with one id the first is
    // taken.
    const auto found =
        std::ranges::find_if(PlotList, [&id](const auto& plot) { return plot && plot->ID == id; });
    return found != PlotList.end() ? found->Get() : nullptr;
}

// Occasions.

void PlotManagerBehaviour::OnBattleSceneLoaded(Engine::Object*, Arguments*)
{
    Engine::Log::Info("Plot_OnBattleSceneLoaded..");
    Play(PlotTypes::Battle_Scene_loaded, PlotBehaviour::Root);
}

void PlotManagerBehaviour::OnBattleStart(Engine::Object*, Arguments* arguments)
{
    Engine::Log::Info("Plot_OnBattleStart..");
    // Enemies of the previous battle must not set off plots in this one, so the list starts anew
    // before the check is switched on.
    hasPlotActorsList.clear();
    checkPlotFlag = true;
    // Battle 12 looks for the plot "12_start", and OnBattleEnd for "12_end".
    Play(PlotTypes::Battle_Start, GetBattleId(arguments) + "_start");
}

void PlotManagerBehaviour::OnBattleEnd(Engine::Object*, Arguments* arguments)
{
    Engine::Log::Info("Plot_OnBattleEnd..");
    Play(PlotTypes::Battle_End, GetBattleId(arguments) + "_end");
}

void PlotManagerBehaviour::Play(PlotTypes type, const std::string& id)
{
    // Set before the plot begins, because OnPlotEnd reports this type, and a plot may end while
    // Begin is still running.
    PlotType = type;
    PlotBehaviour* const plot = Find(id);
    if (plot == nullptr || !plot->Begin())
    {
        ReportEnd(type);
    }
}

void PlotManagerBehaviour::CheckPlot(int plotId)
{
    // Unlike Find, this begins each plot with the number, and a plot that doesn't begin is not
    // reported as ended.
    for (const auto& plot : PlotList)
    {
        if (plot && plot->ID == Engine::ToText(plotId))
        {
            plot->Begin();
        }
    }
}

void PlotManagerBehaviour::ReportEnd(PlotTypes type) const
{
    // Indexed by PlotTypes, so the order must match the enum: Battle_End is 2 and gives
    // BATTLE_END.
    constexpr const char* flags[] = {BATTLE_SCENE_LOADED, BATTLE_START, BATTLE_END};
    NotificationCenter::GetInstance().Announce(
        Events::PLOT_IS_END,
        TavNotification::TavEventArgs().Set(EventKeys::Flag, flags[static_cast<size_t>(type)]));
}

void PlotManagerBehaviour::OnPlotEnd(const PlotBehaviour& plot)
{
    if (plotInBattle != &plot)
    {
        ReportEnd(PlotType);
        return;
    }
    // Cleared before the battle goes on, so that a later end of the same plot is not taken for
    // this one.
    plotInBattle = nullptr;
    GoOn();
}

void PlotManagerBehaviour::OnWalkAwaited(const PlotBehaviour& plot)
{
    if (plotInBattle == &plot)
    {
        // The plot is still running and stays in plotInBattle. When it ends, GoOn runs again, but
        // EndPause then gives None unless there has been another pause.
        GoOn();
    }
}

void PlotManagerBehaviour::OnFightCalled()
{
    // A fight paused in CheckPointBattle stays paused here; that pause lasts until the plot ends
    // or awaits a walk.
    if (paused == BattleStates::Patrolling)
    {
        GoOn();
    }
}

void PlotManagerBehaviour::GoOn()
{
    const auto& battle = Services::battle;
    // Ends the pause even without a battle, so that the battle's UI comes back in any case.
    const BattleStates before = EndPause();
    if (battle)
    {
        BattleCourse::Of(*battle).GoOn(before);
    }
}

/// A part that has begun this fight goes on. Whoever names another plot has it wait for its trigger.
void PlotManagerBehaviour::OnBattleWin(Engine::Object*, Arguments* arguments)
{
    const std::string battleId = GetBattleId(arguments);
    Engine::Log::Info("won battle " + battleId);
    if (battleId.empty() || battleId == PlotID)
    {
        // Ppb is emptied before the call, so one win can't resume a part twice, and a part that
        // registers itself again during the call is kept.
        const auto part = std::exchange(Ppb, nullptr);
        if (part)
        {
            part->OnStartBattle();
        }
        if (battleId.empty())
        {
            PlotIsEnd = 0; // the battle goes on by itself
        }
        return;
    }
    PlotBehaviour* const plot = Find(battleId);
    // Another plot was named. Its first part is only made active, and the announcement goes out
    // with 0 if there is no such plot.
    PlotIsEnd = plot != nullptr ? 1 : 0;
    if (plot != nullptr && !plot->PlotPartList.empty() && plot->PlotPartList.front())
    {
        plot->PlotPartList.front()->GetNode().SetActive(true);
    }
    PostWeatherPlotEnd(PlotIsEnd);
}

void PlotManagerBehaviour::OnBattleModeQuit(Engine::Object*, Arguments*)
{
    checkPlotFlag = false;
    plotInBattle = nullptr;
    // The UI returns, but BattleCourse isn't told to go on, since the battle is being left.
    EndPause();
    Ppb = nullptr;
    for (const auto& plot : PlotList)
    {
        if (plot)
        {
            plot->Stop();
        }
    }
}

void PlotManagerBehaviour::OnPlayAgain(Engine::Object*, Arguments*)
{
    const auto undone = std::exchange(changes, {});
    // Last change first: if a node went from A to B and then from B to C, it goes back to B and
    // then to A. The list was emptied beforehand, so the next run collects its own changes.
    std::for_each(undone.rbegin(), undone.rend(), [](const auto& undo) { undo(); });
}

// In a fight.

void PlotManagerBehaviour::GetActorPlot()
{
    // Needs a battle, which CheckPlot has made sure of. Running each frame, it also picks up
    // enemies that join later, and the shared pointers keep heroes after they leave the list of
    // enemies.
    for (const auto& actor : Fighters::Of(*Services::battle).GetEnemies())
    {
        const auto hero = actor ? std::dynamic_pointer_cast<MonsterHero>(actor->Hero) : nullptr;
        if (hero && hero->MapEnemyItem && !hero->MapEnemyItem->PlotDic.empty() &&
            std::ranges::find(hasPlotActorsList, hero) == hasPlotActorsList.end())
        {
            hasPlotActorsList.push_back(hero);
        }
    }
}

void PlotManagerBehaviour::CheckPlot()
{
    if (!checkPlotFlag || !Services::battle)
    {
        return;
    }
    GetActorPlot();
    for (const auto& hero : hasPlotActorsList)
    {
        // The cast and the access to MapEnemyItem hold because GetActorPlot adds only monsters
        // that have such a record.
        for (const auto& [number, conditions] : static_cast<const MonsterHero&>(*hero).MapEnemyItem->PlotDic)
        {
            PlotBehaviour* const plot = Find(Engine::ToText(number));
            if (plot != nullptr && !plot->IsBegun() && IsDue(conditions, *hero))
            {
                // Only OnBattleStart sets this again, so at most one plot per battle begins by way
                // of health.
                checkPlotFlag = false;
                BeginInBattle(*plot, *hero);
                return;
            }
        }
    }
}

/// A share below 0 asks for that much health or less, one above 0 for that much or more.
bool PlotManagerBehaviour::IsDue(const std::vector<int>& conditions, Hero& hero) const
{
    const auto holds = [&hero](int id)
    {
        const auto condition =
            StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetSkillConditionByItemID, id);
        if (!condition || static_cast<int>(condition->ConditionType) != 1)
        {
            return false;
        }
        const auto share = static_cast<float>(condition->ConditionValue);
        // The sign only gives the direction. With a share of -0.5 and 2000 health at most, the
        // threshold is 1000 and the condition holds at 1000 or less. A share of 0 never holds.
        const float threshold = std::abs(share * hero.GetMaxHP());
        return (share < 0 && hero.GetHP() <= threshold) || (share > 0 && hero.GetHP() >= threshold);
    };
    // One condition that holds is enough; an empty list is never due.
    return std::ranges::any_of(conditions, holds);
}

void PlotManagerBehaviour::BeginInBattle(PlotBehaviour& plot, Hero& hero)
{
    // Must come before Begin, or an end reported from within it would be announced as that of an
    // occasion and the fight would stay paused.
    plotInBattle = plot;
    // After the last blow there is no fight to pause, and the next one must find its way.
    const BattleStates state = BattlePhase::Of(*Services::battle).GetState();
    if (state == BattleStates::CheckPointBattle || (state == BattleStates::Patrolling && hero.GetHP() > 0))
    {
        paused = state;
        BattleCourse::Of(*Services::battle).Pause();
        NotificationCenter::GetInstance().Announce(Events::HIDE_BATTLE_UI); // whoever speaks stands behind it
    }
    if (!plot.Begin())
    {
        // A plot that doesn't begin won't report its end, so the pause is lifted here.
        OnPlotEnd(plot);
    }
}

BattleStates PlotManagerBehaviour::EndPause()
{
    // Taking the state and resetting it in one step means the UI is shown once per pause, however
    // often this is called.
    const BattleStates before = std::exchange(paused, BattleStates::None);
    if (before != BattleStates::None)
    {
        NotificationCenter::GetInstance().Announce(Events::SHOW_BATTLE_UI);
    }
    return before;
}

} // namespace Client

DESCRIBE_ENUM(Client::PlotTypes, Battle_Scene_loaded, Battle_Start, Battle_End)

DESCRIBE(Client::PlotManagerBehaviour, Engine::Component)
{
    Field("EditFlag", &Self::EditFlag);
    Field("PlotList", &Self::PlotList);
    Field("NpcList", &Self::NpcList);
    Field("NpcDic", &Self::NpcDic);
    Field("NpcManager", &Self::NpcManager);
    Field("Ppb", &Self::Ppb);
    Field("PlotType", &Self::PlotType);
    Field("PlotID", &Self::PlotID);
    Field("PlotIsEnd", &Self::PlotIsEnd);
    Constant("BATTLE_SCENE_LOADED", Self::BATTLE_SCENE_LOADED);
    Constant("BATTLE_START", Self::BATTLE_START);
    Constant("BATTLE_END", Self::BATTLE_END);
    // The cast picks the overload that takes a number; the other one is the private check of each
    // frame.
    Method("CheckPlot", static_cast<void (Self::*)(int)>(&Self::CheckPlot));
}
