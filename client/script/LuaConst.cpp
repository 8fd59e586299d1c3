/*
 * Builds both script folders on the application's persistent folder, made absolute, the only kind
 * of path that LuaFileUtils::AddFolder accepts.
 */
#include "client/script/LuaConst.h"
#include "engine/device/Application.h"

namespace Client
{

std::filesystem::path LuaConst::luaResDir()
{
    return std::filesystem::absolute(Engine::Application::persistentFolder) / "Lua/Lua";
}

std::filesystem::path LuaConst::LuaLogicRunning()
{
    return std::filesystem::absolute(Engine::Application::persistentFolder) / "Lua/LuaScripts";
}

} // namespace Client
