#pragma once

#include "engine/script/ScriptContext.h"

namespace Engine
{

class LiveList;
class LiveMap;

constexpr int64_t exactWhole = 9007199254740992; // 2^53: whole numbers beyond it are no plain Lua numbers

/// What a script holds of an object, a struct, a JSON value or a function of ours.
struct Box
{
    static constexpr char ours = 0;

    const void* mark; // tells our values from those of other Lua modules
    Value value;
    /// Read out of a field: writing into it would change nothing but this copy.
    bool isFieldCopy;
    /// The innermost class that scripts know it by.
    ClassBinding* binding;
};

/// The box at that place of the stack, or null.
inline Box* ToBox(lua_State* lua, int index)
{
    auto* box = static_cast<Box*>(lua_touserdata(lua, index));
    return box != nullptr && lua_objlen(lua, index) == sizeof(Box) && box->mark == &Box::ours ? box : nullptr;
}

/// What stands at that place. An object that has been destroyed is an error, unless anything is wanted.
Value Read(ScriptContext& context, lua_State* lua, int index);
Value ReadOther(ScriptContext& context, lua_State* lua, int index, const Type& wanted);

inline Value ReadNumber(double number)
{
    if (std::abs(number) < 2147483648.0)
    {
        const auto whole = static_cast<int32_t>(number);
        return whole == number ? Value::OfInt(whole) : Value::OfDouble(number);
    }
    const bool isExact = number == std::floor(number) && std::abs(number) <= static_cast<double>(exactWhole);
    return isExact ? Value::OfLong(static_cast<int64_t>(number)) : Value::OfDouble(number);
}

inline Value Read(ScriptContext& context, lua_State* lua, int index, const Type& wanted)
{
    return lua_type(lua, index) == LUA_TNUMBER && wanted.kind != Type::Kind::Text
               ? ReadNumber(lua_tonumber(lua, index)) // fits whatever else takes numbers
               : ReadOther(context, lua, index, wanted);
}

/// How well that place fits a parameter: 0 not at all, more is better. Chooses between overloads.
int Rate(lua_State* lua, int index, const Type& wanted);

void PushOther(ScriptContext& context, lua_State* lua, const Value& value, bool isFieldCopy);
inline void Push(ScriptContext& context, lua_State* lua, const Value& value, bool isFieldCopy = false)
{
    if (value.GetKind() == Type::Kind::Int)
    {
        lua_pushinteger(lua, value.AsInt());
        return;
    }
    PushOther(context, lua, value, isFieldCopy);
}
/// An object that the scripts cannot have yet: spares the search for it.
void PushNew(ScriptContext& context, lua_State* lua, const Value& value, bool isFieldCopy = false);

/// The list or map that scripts change in place, where the value is one.
LiveList* ToLiveList(const Value& value);
LiveMap* ToLiveMap(const Value& value);

/// Throws "the Hero behind this value has been destroyed".
[[noreturn]] void ThrowGone(const Value& value);

} // namespace Engine
