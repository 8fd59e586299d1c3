#pragma once

namespace asio::ssl
{
class context;
}

struct x509_st; // OpenSSL's certificate

namespace Tools
{

/// Stands before each TCP port of a server, and lets in who shows the certificate that the server has made
/// for its clients. Of nobody else is a byte read: neither whoever listens on the way nor a hole in what lies
/// behind is of any use to strangers.
class Door
{
public:
    /// For whoever comes by that address. The certificates stay in the folder, for its owner alone; without
    /// one they are others each time.
    explicit Door(const std::string& address, const std::filesystem::path& folder = {});
    ~Door();
    Door(const Door&) = delete;

    /// What TLS is begun with.
    asio::ssl::context& GetContext() { return *context; }
    /// Of the server, to be trusted; in PEM, like the next one.
    const std::string& GetCertificate() const { return certificate; }
    /// What clients show, with its key.
    const std::string& GetClientCertificate() const { return clientCertificate; }

    static constexpr int Patience = 5; // seconds to show it
    /// Sockets in the order in which they came, by where they come from.
    using Guests = std::map<std::string, std::map<int, int>>;
    /// Somebody who still has to show it, or a friend who has and isn't in the game. Where there are too
    /// many, the first who came from where most are has to go; strangers take no friend's place.
    class Guest
    {
    public:
        Guest(Door& door, int socket, bool isFriend = false);
        ~Guest();
        Guest(const Guest&) = delete;

    private:
        Door& door;
        Guests& guests;
        const std::string home;
        int number;
    };

private:
    std::unique_ptr<asio::ssl::context> context;
    std::string certificate;
    std::string clientCertificate;
    x509_st* client = nullptr; // the same, to compare with
    std::mutex mutex;          // over what follows
    Guests strangers;
    Guests friends;
    int lastGuest = 0;
};

} // namespace Tools
