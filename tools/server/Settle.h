#pragma once

#include <asio/io_context.hpp>
#include <asio/post.hpp>
#include <future>

namespace Tools
{

/// Waits until that thread has handled all that its sockets have got by now: between two turns it has looked
/// at them, and what comes in pieces takes some. They follow each other there, since it costs more than all
/// of them to wake somebody for each.
inline void Settle(asio::io_context& context)
{
    struct Turn
    {
        void operator()() const
        {
            if (left == 0)
            {
                done->set_value();
                return;
            }
            asio::post(context, Turn{context, done, left - 1});
        }
        asio::io_context& context;
        std::shared_ptr<std::promise<void>> done;
        int left;
    };
    const auto done = std::make_shared<std::promise<void>>();
    asio::post(context, Turn{context, done, 8});
    done->get_future().wait();
}

} // namespace Tools
