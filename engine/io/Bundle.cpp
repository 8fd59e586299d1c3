/*
 * Loads assets and scenes from bundle files and finds them by name across the loaded bundles. An
 * asset comes in two halves: a Decoding, which runs once on any thread, yields a maker, and
 * LoadAsset calls that maker and resolves the asset. Asynchronous loads gather the Decodings of an
 * asset and of what it refers to, run them in the background and end with LoadAsset. Enter fills
 * two tables shared by all bundles, for owners and scenes, and Unload clears them. Nothing locks
 * these, so only decoding and opening files belong on other threads.
 */
#include "engine/io/Bundle.h"
#include "engine/core/Background.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/BundleFile.h"
#include "engine/scene/AssetReader.h"

#include <atomic>

namespace Engine
{

/// The half of loading an asset that any thread can do: whoever needs it first does it, others wait.
struct Bundle::Decoding
{
    // Held because `member` points into it, and a Decoding can outlive its bundle in a request or
    // a scene.
    std::shared_ptr<const BundleFile> file;
    const BundleFile::Member* member;
    std::once_flag once;
    AssetReader::Maker maker;
    // Lets DropUnasked see whether the maker is ready without waiting for a thread that is still
    // decoding.
    std::atomic<bool> isDone = false;

    // Gives a reference, so that LoadAsset can take the maker out. It is empty if decoding failed
    // or the maker was taken; this Decoding doesn't try again.
    AssetReader::Maker& Run()
    {
        std::call_once(once,
                       [this]
                       {
                           Guard(member->name, [this] { Decode(); });
                           isDone = true;
                       });
        return maker;
    }

    void Decode()
    {
        const AssetReader* reader = AssetReader::Find(member->kind);
        if (reader == nullptr)
        {
            Log::Error(Concat(member->name, ": this program reads no ", member->kind));
            return;
        }
        maker = reader->Decode(member->name, {member->data, file});
    }
};

// Opens the file once, on the thread that comes first; another one waits for it. It is apart from
// the request so that the background work touches nothing else of that.
struct BundleRequest::Opening
{
    std::filesystem::path path;
    std::once_flag once;
    std::shared_ptr<const BundleFile> file;

    const std::shared_ptr<const BundleFile>& Run()
    {
        std::call_once(once, [this] { file = BundleFile::Open(path); });
        return file;
    }
};

namespace
{

/// Which loaded bundles have an asset of that name; the one that was loaded last counts.
using Owners = std::unordered_map<std::string, std::vector<Bundle*>>;
Owners& GetOwners()
{
    static auto& owners = *new Owners(); // outlives every holder of a bundle
    return owners;
}

// back() needs a list that isn't empty: Unload removes a name together with its last owner.
Bundle* FindOwner(std::string_view name)
{
    const auto found = GetOwners().find(std::string(name));
    return found != GetOwners().end() ? found->second.back() : nullptr;
}

// FindScene copies this, so a scene that was found can still be read after its bundle is unloaded:
// `file` keeps the bytes under `text`.
struct SceneText
{
    std::shared_ptr<const BundleFile> file;
    std::string_view text;
    std::function<void()> decodeReferences;
};
std::map<std::string, SceneText>& GetScenes()
{
    static auto& scenes = *new std::map<std::string, SceneText>();
    return scenes;
}

constexpr std::string_view SceneKind = ".scene";
constexpr int DeepestReference = 200;

} // namespace

// Whoever needs the bundle now can call this before the background work ends, and waits for the
// file in Run(). The later call finds the request done and doesn't enter the bundle twice. Enter
// belongs here and not in Opening, since it changes the shared tables.
void BundleRequest::Complete()
{
    if (!IsDone())
    {
        const auto file = opening->Run();
        bundle = file ? Bundle::Enter(file) : nullptr;
        Finish();
    }
}

std::shared_ptr<Bundle> Bundle::Load(const std::filesystem::path& path)
{
    auto file = BundleFile::Open(path);
    return file ? Enter(std::move(file)) : nullptr;
}

std::shared_ptr<BundleRequest> Bundle::LoadAsync(const std::filesystem::path& path)
{
    auto request = std::make_shared<BundleRequest>();
    request->opening = std::make_shared<BundleRequest::Opening>();
    request->opening->path = path;
    Background::Run([opening = request->opening] { opening->Run(); }, [request] { request->Complete(); });
    return request;
}

std::shared_ptr<Bundle> Bundle::Enter(std::shared_ptr<const BundleFile> file)
{
    const std::shared_ptr<Bundle> bundle(new Bundle(std::move(file)));
    for (const BundleFile::Member& member : bundle->file->GetMembers())
    {
        bundle->entries.emplace(member.name, Entry());
        GetOwners()[member.name].push_back(bundle.get());
    }
    // A second pass, because a scene may refer to members that come after it, and references are
    // found only through the names registered above.
    for (const BundleFile::Member& member : bundle->file->GetMembers())
    {
        if (member.kind == SceneKind)
        {
            Decodings decodings;
            CollectReferences(&member, decodings);
            GetScenes()[member.name] = {bundle->file, member.data, [decodings] { Decode(decodings); }};
        }
    }
    return bundle;
}

Bundle::~Bundle()
{
    // The tables hold plain pointers to this bundle, which must be gone before it is. Assets in
    // use live on.
    Unload(false);
}

void Bundle::Unload(bool withAssets)
{
    // Only the first call does anything, so the destructor may follow an explicit Unload.
    if (!std::exchange(isLoaded, false))
    {
        return;
    }
    for (const BundleFile::Member& member : file->GetMembers())
    {
        const auto owners = GetOwners().find(member.name);
        std::erase(owners->second, this);
        if (owners->second.empty())
        {
            GetOwners().erase(owners);
        }
        if (member.kind == SceneKind)
        {
            const auto scene = GetScenes().find(member.name);
            // A bundle loaded later may have put its own scene under this name. The file tells
            // whose it is.
            if (scene != GetScenes().end() && scene->second.file == file)
            {
                GetScenes().erase(scene);
            }
        }
    }
    // The entries are taken out first, so whatever an asset's Unload sets off finds this bundle
    // empty and not a map that is being walked.
    for (const auto& [name, entry] : std::exchange(entries, {}))
    {
        if (const auto asset = entry.asset.lock(); asset && withAssets)
        {
            asset->Unload();
        }
    }
}

// Gives the asset if it is still alive, otherwise makes it anew. Nothing comes back for an unknown
// name, a failed half or too deep a nesting.
std::shared_ptr<Asset> Bundle::LoadAsset(std::string_view name)
{
    const auto found = entries.find(name);
    if (found == entries.end())
    {
        return nullptr;
    }
    Entry& entry = found->second;
    if (auto asset = entry.asset.lock(); asset && asset->IsAlive())
    {
        return asset;
    }
    static int depth = 0; // an asset that is resolved loads others
    // Counts the calls that are nested through Resolve. The limit ends a long chain of references
    // before it uses up the stack.
    if (depth >= DeepestReference)
    {
        Log::Error(Concat(name, ": too many assets refer to each other in a row"));
        return nullptr;
    }
    const auto decoding = Begin(name);
    // A maker serves once, so the entry lets go of the Decoding; if the asset dies, the next load
    // decodes afresh. The local copy keeps it until then.
    entry.decoding = nullptr;
    std::shared_ptr<Asset> asset;
    // Decodes here if no thread has begun, and otherwise waits for the one that has.
    if (const auto make = std::exchange(decoding->Run(), nullptr))
    {
        Guard(name, [&] { asset = make(); });
    }
    if (!asset)
    {
        return nullptr;
    }
    // Known before it is resolved, so assets that refer to each other in a circle find this one
    // instead of making it again.
    entry.asset = asset;
    const auto self = shared_from_this(); // resolving may unload the bundle
    ++depth;
    Guard(name, [&] { asset->Resolve(); });
    --depth;
    if (asset->GetName() == name) // messages named the whole path so far
    {
        // "ui/icon.png" becomes "icon". An asset that has taken another name meanwhile keeps that.
        asset->SetName(std::filesystem::path(name).stem().string());
    }
    return asset;
}

// The name must be among the entries. The result refers to the entry's own pointer, which
// LoadAsset clears, so whoever needs it longer copies it.
const std::shared_ptr<Bundle::Decoding>& Bundle::Begin(std::string_view name)
{
    auto& decoding = entries.at(name).decoding;
    if (!decoding)
    {
        decoding = std::make_shared<Decoding>();
        decoding->file = file;
        decoding->member = file->Find(name);
    }
    return decoding;
}

// Adds the asset's Decoding unless the asset is alive. The member comes back only if its Decoding
// is new, and nothing otherwise, so the walk follows its references once and circles come to an
// end.
const BundleFile::Member* Bundle::Collect(std::string_view name, Decodings& decodings)
{
    const Entry& entry = entries.at(name);
    const auto asset = entry.asset.lock();
    if (asset && asset->IsAlive())
    {
        return nullptr;
    }
    // Asked before Begin, which would make it true. A Decoding that was begun is still added, so
    // this load waits for it too.
    const bool isBegun = entry.decoding != nullptr;
    decodings.push_back(Begin(name));
    return isBegun ? nullptr : file->Find(name);
}

void Bundle::CollectReferences(const BundleFile::Member* member, Decodings& decodings)
{
    // No calls within calls: they may go a long way.
    std::vector<const BundleFile::Member*> open{member};
    while (!open.empty())
    {
        const BundleFile::Member* next = open.back();
        open.pop_back();
        if (next == nullptr)
        {
            continue;
        }
        for (const std::string& reference : next->references)
        {
            // The owner may be another bundle. A reference that no loaded bundle has is passed
            // over.
            if (Bundle* owner = FindOwner(reference))
            {
                open.push_back(owner->Collect(reference, decodings));
            }
        }
    }
}

void Bundle::Decode(const Decodings& decodings)
{
    for (const auto& decoding : decodings)
    {
        decoding->Run();
    }
}

std::shared_ptr<AssetRequest> Bundle::LoadAssetAsync(const std::string& name)
{
    auto request = std::make_shared<AssetRequest>();
    const auto found = entries.find(name);
    const auto asset = found != entries.end() ? found->second.asset.lock() : nullptr;
    // An unknown name finishes at once with nothing, a living asset at once with itself.
    if (found == entries.end() || (asset && asset->IsAlive()))
    {
        request->asset = asset;
        request->Finish();
        return request;
    }
    Decodings decodings;
    // Gathered before the background work starts, because the walk reads and changes entries that
    // have no lock.
    CollectReferences(Collect(name, decodings), decodings);
    Background::Run([decodings] { Decode(decodings); },
                    [self = shared_from_this(), name, request]
                    {
                        // `self` keeps the bundle in existence, but it may have been unloaded
                        // meanwhile. Then LoadAsset finds no entry, and the request finishes with
                        // nothing.
                        request->asset = self->LoadAsset(name);
                        request->Finish();
                    });
    return request;
}

std::vector<std::string> Bundle::GetAssetNames() const
{
    std::vector<std::string> names;
    for (const BundleFile::Member& member : file->GetMembers())
    {
        names.push_back(ToLower(member.name));
    }
    return names;
}

std::shared_ptr<Asset> Bundle::Find(std::string_view name)
{
    Bundle* owner = FindOwner(name);
    // The shared pointer holds the owner while it loads.
    return owner != nullptr ? owner->shared_from_this()->LoadAsset(name) : nullptr;
}

// Frees what was decoded but never taken by LoadAsset.
void Bundle::DropUnasked()
{
    for (const auto& [name, owners] : GetOwners())
    {
        for (Bundle* owner : owners)
        {
            auto& decoding = owner->entries.at(name).decoding;
            // One that isn't done stays, since another thread may be writing its maker right now.
            if (decoding && decoding->isDone)
            {
                decoding->maker = nullptr; // a scene may keep the rest
                decoding = nullptr;
            }
        }
    }
}

// Gives a function that first decodes what the scene refers to and then returns its text, or an
// empty one if no loaded bundle has the scene. It works from its own copy and touches no shared
// table.
std::function<std::string()> Bundle::FindScene(const std::string& name)
{
    const auto found = GetScenes().find(name);
    if (found == GetScenes().end())
    {
        return nullptr;
    }
    return [scene = found->second]
    {
        scene.decodeReferences();
        return std::string(scene.text);
    };
}

} // namespace Engine
