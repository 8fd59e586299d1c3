#pragma once

#include "engine/core/Text.h"
#include "engine/device/Application.h"

namespace AssetBundleManagement
{

/// When a package has to be there.
enum class DownloadFlag
{
    Immediately,
    Deferred
};

/// Where a package comes from.
enum class StoreLocation
{
    App_Built_In,
    Server
};

/// The layout of the workspace that holds downloaded bundles, asset maps and what the update notes about
/// them.
class ABUtility
{
public:
    using Path = std::filesystem::path;

    static constexpr const char* MANIFEST_BUNDLE_NAME = "assetbundlemanifest";
    static constexpr const char* ASSET_BUNDLE_CONTAIN_DIRECTORY_NAME = "AssetBundles";
    static constexpr const char* ASSET_BUNDLE_WORKSPACE_DIRECTORY_NAME = "AssetBundles";
    static constexpr const char* ASSET_MAP_DIRECTORY_NAME = "maps";
    static constexpr const char* CLIENT_ASSET_VERSION = "clientAssetVersion"; // of the installed patches
    static constexpr const char* BUNDLE_VERSION = "bundle_version";           // of each of their bundles
    static constexpr const char* PACKAGE_MANIFEST = "PackageManifest.json";   // of add-on packages
    static constexpr const char* PROJECT_ASSET_ROOT_NAME = "Assets";
    static constexpr const char* EXTENTION_META = ".meta";
    static constexpr const char* EXTENTION_CS = ".cs";
    static constexpr const char* EXTENTION_EXR = ".exr";
    static constexpr const char* EXTENTION_ASSET = ".asset";

    /// Empty for a platform without a workspace; the paths below are then empty too.
    static std::string GetPlatformFromBuildTarget(Engine::Application::Platform platform);
    static std::string GetPlatformName();
    static std::string GetManifestBundleName();

    static Path GetWorkspaceDiretory();
    static Path GetClientAssetBundleRootDirectory();
    static Path GetWorkspacePlatformDirectory();
    static Path GetWorkspaceAssetBundlesDiretory();
    static Path GetBuildOutputDirectory();
    static Path GetStreamingAssetBundlePlatFormPath();

    static std::string GetBundleVersionFileNameForBuildTarget();
    static std::string GetZipFileName();
    static std::string GetZipFileName(std::string_view version);
    static std::string GetHistoryUpdateListJsonFileName(std::string_view version);

    // Of the desktop project.
    static Path GetProjectDirectoryPath();
    static Path GetBuildWorkspaceDirectory();
    static Path GetAssetBundleBackUpRootPath();

    static void CheckDirectory(const Path& path);
    static void MoveManifestBundleToDirectory(const Path& bundleFolder, const Path& targetFolder);
    /// Leaves only the listed bundles in the target.
    static void MoveNewestBundlesToDirectory(const std::vector<std::string>& updateList,
                                             const Path& bundleFolder, const Path& targetFolder);
    /// Each folder of the tree with the files directly in it that content is made of.
    static std::vector<std::pair<Path, std::vector<Path>>> GetFolderMap(const Path& path);
    static std::string FormatBundleName(std::string_view name);
    template <class... Arguments> static void DebugLog(const Arguments&... arguments)
    {
        WriteLine({Engine::Concat(arguments)...});
    }

private:
    static void WriteLine(const std::vector<std::string>& parts);
};

} // namespace AssetBundleManagement
