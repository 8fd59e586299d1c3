#include "engine/scene/AssetSource.h"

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
    return GetFinder() ? GetFinder()(path, wanted) : nullptr;
}

} // namespace Engine
