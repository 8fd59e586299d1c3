#pragma once

#include "engine/core/Class.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Client
{

/// Base of a component of which the scenes hold one.
template <class T> class ComponentBaseSingle : public Engine::Component
{
public:
    /// Throws when no active object carries one.
    static T& GetInstance()
    {
        if (!instance)
        {
            instance = Engine::Node::FindComponent<T>();
        }
        if (!instance)
        {
            throw std::runtime_error(
                Engine::Concat("Can't find any objects with ", Engine::FindClass<T>()->GetName()));
        }
        return *instance;
    }

private:
    static inline Engine::Ref<T> instance;
};

} // namespace Client
