#pragma once

#include "engine/core/Asset.h"
#include "engine/core/AsyncOperation.h"
#include "engine/io/BundleFile.h"

namespace Engine
{

class Bundle;

/// An asset on its way: null in the end when there is none.
class AssetRequest : public AsyncOperation
{
public:
    const std::shared_ptr<Asset>& GetAsset() const { return asset; }

private:
    friend class Bundle;
    std::shared_ptr<Asset> asset;
};

/// A bundle on its way: null in the end when its file is missing or broken.
class BundleRequest : public AsyncOperation
{
public:
    const std::shared_ptr<Bundle>& GetBundle() const { return bundle; }
    /// Ends it now, for whoever cannot wait; the file is still read once.
    void Complete();

private:
    friend class Bundle;
    struct Opening;
    std::shared_ptr<Opening> opening;
    std::shared_ptr<Bundle> bundle;
};

/// A bundle file whose assets are in use. Main thread only; files are read and assets decoded off it where
/// the name says so. Assets find those that they refer to in all bundles that are loaded.
class Bundle : public std::enable_shared_from_this<Bundle>
{
public:
    static std::shared_ptr<Bundle> Load(const std::filesystem::path& path);
    static std::shared_ptr<BundleRequest> LoadAsync(const std::filesystem::path& path);
    ~Bundle();

    /// One object for each name, as long as somebody holds it. Null, with the reason logged, when it is
    /// broken; null for a name that the bundle lacks.
    std::shared_ptr<Asset> LoadAsset(std::string_view name);
    /// With all that it refers to. Done at once when the asset is there.
    std::shared_ptr<AssetRequest> LoadAssetAsync(const std::string& name);
    /// In lower case.
    std::vector<std::string> GetAssetNames() const;
    const BundleFile& GetFile() const { return *file; }

    /// Gives nothing any more. Its assets stay with those who hold them, or read null everywhere from now on.
    void Unload(bool withAssets);

    /// From whichever loaded bundle has it.
    static std::shared_ptr<Asset> Find(std::string_view name);
    /// What reads the text of a scene in a loaded bundle, on any thread and also once that is unloaded; null
    /// when there is none. It decodes on the way what the scene refers to.
    static std::function<std::string()> FindScene(const std::string& name);
    /// Forgets what was decoded ahead and not asked for since: the pictures of a screen's other pages.
    /// Whoever asks later waits for it.
    static void DropUnasked();

private:
    friend class BundleRequest;
    struct Decoding;
    struct Entry
    {
        std::weak_ptr<Asset> asset;
        std::shared_ptr<Decoding> decoding; // begun, and not asked for yet
    };
    using Decodings = std::vector<std::shared_ptr<Decoding>>;

    explicit Bundle(std::shared_ptr<const BundleFile> opened) : file(std::move(opened)) {}
    static std::shared_ptr<Bundle> Enter(std::shared_ptr<const BundleFile> file);
    const std::shared_ptr<Decoding>& Begin(std::string_view name);
    /// Adds the asset if it has to be decoded. Its member, unless what that refers to is known already.
    const BundleFile::Member* Collect(std::string_view name, Decodings& decodings);
    /// Adds all that the member, which may be null, refers to, directly or through others.
    static void CollectReferences(const BundleFile::Member* member, Decodings& decodings);
    static void Decode(const Decodings& decodings);

    std::shared_ptr<const BundleFile> file;
    std::unordered_map<std::string_view, Entry> entries; // by the member's name
    bool isLoaded = true;
};

} // namespace Engine
