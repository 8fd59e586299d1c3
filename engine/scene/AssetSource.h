#pragma once

#include "engine/core/Convert.h"

namespace Engine
{

/// Finds the asset that a field of a template names by its path in content. Whoever loads assets sets it.
class AssetSource
{
public:
    /// `wanted` is the field's class, for sources that read it only now. What is of another counts as
    /// missing.
    using Finder = std::function<std::shared_ptr<Asset>(const std::string& path, const Class& wanted)>;
    static void Set(Finder finder);
    static std::shared_ptr<Asset> Find(const std::string& path, const Class& wanted);

    template <class T> static Held<T> Find(const std::string& path)
    {
        return Held<T>(std::dynamic_pointer_cast<T>(Find(path, *FindClass<T>())));
    }
};

} // namespace Engine
