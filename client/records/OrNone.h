#pragma once

#include "engine/core/Convert.h"

namespace Client
{

/// A list, map or text that a record may lack: it then reads as empty, and scripts see nil.
template <class T> class OrNone : public T
{
public:
    using Plain = T;

    OrNone() = default;
    OrNone(T value) : T(std::move(value)), isThere(true) {}

    bool IsNone() const { return !isThere; }

private:
    bool isThere = false;
};

} // namespace Client

template <class T> struct Engine::Conversion<Client::OrNone<T>>
{
    static Type GetType() { return TypeOf<T>(); }
    static Value To(const Client::OrNone<T>& value) { return value.IsNone() ? Value() : ToValue<T>(value); }
    static Client::OrNone<T> From(const Value& value)
    {
        return value.IsNothing() ? Client::OrNone<T>() : Client::OrNone<T>(FromValue<T>(value));
    }
};
