/*
 * Finds names in scripts that nothing provides, without running any script. The constructor reads
 * all of them first and gathers the globals, fields and modules that they and the bound classes
 * bring. Run then holds each use against these, so a script may name a global that one read after
 * it sets. CheckGlobal and CheckModule look for a name where it should be, the former also in a
 * live Lua state. CheckReads comes last and asks only if anything at all has the name.
 */
#include "tools/packer/ScriptNameCheck.h"
#include "client/script/LuaBinder.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/script/ScriptState.h"

namespace Tools
{

using namespace Engine;

namespace
{

/// local Shop = require("ui.Shop")
std::map<std::string, std::string> FindModules(const std::string& text)
{
    constexpr std::string_view Local = "local ";
    constexpr std::string_view Require = " = require";
    std::map<std::string, std::string> modules;
    for (const std::string& line : Split(text, '\n'))
    {
        const size_t end = line.find(Require);
        const size_t open = line.find_first_of("\"'", end);
        const size_t close = open == std::string::npos ? open : line.find(line[open], open + 1);
        if (line.starts_with(Local) && end != std::string::npos && close != std::string::npos)
        {
            // In local Shop = require("ui.Shop") `end` is 10, so the 4 letters from 6 on give
            // Shop; the quotes stand at 21 and 29, so the 7 letters from 22 on give ui.Shop. A
            // later line for the same local replaces the earlier one.
            modules[line.substr(Local.size(), end - Local.size())] = line.substr(open + 1, close - open - 1);
        }
    }
    return modules;
}

/// The table that it gives to others: "return Shop" in its last line.
std::string FindOwnName(const std::string& text)
{
    constexpr std::string_view Return = "\nreturn ";
    const size_t last = text.rfind(Return);
    return last != std::string::npos ? std::string(Trim(std::string_view(text).substr(last + Return.size())))
                                     : "";
}

} // namespace

std::set<std::string> ScriptNameCheck::NamesOf(const Class& type)
{
    std::set<std::string> names;
    const auto add = [&names](const auto& all, const auto& nameOf)
    {
        for (const auto& one : all)
        {
            names.insert(nameOf(one));
        }
    };
    const auto named = [](const auto& one) { return one.name; };
    const auto first = [](const auto& one) { return one.first; };
    add(type.GetMembers(), named);
    add(type.GetFunctions(), named);
    add(type.GetEvents(), named);
    add(type.GetEnumerators(), first);
    add(type.GetConstants(), first);
    return names;
}

bool ScriptNameCheck::HasName(const Class& type, const std::string& name)
{
    for (const Class* one = &type; one != nullptr; one = one->GetBase())
    {
        if (NamesOf(*one).contains(name) || Class::Find(one->GetName() + "." + name) != nullptr)
        {
            return true;
        }
    }
    return false;
}

ScriptNameCheck::ScriptNameCheck(const std::map<std::string, std::string>& texts)
{
    for (const auto& [path, text] : texts)
    {
        Script script{.name = "scripts/" + path, .uses = {}, .modules = FindModules(text), .fields = {}};
        std::string error;
        script.uses = reader.Read(text, script.name, error);
        if (!error.empty())
        {
            Log::Error(error);
            // Its uses are unknown, so CheckModule mustn't complain of what others read from it:
            // the one error above has to do.
            script.isOpen = true;
        }
        for (const Use& use : script.uses)
        {
            if (use.kind == Use::Kind::NewGlobal)
            {
                globals.insert(use.names.at(0));
            }
            else if (use.kind == Use::Kind::Field)
            {
                script.fields.insert(use.names.at(0));
                fields.insert(use.names.at(0));
            }
            script.isOpen = script.isOpen || use.kind == Use::Kind::AnyField;
        }
        const std::string module = Replace(path.substr(0, path.rfind('.')), "/", ".");
        // The script's own table is entered like a required module, so that functions which use it
        // are held against its own fields. emplace leaves a require line for the same local in
        // force.
        script.modules.emplace(FindOwnName(text), module);
        fields.insert(module.substr(module.rfind('.') + 1)); // a panel goes by its script's
        scripts.emplace(module, std::move(script));
    }
    for (const auto& name : Client::LuaBinder::GetClasses())
    {
        classes.emplace(name.scriptPath, name.type);
        const auto steps = Split(name.scriptPath, '.');
        fields.insert(steps.begin(), steps.end());
    }
    for (const Class* type : Class::All())
    {
        fields.merge(NamesOf(*type));
    }
}

void ScriptNameCheck::Run() const
{
    for (const auto& [module, script] : scripts)
    {
        // A wrong field of a global comes up twice, in the chain behind the global and as a Read
        // of its own. Lines that have had their error are kept here, so that CheckReads doesn't
        // repeat it.
        std::set<int> told; // lines
        for (const Use& use : script.uses)
        {
            // A function may write a global that the body of some script sets. One that only
            // functions set is taken for a forgotten local.
            if (use.kind == Use::Kind::LateGlobal && !globals.contains(use.names.at(0)))
            {
                Log::Error(Concat(script.name, ":", use.line, ": ", use.names.at(0),
                                  " is everybody's: it wants a \"local\""));
            }
            if ((use.kind == Use::Kind::Global && !CheckGlobal(script, use)) ||
                (use.kind == Use::Kind::Outer && !CheckModule(script, use)))
            {
                told.insert(use.line);
            }
        }
        CheckReads(script, std::move(told));
    }
}

/// Records and objects begin theirs with a capital; what the server sends doesn't, and only it knows that.
void ScriptNameCheck::CheckReads(const Script& script, std::set<int> told) const
{
    for (const Use& use : script.uses)
    {
        const std::string name = use.kind == Use::Kind::Read ? use.names.at(0) : "";
        // In ASCII "[" comes right after "Z", so the two comparisons let through what begins with
        // A to Z, and the "" of other kinds fails the first. The insert stands last because it
        // marks the line as told, which only an unknown name may do.
        if (name >= "A" && name < "[" && !fields.contains(name) && told.insert(use.line).second)
        {
            Log::Error(Concat(script.name, ":", use.line, ": nothing has a field or method ", name));
        }
    }
}

bool ScriptNameCheck::CheckGlobal(const Script& script, const Use& use) const
{
    // Set up at the first call and shared by all later ones. `state` has to stand before
    // `isReady`, whose lambda fills it.
    static ScriptState state; // with all that the game shows its scripts
    static const bool isReady = []
    {
        for (const auto& name : Client::LuaBinder::GetClasses())
        {
            if (name.type != nullptr)
            {
                state.Expose(name.scriptPath, *name.type);
            }
        }
        Client::LuaBinder::BindDelegates(state);
        state.RunText("function isThere(name) return _G[name] ~= nil end", "pack");
        return true;
    }();
    (void)isReady;
    const std::string& global = use.names.at(0);
    if (globals.contains(global))
    {
        return true;
    }
    if (!state.RunText(Concat("return isThere('", global, "')"), "pack").AsBool())
    {
        Log::Error(Concat(script.name, ":", use.line, ": there is no ", global));
        return false;
    }
    std::string path = global;
    // For UIManager.ShowTipPanel the first round finds the class and looks for the member in it.
    // Where the path is no class, or the longer path is one itself, the walk goes on by a name.
    // What follows that first member isn't looked at here, and a path that never meets a class
    // passes.
    for (size_t i = 1; i < use.names.size(); ++i)
    {
        const auto type = classes.find(path);
        const std::string inner = path + "." + use.names[i];
        if (type != classes.end() && type->second != nullptr && !classes.contains(inner))
        {
            if (!HasName(*type->second, use.names[i]) &&
                !state.RunText(Concat("return rawget(", path, ", '", use.names[i], "') ~= nil"), "pack")
                     .AsBool())
            {
                Log::Error(Concat(script.name, ":", use.line, ": ", path, " has no ", use.names[i]));
                return false;
            }
            return true;
        }
        path = inner;
    }
    return true;
}

bool ScriptNameCheck::CheckModule(const Script& script, const Use& use) const
{
    const auto module = script.modules.find(use.names.at(0));
    const auto required = module != script.modules.end() ? scripts.find(module->second) : scripts.end();
    // Only what is certain is an error. A local that holds no known script passes, and so do an
    // open script and a field that this script writes itself, perhaps into that very module.
    if (required != scripts.end() && !required->second.isOpen && use.names.size() > 1 &&
        !required->second.fields.contains(use.names[1]) && !script.fields.contains(use.names[1]))
    {
        Log::Error(Concat(script.name, ":", use.line, ": ", required->second.name, " has no ", use.names[1]));
        return false;
    }
    return true;
}

} // namespace Tools
