/*
 * Serves one request per connection, each on a thread of its own. Serve() takes sockets from the
 * listeners and starts a detached thread for each; Answer() reads the request through a
 * Connection, calls the handler, and Send() writes the reply piece by piece from a Body. The set
 * of connections, under the mutex, stands in for joining those threads: each takes its socket out
 * at its end, and the destructor waits until the set is empty. The handler therefore runs on many
 * threads at once.
 */
#include "tools/server/HttpServer.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "tools/server/Door.h"
#include "tools/server/OwnAddresses.h"

#include <asio/ip/tcp.hpp>
#include <asio/ssl/context.hpp>
#include <csignal>
#include <fstream>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Tools
{

namespace
{

using asio::ip::tcp;

// Empty when the socket has no peer any more.
std::string GetPeer(int socket)
{
    tcp::endpoint peer;
    auto size = static_cast<socklen_t>(peer.capacity());
    return getpeername(socket, peer.data(), &size) == 0 ? peer.address().to_string() : "";
}

// Of a request, in bytes: anybody may send one.
constexpr size_t LongestHead = 64 * 1024;
constexpr long LongestBody = 3 * 1024 * 1024;

constexpr size_t Most = 250; // connections: the door leaves 200 open

} // namespace

// The line to one client, plain or with TLS. It borrows the socket, which Serve() closes later:
// SSL_set_fd() doesn't hand over ownership, so SSL_free() leaves it open. The handshake happens in
// the constructor, on the connection's own thread, where a slow client doesn't hold up Serve().
class HttpServer::Connection
{
public:
    Connection(int socket, Door* door) : socket(socket)
    {
        if (door != nullptr)
        {
            guest.emplace(*door, socket);
            // Set before the handshake, which would otherwise block for as long as the client says
            // nothing.
            SetPatience(Door::Patience);
            ssl = SSL_new(door->GetContext().native_handle());
            SSL_set_fd(ssl, socket);
            isOpen = SSL_accept(ssl) == 1;
            // After a failed handshake isOpen stays false, so the first Read() reports the end and
            // Answer() leaves without calling the handler.
            isOpen ? void(guest.emplace(*door, socket, true)) : ListenToTheEnd();
        }
        SetPatience(60); // with who has gone without a word, or this could never end
    }
    ~Connection()
    {
        if (ssl != nullptr)
        {
            SSL_shutdown(ssl);
            SSL_free(ssl);
        }
    }

    /// Adds what has come; false at the end.
    bool Read(std::string& data)
    {
        std::array<char, 16384> chunk;
        const ssize_t got = !isOpen          ? 0
                            : ssl != nullptr ? SSL_read(ssl, chunk.data(), static_cast<int>(chunk.size()))
                                             : recv(socket, chunk.data(), chunk.size(), 0);
        // An error or a timeout gives -1, which must not become a huge unsigned size; like the end
        // it returns false.
        data.append(chunk.data(), static_cast<size_t>(std::max<ssize_t>(got, 0)));
        return got > 0;
    }
    /// False once the client is gone.
    bool Write(std::string_view data)
    {
        while (!data.empty())
        {
            // Either call may take only a part, hence the loop. SSL_write() has no flag like
            // MSG_NOSIGNAL, so it relies on SIGPIPE being blocked by Serve().
            const ssize_t sent = ssl != nullptr ? SSL_write(ssl, data.data(), static_cast<int>(data.size()))
                                                : send(socket, data.data(), data.size(), MSG_NOSIGNAL);
            if (sent <= 0)
            {
                return false;
            }
            data.remove_prefix(static_cast<size_t>(sent));
        }
        return true;
    }

private:
    void SetPatience(int seconds) const
    {
        const timeval patience{seconds, 0};
        setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));
        setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof(patience));
    }
    /// Who is still talking when the line is cut never hears why he may not come in.
    void ListenToTheEnd() const
    {
        shutdown(socket, SHUT_WR);
        std::array<char, 4096> ignored;
        // The timeout of the socket counts for a single recv() only; without this deadline a
        // client that keeps sending could hold the thread.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(Door::Patience);
        while (recv(socket, ignored.data(), ignored.size(), 0) > 0 && std::chrono::steady_clock::now() < end)
        {
        }
    }

    int socket;
    SSL* ssl = nullptr;
    std::optional<Door::Guest> guest;
    bool isOpen = true;
};

/// A reply's text or file: what is large is never in memory as a whole.
class HttpServer::Body
{
public:
    // Keeps a view of the reply's text, so the reply must outlive it.
    explicit Body(const Reply& reply) : text(reply.body)
    {
        if (!reply.file.empty())
        {
            // Opened at its end, so that tellg() gives the size. A file that can't be opened gives
            // -1 and counts as empty.
            file.open(reply.file, std::ios::binary | std::ios::ate);
            size = static_cast<uint64_t>(std::max<std::streamoff>(file.tellg(), 0));
        }
        // A place equal to the size is in no piece and means no damage. With 1000 bytes and
        // damagedAt 0.5 it is byte 500.
        damaged = reply.isDamaged && size > 0 ? uint64_t(double(size) * reply.damagedAt) : size;
    }

    uint64_t GetSize() const { return size; }
    // `from` must not exceed the size, or the unsigned difference wraps. The piece is shorter than
    // asked for at the end, and empty if the file has lost its rest meanwhile.
    std::string Read(uint64_t from, uint64_t length)
    {
        std::string piece(std::min(length, size - from), '\0');
        if (file.is_open())
        {
            file.seekg(static_cast<std::streamoff>(from));
            file.read(piece.data(), static_cast<std::streamsize>(piece.size()));
            piece.resize(static_cast<size_t>(file.gcount()));
        }
        else
        {
            piece = text.substr(from, piece.size());
        }
        // The place counts from the start of the whole body, so the same byte is changed however
        // it is cut into pieces: in a piece of 200 from 400 it is index 100.
        if (damaged >= from && damaged < from + piece.size())
        {
            piece[damaged - from] ^= 1;
        }
        return piece;
    }

private:
    std::string_view text;
    std::ifstream file;
    // Needs `text` to be declared before it, since members are initialized in that order.
    uint64_t size = text.size();
    uint64_t damaged; // the place of that byte
};

// The thread starts in the body, when all members that it uses exist. If the listeners throw,
// there is no thread to end yet.
HttpServer::HttpServer(Handler answering, Door* before, std::string place, std::vector<int> ports)
    : handler(std::move(answering)), address(std::move(place)), door(before),
      listeners(address, std::move(ports)), ending(eventfd(0, EFD_CLOEXEC))
{
    accepting = std::thread([this] { Serve(); });
}

// Stops accepting first: after the join no connection can be added and the set only shrinks.
// Reading is then shut, which wakes threads that wait for a request but lets answers go out; after
// a second writing is shut as well. The last wait has no limit, because the threads use this
// object until they are gone.
HttpServer::~HttpServer()
{
    isEnding = true;
    eventfd_write(ending, 1);
    accepting.join();
    {
        // isEnding was set without the mutex. Notifying under it makes sure that a thread in
        // waitForEnd() has either seen the flag or is already asleep and gets woken.
        std::unique_lock lock(mutex);
        changed.notify_all();
        for (const int connection : connections)
        {
            shutdown(connection, SHUT_RD); // nobody waits for what may never come
        }
        const auto areAllGone = [this] { return connections.empty(); };
        if (!changed.wait_for(lock, std::chrono::seconds(1), areAllGone)) // some take no answer either
        {
            for (const int connection : connections)
            {
                shutdown(connection, SHUT_RDWR);
            }
            changed.wait(lock, areAllGone);
        }
    }
    close(ending);
}

std::string HttpServer::GetUrl(std::string_view path) const
{
    return Engine::Concat(door != nullptr ? "https" : "http", "://", address, ":", listeners.GetPort(), path);
}

void HttpServer::Serve()
{
    sigset_t broken; // a client that goes is none of our business; the threads below inherit this
    sigemptyset(&broken);
    sigaddset(&broken, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &broken, nullptr);
    std::array<pollfd, 2> waiting{{{listeners.GetSignal(), POLLIN, 0}, {ending, POLLIN, 0}}};
    while (!isEnding)
    {
        poll(waiting.data(), waiting.size(), -1);
        if (listeners.IsFull())
        {
            // Out of descriptors, the waiting client would keep the listeners readable and this
            // loop spinning. Only `ending` cuts the pause short.
            poll(&waiting[1], 1, 100); // milliseconds
        }
        for (int socket = 0; !isEnding && (socket = listeners.Accept()) >= 0;)
        {
            const int yes = 1; // a reply's head and body are two pieces: the second waits for nobody's thanks
            setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof(yes));
            std::unique_lock lock(mutex);
            // Those whom the door shuts are gone before the next come, or a flood would take all descriptors.
            changed.wait_for(lock, std::chrono::milliseconds(100),
                             [this] { return isEnding || connections.size() < Most; });
            // Most is no hard limit: when no place is free after 100 ms, the socket is taken in
            // all the same.
            connections.insert(socket);
            // Needs the mutex held: the connection's thread locks it for this, and in the catch
            // below the loop's own lock still holds.
            const auto end = [this, socket]
            {
                connections.erase(socket);
                close(socket); // not before: its number may be another one's from then on
                changed.notify_all();
            };
            const auto answer = [this, socket, end]
            {
                Engine::Guard("web server", [this, socket] { Answer(socket); });
                const std::lock_guard done(mutex);
                end();
            };
            try
            {
                std::thread(answer).detach();
            }
            catch (const std::system_error&) // the machine has no room for another one
            {
                end();
            }
        }
    }
}

void HttpServer::Answer(int socket)
{
    Connection connection(socket, door);
    std::string data;
    size_t headEnd = 0;
    while ((headEnd = data.find("\r\n\r\n")) == std::string::npos)
    {
        // Tested before reading, so a head may pass the limit by up to one chunk. Whoever does, or
        // stops early, gets no answer.
        if (data.size() > LongestHead || !connection.Read(data))
        {
            return;
        }
    }
    Request request{.isFromHere = OwnAddresses::Has(GetPeer(socket))};
    const auto lines = Engine::Split(data.substr(0, headEnd), '\n');
    const auto first = Engine::Split(Engine::Trim(lines[0]), ' ');
    request.method = first[0];
    request.path = first.size() > 1 ? first[1] : "";
    for (const std::string& line : std::span(lines).subspan(1))
    {
        // A line without a colon is cut at its last character, the '\r': "abc\r" becomes the name
        // "abc" with an empty value.
        const size_t colon = std::min(line.find(':'), line.size() - 1);
        request.headers[Engine::ToLower(line.substr(0, colon))] = Engine::Trim(line.substr(colon + 1));
    }
    request.body = data.substr(headEnd + 4);
    const auto length = Engine::ParseLong(request.headers["content-length"]).value_or(0);
    if (length < 0 || length > LongestBody)
    {
        return;
    }
    // Part of the body may have come with the head. If the client stops early, the handler gets
    // what there is.
    while (request.body.size() < static_cast<size_t>(length) && connection.Read(request.body))
    {
    }
    ++requests;
    Reply reply = handler(request);
    // Keeps the line open without a word until the destructor; the connection counts among the
    // others all the while.
    const auto waitForEnd = [this]
    {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return isEnding.load(); });
    };
    if (reply.isSilent && !reply.isCut)
    {
        waitForEnd();
        return;
    }
    Body body(reply);
    const std::string& range = request.headers["range"]; // "bytes=N-"
    // Takes off "bytes=" and the last character: "bytes=500-" gives 500. A negative number turns
    // into a huge one, fails the test against the size below, and the whole body is sent.
    const auto from = static_cast<uint64_t>(
        range.starts_with("bytes=") ? Engine::ParseLong(range.substr(6, range.size() - 7)).value_or(0) : 0);
    const bool isPart = reply.knowsRanges && reply.status == 200 && from > 0 && from < body.GetSize();
    if (isPart)
    {
        reply.status = 206;
        // From 500 of 1000 bytes this reads "bytes 500-999/1000", and Send() gives a length of
        // 500.
        reply.headers += Engine::Concat("Content-Range: bytes ", from, "-", body.GetSize() - 1, "/",
                                        body.GetSize(), "\r\n");
    }
    Send(connection, reply, body, isPart ? from : 0);
    if (reply.isSilent)
    {
        waitForEnd();
    }
}

void HttpServer::Send(Connection& connection, const Reply& reply, Body& body, uint64_t from) const
{
    const uint64_t length = body.GetSize() - from;
    connection.Write(Engine::Concat(
        "HTTP/1.1 ", reply.status, " ", reply.reason, "\r\nConnection: close\r\n", reply.headers,
        reply.hasLength ? Engine::Concat("Content-Length: ", length, "\r\n") : std::string(), "\r\n"));
    constexpr double pause = 0.05;
    // What is due for one pause: at 10000 bytes a second, 500 at a time. At least 1, or a very low
    // speed would never get on.
    const uint64_t piece =
        reply.speed > 0 ? std::max<uint64_t>(static_cast<uint64_t>(reply.speed * pause), 1) : 1 << 18;
    // The head has promised the full length, so the client can tell that a reply was cut: of 1000
    // bytes with cutAt 0.5 only 500 follow.
    const uint64_t end = from + (reply.isCut ? uint64_t(double(length) * reply.cutAt) : length);
    while (from < end && !isEnding)
    {
        const std::string data = body.Read(from, std::min(piece, end - from));
        if (data.empty() || !connection.Write(data))
        {
            return;
        }
        from += data.size();
        if (reply.speed > 0 && from < end)
        {
            std::this_thread::sleep_for(std::chrono::duration<double>(pause));
        }
    }
}

} // namespace Tools
