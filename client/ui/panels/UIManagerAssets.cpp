/*
 * Loads panels and their optional 3D parts, copies the templates into the scene, and later gives
 * the copies and their bundles back. InstantiatePanel starts both loads, and the caller hears
 * once, after the later one has arrived. RefreshPanelLimitState keeps recentPanels in order of use
 * and lets Evict take down an old panel when the list is full. Extra bundles that are registered
 * under a panel's name are unloaded with it. The methods meet in the shared state, whose maps are
 * keyed by panel name.
 */
#include "client/assets/AssetLoader.h"
#include "client/base/lmDebug.h"
#include "client/base/Services.h"
#include "client/records/FunctionRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/ui/panels/PanelScripts.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/PanelTexts.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace Client
{

using Engine::Node;

namespace
{

/// Needed before any bundle is there.
constexpr std::string_view BuiltInPanels[] = {"UpdatePanel", "ConfirmCancelPanel", "VersionCheckPanel",
                                              "StopServicesPanel"};

Node* MakeCopy(const std::shared_ptr<Engine::Asset>& asset, const std::string& name, Node* parent)
{
    const auto source = std::dynamic_pointer_cast<Engine::Template>(asset);
    if (!source)
    {
        Engine::Log::Error("there is no template for the panel " + name);
        return nullptr;
    }
    // The copy is made inactive, so its name, scale and texts are set before it can be seen.
    Node& copy = source->InstantiateInactive(parent);
    copy.SetName(name);
    copy.SetLocalScale(Engine::Vector3(1));
    Localize(copy);
    return &copy;
}

/// A panel and its 3D part, of which the later one ends the wait.
struct Loading
{
    std::string name;
    AssetUnloadMode unloadMode;
    std::function<void(Node*)> loaded;
    int pending = 0;
    Engine::Ref<Node> panel = {};

    void End()
    {
        // A panel with pending 2 goes 2, 1, 0, and loaded is called at the second End. A part that
        // arrives as null counts too, so the caller still hears, and gets null if the panel itself
        // has no copy.
        if (--pending == 0)
        {
            loaded(panel.Get());
        }
    }
};

void LoadPart(const std::shared_ptr<Loading>& loading, const std::string& path,
              const std::function<void(const std::shared_ptr<Engine::Asset>&)>& take)
{
    const auto taken = [loading, path, take](const std::shared_ptr<Engine::Asset>& asset)
    {
        // The copy has to be made before End, which may hand it to the caller, and before the
        // bundle is unloaded.
        take(asset);
        loading->End();
        // In Normal mode the bundle stays loaded until ReleaseBundles unloads it.
        if (asset && loading->unloadMode != AssetUnloadMode::Normal)
        {
            AssetLoader::UnloadAssetBundle(path, false); // the copy keeps what it needs
        }
    };
    AssetLoader::LoadAssetAsync(path, taken, loading->unloadMode);
}

} // namespace

void UIManager::InstantiatePanel(const std::string& name, AssetUnloadMode unloadMode,
                                 std::function<void(Node*)> loaded)
{
    const auto record = StaticConfigManager::GetInstance().GetPanelItemByName(name);
    const bool isKept = unloadMode != AssetUnloadMode::Normal;
    if (isKept)
    {
        state.keptPanels.insert(name);
    }
    const auto container = isKept ? Services::keptPanels : Services::scenePanels;
    if (std::ranges::find(BuiltInPanels, name) != std::end(BuiltInPanels))
    {
        // Built-in panels come from the resources, not from a bundle, so they skip the 3D part and
        // the wait for two loads.
        AssetLoader::LoadResourcesAsync(record->Path,
                                        [name, container, loaded](const std::shared_ptr<Engine::Asset>& asset)
                                        { loaded(MakeCopy(asset, name, container.Get())); });
        return;
    }
    const auto loading = std::make_shared<Loading>(Loading{name, unloadMode, std::move(loaded)});
    // Set to 2 before either load begins, since LoadScenePart calls back at once when it has
    // nothing to load. The count then drops to 1, and the panel's own load ends the wait.
    loading->pending = 2;
    LoadScenePart(name, unloadMode, [loading] { loading->End(); });
    LoadPart(loading, record->Path,
             [loading, container](const std::shared_ptr<Engine::Asset>& asset)
             { loading->panel = MakeCopy(asset, loading->name, container.Get()); });
}

void UIManager::LoadScenePart(const std::string& name, AssetUnloadMode unloadMode, std::function<void()> done)
{
    const std::string path = StaticConfigManager::GetInstance().GetPanelItemByName(name)->ScenePath;
    // The lookup leaves an empty entry under the name when there was none; ReleaseBundles passes
    // over such an entry by testing part.mapped().
    if (path.empty() || state.Scene3DPanels[name])
    {
        done();
        return;
    }
    const auto loading = std::make_shared<Loading>(Loading{name, unloadMode, [done](Node*) { done(); }, 1});
    LoadPart(loading, path,
             [name](const std::shared_ptr<Engine::Asset>& asset)
             { state.Scene3DPanels[name] = MakeCopy(asset, name, nullptr); });
}

/// Gives a copy back that nobody wants any more.
void UIManager::Discard(Node& panel, AssetUnloadMode unloadMode)
{
    // In the other modes LoadPart has already unloaded the bundle after making the copy.
    if (unloadMode == AssetUnloadMode::Normal)
    {
        ReleaseBundles(panel.GetName());
    }
    panel.Destroy();
}

void UIManager::ReleaseBundles(const std::string& name)
{
    const auto record = StaticConfigManager::GetInstance().GetPanelItemByName(name);
    if (const auto part = state.Scene3DPanels.extract(name); part && part.mapped())
    {
        part.mapped()->Destroy();
        AssetLoader::UnloadAssetBundle(record->ScenePath, true);
    }
    AssetLoader::UnloadAssetBundle(record->Path, true);
}

void UIManager::RefreshPanelLimitState(const std::string& name)
{
    // With the name taken out first, a panel that is already listed only moves to the end and
    // pushes nobody out.
    std::erase(state.recentPanels, name);
    if (state.recentPanels.size() >= PANEL_LIMIT_COUNT)
    {
        const auto isNeeded = [](const std::string& each)
        {
            const Node* const panel = FindPanel(each);
            return (panel != nullptr && panel->IsActive()) || state.ShowingPanelStack->IsInStack(each) ||
                   std::ranges::any_of(state.requests,
                                       [&each](const PanelRequest& request) { return request.name == each; });
        };
        // The list runs from the longest unused to the latest, so the first spare one is the
        // oldest. Were the limit 3 and the list A, B, C with A active, D would push out B and
        // leave A, C, D. If all are needed, the front one goes all the same.
        const auto spare = std::ranges::find_if_not(state.recentPanels, isNeeded);
        // A copy of the name is passed, because Evict erases that very string from recentPanels.
        Evict(std::string(spare != state.recentPanels.end() ? *spare : state.recentPanels.front()));
    }
    state.recentPanels.push_back(name);
}

void UIManager::Evict(const std::string& name)
{
    std::erase(state.recentPanels, name);
    UnloadUIAssetBundleByName(name);
    if (!Cancel(name)) // what still loads releases its bundles when it arrives
    {
        ReleaseBundles(name);
    }
    PanelScripts::Close(name);
    PanelScripts::Unload(name);
    // The scripts were closed and unloaded above, while the node still stood. Taking the entry out
    // leaves no reference to the node in the dictionary once it is destroyed.
    if (const auto panel = state.InstantiatedPanelDic.extract(name); panel && panel.mapped())
    {
        const auto record = StaticConfigManager::GetInstance().GetPanelItemByName(name);
        lmDebug::Log("RRRRRRRRRR RefreshPanelLimitState RRRRRRRRRR");
        lmDebug::Log(name + " | " + record->Path);
        panel.mapped()->Destroy();
    }
}

void UIManager::RegisterUIDynamicAssets(const std::string& panelName, const std::string& assetPath)
{
    // A path registered twice is listed twice, and UnloadUIAssetBundleByName then unloads it
    // twice.
    state.UIDynamicAssets[panelName].push_back(assetPath);
}

void UIManager::UnloadUIAssetBundleByName(const std::string& panelName)
{
    // The whole entry is taken out, so a second call for the same panel unloads nothing.
    if (const auto assets = state.UIDynamicAssets.extract(panelName))
    {
        for (const std::string& path : assets.mapped())
        {
            AssetLoader::UnloadAssetBundle(path, true);
        }
    }
}

void UIManager::UnloadSingleUIAssetBundle(const std::string& panelName, const std::string& assetPath)
{
    const auto found = state.UIDynamicAssets.find(panelName);
    if (found == state.UIDynamicAssets.end())
    {
        return;
    }
    auto& paths = found->second;
    // One listing goes with this unload, so UnloadUIAssetBundleByName does not count the same
    // registration again.
    if (const auto path = std::ranges::find(paths, assetPath); path != paths.end())
    {
        paths.erase(path);
    }
    AssetLoader::UnloadAssetBundle(assetPath, true);
}

} // namespace Client
