/*
 * Adds a script's function to an event or takes it off again, both by way of one check of the
 * handler and of the object that holds the event.
 */
#include "engine/script/EventPort.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"

namespace Engine
{

void EventPort::Change(const Thunk& thunk, const Value& handler)
{
    if (handler.GetKind() != Type::Kind::Function)
    {
        throw ConversionError(Concat(event->name, " takes a function, not ", handler.Describe()));
    }
    // A static event has no object, so its thunk gets null.
    void* self = event->isStatic ? nullptr : owner.AsInstance(type);
    if (self == nullptr && !event->isStatic)
    {
        throw ConversionError(Concat("the ", owner.Describe(), " of this event has been destroyed"));
    }
    thunk(self, std::span(&handler, 1));
}

} // namespace Engine

DESCRIBE(Engine::EventPort)
{
    Method("Add", &Self::Add);
    Method("Remove", &Self::Remove);
}
