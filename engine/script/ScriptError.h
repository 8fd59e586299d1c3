#pragma once

#include "engine/core/Guard.h"

namespace Engine
{

/// What a script raised, with file and line, and how it got there.
class ScriptError : public TracedError
{
public:
    using TracedError::TracedError;
};

} // namespace Engine
