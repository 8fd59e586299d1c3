#pragma once

namespace asio
{
class io_context;
}

namespace Engine
{

/// The thread on which sockets and their timers run. It starts with the first of them.
class NetworkThread
{
public:
    static asio::io_context& GetContext();
    /// From any thread; it runs soon, after what was posted before it.
    static void Post(std::function<void()> work);
};

} // namespace Engine
