#pragma once

#include "engine/core/Json.h"
#include "engine/scene/Routine.h"

namespace Client
{

class ServerBattleManager;

enum class BattleStage
{
    None,
    LoadingStage,
    BattlingStage
};

/// The way into a battle that a server decides: the scene, and what the server tells of the beginning, come
/// in any order. Once both are there, who is born first is loaded.
class ServedLoading
{
public:
    using Json = Engine::Json;

    explicit ServedLoading(ServerBattleManager& served) : served(served) {}
    /// Of another battle nothing is told yet.
    void Begin();
    void End() { now = {}; }

    // What the server says.
    void EnterRoom(const Json& message);
    void HandlePrepareInitialData(const Json& message);
    /// The scripts', of a replay.
    void RecieveReportData(const Json& data);
    /// Once a frame, with its length in real seconds: who stands there has to be told some time.
    void WaitForField(float seconds);

    void ReadyToLoadScene();
    void ReconnectToLoadScene();
    void PreparePreloadResources(std::function<void()> callBackFunc);

    const Json& GetTold() const { return now.told; }
    void SetTold(const Json& told) { now.told = told; }
    const Json& GetReplay() const { return now.replay; }

    BattleStage GetStage() const { return now.stage; }
    void SetStage(BattleStage stage) { now.stage = stage; }
    bool Is(BattleStage stage) const { return now.stage == stage; }

private:
    struct State
    {
        BattleStage stage{};
        Json told;   // of the beginning
        Json replay; // all of it
        bool isSceneLoaded = false;
        bool isAllTold = false;
        std::function<void()> loaded;
        float untold = 0; // seconds for which that has waited
    };

    void HandleStartupConnectCallBack(const Json& message);
    void DoLoadSceneJob();
    Engine::Routine SyncLoadingProgressWithServer();
    void PreparePreloadResourcesNext();
    void ArrangePreloadResourcesData(const Json& report);
    void ArrangeAllianceBossHeroes();

    ServerBattleManager& served;
    State now;
};

} // namespace Client
