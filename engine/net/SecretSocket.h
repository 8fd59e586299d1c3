#pragma once

#include <asio/ip/tcp.hpp>
#include <asio/ssl.hpp>

namespace Engine
{

/// A TCP socket, which speaks in secret from Greet() on, and in the open where nobody asks for that. For
/// asio's own functions it is a stream like others.
class SecretSocket
{
public:
    using executor_type = asio::ip::tcp::socket::executor_type;
    using Side = asio::ssl::stream_base::handshake_type;

    explicit SecretSocket(asio::io_context& context) : socket(context) {}
    explicit SecretSocket(asio::ip::tcp::socket opened) : socket(std::move(opened)) {}

    asio::ip::tcp::socket& GetSocket() { return socket; }
    executor_type get_executor() { return socket.get_executor(); }

    /// `greeted` hears how it went. For a client, whose server goes by the name `host`.
    template <class Handler>
    void Greet(asio::ssl::context& context, Side side, Handler&& greeted, const std::string& host = {})
    {
        secret.emplace(socket, context);
        if (!host.empty())
        {
            secret->set_verify_callback(asio::ssl::host_name_verification(host));
        }
        secret->async_handshake(side, std::forward<Handler>(greeted));
    }

    template <class Buffers, class Handler> void async_read_some(const Buffers& buffers, Handler&& done)
    {
        secret ? secret->async_read_some(buffers, std::forward<Handler>(done))
               : socket.async_read_some(buffers, std::forward<Handler>(done));
    }
    template <class Buffers, class Handler> void async_write_some(const Buffers& buffers, Handler&& done)
    {
        secret ? secret->async_write_some(buffers, std::forward<Handler>(done))
               : socket.async_write_some(buffers, std::forward<Handler>(done));
    }

private:
    asio::ip::tcp::socket socket;
    std::optional<asio::ssl::stream<asio::ip::tcp::socket&>> secret;
};

} // namespace Engine
