#pragma once

namespace Engine
{

/// By which address each host has let us in last. A name can have several, and some lead nowhere from here:
/// whoever comes by another protocol, or once more, needn't find that out again. On the network thread.
class AnsweringAddresses
{
public:
    static void Remember(const std::string& host, const std::string& address);
    static std::optional<std::string> Find(const std::string& host);
};

} // namespace Engine
