#pragma once

#include "client/base/ComponentBaseSingle.h"

namespace TavDaemon
{

/// Takes the game from one scene to the next, behind a loading panel and by way of the scene "LoadingScene",
/// before which everything of the old scene is thrown away.
///
/// What it waits for comes from outside: the scene is there (EndingSceneLoaded), and so is what its battle
/// needs (EndingResourcesLoaded). The bar moves by time, so that it never stands still meanwhile.
class AsyncLoadSceneManager : public Client::ComponentBaseSingle<AsyncLoadSceneManager>
{
public:
    std::string CurrentAsyncLoadScene; // the awaited one
    float CurrentProgress = 0;         // 0 to 1

    void AsyncLoadScene(std::string_view sceneName);
    /// To the scene of a level, which becomes the battle's level. Throws for one that the tables lack.
    void AsyncLoadScene(int levelId);

    /// For the loading panel, once it covers the screen. `isOnLineUpdating`: the content itself is to change.
    void LoadLoadingScene(bool isOnLineUpdating);
    void PrepareToLoadLoadingScene(bool isOnLineUpdating);
    void DoLoadLoadingSceneJob();

    void EndingSceneLoaded();
    void EndingResourcesLoaded();

private:
    void OnFrame() override;

    void InitData();
    void ShowLoadingPanel();
    Engine::Routine Complete();

    bool isLoadingScene = false;
    bool isSceneLoaded = false;
    bool isResourcesLoaded = false;
    float leftSceneDuration = 0; // seconds from 0 to 1 at the present speed
    float leftResourcesDuration = 0;
    float currentMaxProgress = 0;
    float stepProgress = 0; // how far the scene's own speed takes the bar
};

} // namespace TavDaemon
