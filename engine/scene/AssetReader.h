#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

class Class;

/// Makes the assets of one class from the bytes of a file. One static object beside the source of each asset
/// class; whoever finds files by path calls Read().
class AssetReader
{
public:
    /// Null, with the reason logged, when the bytes are broken.
    using Function = std::shared_ptr<Asset> (*)(const std::string& name, std::string_view bytes);

    AssetReader(const std::type_info& type, Function read);

    /// `wanted` may be a base of the class that is read. Null when no class of that kind is read from files.
    static std::shared_ptr<Asset> Read(const Class& wanted, const std::string& name, std::string_view bytes);
};

} // namespace Engine
