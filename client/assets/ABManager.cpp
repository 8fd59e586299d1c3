/*
 * Loads asset bundles and the assets in them, at once or over several frames, and unloads them
 * when their references are used up. One shared state holds a record for each bundle, a table of
 * assets and the callbacks that wait for them. A load takes a reference on the bundle and on those
 * it depends on, and UnloadBundle gives these back. An entry exists from the moment its load
 * starts, so later requests join that load instead of starting another. Initialize must come
 * first, since it sets the folders and the manifest that the loads use.
 */
#include "client/assets/ABManager.h"
#include "client/assets/ABUtility.h"
#include "client/assets/AssetLoader.h"
#include "client/base/lmDebug.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/BundleManifest.h"

namespace Client
{

using namespace Engine;

struct ABManager::State
{
    // A record may still be on its way: look at IsLoaded before using its BundleObject.
    std::map<std::string, Record> loadedAssetBundles;
    // The name alone is the key, without the bundle. An entry that is not loaded yet marks an
    // asset on its way.
    std::unordered_map<std::string, LoadedObject> LoadedObjects; // by asset name in lower case
    std::unordered_map<std::string, std::vector<Callback>> loadingObjectsCallBack; // by the same name
    std::shared_ptr<Bundle> manifestBundle;
    std::shared_ptr<BundleManifest> manifest;
    std::filesystem::path assetBundleStreamingPath;
    std::filesystem::path assetBundlePersistenPath;
};

ABManager::State& ABManager::GetState()
{
    static State state;
    return state;
}

void ABManager::Initialize()
{
    using AssetBundleManagement::ABUtility;
    State& state = GetState();
    state.assetBundleStreamingPath =
        Application::builtInFolder / "AssetBundles" / GetPlatformName(Application::platform) / "AssetBundles";
    state.assetBundlePersistenPath = ABUtility::GetWorkspaceAssetBundlesDiretory();

    // The folders are set above because FindFile needs them. The former manifest bundle is
    // unloaded before it is loaded anew.
    if (state.manifestBundle)
    {
        state.manifestBundle->Unload(true);
    }
    state.manifestBundle = Bundle::Load(FindFile(ABUtility::GetManifestBundleName()));
    state.manifest = state.manifestBundle ? std::dynamic_pointer_cast<BundleManifest>(
                                                state.manifestBundle->LoadAsset("AssetBundleManifest"))
                                          : nullptr;
    if (!state.manifest)
    {
        Log::Error("there is no bundle manifest: bundles are loaded without those that they need");
    }
}

std::string ABManager::GetPlatformName(Application::Platform platform)
{
    switch (platform)
    {
    case Application::Platform::Android:
    // The editors use the Android bundles.
    case Application::Platform::MacEditor:
    case Application::Platform::WindowsEditor:
        return "Android";
    case Application::Platform::IPhone:
        return "iOS";
    default:
        return {};
    }
}

void ABManager::Clear()
{
    // The folders and the manifest go too, so Initialize has to run again before the next load.
    GetState() = {};
}

std::filesystem::path ABManager::FindFile(const std::string& bundleName)
{
    // What was downloaded wins over what the program came with.
    const auto downloaded = GetState().assetBundlePersistenPath / bundleName;
    return std::filesystem::exists(downloaded) ? downloaded
                                               : GetState().assetBundleStreamingPath / bundleName;
}

const ABManager::Names& ABManager::GetDependencies(const std::string& bundleName)
{
    static const Names none;
    const auto& manifest = GetState().manifest;
    return manifest ? manifest->GetAllDependencies(bundleName) : none;
}

void ABManager::Count(LoadedAssetBundle& record, AssetUnloadMode unloadMode, bool isBattleResource)
{
    // Must stand before the mode changes: a bundle counts as a battle resource only if nobody had
    // asked to keep it before. One already kept for another reason is thus not marked, and
    // ResetBattleResourceUnloadState leaves it alone.
    record.IsBattleResource |= isBattleResource && record.UnloadMode == AssetUnloadMode::Normal;
    // A Normal request does not lower a kept mode, and NeverUnload is not replaced by a weaker
    // one.
    if (unloadMode != AssetUnloadMode::Normal && record.UnloadMode != AssetUnloadMode::NeverUnload)
    {
        record.UnloadMode = unloadMode;
    }
}

void ABManager::ConfigLoadedABReferenceCount(const std::string& bundleName, AssetUnloadMode unloadMode,
                                             bool isBattleResource)
{
    const auto count = [&](const std::string& name)
    {
        const auto found = GetState().loadedAssetBundles.find(name);
        // Bundles without a record are passed over: this adds references but loads nothing.
        if (found != GetState().loadedAssetBundles.end())
        {
            Count(*found->second, unloadMode, isBattleResource);
            ++found->second->ReferencedCount;
        }
    };
    count(bundleName);
    for (const std::string& name : GetDependencies(bundleName))
    {
        count(name);
    }
}

/// Puts the bundle into its record once it is there; false, and no record any more, when it is missing.
bool ABManager::TakeResult(const std::string& bundleName, LoadedAssetBundle& record)
{
    record.BundleObject = record.Request->GetBundle();
    record.IsLoaded = record.BundleObject != nullptr;
    auto& table = GetState().loadedAssetBundles;
    const auto found = table.find(bundleName);
    // Compares the record itself, not just the name: after an unload the name may belong to a
    // newer request, whose record must stay.
    if (!record.IsLoaded && found != table.end() && found->second.get() == &record)
    {
        table.erase(found);
    }
    return record.IsLoaded;
}

bool ABManager::LoadBundleInternal(const std::string& bundleName)
{
    if (bundleName.empty())
    {
        return false;
    }
    auto& table = GetState().loadedAssetBundles;
    if (const auto found = table.find(bundleName); found != table.end())
    {
        // A copy of the shared pointer, because TakeResult may erase the table entry while the
        // record is still in use.
        const Record record = found->second;
        ++record->ReferencedCount;
        if (!record->IsLoaded)
        {
            record->Request->Complete(); // somebody else is loading it: the file is read once
            return TakeResult(bundleName, *record);
        }
        return true;
    }
    auto bundle = Bundle::Load(FindFile(bundleName));
    if (!bundle)
    {
        return false;
    }
    auto record = std::make_shared<LoadedAssetBundle>();
    record->BundleObject = std::move(bundle);
    record->IsLoaded = true;
    table.emplace(bundleName, std::move(record));
    return true;
}

bool ABManager::LoadBundle(const std::string& bundleName)
{
    // The bundles it depends on come first. One that fails is left out and does not stop the load;
    // only the bundle itself decides the result.
    const Names names = GetDependencies(bundleName);
    Names served;
    for (const std::string& name : names)
    {
        if (LoadBundleInternal(name))
        {
            served.push_back(name);
        }
    }
    if (LoadBundleInternal(bundleName))
    {
        return true;
    }
    // Gives back just the references taken above, so that a failed load leaves no counts behind.
    for (const std::string& name : served)
    {
        UnloadBundleInternal(name, true, false, false);
    }
    return false;
}

std::shared_ptr<Asset> ABManager::LoadAsset(const std::string& bundleName, const std::string& assetName)
{
    // Takes references on each successful call, even if the asset is already in the table, so each
    // needs its own unload.
    if (!LoadBundle(bundleName))
    {
        return nullptr;
    }
    State& state = GetState();
    const std::string key = ToLower(assetName);
    // An entry still on its way does not count as found: the asset is then read directly from the
    // bundle.
    if (const auto found = state.LoadedObjects.find(key);
        found != state.LoadedObjects.end() && found->second.IsLoaded)
    {
        return found->second.Asset;
    }
    const auto bundle = state.loadedAssetBundles.at(bundleName)->BundleObject;
    auto asset = bundle->LoadAsset(assetName);
    // A null asset is entered as well, so a name that the bundle lacks is not looked for again
    // while the entry stays.
    state.LoadedObjects.try_emplace(key, LoadedObject{asset, true}); // what is on its way stays so
    return asset;
}

/// One asset on its way. Its place is given back when the routine is stopped before the end.
struct ABManager::AssetLoad
{
    std::string bundleName;
    std::string key;
    Record record;
    Callback handle;
    // Set only if this object started the load itself. Otherwise the constructor has already
    // called or queued the handle, and there is nothing to await.
    std::shared_ptr<AssetRequest> request;

    AssetLoad(const std::string& bundleName, const std::string& assetName, Callback handle)
        : bundleName(bundleName), key(ToLower(assetName)), handle(std::move(handle))
    {
        State& state = GetState();
        const auto found = state.loadedAssetBundles.find(bundleName);
        // The bundle has to be loaded by now; if not, the handle gets null right here, inside the
        // constructor.
        if (found == state.loadedAssetBundles.end() || !found->second->IsLoaded)
        {
            Call(nullptr);
            return;
        }
        if (const LoadedObject* object = FindLoadedObject(key))
        {
            if (object->IsLoaded)
            {
                Call(std::shared_ptr<Asset>(object->Asset));
            }
            else
            {
                // Somebody else is loading this asset, so the handle joins the queue that the
                // other load's Finish serves.
                RegisterLoadingObjectsCallBack(key, std::move(this->handle));
            }
            return;
        }
        record = found->second;
        // Holds the place while the asset is on its way, so that a second load of the same name
        // queues instead of starting again.
        state.LoadedObjects[key] = {};
        request = record->BundleObject->LoadAssetAsync(assetName);
    }
    // A copy would give the same place back a second time when it is destroyed.
    AssetLoad(const AssetLoad&) = delete;
    ~AssetLoad()
    {
        // A request that is still set means Finish did not run. Without this the name would look
        // busy for good, and later loads would queue for nothing. Callbacks already queued stay
        // for the next load of that name.
        if (request && IsCurrent())
        {
            GetState().LoadedObjects.erase(key);
        }
    }

    /// The bundle was not unloaded since, nor loaded again.
    bool IsCurrent() const { return GetLoadedAssetBundle(bundleName) == record.get(); }

    void Finish()
    {
        State& state = GetState();
        // If the bundle was unloaded or loaded again meanwhile, the callbacks get null and the
        // table is left as it is.
        const std::shared_ptr<Asset> asset = IsCurrent() ? request->GetAsset() : nullptr;
        if (IsCurrent())
        {
            state.LoadedObjects[key] = {asset, true};
        }
        // Cleared before the callbacks run, so that the destructor does not erase the finished
        // entry.
        request = nullptr;
        // Those who wait now wait for this load, unless a newer one is on its way.
        std::vector<Callback> waiting;
        if (const LoadedObject* newer = FindLoadedObject(key); newer == nullptr || newer->IsLoaded)
        {
            // Taking the list out first lets a callback register again under the same name without
            // disturbing the loop below.
            if (auto node = state.loadingObjectsCallBack.extract(key))
            {
                waiting = std::move(node.mapped());
            }
        }
        Call(asset);
        for (const Callback& callback : waiting)
        {
            Guard("asset callback", [&] { callback(asset); });
        }
    }

    void Call(const std::shared_ptr<Asset>& asset) const
    {
        if (handle)
        {
            Guard("asset callback", [&] { handle(asset); });
        }
    }
};

ABManager::Records ABManager::Request(const std::string& bundleName, AssetUnloadMode unloadMode,
                                      bool isBattleResource)
{
    Names names = GetDependencies(bundleName);
    // The bundle itself goes first; IsComplete and LoadAssetAsync rely on finding it at the front.
    names.insert(names.begin(), bundleName);
    Records records;
    for (const std::string& name : names)
    {
        // Creates an empty entry if there is none. The reference stays good because a std::map
        // does not move its elements.
        Record& record = GetState().loadedAssetBundles[name];
        if (record)
        {
            // An existing record gains a reference, whether loaded or still on its way; a new one
            // keeps the count that it is made with.
            ++record->ReferencedCount;
        }
        else
        {
            record = std::make_shared<LoadedAssetBundle>();
            record->Request = Bundle::LoadAsync(FindFile(name));
        }
        Count(*record, unloadMode, isBattleResource);
        records.emplace_back(name, record);
    }
    return records;
}

Routine ABManager::LoadBundleAsync(std::string bundleName, AssetUnloadMode unloadMode, bool isBattleResource)
{
    // The arguments are taken by value because the routine outlives the call that starts it.
    const auto records = Request(bundleName, unloadMode, isBattleResource);
    while (!IsComplete(records))
    {
        co_await NextFrame();
    }
}

Routine ABManager::LoadAssetAsync(std::string bundleName, std::string assetName, AssetUnloadMode unloadMode,
                                  bool isBattleResource, Callback handle)
{
    const auto records = Request(bundleName, unloadMode, isBattleResource);
    while (!IsComplete(records))
    {
        co_await NextFrame();
    }
    const Record& own = records.front().second;
    // The bundle had arrived, but its record has left the table: the routine ends without calling
    // the handle. A bundle that was missing goes on instead, and AssetLoad normally answers with
    // null.
    if (own->IsLoaded && GetLoadedAssetBundle(bundleName) != own.get())
    {
        co_return; // everything was unloaded meanwhile
    }
    // Lives in the routine, so stopping it during the wait below runs the destructor, which gives
    // the place back.
    AssetLoad load(bundleName, assetName, std::move(handle));
    if (load.request)
    {
        co_await load.request;
        load.Finish();
    }
}

Routine ABManager::LoadObjectFromAssetBundle(std::string bundleName, std::string assetName, Callback handle)
{
    // Takes no reference and loads no bundle: the caller must already hold it loaded, or the
    // handle gets null.
    AssetLoad load(bundleName, assetName, std::move(handle));
    if (load.request)
    {
        co_await load.request;
        load.Finish();
    }
}

/// Also enters what has arrived.
bool ABManager::IsComplete(const Records& records)
{
    bool isComplete = true;
    for (const auto& [name, record] : records)
    {
        // A record without a request was loaded at once and needs no waiting.
        if (record->Request && !record->IsLoaded)
        {
            isComplete = record->Request->IsDone() && isComplete;
            // The loop goes on after a pending bundle, so that others which have arrived are
            // entered in the same frame.
            if (record->Request->IsDone())
            {
                TakeResult(name, *record);
            }
        }
    }
    // Only the bundle itself must be there: a dependency that is done but missing does not hold
    // this back.
    if (isComplete && records.front().second->IsLoaded)
    {
        records.front().second->IsAllDependenciesLoaded = true;
    }
    else if (isComplete)
    {
        // The bundle itself is missing, so the references that Request took on its dependencies
        // are given back. The first record is skipped because TakeResult has removed it.
        for (const auto& [name, record] : std::span(records).subspan(1))
        {
            // A name that has since passed to a newer record must not lose a reference here.
            if (GetLoadedAssetBundle(name) == record.get())
            {
                UnloadBundleInternal(name, true, false, false);
            }
        }
    }
    return isComplete;
}

void ABManager::RegisterLoadingObjectsCallBack(const std::string& assetName, Callback callBack)
{
    if (callBack)
    {
        GetState().loadingObjectsCallBack[assetName].push_back(std::move(callBack));
    }
}

void ABManager::RemoveLoadedObjects(const LoadedAssetBundle& record)
{
    // The names come from the bundle, so this has to run before Unload. They are used as keys just
    // as they are, and the table's keys are in lower case.
    for (const std::string& name : record.BundleObject->GetAssetNames())
    {
        GetState().LoadedObjects.erase(name);
    }
}

void ABManager::UnloadBundleInternal(const std::string& bundleName, bool isUnloadAllLoaedObjects,
                                     bool isIgnoreReference, bool isOnLineUpdating)
{
    auto& table = GetState().loadedAssetBundles;
    const auto found = table.find(bundleName);
    if (found == table.end())
    {
        return;
    }
    // Keeps the record alive past the erase below, since its bundle is unloaded last.
    const Record record = found->second;
    --record->ReferencedCount;
    if (record->UnloadMode != AssetUnloadMode::Normal)
    {
        // Calls for a kept bundle do not use up its count. NeverUnload stays in any case; another
        // kept mode gives way only during an online update.
        record->ReferencedCount = 1;
        if (record->UnloadMode == AssetUnloadMode::NeverUnload || !isOnLineUpdating)
        {
            // Normal bundles go by their count: with two references the first call leaves one and
            // returns, and the second reaches zero and unloads.
            return;
        }
    }
    else if (record->ReferencedCount >= 1 && !isIgnoreReference && !isOnLineUpdating)
    {
        return;
    }
    if (!record->IsLoaded)
    {
        record->ReferencedCount = 1; // those who wait for it go on
        return;
    }
    RemoveLoadedObjects(*record);
    table.erase(found);
    record->BundleObject->Unload(isUnloadAllLoaedObjects);
}

void ABManager::UnloadBundle(const std::string& bundleName, bool isUnloadAllLoaedObjects)
{
    // What nobody loaded holds nothing: others may use the bundles that it would need.
    if (GetLoadedAssetBundle(bundleName) != nullptr)
    {
        UnloadBundleInternal(bundleName, isUnloadAllLoaedObjects, false, false);
        // Dependencies give back one reference even if the bundle itself stays, because each load
        // of the bundle counted them as well.
        UnloadDependentBundles(bundleName, isUnloadAllLoaedObjects);
    }
}

void ABManager::UnloadDependentBundles(const std::string& bundleName, bool isUnloadAllLoaedObjects)
{
    for (const std::string& name : GetDependencies(bundleName))
    {
        UnloadBundleInternal(name, isUnloadAllLoaedObjects, false, false);
    }
}

void ABManager::UnloadAssetBundleByAssetPath(const std::string& assetPath)
{
    const auto bundle = AssetLoader::BundleAssetMapper.find(AssetLoader::PATH_URL_PREFIX + assetPath);
    auto& table = GetState().loadedAssetBundles;
    const auto found =
        bundle != AssetLoader::BundleAssetMapper.end() ? table.find(bundle->second) : table.end();
    // The count is lowered only if the bundle was found; an asset path without an entry in the
    // mapper changes nothing.
    if (found == table.end() || --found->second->ReferencedCount >= 1)
    {
        return;
    }
    const Record record = found->second;
    if (!record->IsLoaded)
    {
        // The load goes on with one reference, as in UnloadBundleInternal.
        record->ReferencedCount = 1;
        return;
    }
    RemoveLoadedObjects(*record);
    table.erase(found);
    record->BundleObject->Unload(true);
}

void ABManager::UnloadAllLoadedBundles(bool isUnloadAllLoadedObjects, bool isOnLineUpdating)
{
    State& state = GetState();
    const size_t bundles = state.loadedAssetBundles.size();
    const size_t assets = state.LoadedObjects.size();
    // The names are copied first because unloading erases from the table, which would break a loop
    // over it.
    Names names;
    for (const auto& [name, record] : state.loadedAssetBundles)
    {
        names.push_back(name);
    }
    for (const std::string& name : names)
    {
        // References are ignored here, but kept bundles and those still on their way may remain.
        UnloadBundleInternal(name, isUnloadAllLoadedObjects, true, isOnLineUpdating);
    }
    // Callbacks that were still waiting are dropped without being called.
    state.loadingObjectsCallBack.clear();
    const auto report = [](size_t before, size_t after, const char* what)
    {
        // With ten bundles before and three after, it reports 7 unloaded and 3 remaining.
        lmDebug::Log(Concat("AssetBundle Manager : unload ", uint64_t(before - after), " ", what, ", ",
                            uint64_t(after), " ", what, " remaining"));
    };
    report(bundles, state.loadedAssetBundles.size(), "bundles");
    report(assets, state.LoadedObjects.size(), "assets");
}

void ABManager::ReleaseKept()
{
    for (const auto& [name, record] : GetState().loadedAssetBundles)
    {
        // Lifts even NeverUnload. Nothing is unloaded by this; the bundles go with a later unload
        // call.
        record->UnloadMode = AssetUnloadMode::Normal;
    }
}

void ABManager::ResetBattleResourceUnloadState()
{
    for (const auto& [name, record] : GetState().loadedAssetBundles)
    {
        // The mark comes from Count, so bundles that were kept before the battle asked for them
        // hold their mode.
        if (record->IsBattleResource)
        {
            record->UnloadMode = AssetUnloadMode::Normal;
        }
    }
}

const ABManager::LoadedAssetBundle* ABManager::GetLoadedAssetBundle(const std::string& bundleName)
{
    const auto& table = GetState().loadedAssetBundles;
    const auto found = table.find(bundleName);
    // The table keeps ownership: the pointer is good only while the record stays there. A result
    // that is not null may still be loading.
    return found != table.end() ? found->second.get() : nullptr;
}

const ABManager::LoadedObject* ABManager::FindLoadedObject(const std::string& assetName)
{
    const auto& objects = GetState().LoadedObjects;
    // Expects the name already in lower case; callers convert it with ToLower.
    const auto found = objects.find(assetName);
    return found != objects.end() ? &found->second : nullptr;
}

} // namespace Client
