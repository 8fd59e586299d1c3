#pragma once

#include "client/records/BattleTypes.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

class Hero;
class PlotBehaviour;
class PlotPartBehaviour;

/// The occasion of a plot.
enum class PlotTypes
{
    Battle_Scene_loaded,
    Battle_Start,
    Battle_End
};

/// Plays the plots of a battle's scene: when it is there, when a battle begins and when it ends, as the bus
/// tells, and when an enemy's health comes to a share that his record names. That last kind pauses the fight,
/// or the way to it.
class PlotManagerBehaviour : public Engine::Component
{
public:
    using Node = Engine::Node;

    static constexpr const char* BATTLE_SCENE_LOADED = "battle_scene_loaded";
    static constexpr const char* BATTLE_START = "battle_start";
    static constexpr const char* BATTLE_END = "battle_end";

    // For authors.
    bool EditFlag = false;
    Engine::Ref<Node> NpcManager;

    std::vector<Engine::Ref<PlotBehaviour>> PlotList;
    std::vector<Engine::Ref<Node>> NpcList; // by number, from 1
    std::vector<std::pair<int, Engine::Ref<Node>>> NpcDic;

    Engine::Ref<PlotPartBehaviour> Ppb; // whose StartBattle waits for the end of a fight
    std::string PlotID;                 // and of which plot
    PlotTypes PlotType{};               // of the latest occasion
    int PlotIsEnd = 0;                  // 1: the part that ends next sends the team on

    /// One that is not there has ended at once.
    void Play(PlotTypes type, const std::string& id);
    /// By its number, whatever has happened.
    void CheckPlot(int plotId);
    void OnPlotEnd(const PlotBehaviour& plot);
    /// It waits until somebody walks somewhere, so nobody is held any longer.
    void OnWalkAwaited(const PlotBehaviour& plot);
    /// A plot calls for the fight: the way there is paused no longer.
    void OnFightCalled();
    /// How to undo what a plot has just done to the scene, should the fight begin once more in it.
    void BeforeReplay(std::function<void()> undo) { changes.push_back(std::move(undo)); }
    Node* FindNpc(int id) const;

private:
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override { CheckPlot(); }

    using Arguments = TavNotification::TavEventArgs;
    void OnBattleSceneLoaded(Engine::Object* sender, Arguments* arguments);
    void OnBattleStart(Engine::Object* sender, Arguments* arguments);
    void OnBattleEnd(Engine::Object* sender, Arguments* arguments);
    void OnBattleWin(Engine::Object* sender, Arguments* arguments);
    void OnBattleModeQuit(Engine::Object* sender, Arguments* arguments);
    void OnPlayAgain(Engine::Object* sender, Arguments* arguments);

    PlotBehaviour* Find(const std::string& id) const;
    void ReportEnd(PlotTypes type) const;
    void CheckPlot();
    /// Enemies whose records name plots, as they come. The fallen count too: one blow may pass a share.
    void GetActorPlot();
    bool IsDue(const std::vector<int>& conditions, Hero& hero) const;
    void GoOn();
    /// Gives what it has paused.
    TavGamePlay::BattleStates EndPause();
    void BeginInBattle(PlotBehaviour& plot, Hero& hero);

    std::vector<std::shared_ptr<Hero>> hasPlotActorsList;
    bool checkPlotFlag = false;
    Engine::Ref<PlotBehaviour> plotInBattle;
    TavGamePlay::BattleStates paused{}; // by that plot
    std::vector<std::function<void()>> changes;
};

} // namespace Client
