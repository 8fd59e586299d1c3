#pragma once

#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <future>

namespace Tools
{

/// Waits until that thread has handled all that its sockets have got by now, and what follows from it.
inline void Settle(asio::io_context& context)
{
    const auto done = std::make_shared<std::promise<void>>();
    asio::post(context,
               [&context, done]
               {
                   context.poll(); // until a look at the sockets finds nothing more
                   done->set_value();
               });
    done->get_future().wait();
}

} // namespace Tools
