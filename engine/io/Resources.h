#pragma once

#include "engine/io/Bundle.h"

namespace Engine
{

/// What the program itself is delivered with, always at hand: assets by their path without extension
/// ("UI/Window"), and files that are read as they stand ("shaders/Ui/Sprite.shader").
class Resources
{
public:
    /// Null closes it again.
    static void Use(std::shared_ptr<Bundle> bundle);

    static std::shared_ptr<Asset> Load(const std::string& name);
    template <class T> static std::shared_ptr<T> Load(const std::string& name)
    {
        return std::dynamic_pointer_cast<T>(Load(name));
    }
    static std::shared_ptr<AssetRequest> LoadAsync(const std::string& name);
    static std::optional<std::string> ReadText(std::string_view path);
};

} // namespace Engine
