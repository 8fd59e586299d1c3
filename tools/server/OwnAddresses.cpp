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

address Read(const sockaddr& found)
{
    if (found.sa_family == AF_INET)
    {
        return asio::ip::address_v4(ntohl(reinterpret_cast<const sockaddr_in&>(found).sin_addr.s_addr));
    }
    asio::ip::address_v6::bytes_type bytes;
    std::memcpy(bytes.data(), &reinterpret_cast<const sockaddr_in6&>(found).sin6_addr, bytes.size());
    return asio::ip::address_v6(bytes);
}

} // namespace

bool OwnAddresses::IsUsable(const std::string& host)
{
    const auto isPart = [](char c)
    { return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '.'; };
    const auto numbers = ReadPlain(host);
    return numbers ? !numbers->is_unspecified() && host.find('%') == std::string::npos
                   : host.find_first_not_of("0123456789.") != std::string::npos &&
                         std::ranges::all_of(host, isPart);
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
    if (!sought || sought->is_loopback())
    {
        return sought.has_value();
    }
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0)
    {
        return false;
    }
    bool isFound = false;
    for (const ifaddrs* one = all; one != nullptr && !isFound; one = one->ifa_next)
    {
        const bool isAddress = one->ifa_addr != nullptr &&
                               (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6);
        isFound = isAddress && Read(*one->ifa_addr) == *sought;
    }
    freeifaddrs(all);
    return isFound;
}

} // namespace Tools
