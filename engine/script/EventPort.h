#pragma once

#include "engine/core/Class.h"

namespace Engine
{

/// An event of an object or of a class, as scripts see it: object.onDeath:Add(function(...) end).
class EventPort
{
public:
    EventPort(Value owner, const Class::EventMember& event, const Class* type)
        : owner(std::move(owner)), event(&event), type(type)
    {
    }

    void Add(const Value& handler) { Change(event->add, handler); }
    /// The same function, with the same receiver if it has one.
    void Remove(const Value& handler) { Change(event->remove, handler); }

private:
    void Change(const Thunk& thunk, const Value& handler);

    Value owner;
    const Class::EventMember* event;
    const Class* type;
};

} // namespace Engine
