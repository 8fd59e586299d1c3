#pragma once

namespace Tools
{

/// The addresses that this machine has on the networks round it.
class OwnAddresses
{
public:
    /// Whether others can reach a machine by it: an address, or a name.
    static bool IsUsable(const std::string& host);
    /// The address to listen at for those who come by `host`: that one, if this machine has it. By a name, or
    /// through a router, they may come to any: "::".
    static std::string FindPlace(const std::string& host);
    /// What "::" means just now, and any other place itself; none, and errno, when that can't be told.
    static std::set<std::string> ListPlaces(const std::string& place);
    /// In numbers.
    static bool Has(const std::string& address);
};

} // namespace Tools
