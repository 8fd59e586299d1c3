/*
 * Carries values between the Lua stack and Value in both directions. Read and ReadOther turn a
 * stack slot into a Value by its Lua type, PushOther goes the other way by the Value's kind, and
 * both recurse through tables. Rate only scores how well a slot suits a parameter and converts
 * nothing. What has no plain form in Lua travels as a Box in a userdata, with a metatable from
 * ClassBinding. The registry must already hold the table at context.objects and the entries
 * "orders", "readLong" and "makeLong" when the helpers reach for them.
 */
#include "engine/script/Marshal.h"
#include "engine/core/Class.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/script/ClassBinding.h"
#include "engine/script/Fit.h"
#include "engine/script/LiveList.h"
#include "engine/script/LiveMap.h"
#include "engine/script/LuaFunction.h"

namespace Engine
{

using Kind = Type::Kind;

namespace
{

constexpr int cdata = 10; // the type of LuaJIT's 64-bit numbers

/// A table inside itself would never end.
class Depth
{
public:
    // No destructor runs when a constructor throws, so the count is taken back by hand; otherwise
    // each refusal would cost a level for good. 100 tables inside each other pass, the next one is
    // refused.
    Depth()
    {
        if (++depth > 100)
        {
            --depth;
            throw ConversionError("this table is too deep, or stands inside itself");
        }
    }
    Depth(const Depth&) = delete;
    ~Depth() { --depth; }

private:
    // Static, so that nested calls of Read share the count without handing it on.
    static inline int depth = 0;
};

// Lua promises a C function 20 free slots, which nested tables would soon use up. Each level
// therefore asks for its own.
void NeedStack(lua_State* lua)
{
    if (lua_checkstack(lua, 8) == 0)
    {
        throw ConversionError("the script's stack is full");
    }
}

// The index must be absolute, since the walk pushes keys and items above the table.
size_t CountKeys(lua_State* lua, int index)
{
    size_t count = 0;
    lua_pushnil(lua);
    while (lua_next(lua, index) != 0)
    {
        ++count;
        lua_pop(lua, 1);
    }
    return count;
}

Value ReadTable(ScriptContext& context, lua_State* lua, int index)
{
    // A class also stands in Lua as a table, so this is asked first; otherwise its contents would
    // be read as data.
    if (const Class* type = ClassBinding::ToClass(lua, index))
    {
        return Value::OfClass(type);
    }
    const Depth depth;
    NeedStack(lua);
    // {5, 6} has length 2 and 2 keys and becomes a list. {5, x = 1} has length 1 and 2 keys and
    // becomes a map. {} has 0 of both and becomes an empty list, so whoever expects a map must be
    // ready for that.
    const size_t size = lua_objlen(lua, index);
    if (size == CountKeys(lua, index)) // else there are gaps or names, which a list would lose
    {
        Value::List items;
        items.reserve(size);
        for (size_t i = 1; i <= size; ++i)
        {
            lua_rawgeti(lua, index, static_cast<int>(i));
            items.push_back(Read(context, lua, -1));
            lua_pop(lua, 1);
        }
        return Value::OfList(std::move(items));
    }
    Value::Map entries;
    lua_pushnil(lua);
    // The key has to stay on the stack for lua_next to go on from, so just the item is popped.
    // Read looks at the type first and does not turn a number key into a string in place, which
    // would break the walk.
    while (lua_next(lua, index) != 0)
    {
        entries.emplace_back(Read(context, lua, -2), Read(context, lua, -1));
        lua_pop(lua, 1);
    }
    return Value::OfMap(std::move(entries));
}

// C code cannot look into a cdata, so a Lua function from the registry splits the number into its
// upper and lower 32 bits. A first result that is no number means that the cdata was something
// else.
Value ReadLong(lua_State* lua, int index)
{
    lua_getfield(lua, LUA_REGISTRYINDEX, "readLong");
    lua_pushvalue(lua, index);
    lua_call(lua, 1, 2); // never raises: there may be nobody to catch it
    const bool isLong = lua_isnumber(lua, -2) != 0;
    const auto high = static_cast<int64_t>(lua_tonumber(lua, -2));
    const auto low = static_cast<int64_t>(lua_tonumber(lua, -1));
    lua_pop(lua, 2);
    if (!isLong)
    {
        throw ConversionError("only 64-bit numbers of ffi can be passed");
    }
    // The shift is done unsigned because high may be negative. low has to come as 0 to 4294967295:
    // high 1 and low 5 give 4294967301, high -1 and low 4294967295 give -1.
    return Value::OfLong(static_cast<int64_t>(static_cast<uint64_t>(high) << 32) | low);
}

// The body of the closures that PushFunction makes; upvalue 1 is the box with the C++ function.
// The arguments are read as what they are in Lua, without wanted types, and one result goes back.
int CallNative(lua_State* lua)
{
    auto* box = static_cast<Box*>(lua_touserdata(lua, lua_upvalueindex(1)));
    ScriptContext& context = ScriptContext::Of(lua);
    return Serve(context, lua,
                 [&]
                 {
                     std::vector<Value> arguments;
                     // The top is asked anew in each round, so Read must leave the stack as it
                     // found it.
                     for (int i = 1; i <= lua_gettop(lua); ++i)
                     {
                         arguments.push_back(Read(context, lua, i));
                     }
                     Push(context, lua, box->value.AsFunction()->Call(arguments));
                     return 1;
                 });
}

// A closure of ours is known by its C function, and then its first upvalue is sure to be a box.
// The pointer stays valid after the pop as long as the closure lives, because the closure holds
// the box.
Box* ToNative(lua_State* lua, int index)
{
    if (lua_tocfunction(lua, index) != &CallNative)
    {
        return nullptr;
    }
    lua_getupvalue(lua, index, 1);
    auto* box = static_cast<Box*>(lua_touserdata(lua, -1));
    lua_pop(lua, 1);
    return box;
}

// A C++ function that has been through Lua comes back as the value it was pushed from, not wrapped
// a second time.
Value ReadFunction(ScriptContext& context, lua_State* lua, int index)
{
    const Box* native = ToNative(lua, index);
    return native != nullptr ? native->value
                             : Value::OfFunction(std::make_shared<LuaFunction>(context, lua, index));
}

Value ReadBox(lua_State* lua, int index)
{
    const Box* box = ToBox(lua, index);
    if (box == nullptr)
    {
        throw ConversionError(Concat("a ", luaL_typename(lua, index), " of Lua cannot be passed"));
    }
    // Comes before the looks at the list and the map below, which would reach into an object that
    // is gone.
    if (box->value.IsGone())
    {
        ThrowGone(box->value);
    }
    if (const LiveList* list = ToLiveList(box->value)) // goes as its items
    {
        return list->Copy();
    }
    if (const LiveMap* map = ToLiveMap(box->value))
    {
        return map->Copy();
    }
    return box->value;
}

/// One object is one value in Lua, so that scripts can compare it and use it as a key.
void PushObject(ScriptContext& context, lua_State* lua, const Value& value)
{
    // The table at context.objects leads from an object's address to its box. A fitting box is
    // used again; otherwise a new one takes its place under that address.
    void* address = value.AsInstance(value.GetClass());
    if (address == nullptr)
    {
        lua_pushnil(lua);
        return;
    }
    lua_rawgeti(lua, LUA_REGISTRYINDEX, context.objects);
    lua_pushlightuserdata(lua, address);
    lua_rawget(lua, -2);
    auto* known = static_cast<Box*>(lua_touserdata(lua, -1));
    // Without a description of its own an object goes by the class that its place declares. Another object
    // may stand at the same address: the first part of a struct.
    if (known != nullptr && !known->value.IsGone() && known->value.GetClass()->IsA(value.GetClass()))
    {
        if (known->value.GetKind() != value.GetKind() && value.GetKind() == Kind::Shared)
        {
            known->value = value; // from now on the script keeps it alive
        }
        lua_remove(lua, -2);
        return;
    }
    lua_pop(lua, 1);
    PushNew(context, lua, value, false);
    lua_pushlightuserdata(lua, address);
    lua_pushvalue(lua, -2);
    // The stack now holds the table, the box, the address and the box again, so -4 is the table.
    // Removing the table afterwards leaves the box on top.
    lua_rawset(lua, -4);
    lua_remove(lua, -2);
}

void PushFunction(ScriptContext& context, lua_State* lua, const Value& value)
{
    const auto function = value.AsFunction();
    const auto* own = dynamic_cast<const LuaFunction*>(function.get());
    // A Lua function of this very state goes back bare. One with a receiver or from another state
    // is boxed like a C++ function and runs through CallNative.
    if (own == nullptr || !own->PushPlain(context, lua))
    {
        PushNew(context, lua, value, false);
        lua_pushcclosure(lua, &CallNative, 1);
    }
}

/// A table of Lua's own has no order: pairs() finds that beside it.
void PushMap(ScriptContext& context, lua_State* lua, const Value::Map& entries)
{
    NeedStack(lua);
    lua_newtable(lua);
    // The second table lists the keys in the order of the entries: b = 1, a = 2 gives {"b", "a"}.
    lua_createtable(lua, static_cast<int>(entries.size()), 0);
    int place = 0;
    for (const auto& [key, item] : entries)
    {
        Push(context, lua, key);
        if (lua_rawequal(lua, -1, -1) == 0 || lua_isnil(lua, -1)) // NaN and nil are no keys in Lua
        {
            lua_pop(lua, 1);
            continue;
        }
        lua_pushvalue(lua, -1);
        // place counts stored keys alone, so a skipped key leaves no gap in the order. The key
        // itself stays on the stack for lua_rawset below.
        lua_rawseti(lua, -3, ++place);
        Push(context, lua, item);
        lua_rawset(lua, -4);
    }
    // Sets orders[entries] = order with both tables still on the stack, then drops "orders" and
    // the order and leaves the entries as the result.
    lua_getfield(lua, LUA_REGISTRYINDEX, "orders");
    lua_pushvalue(lua, -3);
    lua_pushvalue(lua, -3);
    lua_rawset(lua, -3);
    lua_pop(lua, 2);
}

void PushLong(lua_State* lua, int64_t value)
{
    // Up to 2^53 either way a double holds whole numbers exactly, so a plain Lua number will do.
    if (value >= -exactWhole && value <= exactWhole)
    {
        lua_pushnumber(lua, static_cast<double>(value));
        return;
    }
    // int64_t(high) * 2^32 + low, made by Lua: its C side cannot make 64-bit numbers.
    lua_getfield(lua, LUA_REGISTRYINDEX, "makeLong");
    // The shift keeps the sign and the mask makes the lower half positive. -9007199254740993
    // splits into -2097153 and 4294967295, which ReadLong can join again.
    lua_pushnumber(lua, static_cast<double>(value >> 32));
    lua_pushnumber(lua, static_cast<double>(value & 0xffffffff));
    lua_call(lua, 2, 1);
}

void PushJson(ScriptContext& context, lua_State* lua, const Value& value)
{
    const Json json = value.AsJson();
    switch (json.GetKind())
    {
    case Json::Kind::Null:
        lua_pushnil(lua);
        break;
    case Json::Kind::Bool:
        lua_pushboolean(lua, json.AsBool());
        break;
    case Json::Kind::Int:
    case Json::Kind::Long:
        PushLong(lua, json.AsLong());
        break;
    case Json::Kind::Double:
        lua_pushnumber(lua, json.AsDouble());
        break;
    case Json::Kind::Text:
        lua_pushlstring(lua, json.AsText().data(), json.AsText().size());
        break;
    // What is no single value stays boxed JSON and is not unfolded into tables.
    default:
        PushNew(context, lua, value, false);
    }
}

} // namespace

// Makes a new box at each call and does not enter it at context.objects; PushObject does that for
// objects.
void PushNew(ScriptContext& context, lua_State* lua, const Value& value, bool isFieldCopy)
{
    const Class* type = value.GetKind() == Kind::Json ? FindClass<Json>() : value.GetClass();
    ClassBinding& binding = ClassBinding::Of(context, lua, type);
    void* memory = lua_newuserdata(lua, sizeof(Box));
    // Lua hands out raw memory, so the box is built in place. The metatable follows after that, so
    // that no metamethod can meet an unbuilt box.
    new (memory) Box{&Box::ours, value, isFieldCopy, &binding};
    lua_rawgeti(lua, LUA_REGISTRYINDEX, binding.GetMetatable());
    lua_setmetatable(lua, -2);
}

LiveList* ToLiveList(const Value& value)
{
    // A live list is a shared object of the class LiveList. A value of kind List is a plain copy
    // of items and gives null here.
    const bool isList = value.GetKind() == Kind::Shared && value.GetClass() != nullptr &&
                        value.GetClass()->IsA(FindClass<LiveList>());
    return isList ? static_cast<LiveList*>(value.AsInstance(value.GetClass())) : nullptr;
}

LiveMap* ToLiveMap(const Value& value)
{
    const bool isMap = value.GetKind() == Kind::Shared && value.GetClass() != nullptr &&
                       value.GetClass()->IsA(FindClass<LiveMap>());
    return isMap ? static_cast<LiveMap*>(value.AsInstance(value.GetClass())) : nullptr;
}

void ThrowGone(const Value& value)
{
    throw ConversionError(Concat("the ", value.Describe(), " behind this value has been destroyed"));
}

Value Read(ScriptContext& context, lua_State* lua, int index)
{
    // The helpers push values, which would shift a relative index: with 5 values on the stack -1
    // becomes 5. The registry and upvalues have indices at or below LUA_REGISTRYINDEX and stay as
    // they are.
    index = index < 0 && index > LUA_REGISTRYINDEX ? lua_gettop(lua) + index + 1 : index;
    switch (lua_type(lua, index))
    {
    case LUA_TNONE:
    case LUA_TNIL:
    case LUA_TLIGHTUSERDATA: // cjson.null
        return {};
    case LUA_TBOOLEAN:
        return Value::OfBool(lua_toboolean(lua, index) != 0);
    case LUA_TNUMBER:
        // 3 becomes an Int, 3000000000 a Long and 0.5 a Double.
        return ReadNumber(lua_tonumber(lua, index));
    case LUA_TSTRING:
    {
        size_t length = 0;
        const char* text = lua_tolstring(lua, index, &length);
        return Value::OfText({text, length});
    }
    case LUA_TTABLE:
        return ReadTable(context, lua, index);
    case LUA_TFUNCTION:
        return ReadFunction(context, lua, index);
    case cdata:
        return ReadLong(lua, index);
    default:
        return ReadBox(lua, index);
    }
}

// A box goes on as it is in two cases: its object is gone and anything is wanted, or it is alive
// and a shared object is wanted. The rest is read and then fitted, and there an object that is
// gone throws.
Value ReadOther(ScriptContext& context, lua_State* lua, int index, const Type& wanted)
{
    // The list itself, not its items; and whoever takes anything may ask whether it is gone.
    if (const Box* box = ToBox(lua, index);
        box != nullptr && (box->value.IsGone() ? wanted.kind == Kind::Any : wanted.kind == Kind::Shared))
    {
        return box->value;
    }
    return Fit(Read(context, lua, index), wanted);
}

// Where a bool is returned it counts as 1 or 0, so a parameter that takes anything usually loses
// to one of a fitting type.
int Rate(lua_State* lua, int index, const Type& wanted)
{
    const Kind kind = wanted.kind;
    const bool takesAnything = kind == Kind::Any || kind == Kind::Json;
    switch (lua_type(lua, index))
    {
    case LUA_TNONE:
    case LUA_TNIL:
        // Compares by the order of the enumerators: moving a kind across Json in the enum changes
        // what nil fits.
        return kind >= Kind::Json && kind != Kind::Copy ? 2 : 0;
    case LUA_TBOOLEAN:
        return kind == Kind::Bool ? 4 : takesAnything;
    case cdata:
        return kind == Kind::Long ? 5 : kind == Kind::Double ? 2 : takesAnything;
    case LUA_TNUMBER:
    {
        const double number = lua_tonumber(lua, index);
        const bool isWhole = number == std::floor(number);
        // 7 rates 5 for Int, 4 for Long and 3 for Double. 7.5 rates 3 for Double and 2 for Int or
        // Long. 3000000000 is too large for Int and rates 2 there, but 4 for Long.
        switch (kind)
        {
        case Kind::Int:
            return isWhole && std::abs(number) < 2147483648.0 ? 5 : 2;
        case Kind::Long:
            return isWhole ? 4 : 2;
        case Kind::Float:
        case Kind::Double:
            return 3;
        default:
            return takesAnything || kind == Kind::Text;
        }
    }
    case LUA_TSTRING:
        return kind == Kind::Text ? 4 : takesAnything;
    case LUA_TFUNCTION:
        return kind == Kind::Function ? 4 : kind == Kind::Any;
    case LUA_TTABLE:
        if (ClassBinding::ToClass(lua, index) != nullptr)
        {
            return kind == Kind::Class ? 4 : kind == Kind::Any;
        }
        // {1} rates 4 for a list and 3 for a map, while {} and {x = 1} rate 3 for both.
        return kind == Kind::List                           ? (lua_objlen(lua, index) > 0 ? 4 : 3)
               : kind == Kind::Map                          ? 3
               : kind == Kind::Copy || kind == Kind::Shared ? 2
               : takesAnything                              ? 1
                                                            : 0;
    default:
        break;
    }
    const Box* box = ToBox(lua, index);
    if (box == nullptr)
    {
        return 0;
    }
    // The very class beats a base class, so an overload for the derived class wins. An unrelated
    // class does not fit at all.
    if (const Class* type = wanted.getClass != nullptr ? wanted.getClass() : nullptr;
        type != nullptr && box->value.GetClass() != nullptr)
    {
        return box->value.GetClass() == type ? 5 : box->value.GetClass()->IsA(type) ? 4 : 0;
    }
    const bool isMatch = (kind == Kind::Json && box->value.GetKind() == Kind::Json) ||
                         (kind == Kind::List && ToLiveList(box->value) != nullptr) ||
                         (kind == Kind::Map && ToLiveMap(box->value) != nullptr);
    return isMatch ? 4 : takesAnything;
}

void PushOther(ScriptContext& context, lua_State* lua, const Value& value, bool isFieldCopy)
{
    switch (value.GetKind())
    {
    case Kind::Nothing:
        lua_pushnil(lua);
        break;
    case Kind::Bool:
        lua_pushboolean(lua, value.AsBool());
        break;
    case Kind::Int:
        lua_pushinteger(lua, value.AsInt());
        break;
    case Kind::Float:
    case Kind::Double:
        lua_pushnumber(lua, value.AsDouble());
        break;
    case Kind::Long:
        PushLong(lua, value.AsLong());
        break;
    case Kind::Text:
        lua_pushlstring(lua, value.AsText().data(), value.AsText().size());
        break;
    case Kind::Json:
        PushJson(context, lua, value);
        break;
    case Kind::List:
    {
        NeedStack(lua);
        const auto& items = value.AsList();
        lua_createtable(lua, static_cast<int>(items.size()), 0);
        // Lua counts from 1, so item 0 goes to place 1. An item that is nothing leaves a gap
        // there.
        for (size_t i = 0; i < items.size(); ++i)
        {
            Push(context, lua, items[i]);
            lua_rawseti(lua, -2, static_cast<int>(i + 1));
        }
        break;
    }
    case Kind::Map:
        PushMap(context, lua, value.AsMap());
        break;
    case Kind::Function:
        PushFunction(context, lua, value);
        break;
    case Kind::Class:
        ClassBinding::Of(context, lua, value.GetClass()).PushTable(lua);
        break;
    case Kind::Copy:
        // A copy gets a new box each time it is pushed, unlike the objects below, which share one
        // box per address where they can.
        PushNew(context, lua, value, isFieldCopy);
        break;
    default:
        PushObject(context, lua, value);
    }
}

} // namespace Engine
