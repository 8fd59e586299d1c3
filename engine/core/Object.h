#pragma once

namespace Engine
{

/// Base of everything that others may outlive the use of: nodes, components, assets. Main thread only.
///
/// A reference is a slot number with a generation, never a pointer. EndLife() turns every Ref and Link to
/// the object null, EndUse() (a return to a pool) only the Refs.
class Object
{
public:
    Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    bool IsAlive() const { return slots[slot].life == life; }
    /// The same for as long as the program runs, and of no other object.
    int GetInstanceId() const { return instanceId; }

protected:
    void EndLife();
    void EndUse();

private:
    friend class Handle;
    friend class Node; // retires its components with itself
    struct Slot
    {
        Object* object;
        uint32_t life;
        uint32_t use;
    };

    static inline constinit Slot* slots = nullptr;

    uint32_t slot;
    uint32_t life;
    int instanceId;
};

/// The untyped half of Ref and Link.
class Handle
{
public:
    friend bool operator==(const Handle&, const Handle&) = default;

    /// Never referred to anything; a Ref whose object is gone is null but not unset.
    bool IsUnset() const { return generation == 0; }

protected:
    Handle() = default;
    static Handle ToUse(const Object* object);
    static Handle ToLife(const Object* object);
    Object* FindUse() const
    {
        return generation != 0 && Object::slots[slot].use == generation ? Object::slots[slot].object
                                                                        : nullptr;
    }
    Object* FindLife() const
    {
        return generation != 0 && Object::slots[slot].life == generation ? Object::slots[slot].object
                                                                         : nullptr;
    }

private:
    uint32_t slot = 0;
    uint32_t generation = 0;
};

[[noreturn]] void ThrowMissing(const char* signature);

/// An empty reference that is used ends what is being done with an error that names the missing thing, and
/// not the program.
template <class T> T* Need(T* object)
{
    if (object == nullptr) [[unlikely]]
    {
        ThrowMissing(__PRETTY_FUNCTION__);
    }
    return object;
}

} // namespace Engine
