#pragma once

#include "engine/core/Convert.h"
#include "engine/core/Guard.h"

namespace Engine
{

/// A script's function that the program calls by name. What the function raises reaches the caller as
/// ScriptError. An empty reference logs the call and does nothing: the scripts may not have come yet.
class ScriptFunction
{
public:
    ScriptFunction() = default;
    explicit ScriptFunction(std::string name, std::shared_ptr<Function> function = nullptr)
        : name(std::move(name)), function(std::move(function))
    {
    }

    explicit operator bool() const { return function && !function->IsGone(); }

    /// Texts, numbers, truth values, objects, JSON values, lists of any.
    template <class... Arguments> void operator()(const Arguments&... arguments) const
    {
        const std::array<Value, sizeof...(Arguments)> values{ToValue(arguments)...};
        Invoke(values);
    }
    /// For callers that go on whatever fails there: that is logged, and the answer is false.
    template <class... Arguments> bool Try(const Arguments&... arguments) const
    {
        return Guard(name, [&] { (*this)(arguments...); });
    }
    /// Its first result; false, with a line in the log, when that is no truth value.
    template <class... Arguments> bool Ask(const Arguments&... arguments) const
    {
        const std::array<Value, sizeof...(Arguments)> values{ToValue(arguments)...};
        return IsTrue(Invoke(values));
    }

    const std::shared_ptr<Function>& GetFunction() const { return function; }

private:
    Value Invoke(std::span<const Value> arguments) const;
    bool IsTrue(const Value& result) const;

    std::string name;
    std::shared_ptr<Function> function;
};

template <> struct Conversion<ScriptFunction>
{
    static Type GetType() { return {Type::Kind::Function}; }
    static Value To(const ScriptFunction& value) { return Value::OfFunction(value.GetFunction()); }
    static ScriptFunction From(const Value& value) { return ScriptFunction("", value.AsFunction()); }
};

} // namespace Engine
