#pragma once

#include "engine/core/Object.h"

namespace Engine
{

/// A reference that reads null from the moment its object is destroyed or goes back to a pool. Use a plain
/// reference within a call, a Ref across frames.
template <class T> class Ref : public Handle
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : Handle(ToUse(object)) {}
    Ref(T& object) : Handle(ToUse(&object)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.Get()) {}

    T* Get() const { return static_cast<T*>(FindUse()); }
    T* operator->() const { return Need(Get()); }
    T& operator*() const { return *Need(Get()); }
    explicit operator bool() const { return FindUse() != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.FindUse() == b.FindUse(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
};

/// Like Ref, for parts of one template that refer to each other: it survives a stay in a pool.
template <class T> class Link : public Handle
{
public:
    Link() = default;
    Link(std::nullptr_t) {}
    Link(T* object) : Handle(ToLife(object)) {}
    Link(T& object) : Handle(ToLife(&object)) {}

    T* Get() const { return static_cast<T*>(FindLife()); }
    T* operator->() const { return Need(Get()); }
    T& operator*() const { return *Need(Get()); }
    explicit operator bool() const { return FindLife() != nullptr; }
    friend bool operator==(const Link& a, const Link& b) { return a.FindLife() == b.FindLife(); }
    friend bool operator==(const Link& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Link& a, std::nullptr_t) { return !a; }
};

} // namespace Engine
