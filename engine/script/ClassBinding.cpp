/*
 * Gives scripts the engine's described classes by turning members, events, constants and functions
 * into entries of Lua tables. Expose makes the table of a class that scripts see, and Of finds the
 * binding for an object. Fill completes a binding on first use. From then on a field goes through
 * ReadSlot or WriteSlot by the address of its slot, and a call goes through EnterOverload to
 * CallOverload, which picks a form, reads the arguments and pushes the result. What goes wrong on
 * these ways is thrown as an exception inside Serve.
 */
#include "engine/script/ClassBinding.h"
#include "engine/core/Asset.h"
#include "engine/core/Text.h"
#include "engine/script/EventPort.h"
#include "engine/script/LiveList.h"
#include "engine/script/LiveMap.h"
#include "engine/script/Marshal.h"
#include "engine/script/ScriptError.h"

namespace Engine
{

namespace
{

const char classKey = 0; // in a class's table: the description

bool IsOperator(std::string_view name)
{
    return name.starts_with("__");
}

/// The values of one call, without memory of their own for the usual few.
class Arguments
{
public:
    Arguments() = default;
    Arguments(const Arguments&) = delete;
    // Only the first `count` places hold a Value; the rest is raw memory.
    ~Arguments() { std::destroy_n(Data(), count); }

    template <class Make> void Add(Make&& make)
    {
        if (count == Few)
        {
            throw ConversionError("too many arguments");
        }
        // Counted only once it is made: if make() throws, the destructor leaves this place alone.
        new (Data() + count) Value(make());
        ++count;
    }
    std::span<const Value> Get() { return {Data(), count}; }

private:
    static constexpr size_t Few = 16;
    Value* Data() { return std::launder(reinterpret_cast<Value*>(memory)); }

    size_t count = 0;
    alignas(Value) std::byte memory[Few * sizeof(Value)];
};

int Destroy(lua_State* lua)
{
    if (Box* box = ToBox(lua, 1))
    {
        box->mark = nullptr;
        // Lua frees the memory itself, so only the destructor is called here.
        box->~Box();
    }
    return 0;
}

int IsEqual(lua_State* lua)
{
    const Box* a = ToBox(lua, 1);
    const Box* b = ToBox(lua, 2);
    return Serve(ScriptContext::Of(lua), lua,
                 [&]
                 {
                     lua_pushboolean(lua, a != nullptr && b != nullptr && a->value == b->value);
                     return 1;
                 });
}

int ToText(lua_State* lua)
{
    const Box* box = ToBox(lua, 1);
    const std::string text = box == nullptr ? "?" : box->value.Describe();
    // The text goes in as an argument, not as the format, so a percent sign in it stays as it is.
    lua_pushfstring(lua, box != nullptr && box->value.IsGone() ? "%s (destroyed)" : "%s", text.c_str());
    return 1;
}

template <class T> T* Upvalue(lua_State* lua, int index)
{
    // The type is taken on trust: T has to be what was pushed when the closure was made.
    return static_cast<T*>(lua_touserdata(lua, lua_upvalueindex(index)));
}

/// The object whose member is asked for. Lua's last finalizers may meet one that is no more.
Box& NeedBox(lua_State* lua)
{
    Box* box = ToBox(lua, 1);
    if (box == nullptr)
    {
        throw ConversionError("this value is no more");
    }
    return *box;
}

/// The table that `name` stands for in the one on top of the stack, made if need be, takes its place.
void Descend(lua_State* lua, const std::string& name)
{
    lua_pushlstring(lua, name.data(), name.size());
    // Raw, because the outer table may be that of a class, whose __index would run GetStatic. What
    // is there but is no table gets replaced.
    lua_rawget(lua, -2);
    if (!lua_istable(lua, -1))
    {
        lua_pop(lua, 1);
        lua_newtable(lua);
        lua_pushlstring(lua, name.data(), name.size());
        lua_pushvalue(lua, -2);
        lua_rawset(lua, -4);
    }
    lua_remove(lua, -2);
}

/// Of the table on top of the stack: what is a slot's address, or all the rest.
void PushPart(lua_State* lua, bool slots)
{
    lua_newtable(lua);
    lua_pushnil(lua);
    while (lua_next(lua, -3) != 0)
    {
        if (lua_islightuserdata(lua, -1) == slots)
        {
            // lua_next needs the key again for the next round, so a copy of it goes into the new
            // table.
            lua_pushvalue(lua, -2);
            lua_insert(lua, -2);
            lua_rawset(lua, -4);
        }
        else
        {
            lua_pop(lua, 1);
        }
    }
}

/// The standard library's own words say nothing to the author of a script.
bool IsOfLibrary(const std::exception& error)
{
    constexpr std::string_view words[] = {"::at",
                                          "::_M_range_check",
                                          "::_M_check",
                                          "bad_function_call",
                                          "bad optional access",
                                          "bad_variant_access"};
    const std::string_view text = error.what();
    // The words stand in the middle of longer messages, such as "vector::_M_range_check: __n
    // (which is 5)", so they are searched for anywhere.
    return std::ranges::any_of(words, [text](std::string_view word) { return text.find(word) != text.npos; });
}

/// "argument 2: " for the one that cannot be what its parameter takes; nothing when that is not the fault.
/// So many have been read already.
std::string NameMisfit(lua_State* lua, int first, const Class::Callable& function, size_t taken,
                       std::string_view fault)
{
    const auto& parameters = function.parameters;
    const auto isMissing = [&](size_t i) {
        return parameters[i]->kind == Type::Kind::Object && lua_isnoneornil(lua, first + static_cast<int>(i));
    };
    const bool lacksObject = fault.find("there is none") != fault.npos; // where a null would not do
    // If reading stopped early, the fault lies with the argument that was being read: taken = 1
    // gives "argument 2: " and the loop does not run. If all of them were read, the call itself
    // failed and the loop looks for the culprit. When it finds none, misfit stays at the number of
    // parameters and the result is empty.
    size_t misfit = taken;
    // A call turns its arguments from the last to the first: the fault is that of the last misfit.
    for (size_t i = parameters.size(); i-- > 0 && misfit == parameters.size();)
    {
        if (Rate(lua, first + static_cast<int>(i), *parameters[i]) == 0 || (lacksObject && isMissing(i)))
        {
            misfit = i;
        }
    }
    return misfit < parameters.size() ? Concat("argument ", uint64_t(misfit + 1), ": ") : std::string();
}

/// Arguments that no form of the function takes.
class Misfit : public ConversionError
{
public:
    using ConversionError::ConversionError;
};

std::string DescribeArguments(lua_State* lua, int first)
{
    std::string text;
    // Five arguments at most, and 40 bytes of each number or string, keep the message short; of
    // others only the type is named.
    for (int i = first; i <= std::min(lua_gettop(lua), first + 4); ++i)
    {
        const int type = lua_type(lua, i);
        const bool isPlain = type == LUA_TNUMBER || type == LUA_TSTRING;
        lua_pushvalue(lua, i); // tostring changes numbers where they stand
        text += Concat(text.empty() ? "" : ", ",
                       isPlain ? std::string(lua_tostring(lua, -1)).substr(0, 40) : luaL_typename(lua, -1));
        lua_pop(lua, 1);
    }
    return text;
}

} // namespace

template <int (ClassBinding::*Function)(lua_State*)> int ClassBinding::Enter(lua_State* lua)
{
    auto& binding = *Upvalue<ClassBinding>(lua, 1);
    return Serve(binding.context, lua, [&] { return (binding.*Function)(lua); });
}

int ClassBinding::EnterOverload(lua_State* lua)
{
    // Lua holds the bare address of the overloads, so they must stay where they are for as long as
    // a script can call them.
    const auto& overloads = *Upvalue<Overloads>(lua, 1);
    return Serve(overloads.binding->context, lua,
                 [&] { return overloads.binding->CallOverload(lua, overloads); });
}

ClassBinding::ClassBinding(ScriptContext& context, lua_State* lua, const Class* type, std::string name)
    : context(context), type(type), name(std::move(name))
{
    lua_newtable(lua);
    members = luaL_ref(lua, LUA_REGISTRYINDEX);
    lua_newtable(lua);
    statics = luaL_ref(lua, LUA_REGISTRYINDEX);
    // Comes last, because the metatable's closures take the members table with them.
    MakeMetatable(lua);
}

void ClassBinding::Expose(ScriptContext& context, lua_State* lua, const Class& type, const std::string& path)
{
    auto& binding = context.bindings[&type];
    if (!binding)
    {
        binding.reset(new ClassBinding(context, lua, &type, path));
        // A derived class may have been matched with a more distant base before this one was
        // known, so the matches have to be found anew.
        context.nearest.clear();
    }
    // Also for a class that is bound already: it gets a table at the new path, while the binding
    // keeps its first name.
    binding->MakeClassTable(lua, path);
}

ClassBinding& ClassBinding::Of(ScriptContext& context, lua_State* lua, const Class* type)
{
    ClassBinding*& found = context.nearest[type];
    // Goes up the bases until one is exposed. If C derives from B and B from A, and only A is
    // exposed, an object of C gets A's binding, and `nearest` remembers that for C. Where no base
    // is exposed, or there is no class, the nameless binding serves.
    for (const Class* known = type; found == nullptr && known != nullptr; known = known->GetBase())
    {
        const auto binding = context.bindings.find(known);
        found = binding != context.bindings.end() ? binding->second.get() : nullptr;
    }
    if (found == nullptr)
    {
        auto& unnamed = context.bindings[nullptr];
        if (!unnamed)
        {
            unnamed.reset(new ClassBinding(context, lua, nullptr, "this value"));
        }
        found = unnamed.get();
    }
    found->Fill(lua);
    return *found;
}

const Class* ClassBinding::ToClass(lua_State* lua, int index)
{
    lua_pushvalue(lua, index);
    lua_pushlightuserdata(lua, const_cast<char*>(&classKey));
    // Raw, so that a table without the key gives null instead of running its __index. The value at
    // `index` has to be a table.
    lua_rawget(lua, -2);
    const auto* type = static_cast<const Class*>(lua_touserdata(lua, -1));
    lua_pop(lua, 2);
    return type;
}

void ClassBinding::PushScope(lua_State* lua, const std::string& path)
{
    lua_pushvalue(lua, LUA_GLOBALSINDEX);
    const auto steps = Split(path, '.');
    // Stops before the last step: for "A.B.C" the table of B inside A is left on the stack, and
    // for a path without a dot the globals are.
    for (size_t i = 0; i + 1 < steps.size(); ++i)
    {
        Descend(lua, steps[i]);
    }
}

void ClassBinding::PushTable(lua_State* lua) const
{
    lua_rawgeti(lua, LUA_REGISTRYINDEX, table);
}

void ClassBinding::MakeMetatable(lua_State* lua)
{
    // Upvalue 1 is the binding and upvalue 2 the members table, where GetMember and SetMember look
    // for it. The binding's address is kept here, so the binding must not move.
    const auto set = [&](const char* event, lua_CFunction function)
    {
        lua_pushlightuserdata(lua, this);
        lua_rawgeti(lua, LUA_REGISTRYINDEX, members);
        lua_pushcclosure(lua, function, 2);
        lua_setfield(lua, -2, event);
    };
    lua_newtable(lua);
    set("__index", &Enter<&ClassBinding::GetMember>);
    set("__newindex", &Enter<&ClassBinding::SetMember>);
    lua_pushcfunction(lua, &Destroy);
    lua_setfield(lua, -2, "__gc");
    lua_pushcfunction(lua, &ToText);
    lua_setfield(lua, -2, "__tostring");
    if (context.equals == 0) // Lua compares only values that share the function itself
    {
        lua_pushcfunction(lua, &IsEqual);
        context.equals = luaL_ref(lua, LUA_REGISTRYINDEX);
    }
    lua_rawgeti(lua, LUA_REGISTRYINDEX, context.equals);
    lua_setfield(lua, -2, "__eq");
    // With this field set, getmetatable gives scripts just this text, and setmetatable fails.
    lua_pushliteral(lua, "protected");
    lua_setfield(lua, -2, "__metatable");
    metatable = luaL_ref(lua, LUA_REGISTRYINDEX);
}

void ClassBinding::MakeClassTable(lua_State* lua, const std::string& path)
{
    PushScope(lua, path);
    // Without a dot, rfind gives npos, and npos + 1 is 0: the whole path is the name. A table that
    // is already there is kept, as when "A.B" was exposed before "A".
    Descend(lua, path.substr(path.rfind('.') + 1));
    lua_pushlightuserdata(lua, const_cast<char*>(&classKey));
    lua_pushlightuserdata(lua, const_cast<Class*>(type));
    lua_rawset(lua, -3);

    const auto set = [&](const char* event, lua_CFunction function)
    {
        lua_pushlightuserdata(lua, this);
        lua_pushcclosure(lua, function, 1);
        lua_setfield(lua, -2, event);
    };
    lua_newtable(lua);
    set("__index", &Enter<&ClassBinding::GetStatic>);
    set("__newindex", &Enter<&ClassBinding::SetStatic>);
    set("__call", &Enter<&ClassBinding::Construct>);
    lua_pushlstring(lua, path.data(), path.size());
    lua_setfield(lua, -2, "__name");
    lua_setmetatable(lua, -2);
    luaL_unref(lua, LUA_REGISTRYINDEX, table);
    table = luaL_ref(lua, LUA_REGISTRYINDEX);
}

void ClassBinding::Fill(lua_State* lua)
{
    // The flag is set before the work, so a call that comes back here while the tables are being
    // filled returns at once.
    if (std::exchange(isFilled, true) || type == nullptr)
    {
        return;
    }
    std::vector<const Class*> line; // from the class to its first base
    for (const Class* level = type; level != nullptr; level = level->GetBase())
    {
        line.push_back(level);
    }
    // Bases first: where a derived class has a member of the same name, it overwrites that of its
    // base.
    for (size_t i = line.size(); i-- > 0;)
    {
        FillMembers(lua, *line[i]);
    }
    FillFunctions(lua, line);
}

const ClassBinding::Slot* ClassBinding::ToSlot(lua_State* lua)
{
    // Constants may be values of their own.
    return lua_islightuserdata(lua, -1) ? static_cast<const Slot*>(lua_touserdata(lua, -1)) : nullptr;
}

void ClassBinding::PushLightly(lua_State* lua, Slot slot)
{
    // Lua keeps the address of the slot, so `slots` must not move its elements as it grows.
    slots.push_back(slot);
    lua_pushlightuserdata(lua, &slots.back());
}

void ClassBinding::FillMembers(lua_State* lua, const Class& level)
{
    lua_rawgeti(lua, LUA_REGISTRYINDEX, members);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, statics);
    const auto name = [&](const std::string& text) { lua_pushlstring(lua, text.data(), text.size()); };
    const auto set = [&](bool isStatic)
    {
        // The stack holds members, statics, name and value. With copies of the last two on top,
        // statics is at -5; once those are used up, members is at -4.
        if (isStatic) // objects have what their class has
        {
            lua_pushvalue(lua, -2);
            lua_pushvalue(lua, -2);
            lua_rawset(lua, -5);
        }
        lua_rawset(lua, -4);
    };
    for (const Class::Member& member : level.GetMembers())
    {
        name(member.name);
        PushLightly(lua, {&member, nullptr});
        set(member.isStatic);
    }
    for (const Class::EventMember& event : level.GetEvents())
    {
        name(event.name);
        PushLightly(lua, {nullptr, &event});
        set(event.isStatic);
    }
    for (const auto& [text, value] : level.GetEnumerators())
    {
        name(text);
        lua_pushinteger(lua, value);
        // Enumerators go into statics only, so they are reached through the class and not through
        // an object.
        lua_rawset(lua, -3);
    }
    for (const auto& [text, value] : level.GetConstants())
    {
        name(text);
        Push(context, lua, value, true);
        set(true);
    }
    lua_pop(lua, 2);
}

void ClassBinding::FillFunctions(lua_State* lua, std::span<const Class* const> line)
{
    std::map<std::pair<std::string, bool>, Overloads*> byName;
    // From the class to its bases, so that the forms of the derived class come first in each list.
    // ChooseOverload keeps the first of equals, and thus an override wins over what it overrides.
    for (const Class* level : line)
    {
        for (const Class::Callable& function : level->GetFunctions())
        {
            if (function.name == "new" && level != type)
            {
                continue; // it would make a base
            }
            Overloads*& found = byName[{function.name, function.isStatic}];
            if (found == nullptr)
            {
                found = &overloads.emplace_back(Overloads{this, function.name, function.isStatic, {}});
            }
            found->functions.push_back(&function);
        }
    }
    for (const auto& [key, found] : byName)
    {
        const auto& [text, isStatic] = key;
        // Adding to the map while going through it does no harm: iterators of a std::map stay
        // valid, and the new key with `false` sorts before the current one, so the loop does not
        // meet it.
        if (isStatic && text != "new" && !IsOperator(text) && !byName.contains({text, false}))
        {
            overloads.push_back({this, text, false, found->functions}); // to be called on an object, too
            byName[{text, false}] = &overloads.back();
        }
    }
    lua_rawgeti(lua, LUA_REGISTRYINDEX, metatable);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, members);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, statics);
    for (const auto& [key, found] : byName)
    {
        lua_pushlstring(lua, key.first.data(), key.first.size());
        lua_pushlightuserdata(lua, found);
        lua_pushcclosure(lua, &EnterOverload, 1);
        // Under the name and the closure lie metatable at -5, members at -4 and statics at -3. Lua
        // looks for operators in the metatable, so they go there whether static or not.
        lua_rawset(lua, IsOperator(key.first) ? -5 : key.second ? -3 : -4);
    }
    lua_pop(lua, 3);

    const auto find = [&](const char* name)
    {
        const auto found = byName.find({name, false});
        return found != byName.end() ? found->second : nullptr;
    };
    getItem = find("get_Item");
    setItem = find("set_Item");
    // Decided by the first form alone. With an Int index, a text key can only mean a member; with
    // anything else, text may be a key of the container and is tried as one.
    hasTextKeys = getItem != nullptr && getItem->functions[0]->parameters.at(0)->kind != Type::Kind::Int;
    if (getItem == nullptr && setItem == nullptr)
    {
        FindMembersInLua(lua);
    }
}

/// For classes whose objects have nothing but members.
void ClassBinding::FindMembersInLua(lua_State* lua)
{
    // Expects a Lua function under this name in the registry by the time the first such class is
    // filled. It gets five values: the metatable, the slots by name, the other members by name,
    // and the closures of GetField and SetField.
    lua_getfield(lua, LUA_REGISTRYINDEX, "findMembers");
    lua_rawgeti(lua, LUA_REGISTRYINDEX, metatable);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, members);
    PushPart(lua, true);
    lua_insert(lua, -2);
    PushPart(lua, false);
    lua_remove(lua, -2);
    for (const lua_CFunction function : {&Enter<&ClassBinding::GetField>, &Enter<&ClassBinding::SetField>})
    {
        lua_pushlightuserdata(lua, this);
        lua_pushcclosure(lua, function, 1);
    }
    lua_call(lua, 5, 0);
}

void* ClassBinding::FindSelf(const Box* box, std::string_view what) const
{
    if (box == nullptr)
    {
        throw ConversionError(Concat("call it on an object, with a colon: object:", what));
    }
    // The slower way, for a box that has another binding or holds no plain object: the value is
    // asked for itself as this class, and null ends in an error.
    void* self = box->value.AsInstance(type);
    if (self == nullptr)
    {
        ThrowGone(box->value);
    }
    return self;
}

inline void* ClassBinding::NeedSelf(const Box* box, std::string_view what) const
{
    if (box != nullptr && box->binding == this && box->value.GetKind() == Type::Kind::Object)
    {
        if (Object* self = box->value.GetLife()) // nearly always: what has this binding is of its class
        {
            return self;
        }
    }
    return FindSelf(box, what);
}

const Class::Callable& ClassBinding::ChooseOverload(lua_State* lua, const Overloads& wanted, size_t count)
{
    const int first = wanted.isStatic ? 1 : 2;
    const Class::Callable* best = wanted.functions.front();
    if (IsOperator(wanted.name)) // Lua adds operands of its own
    {
        // A unary minus, for instance, gets its operand twice. Without this cut no form with one
        // parameter would count as having the right number.
        count = std::min(count, best->parameters.size());
    }
    // Forms rated below 0 are never chosen; if all are, the first one stays, and its call then
    // reports what is wrong.
    int bestRate = -1;
    for (const Class::Callable* function : wanted.functions)
    {
        // The right number of arguments counts for 1000 and each misfit costs 100. With two
        // arguments of which one does not fit, a form with two parameters still has 900 plus the
        // fit of the other.
        int rate = function->parameters.size() == count ? 1000 : 0;
        for (size_t i = 0; i < function->parameters.size(); ++i)
        {
            const int fit = Rate(lua, first + static_cast<int>(i), *function->parameters[i]);
            rate += fit > 0 ? fit : -100;
        }
        if (rate > bestRate)
        {
            best = function;
            bestRate = rate;
        }
    }
    return *best;
}

int ClassBinding::CallOverload(lua_State* lua, const Overloads& wanted)
{
    const int first = wanted.isStatic ? 1 : 2;
    // Index 1 is the object unless the function is static. A method called with nothing at all
    // would give 0 - 2 + 1 = -1, hence the lower limit of 0.
    const auto count = static_cast<size_t>(std::max(lua_gettop(lua) - first + 1, 0));
    const Class::Callable* best =
        wanted.functions.size() == 1 ? wanted.functions.front() : &ChooseOverload(lua, wanted, count);
    try
    {
        // Only too many are refused here. Missing ones are passed on below as empty values.
        if (count > best->parameters.size() && !IsOperator(wanted.name))
        {
            throw Misfit(
                Concat("takes ", uint64_t(best->parameters.size()), " arguments, not ", uint64_t(count)));
        }
        void* self = wanted.isStatic ? nullptr : NeedSelf(ToBox(lua, 1), wanted.name);
        // Declared outside the inner try, because its handler needs to know how far the reading
        // got.
        size_t taken = 0;
        try
        {
            Arguments arguments;
            for (; taken < best->parameters.size(); ++taken)
            {
                arguments.Add(
                    [&]
                    {
                        return taken < count ? Read(context, lua, first + static_cast<int>(taken),
                                                    *best->parameters[taken])
                                             : Value();
                    });
            }
            // An item of a container goes out with the same flag as a field in ReadSlot. The
            // arguments live until the result has been pushed.
            Push(context, lua, best->thunk(self, arguments.Get()), &wanted == getItem);
            return 1;
        }
        catch (const ConversionError& error)
        {
            const std::string misfit = NameMisfit(lua, first, *best, taken, error.what());
            if (misfit.empty())
            {
                // The arguments were not at fault: the error goes on to the outer handler for
                // conversion errors, which only adds the names of class and function.
                throw;
            }
            throw Misfit(Concat(misfit, error.what()));
        }
    }
    catch (const Misfit& error)
    {
        throw ConversionError(
            Concat("invalid arguments to method: ", name, ".", wanted.name, ": ", error.what()));
    }
    catch (const ConversionError& error)
    {
        throw ConversionError(Concat(name, ".", wanted.name, ": ", error.what()));
    }
    catch (const ScriptError&)
    {
        throw;
    }
    catch (const std::exception& error)
    {
        if (!IsOfLibrary(error))
        {
            throw;
        }
        throw std::out_of_range(Concat(name, ".", wanted.name, "(", DescribeArguments(lua, first),
                                       "): ", "there is no such thing, or it isn't ready"));
    }
}

int ClassBinding::ReadSlot(lua_State* lua, const Slot& slot, Box* self)
{
    void* instance = self != nullptr ? NeedSelf(self) : nullptr;
    // An empty value for a static member. Ports, live lists and live maps get it along with the
    // place or the event they stand for.
    const auto owner = [self] { return self != nullptr ? self->value : Value(); };
    if (slot.event != nullptr)
    {
        PushNew(context, lua, ToValue(std::make_shared<EventPort>(owner(), *slot.event, type)));
        return 1;
    }
    const Class::Member& member = *slot.member;
    // In a struct that is itself a copy, a change would be lost: there the list goes as a plain table.
    if (member.locate != nullptr && (self == nullptr || !self->isFieldCopy))
    {
        void* place = member.locate(member.get, instance);
        PushNew(context, lua,
                member.type->kind == Type::Kind::List
                    ? ToValue(std::make_shared<LiveList>(owner(), place, *member.type))
                    : ToValue(std::make_shared<LiveMap>(owner(), place, *member.type)));
        return 1;
    }
    Push(context, lua, member.get(instance), true);
    return 1;
}

void ClassBinding::WriteSlot(lua_State* lua, const Slot& slot, Box* self, int index)
{
    const std::string& member = slot.member != nullptr ? slot.member->name : slot.event->name;
    if (slot.member == nullptr || !slot.member->set)
    {
        // Also for events, which are slots without a member.
        throw ConversionError(Concat(name, ".", member, " cannot be set"));
    }
    // In a.b.x = 1, reading a.b may give a copy of the field; setting x there would leave a itself
    // unchanged without a word.
    if (self != nullptr && self->isFieldCopy)
    {
        throw ConversionError(
            Concat("this ", name, " is a copy of a field: set the whole field, not its ", member));
    }
    void* instance = self != nullptr ? NeedSelf(self) : nullptr;
    try
    {
        const Value value = Read(context, lua, index, *slot.member->type);
        // A setter takes its value the way a function takes arguments, here as a span of one.
        slot.member->set(instance, std::span(&value, 1));
    }
    catch (const ConversionError& error)
    {
        throw ConversionError(Concat(name, ".", member, ": ", error.what()));
    }
}

void ClassBinding::ThrowMissing(lua_State* lua, const char* what) const
{
    lua_pushvalue(lua, 2); // tostring changes numbers where they stand
    const char* key = lua_tostring(lua, -1);
    const Box* self = ToBox(lua, 1);
    // For an object of a class that is not exposed, `type` is only its nearest known base. The
    // message then names the real class too, since that is where the member may be.
    const Class* own = self != nullptr ? self->value.GetClass() : type;
    throw ConversionError(Concat(name, what, key != nullptr ? key : "such member",
                                 own != nullptr && own != type
                                     ? Concat(" (scripts have no name for ", own->GetName(), ")")
                                     : std::string()));
}

int ClassBinding::GetMember(lua_State* lua)
{
    Box& self = NeedBox(lua);
    // What a container holds comes before what it can do: any key may be in it.
    if (getItem != nullptr && (hasTextKeys || lua_type(lua, 2) != LUA_TSTRING))
    {
        // The stack holds just the object and the key, which is what a method with one argument
        // expects.
        CallOverload(lua, *getItem);
        if (!lua_isnil(lua, -1))
        {
            return 1;
        }
        // No such item, so the key may still name a method or a field of the container.
        lua_pop(lua, 1);
    }
    lua_pushvalue(lua, 2);
    lua_rawget(lua, lua_upvalueindex(2));
    if (const auto* slot = ToSlot(lua))
    {
        return ReadSlot(lua, *slot, &self);
    }
    // For a container a missing key is an ordinary nil, and only other objects raise an error.
    // Functions and constants are returned just as the table holds them.
    if (lua_isnil(lua, -1) && getItem == nullptr)
    {
        ThrowMissing(lua, " has no ");
    }
    return 1;
}

/// Of an object, by the address of its slot.
int ClassBinding::GetField(lua_State* lua)
{
    return ReadSlot(lua, *static_cast<const Slot*>(lua_touserdata(lua, 2)), &NeedBox(lua));
}

int ClassBinding::SetField(lua_State* lua)
{
    WriteSlot(lua, *static_cast<const Slot*>(lua_touserdata(lua, 2)), &NeedBox(lua), 3);
    return 0;
}

int ClassBinding::SetMember(lua_State* lua)
{
    Box& self = NeedBox(lua);
    if (setItem != nullptr && (hasTextKeys || lua_type(lua, 2) != LUA_TSTRING))
    {
        // There is no way back to the fields from here, unlike in GetMember: a container with text
        // keys takes every key as an item.
        CallOverload(lua, *setItem);
        return 0;
    }
    lua_pushvalue(lua, 2);
    lua_rawget(lua, lua_upvalueindex(2));
    const auto* slot = ToSlot(lua);
    if (slot == nullptr)
    {
        ThrowMissing(lua, " has no field ");
    }
    WriteSlot(lua, *slot, &self, 3);
    return 0;
}

int ClassBinding::GetStatic(lua_State* lua)
{
    // A script can use the class before any object of it has been pushed, and Expose leaves the
    // tables empty.
    Fill(lua);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, statics);
    lua_pushvalue(lua, 2);
    lua_rawget(lua, -2);
    if (const auto* slot = ToSlot(lua))
    {
        return ReadSlot(lua, *slot, nullptr);
    }
    // An enumeration has a fixed set of names, so a wrong one is an error here, while other
    // classes go on to look among the methods.
    if (lua_isnil(lua, -1) && !type->GetEnumerators().empty())
    {
        ThrowMissing(lua, " has no ");
    }
    if (lua_isnil(lua, -1)) // an object's method, to be called with the object as first argument
    {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, members);
        lua_pushvalue(lua, 2);
        lua_rawget(lua, -2);
        if (!lua_isfunction(lua, -1))
        {
            // An object's field has no value without the object, and the address of its slot must
            // not get into a script.
            lua_pushnil(lua); // also a type that is out of the scripts' reach
        }
    }
    return 1;
}

int ClassBinding::SetStatic(lua_State* lua)
{
    Fill(lua);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, statics);
    lua_pushvalue(lua, 2);
    lua_rawget(lua, -2);
    const auto* slot = ToSlot(lua);
    // Functions, constants and enumerators are no slots, so they are refused along with unknown
    // names and cannot be overwritten.
    if (slot == nullptr)
    {
        ThrowMissing(lua, " has no field ");
    }
    WriteSlot(lua, *slot, nullptr, 3);
    return 0;
}

int ClassBinding::Construct(lua_State* lua)
{
    // With the class gone, the arguments begin at index 1, where CallOverload expects those of a
    // static function.
    lua_remove(lua, 1); // the class itself
    Fill(lua);
    for (const Overloads& found : overloads)
    {
        // FillFunctions leaves out the "new" of bases, so a class without one of its own ends in
        // the error below.
        if (found.name == "new")
        {
            const int results = CallOverload(lua, found);
            const Box* made = ToBox(lua, -1);
            const auto* asset = made != nullptr ? dynamic_cast<Asset*>(made->value.GetLife()) : nullptr;
            if (asset != nullptr && asset->GetWeight() > 0)
            {
                // Lua counts only the small box, not the weight behind it, and would collect too
                // seldom. So the collector is driven on in proportion: a weight of 1048576 asks
                // for a step of 1024.
                lua_gc(lua, LUA_GCSTEP, static_cast<int>(asset->GetWeight() / 1024));
            }
            return results;
        }
    }
    throw ConversionError(Concat(name, " cannot be made by scripts"));
}

} // namespace Engine
