/*
 * Loads the awaited scene in the background after a script garbage collection, and holds back its
 * activation until the progress reaches 0.9.
 */
#include "client/startup/AsyncLoadLevel.h"
#include "client/assets/AssetLoader.h"
#include "client/script/CoreBindLua.h"
#include "client/startup/AsyncLoadSceneManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"

namespace TavDaemon
{

void AsyncLoadLevel::OnStarted()
{
    Client::CoreBindLua::GetInstance().LuaGC();
    StartRoutine(Load(AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene));
}

/// Looks at the load's progress less and less often: one frame for each percent that is there.
Engine::Routine AsyncLoadLevel::Load(std::string scene)
{
    const auto operation = Client::AssetLoader::LoadSceneAsync(scene);
    operation->allowActivation = false;
    int shown = 0;
    while (operation->GetProgress() < 0.9f)
    {
        const int target = Engine::ToInt(operation->GetProgress() * 100);
        // Waits at least one frame even when there is no progress, or the outer loop would never
        // let a frame pass. From 20 to 50 percent it waits 30 frames.
        do
        {
            shown = std::min(shown + 1, target);
            co_await Engine::NextFrame();
        } while (shown < target);
    }
    operation->allowActivation = true;
}

} // namespace TavDaemon

DESCRIBE(TavDaemon::AsyncLoadLevel, Engine::Component) {}
