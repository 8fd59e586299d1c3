#include "engine/core/Object.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"

namespace Engine
{

namespace
{

// Slots are reused, newest first, with generations that only ever grow. Slot 0 is nobody's.
uint32_t slotCount = 0;
uint32_t slotCapacity = 0;
std::vector<uint32_t>& FreeSlots()
{
    static auto& free = *new std::vector<uint32_t>(); // outlives static objects
    return free;
}
int lastInstanceId = 0;
/// Objects are made on the main thread alone, but the last hold of a shared one may be let go on another.
std::mutex& SlotsChange()
{
    static auto& change = *new std::mutex();
    return change;
}

} // namespace

Object::Object() : instanceId(++lastInstanceId)
{
    const std::lock_guard lock(SlotsChange());
    auto& free = FreeSlots();
    if (!free.empty())
    {
        slot = free.back();
        free.pop_back();
    }
    else
    {
        if (slotCount + 1 >= slotCapacity)
        {
            slotCapacity = std::max<uint32_t>(1024, slotCapacity * 2);
            auto* grown = new Slot[slotCapacity];
            std::fill(std::copy(slots, slots + (slotCount == 0 ? 0 : slotCount + 1), grown),
                      grown + slotCapacity, Slot{nullptr, 1, 1});
            delete[] slots;
            slots = grown;
        }
        slot = ++slotCount;
    }
    slots[slot].object = this;
    life = slots[slot].life;
}

Object::~Object()
{
    const std::lock_guard lock(SlotsChange());
    EndLife();
    slots[slot].object = nullptr;
    FreeSlots().push_back(slot);
}

void Object::EndLife()
{
    if (IsAlive())
    {
        ++slots[slot].life;
        ++slots[slot].use;
    }
}

void Object::EndUse()
{
    ++slots[slot].use;
}

Handle Handle::ToUse(const Object* object)
{
    Handle handle;
    if (object != nullptr && object->IsAlive())
    {
        handle.slot = object->slot;
        handle.generation = Object::slots[object->slot].use;
    }
    return handle;
}

Handle Handle::ToLife(const Object* object)
{
    Handle handle;
    if (object != nullptr && object->IsAlive())
    {
        handle.slot = object->slot;
        handle.generation = object->life;
    }
    return handle;
}

void ThrowMissing(const char* signature)
{
    std::string_view name = signature; // "T* Engine::Need(T*) [with T = Client::Hero]"
    name.remove_prefix(std::min(name.rfind("= ") + 2, name.size()));
    name = name.substr(0, name.find_first_of("];"));
    throw std::logic_error(Concat("there is no ", name, " here, or no longer"));
}

} // namespace Engine

DESCRIBE(Engine::Object)
{
    Method("GetInstanceID", &Self::GetInstanceId);
}
