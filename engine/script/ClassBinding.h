#pragma once

#include "engine/core/Class.h"
#include "engine/script/ScriptContext.h"

namespace Engine
{

struct Box;

/// One described class in one Lua state: the table that scripts name it by, and the metatable of its objects.
/// Both read the description on first use, so that hundreds of classes cost nothing at start-up.
class ClassBinding
{
public:
    /// The class becomes the table `path`, with dots ("TavGamePlay.Actor"); the tables on the way are made.
    static void Expose(ScriptContext& context, lua_State* lua, const Class& type, const std::string& path);
    /// What the scripts know a class by: itself or its nearest base in their reach; a class of no reach has
    /// objects without members.
    static ClassBinding& Of(ScriptContext& context, lua_State* lua, const Class* type);

    /// The table that holds what `path` names, made if need be.
    static void PushScope(lua_State* lua, const std::string& path);

    /// The class whose table lies there, or null.
    static const Class* ToClass(lua_State* lua, int index);

    const std::string& GetName() const { return name; }
    int GetMetatable() const { return metatable; }
    /// nil when scripts have no name for the class.
    void PushTable(lua_State* lua) const;

private:
    /// All functions of one name.
    struct Overloads
    {
        ClassBinding* binding;
        std::string name;
        bool isStatic;
        std::vector<const Class::Callable*> functions;
    };
    /// What a member's name stands for when it is no function.
    struct Slot
    {
        const Class::Member* member = nullptr;
        const Class::EventMember* event = nullptr;
    };

    ClassBinding(ScriptContext& context, lua_State* lua, const Class* type, std::string name);

    void Fill(lua_State* lua);
    void FillFunctions(lua_State* lua, std::span<const Class* const> line);
    void FillMembers(lua_State* lua, const Class& level);
    void FindMembersInLua(lua_State* lua);
    void PushLightly(lua_State* lua, Slot slot);
    /// On top of the stack, or null.
    static const Slot* ToSlot(lua_State* lua);
    void MakeMetatable(lua_State* lua);
    void MakeClassTable(lua_State* lua, const std::string& path);

    void* FindSelf(const Box* box, std::string_view what) const;
    /// The same, without a search for what is nearly always asked.
    void* NeedSelf(const Box* box, std::string_view what = {}) const;
    /// Of several: the one whose parameters fit best.
    static const Class::Callable& ChooseOverload(lua_State* lua, const Overloads& overloads, size_t count);
    int CallOverload(lua_State* lua, const Overloads& overloads);
    int ReadSlot(lua_State* lua, const Slot& slot, Box* self);
    void WriteSlot(lua_State* lua, const Slot& slot, Box* self, int index);
    /// For the key that the script asked for.
    [[noreturn]] void ThrowMissing(lua_State* lua, const char* what) const;
    int GetMember(lua_State* lua);
    int GetField(lua_State* lua);
    int SetField(lua_State* lua);
    int SetMember(lua_State* lua);
    int GetStatic(lua_State* lua);
    int SetStatic(lua_State* lua);
    int Construct(lua_State* lua);

    template <int (ClassBinding::*Function)(lua_State*)> static int Enter(lua_State* lua);
    static int EnterOverload(lua_State* lua);

    ScriptContext& context;
    const Class* type;
    std::string name;
    bool isFilled = false;
    int metatable = LUA_NOREF;
    int table = LUA_NOREF;   // the class's own; none when it has no name
    int members = LUA_NOREF; // name → function, or the address of a slot
    int statics = LUA_NOREF;
    const Overloads* getItem = nullptr;
    const Overloads* setItem = nullptr;
    bool hasTextKeys = false; // obj["name"] is an item first, a member second
    std::deque<Overloads> overloads;
    std::deque<Slot> slots;
};

} // namespace Engine
