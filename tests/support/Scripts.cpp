/*
 * Exposes the described classes to a Lua state and runs pieces of text in it, with errors as text
 * on request.
 */
#include "tests/support/Scripts.h"
#include "engine/core/Class.h"

namespace Testing
{

Scripts::Scripts()
{
    for (const Engine::Class* type : Engine::Class::All())
    {
        const std::string& name = type->GetName();
        // "Client." has seven letters: "Client.UIManager" becomes "UIManager", and
        // "TavGamePlay.Actor" stays.
        state.Expose(name.starts_with("Client.") ? name.substr(7) : name, *type);
    }
    // SetValue finds this function by its name and sets globals through it.
    Run("function setGlobal(name, value) _G[name] = value end");
}

std::string Scripts::ErrorOf(std::string_view text)
{
    try
    {
        Run(text);
        return {};
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
}

void Scripts::SetValue(const std::string& name, const Engine::Value& value)
{
    state.Find("setGlobal")(name, value);
}

} // namespace Testing
