/*
 * Lists the names that a Lua script uses by compiling it with LuaJIT and reading the bytecode; the
 * script itself isn't run. The Lua code in `reader` walks the file's body and the functions within
 * it and gives one line of text for each use, which Read turns into Use records. It learns the
 * opcodes by compiling small known snippets in the same state. A chain such as
 * UIManager.ShowTipPanel gives one use with both names, and a Read of ShowTipPanel besides.
 */
#include "tools/packer/ScriptUses.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"

#include <lua.hpp>

namespace Tools
{

namespace
{

/// Walks over a file's compiled functions and gives a line for each use: its kind, line and names. What the
/// instructions are called differs from one build of LuaJIT to the next, so pieces of known code are asked.
constexpr const char* reader = R"(
local util = require("jit.util")

local function at(proto, place)
    local code = util.funcbc(proto, place)
    return code and bit.band(code, 0xff), code
end

local function codeOf(text, place)
    return (at(loadstring(text), place))
end

local GLOBAL, NEW_GLOBAL, MOVE = codeOf("return a", 1), codeOf("a = nil", 2), codeOf("local a, b; a = b", 2)
local FIELD, NEW_FIELD, ANY_FIELD = codeOf("return a.b", 2), codeOf("a.b = nil", 3), codeOf("a[b] = nil", 4)
local OUTER = at(util.funck(loadstring("local a; return function() return a end"), -1), 1)
local TABLE = codeOf("return { b = 1 }", 1)

local function name(proto, number)
    return util.funck(proto, -1 - number)
end

return function(text, file)
    local chunk, problem = loadstring(text, "=" .. file)
    if not chunk then
        return nil, problem
    end
    local found = {}
    local function walk(proto, isInner)
        local info = util.funcinfo(proto)
        local function add(kind, place, ...)
            found[#found + 1] = table.concat({ kind, util.funcinfo(proto, place).currentline, ... }, " ")
        end
        for place = 1, info.bytecodes - 1 do
            local kind, code = at(proto, place)
            local first, last = bit.band(bit.rshift(code, 8), 0xff), bit.rshift(code, 16)
            if kind == GLOBAL or kind == OUTER then
                local names = { kind == GLOBAL and name(proto, last) or util.funcuvname(proto, last) }
                local next, after = at(proto, place + 1)
                local behind = place + 1
                if next == MOVE and bit.rshift(after, 16) == first then -- the object of a method
                    behind = behind + 1
                    next, after = at(proto, behind)
                end
                while next == FIELD and bit.rshift(after, 24) == first do
                    names[#names + 1] = name(proto, bit.band(bit.rshift(after, 16), 0xff))
                    first = bit.band(bit.rshift(after, 8), 0xff)
                    behind = behind + 1
                    next, after = at(proto, behind)
                end
                add(kind == GLOBAL and 0 or 2, place, unpack(names))
            elseif kind == NEW_GLOBAL then
                add(isInner and 5 or 1, place, name(proto, last))
            elseif kind == NEW_FIELD then
                add(3, place, name(proto, bit.band(last, 0xff)))
            elseif kind == ANY_FIELD then
                add(4, place)
            elseif kind == FIELD then
                add(6, place, name(proto, bit.band(last, 0xff)))
            elseif kind == TABLE then
                for key in pairs(name(proto, last)) do
                    if type(key) == "string" then
                        add(3, place, key)
                    end
                end
            end
        end
        for i = -1, -info.gcconsts, -1 do
            local constant = util.funck(proto, i)
            if type(constant) == "proto" then
                walk(constant, true)
            end
        end
    end
    walk(chunk)
    return table.concat(found, "\n")
end
)";

} // namespace

ScriptUses::ScriptUses() : lua(luaL_newstate())
{
    luaL_openlibs(lua);
    // The chunk returns the walking function, which has to stay at index 1 of the stack: each Read
    // finds it there.
    if (luaL_dostring(lua, reader) != 0)
    {
        throw std::runtime_error(lua_tostring(lua, -1));
    }
}

ScriptUses::~ScriptUses()
{
    lua_close(lua);
}

std::vector<ScriptUses::Use> ScriptUses::Read(const std::string& text, const std::string& name,
                                              std::string& error)
{
    // Drops what the last call left above the function. lua_pcall uses up what it calls, so it
    // gets a copy.
    lua_settop(lua, 1);
    lua_pushvalue(lua, 1);
    lua_pushlstring(lua, text.data(), text.size());
    lua_pushlstring(lua, name.data(), name.size());
    // An error thrown in Lua leaves just its message, and a text that doesn't compile gives nil
    // and the problem. Either way the message is on top of the stack. When all goes well, index 2
    // holds the lines.
    if (lua_pcall(lua, 2, 2, 0) != 0 || lua_isnil(lua, 2))
    {
        error = lua_tostring(lua, -1);
        return {};
    }
    std::vector<Use> uses;
    for (const std::string& line : Engine::Split(lua_tostring(lua, 2), '\n'))
    {
        auto words = Engine::Split(line, ' ');
        // A script without uses gives an empty text, which mustn't become a use.
        if (words.size() >= 2)
        {
            uses.push_back({static_cast<Use::Kind>(Engine::ParseInt(words[0]).value_or(0)),
                            Engine::ParseInt(words[1]).value_or(0),
                            {words.begin() + 2, words.end()}});
        }
    }
    return uses;
}

} // namespace Tools
