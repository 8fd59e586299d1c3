/*
 * Puts a four-byte header before a body and cuts the incoming stream back into such packages.
 * PackageStream keeps an incomplete package from one Feed() to the next and hands each whole one,
 * header included, to the taker, whose false closes the stream for good.
 */
#include "client/net/session/PackageProtocol.h"
#include "engine/core/Guard.h"

namespace Client
{

std::string PackageProtocol::encode(PackageType type, std::string_view body)
{
    constexpr size_t limit = 1 << 24;
    if (body.size() >= limit)
    {
        throw std::length_error("a message is too long for the game connection");
    }
    // Highest byte first: a body of 70,000 bytes has the length bytes 1, 17 and 112.
    std::string bytes{static_cast<char>(type), static_cast<char>(body.size() >> 16),
                      static_cast<char>(body.size() >> 8), static_cast<char>(body.size())};
    return bytes.append(body);
}

Package PackageProtocol::decode(std::string_view bytes)
{
    return {static_cast<PackageType>(bytes.at(0)), bytes.substr(HeaderSize)};
}

void PackageStream::Feed(std::string_view bytes, const Taker& take)
{
    if (isClosed)
    {
        return;
    }
    buffer += bytes;
    size_t start = 0;
    while (buffer.size() - start >= PackageProtocol::HeaderSize)
    {
        const auto byte = [&](size_t index) { return size_t(static_cast<uint8_t>(buffer[start + index])); };
        const size_t size = PackageProtocol::HeaderSize + (byte(1) << 16 | byte(2) << 8 | byte(3));
        if (buffer.size() - start < size)
        {
            break;
        }
        start += size;
        // One that fails is over, too: it must not come again with every later one.
        bool isOpen = true;
        // The view points into buffer, which is cut afterwards, so the taker must copy what it
        // wants to keep.
        Engine::Guard("package of the game connection",
                      [&] { isOpen = take(std::string_view(buffer).substr(start - size, size)); });
        if (!isOpen)
        {
            isClosed = true;
            buffer.clear();
            return;
        }
    }
    buffer.erase(0, start);
}

} // namespace Client
