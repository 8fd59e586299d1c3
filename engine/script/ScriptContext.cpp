/*
 * Ties a Lua state to the C++ object that serves it, by way of a registry entry that all
 * coroutines of the state share. References to Lua values may be dropped on any thread: they queue
 * up under a lock until FreeReleased gives them back to Lua. PushCurrentError turns a C++
 * exception into a text that Lua can raise.
 */
#include "engine/script/ScriptContext.h"
#include "engine/script/ClassBinding.h"
#include "engine/script/ScriptError.h"

namespace Engine
{

namespace
{

// Only its address counts, as a registry key that nothing else can have by accident.
const char contextKey = 0;

} // namespace

void ScriptContext::Attach(lua_State* lua)
{
    lua_pushlightuserdata(lua, const_cast<char*>(&contextKey));
    lua_pushlightuserdata(lua, this);
    lua_rawset(lua, LUA_REGISTRYINDEX);
}

ScriptContext& ScriptContext::Of(lua_State* lua)
{
    lua_pushlightuserdata(lua, const_cast<char*>(&contextKey));
    lua_rawget(lua, LUA_REGISTRYINDEX);
    auto* context = static_cast<ScriptContext*>(lua_touserdata(lua, -1));
    lua_pop(lua, 1);
    return *context;
}

void ScriptContext::Release(int reference)
{
    const std::lock_guard lock(mutex);
    released.push_back(reference);
}

void ScriptContext::FreeReleased()
{
    const std::lock_guard lock(mutex);
    for (const int reference : released)
    {
        luaL_unref(running, LUA_REGISTRYINDEX, reference);
    }
    released.clear();
}

void PushCurrentError(lua_State* lua)
{
    try
    {
        // Raises again what the caller's catch block is handling, so this function must be called
        // from inside one.
        throw;
    }
    catch (const ScriptError& error) // knows its place already
    {
        lua_pushstring(lua, error.what());
    }
    catch (const std::exception& error)
    {
        luaL_where(lua, 1);
        lua_pushstring(lua, error.what());
        lua_concat(lua, 2);
    }
}

} // namespace Engine
