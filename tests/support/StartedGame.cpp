/*
 * Starts the sample game from its first scene and drives it by steps, touches and scripts. The
 * constructor clears what earlier tests left in static places, and the destructor does so for the
 * next one. Start has to come before the rest: it brings up the Lua state in which scripts run,
 * and the panels that are tapped.
 */
#include "tests/support/StartedGame.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Settings.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "client/ui/maps/fog/FogOfWar.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/graphics/Graphics.h"
#include "engine/input/Input.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "tests/support/StepUntil.h"

namespace Testing
{

using Client::CoreBindLua;
using Client::UIManager;

StartedGame::StartedGame()
{
    Engine::Node::Find("daemon")->Destroy(); // the first scene brings its own
    Engine::Log::KeepOn(true);
    failsForErrors = true;
    // Heroes of earlier tests, whose tables are gone.
    TavNotification::NotificationCenter::GetInstance().PostNotification(
        TavNotification::Events::LOG_OUT_GAME);
    Engine::Graphics::Globals().Clear();
    Client::FogOfWar::Factions.clear();
    TavRender::LumoMaterialConsole::UnloadAssets(); // those that only logged in have it, too
}

StartedGame::~StartedGame()
{
    // The world goes first, while the static things that its nodes may use are still there.
    world.reset();
    // What the next test must not find.
    TavDaemon::LevelFinishedLoading::ShowingPanelName.clear();
    TavRender::LumoMaterialConsole::UnloadAssets();
    CoreBindLua::Shutdown();
    CoreBindLua::GetInstance().DistributeCSEventsFunc = {};
    CoreBindLua::GetInstance().DistributeIGBEventsFunc = {};
    Client::DoOnMainThread::ClearThread();
    Client::Settings::Use({});
    Engine::Log::KeepOn(false);
    Engine::Log::SwitchOn(true);
}

void StartedGame::Start(const std::string& additions)
{
    OpenSample(additions);
    Engine::Scenes::Load("Startup");
    // A failed ASSERT leaves only this method. The test goes on after it unless it looks for the
    // failure itself.
    ASSERT_TRUE(StepUntil([] { return CoreBindLua::GetInstance().IsLuaStartupSuccess; }));
}

void StartedGame::Run(const std::string& script)
{
    // The text is compiled to a function, which is then called without arguments. What it returns
    // is dropped.
    const auto compile = CoreBindLua::GetInstance().Find("loadstring").GetFunction();
    compile->Call(std::array{Engine::ToValue(script)}).AsFunction()->Call({});
}

bool StartedGame::StepUntil(const std::function<bool()>& isSo)
{
    constexpr double patience = 60; // seconds: the machine may be busy
    // Named with its namespace, as the plain name would be this method. It gives up only when both
    // the seconds and the least number of steps have passed.
    return Testing::StepUntil([this] { Step(); }, isSo, patience);
}

void StartedGame::TapWord(const std::string& word)
{
    const auto labels = Engine::Node::FindComponents<Engine::Label>();
    // The whole text has to match, and of several labels that have it the first one found is
    // taken.
    const auto found = std::ranges::find(labels, word, &Engine::Label::GetText);
    ASSERT_NE(found, labels.end()) << word;
    const Engine::Vector2 place = Engine::InterfaceCamera::ToScreen((*found)->GetNode(), {0, 0});
    // Pressed and released with no step in between, at the origin of the label's node.
    Engine::Input::PressTouch(0, place);
    Engine::Input::ReleaseTouch(0, place);
}

void StartedGame::ChooseTarget()
{
    // Once the battle says that a target is being chosen, the remaining heroes and skills are
    // passed over. Where no skill can choose one, nothing happens and nothing fails.
    Run(R"(local battle = TavDaemon.Daemon.BattleManager
        for _, hero in ipairs(battle.PlayerTeam) do
            for _, skill in pairs(hero.Hero.Skills) do
                if skill.Item.CanChooseTarget and not battle.IsChoosingTarget then
                    battle:ReadyToChooseSkillTarget(hero, skill)
                end
            end
        end)");
}

bool StartedGame::IsShown(const std::string& panel)
{
    // Being listed is not enough: the panel's node may be gone, or there but inactive.
    const auto found = UIManager::state.InstantiatedPanelDic.find(panel);
    return found != UIManager::state.InstantiatedPanelDic.end() && found->second && found->second->IsActive();
}

} // namespace Testing
