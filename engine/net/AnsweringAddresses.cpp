#include "engine/net/AnsweringAddresses.h"

namespace Engine
{

namespace
{

std::map<std::string, std::string>& GetAll()
{
    static std::map<std::string, std::string> addresses; // by host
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
