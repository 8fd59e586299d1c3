/*
 * Holds a Lua function for C++ and calls it so that a Lua error arrives as a ScriptError with its
 * traceback. The constructor stores the function and its optional receiver in the Lua registry,
 * Call pushes them back, marshals the arguments and reads one result, and the destructor hands the
 * references to the context. ProtectedCall does the guarded call itself and works for any function
 * that already lies on the stack.
 */
#include "engine/script/LuaFunction.h"
#include "engine/core/Restore.h"
#include "engine/script/Marshal.h"
#include "engine/script/ScriptError.h"

namespace Engine
{

namespace
{

constexpr int MostNested = 200; // Lua watches its own stack, not the program's

// Runs as the message handler of lua_pcall and replaces the error with a table: the text at 1, the
// traceback at 2.
int AddTraceback(lua_State* lua)
{
    // Errors may be any value; the way there is only known now, before the stack is taken down.
    if (luaL_callmeta(lua, 1, "__tostring") == 0)
    {
        lua_pushvalue(lua, 1);
    }
    // lua_tostring gives null for what is neither a string nor a number, such as a table without
    // __tostring, so the type's name has to do.
    if (lua_tostring(lua, -1) == nullptr)
    {
        lua_pushfstring(lua, "an error that is %s", luaL_typename(lua, -1));
    }
    lua_createtable(lua, 2, 0);
    // The table goes below the text, because lua_rawseti takes its value from the top.
    lua_insert(lua, -2);
    lua_rawseti(lua, -2, 1);
    luaL_traceback(lua, lua, nullptr, 1);
    lua_rawseti(lua, -2, 2);
    return 1;
}

} // namespace

void ProtectedCall(ScriptContext& context, lua_State* lua, int arguments, int results)
{
    // The handler is registered on the first call and found by its reference from then on.
    if (context.explain == 0)
    {
        lua_pushcfunction(lua, &AddTraceback);
        context.explain = luaL_ref(lua, LUA_REGISTRYINDEX);
    }
    // The handler has to lie below the function. With 5 values on the stack and 2 arguments the
    // function is at 3; the handler goes in there and moves the function to 4.
    const int handler = lua_gettop(lua) - arguments;
    lua_rawgeti(lua, LUA_REGISTRYINDEX, context.explain);
    lua_insert(lua, handler);
    const int status = lua_pcall(lua, arguments, results, handler);
    // lua_pcall leaves the handler where it was, whether the call succeeded or not.
    lua_remove(lua, handler);
    if (status == 0)
    {
        return;
    }
    std::string texts[2];
    if (lua_istable(lua, -1))
    {
        for (int i = 0; i < 2; ++i)
        {
            lua_rawgeti(lua, -1, i + 1);
            size_t length = 0;
            const char* text = lua_tolstring(lua, -1, &length);
            texts[i].assign(text != nullptr ? text : "", length);
            lua_pop(lua, 1);
        }
    }
    else
    {
        // Lua runs no handler for a memory error, and a handler that fails leaves a plain message,
        // so the table may be missing.
        texts[0] = lua_isstring(lua, -1) ? lua_tostring(lua, -1) : "the script state is out of memory";
    }
    lua_pop(lua, 1);
    throw ScriptError(texts[0], texts[1]);
}

LuaFunction::LuaFunction(ScriptContext& context, lua_State* lua, int index, int receiver)
    : context(context.shared_from_this())
{
    context.FreeReleased();
    lua_pushvalue(lua, index);
    function = luaL_ref(lua, LUA_REGISTRYINDEX);
    this->receiver = LUA_NOREF;
    if (receiver != 0)
    {
        lua_pushvalue(lua, receiver);
        this->receiver = luaL_ref(lua, LUA_REGISTRYINDEX);
    }
    // A function made before the first reload keeps 0 and outlives reloads, as does one from a
    // kept file. Another one made at count 2 is gone once the count is 3.
    if (context.reloads > 0)
    {
        // With ">" lua_getinfo takes the function off the stack, hence a copy.
        lua_pushvalue(lua, index);
        lua_Debug place;
        lua_getinfo(lua, ">S", &place);
        madeAt = context.keptFiles.contains(place.source) ? 0 : context.reloads;
    }
}

LuaFunction::~LuaFunction()
{
    context->Release(function);
    context->Release(receiver);
}

Value LuaFunction::Call(std::span<const Value> arguments, const Type* result)
{
    lua_State* lua = context->running;
    if (IsGone())
    {
        return {};
    }
    const auto keep = context; // the call may drop the last hold of this function
    const Restore nesting(keep->nesting, keep->nesting + 1);
    if (keep->nesting > MostNested)
    {
        throw ScriptError("scripts and the program call each other without end", {});
    }
    const int top = lua_gettop(lua);
    // The receiver counts as an argument. The 8 slots on top leave room for the function, the
    // handler and what pushing needs for a moment.
    const int count = static_cast<int>(arguments.size()) + (receiver != LUA_NOREF ? 1 : 0);
    if (lua_checkstack(lua, count + 8) == 0)
    {
        throw ScriptError("the script's stack is full", {});
    }
    try
    {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, function);
        if (receiver != LUA_NOREF)
        {
            lua_rawgeti(lua, LUA_REGISTRYINDEX, receiver);
        }
        for (const Value& argument : arguments)
        {
            Push(*keep, lua, argument);
        }
        ProtectedCall(*keep, lua, count, 1);
        const bool isQuestion =
            result != nullptr && result->kind == Type::Kind::Bool; // answered as Lua's "if" does
        Value value = isQuestion          ? Value::OfBool(lua_toboolean(lua, -1) != 0)
                      : result != nullptr ? Read(*keep, lua, -1, *result)
                                          : Read(*keep, lua, -1);
        lua_settop(lua, top);
        return value;
    }
    catch (const std::exception&)
    {
        // Pushing an argument or reading the result may throw halfway, so the stack goes back to
        // its height at entry first.
        lua_settop(lua, top);
        throw;
    }
}

bool LuaFunction::IsSame(const Function& other) const
{
    const auto* same = dynamic_cast<const LuaFunction*>(&other);
    if (same == nullptr || same->context != context || IsGone())
    {
        return same == this;
    }
    // One function may have several references, so the values behind them are compared. Two
    // missing receivers both give nil and match.
    const auto isEqual = [lua = context->running](int a, int b)
    {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, a);
        lua_rawgeti(lua, LUA_REGISTRYINDEX, b);
        const bool equal = lua_rawequal(lua, -1, -2) != 0;
        lua_pop(lua, 2);
        return equal;
    };
    return isEqual(function, same->function) && isEqual(receiver, same->receiver);
}

bool LuaFunction::PushPlain(const ScriptContext& to, lua_State* lua) const
{
    // Pushed bare, a function with a receiver would lose its first argument.
    if (context.get() != &to || receiver != LUA_NOREF)
    {
        return false;
    }
    lua_rawgeti(lua, LUA_REGISTRYINDEX, function);
    return true;
}

} // namespace Engine
