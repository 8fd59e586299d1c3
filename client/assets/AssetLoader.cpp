/*
 * Turns asset paths into asset keys, finds the bundle of a key in BundleAssetMapper, and hands the
 * loading to ABManager, which counts the uses. Initialize has to run first: it fills that map from
 * main_map and the additional map files, then initializes ABManager. Synchronous loads return the
 * asset; asynchronous ones answer through a callback, sometimes before the request has returned,
 * and run their routines on the shared component instance. Scenes bypass the map, since their
 * bundle names follow from the scene names, and loads from Resources do not consult it either.
 */
#include "client/assets/AssetLoader.h"
#include "client/assets/ABManager.h"
#include "client/assets/ABUtility.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/base/ServerNotes.h"
#include "client/config/ClientBuildingConfigs.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/io/Resources.h"
#include "engine/io/SideFile.h"
#include "engine/scene/Scenes.h"

namespace Client
{

using namespace Engine;
using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;

namespace
{

std::string KeyOf(const std::string& assetPath)
{
    return AssetLoader::PATH_URL_PREFIX + assetPath;
}

std::string SceneBundleOf(const std::string& sceneName)
{
    return "scenes/" + ToLower(sceneName);
}

/// Of asset maps.
std::filesystem::path GetTrash()
{
    return Application::persistentFolder / "trash" / ABUtility::ASSET_MAP_DIRECTORY_NAME;
}

// Both parameters are taken by value because the routine goes on after its caller has returned;
// references could dangle across the co_await.
Routine LoadResourcesRoutine(std::string path, AssetLoader::Callback callback)
{
    const std::shared_ptr<AssetRequest> request = Resources::LoadAsync(path);
    co_await request;
    if (callback)
    {
        callback(request->GetAsset());
    }
}

} // namespace

void AssetLoader::Initialize()
{
    Initialize(ABUtility::GetWorkspacePlatformDirectory());
}

void AssetLoader::Initialize(const std::filesystem::path& localDiretoryPath)
{
    // Checked before anything is read, so a failure leaves the maps and ABManager untouched. A
    // platform without a name ends here too, since its workspace path is empty.
    if (!std::filesystem::is_directory(localDiretoryPath))
    {
        throw std::runtime_error(Concat("ResourcesLoader initialize fail ：directory \"",
                                        localDiretoryPath.string(), "\" is not exsit"));
    }
    HandleMappers(localDiretoryPath);
    ABManager::Initialize();
}

void AssetLoader::HandleMappers(const std::filesystem::path& localDirectoryPath)
{
    // The order decides between duplicates: a key in an additional map replaces the one from
    // main_map. If the merged map is not written, the additional files stay and can be merged
    // again at the next start.
    LoadMainMapper(localDirectoryPath);
    LoadAdditionalMappers(localDirectoryPath);
    // The additional maps go only when all that they hold is in the main one.
    if (ABExtractItemBuilder::BuildMapperFile(BundleAssetMapper, localDirectoryPath / "main_map"))
    {
        DeleteAdditionMappers(localDirectoryPath);
    }
}

void AssetLoader::LoadMainMapper(const std::filesystem::path& localDiretoryPath)
{
    const auto file = localDiretoryPath / "main_map";
    Log::Info("mainMapperFilePath : " + file.string());
    // A missing map does not count as damaged: the packages and the notes below stay as they are.
    if (!std::filesystem::exists(file))
    {
        return;
    }
    Log::Info("main mapper path " + file.string());
    if (AddMapFile(file))
    {
        return;
    }
    // Nobody else knows which bundles patches and packages have brought: the next update installs them again.
    DiskManager::ForgetPackages();
    for (const char* note :
         {ABUtility::CLIENT_ASSET_VERSION, ABUtility::BUNDLE_VERSION, ABUtility::PACKAGE_MANIFEST})
    {
        Files::Delete(localDiretoryPath / note);
    }
}

void AssetLoader::LoadAdditionalMappers(const std::filesystem::path& localDirectoryPath)
{
    const auto folder = localDirectoryPath / ABUtility::ASSET_MAP_DIRECTORY_NAME;
    Log::Info("localMapperDirectory : " + folder.string());
    if (!std::filesystem::is_directory(folder))
    {
        return;
    }
    Log::Info(Concat("local mapper directory : \"", folder.string(), "\""));
    for (const auto& file : Files::FilesIn(folder))
    {
        Log::Info("addition mapper path " + file.string());
        if (file.extension() != ABUtility::EXTENTION_META && file.extension() != SideFile::Suffix)
        {
            AddMapFile(file);
        }
    }
}

void AssetLoader::AddAdditionMapper(const ABExtractItemBuilder::AssetMapper& additionMapper)
{
    for (const auto& [key, bundle] : additionMapper)
    {
        // Later maps win: if a key points to bundle "x" and the new map says "y", lookups give "y"
        // from now on.
        BundleAssetMapper.insert_or_assign(key, bundle);
    }
}

bool AssetLoader::AddMapFile(const std::filesystem::path& file)
{
    bool isDamaged = false;
    // Merged before the damage is looked at, so whatever came out of a damaged file is used as
    // well.
    AddAdditionMapper(ABExtractItemBuilder::BuildAssetMapper(file, &isDamaged));
    if (isDamaged)
    {
        // Keeps the damaged content, because HandleMappers goes on to write main_map anew and may
        // delete the folder of additional maps.
        Files::Copy(file, GetTrash() / file.filename());
    }
    return !isDamaged;
}

void AssetLoader::DeleteAdditionMappers(const std::filesystem::path& localDirectoryPath)
{
    IOUtility::DeleteDiretory(localDirectoryPath / ABUtility::ASSET_MAP_DIRECTORY_NAME);
}

void AssetLoader::MoveAdditionMappersToTemp(const std::filesystem::path& localDirectoryPath)
{
    const auto folder = localDirectoryPath / ABUtility::ASSET_MAP_DIRECTORY_NAME;
    for (const auto& file : Files::FilesIn(folder))
    {
        IOUtility::CheckDirectory(GetTrash());
        // A rename works within one file system, so the trash has to be on the same volume as the
        // maps; a failure throws.
        std::filesystem::rename(file, GetTrash() / file.filename());
    }
}

// The pointer leads into BundleAssetMapper, so it must not be kept across a change of the map.
// Null means that no map names this key.
const std::string* AssetLoader::FindBundle(const std::string& assetKey)
{
    const auto found = BundleAssetMapper.find(assetKey);
    return found != BundleAssetMapper.end() ? &found->second : nullptr;
}

bool AssetLoader::HasAsset(const std::string& assetPath)
{
    return FindBundle(KeyOf(assetPath)) != nullptr;
}

std::shared_ptr<Asset> AssetLoader::LoadAsset(const std::string& assetPath)
{
    const std::string key = KeyOf(assetPath);
    Log::Info(Concat(">>> Load asset sync : desire bundle of asset '", key, "' "));
    const std::string* bundle = FindBundle(key);
    if (bundle == nullptr)
    {
        Log::Error(Concat(">>> Load asset sync error : desire bundle of asset '", key, "' is not exsit"));
        return nullptr;
    }
    // Loaded objects are looked up in lower case, but the asset map with the key as it is, so the
    // two lookups need different forms.
    const auto* object = ABManager::FindLoadedObject(ToLower(key));
    // An object still on its way is not enough here, since the caller wants the asset now; that
    // case goes on to ABManager::LoadAsset.
    if (object != nullptr && object->IsLoaded)
    {
        const auto asset = object->Asset;
        // Handing out a kept asset is one more use of its bundle; uncounted, another user's unload
        // could take the bundle too early.
        ABManager::ConfigLoadedABReferenceCount(*bundle, AssetUnloadMode::Normal, false);
        return asset;
    }
    return ABManager::LoadAsset(*bundle, key);
}

// Takes a whole asset key, not a path, so no prefix is added. An unknown key throws from at(),
// where LoadAsset logs and returns null.
std::shared_ptr<Asset> AssetLoader::LoadGlobalAsset(const std::string& assetPath)
{
    return ABManager::LoadAsset(BundleAssetMapper.at(assetPath), assetPath);
}

void AssetLoader::LoadAssetAsync(const std::string& assetPath, Callback callback, AssetUnloadMode unloadMode)
{
    DoLoadAssetAsyncJob(assetPath, std::move(callback), unloadMode, false);
}

void AssetLoader::PreloadBattleAssetAsync(const std::string& assetPath, Callback callback,
                                          AssetUnloadMode unloadMode)
{
    DoLoadAssetAsyncJob(assetPath, std::move(callback), unloadMode, true);
}

// Takes the shortest way that the present state allows. An unknown key is reported and answered
// with null; a kept object is handed out at once; one that is still loading gets the callback
// added to those waiting, so it is not read twice; a loaded bundle needs just the object read from
// it; otherwise the bundle is loaded too.
void AssetLoader::DoLoadAssetAsyncJob(const std::string& assetPath, Callback callback,
                                      AssetUnloadMode unloadMode, bool isBattleResource)
{
    const std::string key = KeyOf(assetPath);
    const std::string* bundle = FindBundle(key);
    if (bundle == nullptr)
    {
        Log::Error(
            Concat(">>> Load asset async error : desire bundle of asset \" ", key, " \" is not exsit"));
        ReportMissing(key);
        if (callback)
        {
            callback(nullptr);
        }
        return;
    }
    if (const auto* object = ABManager::FindLoadedObject(ToLower(key)))
    {
        // Both values are copied before ABManager is called again, so the code below does not rely
        // on the record staying in place.
        const auto asset = object->Asset;
        const bool isLoaded = object->IsLoaded;
        ABManager::ConfigLoadedABReferenceCount(*bundle, unloadMode, isBattleResource);
        if (!isLoaded)
        {
            ABManager::RegisterLoadingObjectsCallBack(ToLower(key), std::move(callback));
        }
        else if (callback)
        {
            callback(asset);
        }
        return;
    }
    const auto* record = ABManager::GetLoadedAssetBundle(*bundle);
    // A bundle whose dependencies are still on their way does not qualify and takes the longer way
    // below.
    if (record != nullptr && record->IsAllDependenciesLoaded)
    {
        // LoadObjectFromAssetBundle gets neither the mode nor the battle flag, so the use is
        // counted here. LoadAssetAsync gets both, so nothing is counted before it.
        ABManager::ConfigLoadedABReferenceCount(*bundle, unloadMode, isBattleResource);
        GetInstance().StartRoutine(ABManager::LoadObjectFromAssetBundle(*bundle, key, std::move(callback)));
        return;
    }
    GetInstance().StartRoutine(
        ABManager::LoadAssetAsync(*bundle, key, unloadMode, isBattleResource, std::move(callback)));
}

void AssetLoader::ReportMissing(const std::string& assetKey)
{
    ServerNotes::Sent(
        "connector.playerHandler.assetBundleMissing",
        Json::Object({{"versionCode", ClientBuildingConfigs::BuildVersion}, {"assetPath", assetKey}}));
}

void AssetLoader::LoadResourcesAsync(const std::string& assetPath, Callback callback)
{
    Log::Info(Concat("desire asset : \"", assetPath, "\""));
    // The name is passed on without its extension: "ui/icon.png" is asked for as "ui/icon".
    GetInstance().StartRoutine(LoadResourcesRoutine(
        std::filesystem::path(assetPath).replace_extension().string(), std::move(callback)));
}

void AssetLoader::LoadScene(const std::string& sceneName)
{
    ABManager::LoadBundle(SceneBundleOf(sceneName));
    Scenes::Load(sceneName);
}

std::shared_ptr<AsyncOperation> AssetLoader::LoadSceneAsync(const std::string& sceneName)
{
    // LoginScene is loaded without asking for a bundle. For other scenes the bundle still loads
    // synchronously; just the scene itself loads in the background.
    if (sceneName != "LoginScene")
    {
        ABManager::LoadBundle(SceneBundleOf(sceneName));
    }
    return Scenes::LoadAsync(sceneName);
}

// Gives back the use that LoadScene or LoadSceneAsync took.
void AssetLoader::UnloadSceneBundle(const std::string& sceneName)
{
    ABManager::UnloadBundle(SceneBundleOf(sceneName), false);
}

void AssetLoader::UnloadAssetBundle(const std::string& assetPath, bool isUnloadAsset)
{
    if (const std::string* bundle = FindBundle(KeyOf(assetPath)))
    {
        ABManager::UnloadBundle(*bundle, isUnloadAsset);
    }
}

void AssetLoader::UnloadAllLoadedBundles(bool isUnloadAllLoadedObjects, bool isOnLineUpdating)
{
    if (isOnLineUpdating)
    {
        // Listeners run first, while the bundles are still loaded, so they can let go of what they
        // use.
        UnloadingForUpdate().CallEach("unloading for an update");
    }
    ABManager::UnloadAllLoadedBundles(isUnloadAllLoadedObjects, isOnLineUpdating);
}

Event<>& AssetLoader::UnloadingForUpdate()
{
    // Created at the first call, so a subscriber that registers during static initialization
    // elsewhere finds it ready.
    static Event<> event;
    return event;
}

} // namespace Client

DESCRIBE_ENUM(Client::AssetUnloadMode, Normal, Resident, NeverUnload)

DESCRIBE(Client::AssetLoader, Engine::Component)
{
    StaticProperty(
        "Instance", +[]() -> Self* { return &Self::GetInstance(); });
    // Each lambda picks one overload, which a plain &Self::Initialize would leave ambiguous; the
    // unary plus turns it into a function pointer.
    Static(
        "Initialize", +[] { Self::Initialize(); });
    Static(
        "Initialize", +[](std::string folder) { Self::Initialize(folder); });
    Static(
        "LoadAsset", +[](std::string path) { return Self::LoadAsset(path); });
    Static("LoadGlobalAsset", &Self::LoadGlobalAsset);
    // For a path without a bundle the callback is replaced by null, so callers through this
    // description hear nothing, and the job just logs and reports. Direct C++ callers get their
    // callback with a null asset.
    Static(
        "LoadAssetAsync",
        +[](std::string path, Self::Callback callback, Client::AssetUnloadMode mode)
        { Self::LoadAssetAsync(path, Self::HasAsset(path) ? std::move(callback) : nullptr, mode); });
    Static(
        "PreloadBattleAssetAsync",
        +[](std::string path, Self::Callback callback, Client::AssetUnloadMode mode)
        { Self::PreloadBattleAssetAsync(path, Self::HasAsset(path) ? std::move(callback) : nullptr, mode); });
    Static("LoadResourcesAsync", &Self::LoadResourcesAsync);
    Static("LoadScene", &Self::LoadScene);
    Static("LoadSceneAsync", &Self::LoadSceneAsync);
    Static("UnloadSceneBundle", &Self::UnloadSceneBundle);
    Static("UnloadAssetBundle", &Self::UnloadAssetBundle);
    Static("UnloadAllLoadedBundles", &Self::UnloadAllLoadedBundles);
    Constant("PATH_URL_PREFIX", Self::PATH_URL_PREFIX);
    Static("BundleAssetMapper", &Self::BundleAssetMapper);
    // An unknown path loses its callback here too, as in the two loads above.
    Static(
        "DoLoadAssetAsyncJob",
        +[](std::string path, Self::Callback callback, Client::AssetUnloadMode mode, bool isBattleResource)
        {
            Self::DoLoadAssetAsyncJob(path, Self::HasAsset(path) ? std::move(callback) : nullptr, mode,
                                      isBattleResource);
        });
}
