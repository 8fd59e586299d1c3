#pragma once

#include "engine/core/Guard.h"
#include "engine/core/Log.h"

namespace Engine
{

/// The border for data that others have sent. A part that is missing there, or not as this program knows it,
/// is no fault of its own that would be reported; an error of a script that hears of it is.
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
