/*
 * Calls a script's function through its shared reference and reads its answer as a truth value,
 * where everything but a real bool counts as false.
 */
#include "engine/script/ScriptFunction.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Engine
{

Value ScriptFunction::Invoke(std::span<const Value> arguments) const
{
    if (!*this)
    {
        Log::Warning(Concat("the scripts have no function ", name, " to call"));
        return {};
    }
    const auto callee = function; // the call may replace this reference
    return callee->Call(arguments);
}

bool ScriptFunction::IsTrue(const Value& result) const
{
    if (result.GetKind() == Type::Kind::Bool)
    {
        return result.AsBool();
    }
    // Invoke has already logged a function that is missing, so this second line is only for one
    // that is there.
    if (*this)
    {
        Log::Warning(Concat("the scripts' ", name, " answers ", result.Describe(), ", not a bool"));
    }
    return false;
}

} // namespace Engine
