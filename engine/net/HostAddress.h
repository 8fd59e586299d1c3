#pragma once

namespace Engine
{

/// Four decimal numbers from 0 to 255, joined by dots, in their plain form: leading zeros would make octal
/// numbers of them. Nothing for anything else, which is a name to look up.
std::optional<std::string> ReadAddress(std::string_view host);

/// The host whose server runs on this machine; none: "". Its address is that of the loopback then, for many
/// routers lead nobody back inside. It is named at the start.
std::string& HostHere();

} // namespace Engine
