#pragma once

#include "client/assets/ABUtility.h"

namespace Client
{

/// Which add-on packages there are, and which are installed: "PackageManifest.json" of the workspace.
class PackageManifest
{
public:
    struct AddonInfo
    {
        std::string name; // of the archive
        bool isDownloaded = false;
        AssetBundleManagement::DownloadFlag flag = AssetBundleManagement::DownloadFlag::Immediately;
        AssetBundleManagement::StoreLocation location = AssetBundleManagement::StoreLocation::App_Built_In;

        std::string ToText() const;
    };

    /// A missing file is an empty list. False, with the reason logged, for a damaged one.
    bool Load(const std::filesystem::path& file);
    /// Only what was loaded is written: an empty list in its place would be for good.
    [[nodiscard]] bool Write(const std::filesystem::path& file) const;

    AddonInfo* Find(std::string_view name);
    /// Those that the update has to install.
    std::vector<std::string> GetPending(AssetBundleManagement::StoreLocation location) const;
    /// The expansion file holds all that would come from the server.
    void MarkServerAddons();

    const std::vector<AddonInfo>& GetAddons() const { return addons; }

private:
    std::vector<AddonInfo> addons; // in the file's order
    bool isLoaded = false;
};

} // namespace Client
