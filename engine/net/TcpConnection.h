#pragma once

namespace Engine
{

/// A TCP connection to a server. Looking up the host, connecting, reading and writing happen on the network
/// thread, and so do the notices; what they hold may go there too.
class TcpConnection
{
public:
    enum class Outcome
    {
        Connected,
        Failed,
        TimedOut,
        Distrusted // the server isn't the one whose certificate we have
    };
    struct Notices
    {
        std::function<void(Outcome)> opened; // once
        std::function<void(std::string_view)> received;
        std::function<void()> ended; // by the other side or by a failure; not by Close()
    };

    TcpConnection() = default;
    TcpConnection(const TcpConnection&) = delete;
    ~TcpConnection() { Close(); }

    /// Once for each object. `patience` is for the look-up and the connection together.
    void Open(const std::string& host, int port, std::chrono::milliseconds patience, Notices notices);
    /// From any thread; goes out whole, after what was sent before.
    void Send(std::string data);
    /// From any thread. Notices that have begun go on, no others follow.
    void Close();

private:
    struct Link;
    std::mutex mutex;
    std::shared_ptr<Link> link;
};

} // namespace Engine
