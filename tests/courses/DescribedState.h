#pragma once

#include "engine/core/Class.h"
#include "tests/courses/Tally.h"

namespace Engine
{
class Node;
} // namespace Engine

namespace Testing
{

/// All components that live, and all objects that can be reached from there by described members: what
/// stands in these where it isn't what a new object has.
class DescribedState
{
public:
    DescribedState();

    /// A line for each member, by class.
    void Tell(StateLines& lines) const;

private:
    struct Kind
    {
        int count = 0;
        std::map<std::string, Tally> members;
        struct Read
        {
            const Engine::Class* owner;
            const Engine::Class::Member* member;
            bool hasUsual;
            Engine::Value usual; // in a new object
        };
        std::vector<Read> read;
    };

    void VisitStatics();
    /// Reads it later, if it is an object or holds some.
    void Visit(const Engine::Value& value);
    void Read(const Engine::Value& object);
    Kind& Meet(const Engine::Value& object);

    std::map<std::string, Kind> kinds;
    std::set<const void*> met;
    std::deque<Engine::Value> waiting;
    Engine::Node* shelf = nullptr; // of new components
};

} // namespace Testing
