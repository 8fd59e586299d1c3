#pragma once

#include "engine/script/ScriptState.h"

namespace Testing
{

/// Runs pieces of Lua against every described class, each under the name that it has in C++:
/// "TavGamePlay.Actor", "Engine.Node", and plain "UIManager" for those of the namespace Client.
///
///     Scripts scripts;
///     scripts.Set("hero", hero);
///     EXPECT_EQ(scripts.Run("return hero.Level").AsInt(), 3);
class Scripts
{
public:
    Scripts();

    /// The first value that the text returns. A script's error comes out as ScriptError.
    Engine::Value Run(std::string_view text) { return state.RunText(text, "test"); }
    /// What the text's error says; empty when it has none.
    std::string ErrorOf(std::string_view text);
    /// A global variable: an object, a shared_ptr, a number, a text …
    template <class T> void Set(const std::string& name, const T& value)
    {
        SetValue(name, Engine::ToValue(value));
    }
    template <class T> void Set(const std::string& name, T* object)
    {
        SetValue(name, Engine::ToValue(object));
    }

    Engine::ScriptState state;

private:
    void SetValue(const std::string& name, const Engine::Value& value);
};

} // namespace Testing
