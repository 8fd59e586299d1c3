#pragma once

#include "engine/core/Json.h"

namespace Client
{

enum class MessageType
{
    MSG_REQUEST,
    MSG_NOTIFY,
    MSG_RESPONSE,
    MSG_PUSH
};

struct Message
{
    MessageType type{};
    std::string route;
    uint32_t id = 0; // of the request that it answers
    Engine::Json data;
};

/// Texts and bytes of single messages: a flag byte, a request's id, the route as a text or by its number, and
/// the enciphered JSON.
class MessageProtocol
{
public:
    /// With the numbers of routes, as the server names them in the handshake.
    explicit MessageProtocol(const Engine::Json& dictionary = {});

    /// A request, or a notice for the id 0. Throws for a route of 256 bytes or more.
    std::string encode(const std::string& route, uint32_t id, const Engine::Json& data);
    /// Nothing for an answer to no open request. Throws for a message that breaks off, or whose text is
    /// damaged.
    std::optional<Message> decode(std::string_view bytes);

    /// 7 bits a byte, the lowest first.
    static std::string WriteVarint(uint32_t value);
    /// Takes it from the front; nothing when it breaks off or has more than 5 bytes.
    static std::optional<uint32_t> ReadVarint(std::string_view& bytes);

private:
    std::string ReadRoute(std::string_view& bytes, bool isCode) const;

    std::unordered_map<std::string, uint16_t> dict;
    std::unordered_map<uint16_t, std::string> abbrs;
    std::mutex mutex; // requests go out on one thread, and answers come in on another
    std::unordered_map<uint32_t, std::string> reqMap;
};

} // namespace Client
