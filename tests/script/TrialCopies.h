#pragma once

#include "tests/script/Specimens.h"

namespace Testing
{

/// Calls described functions as a careless script might: with nothing, with numbers below 0, with whatever
/// object is at hand; and takes away what fields hold. Each class is tried in a copy of the process, so that
/// no call spoils the game for others.
class TrialCopies
{
public:
    /// Frames that follow what a field has lost.
    explicit TrialCopies(std::function<void()> goOn) : goOn(std::move(goOn)) {}
    void Add(const Engine::Class& type);
    /// "Class.Function" of whatever ends the process.
    std::vector<std::string> FindCrashes();
    size_t GetCallCount() const { return calls.size(); }

private:
    struct Call
    {
        const Engine::Class* type;
        const Engine::Class::Callable* function; // none: a field is read, or emptied
        const Engine::Class::Member* member;
        bool isBold; // the arguments; of a field, that it is emptied
    };

    Engine::Value MakeArgument(const Engine::Type& type, bool isBold) const;
    void Make(const Call& call) const;
    /// The calls from the first on, until one ends the copy; gives how many were made, and whether all were.
    std::pair<size_t, bool> Try(size_t first, size_t end) const;

    std::function<void()> goOn;
    std::vector<const Engine::Class*> types;
    std::optional<Specimens> objects;
    std::vector<Call> calls;
};

} // namespace Testing
