/*
 * Turns a route, an id and JSON into the body of a data package, and back. A response carries only
 * its id, so encode() notes the route of each request under the id and decode() takes it out
 * again; a push carries its own route. The tables of route numbers are filled in the constructor
 * and only read afterwards, so the mutex covers the open requests alone.
 */
#include "client/net/session/MessageProtocol.h"
#include "client/net/SecurityAgent.h"
#include "engine/core/Text.h"

namespace Client
{

using TavSecurity::SecurityAgent;

namespace
{

constexpr int MSG_Route_Mask = 1;
constexpr int MSG_Type_Mask = 7;

// Moves the caller's view past the bytes it takes. The result points into the same memory and must
// not outlive the message.
std::string_view Take(std::string_view& bytes, size_t size)
{
    if (bytes.size() < size)
    {
        throw std::length_error("a message breaks off");
    }
    const std::string_view taken = bytes.substr(0, size);
    bytes.remove_prefix(size);
    return taken;
}

// High byte first, as ReadRoute() puts it together: 300 becomes 0x01 0x2C.
std::string WriteCode(uint16_t code)
{
    return {static_cast<char>(code >> 8), static_cast<char>(code)};
}

} // namespace

MessageProtocol::MessageProtocol(const Engine::Json& dictionary)
{
    for (const auto& [route, code] : dictionary.Members())
    {
        const auto number = static_cast<uint16_t>(code.AsLong());
        dict[route] = number;
        abbrs[number] = route;
    }
}

std::string MessageProtocol::encode(const std::string& route, uint32_t id, const Engine::Json& data)
{
    // The length of a written-out route goes into one byte, so 255 is the most it can tell.
    if (route.size() >= 256)
    {
        throw std::length_error("Route is too long!");
    }
    const auto code = dict.find(route);
    const auto type = id != 0 ? MessageType::MSG_REQUEST : MessageType::MSG_NOTIFY;
    // Bit 0 says that the route is a number, the bits above it hold the type: a notice with a
    // numbered route gives 1 << 1 | 1 = 3.
    std::string bytes{
        static_cast<char>(static_cast<int>(type) << 1 | (code != dict.end() ? MSG_Route_Mask : 0))};
    if (id != 0)
    {
        bytes += WriteVarint(id);
    }
    bytes += code != dict.end() ? WriteCode(code->second) : static_cast<char>(route.size()) + route;
    bytes += SecurityAgent::EncryptString(data.Write());
    // Noted only after the encoding is done, so that one that throws leaves no open request
    // behind.
    if (id != 0)
    {
        const std::lock_guard lock(mutex);
        reqMap[id] = route;
    }
    return bytes;
}

std::optional<Message> MessageProtocol::decode(std::string_view bytes)
{
    const int flag = static_cast<uint8_t>(Take(bytes, 1)[0]);
    Message message{.type = static_cast<MessageType>(flag >> 1 & MSG_Type_Mask)};
    if (message.type == MessageType::MSG_RESPONSE)
    {
        const auto id = ReadVarint(bytes);
        if (!id)
        {
            throw std::length_error("a message breaks off");
        }
        const std::lock_guard lock(mutex);
        // Found and removed in one step: a second response with the same id finds nothing and is
        // passed over.
        const auto request = reqMap.extract(*id);
        if (request.empty())
        {
            return std::nullopt;
        }
        message.id = *id;
        message.route = request.mapped();
    }
    else if (message.type == MessageType::MSG_PUSH)
    {
        message.route = ReadRoute(bytes, (flag & MSG_Route_Mask) != 0);
        if (message.route.empty())
        {
            return std::nullopt;
        }
    }
    else
    {
        return std::nullopt;
    }
    const auto text = SecurityAgent::DecodeString(bytes);
    std::string problem = "it cannot be deciphered";
    const auto data = text ? Engine::Json::Parse(*text, &problem) : std::nullopt;
    if (!data)
    {
        throw std::runtime_error(Engine::Concat("a message of ", message.route, ": ", problem));
    }
    message.data = *data;
    return message;
}

std::string MessageProtocol::ReadRoute(std::string_view& bytes, bool isCode) const
{
    if (!isCode)
    {
        const auto size = static_cast<uint8_t>(Take(bytes, 1)[0]);
        return std::string(Take(bytes, size));
    }
    const std::string_view code = Take(bytes, 2);
    const auto route =
        abbrs.find(static_cast<uint16_t>(static_cast<uint8_t>(code[0]) << 8 | static_cast<uint8_t>(code[1])));
    return route != abbrs.end() ? route->second : std::string();
}

std::string MessageProtocol::WriteVarint(uint32_t value)
{
    std::string bytes;
    // 300 is written as 0xAC 0x02: its low 7 bits 0x2C with the mark that more follow, then 300 >>
    // 7 = 2.
    for (; value >= 0x80; value >>= 7)
    {
        bytes += static_cast<char>(value | 0x80);
    }
    return bytes += static_cast<char>(value);
}

std::optional<uint32_t> MessageProtocol::ReadVarint(std::string_view& bytes)
{
    uint32_t value = 0;
    // Five groups of 7 bits cover 32 bits; of the fifth, only the low 4 bits find room.
    for (size_t i = 0; i < std::min<size_t>(bytes.size(), 5); ++i)
    {
        const auto byte = static_cast<uint8_t>(bytes[i]);
        value |= static_cast<uint32_t>(byte & 0x7F) << (7 * i);
        if (byte < 0x80)
        {
            // Only a complete number moves the view.
            bytes.remove_prefix(i + 1);
            return value;
        }
    }
    return std::nullopt;
}

} // namespace Client
