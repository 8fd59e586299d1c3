#pragma once

#include "client/assets/AssetUnloadMode.h"
#include "client/base/LumoplayStack.h"
#include "engine/core/Value.h"

namespace Engine
{
class Node;
}

namespace TavGameUI
{
class TemplatePanel;
}

namespace Client
{

enum class PanelKind
{
    Screen,
    Code,
    Tip
};

/// A panel that somebody wants to see, until it is there.
struct PanelRequest
{
    int id = 0;
    PanelKind kind = PanelKind::Screen;
    std::string name;
    AssetUnloadMode unloadMode = AssetUnloadMode::Normal;
    Engine::Value::List parameters;
    std::vector<std::function<void()>> shown = {};
    bool isPushed = false;
    bool isSilent = false;
    bool isWaitingForHeader = false;
    bool isReady = false; // loaded, or known not to come
    bool isNew = false;
    Engine::Ref<Engine::Node> panel = {};

    /// Under this name the loading circle is there for it.
    std::string GetWaiter() const { return "panel " + name; }
};

/// Everything that UIManager keeps. Scripts read and write the tables with a capital letter.
struct PanelState
{
    using Nodes = std::map<std::string, Engine::Ref<Engine::Node>>;
    /// A close that waits for the next panel.
    struct LaterClose
    {
        std::optional<std::string> name; // none: whatever is shown then
        bool clearStack = false;
    };

    Nodes InstantiatedPanelDic;
    Nodes TipPanelDic; // those that are open
    Nodes Scene3DPanels;
    std::map<std::string, bool> PanelShowingState;
    std::map<std::string, std::vector<std::string>> UIDynamicAssets;
    std::shared_ptr<LumoplayStack<std::string>> ShowingPanelStack =
        std::make_shared<LumoplayStack<std::string>>();
    std::vector<Engine::Ref<TavGameUI::TemplatePanel>> dialogs; // over everything, the oldest first
    std::string DarkAreaDesc;                                   // of the screen that comes

    std::list<PanelRequest> requests; // screens appear in this order
    /// What is still being loaded doesn't appear any more.
    void DropRequests();
    int lastRequest = 0;
    std::vector<LaterClose> laterCloses;
    Engine::Ref<Engine::Node> currentScreen;

    Engine::Ref<Engine::Node> header;
    bool isHeaderRequested = false;
    bool isHeaderNew = false;
    bool isHeaderWanted = false;
    bool needShowHeader = true; // when a screen closes

    std::vector<std::string> recentPanels; // that may be destroyed, the oldest first
    std::set<std::string> keptPanels;      // that were ever to stay
};

} // namespace Client
