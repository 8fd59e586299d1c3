#pragma once

struct lua_State;

namespace Tools
{

/// What a script names, as the compiler understands it: no comment, text or local variable is mistaken for
/// it.
class ScriptUses
{
public:
    struct Use
    {
        enum class Kind
        {
            Global,     // read
            NewGlobal,  // written
            Outer,      // a local of the file, read within a function
            Field,      // written, of whatever it is
            AnyField,   // written under a name that only runs tell
            LateGlobal, // written by a function
            Read        // a field or method, of whatever it is
        };
        Kind kind;
        int line;
        std::vector<std::string> names; // "UIManager", "ShowTipPanel"
    };

    ScriptUses();
    ~ScriptUses();
    ScriptUses(const ScriptUses&) = delete;

    /// Nothing for a text that doesn't compile: `error` says why.
    std::vector<Use> Read(const std::string& text, const std::string& name, std::string& error);

private:
    lua_State* lua;
};

} // namespace Tools
