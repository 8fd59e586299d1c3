#pragma once

#include "client/assets/ABExtractItemBuilder.h"
#include "client/assets/AssetUnloadMode.h"
#include "client/base/ComponentBaseSingle.h"
#include "engine/core/Event.h"

namespace Client
{

/// Where everybody loads assets and scenes. An asset is named by its path below the asset root, with its
/// extension; the asset map says which bundle holds it. Callbacks get null for what is missing or of another
/// type; they run before the call returns when the asset is there already, else on a later frame.
class AssetLoader : public ComponentBaseSingle<AssetLoader>
{
public:
    using Callback = std::function<void(const std::shared_ptr<Engine::Asset>&)>;

    static constexpr const char* PATH_URL_PREFIX = "Assets/ABOriginalResources/";
    /// Whole asset keys (the prefix and the path) to bundle names.
    static inline ABExtractItemBuilder::AssetMapper BundleAssetMapper;

    /// Throws when the workspace is missing. May be called again after an update.
    static void Initialize();
    static void Initialize(const std::filesystem::path& localDiretoryPath);

    static std::shared_ptr<Engine::Asset> LoadAsset(const std::string& assetPath);
    template <class T> static Engine::Held<T> LoadAsset(const std::string& assetPath)
    {
        return Engine::Held<T>(std::dynamic_pointer_cast<T>(LoadAsset(assetPath)));
    }
    /// By the whole key; throws when no bundle has it.
    static std::shared_ptr<Engine::Asset> LoadGlobalAsset(const std::string& assetPath);

    /// A path that no bundle has is reported to the server, and answered with null at once.
    static void LoadAssetAsync(const std::string& assetPath, Callback callback,
                               AssetUnloadMode unloadMode = AssetUnloadMode::Normal);
    static void PreloadBattleAssetAsync(const std::string& assetPath, Callback callback,
                                        AssetUnloadMode unloadMode = AssetUnloadMode::Normal);
    /// Some asset map holds it. Scripts get no answer about others.
    static bool HasAsset(const std::string& assetPath);
    static void DoLoadAssetAsyncJob(const std::string& assetPath, Callback callback,
                                    AssetUnloadMode unloadMode, bool isBattleResource);
    /// From what the program itself is delivered with; the path's extension counts not.
    static void LoadResourcesAsync(const std::string& assetPath, Callback callback);

    static void LoadScene(const std::string& sceneName);
    static std::shared_ptr<Engine::AsyncOperation> LoadSceneAsync(const std::string& sceneName);
    /// What was loaded from it stays with the scene.
    static void UnloadSceneBundle(const std::string& sceneName);
    static void UnloadAssetBundle(const std::string& assetPath, bool isUnloadAsset);
    static void UnloadAllLoadedBundles(bool isUnloadAllLoadedObjects, bool isOnLineUpdating);

    /// Raised before an update of the content unloads everything: for those who keep assets of their own.
    static Engine::Event<>& UnloadingForUpdate();

    // Folding: all map files of the workspace become one.
    static void HandleMappers(const std::filesystem::path& localDirectoryPath);
    static void LoadMainMapper(const std::filesystem::path& localDiretoryPath);
    static void LoadAdditionalMappers(const std::filesystem::path& localDirectoryPath);
    static void AddAdditionMapper(const ABExtractItemBuilder::AssetMapper& additionMapper);
    /// False for a damaged file, which is kept in the folder "trash": folding overwrites or deletes it.
    static bool AddMapFile(const std::filesystem::path& file);
    static void DeleteAdditionMappers(const std::filesystem::path& localDirectoryPath);
    static void MoveAdditionMappersToTemp(const std::filesystem::path& localDirectoryPath);

private:
    static const std::string* FindBundle(const std::string& assetKey);
    static void ReportMissing(const std::string& assetKey);
};

} // namespace Client
