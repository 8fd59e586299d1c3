#pragma once

namespace Engine
{

/// Gives a variable another value until the scope ends, however it ends.
template <class T> class Restore
{
public:
    template <class U>
    Restore(T& place, U&& value) : place(place), old(std::exchange(place, std::forward<U>(value)))
    {
    }
    Restore(const Restore&) = delete;
    ~Restore() { place = std::move(old); }

private:
    T& place;
    T old;
};

} // namespace Engine
