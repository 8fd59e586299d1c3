#pragma once

namespace Engine
{
class Class;
class ScriptState;
} // namespace Engine

namespace Client
{

/// Shows the scripts the classes and delegate types that ScriptNames.inc lists, and nothing else.
class LuaBinder
{
public:
    struct Name
    {
        std::string family;
        std::string name;          // as the list has it
        std::string scriptPath;    // with the module that the class is in
        const Engine::Class* type; // null: this build has no such class yet
    };

    static std::vector<Name> GetClasses();
    /// As scripts name them: in the class that they belong to.
    static std::vector<std::string> GetDelegates();

    static void Bind(Engine::ScriptState& state);
    static void BindDelegates(Engine::ScriptState& state);
};

} // namespace Client
