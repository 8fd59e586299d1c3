#pragma once

#include <ctime>

struct lua_State;

namespace Engine
{

/// A script that never ends stops the game without a word. When a frame has kept the main thread busy for so
/// long, or twice that, the log says where the script is: as soon as it calls the program or a library, for
/// nobody can look into what LuaJIT has compiled.
class ScriptWatch
{
public:
    ScriptWatch(lua_State& lua, double seconds);
    ScriptWatch(const ScriptWatch&) = delete;
    ~ScriptWatch();

private:
    timer_t timer{};
    bool isRunning = false;
};

} // namespace Engine
