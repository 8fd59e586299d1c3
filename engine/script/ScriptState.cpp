/*
 * Owns a Lua state from its creation to its close and runs scripts in it. The constructor attaches
 * the context first, then opens the libraries and replaces Lua's own ways to find files, so that
 * require, loadfile, dofile and Run all read through the same ScriptSource. Run, RunText and
 * Require put a function on the stack of the coroutine that runs now and leave the rest to Call,
 * which reads one result and clears it away. The destructor takes things down in a fixed order,
 * because the watch and the context both point at the state.
 */
#include "engine/script/ScriptState.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/script/ClassBinding.h"
#include "engine/script/LuaFunction.h"
#include "engine/script/Marshal.h"
#include "engine/script/ScriptError.h"
#include "engine/script/ScriptWatch.h"
#include "engine/script/Support.h"

extern "C"
{
    int luaopen_cjson(lua_State* lua);
    int luaopen_cjson_safe(lua_State* lua);
    int luaopen_lpeg(lua_State* lua);
}

namespace Engine
{

int OpenStruct(lua_State* lua);
int OpenProtobuf(lua_State* lua);

namespace
{

/// The chunk of that file on the stack, or the reason why there is none.
bool Load(lua_State* lua, const ScriptSource& source, const std::string& name)
{
    // A state that has not been given a source yet behaves as if the file were missing.
    const auto text = source.read ? source.read(name) : std::nullopt;
    if (!text)
    {
        lua_pushstring(lua, source.explain ? source.explain(name).c_str() : "");
        return false;
    }
    // "ui/Main" and "ui/Main.lua" both become "@ui/Main.lua", so a file has one entry in the
    // context's set however it was asked for. The "@" tells Lua that the rest is a file name to
    // show in errors.
    const std::string chunk = "@" + name + (name.ends_with(".lua") ? "" : ".lua");
    if (luaL_loadbuffer(lua, text->data(), text->size(), chunk.c_str()) != 0)
    {
        // The text belongs to Lua, so it is copied before the pop lets go of it.
        const std::string reason = lua_tostring(lua, -1);
        lua_pop(lua, 1);
        throw ScriptError(reason, {});
    }
    ScriptContext::Of(lua).files.insert(chunk);
    return true;
}

const ScriptSource& SourceOf(lua_State* lua)
{
    // The upvalue is the address of the state's source member, not a copy, so a later SetSource
    // also reaches the closures that the constructor made.
    return *static_cast<const ScriptSource*>(lua_touserdata(lua, lua_upvalueindex(1)));
}

int FindModule(lua_State* lua)
{
    // A module name becomes a path: "ui.shop.Main" turns into "ui/shop/Main".
    const std::string name = Replace(luaL_checkstring(lua, 1), ".", "/");
    return Serve(ScriptContext::Of(lua), lua,
                 [&]
                 {
                     // Either outcome leaves one value for require: the chunk, which it runs, or
                     // the text, which it adds to its own message. A chunk that doesn't compile
                     // throws instead, and Serve raises that as a Lua error.
                     Load(lua, SourceOf(lua), name);
                     return 1;
                 });
}

/// loadfile(name): the chunk, or nil and the reason.
int LoadFile(lua_State* lua)
{
    const std::string name = luaL_checkstring(lua, 1);
    return Serve(ScriptContext::Of(lua), lua,
                 [&]
                 {
                     // Caught here and not in Serve, since loadfile has to return a syntax error
                     // as its second result, not raise it.
                     try
                     {
                         if (Load(lua, SourceOf(lua), name))
                         {
                             return 1;
                         }
                     }
                     catch (const std::exception& error)
                     {
                         lua_pushstring(lua, error.what());
                     }
                     // The reason is on top by now, from Load or from the catch block; nil has to
                     // go below it to be the first result.
                     lua_pushnil(lua);
                     lua_insert(lua, -2);
                     return 2;
                 });
}

int MakeDelegate(lua_State* lua)
{
    luaL_checktype(lua, 1, LUA_TFUNCTION);
    ScriptContext& context = ScriptContext::Of(lua);
    return Serve(context, lua,
                 [&]
                 {
                     // Index 0 stands for a delegate without a receiver.
                     const int receiver = lua_isnoneornil(lua, 2) ? 0 : 2;
                     Push(context, lua,
                          Value::OfFunction(std::make_shared<LuaFunction>(context, lua, 1, receiver)));
                     return 1;
                 });
}

// Of Lua's own loaders only the first stays, the one for package.preload; the search along paths
// gives way to FindModule. Level 2 makes dofile's error point at the script that called it.
constexpr const char* loaderText = R"lua(
local find, load = ...
package.path, package.cpath = "", ""
package.loaders = { package.loaders[1], find }
loadfile = load
function dofile(name)
    local chunk, reason = load(name)
    if not chunk then
        error("cannot open " .. tostring(name) .. reason, 2)
    end
    return chunk()
end
)lua";

} // namespace

ScriptState::ScriptState() : lua(luaL_newstate()), context(std::make_shared<ScriptContext>())
{
    if (lua == nullptr)
    {
        throw std::bad_alloc();
    }
    context->running = lua;
    // Has to come before anything that calls ScriptContext::Of, which dereferences whatever the
    // registry holds.
    context->Attach(lua);
    luaL_openlibs(lua);

    // A table with weak values: an entry here doesn't keep a script's value alive, so Lua can
    // collect it once the scripts have dropped it.
    lua_newtable(lua);
    lua_newtable(lua);
    lua_pushliteral(lua, "v");
    lua_setfield(lua, -2, "__mode");
    lua_setmetatable(lua, -2);
    context->objects = luaL_ref(lua, LUA_REGISTRYINDEX);

    AddSupport(*context, lua);
    luaL_loadbuffer(lua, loaderText, std::strlen(loaderText), "=loader");
    // The order matches the first line of the loader text: FindModule arrives there as find,
    // LoadFile as load.
    for (const lua_CFunction function : {&FindModule, &LoadFile})
    {
        lua_pushlightuserdata(lua, &source);
        lua_pushcclosure(lua, function, 1);
    }
    lua_call(lua, 2, 0);
}

ScriptState::~ScriptState()
{
    // The watch goes first, as its signal handler sets a hook on this state and must not fire once
    // it is closed.
    watch.reset();
    context->running = nullptr; // functions that C++ holds read as gone from here on
    lua_close(lua);
}

void ScriptState::SetSource(ScriptSource value)
{
    source = std::move(value);
}

void ScriptState::OpenModule(const std::string& name)
{
    static const std::map<std::string, lua_CFunction> modules{{"pb", &OpenProtobuf},
                                                              {"struct", &OpenStruct},
                                                              {"lpeg", &luaopen_lpeg},
                                                              {"cjson", &luaopen_cjson},
                                                              {"cjson.safe", &luaopen_cjson_safe}};
    // A name that is not in the map throws std::out_of_range here, before the stack has changed.
    lua_pushcfunction(lua, modules.at(name));
    lua_pushstring(lua, name.c_str());
    ProtectedCall(*context, lua, 1, 1);
    // This registry table is package.loaded. With the module entered there, require returns it
    // without asking a loader.
    lua_getfield(lua, LUA_REGISTRYINDEX, "_LOADED");
    lua_insert(lua, -2);
    lua_setfield(lua, -2, name.c_str());
    lua_pop(lua, 1);
}

void ScriptState::Watch(double seconds)
{
    // Assigning alone would destroy the old watch after the new one is built, and the old
    // destructor would clear the state that the new one has just set.
    watch.reset(); // there is one at a time
    watch = std::make_unique<ScriptWatch>(*lua, seconds);
}

void ScriptState::EmptyStack()
{
    lua_settop(lua, 0);
}

void ScriptState::Expose(const std::string& path, const Class& type)
{
    ClassBinding::Expose(*context, lua, type, path);
}

void ScriptState::ExposeDelegate(const std::string& path)
{
    ClassBinding::PushScope(lua, path);
    // "Game.Ui.Make" gives the key "Make". Without a dot, rfind gives npos, which wraps to 0 when
    // 1 is added, so the whole path is the key.
    lua_pushstring(lua, path.substr(path.rfind('.') + 1).c_str());
    lua_pushcfunction(lua, &MakeDelegate);
    lua_rawset(lua, -3);
    lua_pop(lua, 1);
}

Value ScriptState::Call(int arguments)
{
    // Expects the function and its arguments on the stack of the running coroutine, which is not
    // the main one when a script in a coroutine has called the program.
    lua_State* running = context->running;
    ProtectedCall(*context, running, arguments, 1);
    // The result is read while it is still on the stack, where Lua can't collect it.
    Value result = Read(*context, running, -1);
    lua_pop(running, 1);
    return result;
}

Value ScriptState::Run(const std::string& name)
{
    lua_State* running = context->running;
    if (!Load(running, source, name))
    {
        const std::string places = lua_tostring(running, -1);
        lua_pop(running, 1);
        throw ScriptError(Concat("cannot open ", name, places), {});
    }
    return Call(0);
}

Value ScriptState::RunText(std::string_view text, const std::string& name)
{
    lua_State* running = context->running;
    // With "=" Lua shows the name in errors as it stands. Such a text is not entered among the
    // loaded files.
    if (luaL_loadbuffer(running, text.data(), text.size(), ("=" + name).c_str()) != 0)
    {
        const std::string reason = lua_tostring(running, -1);
        lua_pop(running, 1);
        throw ScriptError(reason, {});
    }
    return Call(0);
}

Value ScriptState::Require(const std::string& module)
{
    lua_State* running = context->running;
    lua_getglobal(running, "require");
    lua_pushstring(running, module.c_str());
    return Call(1);
}

void ScriptState::Forget(const std::string& module)
{
    lua_State* running = context->running;
    lua_getfield(running, LUA_REGISTRYINDEX, "_LOADED");
    lua_pushnil(running);
    lua_setfield(running, -2, module.c_str());
    lua_pop(running, 1);
}

void ScriptState::KeepFiles()
{
    // A second call would take in the files loaded since the first and start the count of reloads
    // at 1 again.
    context->keptFiles = context->files;
    context->reloads = 1;
}

void ScriptState::ForgetFunctions()
{
    ++context->reloads;
}

ScriptFunction ScriptState::Find(const std::string& name)
{
    lua_State* running = context->running;
    lua_getglobal(running, name.c_str());
    // Stays empty when the global is no function. The name is passed on all the same, so that
    // later calls can say what is missing.
    std::shared_ptr<Function> function;
    if (lua_isfunction(running, -1))
    {
        function = std::make_shared<LuaFunction>(*context, running, -1);
    }
    else
    {
        Log::Warning(Concat("the scripts have no function ", name));
    }
    lua_pop(running, 1);
    return ScriptFunction(name, function);
}

} // namespace Engine
