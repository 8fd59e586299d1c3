/*
 * Tells a dotted IPv4 address from a name that has to be looked up, and answers with the loopback
 * for the host that HostHere() names.
 */
#include "engine/net/HostAddress.h"
#include "engine/core/Text.h"

namespace Engine
{

std::string& HostHere()
{
    static std::string host;
    return host;
}

std::optional<std::string> ReadAddress(std::string_view host)
{
    if (!host.empty() && host == HostHere())
    {
        return "127.0.0.1";
    }
    const auto parts = Split(host, '.');
    std::string plain;
    for (const std::string& part : parts)
    {
        // A part that can't be parsed counts as 256 and so falls out of the range.
        const bool isNumber = !part.empty() && part.size() <= 3 &&
                              part.find_first_not_of("0123456789") == std::string::npos &&
                              ParseInt(part).value_or(256) <= 255;
        if (!isNumber)
        {
            return std::nullopt;
        }
        // Writing the parsed number anew drops leading zeros: "010" becomes "10".
        plain += Concat(plain.empty() ? "" : ".", ParseInt(part).value_or(0));
    }
    // "1.2.3" passes the test of each part and is turned down only here.
    return parts.size() == 4 ? std::optional(plain) : std::nullopt;
}

} // namespace Engine
