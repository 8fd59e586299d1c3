#pragma once

#include "client/assets/AssetUnloadMode.h"
#include "client/ui/panels/PanelName.h"
#include "engine/core/Describe.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Panel;
}

namespace TavGameUI
{
class PanelLoadingCircle;
class TemplatePanel;
} // namespace TavGameUI

namespace Client
{

class CheckUpdatePanel;
enum class PanelKind;
struct PanelState;
struct PanelRequest;
struct PanelItem;
struct Question;

/// Opens, keeps, stacks and closes the panels of the screen, each by its row in the table "panel".
///
/// Screens are panels that scripts fill: they have a way back (ShowingPanelStack) and give way to each other
/// (CloseUIPanel with `waitingNextPanel`). Panels with a PanelName are filled by a TemplatePanel. Tips lie
/// over either. The header is the home scene's own panel; a screen that needs its room waits until scripts
/// have moved it away.
///
/// A panel that is asked for while it loads is loaded once and gets the latest parameters; one that is closed
/// while it loads never appears.
class UIManager : public Engine::Component
{
    DESCRIBED;

public:
    using Values = Engine::Value::List;

    static inline Engine::Ref<UIManager> Instance;

    /// `shown` runs once the panel is there. One that cannot be destroyed outlives its scene.
    static void ShowUIPanel(PanelName panel, std::function<void()> shown = {},
                            AssetUnloadMode unloadMode = AssetUnloadMode::Normal,
                            const Values& parameters = {});
    static void ShowUIPanel(const std::string& name, bool canBeDestroyed = true,
                            const Values& parameters = {});
    static void ShowUIPanelNotPushStack(const std::string& name, bool canBeDestroyed, bool needPushStack,
                                        const Values& parameters);
    /// Null while it isn't there.
    static TavGameUI::TemplatePanel* GetUI(PanelName panel);

    /// Or will be, as soon as it is loaded.
    static bool IsScreenOpen(const std::string& name);
    static void BackUIPanel();
    /// From a screen that was shown without a way back.
    static void BackUIPanelForNotInStack();
    /// With `waitingNextPanel` it stays until the next panel is there.
    static void CloseUIPanel(bool clearStack, bool waitingNextPanel);
    static void CloseUIPanelByName(const std::string& name, bool clearStack, bool waitingNextPanel);
    /// Also those that lie below others, or are on their way: the player goes home.
    static void CloseAllScreens();
    static void ClearPanelStack();

    /// The 3D scene isn't drawn behind a panel that covers the whole screen.
    static void DisableSceneContentRendering(const std::shared_ptr<const PanelItem>& record);
    static void EnableSceneContentRendering();

    static void ShowHeader();
    static void HideHeader();
    /// The scripts' answer: it is out of the way.
    static void OnHeaderHideCompleted();

    static void ShowTipPanel(const std::string& name, const Values& parameters = {});
    /// A few words that go by themselves.
    static void ShowTextTip(const std::string& text);
    static void CloseTipPanel(const std::string& name);
    /// Or will be, as soon as it is loaded.
    static bool IsTipPanelOpen(const std::string& name);
    static void CloseAllTipPanels();
    /// It darkens what lies below, and keeps fingers from it.
    static bool IsWindowOpen();

    // Dialogs that are at hand without any download.
    static void Ask(const Question& question);
    static void ShowConfirCancelPanel(const Values& parameters);
    /// Of all that is asked nothing matters any more.
    static void WithdrawQuestions();
    static void ShowStopServicePanel(const std::string& info);
    static CheckUpdatePanel* ShowCheckUpdatePanel(const Values& parameters = {});
    static void ShowUpdatePanel(const Values& parameters);
    static void ShowVersionCheckPanel(const Values& parameters);
    static void ShowDebugUpdatePanel(const Values& parameters);
    static void ShowSwitchNetworkPanel();

    /// Somebody waits: see PanelLoadingCircle. Scripts do without a name.
    static void ShowPanelLoadingCircle(bool isRequest, const std::string& who = "script",
                                       bool keepsFingersOff = true);
    static void HidePanelLoadingCircle(const std::string& who = "script");

    static void ClosePanelByDevice();
    static void ExitGameByDevice();
    static void ExitGame();

    /// Before a scene is left. Forced, it also ends the panels that outlive scenes.
    static void ClearCameraUI(bool isForceDestroy);
    /// Before the scripts start over: they will know nothing of the panels that they have now.
    static void EndScriptPanels();

    /// Loads a panel and gives its copy, switched off and not registered. Null, but for scripts, when it
    /// can't be loaded.
    static void InstantiatePanel(const std::string& name, AssetUnloadMode unloadMode,
                                 std::function<void(Engine::Node*)> loaded);
    /// Bundles that go with a panel.
    static void RegisterUIDynamicAssets(const std::string& panelName, const std::string& assetPath);
    static void UnloadUIAssetBundleByName(const std::string& panelName);
    static void UnloadSingleUIAssetBundle(const std::string& panelName, const std::string& assetPath);

    Engine::Ref<Engine::Panel> CheckPingSignalPanel; // the scripts' own
    Engine::Link<TavGameUI::PanelLoadingCircle> PanelLoadingCircle;

    /// What is open, what waits and the way back. Scripts write into it too.
    static PanelState state;

private:
    void OnCreated() override;
    void OnDestroyed() override;

    using Request = PanelRequest;

    static constexpr size_t PANEL_LIMIT_COUNT = 5;

    static void ShowScreen(const std::string& name, bool canBeDestroyed, bool isPushed, bool isSilent,
                           const Values& parameters);
    static void ShowCodePanel(const Request& request, Engine::Node& panel);
    static void ShowTip(const Request& request, Engine::Node& panel);

    static Request& Enter(Request request);
    /// The 3D part that goes with a panel, unless it is there. A panel that outlives its scene loses it.
    static void LoadScenePart(const std::string& name, AssetUnloadMode unloadMode,
                              std::function<void()> done);
    static std::list<PanelRequest>::iterator FindRequest(const std::string& name, PanelKind kind);
    static void Load(const Request& request);
    static void OnLoaded(std::list<PanelRequest>::iterator request, Engine::Node* panel);
    static void ShowReadyScreens();
    static void DoPanelShowCompletedJob(const Request& request);
    static void GiveUp(const Request& request);
    static bool Cancel(const std::string& name);

    static void CheckWaitingClosedPanel();
    static void DoClosePaneljob(const std::string& name, bool clearStack);
    static void GoHomeAfterClose(bool clearStack);
    static void GoHome();

    static void RefreshPanelLimitState(const std::string& name);
    static void Evict(const std::string& name);
    static void Discard(Engine::Node& panel, AssetUnloadMode unloadMode);
    static void ReleaseBundles(const std::string& name);
    static void PlayShowPanelAudio(const PanelItem& record);
    static void PlayClosePanelAudio(const PanelItem& record);
    static Engine::Node* FindPanel(const std::string& name);
};

} // namespace Client
