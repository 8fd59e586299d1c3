/*
 * Reads addresses from text and compares them with those that the system lists for its network
 * interfaces. ReadHost, Has and IsForeign go through ReadPlain, so that an address of IPv4 written
 * as IPv6 matches the plain one. The list is fetched anew for each question, so an address that
 * comes or goes counts from the next call on.
 */
#include "tools/server/OwnAddresses.h"

#include <asio/ip/address.hpp>
#include <ifaddrs.h>
#include <netinet/in.h>
#include <unistd.h>

namespace Tools
{

using asio::ip::address;

namespace
{

/// Without what IPv6 makes of an address of IPv4.
std::optional<address> ReadPlain(const std::string& text)
{
    std::error_code isName;
    const address read = asio::ip::make_address(text, isName);
    if (isName)
    {
        return std::nullopt;
    }
    const bool isMapped = read.is_v6() && read.to_v6().is_v4_mapped();
    return isMapped ? address(asio::ip::make_address_v4(asio::ip::v4_mapped, read.to_v6())) : read;
}

// The family must be AF_INET or AF_INET6: whatever isn't the first is read as the second. List()
// sees to that.
address Read(const sockaddr& found)
{
    if (found.sa_family == AF_INET)
    {
        return asio::ip::address_v4(ntohl(reinterpret_cast<const sockaddr_in&>(found).sin_addr.s_addr));
    }
    asio::ip::address_v6::bytes_type bytes;
    const auto& all = reinterpret_cast<const sockaddr_in6&>(found);
    std::memcpy(bytes.data(), &all.sin6_addr, bytes.size());
    return asio::ip::address_v6(bytes, all.sin6_scope_id);
}

std::set<address> List()
{
    std::set<address> own;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0)
    {
        return own;
    }
    for (const ifaddrs* one = all; one != nullptr; one = one->ifa_next)
    {
        // An interface may have no address at all, and then the pointer is null.
        if (one->ifa_addr != nullptr &&
            (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6))
        {
            own.insert(Read(*one->ifa_addr));
        }
    }
    freeifaddrs(all);
    return own;
}

} // namespace

std::optional<std::string> OwnAddresses::ReadHost(const std::string& text)
{
    const auto isPart = [](char c)
    { return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '.'; };
    const auto numbers = ReadPlain(text);
    const bool isLocal =
        numbers && numbers->is_v6() && numbers->to_v6().is_link_local(); // each has its own way there
    const bool isUsable = numbers ? !numbers->is_unspecified() && !isLocal
                                  : text.find_first_not_of("0123456789.") != std::string::npos &&
                                        std::ranges::all_of(text, isPart);
    return !isUsable ? std::nullopt : std::optional(numbers ? numbers->to_string() : text);
}

std::string OwnAddresses::FindPlace(const std::string& host)
{
    if (Has(host))
    {
        return host;
    }
    if (host == "localhost")
    {
        return "127.0.0.1";
    }
    // Opened only to learn whether the system has IPv6.
    const int probe = socket(AF_INET6, SOCK_DGRAM | SOCK_CLOEXEC, 0); // which hears IPv4, too
    if (probe >= 0)
    {
        close(probe);
    }
    return probe >= 0 ? "::" : "0.0.0.0";
}

bool OwnAddresses::Has(const std::string& wanted)
{
    const auto sought = ReadPlain(wanted);
    // The whole of 127.* counts, though the system may list just 127.0.0.1.
    return sought && (sought->is_loopback() || List().contains(*sought));
}

bool OwnAddresses::IsForeign(const std::string& host)
{
    // A name is never foreign, as ReadPlain() gives nothing for it.
    return ReadPlain(host) && !Has(host);
}

bool OwnAddresses::IsAny(const std::string& place)
{
    // Throws for a name: a place must be in numbers, as FindPlace() returns it.
    return asio::ip::make_address(place).is_unspecified();
}

std::set<std::string> OwnAddresses::ListPlaces(const std::string& place)
{
    if (!IsAny(place))
    {
        return {place};
    }
    std::set<std::string> places;
    for (const address& own : List())
    {
        places.insert(own.to_string());
    }
    // An empty set stays empty, so that the caller can tell a failure from a machine with loopback
    // only.
    if (!places.empty())
    {
        places.insert({"127.0.0.1", "127.0.1.1"}); // Debian gives a machine's own name the second
    }
    return places;
}

} // namespace Tools
