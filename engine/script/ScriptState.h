#pragma once

#include "engine/script/ScriptFunction.h"

struct lua_State;

namespace Engine
{

class ScriptContext;
class ScriptWatch;

/// Where a state gets its files from, for its first script, `require`, `dofile` and `loadfile` alike.
struct ScriptSource
{
    std::function<std::optional<std::string>(const std::string& name)> read;
    /// Where a missing file was looked for, one "\n\tno file '…'" for each place.
    std::function<std::string(const std::string& name)> explain;
};

/// A LuaJIT state with its standard libraries, our helpers (see Support.cpp) and the classes it is given.
/// Main thread only. What fails in a script comes out as ScriptError.
class ScriptState
{
public:
    ScriptState();
    ScriptState(const ScriptState&) = delete;
    ~ScriptState();

    /// Nothing but this source finds scripts.
    void SetSource(ScriptSource source);

    /// "pb", "struct", "lpeg", "cjson", "cjson.safe": from then on scripts may require it.
    void OpenModule(const std::string& name);
    void EmptyStack();
    /// From now on the log names a script that doesn't end: see ScriptWatch.
    void Watch(double seconds);

    /// Scripts reach the class under this name: "TavGamePlay.Actor".
    void Expose(const std::string& path, const Class& type);
    /// A function of this name makes a delegate of a script's function and, if given, the table that it gets
    /// as first argument.
    void ExposeDelegate(const std::string& path);

    /// Runs a file of the source. Gives the first result.
    Value Run(const std::string& name);
    Value RunText(std::string_view text, const std::string& name);
    Value Require(const std::string& module);
    /// The next `require` runs it again.
    void Forget(const std::string& module);

    /// What has been loaded so far outlives every reload.
    void KeepFiles();
    /// Functions of all other files are gone for whoever holds them: events, timed actions, buttons.
    void ForgetFunctions();

    /// A global function. One that is missing is logged and gives an empty reference.
    ScriptFunction Find(const std::string& name);

private:
    Value Call(int arguments);

    lua_State* lua;
    std::shared_ptr<ScriptContext> context;
    ScriptSource source;
    std::unique_ptr<ScriptWatch> watch;
};

} // namespace Engine
