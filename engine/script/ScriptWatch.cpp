#include "engine/script/ScriptWatch.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Time.h"

#include <csignal>
#include <lua.hpp>
#include <unistd.h>

namespace Engine
{

namespace
{

lua_State* volatile watched = nullptr;
volatile int lookedAt = -1; // the frame
volatile int looks = 0;     // at it, so far

/// Between two instructions of whatever script runs next.
void Look(lua_State* lua, lua_Debug*)
{
    lua_sethook(lua, nullptr, 0, 0);
    if (lookedAt == Time::GetFrame())
    {
        luaL_traceback(lua, lua, nullptr, 0);
        Log::Warning(Concat("a frame takes very long, and this script still runs:\n", lua_tostring(lua, -1)));
        lua_pop(lua, 1);
    }
}

/// A hook is the one thing that Lua lets a signal do. A game that goes on gets none.
void AskForLook(int)
{
    const int frame = Time::GetFrame();
    looks = frame == lookedAt ? looks + 1 : 1;
    lookedAt = frame;
    lua_State* const lua = watched;
    if (lua != nullptr && looks == 2) // once is enough
    {
        lua_sethook(lua, &Look, LUA_MASKCOUNT | LUA_MASKCALL | LUA_MASKRET, 1);
    }
}

} // namespace

ScriptWatch::ScriptWatch(lua_State& lua, double seconds)
{
    watched = &lua;
    lookedAt = -1;
    struct sigaction action = {};
    action.sa_handler = &AskForLook;
    action.sa_flags = SA_RESTART;
    sigaction(SIGVTALRM, &action, nullptr);

    // Of this thread only, and only its work: a player who is away takes as long as he likes.
    sigevent event{};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = SIGVTALRM;
    event._sigev_un._tid = gettid();
    isRunning = timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &timer) == 0;
    if (isRunning)
    {
        const double whole = std::floor(seconds);
        const timespec period{static_cast<time_t>(whole), static_cast<long>((seconds - whole) * 1e9)};
        const itimerspec times{period, period};
        timer_settime(timer, 0, &times, nullptr);
    }
}

ScriptWatch::~ScriptWatch()
{
    if (isRunning)
    {
        timer_delete(timer);
    }
    watched = nullptr;
}

} // namespace Engine
