#pragma once

namespace Client
{

/// How long a bundle stays.
enum class AssetUnloadMode
{
    Normal,     // until nobody refers to it, or everything is unloaded
    Resident,   // until everything is unloaded for an update of the content
    NeverUnload // for good
};

} // namespace Client
