/*
 * Loads, shows, stacks and closes panels out of one static state. A request for a panel that must
 * load enters a list under its own id, and OnLoaded passes it on by kind: code panels and tips at
 * once, screens through ShowReadyScreens, which keeps them in the order they were asked for. A
 * screen that needs the header's room is also held until OnHeaderHideCompleted. Closings that were
 * put off run in CheckWaitingClosedPanel, just before the next panel appears. Answers may come at
 * once or after a request was cancelled, so callbacks look it up again by id.
 */
#include "client/ui/panels/UIManager.h"
#include "client/base/Services.h"
#include "client/records/FunctionRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "client/services/Audio.h"
#include "client/ui/home/MainSceneUI.h"
#include "client/ui/panels/CheckUpdatePanel.h"
#include "client/ui/panels/PanelLoadingCircle.h"
#include "client/ui/panels/PanelScripts.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Panel.h"

namespace Client
{

using Engine::Node;
using TavGameUI::TemplatePanel;
using TavRender::LumoplayRenderMasterControlAgent;

namespace
{

constexpr const char* HeaderName = "MainScenePanel";

/// These stand where the header is, though they leave the rest of the screen free.
constexpr std::string_view PanelsInPlaceOfHeader[] = {"HeroDisplayPanel", "HeroInfoPanelNew"};

// The described enumerators double as panel names, so a value that is missing from DESCRIBE_ENUM
// below throws here.
std::string GetName(PanelName panel)
{
    for (const auto& [name, value] : Engine::FindClass<PanelName>()->GetEnumerators())
    {
        if (value == static_cast<int>(panel))
        {
            return name;
        }
    }
    throw std::out_of_range("there is no such panel");
}

std::shared_ptr<const PanelItem> GetRecord(const std::string& name)
{
    return StaticConfigManager::GetInstance().GetPanelItemByName(name);
}

bool NeedsHeaderAway(const PanelItem& record)
{
    // A panel with a 3D part of its own sends the header away too, though CoverScene stops drawing
    // the scene for full-screen panels alone.
    return record.IsFullScreen || !record.ScenePath.empty();
}

void SetEnvironment(bool on)
{
    if (auto* home = Services::mainScene ? Services::mainScene->Get<MainSceneUI>() : nullptr)
    {
        home->SetEnvironmentState(on);
    }
}

/// Before the panel has faded in, the player would see black behind it.
Engine::Routine HideSceneBehind(Engine::Ref<Node> panel, bool isScreen)
{
    // The panel is a parameter by value, so the coroutine holds its own copy across the frames. It
    // is asked anew after the wait: a panel closed or destroyed during its fade must not leave the
    // scene switched off.
    const auto isThere = [&panel] { return panel && panel->IsActive(); };
    const auto isComing = [&panel]
    {
        const auto* area = panel->Get<Engine::Area>();
        // A panel without an Area counts as faded in, and the scene goes off without a wait.
        return area != nullptr && area->GetAlpha() < 1;
    };
    while (isThere() && isComing())
    {
        co_await Engine::NextFrame();
    }
    if (isThere())
    {
        LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(false);
    }
    if (isThere() && isScreen)
    {
        SetEnvironment(false);
    }
}

void CoverScene(const PanelItem& record, const Engine::Ref<Node>& panel, bool isScreen)
{
    if (record.IsFullScreen && UIManager::Instance)
    {
        UIManager::Instance->StartRoutine(HideSceneBehind(panel, isScreen), "hide the scene");
    }
}

} // namespace

PanelState UIManager::state;

void UIManager::OnCreated()
{
    Instance = this;
}

void UIManager::OnDestroyed()
{
    state = {};
}

Node* UIManager::FindPanel(const std::string& name)
{
    const auto found = state.InstantiatedPanelDic.find(name);
    // Null stands both for no entry and for an entry whose reference is empty.
    return found != state.InstantiatedPanelDic.end() ? found->second.Get() : nullptr;
}

TemplatePanel* UIManager::GetUI(PanelName panel)
{
    const Node* node = FindPanel(GetName(panel));
    // Also null for a panel that is there but has no TemplatePanel.
    return node != nullptr ? node->Get<TemplatePanel>() : nullptr;
}

// Showing

void UIManager::ShowUIPanel(PanelName panel, std::function<void()> shown, AssetUnloadMode unloadMode,
                            const Values& parameters)
{
    const std::string name = GetName(panel);
    const auto record = GetRecord(name);
    PanelScripts::CloseWeakGuideHint();
    if (unloadMode == AssetUnloadMode::Normal)
    {
        RefreshPanelLimitState(name);
    }
    if (NeedsHeaderAway(*record))
    {
        HideHeader();
    }
    Request request{.kind = PanelKind::Code,
                    .name = name,
                    .unloadMode = unloadMode,
                    .parameters = parameters,
                    .shown = {std::move(shown)}};
    // A panel that is there needs no request: its 3D part is loaded if need be, then it is filled
    // again with the new parameters.
    if (FindPanel(name) != nullptr)
    {
        const auto loaded = [request]
        {
            // Looked up again by name, since the panel may have gone while its 3D part loaded.
            if (Node* there = FindPanel(request.name))
            {
                ShowCodePanel(request, *there);
            }
        };
        LoadScenePart(name, unloadMode, loaded);
        return;
    }
    if (const auto waiting = FindRequest(name, request.kind); waiting != state.requests.end())
    {
        // Parameters are replaced, callbacks are collected. Asked for with A and then with B
        // during one load, the panel is shown once, with B, and both callbacks run.
        waiting->parameters = parameters;
        waiting->shown.push_back(std::move(request.shown.front()));
        return;
    }
    // The waiter is read before the next line moves the request away.
    ShowPanelLoadingCircle(false, request.GetWaiter());
    Load(Enter(std::move(request)));
}

void UIManager::ShowCodePanel(const Request& request, Node& panel)
{
    auto* behaviour = panel.Get<TemplatePanel>();
    if (behaviour == nullptr)
    {
        Engine::Log::Error(Engine::Concat("the panel ", request.name, " has no TemplatePanel"));
        return;
    }
    // Closings that were put off go first: one may name this very panel, and after Show it would
    // switch the panel off again.
    CheckWaitingClosedPanel();
    const auto record = GetRecord(request.name);
    // Registered before Show, so that GetUI finds the panel from within OnShowCompleted and from
    // the callbacks.
    state.InstantiatedPanelDic[request.name] = panel;
    behaviour->PanelName =
        static_cast<PanelName>(*Engine::FindClass<PanelName>()->FindEnumerator(request.name));
    behaviour->Show(request.unloadMode, request.parameters);
    PlayShowPanelAudio(*record);
    CoverScene(*record, panel, false);
    for (const auto& shown : request.shown)
    {
        // A caller who gave no callback still left an empty function in the list, and calling that
        // would throw.
        if (shown)
        {
            shown();
        }
    }
}

void UIManager::ShowUIPanel(const std::string& name, bool canBeDestroyed, const Values& parameters)
{
    ShowScreen(name, canBeDestroyed, true, false, parameters);
}

void UIManager::ShowUIPanelNotPushStack(const std::string& name, bool canBeDestroyed, bool needPushStack,
                                        const Values& parameters)
{
    ShowScreen(name, canBeDestroyed, needPushStack, false, parameters);
}

void UIManager::ShowScreen(const std::string& name, bool canBeDestroyed, bool isPushed, bool isSilent,
                           const Values& parameters)
{
    const auto record = GetRecord(name);
    // Says that the screen is wanted. If it is false again by the time the load ends,
    // ShowReadyScreens gives the screen up instead of showing it.
    state.PanelShowingState[name] = true;
    PanelScripts::CloseWeakGuideHint();
    if (!canBeDestroyed) // also one that was loaded for a while: a fight's end does so with the map
    {
        state.keptPanels.insert(name);
        std::erase(state.recentPanels, name);
    }
    else if (!state.keptPanels.contains(name)) // one that is to stay does, whoever asks
    {
        RefreshPanelLimitState(name);
    }
    auto request = FindRequest(name, PanelKind::Screen);
    const bool isKnown = request != state.requests.end();
    if (!isKnown)
    {
        Enter({.name = name,
               .unloadMode = canBeDestroyed ? AssetUnloadMode::Normal : AssetUnloadMode::Resident});
        // Enter appends, so the new request is the last one.
        request = std::prev(state.requests.end());
    }
    request->parameters = parameters;
    request->isPushed = isPushed;
    request->isSilent = isSilent;
    // The latest wish comes last and so ends up on top. With A and B in line, asking for A again
    // makes the order B, A. Splicing moves the element itself, so the iterator stays valid.
    state.requests.splice(state.requests.end(), state.requests, request);
    if (!request->isWaitingForHeader &&
        (NeedsHeaderAway(*record) ||
         std::ranges::find(PanelsInPlaceOfHeader, name) != std::end(PanelsInPlaceOfHeader)))
    {
        request->isWaitingForHeader = state.header && state.header->IsActive(); // the answer may come at once
        const int id = request->id;
        HideHeader();
        // HideHeader can run through to ShowReadyScreens, which erases what it shows, so the
        // iterator may no longer be valid. If the id is gone, the request has been dealt with and
        // nothing is left to do here.
        request = std::ranges::find(state.requests, id, &Request::id);
        if (request == state.requests.end())
        {
            return;
        }
    }
    ShowPanelLoadingCircle(false, request->GetWaiter());
    if (isKnown)
    {
        // Its load already runs or is done, so no second one starts. The line may move, though: if
        // A was still loading in front of a finished B, asking for A again puts B first, and B can
        // appear now.
        ShowReadyScreens();
    }
    else if (FindPanel(name) == nullptr)
    {
        Load(*request);
    }
    else
    {
        // The panel is there and only its 3D part may have to load. The request keeps its place in
        // line meanwhile. It is found again by id because it may have been cancelled, and the
        // panel by name because it may be gone; a null then leads to GiveUp.
        const auto loaded = [id = request->id]
        {
            const auto wanted = std::ranges::find(state.requests, id, &Request::id);
            if (wanted != state.requests.end())
            {
                OnLoaded(wanted, FindPanel(wanted->name));
            }
        };
        LoadScenePart(name, request->unloadMode, loaded);
    }
}

UIManager::Request& UIManager::Enter(Request request)
{
    // A name can be asked for, cancelled and asked for again while the first load still runs. The
    // id tells the two requests apart.
    request.id = ++state.lastRequest;
    // Elements of a list don't move when others come or go, so this reference holds until the
    // request itself is erased.
    return state.requests.emplace_back(std::move(request));
}

std::list<PanelRequest>::iterator UIManager::FindRequest(const std::string& name, PanelKind kind)
{
    // The kind counts as well: a screen and a code panel of one name are separate requests.
    return std::ranges::find_if(state.requests, [&](const Request& request)
                                { return request.name == name && request.kind == kind; });
}

void UIManager::Load(const Request& request)
{
    // Copies, not a reference: the request may have left the list before the load ends.
    const auto loaded = [id = request.id, name = request.name, unloadMode = request.unloadMode](Node* panel)
    {
        const auto wanted = std::ranges::find(state.requests, id, &Request::id);
        Node* const there = FindPanel(name);
        // The new copy is superfluous when its request was cancelled, or when a panel of that name
        // was registered meanwhile. In the second case the request gets the registered panel and
        // isn't new. A failed load comes as null: there is nothing to discard, and OnLoaded gets
        // the null.
        if (panel != nullptr && (wanted == state.requests.end() || there != nullptr))
        {
            Discard(*panel, unloadMode);
        }
        if (wanted != state.requests.end())
        {
            wanted->isNew = there == nullptr;
            OnLoaded(wanted, there != nullptr ? there : panel);
        }
    };
    InstantiatePanel(request.name, request.unloadMode, loaded);
}

void UIManager::OnLoaded(std::list<PanelRequest>::iterator request, Node* panel)
{
    request->panel = panel;
    request->isReady = true;
    // A screen isn't shown right here, because others that were asked for earlier may still be
    // loading.
    if (request->kind == PanelKind::Screen)
    {
        ShowReadyScreens();
        return;
    }
    // Taken off the list before it is shown. A closing that was put off for the same name runs
    // during the show, and its Cancel must not find this request.
    const Request taken = std::move(*request);
    state.requests.erase(request);
    HidePanelLoadingCircle(taken.GetWaiter());
    if (panel == nullptr)
    {
        GiveUp(taken);
    }
    else if (taken.kind == PanelKind::Code)
    {
        ShowCodePanel(taken, *panel);
    }
    else
    {
        ShowTip(taken, *panel);
    }
}

void UIManager::ShowReadyScreens()
{
    for (;;)
    {
        // Just the first screen in line is looked at, and it holds up those behind it. With A
        // loading and B ready nothing happens; once A is there, A is shown and then B. The search
        // starts over after each one, since showing a panel can change the list.
        const auto next = std::ranges::find(state.requests, PanelKind::Screen, &Request::kind);
        if (next == state.requests.end() || !next->isReady || next->isWaitingForHeader)
        {
            return;
        }
        // Off the list first, for the same reason as in OnLoaded: a closing by this name would
        // otherwise cancel the screen that is about to appear.
        const Request request = std::move(*next);
        state.requests.erase(next);
        // Scripts may have taken their word back.
        if (request.panel && state.PanelShowingState[request.name])
        {
            DoPanelShowCompletedJob(request);
        }
        else
        {
            // A failed load ends here too, as its panel is null.
            GiveUp(request);
        }
    }
}

void UIManager::DoPanelShowCompletedJob(const Request& request)
{
    const std::string& name = request.name;
    const auto record = GetRecord(name);
    CheckWaitingClosedPanel(); // which may have been this very panel
    // Set again after the closings above: DoClosePaneljob turns this flag off and empties
    // currentScreen, whichever panel it closes.
    state.PanelShowingState[name] = true;
    HidePanelLoadingCircle(request.GetWaiter());
    state.DarkAreaDesc = record->DarkAreaDesc;
    state.currentScreen = request.panel;
    request.panel->SetActive(true);
    // A screen that isn't pushed is no stop on the way back. CloseUIPanel then finds it through
    // currentScreen.
    if (request.isPushed)
    {
        state.ShowingPanelStack->Push(name);
    }
    if (request.isNew)
    {
        // From here on FindPanel knows the new copy, so it can be found while PanelScripts::Show
        // runs.
        state.InstantiatedPanelDic[name] = request.panel;
    }
    else
    {
        PanelScripts::Refresh(name);
    }
    // Asked again, because the calls since the first check may have ended the panel.
    if (request.panel)
    {
        PanelScripts::Show(name, *request.panel, request.isNew, request.parameters);
    }
    if (!request.isSilent)
    {
        PlayShowPanelAudio(*record);
    }
    CoverScene(*record, request.panel, true);
    // GiveUp ends the wait as well, so it is over whether the screen came or not.
    TavDaemon::LevelFinishedLoading::EndPanelWait();
}

/// Leaves the player where he was: no circle, no copy, and the header if it went away for nothing.
void UIManager::GiveUp(const Request& request)
{
    HidePanelLoadingCircle(request.GetWaiter());
    // A new copy isn't registered yet, and nobody else would discard it. A panel that was
    // registered before stays. If the request is cancelled while it still loads, there is no copy
    // here, and the callback in Load discards it on arrival.
    if (request.isNew)
    {
        std::erase(state.recentPanels, request.name);
        if (request.panel)
        {
            Discard(*request.panel, request.unloadMode);
        }
    }
    if (request.kind == PanelKind::Screen)
    {
        state.PanelShowingState[request.name] = false;
        // The own flag is off by now and doesn't count. The player goes home when no other screen
        // is both wanted and active; with one still open, the header stays away.
        const bool isScreenOpen =
            std::ranges::any_of(state.PanelShowingState,
                                [](const auto& entry)
                                {
                                    const Node* panel = FindPanel(entry.first);
                                    return entry.second && panel != nullptr && panel->IsActive();
                                });
        if (!isScreenOpen)
        {
            GoHome();
        }
        TavDaemon::LevelFinishedLoading::EndPanelWait();
    }
}

/// Of what still loads. False when there is nothing of that name.
bool UIManager::Cancel(const std::string& name)
{
    // Collected first and given up afterwards: GiveUp may lead home and to the scripts, which can
    // change the list of requests during the walk.
    std::list<Request> cancelled;
    for (auto request = state.requests.begin(); request != state.requests.end();)
    {
        // Taken before the splice, after which the element belongs to the other list.
        const auto next = std::next(request);
        // The kind isn't asked: whatever loads under this name goes.
        if (request->name == name)
        {
            cancelled.splice(cancelled.end(), state.requests, request);
        }
        request = next;
    }
    for (const Request& request : cancelled)
    {
        GiveUp(request);
    }
    return !cancelled.empty();
}

// Closing and going back

bool UIManager::IsScreenOpen(const std::string& name)
{
    const Node* const panel = FindPanel(name);
    return (panel != nullptr && panel->IsActive()) ||
           FindRequest(name, PanelKind::Screen) != state.requests.end();
}

void UIManager::ClearPanelStack()
{
    state.ShowingPanelStack->Clear();
}

void UIManager::DoClosePaneljob(const std::string& name, bool clearStack)
{
    const auto record = GetRecord(name);
    if (Node* panel = FindPanel(name))
    {
        panel->SetActive(false);
    }
    if (clearStack)
    {
        ClearPanelStack();
    }
    PlayClosePanelAudio(*record);
    // Done at each close. If a full-screen panel follows, CoverScene stops the drawing again.
    EnableSceneContentRendering();
    PanelScripts::Close(name);
    // Looked up without the index operator, so that closing a panel that was never shown as a
    // screen adds no entry.
    if (const auto showing = state.PanelShowingState.find(name); showing != state.PanelShowingState.end())
    {
        showing->second = false;
    }
    // Emptied even when the closed panel wasn't the current one; CloseAllScreens therefore puts it
    // back.
    state.currentScreen = nullptr;
}

void UIManager::CloseUIPanel(bool clearStack, bool waitingNextPanel)
{
    PanelScripts::CloseWeakGuideHint();
    // A close without a name means whatever is on top when it runs. One of them is enough, and a
    // new call replaces the one that waits.
    std::erase_if(state.laterCloses, [](const PanelState::LaterClose& close) { return !close.name; });
    if (waitingNextPanel)
    {
        // In front of the named ones, because it looks for its panel only when it runs. A named
        // close before it would empty currentScreen, and a screen that isn't on the stack would no
        // longer be found.
        state.laterCloses.insert(state.laterCloses.begin(), {std::nullopt, clearStack});
        return;
    }
    const auto& stack = *state.ShowingPanelStack;
    std::string name;
    // A current screen that isn't on the stack comes first, else the top of the stack. With A and
    // B stacked and C shown without a push, C is closed; with B current, B is. The stack keeps its
    // names unless clearStack is set.
    if (state.currentScreen && !stack.IsInStack(state.currentScreen->GetName()))
    {
        name = state.currentScreen->GetName();
    }
    else if (stack.Count() > 0)
    {
        name = stack.Peek();
    }
    if (!name.empty())
    {
        DoClosePaneljob(name, clearStack);
        if (const auto part = state.Scene3DPanels.find(name);
            part != state.Scene3DPanels.end() && part->second)
        {
            part->second->SetActive(false);
        }
    }
    GoHomeAfterClose(clearStack);
}

void UIManager::CloseUIPanelByName(const std::string& name, bool clearStack, bool waitingNextPanel)
{
    // What still loads is dropped at once, even with waitingNextPanel. The stack is cleared here
    // because the method may return before DoClosePaneljob could do it.
    if (Cancel(name) && clearStack)
    {
        ClearPanelStack();
    }
    if (FindPanel(name) == nullptr)
    {
        return;
    }
    PanelScripts::CloseWeakGuideHint();
    // A close of the same panel that still waits is replaced, so it doesn't run a second time.
    std::erase_if(state.laterCloses,
                  [&name](const PanelState::LaterClose& close) { return close.name == name; });
    if (waitingNextPanel)
    {
        state.laterCloses.push_back({name, clearStack});
        return;
    }
    DoClosePaneljob(name, clearStack);
    GoHomeAfterClose(clearStack);
}

void UIManager::CloseAllScreens()
{
    // The current screen is left for the end. With A open below B, the loop closes A, and
    // CloseUIPanel then closes B, clears the stack and goes home. For that, currentScreen has to
    // be restored after the loop.
    const Engine::Ref<Node> shown = state.currentScreen;
    for (const auto& [name, isWanted] : std::map(state.PanelShowingState)) // each close changes it
    {
        Cancel(name);
        const Node* const panel = FindPanel(name);
        if (isWanted && panel != nullptr && panel->IsActive() && panel != shown.Get())
        {
            DoClosePaneljob(name, false);
        }
    }
    state.currentScreen = shown;
    CloseUIPanel(true, false);
}

void UIManager::CheckWaitingClosedPanel()
{
    // The list is taken out before the walk, because both close methods change laterCloses
    // themselves.
    for (const PanelState::LaterClose& close : std::exchange(state.laterCloses, {}))
    {
        // Reset for each close: one with clearStack goes home, which sets it to true, and the next
        // would then bring the header back although a panel is about to appear.
        state.needShowHeader = false;
        if (close.name)
        {
            CloseUIPanelByName(*close.name, close.clearStack, false);
        }
        else
        {
            CloseUIPanel(close.clearStack, false);
        }
    }
}

/// A panel that gave way to another does not bring the header back, until the player has left them all.
void UIManager::GoHomeAfterClose(bool clearStack)
{
    if (state.needShowHeader || clearStack)
    {
        GoHome();
    }
}

void UIManager::GoHome()
{
    // Without a home scene nothing changes, needShowHeader included.
    if (Services::mainScene)
    {
        state.needShowHeader = true;
        SetEnvironment(true);
        ShowHeader();
    }
}

void UIManager::BackUIPanel()
{
    auto& stack = *state.ShowingPanelStack;
    if (stack.Count() == 0)
    {
        BackUIPanelForNotInStack();
        return;
    }
    PanelScripts::CloseWeakGuideHint();
    // With A and B stacked, B is popped and closed. Then A is popped, shown and pushed again by
    // its show, which leaves A alone on the stack. With B alone the stack is now empty, and the
    // way back leads home.
    DoClosePaneljob(stack.Pop(), false);
    if (stack.Count() == 0)
    {
        GoHome();
        return;
    }
    const std::string name = stack.Pop(); // its show puts it back
    // Silent, so the sound of the close isn't followed by that of a show. The parameters of its
    // first show aren't kept; it gets an empty list.
    ShowScreen(name, !state.keptPanels.contains(name), true, true, {});
}

void UIManager::BackUIPanelForNotInStack()
{
    PanelScripts::CloseWeakGuideHint();
    if (state.ShowingPanelStack->Count() == 0)
    {
        GoHome();
        return;
    }
    const std::string name = state.ShowingPanelStack->Peek();
    // Unlike BackUIPanel this closes nothing: the screen that is being left needs a close of its
    // own.
    ShowUIPanel(name);
}

void UIManager::DisableSceneContentRendering(const std::shared_ptr<const PanelItem>& record)
{
    if (record && record->IsFullScreen)
    {
        // At once, whereas HideSceneBehind waits until the panel has faded in.
        LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(false);
    }
}

void UIManager::EnableSceneContentRendering()
{
    LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(true);
}

// Header

void UIManager::ShowHeader()
{
    // Noted before anything else, so that a load that is still under way knows at its end whether
    // to show the header.
    state.isHeaderWanted = true;
    if (state.header)
    {
        state.header->SetActive(true);
        // True for the first show of a loaded copy, false for later ones.
        PanelScripts::ShowHeader(*state.header, std::exchange(state.isHeaderNew, false));
        return;
    }
    // One load at a time: further calls during it leave just their wish.
    if (std::exchange(state.isHeaderRequested, true))
    {
        return;
    }
    const auto loaded = [](Node* panel)
    {
        // Reset after a failure too, so that the next ShowHeader tries again.
        state.isHeaderRequested = false;
        state.header = panel;
        state.isHeaderNew = true;
        // If HideHeader came during the load, the header is kept but stays off. Otherwise the call
        // below takes the first branch, as the header is set by now.
        if (panel != nullptr && state.isHeaderWanted)
        {
            ShowHeader();
        }
    };
    InstantiatePanel(HeaderName, AssetUnloadMode::Resident, loaded);
}

void UIManager::HideHeader()
{
    state.isHeaderWanted = false;
    // When PanelScripts::HideHeader returns true, the answer is left to a later call of
    // OnHeaderHideCompleted, and screens that wait for the header are held until it comes. When it
    // returns false, the header goes at once.
    if (state.header && state.header->IsActive() && !PanelScripts::HideHeader())
    {
        OnHeaderHideCompleted();
    }
}

void UIManager::OnHeaderHideCompleted()
{
    bool isInTheWay = !state.isHeaderWanted;
    for (Request& request : state.requests)
    {
        // The exchange runs for each request, so all of them are released. One that waited is
        // enough to send the header off, even if ShowHeader was called meanwhile. Without any, a
        // header that was called back stays.
        isInTheWay |= std::exchange(request.isWaitingForHeader, false);
    }
    if (state.header && isInTheWay) // else it was called back meanwhile
    {
        state.isHeaderWanted = false;
        state.header->SetActive(false);
    }
    // The released screens may be loaded already, and no later load would show them.
    ShowReadyScreens();
}

// Sounds

void UIManager::PlayShowPanelAudio(const PanelItem& record)
{
    if (record.NeedShowAudio)
    {
        Audio::PlayEffect(record.ShowAudioId);
    }
}

void UIManager::PlayClosePanelAudio(const PanelItem& record)
{
    if (record.NeedCloseAudio)
    {
        Audio::PlayEffect(record.CloseAudioId);
    }
}

} // namespace Client

// GetName and ShowCodePanel translate by these names, and the panel's record is looked up by the
// same text, so a name here has to match its record.
DESCRIBE_ENUM(Client::PanelName, LevelMap, LoadingScenePanel, CameraControlUI, BattleMainUI, DialogUI,
              BlackScreenUI, LoginUI, PlotSelectorUI, MatchingBattlePanel, CountDownPanel, ConnectionTips,
              UpdatePanel, ConfirmCancelPanel, StoryPanel, VersionCheckPanel, StopServicesPanel,
              DownloadConfigPanel, CheckUpdatePanel)

DESCRIBE(Client::UIManager, Engine::Component)
{
    using Client::AssetUnloadMode;
    using Values = Self::Values;
    Static("Instance", &Self::Instance);
    Static("InstantiatedPanelDic", &Self::state.InstantiatedPanelDic);
    Static("TipPanelDic", &Self::state.TipPanelDic);
    Static("PanelShowingState", &Self::state.PanelShowingState);
    Static("Scene3DPanels", &Self::state.Scene3DPanels);
    Static("ShowingPanelStack", &Self::state.ShowingPanelStack);
    Static("UIDynamicAssets", &Self::state.UIDynamicAssets);
    Static("DarkAreaDesc", &Self::state.DarkAreaDesc);
    StaticProperty(
        "MainSceneUI",
        +[] {
            // Worked out at each read, so it follows the home scene and is null without one.
            return Client::Services::mainScene ? Client::Services::mainScene->Get<Client::MainSceneUI>()
                                               : nullptr;
        });
    Field("CheckPingSignalPanel", &Self::CheckPingSignalPanel);
    Field("PanelLoadingCircle", &Self::PanelLoadingCircle);
    // The template arguments pick one of the two overloads, which share their name in scripts too.
    Static<void, Client::PanelName, std::function<void()>, AssetUnloadMode, const Values&>(
        "ShowUIPanel", &Self::ShowUIPanel);
    Static<void, const std::string&, bool, const Values&>("ShowUIPanel", &Self::ShowUIPanel);
    Static("ShowUIPanelNotPushStack", &Self::ShowUIPanelNotPushStack);
    Static(
        "InstantiatePanel",
        +[](const std::string& name, AssetUnloadMode unloadMode, std::function<void(Engine::Node*)> loaded)
        {
            const auto tell = [loaded](Engine::Node* panel)
            {
                // A script isn't called back when the load fails, and it may leave the callback
                // out.
                if (panel != nullptr && loaded)
                {
                    loaded(panel);
                }
            };
            Self::InstantiatePanel(name, unloadMode, tell);
        });
    Static("GetUI", &Self::GetUI);
    Static("BackUIPanel", &Self::BackUIPanel);
    Static("BackUIPanelForNotInStack", &Self::BackUIPanelForNotInStack);
    Static("CloseUIPanel", &Self::CloseUIPanel);
    Static("CloseUIPanelByName", &Self::CloseUIPanelByName);
    Static("ClearPanelStack", &Self::ClearPanelStack);
    Static("DisableSceneContentRendering", &Self::DisableSceneContentRendering);
    Static("EnableSceneContentRendering", &Self::EnableSceneContentRendering);
    Static("ShowHeader", &Self::ShowHeader);
    Static("HideHeader", &Self::HideHeader);
    Static("OnHeaderHideCompleted", &Self::OnHeaderHideCompleted);
    for (const char* name : {"ShowDock", "HideDock"}) // scripts of older versions call them
    {
        Static(
            name, +[] {});
    }
    Static("RegisterUIDynamicAssets", &Self::RegisterUIDynamicAssets);
    Static("UnloadUIAssetBundleByName", &Self::UnloadUIAssetBundleByName);
    Static("UnloadSingleUIAssetBundle", &Self::UnloadSingleUIAssetBundle);
    Static("ShowTipPanel", &Self::ShowTipPanel);
    Static("CloseTipPanel", &Self::CloseTipPanel);
    Static("CloseAllTipPanels", &Self::CloseAllTipPanels);
    Static("ShowConfirCancelPanel", &Self::ShowConfirCancelPanel);
    Static("ShowStopServicePanel", &Self::ShowStopServicePanel);
    Static("ShowCheckUpdatePanel", &Self::ShowCheckUpdatePanel);
    Static("ShowUpdatePanel", &Self::ShowUpdatePanel);
    Static("ShowVersionCheckPanel", &Self::ShowVersionCheckPanel);
    Static("ShowSwitchNetworkPanel", &Self::ShowSwitchNetworkPanel);
    // The lambdas fill in the default name, so that a script's show and hide mean the same waiter.
    Static(
        "ShowPanelLoadingCircle", +[](bool isRequest) { Self::ShowPanelLoadingCircle(isRequest); });
    Static(
        "HidePanelLoadingCircle", +[] { Self::HidePanelLoadingCircle(); });
    Static("ClosePanelByDevice", &Self::ClosePanelByDevice);
    Static("ExitGameByDevice", &Self::ExitGameByDevice);
    Static("ExitGame", &Self::ExitGame);
    Static("ClearCameraUI", &Self::ClearCameraUI);
    Static("CheckWaitingClosedPanel", &Self::CheckWaitingClosedPanel);
    Static("DoClosePaneljob", &Self::DoClosePaneljob);
    Constant("PANEL_LIMIT_COUNT", static_cast<int>(Self::PANEL_LIMIT_COUNT));
    Static("RefreshPanelLimitState", &Self::RefreshPanelLimitState);
}
