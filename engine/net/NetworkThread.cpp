/*
 * Runs one asio context on a thread of its own. The first call of GetContext() starts that thread,
 * and the static Runner's destructor stops the context and joins it. Posted work and the handlers
 * of sockets and timers made on this context share the thread, so they run one at a time.
 */
#include "engine/net/NetworkThread.h"
#include "engine/core/Guard.h"

#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <thread>

namespace Engine
{

namespace
{

struct Runner
{
    Runner()
    {
        thread = std::thread(
            [this]
            {
                while (!context.stopped())
                {
                    Guard("network", [this] { context.run(); });
                }
            });
    }
    ~Runner()
    {
        context.stop();
        thread.join();
    }

    // Never destroyed: a look-up that hangs must not keep the program from ending.
    asio::io_context& context = *new asio::io_context(1);
    // Keeps run() from returning while nothing is pending.
    asio::executor_work_guard<asio::io_context::executor_type> work = asio::make_work_guard(context);
    std::thread thread;
};

} // namespace

asio::io_context& NetworkThread::GetContext()
{
    static Runner runner;
    return runner.context;
}

void NetworkThread::Post(std::function<void()> work)
{
    asio::post(GetContext(), std::move(work));
}

} // namespace Engine
