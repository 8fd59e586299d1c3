/*
 * Puts the HTTP server into situations that an orderly client doesn't bring about: impossible
 * lengths, a header without an end, a port that is taken and a machine without threads to spare.
 * The first test writes raw bytes to a socket, the last one goes through Http. Where a test needs
 * the port, it reads it from the end of GetUrl("").
 */
#include "tools/server/HttpServer.h"
#include "engine/core/Text.h"
#include "engine/net/Http.h"
#include "tests/support/NoRoomForThreads.h"

#include <asio/connect.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>

namespace
{

using Tools::HttpServer;

/// Anybody on the network may send it something.
TEST(HttpServers, TakeNoRequestThatIsTooLong)
{
    const HttpServer server([](const HttpServer::Request& request)
                            { return HttpServer::Reply{.body = request.body}; });
    const auto ask = [&server](const std::string& request)
    {
        const std::string url = server.GetUrl("");
        asio::io_context context;
        asio::ip::tcp::socket socket(context);
        socket.connect({asio::ip::make_address("127.0.0.1"),
                        static_cast<uint16_t>(Engine::ParseInt(url.substr(url.rfind(':') + 1)).value())});
        std::error_code ended; // also while it is still being sent
        asio::write(socket, asio::buffer(request), ended);
        std::string reply;
        // Keeps what came before the connection ended, whether by an end of file or by a reset. An
        // empty text therefore means that the server hung up without an answer.
        asio::read(socket, asio::dynamic_buffer(reply), ended);
        return reply;
    };
    // A length of -1 must not turn into a huge unsigned one, and 99999999999 is more than 32 bits
    // can hold.
    EXPECT_EQ(ask("POST / HTTP/1.1\r\nContent-Length: -1\r\n\r\n"), "");
    EXPECT_EQ(ask("POST / HTTP/1.1\r\nContent-Length: 99999999999\r\n\r\n"), "");
    // A megabyte without a line end: the server has to give up before the header is complete.
    EXPECT_EQ(ask("GET /" + std::string(1 << 20, 'a')), "");
    EXPECT_THAT(ask("POST / HTTP/1.1\r\nContent-Length: 5\r\n\r\nhello"), testing::EndsWith("hello"));
}

/// Friends come by any address that belongs to a name. Whoever plays on the same machine has others.
TEST(HttpServers, ListenForANameWhereNobodyElseDoes)
{
    const auto answer = [](const HttpServer::Request&) { return HttpServer::Reply{}; };
    const HttpServer server(answer, nullptr, "some-name");
    const std::string url = server.GetUrl("");
    const int port = Engine::ParseInt(url.substr(url.rfind(':') + 1)).value();
    for (const char* const address : {"127.0.0.1", "127.0.1.1"})
    {
        asio::io_context context;
        asio::ip::tcp::socket socket(context);
        EXPECT_NO_THROW(socket.connect({asio::ip::make_address(address), static_cast<uint16_t>(port)}));
        EXPECT_THROW(HttpServer(answer, nullptr, address, {port}), std::system_error);
    }
    // The same port is free at another loopback address, which it would not be if the server
    // listened on all interfaces.
    EXPECT_NO_THROW(HttpServer(answer, nullptr, "127.9.8.7", {port}));
}

/// Nobody else is worse off than who comes just then.
TEST(HttpServers, OutliveAMachineThatHasNoRoomForAThread)
{
    const HttpServer server([](const HttpServer::Request&) { return HttpServer::Reply{.body = "hello"}; });
    const auto ask = [&server] { return Engine::Http::SendAndWait({.url = server.GetUrl()}).body; };
    EXPECT_EQ(ask(), "hello");
    {
        // Holds only within these braces. The request after them shows that the server has
        // survived and takes up its work again.
        const Testing::NoRoomForThreads full;
        EXPECT_EQ(ask(), "");
    }
    EXPECT_EQ(ask(), "hello");
}

} // namespace
