/*
 * Serves the program's own assets and texts out of one bundle, which Use() puts into a static
 * slot. While that slot is empty, each loader gives an empty result instead of failing.
 */
#include "engine/io/Resources.h"
#include "engine/core/Describe.h"

namespace Engine
{

namespace
{

std::shared_ptr<Bundle>& GetBundle()
{
    static std::shared_ptr<Bundle> bundle;
    return bundle;
}

} // namespace

void Resources::Use(std::shared_ptr<Bundle> bundle)
{
    GetBundle() = std::move(bundle);
}

std::shared_ptr<Asset> Resources::Load(const std::string& name)
{
    return GetBundle() ? GetBundle()->LoadAsset(name) : nullptr;
}

std::shared_ptr<AssetRequest> Resources::LoadAsync(const std::string& name)
{
    if (GetBundle())
    {
        return GetBundle()->LoadAssetAsync(name);
    }
    // A request that is finished already, so that whoever waits for it isn't left waiting.
    auto none = std::make_shared<AssetRequest>();
    none->Finish();
    return none;
}

std::optional<std::string> Resources::ReadText(std::string_view path)
{
    // The text is copied out, so it stays valid when another bundle takes the place of this one.
    const auto* member = GetBundle() ? GetBundle()->GetFile().Find(path) : nullptr;
    return member != nullptr ? std::optional<std::string>(member->data) : std::nullopt;
}

} // namespace Engine

DESCRIBE(Engine::Resources)
{
    // The lambda picks the Load that isn't a template; the bare name would stand for both.
    Static(
        "Load", +[](const std::string& name) { return Self::Load(name); });
}
