/*
 * Loads the scene that AsyncLoadSceneManager awaits, as a routine spread over frames, and lets it
 * become active once enough of it is there. If the load turns out to be over at once, the routine
 * leads the player out instead: by ending the battle, or by asking for the home scene.
 */
#include "client/scenes/AsyncLoadLevel.h"
#include "client/assets/AssetLoader.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Rounding.h"

namespace TavDaemon
{

namespace
{

constexpr const char* Home = "MainScene";

} // namespace

void AsyncLoadLevel::OnStarted()
{
    Engine::Guard("LuaGC", [] { Client::CoreBindLua::GetInstance().LuaGC(); }); // the scene has to come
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
        // At least one frame passes even when no percent was gained; otherwise the outer loop
        // would spin without letting the frame end. From 20 shown to a target of 50 it takes 30
        // frames before the progress is read again.
        do
        {
            shown = std::min(shown + 1, target);
            co_await Engine::NextFrame();
        } while (shown < target);
    }
    operation->allowActivation = true;
    // The home scene is left out because its own failure would otherwise ask for it again, without
    // end.
    if (operation->IsDone() && scene != Home) // there was nothing to activate
    {
        auto& battle = *Client::Services::battleManager;
        if (battle.type != TavGamePlay::BattleTypes::None)
        {
            battle.EndBattle();
        }
        else
        {
            AsyncLoadSceneManager::GetInstance().AsyncLoadScene(Home);
        }
    }
}

} // namespace TavDaemon

DESCRIBE(TavDaemon::AsyncLoadLevel, Engine::Component) {}
