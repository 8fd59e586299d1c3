#pragma once

namespace Client
{

/// Makes an ordered stream of texts out of datagrams that may be lost, doubled or late. Each datagram says
/// what has arrived, and carries again all that the other side has not confirmed yet: there are no timers.
class DatagramStream
{
public:
    /// The next datagram, with one more text. An empty text only confirms.
    std::string Pack(std::string_view text);
    /// New texts of a datagram, in order. What is cut off or garbled at its end is left out.
    std::vector<std::string> Unpack(std::string_view datagram);

private:
    int sendMsgIndex = 0;         // of the last text of our own
    int reciveMsgIndex = 0;       // of the last one that has come
    int targetReciveMsgIndex = 0; // of ours, that the other side has confirmed
    std::map<int, std::string> sendQueue;
};

} // namespace Client
