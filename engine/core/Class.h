#pragma once

#include "engine/core/Convert.h"

namespace Engine
{

template <class T> struct Describer;

/// One callable piece of a description: a plain function, told what it works on by a member or function
/// pointer.
struct Thunk
{
    using Call = Value (*)(const Thunk&, void* self, std::span<const Value> arguments);

    template <class Pointer> static Thunk Of(Call call, Pointer target)
    {
        static_assert(sizeof(Pointer) <= sizeof(Thunk::target) && std::is_trivially_copyable_v<Pointer>);
        Thunk thunk;
        thunk.call = call;
        std::memcpy(thunk.target, &target, sizeof(target));
        return thunk;
    }
    template <class Pointer> Pointer Target() const
    {
        Pointer pointer;
        std::memcpy(&pointer, target, sizeof(pointer));
        return pointer;
    }
    explicit operator bool() const { return call != nullptr; }
    Value operator()(void* self, std::span<const Value> arguments = {}) const
    {
        return call(*this, self, arguments);
    }

    Call call = nullptr;
    alignas(void*) std::byte target[16] = {};
};

/// What content, clones and scripts know of a class. Made by DESCRIBE; filled on first use.
class Class
{
public:
    struct Member
    {
        std::string name;
        const Type* type;
        bool isStored; // content sets it and clones copy it
        bool isStatic;
        Thunk get;
        Thunk set; // none: read-only
        /// Where a list or map stands, for scripts that change it in place; null for anything else.
        void* (*locate)(const Thunk& get, void* self) = nullptr;
    };
    /// What scripts subscribe to: each takes a function.
    struct EventMember
    {
        std::string name;
        bool isStatic;
        Thunk add;
        Thunk remove;
    };
    struct Callable
    {
        Thunk thunk;
        const Type* result = nullptr;
        std::vector<const Type*> parameters;
        std::string name = {};
        bool isStatic = false;

        Callable&& Named(const char* value, bool asStatic) &&
        {
            name = value;
            isStatic = asStatic;
            return std::move(*this);
        }
    };

    /// What DESCRIBE says before the table is filled.
    struct Source
    {
        const char* name;
        const std::type_info* type;
        const Class* (*getBase)();
        void (*fill)(Class&);
        Object* (*create)();
        std::shared_ptr<void> (*createShared)();
    };
    struct Registration
    {
        explicit Registration(const Source& source);
    };

    /// A class without a C++ type: static members and functions that come from data, not from a DESCRIBE.
    static const Class& Add(std::string name, std::vector<Member> members, std::vector<Callable> functions);

    /// By full name with dots ("TavGamePlay.Actor"), or by the last part of it where only one class has it.
    static const Class* Find(std::string_view name);
    static const Class* Find(const std::type_info& type);
    static std::vector<const Class*> All();

    /// "TavGamePlay.Actor"
    const std::string& GetName() const { return name; }
    /// "Actor"
    std::string_view GetShortName() const;
    const Class* GetBase() const;
    bool IsA(const Class* other) const;

    // The class's own; the walk to the base is the caller's, or use the Find functions.
    const std::vector<Member>& GetMembers() const;
    const std::vector<Callable>& GetFunctions() const;
    const std::vector<EventMember>& GetEvents() const;
    const std::vector<std::pair<std::string, int>>& GetEnumerators() const;
    const std::vector<std::pair<std::string, Value>>& GetConstants() const;

    // With the bases.
    const Member* FindMember(std::string_view name) const;
    /// All overloads of that name that take so many arguments.
    std::vector<const Callable*> FindFunctions(std::string_view name, size_t arguments) const;

    /// A new node component or other Object; null when it is abstract or needs arguments.
    Object* Create() const { return source.create != nullptr ? source.create() : nullptr; }
    std::shared_ptr<void> CreateShared() const
    {
        return source.createShared != nullptr ? source.createShared() : nullptr;
    }
    bool IsObject() const { return source.create != nullptr; }

    std::optional<int> FindEnumerator(std::string_view name) const;

    // For the `fill` of a source whose members come from a table rather than from a DESCRIBE block.
    void Add(Member member) { members.push_back(std::move(member)); }
    void Add(Callable function) { functions.push_back(std::move(function)); }

private:
    template <class T> friend struct Describer;
    explicit Class(const Source& source);
    void Fill() const;
    void AddNested(const char* name, const std::type_info& type,
                   std::vector<std::pair<std::string, int>> values);

    Source source;
    std::string name;
    mutable bool isFilled = false;
    std::vector<Member> members;
    std::vector<Callable> functions;
    std::vector<EventMember> events;
    std::vector<std::pair<std::string, int>> enumerators;
    std::vector<std::pair<std::string, Value>> constants;
};

} // namespace Engine
