#pragma once

#include "client/assets/AssetUnloadMode.h"
#include "engine/device/Application.h"
#include "engine/io/Bundle.h"
#include "engine/scene/Routine.h"

namespace Client
{

/// Owner of every loaded bundle: loads each with those that it needs, counts who uses it, and keeps the
/// assets that were loaded, so that each is read once. A request that was served holds one reference to the
/// bundle and to each that it needs; one that was not holds none. Asset names are whole asset keys (see
/// AssetLoader).
class ABManager
{
public:
    using Callback = std::function<void(const std::shared_ptr<Engine::Asset>&)>;

    struct LoadedAssetBundle
    {
        std::shared_ptr<Engine::BundleRequest> Request;
        std::shared_ptr<Engine::Bundle> BundleObject;
        int ReferencedCount = 1;
        AssetUnloadMode UnloadMode = AssetUnloadMode::Normal;
        bool IsBattleResource = false;
        bool IsLoaded = false;
        bool IsAllDependenciesLoaded = false;
    };
    struct LoadedObject
    {
        std::shared_ptr<Engine::Asset> Asset;
        bool IsLoaded = false; // or on its way
    };

    static void Initialize();
    /// Of the folder with the built-in bundles; empty for a platform that has none.
    static std::string GetPlatformName(Engine::Application::Platform platform);
    /// Forgets everything, whatever its mode: the program ends.
    static void Clear();

    static bool LoadBundle(const std::string& bundleName);
    static std::shared_ptr<Engine::Asset> LoadAsset(const std::string& bundleName,
                                                    const std::string& assetName);
    /// For a component to run. The handle gets null when the bundle is missing or was unloaded meanwhile.
    static Engine::Routine LoadAssetAsync(std::string bundleName, std::string assetName,
                                          AssetUnloadMode unloadMode, bool isBattleResource, Callback handle);
    static Engine::Routine LoadBundleAsync(std::string bundleName, AssetUnloadMode unloadMode,
                                           bool isBattleResource);
    /// From a bundle that is loaded.
    static Engine::Routine LoadObjectFromAssetBundle(std::string bundleName, std::string assetName,
                                                     Callback handle);

    /// Counts one more use of the bundle and of those that it needs, as far as they are there.
    static void ConfigLoadedABReferenceCount(const std::string& bundleName, AssetUnloadMode unloadMode,
                                             bool isBattleResource);
    static void RegisterLoadingObjectsCallBack(const std::string& assetName, Callback callBack);

    static void UnloadBundle(const std::string& bundleName, bool isUnloadAllLoaedObjects);
    static void UnloadDependentBundles(const std::string& bundleName, bool isUnloadAllLoaedObjects);
    static void UnloadAssetBundleByAssetPath(const std::string& assetPath);
    static void UnloadAllLoadedBundles(bool isUnloadAllLoadedObjects, bool isOnLineUpdating);
    /// Before bundles of new content take their places: whatever its mode, the next unloading of everything
    /// takes it.
    static void ReleaseKept();
    /// What the last battle kept goes with the next unloading of everything.
    static void ResetBattleResourceUnloadState();

    static const LoadedAssetBundle* GetLoadedAssetBundle(const std::string& bundleName);
    /// By the asset's name in lower case.
    static const LoadedObject* FindLoadedObject(const std::string& assetName);

private:
    using Record = std::shared_ptr<LoadedAssetBundle>;
    using Names = std::vector<std::string>;
    struct AssetLoad;
    struct State;

    static State& GetState();
    static std::filesystem::path FindFile(const std::string& bundleName);
    static const Names& GetDependencies(const std::string& bundleName);
    static void Count(LoadedAssetBundle& record, AssetUnloadMode unloadMode, bool isBattleResource);
    static bool LoadBundleInternal(const std::string& bundleName);
    /// The bundle itself comes first, then those that it needs.
    using Records = std::vector<std::pair<std::string, Record>>;
    static Records Request(const std::string& bundleName, AssetUnloadMode unloadMode, bool isBattleResource);
    static bool IsComplete(const Records& records);
    static bool TakeResult(const std::string& bundleName, LoadedAssetBundle& record);
    static void UnloadBundleInternal(const std::string& bundleName, bool isUnloadAllLoaedObjects,
                                     bool isIgnoreReference, bool isOnLineUpdating);
    static void RemoveLoadedObjects(const LoadedAssetBundle& record);
};

} // namespace Client
