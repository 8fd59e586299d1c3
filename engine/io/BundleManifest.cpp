/*
 * Turns the JSON text of a manifest into an asset that answers which bundles a bundle needs. The
 * reader is registered for ".manifest" when the program's static objects are set up.
 */
#include "engine/io/BundleManifest.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/scene/AssetReader.h"

namespace Engine
{

namespace
{

std::shared_ptr<Asset> Read(const std::string& name, std::string_view text)
{
    std::string reason;
    const auto tree = Json::Parse(text, &reason);
    if (!tree)
    {
        Log::Error("manifest " + name + ": " + reason);
        return nullptr;
    }
    std::map<std::string, BundleManifest::Names> dependencies;
    for (const auto& [bundle, needed] : tree->Members())
    {
        // A bundle that needs none gets no entry and is answered like an unknown one.
        for (const Json& other : needed.Items())
        {
            dependencies[bundle].push_back(other.ToText());
        }
    }
    return MakeAsset<BundleManifest>(name, std::move(dependencies)).Share();
}

const AssetReader manifestReader(typeid(BundleManifest), &Read, {".manifest"});

} // namespace

const BundleManifest::Names& BundleManifest::GetAllDependencies(const std::string& bundle) const
{
    // Static, since a reference to it is returned. Lists come back as the text has them; nothing
    // is followed here.
    static const Names none;
    const auto found = dependencies.find(bundle);
    return found != dependencies.end() ? found->second : none;
}

} // namespace Engine

DESCRIBE(Engine::BundleManifest, Engine::Asset) {}
