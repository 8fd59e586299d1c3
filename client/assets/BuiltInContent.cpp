#include "client/assets/BuiltInContent.h"
#include "client/assets/ABManager.h"
#include "client/assets/ABUtility.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/ContentPath.h"
#include "client/assets/IOUtility.h"
#include "client/assets/ResourcesLoadManager.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/graphics/Shader.h"
#include "engine/io/Resources.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Scenes.h"

namespace Client
{

using namespace Engine;
using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;

namespace
{

std::shared_ptr<Asset> FindReferred(const std::string& path, const Class&)
{
    const std::string name = ContentPath::ToName(path);
    auto asset = Bundle::Find(name);
    // Code may name an asset whose bundle nobody has loaded.
    if (!asset && AssetLoader::BundleAssetMapper.contains(name))
    {
        asset = AssetLoader::LoadGlobalAsset(name);
    }
    return asset;
}

} // namespace

bool BuiltInContent::Open()
{
    const auto file = Application::builtInFolder / "resources";
    auto resources = std::filesystem::is_regular_file(file) ? Bundle::Load(file) : nullptr;
    if (!resources)
    {
        Log::Error(
            Concat(Application::builtInFolder.string(),
                   " holds no packed content; the program pack writes such a folder: pack CONTENT OUTPUT"));
        return false;
    }
    Resources::Use(std::move(resources));
    Scenes::SetSource(&Bundle::FindScene);
    AssetSource::Set(&FindReferred);
    Shader::SetSource([](const std::string& path) { return Resources::ReadText("shaders/" + path); });
    return true;
}

void BuiltInContent::Close()
{
    ResourcesLoadManager::GetInstance().RemoveAllAtlas();
    ABManager::Clear();
    AssetSource::Set(nullptr);
    Shader::SetSource(nullptr);
    Scenes::SetSource(nullptr);
    Resources::Use(nullptr);
}

void BuiltInContent::InstallWorkspace()
{
    const auto workspace = ABUtility::GetWorkspacePlatformDirectory();
    const auto map = ABUtility::GetStreamingAssetBundlePlatFormPath() / "main_map";
    const auto note = workspace / "built_in_map"; // which of them is in the workspace's map already
    IOUtility::CheckDirectory(workspace);
    const std::string digest = IOUtility::GetFileMD5(map);
    if (digest.empty())
    {
        return;
    }
    if (IOUtility::GetFileData(note) != digest)
    {
        // Its name sorts before those of downloaded maps, which know better.
        IOUtility::ReplaceFile(map, workspace / ABUtility::ASSET_MAP_DIRECTORY_NAME / "0_built_in");
        IOUtility::WriteTextFile(note, digest);
    }
    // Below all that the workspace knows: should its own map be lost, what the program came with is still
    // found.
    AssetLoader::AddAdditionMapper(ABExtractItemBuilder::BuildAssetMapper(map));
}

} // namespace Client
