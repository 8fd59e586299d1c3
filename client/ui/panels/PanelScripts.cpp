/*
 * Passes what happens to panels on to functions of the script bridge. Nearly every call goes
 * through Tell, which runs it under a guard with the function's name and says whether it went
 * through. Calls that need an answer, or a look at the game's state first, use the guard directly.
 */
#include "client/ui/panels/PanelScripts.h"
#include "client/base/Services.h"
#include "client/heroes/BattleTerms.h"
#include "client/records/BattleTypes.h"
#include "client/script/CoreBindLua.h"
#include "engine/core/Guard.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"

namespace Client
{

namespace
{

template <class... Arguments>
bool Tell(const CoreBindLua::Function& function, const char* name, const Arguments&... arguments)
{
    // Only a missing function at the end of the program is passed over in silence; at other times
    // the call is still tried under the guard.
    if (!function && Engine::World::IsQuitting())
    {
        return false; // the scripts go before the panels do
    }
    return Engine::Guard(name, [&] { function(arguments...); });
}

CoreBindLua& Bridge()
{
    return CoreBindLua::GetInstance();
}

} // namespace

void PanelScripts::Show(const std::string& name, Engine::Node& panel, bool isNew,
                        const Engine::Value::List& parameters)
{
    Tell(Bridge().ShowPanelFunc, "ShowPanelByName", name, &panel, isNew, parameters);
}

void PanelScripts::ShowHeader(Engine::Node& header, bool isNew)
{
    // The header shares the function of the ordinary panels under a fixed name, and comes without
    // a parameter list.
    Tell(Bridge().ShowPanelFunc, "ShowPanelByName", "MainScenePanel", &header, isNew);
}

void PanelScripts::Refresh(const std::string& name)
{
    Tell(Bridge().Find("RefreshPanelByName"), "RefreshPanelByName", name);
}

void PanelScripts::Close(const std::string& name)
{
    Tell(Bridge().OnClosePanelFunc, "OnClosePanelByName", name);
}

void PanelScripts::CloseByDevice(const std::string& name)
{
    Tell(Bridge().OnClosePanelByDeviceFunc, "OnClosePanelByDevice", name);
}

std::optional<bool> PanelScripts::AnswerBackKey(const std::string& name)
{
    const auto function = Bridge().Find("AnswerBackKey");
    bool answer = false;
    const bool isDone = function && Engine::Guard("AnswerBackKey", [&] { answer = function.Ask(name); });
    // A false from the scripts is a real answer. Nothing is returned only if the function is
    // missing or failed, so callers must tell the two apart.
    return isDone ? std::optional(answer) : std::nullopt;
}

void PanelScripts::Unload(const std::string& name)
{
    Tell(Bridge().UnloadPanelFunc, "UnloadPanelByName", name);
}

bool PanelScripts::HideHeader()
{
    // Tested first, so that a missing function gives a plain false without a call being tried.
    return Bridge().HideHeader && Tell(Bridge().HideHeader, "HideHeader");
}

void PanelScripts::CloseWeakGuideHint()
{
    CoreBindLua& bridge = Bridge();
    Engine::Guard("CloseGuidePanel",
                  [&bridge]
                  {
                      // The startup flag comes first, so the scripts' guide is not asked about
                      // before they run. The questions stand inside the guard too, as an error in
                      // them must end here as well.
                      if (bridge.IsLuaStartupSuccess && bridge.IsInGuide() && !bridge.IsInConstraintGuide() &&
                          BattleTerms::Get().type == TavGamePlay::BattleTypes::None)
                      {
                          bridge.CloseGuidePanelFunc();
                      }
                  });
}

} // namespace Client
