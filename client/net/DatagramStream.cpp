/*
 * Numbers our texts from 1, keeps each in a queue until the other side confirms it, and sends the
 * unconfirmed ones again from the oldest on. Pack() queues a text and returns what Repeat() makes
 * of the queue; Unpack() reads the confirmation that frees the queue, then takes the texts newer
 * than the last one received.
 */
#include "client/net/DatagramStream.h"

namespace Client
{

namespace
{

constexpr size_t HeaderSize = 6; // of datagrams and of the messages in them: two numbers of three bytes
constexpr size_t Limit = 60'000; // what UDP carries, with some room
constexpr size_t NumberLimit = 1 << 24;

std::string WriteNumber(size_t number)
{
    // The braces make a string of exactly three bytes, zeros included, highest first: 70000
    // becomes 1, 17, 112.
    return {static_cast<char>(number >> 16), static_cast<char>(number >> 8), static_cast<char>(number)};
}

int ReadNumber(std::string_view bytes, size_t place)
{
    // Goes through uint8_t, or a signed char would turn byte 200 into -56 and spoil the number.
    const auto byte = [&](size_t index)
    { return static_cast<int>(static_cast<uint8_t>(bytes[place + index])); };
    return byte(0) << 16 | byte(1) << 8 | byte(2);
}

} // namespace

std::string DatagramStream::Write(std::string_view messages) const
{
    std::string datagram = WriteNumber(static_cast<size_t>(reciveMsgIndex)) + WriteNumber(messages.size());
    return datagram.append(messages);
}

std::string DatagramStream::Pack(std::string_view text)
{
    // Leaves room for both headers, so that a lone text of the greatest length, 59988 bytes, still
    // passes the limit in Repeat().
    if (text.size() > Limit - 2 * HeaderSize || static_cast<size_t>(sendMsgIndex) + 1 >= NumberLimit)
    {
        throw std::length_error("a message is too long for the battle link");
    }
    ++sendMsgIndex;
    sendQueue[sendMsgIndex] =
        WriteNumber(static_cast<size_t>(sendMsgIndex)) + WriteNumber(text.size()) + std::string(text);
    return Repeat();
}

std::string DatagramStream::Repeat() const
{
    std::string messages;
    for (const auto& [id, message] : sendQueue)
    {
        // Stops rather than skips: the receiver takes a higher number as the newest, and would
        // then drop a smaller one sent later as a repetition.
        if (messages.size() + message.size() > Limit)
        {
            break; // the others ride with a later one
        }
        messages += message;
    }
    return Write(messages);
}

std::string DatagramStream::Confirm() const
{
    return Write({});
}

int DatagramStream::GetAwaited() const
{
    const auto text = std::ranges::find_if(sendQueue, [](const auto& message)
                                           { return message.second.size() > HeaderSize; });
    return text != sendQueue.end() ? text->first : 0;
}

DatagramStream::Delivery DatagramStream::Unpack(std::string_view datagram)
{
    Delivery delivery;
    if (datagram.size() < HeaderSize)
    {
        return delivery;
    }
    const int confirmed = ReadNumber(datagram, 0);
    // A confirmation covers all before it: 7 after 5 frees texts 6 and 7, while a late 4 changes
    // nothing.
    if (confirmed > targetReciveMsgIndex && confirmed <= sendMsgIndex) // nobody has got what was never said
    {
        targetReciveMsgIndex = confirmed;
        sendQueue.erase(sendQueue.begin(), sendQueue.upper_bound(confirmed));
    }
    std::string_view messages = datagram.substr(HeaderSize, static_cast<size_t>(ReadNumber(datagram, 3)));
    while (messages.size() >= HeaderSize)
    {
        const int id = ReadNumber(messages, 0);
        const auto size = static_cast<size_t>(ReadNumber(messages, 3));
        if (messages.size() - HeaderSize < size)
        {
            break;
        }
        if (id > reciveMsgIndex)
        {
            reciveMsgIndex = id;
            if (size > 0)
            {
                delivery.texts.emplace_back(messages.substr(HeaderSize, size));
            }
        }
        else
        {
            delivery.isRepeated |= size > 0;
        }
        messages.remove_prefix(HeaderSize + size);
    }
    delivery.isRepeated &= delivery.texts.empty();
    return delivery;
}

} // namespace Client
