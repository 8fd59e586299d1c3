/*
 * Composes the paths and file names under which bundles, archives and version notes are kept, with
 * a few helpers that move bundles and list content folders. Workspace paths grow in steps: the
 * workspace lies under the persistent folder, the platform folder in it, and the bundle folder in
 * that. The platform is read again on each call, and nothing is cached. The path getters create no
 * folders; that is left to CheckDirectory.
 */
#include "client/assets/ABUtility.h"
#include "client/assets/IOUtility.h"
#include "engine/core/Log.h"

namespace AssetBundleManagement
{

using Engine::Application;
using Engine::Concat;

// The names keep their mixed case, "OSX" beside "ios", because they become folder names as they
// stand; callers that need lower case convert the finished name.
std::string ABUtility::GetPlatformFromBuildTarget(Application::Platform platform)
{
    switch (platform)
    {
    case Application::Platform::Mac:
        return "OSX";
    case Application::Platform::Windows:
        return "Windows";
    case Application::Platform::IPhone:
        return "ios";
    case Application::Platform::Android:
        return "android";
    case Application::Platform::Browser:
        return "WebGL";
    default:
        return {};
    }
}

std::string ABUtility::GetPlatformName()
{
    return GetPlatformFromBuildTarget(Application::platform);
}

std::string ABUtility::GetManifestBundleName()
{
    return Engine::ToLower(MANIFEST_BUNDLE_NAME);
}

ABUtility::Path ABUtility::GetWorkspaceDiretory()
{
    return Application::persistentFolder / ASSET_BUNDLE_WORKSPACE_DIRECTORY_NAME;
}

ABUtility::Path ABUtility::GetClientAssetBundleRootDirectory()
{
    return GetWorkspaceDiretory();
}

ABUtility::Path ABUtility::GetWorkspacePlatformDirectory()
{
    const std::string platform = GetPlatformName();
    return platform.empty() ? Path() : GetWorkspaceDiretory() / platform;
}

ABUtility::Path ABUtility::GetWorkspaceAssetBundlesDiretory()
{
    const Path folder = GetWorkspacePlatformDirectory();
    // An empty path must stay empty: joined with the folder name it would become the relative path
    // "AssetBundles", below the current directory.
    return folder.empty() ? folder : folder / ASSET_BUNDLE_CONTAIN_DIRECTORY_NAME;
}

ABUtility::Path ABUtility::GetBuildOutputDirectory()
{
    return GetWorkspaceAssetBundlesDiretory();
}

ABUtility::Path ABUtility::GetStreamingAssetBundlePlatFormPath()
{
    return Application::builtInFolder / ASSET_BUNDLE_CONTAIN_DIRECTORY_NAME / "Android";
}

std::string ABUtility::GetBundleVersionFileNameForBuildTarget()
{
    return Concat("bundle_", GetPlatformName(), ".version");
}

// On Windows this gives "addon_windows.jpg", while the version file above keeps the case:
// "bundle_Windows.version".
std::string ABUtility::GetZipFileName()
{
    return Engine::ToLower(Concat("addon_", GetPlatformName(), ".jpg"));
}

std::string ABUtility::GetZipFileName(std::string_view version)
{
    return Engine::ToLower(Concat("patch_", GetPlatformName(), "_", version, ".jpg"));
}

std::string ABUtility::GetHistoryUpdateListJsonFileName(std::string_view version)
{
    return Engine::ToLower(Concat("update_list_", GetPlatformName(), "_v", version));
}

ABUtility::Path ABUtility::GetProjectDirectoryPath()
{
    // The data folder of the desktop project is its "Assets".
    const std::string folder = Application::dataFolder.string();
    // Cuts six characters, the length of "Assets", without comparing them: "D:/game/Assets"
    // becomes "D:/game/". The min keeps the unsigned difference from wrapping when the folder's
    // name is shorter.
    return folder.substr(0, folder.size() - std::min(folder.size(), std::strlen(PROJECT_ASSET_ROOT_NAME)));
}

ABUtility::Path ABUtility::GetBuildWorkspaceDirectory()
{
    return GetProjectDirectoryPath() / ASSET_BUNDLE_WORKSPACE_DIRECTORY_NAME;
}

ABUtility::Path ABUtility::GetAssetBundleBackUpRootPath()
{
    return GetProjectDirectoryPath() / "AssetBundles_Backup";
}

void ABUtility::CheckDirectory(const Path& path)
{
    IOUtility::CheckDirectory(path);
}

void ABUtility::MoveManifestBundleToDirectory(const Path& bundleFolder, const Path& targetFolder)
{
    IOUtility::ReplaceFile(bundleFolder / GetManifestBundleName(), targetFolder / GetManifestBundleName());
}

void ABUtility::MoveNewestBundlesToDirectory(const std::vector<std::string>& updateList,
                                             const Path& bundleFolder, const Path& targetFolder)
{
    // Emptying comes before the moves; afterwards it would take the bundles that have just
    // arrived.
    IOUtility::DeleteAllFiles(targetFolder);
    IOUtility::CheckDirectory(targetFolder);
    for (const std::string& name : updateList)
    {
        IOUtility::ReplaceFile(bundleFolder / name, targetFolder / name);
    }
}

std::vector<std::pair<ABUtility::Path, std::vector<ABUtility::Path>>> ABUtility::GetFolderMap(
    const Path& path)
{
    // The root comes first, so files directly in it are listed too.
    std::vector<Path> folders{path};
    const auto below = IOUtility::GetAllDirectoryPaths(path);
    folders.insert(folders.end(), below.begin(), below.end());
    std::vector<std::pair<Path, std::vector<Path>>> map;
    for (const Path& folder : folders)
    {
        auto files = Engine::Files::FilesIn(folder);
        std::erase_if(files,
                      [](const Path& file)
                      {
                          const std::string extension = Engine::ToLower(file.extension().string());
                          return extension == EXTENTION_META || extension == EXTENTION_CS ||
                                 extension == EXTENTION_EXR || extension == EXTENTION_ASSET;
                      });
        // A folder whose files were all filtered out still gets an entry, with an empty list.
        map.emplace_back(folder, std::move(files));
    }
    return map;
}

// "UI_Main-Menu 2" becomes "uimainmenu2". Different names can end up the same: "a_b" and "AB" both
// give "ab".
std::string ABUtility::FormatBundleName(std::string_view name)
{
    std::string formatted = Engine::ToLower(name);
    std::erase_if(formatted, [](char c) { return c == '_' || c == '-' || c == ' '; });
    return formatted;
}

void ABUtility::WriteLine(const std::vector<std::string>& parts)
{
    std::string line;
    for (const std::string& part : parts)
    {
        // The gap depends on the text so far, not on the position: leading empty parts leave none,
        // an empty part in the middle leaves two in a row.
        line += (line.empty() ? "" : "     ") + part;
    }
    Engine::Log::Info(line);
}

} // namespace AssetBundleManagement
