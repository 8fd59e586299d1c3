/*
 * Listens at the same ports on each of the machine's addresses that belong to a host, and follows
 * them as they come and go. One epoll descriptor gathers the listeners and a netlink socket that
 * reports address changes, so a caller polls a single descriptor and then calls Accept(), which
 * first brings the sockets up to date and then looks for a client.
 */
#include "tools/server/Listeners.h"
#include "tools/server/OwnAddresses.h"

#include <asio/ip/tcp.hpp>
#include <linux/rtnetlink.h>
#include <sys/epoll.h>
#include <unistd.h>

namespace Tools
{

namespace
{

std::error_code GetError()
{
    return {errno, std::generic_category()};
}

// Level-triggered: the descriptor stays readable while anything waits. Closing a source takes it
// out of the set.
void Watch(int signal, int source)
{
    epoll_event event{.events = EPOLLIN, .data = {}};
    epoll_ctl(signal, EPOLL_CTL_ADD, source, &event);
}

void CloseAll(const std::vector<int>& listeners)
{
    std::ranges::for_each(listeners, &close);
}

} // namespace

Listeners::Listeners(const std::string& host, std::vector<int> wanted)
    : place(OwnAddresses::FindPlace(host)), ports(std::move(wanted)), signal(epoll_create1(EPOLL_CLOEXEC)),
      changes(socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE))
{
    sockaddr_nl kinds{};
    kinds.nl_family = AF_NETLINK;
    kinds.nl_groups = RTMGRP_IPV4_IFADDR | RTMGRP_IPV6_IFADDR;
    bind(changes, reinterpret_cast<const sockaddr*>(&kinds), sizeof(kinds));
    // Watched before the first Update(), so that no change of addresses falls in between.
    Watch(signal, changes);
    if (const std::error_code error = Update())
    {
        // A constructor that throws gets no destructor call, so the descriptors are closed here.
        Close();
        throw std::system_error(error, host);
    }
}

void Listeners::Close()
{
    for (const auto& [address, listeners] : sockets)
    {
        CloseAll(listeners);
    }
    close(changes);
    close(signal);
}

int Listeners::Accept()
{
    std::array<char, 4096> news;
    // Only that there was news matters, not what it says. ENOBUFS means that some was lost, which
    // counts as well.
    while (recv(changes, news.data(), news.size(), 0) >= 0 || errno == ENOBUFS)
    {
        isBehind = true;
    }
    isBehind = isBehind && Update(); // what can't be had just now is there the next time
    isFull = false;
    for (const auto& [address, listeners] : sockets)
    {
        for (const int listener : listeners)
        {
            // The listeners don't block, but the new socket does, since no SOCK_NONBLOCK is
            // passed.
            const int come = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
            if (come >= 0)
            {
                return come;
            }
            isFull |= errno == EMFILE || errno == ENFILE;
        }
    }
    return -1;
}

std::error_code Listeners::Update()
{
    const auto places = OwnAddresses::ListPlaces(place);
    // With no address at all the present sockets stay as they are.
    if (places.empty())
    {
        return GetError();
    }
    std::erase_if(sockets,
                  [&](const auto& one)
                  {
                      const bool isLost = !places.contains(one.first);
                      CloseAll(isLost ? one.second : std::vector<int>());
                      return isLost;
                  });
    std::error_code failed;
    for (const std::string& address : places)
    {
        // One failure doesn't keep the other addresses from being tried; the last error is
        // returned.
        const std::error_code error = sockets.contains(address) ? std::error_code() : Open(address);
        failed = error ? error : failed;
    }
    return failed;
}

/// At all ports, or not at all.
std::error_code Listeners::Open(const std::string& address)
{
    std::vector<int> opened;
    // By reference: a free port chosen for the first address is written back and used for the next
    // ones.
    for (int& port : ports)
    {
        asio::ip::tcp::endpoint own(asio::ip::make_address(address), static_cast<uint16_t>(port));
        auto size = static_cast<socklen_t>(own.size());
        const int listener = socket(own.protocol().family(), SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        // Noted before anything can fail, so that CloseAll() gets this one too.
        opened.push_back(listener);
        const int yes = 1; // another server may just have ended there, and IPv6 first tries a new address
        setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
        setsockopt(listener, IPPROTO_IP, IP_FREEBIND, &yes, sizeof(yes));
        if (bind(listener, own.data(), size) != 0 || listen(listener, 64) != 0 ||
            getsockname(listener, own.data(), &size) != 0)
        {
            // Read before closing, which may overwrite errno.
            const std::error_code error = GetError();
            CloseAll(opened);
            return error;
        }
        if (port == 0) // others may be reading it later on
        {
            port = own.port();
        }
        Watch(signal, listener);
    }
    sockets[address] = opened;
    return {};
}

} // namespace Tools
