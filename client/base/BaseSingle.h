#pragma once

namespace Client
{

/// Base of a class with one instance, made when it is first asked for, from any thread.
template <class T> class BaseSingle
{
public:
    static T& GetInstance()
    {
        static T* const instance = new T(); // for good: others may use it until the very end
        return *instance;
    }
};

} // namespace Client
