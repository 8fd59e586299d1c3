/*
 * Copies a JSON message member by member, with "***" in place of the secrets, and writes the copy
 * as text; the message itself stays as it is.
 */
#include "client/net/MaskedText.h"

namespace Client
{

namespace
{

using Engine::Json;

bool IsSecret(std::string_view name)
{
    constexpr std::array secrets{"token", "sig", "secretCode", "authToken", "password"};
    return std::ranges::find(secrets, name) != secrets.end();
}

Json Mask(const Json& value)
{
    if (!value.IsObject() && !value.IsArray())
    {
        return value;
    }
    Json masked = value.IsObject() ? Json::Object() : Json::Array();
    for (const auto& [name, member] : value.Members())
    {
        // Names must match exactly, and a secret is replaced whole, even an object.
        value.IsObject() ? masked.Set(name, IsSecret(name) ? Json("***") : Mask(member))
                         : masked.Append(Mask(member));
    }
    return masked;
}

} // namespace

std::string MaskedText(const Json& message)
{
    return Mask(message).Write();
}

} // namespace Client
