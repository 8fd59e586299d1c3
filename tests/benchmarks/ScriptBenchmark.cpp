/*
 * Measures what a call between Lua and C++ costs. CallFromScript() runs a piece of Lua against a
 * Fighter exposed through its DESCRIBE block, and CallByHand() runs such pieces against a bare int
 * bound with the Lua API alone. CallFromProgram() goes the other way and asks a Lua function from
 * C++. In the first two the piece is pasted into a loop within Lua, so that the cost of entering
 * the script is spread over 100,000 turns.
 */
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"
#include "engine/script/ScriptState.h"

#include <benchmark/benchmark.h>
#include <lua.hpp>

namespace ScriptBenchmark
{

class Fighter : public Engine::Object
{
public:
    int hp = 100;
    std::vector<int> skills{1, 2, 3};
    int Hit(int damage) { return hp -= damage; }
    std::string GetName() const { return "a fighter"; }
    Engine::Vector3 GetPlace() const { return {1, 2, 3}; }
    Fighter* GetSelf() { return this; }
};

} // namespace ScriptBenchmark

DESCRIBE(ScriptBenchmark::Fighter, Engine::Object)
{
    Field("hp", &Self::hp);
    Field("skills", &Self::skills);
    Method("Hit", &Self::Hit);
    Method("GetName", &Self::GetName);
    Method("GetPlace", &Self::GetPlace);
    Method("GetSelf", &Self::GetSelf);
}

namespace
{

constexpr int Calls = 100'000;

/// Each piece runs 100,000 times in one loop of Lua; "empty" is what the loop itself takes.
void CallFromScript(benchmark::State& state, const char* body)
{
    // Declared before the script, whose global `fighter` refers to it, so that it is destroyed
    // after the script.
    ScriptBenchmark::Fighter fighter;
    Engine::ScriptState script;
    script.Expose("Fighter", *Engine::FindClass<ScriptBenchmark::Fighter>());
    script.RunText("function prepare(f) fighter = f end", "prepare");
    script.Find("prepare")(&fighter);
    // The body is pasted in as text and finds the object as the local `f`, which saves looking up
    // the global in each turn. An empty body leaves a valid loop.
    script.RunText("function loop(count) local f = fighter for i = 1, count do " + std::string(body) +
                       " end end",
                   "loop");
    const Engine::ScriptFunction loop = script.Find("loop");
    for (auto _ : state)
    {
        loop(Calls);
    }
    state.SetItemsProcessed(state.iterations() * Calls);
}

// luaL_checkudata() raises a Lua error unless the first argument carries the metatable registered
// as "fighter".
int* CheckByHand(lua_State* lua)
{
    return static_cast<int*>(luaL_checkudata(lua, 1, "fighter"));
}

int HitByHand(lua_State* lua)
{
    int* const hp = CheckByHand(lua);
    *hp -= static_cast<int>(luaL_checkinteger(lua, 2));
    lua_pushinteger(lua, *hp);
    return 1;
}

int ReadByHand(lua_State* lua)
{
    const int* const hp = CheckByHand(lua);
    // For any other name no result is returned, which Lua reads as nil.
    if (std::strcmp(luaL_checkstring(lua, 2), "hp") != 0)
    {
        return 0;
    }
    lua_pushinteger(lua, *hp);
    return 1;
}

int WriteByHand(lua_State* lua)
{
    int* const hp = CheckByHand(lua);
    if (std::strcmp(luaL_checkstring(lua, 2), "hp") == 0)
    {
        *hp = static_cast<int>(luaL_checkinteger(lua, 3));
    }
    return 0;
}

/// The least that it could cost: no description, no checks but Lua's own.
void CallByHand(benchmark::State& state, const char* body)
{
    lua_State* const lua = luaL_newstate();
    luaL_openlibs(lua);
    *static_cast<int*>(lua_newuserdata(lua, sizeof(int))) = 100;
    luaL_newmetatable(lua, "fighter");
    // A method can lie in a plain table, while a field has to be read anew by a function each
    // time. So __index is one or the other, chosen by how the body starts.
    if (std::string_view(body).starts_with("f:"))
    {
        lua_newtable(lua);
        lua_pushcfunction(lua, &HitByHand);
        lua_setfield(lua, -2, "Hit");
    }
    else
    {
        lua_pushcfunction(lua, &ReadByHand);
    }
    lua_setfield(lua, -2, "__index");
    lua_pushcfunction(lua, &WriteByHand);
    lua_setfield(lua, -2, "__newindex");
    // Takes the metatable off the stack and leaves the userdata on top for lua_setglobal().
    lua_setmetatable(lua, -2);
    lua_setglobal(lua, "fighter");
    const std::string loop = "local f = fighter for i = 1, count do " + std::string(body) + " end";
    luaL_dostring(lua, ("function loop(count) " + loop + " end").c_str());
    for (auto _ : state)
    {
        lua_getglobal(lua, "loop");
        lua_pushinteger(lua, Calls);
        // One argument and no results, so the stack doesn't grow from turn to turn.
        lua_call(lua, 1, 0);
    }
    state.SetItemsProcessed(state.iterations() * Calls);
    lua_close(lua);
}

void CallFromProgram(benchmark::State& state)
{
    Engine::ScriptState script;
    script.RunText("function answer(n) return n > 3 end", "answer");
    const Engine::ScriptFunction answer = script.Find("answer");
    // Grows with each call: the script's answer is false for 1 to 3 and true from 4 on.
    int number = 0;
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(answer.Ask(++number));
    }
}

} // namespace

BENCHMARK_CAPTURE(CallFromScript, empty, "");
BENCHMARK_CAPTURE(CallFromScript, method, "f:Hit(1)");
BENCHMARK_CAPTURE(CallFromScript, readField, "local hp = f.hp");
BENCHMARK_CAPTURE(CallFromScript, writeField, "f.hp = i");
BENCHMARK_CAPTURE(CallFromScript, text, "f:GetName()");
BENCHMARK_CAPTURE(CallFromScript, object, "f:GetSelf()");
BENCHMARK_CAPTURE(CallFromScript, structure, "f:GetPlace()");
BENCHMARK_CAPTURE(CallFromScript, listItem, "local s = f.skills[2]");
BENCHMARK_CAPTURE(CallByHand, method, "f:Hit(1)");
BENCHMARK_CAPTURE(CallByHand, readField, "local hp = f.hp");
BENCHMARK_CAPTURE(CallByHand, writeField, "f.hp = i");
BENCHMARK(CallFromProgram);
