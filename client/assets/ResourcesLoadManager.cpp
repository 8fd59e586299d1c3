/*
 * Loads the interface's atlases on demand and counts their holders. GetAtlasByName() finds the
 * path in a fixed table, loads the atlas if it is not there and adds one to its count;
 * RemoveAtlasByName() takes one off and drops the entry at zero. Each successful get therefore
 * needs one remove.
 */
#include "client/assets/ResourcesLoadManager.h"
#include "client/assets/AssetLoader.h"
#include "client/base/GameAtlas.h"
#include "client/base/lmDebug.h"
#include "engine/widgets/Atlas.h"

namespace Client
{

using Engine::Concat;

namespace
{

const std::map<std::string, std::string> atlasUrls{
    {GameAtlas::BuffIconAtlas, "Atlas/BuffIcon/BuffIcon.png"},
    {GameAtlas::BattleMainUIAtlas, "Atlas/BattleUI/BattleUIAtlas.png"},
    {GameAtlas::BorderBoxAtlas, "Atlas/BorderBox/BorderBox.png"},
};

} // namespace

ResourcesLoadManager& ResourcesLoadManager::GetInstance()
{
    static ResourcesLoadManager instance;
    return instance;
}

Engine::Held<Engine::Atlas> ResourcesLoadManager::GetAtlasByName(const std::string& atlasName)
{
    const auto url = atlasUrls.find(atlasName);
    if (url == atlasUrls.end())
    {
        lmDebug::LogError(Concat("there is no atlas named ", atlasName));
        return nullptr;
    }
    // A first request makes the entry here with a count of 0; if the load fails, it is erased
    // again below.
    AtlasData& data = loadedAtlas[atlasName];
    // It reads null when its bundle was unloaded under it.
    const bool isThere = data.LoadedAtlas != nullptr;
    lmDebug::Log(Concat("ResourcesLoadManager GetAtlasByName ", isThere ? 2 : 1));
    if (!isThere)
    {
        data.LoadedAtlas = AssetLoader::LoadAsset<Engine::Atlas>(url->second);
    }
    if (!data.LoadedAtlas)
    {
        lmDebug::LogError(Concat("atlas ", atlasName, " cannot be loaded"));
        loadedAtlas.erase(atlasName);
        return nullptr;
    }
    // Counted only once the atlas is there. After a reload the earlier holders are still in the
    // count.
    lmDebug::Log(Concat("GetAtlasByName times: ", ++data.LoadedCount));
    return data.LoadedAtlas;
}

void ResourcesLoadManager::RemoveAtlasByName(const std::string& atlasName)
{
    const auto found = loadedAtlas.find(atlasName);
    // With two holders the first call leaves 1 and the second erases the entry. A name that is not
    // loaded is ignored.
    if (found != loadedAtlas.end() && --found->second.LoadedCount <= 0)
    {
        loadedAtlas.erase(found);
        lmDebug::Log("RemoveAtlasByName success: " + atlasName);
    }
}

void ResourcesLoadManager::RemoveAllAtlas()
{
    loadedAtlas.clear();
}

int ResourcesLoadManager::CountHolders(const std::string& atlasName) const
{
    const auto found = loadedAtlas.find(atlasName);
    return found != loadedAtlas.end() ? found->second.LoadedCount : 0;
}

} // namespace Client
