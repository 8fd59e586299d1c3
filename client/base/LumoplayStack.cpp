/*
 * Offers the duplicate-free stack to scripts for std::string alone; another element type needs a
 * DESCRIBE block of its own.
 */
#include "client/base/LumoplayStack.h"
#include "engine/core/Describe.h"

DESCRIBE(Client::LumoplayStack<std::string>)
{
    Constructor<>();
    Method("Push", &Self::Push);
    Method("Pop", &Self::Pop);
    Method("Peek", &Self::Peek);
    Method("Remove", &Self::Remove);
    Method("Clear", &Self::Clear);
    Method("IsInStack", &Self::IsInStack);
    Property("Count", &Self::Count);
}
