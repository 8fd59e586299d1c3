#include "engine/net/AnsweringAddresses.h"

namespace Engine
{

namespace
{

std::map<std::string, std::string>& GetAll()
{
    // By host. Never destroyed: the network thread may still connect while the program ends.
    static auto& addresses = *new std::map<std::string, std::string>();
    return addresses;
}

} // namespace

void AnsweringAddresses::Remember(const std::string& host, const std::string& address)
{
    GetAll()[host] = address;
}

std::optional<std::string> AnsweringAddresses::Find(const std::string& host)
{
    const auto found = GetAll().find(host);
    return found != GetAll().end() ? std::optional(found->second) : std::nullopt;
}

} // namespace Engine
