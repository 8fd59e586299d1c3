#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

/// Which bundles a bundle needs. Its text is a JSON object: the names of the needed ones under each name.
class BundleManifest : public Asset
{
public:
    using Names = std::vector<std::string>;

    BundleManifest() = default;
    explicit BundleManifest(std::map<std::string, Names> dependencies) : dependencies(std::move(dependencies))
    {
    }

    /// Directly and indirectly, always in the same order.
    const Names& GetAllDependencies(const std::string& bundle) const;

private:
    std::map<std::string, Names> dependencies;
};

} // namespace Engine
