/*
 * Shows tips and built-in dialogs, answers the device's back key and clears panels away when a
 * scene ends. A tip whose panel is not there yet goes through a request, and ShowTip puts it on
 * screen; dialogs are made at once from built-in templates, and those shown by ShowDialog are
 * listed in state.dialogs. ClosePanelByDevice asks what is open in a fixed order of precedence.
 * ClearCameraUI drops the requests first, then ends or hides panels, and at last swaps in a fresh
 * PanelState that keeps what outlives the scene.
 */
#include "client/base/Services.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/records/BattleTypes.h"
#include "client/records/FunctionRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/CheckUpdatePanel.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/PanelLoadingCircle.h"
#include "client/ui/panels/PanelScripts.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/PanelTexts.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Log.h"
#include "engine/io/Resources.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

namespace Client
{

using Engine::Node;
using TavGamePlay::BattleTypes;
using TavGameUI::TemplatePanel;

namespace
{

constexpr const char* TextTips = "TextTipsPanel";
constexpr const char* ConfirmCancel = "ConfirmCancelPanel";
constexpr const char* LoadingScreen = "LoadingScenePanel";

Node* MakeDialog(const std::string& path)
{
    const auto source = Engine::Resources::Load<Engine::Template>("TavPrefabs/UI/Windows/" + path);
    if (!source)
    {
        Engine::Log::Error("there is no built-in panel " + path);
        return nullptr;
    }
    // Made inactive, so the texts are localized before anything can be seen. The caller has to
    // show or activate the dialog.
    Node& dialog = source->InstantiateInactive(Services::scenePanels.Get());
    Localize(dialog);
    return &dialog;
}

/// The behaviour of a new dialog, once it is shown.
TemplatePanel* ShowDialog(const std::string& path, const UIManager::Values& parameters)
{
    Node* const dialog = MakeDialog(path);
    auto* behaviour = dialog != nullptr ? dialog->Get<TemplatePanel>() : nullptr;
    if (behaviour != nullptr)
    {
        try
        {
            // Show runs before the dialog is entered in state.dialogs, so one that throws can be
            // destroyed without leaving an entry there.
            behaviour->Show(AssetUnloadMode::Normal, parameters);
        }
        catch (...)
        {
            dialog->Destroy(); // the caller hears why
            throw;
        }
        // Dialogs that are gone are swept out here, so the list does not grow with every one ever
        // shown. Adding at the end keeps the newest last, which ClosePanelByDevice relies on when
        // it searches backwards.
        std::erase_if(UIManager::state.dialogs, [](const auto& former) { return !former; });
        UIManager::state.dialogs.emplace_back(behaviour);
    }
    return behaviour;
}

std::vector<Node*> ChildrenOf(const Engine::Ref<Node>& container)
{
    // A missing container counts as an empty one, so the loops that use this need no check of
    // their own.
    return container ? container->GetChildren() : std::vector<Node*>();
}

std::string Describe(const char* key)
{
    return DescriptionFormatter::GetInstance().DescFormat(key);
}

BattleTypes GetBattleType()
{
    return BattleTerms::Get().type;
}

/// The circle keeps fingers off what lies below until then.
bool IsPanelComing()
{
    const auto* circle = UIManager::Instance ? UIManager::Instance->PanelLoadingCircle.Get() : nullptr;
    // A request counts only while the circle waits for it; one that loads without the circle does
    // not hold up the back key.
    return circle != nullptr &&
           std::ranges::any_of(UIManager::state.requests, [circle](const PanelRequest& request)
                               { return circle->IsWaiting(request.GetWaiter()); });
}

} // namespace

// Tips

void UIManager::ShowTipPanel(const std::string& name, const Values& parameters)
{
    const auto record = StaticConfigManager::GetInstance().GetPanelItemByName(name);
    if (name != TextTips)
    {
        PanelScripts::CloseWeakGuideHint();
    }
    Request request{.kind = PanelKind::Tip, .name = name, .parameters = parameters};
    // A panel that exists is shown at once, a request under way only gets the new parameters, and
    // otherwise a new load begins. Asking for "a" and then "b" while the panel loads thus shows
    // one tip, with "b".
    if (Node* there = FindPanel(name))
    {
        ShowTip(request, *there);
    }
    else if (const auto waiting = FindRequest(name, request.kind); waiting != state.requests.end())
    {
        waiting->parameters = parameters;
    }
    else
    {
        Load(Enter(std::move(request)));
    }
}

void UIManager::ShowTextTip(const std::string& text)
{
    ShowTipPanel(TextTips, {Engine::ToValue(text)});
}

void UIManager::ShowTip(const Request& request, Node& panel)
{
    // Only a fresh copy is moved to the origin and entered in the dictionary; a panel shown again
    // keeps its position.
    if (request.isNew)
    {
        panel.SetLocalPosition(Engine::Vector3(0));
        state.InstantiatedPanelDic[request.name] = panel;
    }
    state.TipPanelDic[request.name] = panel;
    panel.SetActive(true);
    PanelScripts::Show(request.name, panel, request.isNew, request.parameters);
    PlayShowPanelAudio(*StaticConfigManager::GetInstance().GetPanelItemByName(request.name));
}

void UIManager::CloseTipPanel(const std::string& name)
{
    // A tip that still loads has no panel to hide, so its request is cancelled, or it would appear
    // after it was closed. A panel that is there is only hidden below and stays in
    // InstantiatedPanelDic for the next ShowTipPanel.
    Cancel(name);
    if (Node* panel = FindPanel(name))
    {
        panel->SetActive(false);
        PlayClosePanelAudio(*StaticConfigManager::GetInstance().GetPanelItemByName(name));
        PanelScripts::Close(name);
        state.TipPanelDic.erase(name);
    }
}

bool UIManager::IsTipPanelOpen(const std::string& name)
{
    // A tip counts as open from the moment it is requested, not only once it is on screen.
    return state.TipPanelDic.contains(name) || FindRequest(name, PanelKind::Tip) != state.requests.end();
}

void UIManager::CloseAllTipPanels()
{
    // The dictionary is emptied before the loop, so a script that opens or closes tips during
    // Close cannot disturb the iteration. Requests for tips that still load are not cancelled
    // here.
    for (const auto& [name, panel] : std::exchange(state.TipPanelDic, {}))
    {
        if (panel)
        {
            panel->SetActive(false);
        }
        PanelScripts::Close(name);
    }
}

bool UIManager::IsWindowOpen()
{
    // What makes a panel a window is a child named "Veil"; hidden panels do not count.
    return std::ranges::any_of(state.InstantiatedPanelDic,
                               [](const auto& entry)
                               {
                                   const auto& panel = entry.second;
                                   return panel && panel->IsActive() && panel->FindChild("Veil") != nullptr;
                               });
}

// Dialogs

void UIManager::Ask(const Question& question)
{
    ShowConfirCancelPanel(question.ToValues());
}

void UIManager::ShowConfirCancelPanel(const Values& parameters)
{
    // The dialog is made once, entered under its name and shown again from there. If making it
    // fails, nothing is entered and the next call tries anew.
    if (Node* dialog = FindPanel(ConfirmCancel))
    {
        dialog->Get<TemplatePanel>()->Show(AssetUnloadMode::Normal, parameters);
    }
    else if (const auto* made = ShowDialog("Generic/ConfirmCancelPanel", parameters))
    {
        state.InstantiatedPanelDic[ConfirmCancel] = made->GetNode();
    }
}

void UIManager::WithdrawQuestions()
{
    if (Node* dialog = FindPanel(ConfirmCancel))
    {
        dialog->Get<ConfirmCancelPanel>()->Withdraw();
    }
}

void UIManager::ShowStopServicePanel(const std::string& info)
{
    const Values parameters{Engine::ToValue(info)};
    if (Node* notice = FindPanel("StopServicesPanel"))
    {
        notice->Get<TemplatePanel>()->Show(AssetUnloadMode::Normal, parameters);
    }
    else if (const auto* made = ShowDialog("Update/StopServicesPanel", parameters))
    {
        state.InstantiatedPanelDic["StopServicesPanel"] = made->GetNode();
    }
}

CheckUpdatePanel* UIManager::ShowCheckUpdatePanel(const Values& parameters)
{
    return dynamic_cast<CheckUpdatePanel*>(ShowDialog("Update/CheckUpdatePanel", parameters));
}

void UIManager::ShowUpdatePanel(const Values& parameters)
{
    ShowDialog("Update/UpdatePanel", parameters);
}

void UIManager::ShowVersionCheckPanel(const Values& parameters)
{
    ShowDialog("Update/VersionCheckPanel", parameters);
}

void UIManager::ShowDebugUpdatePanel(const Values& parameters)
{
    ShowDialog("Update/DebugUpdatePanel", parameters);
}

void UIManager::ShowSwitchNetworkPanel()
{
    // This goes past ShowDialog, so the panel has to be activated here and is not entered in
    // state.dialogs, where the back key looks.
    if (Node* panel = MakeDialog("SwitchNetworkPanel/SwitchNetworkPanel"))
    {
        panel->SetActive(true);
    }
}

void UIManager::ShowPanelLoadingCircle(bool isRequest, const std::string& who, bool keepsFingersOff)
{
    // Without a manager or a circle the call does nothing. HidePanelLoadingCircle has to be given
    // the same name to end this wait.
    if (Instance && Instance->PanelLoadingCircle)
    {
        Instance->PanelLoadingCircle->Begin(who, isRequest, keepsFingersOff);
    }
}

void UIManager::HidePanelLoadingCircle(const std::string& who)
{
    if (Instance && Instance->PanelLoadingCircle)
    {
        Instance->PanelLoadingCircle->End(who);
    }
}

// The device's back key

void UIManager::ClosePanelByDevice()
{
    // An active loading screen swallows the key, so nothing behind it can be closed.
    if (const Node* loading = FindPanel(LoadingScreen); loading != nullptr && loading->IsActive())
    {
        return;
    }
    for (Node* over : ChildrenOf(Services::uiCamera)) // what a phone itself would show over the game
    {
        if (auto* question = over->IsActive() ? over->Get<ConfirmCancelPanel>() : nullptr)
        {
            question->OnClosePanelByDevice();
            return;
        }
    }
    // During a guide the key only brings up a text; the dialogs, tips and panels below are not
    // asked.
    if (CoreBindLua::GetInstance().IsInGuide())
    {
        ShowTipPanel(TextTips, {Engine::ToValue(Describe("panel_can_not_back"))});
        return;
    }
    const auto isOpen = [](const Engine::Ref<TemplatePanel>& dialog)
    { return dialog && dialog->GetNode().IsActive(); };
    // Searched from the back, so of several open dialogs the one made last answers and the others
    // stay.
    const auto dialog = std::find_if(state.dialogs.rbegin(), state.dialogs.rend(), isOpen);
    if (dialog != state.dialogs.rend())
    {
        (*dialog)->OnClosePanelByDevice();
        return;
    }
    bool isAnswered = false;
    for (const auto& [name, panel] : PanelState::Nodes(state.TipPanelDic))
    {
        // Without an answer from the script, the tip is closed and the key counts as used, while
        // false lets the key through. If one tip gives no answer and another gives false, the
        // first closes and the key goes no further. If the only tip gives false, the panels below
        // get their turn.
        const std::optional<bool> answer = PanelScripts::AnswerBackKey(name);
        if (!answer)
        {
            CloseTipPanel(name);
        }
        isAnswered |= answer.value_or(true);
    }
    // A panel on its way also stops the key, or the press would close the panel beneath it just
    // before the new one appears.
    if (isAnswered || IsPanelComing())
    {
        return;
    }
    // The battle's main panel is asked only when the stack is empty, so in a battle the key first
    // works through the panels on top.
    if (state.ShowingPanelStack->Count() > 0)
    {
        PanelScripts::CloseByDevice(state.ShowingPanelStack->Peek());
    }
    else if (TemplatePanel* battle =
                 GetBattleType() != BattleTypes::None ? GetUI(PanelName::BattleMainUI) : nullptr)
    {
        battle->OnClosePanelByDevice();
    }
}

void UIManager::ExitGameByDevice()
{
    Ask({.text = Describe("ExitGame_DoubleBackClick"), .confirm = &ExitGame, .isOnTop = true});
}

void UIManager::ExitGame()
{
    Engine::World::Quit();
}

// The end of a scene

namespace
{

void EndPanel(Node& panel)
{
    // The scripts are called only if Lua did start. Close comes before Unload, and both come
    // before the node is destroyed.
    const bool areScriptsThere = CoreBindLua::GetInstance().IsLuaStartupSuccess;
    const std::string name = panel.GetName();
    if (areScriptsThere && panel.IsActive())
    {
        PanelScripts::Close(name);
    }
    if (areScriptsThere)
    {
        PanelScripts::Unload(name);
    }
    UIManager::state.InstantiatedPanelDic.erase(name);
    panel.Destroy();
}

} // namespace

void UIManager::EndScriptPanels()
{
    for (Node* panel : ChildrenOf(Services::scenePanels))
    {
        // Only panels that are entered in the dictionary and have no TemplatePanel go, so dialogs
        // with a behaviour in C++ stay.
        if (state.InstantiatedPanelDic.contains(panel->GetName()) && panel->Get<TemplatePanel>() == nullptr)
        {
            EndPanel(*panel);
        }
    }
    for (Node* panel : ChildrenOf(Services::keptPanels))
    {
        if (panel->GetName() != LoadingScreen)
        {
            EndPanel(*panel);
        }
    }
}

void PanelState::DropRequests()
{
    // The list is empty before the circle is told anything. Each waiter has to be ended, or the
    // circle would go on waiting for a panel whose request is gone.
    for (const PanelRequest& request : std::exchange(requests, {}))
    {
        UIManager::HidePanelLoadingCircle(request.GetWaiter());
    }
}

void UIManager::ClearCameraUI(bool isForceDestroy)
{
    state.DropRequests();
    for (Node* panel : ChildrenOf(Services::scenePanels))
    {
        const auto* dialog = panel->Get<ConfirmCancelPanel>();
        // Without force, a question that must be answered survives the change of scene; the other
        // panels here are ended.
        if (isForceDestroy || dialog == nullptr || !dialog->MustBeAnswered())
        {
            EndPanel(*panel);
        }
    }
    for (Node* panel : ChildrenOf(Services::keptPanels))
    {
        const std::string& name = panel->GetName();
        // In a battle and without force, the two battle loading panels stay as they are, neither
        // hidden nor destroyed. With force they go like the rest, and only LoadingScenePanel is
        // spared.
        const bool isLoadingScreen =
            name == LoadingScreen ||
            (!isForceDestroy && GetBattleType() != BattleTypes::None &&
             (name == "MultiPlayersLoadingPanel" || name == "RankingBattleLoadingPanel"));
        if (isLoadingScreen)
        {
            continue;
        }
        if (isForceDestroy)
        {
            EndPanel(*panel);
        }
        else
        {
            // Hidden but not destroyed, the panel keeps its entry in InstantiatedPanelDic, so
            // FindPanel has something to find when it is wanted again.
            panel->SetActive(false);
        }
    }

    // What is not carried over below falls back to its default, such as TipPanelDic and
    // recentPanels. A new field that has to outlive the scene needs its own line here.
    PanelState next;
    next.ShowingPanelStack = state.ShowingPanelStack; // scripts may hold it
    next.ShowingPanelStack->Clear();
    next.InstantiatedPanelDic = std::move(state.InstantiatedPanelDic);
    next.keptPanels = std::move(state.keptPanels);
    next.dialogs = std::move(state.dialogs); // what must be answered is still there
    next.lastRequest = state.lastRequest;
    next.header = state.header;
    next.isHeaderRequested = state.isHeaderRequested;
    next.isHeaderNew = state.isHeaderNew;
    state = std::move(next);
}

} // namespace Client
