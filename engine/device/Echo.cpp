#include "engine/device/Echo.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/Ref.h"
#include "engine/net/HostAddress.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Engine
{

namespace
{

constexpr int PatienceInMilliseconds = 2000;

struct Socket
{
    int number;
    explicit Socket(int number) : number(number) {}
    Socket(const Socket&) = delete;
    ~Socket()
    {
        if (number >= 0)
        {
            close(number);
        }
    }
    bool Wait(short events) const
    {
        pollfd wanted{number, events, 0};
        return poll(&wanted, 1, PatienceInMilliseconds) > 0;
    }
};

struct Address
{
    sockaddr_storage storage{};
    socklen_t size = 0;

    explicit Address(const std::string& text)
    {
        auto& v4 = reinterpret_cast<sockaddr_in&>(storage);
        auto& v6 = reinterpret_cast<sockaddr_in6&>(storage);
        if (inet_pton(AF_INET, text.c_str(), &v4.sin_addr) == 1)
        {
            v4.sin_family = AF_INET;
            v4.sin_port = htons(443);
            size = sizeof(v4);
        }
        else if (inet_pton(AF_INET6, text.c_str(), &v6.sin6_addr) == 1)
        {
            v6.sin6_family = AF_INET6;
            v6.sin6_port = htons(443);
            size = sizeof(v6);
        }
    }
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&storage); }
};

/// Needs a kernel that lets ordinary users ping; nothing where it does not.
std::optional<bool> Ping(const Address& address)
{
    const bool isV4 = address.storage.ss_family == AF_INET;
    const Socket socket(::socket(address.storage.ss_family, SOCK_DGRAM | SOCK_CLOEXEC,
                                 isV4 ? int(IPPROTO_ICMP) : int(IPPROTO_ICMPV6)));
    icmphdr request{};
    request.type = isV4 ? ICMP_ECHO : 128;
    if (socket.number < 0 ||
        sendto(socket.number, &request, sizeof(request), 0, address.Get(), address.size) != sizeof(request))
    {
        return std::nullopt;
    }
    return socket.Wait(POLLIN);
}

/// A refused connection has been there and back too.
bool Connect(const Address& address)
{
    const Socket socket(::socket(address.storage.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    if (connect(socket.number, address.Get(), address.size) == 0 || errno == ECONNREFUSED)
    {
        return true;
    }
    int error = errno;
    if (error != EINPROGRESS || !socket.Wait(POLLOUT))
    {
        return false;
    }
    socklen_t size = sizeof(error);
    getsockopt(socket.number, SOL_SOCKET, SO_ERROR, &error, &size);
    return error == 0 || error == ECONNREFUSED;
}

std::optional<int> Measure(const Address& address)
{
    if (address.size == 0)
    {
        return std::nullopt;
    }
    auto start = std::chrono::steady_clock::now();
    auto isAnswered = Ping(address);
    if (!isAnswered)
    {
        start = std::chrono::steady_clock::now();
        isAnswered = Connect(address);
    }
    const auto passed = std::chrono::steady_clock::now() - start;
    return *isAnswered ? std::optional(
                             static_cast<int>(std::chrono::round<std::chrono::milliseconds>(passed).count()))
                       : std::nullopt;
}

/// Addresses of IPv6 come in brackets, as those of pages have them.
std::string FindAddress(std::string host)
{
    if (host.starts_with('[') && host.ends_with(']'))
    {
        host = host.substr(1, host.size() - 2);
    }
    if (const auto address = ReadAddress(host))
    {
        return *address;
    }
    addrinfo* all = nullptr;
    const addrinfo wanted{.ai_socktype = SOCK_STREAM};
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &all) != 0)
    {
        return {};
    }
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(all, &freeaddrinfo);
    char text[NI_MAXHOST] = "";
    getnameinfo(all->ai_addr, all->ai_addrlen, text, sizeof(text), nullptr, 0, NI_NUMERICHOST);
    return text;
}

} // namespace

Echo::Echo(const std::string& address)
{
    const auto measured = std::make_shared<std::optional<int>>();
    Background::Run([measured, target = Address(address)] { *measured = Measure(target); },
                    [measured, self = Ref<Echo>(this)]
                    {
                        if (self)
                        {
                            self->time = *measured;
                        }
                    });
}

void Echo::Resolve(const std::string& host, std::function<void(const std::string&)> found)
{
    const auto address = std::make_shared<std::string>();
    Background::Run([host, address] { *address = FindAddress(host); },
                    [host, address, found]
                    {
                        if (address->empty())
                        {
                            Log::Warning("no address for " + host);
                            return;
                        }
                        found(*address);
                    });
}

} // namespace Engine
