/*
 * Hides a change of scene and sets it going. Showing the panel starts to load a background
 * picture, and the answer to that, not the showing itself, stops the rendering of the old scene
 * and starts the routine that clears its UI and asks for the loading scene. Meanwhile each frame
 * copies the manager's progress to the bar and watches for a standstill. The event
 * CLOSE_LOADING_PANEL ends it all: sound and floating menu are set for the new scene, and frame
 * rate and picture are given back.
 */
#include "client/scenes/LoadingScenePanel.h"
#include "client/assets/ABManager.h"
#include "client/assets/AssetLoader.h"
#include "client/base/FrameRate.h"
#include "client/base/Language.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/battle/BattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/publisher/ChannelManager.h"
#include "client/records/BattleTypes.h"
#include "client/records/MapLevelItem.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Clock.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ProgressBar.h"

namespace TavGameUI
{

using Client::CoreBindLua;
using Client::Services;
using LumoplayChannel::ChannelManager;
using TavDaemon::AsyncLoadSceneManager;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavRender::LumoplayRenderMasterControlAgent;

namespace
{

// The pictures are numbered from 1 to this, so it has to grow with the files
// loading_scene_bg_N.png.
constexpr int MAX_BG_COUNT = 5;

/// A random one, or nothing of an empty list.
std::optional<int> Choose(const std::vector<int>& numbers)
{
    // The upper end of the range is left out: three numbers give index 0, 1 or 2.
    return numbers.empty()
               ? std::nullopt
               : std::optional(numbers[static_cast<size_t>(Engine::Random::Range(0, int(numbers.size())))]);
}

} // namespace

void LoadingScenePanel::OnCreated()
{
    if (LogoIcon && Client::Language::IsEnglish()) // its English form is higher
    {
        LogoIcon->SetHeight(225);
        Engine::Node& logo = LogoIcon->GetNode();
        logo.SetLocalPosition({logo.GetLocalPosition().x, 410, 0});
    }
}

void LoadingScenePanel::OnEnabled()
{
    // Patience counts from the moment of showing. With an older time the first frames could
    // already ask the player.
    lastStep = Engine::Clock::Elapsed();
    NotificationCenter::GetInstance().AddWhileOn<&LoadingScenePanel::ClosePanel>(Events::CLOSE_LOADING_PANEL,
                                                                                 *this);
}

void LoadingScenePanel::OnFrame()
{
    const float progress = AsyncLoadSceneManager::GetInstance().CurrentProgress;
    ProgressBar->SetValue(progress);
    const double now = Engine::Clock::Elapsed();
    // Stores the new progress and compares the old one. Any change counts as a step, also one
    // backwards, as when a new load begins at 0.
    if (std::exchange(shownProgress, progress) != progress)
    {
        lastStep = now;
    }
    else if (now - lastStep > Patience && Client::Settings::HasServer())
    {
        // Starts the count again, or the question would come up in each further frame. If progress
        // stops at second 10, it is asked after second 55 and not again before second 100.
        lastStep = now;
        Client::UIManager::ShowTipPanel("ReConnectNetWorkPanel");
    }
}

void LoadingScenePanel::OnShowCompleted(const Values&)
{
    // ClosePanel() switches this off again.
    Client::FrameRate::Enable60FPSMode();
    ProgressBar->SetValue(0);
    ConfigTipsLabel();
    // Comes last because its callback begins to leave the old scene.
    ConfigLoadingBg();
}

void LoadingScenePanel::ConfigLoadingBg()
{
    // The level's own pictures come first. A level that lists none gets one of the numbers 1 to 5.
    const int number = Choose(Client::BattleTerms::Get().GetLevel().LoadingBGs)
                           .value_or(Engine::Random::Range(1, MAX_BG_COUNT + 1));
    // Kept in a member because ClosePanel() needs the same path to unload the picture.
    background = Engine::Concat("Atlas/LoadingScenePanel/loading_scene_bg_", number, ".png");
    // The panel may be gone before the picture arrives. The reference is then empty and the answer
    // is dropped.
    const auto loaded = [self = Engine::Ref(this)](const std::shared_ptr<Engine::Asset>& picture)
    {
        if (self)
        {
            self->OnTextureLoaded(picture);
        }
    };
    Client::AssetLoader::LoadAssetAsync(background, loaded, Client::AssetUnloadMode::NeverUnload);
}

void LoadingScenePanel::ConfigTipsLabel()
{
    TipsLabel->SetText(Services::battleManager->GetBattleLoadingTips());
}

/// Without a picture the change of scene goes on all the same.
void LoadingScenePanel::OnTextureLoaded(const std::shared_ptr<Engine::Asset>& picture)
{
    // The cast gives null if loading failed or brought another kind of asset. The steps below run
    // in either case, since nothing else would start the next scene.
    BGTexture->SetTexture(Engine::Held<Engine::Texture>(std::dynamic_pointer_cast<Engine::Texture>(picture)));
    GetNode().SetActive(true);
    LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(
        false); // not before: the player would see black
    ChannelManager::GetInstance().ToggleFloatingMenu(false);
    StartRoutine(LeaveOldScene());
}

Engine::Routine LoadingScenePanel::LeaveOldScene()
{
    // Gives the picture a frame to appear before the old UI is cleared away.
    co_await Engine::NextFrame();
    CoreBindLua& scripts = CoreBindLua::GetInstance();
    // Read once, so that clearing the UI, stopping the scripts and loading the scene all follow
    // the same answer. The flag itself stays set until StartUpLua() has done the reload.
    const bool isReloading = scripts.NeedDisposeLuaState;
    Client::UIManager::ClearCameraUI(isReloading);
    if (isReloading)
    {
        // Lowers the ready flag and leaves the script state in place.
        scripts.DisposetLuaState();
    }
    AsyncLoadSceneManager::GetInstance().LoadLoadingScene(isReloading);
}

void LoadingScenePanel::ClosePanel(Engine::Object*, TavNotification::TavEventArgs*)
{
    Close(false);
    const std::string& scene = AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene;
    const bool isLogin = scene == "LoginScene";
    if (!isLogin && Services::audio)
    {
        Services::audio->PlayBgMusic();
        Services::audio->PlaySceneAudio();
    }
    const bool isFight = Client::BattleTerms::Get().type != TavGamePlay::BattleTypes::None;
    // The menu comes back just outside of login and battle, for example in the main scene after a
    // fight.
    ChannelManager::GetInstance().ToggleFloatingMenu(!isLogin && !isFight);
    // OnTextureLoaded() switched this off. For scenes other than login and battle it is not
    // switched on here.
    if (isLogin || isFight)
    {
        LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(true);
    }
    Client::FrameRate::Disable60FPSMode();
    // The widget lets go of the picture before its bundle is unloaded.
    BGTexture->SetTexture(nullptr);
    // It had to outlive the old scene. From here on it would only take memory.
    Client::ABManager::UnloadAssetBundleByAssetPath(background);
}

} // namespace TavGameUI

DESCRIBE(TavGameUI::LoadingScenePanel, TavGameUI::TemplatePanel)
{
    Field("TipsLabel", &Self::TipsLabel);
    Field("ProgressBar", &Self::ProgressBar);
    Field("BGTexture", &Self::BGTexture);
    Field("LogoIcon", &Self::LogoIcon);
}
