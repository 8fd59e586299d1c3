#pragma once

namespace Engine
{

/// Datagrams to and from one peer. Looking it up, sending and receiving happen on the network thread, and so
/// do the notices; what they hold may go there too.
class UdpConnection
{
public:
    struct Notices
    {
        std::function<void(bool ok)> opened; // once
        std::function<void(std::string_view)> received;
    };

    UdpConnection() = default;
    UdpConnection(const UdpConnection&) = delete;
    ~UdpConnection() { Close(); }

    /// Once for each object.
    void Open(const std::string& host, int port, Notices notices);
    /// From any thread, like Close(). One that is lost tells nobody.
    void Send(std::string datagram);
    void Close();

private:
    struct Link;
    std::mutex mutex;
    std::shared_ptr<Link> link;
};

} // namespace Engine
