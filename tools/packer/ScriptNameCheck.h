#pragma once

#include "tools/packer/ScriptUses.h"

namespace Engine
{
class Class;
}

namespace Tools
{

/// Holds the names in scripts against what the program and the other scripts bring: globals, functions and
/// fields of classes ("UIManager has no ShowTipPanl"), and what modules give to those who require them. What
/// is read of a local ("level.SceneIdd") has to be known of something at least.
class ScriptNameCheck
{
public:
    /// By their paths below scripts/. One that doesn't compile is an error in the log.
    explicit ScriptNameCheck(const std::map<std::string, std::string>& scripts);

    void Run() const;

    /// What a class itself calls the things that scripts can reach in it.
    static std::set<std::string> NamesOf(const Engine::Class& type);
    /// Its own, or one of its bases'.
    static bool HasName(const Engine::Class& type, const std::string& name);

private:
    struct Script
    {
        std::string name;
        std::vector<ScriptUses::Use> uses;
        std::map<std::string, std::string> modules; // by the local variable that holds them
        std::set<std::string> fields;               // all that it writes anywhere
        bool isOpen = false;                        // nobody can tell which
    };
    using Use = ScriptUses::Use;

    [[nodiscard]] bool CheckGlobal(const Script& script, const Use& use) const;
    [[nodiscard]] bool CheckModule(const Script& script, const Use& use) const;
    void CheckReads(const Script& script, std::set<int> told) const;

    std::map<std::string, Script> scripts; // by module: "ui.Shop"
    std::set<std::string> globals;
    std::set<std::string> fields;                        // of any class or table
    std::map<std::string, const Engine::Class*> classes; // by the path that scripts know
    mutable ScriptUses reader;
};

} // namespace Tools
