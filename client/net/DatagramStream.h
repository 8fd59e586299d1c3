#pragma once

namespace Client
{

/// Makes an ordered stream of texts out of datagrams that may be lost, doubled or late. Each datagram says
/// what has arrived, and carries again all that the other side has not confirmed yet. It has no clock: who
/// uses it says Repeat() when the other side has been silent for too long.
class DatagramStream
{
public:
    /// The next datagram, with one more text. An empty text only confirms.
    std::string Pack(std::string_view text);
    /// What is not confirmed, once more.
    std::string Repeat() const;
    /// Only says what has come.
    std::string Confirm() const;

    struct Delivery
    {
        std::vector<std::string> texts; // new ones, in order
        bool isRepeated = false;        // there were texts, and all of them had come before
    };
    /// What is cut off or garbled at the end of a datagram is left out.
    Delivery Unpack(std::string_view datagram);

    /// The number of our oldest text that is not confirmed; 0 for none.
    int GetAwaited() const;

private:
    std::string Write(std::string_view messages) const;

    int sendMsgIndex = 0;         // of the last text of our own
    int reciveMsgIndex = 0;       // of the last one that has come
    int targetReciveMsgIndex = 0; // of ours, that the other side has confirmed
    std::map<int, std::string> sendQueue;
};

} // namespace Client
