#pragma once

#include "engine/core/Asset.h"

namespace Engine
{
class Atlas;
}

namespace Client
{

/// The interface's atlases (GameAtlas), each kept as long as somebody holds it.
class ResourcesLoadManager
{
public:
    static ResourcesLoadManager& GetInstance();

    /// Counts one more holder. Null, with a line in the log, for one that is unknown or missing: nobody holds
    /// it, and the next request tries again.
    Engine::Held<Engine::Atlas> GetAtlasByName(const std::string& atlasName);
    void RemoveAtlasByName(const std::string& atlasName);
    /// Whoever holds them.
    void RemoveAllAtlas();

    int CountHolders(const std::string& atlasName) const;

private:
    ResourcesLoadManager() = default;

    struct AtlasData
    {
        int LoadedCount = 0;
        Engine::Held<Engine::Atlas> LoadedAtlas;
    };
    std::map<std::string, AtlasData> loadedAtlas;
};

} // namespace Client
