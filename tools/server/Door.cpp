#include "tools/server/Door.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tools/server/ServerFolder.h"

#include <asio/ip/tcp.hpp>
#include <asio/ssl/context.hpp>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>

namespace Tools
{

namespace
{

constexpr time_t Day = 24 * 3600;

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Certificate = std::unique_ptr<X509, decltype(&X509_free)>;
using Memory = std::unique_ptr<BIO, decltype(&BIO_free)>;

/// Whom a certificate is for: a server by its address or name, or clients by nothing.
std::string NameHolder(const std::string& address)
{
    std::error_code isName;
    asio::ip::make_address(address, isName);
    return address.empty() ? "" : Engine::Concat("DNS:localhost,", isName ? "DNS:" : "IP:", address);
}

Certificate Read(const std::string& text)
{
    const Memory memory(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())), &BIO_free);
    Certificate read(PEM_read_bio_X509(memory.get(), nullptr, nullptr, nullptr), &X509_free);
    ERR_clear_error();
    return read;
}

/// Whether the one that was kept is still good for that address. Older servers have made some that end:
/// friends have them in their settings, so each serves for as long as a client may be left open.
bool Holds(const std::string& text, const std::string& address)
{
    const Certificate known = Read(text);
    const Memory memory(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())), &BIO_free);
    const Key key(PEM_read_bio_PrivateKey(memory.get(), nullptr, nullptr, nullptr), &EVP_PKEY_free);
    ERR_clear_error();
    if (!known || !key || X509_check_private_key(known.get(), key.get()) != 1)
    {
        return false;
    }
    time_t yesterday = std::time(nullptr) - Day; // as some friend's clock has it
    time_t soon = std::time(nullptr) + 30 * Day;
    return address.empty() || // nobody looks at the clock for a client's
           ((X509_check_host(known.get(), address.data(), address.size(), 0, nullptr) == 1 ||
             X509_check_ip_asc(known.get(), address.c_str(), 0) == 1) &&
            X509_cmp_time(X509_get0_notBefore(known.get()), &yesterday) < 0 &&
            X509_cmp_time(X509_get0_notAfter(known.get()), &soon) > 0);
}

/// A new key and a certificate for it.
std::string Make(const std::string& address)
{
    const Key key(EVP_EC_gen("P-256"), &EVP_PKEY_free);
    const Certificate made(X509_new(), &X509_free);
    X509_set_version(made.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(made.get()), std::time(nullptr));
    // Whose clock is wrong would be told that his settings file is another server's.
    ASN1_TIME_set(X509_getm_notBefore(made.get()), 0);
    ASN1_TIME_set_string(X509_getm_notAfter(made.get()), "99991231235959Z"); // which stands for no end
    X509_set_pubkey(made.get(), key.get());
    X509_NAME* const name = X509_get_subject_name(made.get());
    const char* const holder = address.empty() ? "client" : "localhost";
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(holder), -1,
                               -1, 0);
    X509_set_issuer_name(made.get(), name);
    if (const std::string names = NameHolder(address); !names.empty())
    {
        X509_EXTENSION* const extension =
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, names.c_str());
        X509_add_ext(made.get(), extension, -1);
        X509_EXTENSION_free(extension);
    }
    X509_sign(made.get(), key.get(), EVP_sha256());
    const Memory memory(BIO_new(BIO_s_mem()), &BIO_free);
    PEM_write_bio_PrivateKey(memory.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    PEM_write_bio_X509(memory.get(), made.get());
    char* data = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &data);
    return {data, static_cast<size_t>(size)};
}

/// The one that is kept in the file, as long as it is good, or a new one.
std::string Keep(const std::filesystem::path& file, const std::string& address)
{
    const std::string known = file.empty() ? "" : Engine::Files::Read(file).value_or("");
    if (Holds(known, address))
    {
        return known;
    }
    std::string made = Make(address);
    if (!file.empty() && !ServerFolder::WriteSecret(file, made))
    {
        throw std::runtime_error("cannot write " + file.string());
    }
    return made;
}

/// Only the one: it needs no date and nobody who vouches for it.
int IsKnown(X509_STORE_CTX* shown, void* known)
{
    const bool isKnown = X509_cmp(X509_STORE_CTX_get0_cert(shown), static_cast<X509*>(known)) == 0;
    X509_STORE_CTX_set_error(shown, isKnown ? X509_V_OK : X509_V_ERR_CERT_REJECTED);
    return isKnown ? 1 : 0;
}

/// Whoever has an address of IPv6 has all that begin like it.
std::string FindHome(int socket)
{
    asio::ip::tcp::endpoint peer;
    auto size = static_cast<socklen_t>(peer.capacity());
    if (getpeername(socket, peer.data(), &size) != 0)
    {
        return "";
    }
    const asio::ip::address address = peer.address();
    if (!address.is_v6() || address.to_v6().is_v4_mapped())
    {
        return address.to_string();
    }
    const auto bytes = address.to_v6().to_bytes();
    return {bytes.begin(), bytes.begin() + 8};
}

} // namespace

Door::Door(const std::string& address, const std::filesystem::path& folder)
    : context(std::make_unique<asio::ssl::context>(asio::ssl::context::tlsv13_server))
{
    // One for each address: friends have it in their settings, and this machine may play alone meanwhile.
    const auto file = [&folder](const std::string& name)
    { return folder.empty() ? folder : folder / Engine::Concat(name, ".pem"); };
    const std::string own = Keep(file("certificate-" + address), address);
    certificate = own.substr(own.find("-----BEGIN CERTIFICATE"));
    clientCertificate = Keep(file("client"), "");
    client = Read(clientCertificate).release();

    SSL_CTX* const tls = context->native_handle();
    context->use_certificate(asio::buffer(own), asio::ssl::context::pem);
    context->use_private_key(asio::buffer(own), asio::ssl::context::pem);
    SSL_CTX_set_verify(tls, SSL_VERIFY_PEER | SSL_VERIFY_FAIL_IF_NO_PEER_CERT, nullptr);
    SSL_CTX_set_cert_verify_callback(tls, &IsKnown, client);
    // Others take the game's thread four times as long, and anybody may ask for them.
    SSL_CTX_set1_groups_list(tls, "X25519:P-256");
    constexpr long longest = 2048; // bytes of what is shown: all of it is read before it is refused
    SSL_CTX_set_max_cert_list(tls, longest);
    const std::string name = "game server"; // or nobody who comes again is greeted in short
    SSL_CTX_set_session_id_context(tls, reinterpret_cast<const unsigned char*>(name.data()),
                                   static_cast<unsigned>(name.size()));
}

Door::~Door()
{
    X509_free(client);
}

Door::Guest::Guest(Door& door, int socket, bool isFriend)
    : door(door), guests(isFriend ? door.friends : door.strangers), home(FindHome(socket))
{
    constexpr size_t most = 100;
    const std::lock_guard lock(door.mutex);
    size_t count = 0;
    for (const auto& [place, sockets] : guests)
    {
        count += sockets.size();
    }
    if (count >= most)
    {
        static constexpr size_t household = 4; // may come at once without being more than others
        const auto rank = [](const Guests::value_type& place)
        { return std::pair(std::max(place.second.size(), household), -place.second.begin()->first); };
        const auto fullest = std::ranges::max_element(guests, {}, rank);
        auto& sockets = fullest->second;
        shutdown(sockets.begin()->second, SHUT_RDWR); // its thread or handler does the rest
        sockets.erase(sockets.begin());
        sockets.empty() ? void(guests.erase(fullest)) : void();
    }
    number = ++door.lastGuest;
    guests[home][number] = socket;
}

Door::Guest::~Guest()
{
    const std::lock_guard lock(door.mutex);
    const auto place = guests.find(home);
    if (place != guests.end())
    {
        place->second.erase(number);
        place->second.empty() ? void(guests.erase(place)) : void();
    }
}

} // namespace Tools
