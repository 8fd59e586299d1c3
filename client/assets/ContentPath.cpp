/*
 * Turns a content path into the name that bundles use, by dropping a lower-case first folder and
 * sometimes the last extension.
 */
#include "client/assets/ContentPath.h"
#include "client/assets/AssetLoader.h"
#include "engine/scene/AssetReader.h"

namespace Client
{

std::string ContentPath::ToName(std::string_view path)
{
    std::filesystem::path name(path);
    const size_t slash = path.find('/');
    if (slash != std::string_view::npos && path[0] >= 'a' && path[0] <= 'z')
    {
        name = path.substr(slash + 1);
    }
    if (path.starts_with("resources/"))
    {
        return name.replace_extension().string();
    }
    // "pictures/Atlas/Icons.png.atlas" gives "Atlas/Icons.png" here, which is taken if a reader is
    // found for it.
    const std::filesystem::path shorter = std::filesystem::path(name).replace_extension();
    return AssetLoader::PATH_URL_PREFIX +
           (Engine::AssetReader::Find(shorter.string()) != nullptr ? shorter : name).string();
}

} // namespace Client
