/*
 * Gives a Lua state the functions that let scripts handle boxed engine values much like Lua's own.
 * AddSupport registers the C functions, then runs a piece of embedded Lua text with Entries and
 * the Lua registry as its arguments. That text leaves makeLong, readLong, findMembers and orders
 * in the registry and replaces the global pairs and ipairs. A loop over a box then goes from pairs
 * to Entries, which has ForEachEntry copy the list, map or JSON value out into a plain table that
 * a closure steps through.
 */
#include "engine/script/Support.h"
#include "engine/core/Class.h"
#include "engine/core/Json.h"
#include "engine/scene/World.h"
#include "engine/script/ClassBinding.h"
#include "engine/script/LiveList.h"
#include "engine/script/LiveMap.h"
#include "engine/script/Marshal.h"

namespace Engine
{

namespace
{

/// typeof(object) is its class, typeof(class) the class itself: what GetComponent and the like take.
int TypeOfValue(lua_State* lua)
{
    if (const Box* box = ToBox(lua, 1))
    {
        ScriptContext& context = ScriptContext::Of(lua);
        ClassBinding::Of(context, lua, box->value.GetClass()).PushTable(lua);
        return 1;
    }
    // The table test comes first, so ToClass is only asked about tables; a table that stands for
    // no class ends in the error below like any other wrong argument.
    const bool isClass = lua_istable(lua, 1) && ClassBinding::ToClass(lua, 1) != nullptr;
    if (!isClass)
    {
        return luaL_error(lua, "typeof takes an object or a class, not a %s", luaL_typename(lua, 1));
    }
    // Drops further arguments so that the class table is on top of the stack, where the return
    // value is taken from.
    lua_settop(lua, 1);
    return 1;
}

// For a box the object decides, for anything else only whether there is a value: IsAlive(false)
// and IsAlive(0) are true, IsAlive(nil) and IsAlive() are false.
int IsAlive(lua_State* lua)
{
    const Box* box = ToBox(lua, 1);
    lua_pushboolean(lua, box != nullptr ? !box->value.IsGone() : !lua_isnoneornil(lua, 1));
    return 1;
}

/// os.exit(code): the program ends in good order after this frame. To end inside a script's call would take
/// everything down under its feet.
int Exit(lua_State* lua)
{
    // Only an explicit false counts as failure: os.exit(false) ends with 1, os.exit(true) and
    // os.exit() with 0, os.exit(3) with 3.
    const bool isFailure = lua_isboolean(lua, 1) && lua_toboolean(lua, 1) == 0;
    World::Quit(lua_isnumber(lua, 1) != 0 ? static_cast<int>(lua_tointeger(lua, 1)) : isFailure);
    return 0;
}

/// As they stand when it is called: whoever takes them may change what they come from.
template <class Take> void ForEachEntry(const Box& box, const Take& take)
{
    if (box.value.GetKind() == Type::Kind::Json)
    {
        const Json json = box.value.AsJson();
        int64_t place = 0;
        for (const auto& [key, item] : json.Members())
        {
            // Array items get their place, counted from 1 as in Lua, instead of the key; members
            // of an object keep theirs.
            take(json.IsArray() ? Value::OfLong(++place) : Value::OfText(key), Value::OfJson(item));
        }
    }
    else if (const LiveList* list = ToLiveList(box.value))
    {
        // Held in a local so that the copy lasts for the whole loop, whatever `take` does to the
        // list itself.
        const Value items = list->Copy();
        int64_t place = 0;
        for (const Value& item : items.AsList())
        {
            take(Value::OfLong(++place), item);
        }
    }
    else if (const LiveMap* map = ToLiveMap(box.value))
    {
        const Value entries = map->Copy();
        for (const auto& [key, item] : entries.AsMap())
        {
            take(key, item);
        }
    }
    else
    {
        // Reached only by boxes of other kinds. A value that is no box never gets here, as Entries
        // answers it with an empty table.
        throw ConversionError("there is nothing to walk through in a " + box.value.Describe());
    }
}

/// Keys and values in turns, as they stand now: a loop may change what it walks through.
int Entries(lua_State* lua)
{
    ScriptContext& context = ScriptContext::Of(lua);
    return Serve(context, lua,
                 [&]
                 {
                     const Box* box = ToBox(lua, 1);
                     lua_newtable(lua);
                     int place = 0;
                     // Lays the pairs out flat, a key at each odd index and its item right after
                     // it: a=1, b=2 becomes {a, 1, b, 2}. The walk in the Lua text steps by two
                     // and relies on this. Since `place` goes up even for an item that arrives as
                     // nil, later pairs stay in step; only a nil key ends the walk.
                     const auto add = [&](const Value& key, const Value& item)
                     {
                         Push(context, lua, key);
                         lua_rawseti(lua, -2, ++place);
                         Push(context, lua, item, true);
                         lua_rawseti(lua, -2, ++place);
                     };
                     if (box != nullptr)
                     {
                         ForEachEntry(*box, add);
                     }
                     return 1;
                 });
}

// makeLong(1, 5) gives 4294967301LL, and readLong takes that apart into 1 and 5. Lua's remainder
// of a negative 64-bit number is negative, so readLong lifts it: -1 becomes high -1 and low
// 4294967295. In findMembers `others` wins over `fields` when reading, and writing looks at
// `fields` alone. The plain pairs and ipairs are kept in locals before the globals are replaced,
// or the new ones would call themselves. `orders` has weak keys, so it keeps no table alive;
// walkInOrder notes every ordered key as known, so that `next` doesn't yield it twice.
constexpr const char* supportText = R"lua(
local entries, registry = ...
local ffi = require("ffi")
local long = ffi.typeof("int64_t")

-- Whole numbers beyond 2^53 travel as LuaJIT's 64-bit numbers.
function registry.makeLong(high, low)
    return long(high) * 4294967296LL + long(low)
end
function registry.readLong(value)
    if not ffi.istype(long, value) and not ffi.istype("uint64_t", value) then
        return nil
    end
    value = ffi.cast(long, value)
    local low = value % 4294967296LL
    if low < 0 then
        low = low + 4294967296LL
    end
    return tonumber((value - low) / 4294967296LL), tonumber(low)
end

local type, next, rawget, plainPairs, plainIpairs = type, next, rawget, pairs, ipairs

-- Members are found without leaving Lua. What there is none of gets its error from the class's own functions.
function registry.findMembers(metatable, fields, others, getField, setField)
    local getMember, setMember = metatable.__index, metatable.__newindex
    function metatable.__index(object, key)
        local found = others[key]
        if found ~= nil then
            return found
        end
        local field = fields[key]
        if field ~= nil then
            return getField(object, field)
        end
        return getMember(object, key)
    end
    function metatable.__newindex(object, key, value)
        local field = fields[key]
        if field ~= nil then
            return setField(object, field, value)
        end
        return setMember(object, key, value)
    end
end

local function walk(value)
    local all, place = entries(value), -1
    return function()
        place = place + 2
        return all[place], all[place + 1]
    end
end
-- Tables that the client has made keep their order, and what a script adds comes last.
local orders = setmetatable({}, { __mode = "k" })
registry.orders = orders
local function walkInOrder(map, keys)
    local place, known, added = 0, {}, nil
    return function()
        while keys[place + 1] ~= nil do
            place = place + 1
            local key = keys[place]
            known[key] = true
            if rawget(map, key) ~= nil then
                return key, rawget(map, key)
            end
        end
        repeat
            added = next(map, added)
        until added == nil or not known[added]
        return added, rawget(map, added)
    end
end
function pairs(value)
    if type(value) == "userdata" then
        return walk(value)
    end
    if orders[value] then
        return walkInOrder(value, orders[value])
    end
    return plainPairs(value)
end
function ipairs(value)
    if type(value) == "userdata" then
        return walk(value)
    end
    return plainIpairs(value)
end
)lua";

} // namespace

// The standard libraries have to be open before this runs: `os` is indexed as a table, and the Lua
// text calls require("ffi").
void AddSupport(ScriptContext& context, lua_State* lua)
{
    lua_register(lua, "typeof", &TypeOfValue);
    lua_register(lua, "IsAlive", &IsAlive);
    lua_getglobal(lua, "os");
    lua_pushcfunction(lua, &Exit);
    lua_setfield(lua, -2, "exit");
    lua_pop(lua, 1);
    // This only compiles the text and leaves it as a function on the stack. On failure the message
    // lies there instead, and the exception takes a copy of it.
    if (luaL_loadbuffer(lua, supportText, std::strlen(supportText), "=support") != 0)
    {
        throw std::logic_error(lua_tostring(lua, -1));
    }
    // The function lies below its two arguments, in the order in which the text unpacks them; the
    // call takes all three off and leaves nothing.
    lua_pushcfunction(lua, &Entries);
    lua_pushvalue(lua, LUA_REGISTRYINDEX);
    lua_call(lua, 2, 0);
    // What Find returns is dereferenced at once, so each of these classes must be known under its
    // full name, such as Engine.Vector3, by now.
    for (const char* name : {"Vector2", "Vector3", "Vector4", "Quaternion", "Color", "Rect"})
    {
        ClassBinding::Expose(context, lua, *Class::Find(std::string("Engine.") + name), name);
    }
    for (const char* name : {"LiveList", "LiveMap", "EventPort"})
    {
        // Scripts meet these only as values: no table of that name is left.
        ClassBinding::Expose(context, lua, *Class::Find(std::string("Engine.") + name), name);
        lua_pushnil(lua);
        lua_setglobal(lua, name);
    }
}

} // namespace Engine
