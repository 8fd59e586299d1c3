#pragma once

namespace Tools
{

/// The sockets at which a server listens for those who come by `host`: at that address, if this machine has
/// it. By a name, or through a router, they may come to any that it has, or gets later. "::" would take all
/// of 127.* too, where other servers are.
class Listeners
{
public:
    /// A port of 0 is a free one. std::system_error when another program has one of them.
    Listeners(const std::string& host, std::vector<int> ports);
    ~Listeners() { Close(); }
    Listeners(const Listeners&) = delete;

    /// A descriptor that can be read when Accept() has something to do.
    int GetSignal() const { return signal; }
    /// The socket of somebody who has come; -1 when there is nobody else, or too much is open just now.
    int Accept();
    /// So that it's no use to look again at once.
    bool IsFull() const { return isFull; }
    /// The first one.
    int GetPort() const { return ports.at(0); }

private:
    std::error_code Update();
    std::error_code Open(const std::string& address);
    void Close();

    const std::string place;
    std::vector<int> ports;
    std::map<std::string, std::vector<int>> sockets; // by address
    const int signal;
    const int changes;     // of this machine's addresses are heard there
    bool isBehind = false; // with them
    bool isFull = false;
};

} // namespace Tools
