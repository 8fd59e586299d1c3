#pragma once

#include "engine/core/Guard.h"
#include "engine/core/Log.h"

namespace Engine
{

/// A Guard for work on data that others have sent. A part that is missing there, or that this program doesn't
/// know, is a warning: crash reports are for faults of its own. Errors of scripts are still such faults.
template <class Work> bool GuardOutside(std::string_view where, Work&& work)
{
    bool isDone = false;
    const auto check = [&]
    {
        try
        {
            work();
            isDone = true;
        }
        catch (const TracedError&)
        {
            throw;
        }
        catch (const std::exception& error)
        {
            Log::Warning(std::string(where) + " can't be used: " + error.what());
        }
    };
    Guard(where, check);
    return isDone;
}

} // namespace Engine
