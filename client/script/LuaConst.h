#pragma once

namespace Client
{

/// Where scripts are, in the folder that the client writes to.
struct LuaConst
{
    /// The one folder that scripts are found in.
    static std::filesystem::path luaResDir();
    /// The logic scripts: followed by "64", the width of a pointer.
    static std::filesystem::path LuaLogicRunning();
};

} // namespace Client
