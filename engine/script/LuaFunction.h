#pragma once

#include "engine/script/ScriptContext.h"

namespace Engine
{

/// A script's function as C++ holds it, with the table that it gets as first argument, if any.
class LuaFunction : public Function
{
public:
    /// Takes the function at `index` and, unless it is 0, the receiver at `receiver`.
    LuaFunction(ScriptContext& context, lua_State* lua, int index, int receiver = 0);
    ~LuaFunction() override;

    /// Raises ScriptError.
    Value Call(std::span<const Value> arguments, const Type* result = nullptr) override;
    /// Also when its file was forgotten in a reload: what it had subscribed to has ended.
    bool IsGone() const override
    {
        return context->running == nullptr || (madeAt != 0 && madeAt != context->reloads);
    }
    bool IsSame(const Function& other) const override;

    /// Puts the function on the stack if it is of this state and has no receiver: a script gets its own back.
    bool PushPlain(const ScriptContext& to, lua_State* lua) const;

private:
    std::shared_ptr<ScriptContext> context;
    int function;
    int receiver;
    int madeAt = 0; // of the context's reloads; 0 outlives them
};

/// Calls what lies under `arguments` values on the stack and leaves `results`. Raises ScriptError with the
/// way to the place.
void ProtectedCall(ScriptContext& context, lua_State* lua, int arguments, int results);

} // namespace Engine
