/*
 * Runs the panel manager with C++ functions where the bridge would otherwise call Lua, each of
 * which appends a line to the notes. Panels made in code write to the same list, so it shows the
 * calls of both kinds in their order. The functions keep a pointer to this object, which is why it
 * can't be copied and has to clear them at its end.
 */
#include "tests/support/PanelNotes.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/TemplatePanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

namespace Testing
{

using Client::CoreBindLua;
using Client::UIManager;
using Engine::Value;

namespace
{

class NotedPanel : public TavGameUI::TemplatePanel
{
public:
    void OnShowCompleted(const Values& parameters) override
    {
        TemplatePanel::OnShowCompleted(parameters);
        std::string note = GetNode().GetName();
        for (const Value& value : parameters)
        {
            // Parameters of other kinds are left out: "a", 3 and "b" for the panel Shop give "Shop
            // a b".
            note += value.GetKind() == Engine::Type::Kind::Text ? " " + value.AsText() : "";
        }
        notes->push_back(note);
    }
    void OnClosePanelByDevice() override { notes->push_back("back " + GetNode().GetName()); }
    std::vector<std::string>* notes = nullptr;
};

// The way through ToValue lets the notes be taken by ordinary typed functions, while the bridge
// gets the kind that it holds.
template <class... Arguments>
CoreBindLua::Function Make(const char* name, std::function<void(Arguments...)> function)
{
    return CoreBindLua::Function(name, Engine::ToValue(function).AsFunction());
}

} // namespace

PanelNotes::PanelNotes() : screen(Engine::Node::Create("screen"))
{
    screen.KeepAcrossScenes();
    Client::Services::keptPanels = Engine::Node::Create("kept", &screen);
    Client::Services::scenePanels = Engine::Node::Create("scene", &screen);
    Client::Services::battleManager = screen.Add<TavGamePlay::BattleManager>();
    screen.Add<UIManager>();

    CoreBindLua& bridge = CoreBindLua::GetInstance();
    const auto note = [this](const char* what)
    {
        return Make(what, std::function([this, what = std::string(what)](std::string panel)
                                        { notes.push_back(what + " " + panel); }));
    };
    const auto noteShow =
        [this](std::string panel, Engine::Node*, bool isNew, std::optional<Value::List> parameters)
    {
        // Without a list nothing is added, which tells it from a list that is there but empty.
        const std::string text = parameters ? " " + Value::OfList(*parameters).AsJson().Write() : "";
        notes.push_back("show " + panel + (isNew ? " new" : "") + text);
    };
    bridge.ShowPanelFunc = Make("ShowPanelByName", std::function(noteShow));
    bridge.OnClosePanelFunc = note("close");
    bridge.UnloadPanelFunc = note("unload");
    bridge.OnClosePanelByDeviceFunc = note("back key");
    bridge.HideHeader = Make("HideHeader", std::function(
                                               [this]
                                               {
                                                   notes.push_back("hide header");
                                                   // Usually the header is reported hidden before this
                                                   // call returns. A test that sets isHeaderSlow has to
                                                   // report it itself, and can look at what happens in
                                                   // between.
                                                   if (!isHeaderSlow)
                                                   {
                                                       UIManager::OnHeaderHideCompleted();
                                                   }
                                               }));
}

PanelNotes::~PanelNotes()
{
    CoreBindLua::Shutdown();
    // The bridge is shared by the whole process: a function left in it would write to notes that
    // are gone.
    CoreBindLua& bridge = CoreBindLua::GetInstance();
    for (auto* function : {&bridge.ShowPanelFunc, &bridge.OnClosePanelFunc, &bridge.UnloadPanelFunc,
                           &bridge.OnClosePanelByDeviceFunc, &bridge.HideHeader})
    {
        *function = {};
    }
}

Engine::Node& PanelNotes::AddScriptPanel(const std::string& name)
{
    // Inactive, like a panel that is loaded but not yet shown.
    Engine::Node& panel = Engine::Node::Create(name, Client::Services::scenePanels.Get(), false);
    UIManager::state.InstantiatedPanelDic[name] = panel;
    return panel;
}

Engine::Node& PanelNotes::AddCodePanel(const std::string& name)
{
    Engine::Node& panel = AddScriptPanel(name);
    // Set before the manager can show the panel, as its methods use the pointer without a check.
    panel.Add<NotedPanel>().notes = &notes;
    return panel;
}

} // namespace Testing
