#pragma once

#include "engine/core/Event.h"

namespace Engine
{

class Component;
class Node;

/// Something to call when a control is used or a movement has ended: a method that content names, looked up
/// among the components of a node, or a function of the program or of a script.
struct Call
{
    Link<Node> target;
    std::string method;
    std::vector<Value> arguments;

    Delegate<void()> function = {};
    bool isOnce = false;

    void Run() const;
    /// Calls the component's described method of that name, with the arguments if it takes them; false when
    /// it has none. What fails is logged.
    static bool Perform(Component& component, std::string_view method, std::span<const Value> arguments);
    bool IsSame(const Call& other) const;
};

/// The calls of one such event, in order.
class Calls
{
public:
    Calls() = default;
    Calls(const Calls& other) : calls(other.calls) {}
    /// One of its own calls may set it.
    Calls& operator=(const Calls& other)
    {
        calls = other.calls;
        return *this;
    }

    /// In place of all that are there.
    void Set(Delegate<void()> function, bool once = false);
    void Add(Delegate<void()> function, bool once = false);
    void Remove(const Delegate<void()>& function);
    template <auto Method, class Receiver> void Set(Receiver& receiver, bool once = false)
    {
        Set(Delegate<void()>::ToPart<Method>(receiver), once);
    }
    template <auto Method, class Receiver> void Add(Receiver& receiver, bool once = false)
    {
        Add(Delegate<void()>::ToPart<Method>(receiver), once);
    }
    template <auto Method, class Receiver> void Remove(Receiver& receiver)
    {
        Remove(Delegate<void()>::ToPart<Method>(receiver));
    }
    void Clear() { calls.clear(); }
    bool IsEmpty() const { return calls.empty(); }

    /// Runs the list as it stood. Whatever fails is logged under `name` and the next one runs. A call whose
    /// own doing brings it here again is passed over: a handler may set back the control that it hears of.
    void Run(const char* name);

    // For content.
    const std::vector<Call>& GetList() const { return calls; }
    void SetList(std::vector<Call> value) { calls = std::move(value); }

private:
    std::vector<Call> calls;
    std::vector<Call> running;
};

/// Content writes them as a list.
template <> struct Conversion<Calls>
{
    static Type GetType() { return {Type::Kind::List, nullptr, &TypeOf<Call>()}; }
    static Value To(const Calls& value) { return ToValue(value.GetList()); }
    static Calls From(const Value& value);
};

} // namespace Engine
