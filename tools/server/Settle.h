#pragma once

#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <future>

namespace Tools
{

/// Waits until that thread has handled all that its sockets have got by now: between two works of one's own
/// it has looked at them.
inline void Settle(asio::io_context& context)
{
    for (int i = 0; i < 2; ++i)
    {
        const auto done = std::make_shared<std::promise<void>>();
        asio::post(context, [done] { done->set_value(); });
        done->get_future().wait();
    }
}

} // namespace Tools
