/*
 * Passes each search for an asset on to one replaceable finder, and returns its answer only if the
 * asset's dynamic class is the wanted one or derived from it.
 */
#include "engine/scene/AssetSource.h"
#include "engine/core/Class.h"

namespace Engine
{

namespace
{

AssetSource::Finder& GetFinder()
{
    static AssetSource::Finder finder;
    return finder;
}

} // namespace

void AssetSource::Set(Finder finder)
{
    GetFinder() = std::move(finder);
}

std::shared_ptr<Asset> AssetSource::Find(const std::string& path, const Class& wanted)
{
    auto asset = GetFinder() ? GetFinder()(path, wanted) : nullptr;
    const Class* type = asset ? FindClass(typeid(*asset)) : nullptr;
    return type != nullptr && type->IsA(&wanted) ? asset : nullptr;
}

} // namespace Engine
