#pragma once

namespace Engine
{

/// Logs the exception being handled, with where it was caught.
void LogCurrentException(std::string_view where);

/// The border at which errors stop: what fails is logged with its name, and the caller goes on.
template <class Work> bool Guard(std::string_view where, Work&& work)
{
    try
    {
        work();
        return true;
    }
    catch (...)
    {
        LogCurrentException(where);
        return false;
    }
}

} // namespace Engine
