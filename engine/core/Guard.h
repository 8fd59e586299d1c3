#pragma once

namespace Engine
{

/// An error that knows the way to the place where it happened.
class TracedError : public std::runtime_error
{
public:
    TracedError(const std::string& message, std::string stack)
        : std::runtime_error(message), stack(std::move(stack))
    {
    }
    const std::string& GetStack() const { return stack; }

private:
    std::string stack;
};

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
