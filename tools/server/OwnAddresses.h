#pragma once

namespace Tools
{

/// The addresses that this machine has on the networks round it.
class OwnAddresses
{
public:
    /// An address or a name by which others can reach a machine, spelt as it is everywhere else: IPv6 has
    /// many ways. Nothing for any other text.
    static std::optional<std::string> ReadHost(const std::string& text);
    /// The address to listen at for those who come by `host`: that one, if this machine has it. By a name, or
    /// through a router, they may come to any: "::".
    static std::string FindPlace(const std::string& host);
    static bool IsAny(const std::string& place);
    /// What "::" means just now, and any other place itself; none, and errno, when that can't be told.
    static std::set<std::string> ListPlaces(const std::string& place);
    /// In numbers.
    static bool Has(const std::string& address);
    /// In numbers, too, but another machine's: a router's, say.
    static bool IsForeign(const std::string& host);
};

} // namespace Tools
