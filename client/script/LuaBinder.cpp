/*
 * Turns a list of names into the classes and delegates that scripts can use. ReadList() takes the
 * text apart, GetClasses() finds the engine's class and the script path for each name, and
 * GetDelegates() builds on that result to place a delegate under its outer class. Bind() and
 * BindDelegates() pass both on to the script state.
 */
#include "client/script/LuaBinder.h"
#include "engine/core/Class.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/script/ScriptState.h"

namespace Client
{

namespace
{

// The included file has to consist of string literals, as it is the value of this constant.
constexpr const char* list =
#include "client/script/ScriptNames.inc"
    ;

/// Calls `take` with family and name, in the order of the list.
template <class Take> void ReadList(Take&& take)
{
    // Lives across lines, so a family holds until the next word with a colon: "widgets: A B" gives
    // A and B, both with "widgets".
    std::string family;
    for (const std::string& line : Engine::Split(list, '\n'))
    {
        for (const std::string& word : Engine::Split(line, ' '))
        {
            if (word.ends_with(':'))
            {
                family = word.substr(0, word.size() - 1);
            }
            else if (!word.empty())
            {
                take(family, word);
            }
        }
    }
}

/// By its own name, or inside a class that goes by it: "Actor.States".
const Engine::Class* FindType(const std::string& name)
{
    if (const Engine::Class* found = Engine::Class::Find(name))
    {
        return found;
    }
    // If "Actor.States" is unknown, "Actor" is looked up, and its full name plus ".States" is
    // tried. A name without a dot ends the recursion.
    const size_t dot = name.rfind('.');
    const Engine::Class* outer = dot != std::string::npos ? FindType(name.substr(0, dot)) : nullptr;
    return outer != nullptr ? Engine::Class::Find(outer->GetName() + name.substr(dot)) : nullptr;
}

/// Classes of the namespace Client, and widgets, have no module.
std::string PathOf(const std::string& family, const Engine::Class& type)
{
    const std::string& name = type.GetName();
    // "Client.UIManager" becomes "UIManager". "Engine.Label" becomes "Label" among widgets but
    // keeps its full name in other families.
    for (const std::string_view global : {"Client.", family == "widgets" ? "Engine." : "Client."})
    {
        if (name.starts_with(global))
        {
            return name.substr(global.size());
        }
    }
    return name;
}

} // namespace

std::vector<LuaBinder::Name> LuaBinder::GetClasses()
{
    std::vector<Name> names;
    ReadList(
        [&names](const std::string& family, const std::string& name)
        {
            if (family != "delegates")
            {
                const Engine::Class* type = FindType(name);
                // An unknown name stays in the result with a null type and an empty path, and
                // Bind() passes over it.
                names.push_back({family, name, type != nullptr ? PathOf(family, *type) : "", type});
            }
        });
    return names;
}

std::vector<std::string> LuaBinder::GetDelegates()
{
    std::map<const Engine::Class*, std::string> classes;
    for (const Name& name : GetClasses())
    {
        // If a class is listed twice, its first path counts. All unknown names share the key null.
        classes.emplace(name.type, name.scriptPath);
    }
    std::vector<std::string> paths;
    ReadList(
        [&](const std::string& family, const std::string& name)
        {
            if (family != "delegates")
            {
                return;
            }
            const size_t dot = name.rfind('.');
            const auto outer =
                dot != std::string::npos ? classes.find(FindType(name.substr(0, dot))) : classes.end();
            // The test for null matters because an unknown outer class would find that shared key
            // and its empty path. Such a delegate keeps the name from the list.
            paths.push_back(
                outer != classes.end() && outer->first != nullptr ? outer->second + name.substr(dot) : name);
        });
    return paths;
}

void LuaBinder::Bind(Engine::ScriptState& state)
{
    const double start = Engine::Clock::Elapsed();
    for (const Name& name : GetClasses())
    {
        if (name.type != nullptr)
        {
            state.Expose(name.scriptPath, *name.type);
        }
    }
    Engine::Log::Info(Engine::Concat("Register lua type cost time: ",
                                     static_cast<float>(Engine::Clock::Elapsed() - start)));
}

void LuaBinder::BindDelegates(Engine::ScriptState& state)
{
    for (const std::string& path : GetDelegates())
    {
        state.ExposeDelegate(path);
    }
}

} // namespace Client
