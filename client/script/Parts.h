#pragma once

#include "engine/core/Describe.h"

// For classes that scripts know whole, and whose work is done by their parts: the old names lead there.

/// A method that is now one of a part's. `part` is how the owner gives it.
template <class Owner, auto part, auto method> struct Passed;
template <class Owner, auto part, class Part, class Result, class... Arguments,
          Result (Part::*method)(Arguments...)>
struct Passed<Owner, part, method>
{
    static Result Call(Owner& owner, Arguments... arguments)
    {
        return (std::invoke(part, owner).*method)(std::forward<Arguments>(arguments)...);
    }
};
template <class Owner, auto part, class Part, class Result, class... Arguments,
          Result (Part::*method)(Arguments...) const>
struct Passed<Owner, part, method>
{
    static Result Call(Owner& owner, Arguments... arguments)
    {
        return (std::invoke(part, owner).*method)(std::forward<Arguments>(arguments)...);
    }
};

/// A class of a part's, under the name that it had in the owner.
#define DESCRIBE_AS(TYPE, NAME)                                                                              \
    template <> void Engine::Describer<TYPE>::Fill();                                                        \
    static const Engine::Class::Registration ENGINE_JOIN(described, __COUNTER__)(                            \
        Engine::Describer<TYPE>::template Register<>(NAME));                                                 \
    template <> void Engine::Describer<TYPE>::Fill()

/// A field of a part.
#define KEPT(NAME, FIELD)                                                                                    \
    Property(                                                                                                \
        NAME, +[](Self& self) { return self.FIELD; },                                                        \
        +[](Self& self, std::remove_cvref_t<decltype(std::declval<Self&>().FIELD)> value)                    \
        { self.FIELD = std::move(value); })

/// A list or map of it, which scripts change in its place.
#define KEPT_LIST(NAME, FIELD)                                                                               \
    KEPT(NAME, FIELD);                                                                                       \
    description.members.back().locate = [](const Engine::Thunk&, void* self) -> void*                        \
    { return &static_cast<Self*>(self)->FIELD; }
