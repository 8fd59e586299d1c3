#pragma once

#include "engine/core/Value.h"

#include <lua.hpp>

namespace Engine
{

class ClassBinding;

/// What the parts of the binding share about one Lua state. It outlives the state: functions that C++ still
/// holds then read as gone.
class ScriptContext : public std::enable_shared_from_this<ScriptContext>
{
public:
    /// The coroutine whose call is being served, else the main one: the only one that C++ may use.
    lua_State* running = nullptr;
    int nesting = 0; // calls from the program that have not returned
    int objects = 0; // registry: address → the one value that scripts have for that object
    int equals = 0;  // registry: the __eq that all classes share
    int explain = 0; // registry: what errors go through on their way to the program

    std::unordered_map<const Class*, std::unique_ptr<ClassBinding>> bindings;
    /// For objects whose own class the scripts don't know: the nearest base that they do.
    std::unordered_map<const Class*, ClassBinding*> nearest;

    /// Every script file that was loaded; those that outlive a reload; how often others were forgotten, from
    /// 1 on.
    std::unordered_set<std::string> files;
    std::unordered_set<std::string> keptFiles;
    int reloads = 0;

    /// Functions are let go wherever C++ drops them, on any thread; Lua hears of it on the main thread.
    void Release(int reference);
    void FreeReleased();

    static ScriptContext& Of(lua_State* lua);
    void Attach(lua_State* lua);

private:
    std::mutex mutex;
    std::vector<int> released;
};

/// Runs what a Lua state has called: C++ errors become script errors that name the place. Lua's own errors
/// pass through it.
template <class Work> int Serve(ScriptContext& context, lua_State* lua, Work&& work);

/// For the innermost call of the state that runs now.
class RunningScope
{
public:
    RunningScope(ScriptContext& context, lua_State* lua)
        : context(context), previous(std::exchange(context.running, lua))
    {
    }
    RunningScope(const RunningScope&) = delete;
    ~RunningScope() { context.running = previous; }

private:
    ScriptContext& context;
    lua_State* previous;
};

/// Puts the text of the C++ exception being handled on the stack, with the script's place before it.
void PushCurrentError(lua_State* lua);

template <class Work> int Serve(ScriptContext& context, lua_State* lua, Work&& work)
{
    try
    {
        const RunningScope scope(context, lua);
        return work();
    }
    catch (const std::exception&) // never (...): a Lua error on its way must not end here
    {
        PushCurrentError(lua);
    }
    return lua_error(lua);
}

} // namespace Engine
