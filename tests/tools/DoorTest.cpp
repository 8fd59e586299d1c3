#include "tools/server/Door.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/net/Credentials.h"
#include "engine/net/Http.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/HttpServer.h"

#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/ssl.hpp>
#include <asio/write.hpp>
#include <openssl/pem.h>
#include <thread>

namespace
{

using asio::ip::tcp;
using Engine::Credentials;
using Engine::Files;
using Engine::Http;
using Tools::Door;
using Tools::HttpServer;

class Doors : public testing::Test
{
protected:
    ~Doors() override { Credentials::Use({}); }

    const Testing::TemporaryFolder folder;
};

TEST_F(Doors, OnlyWhoHasTheServersCertificateForClientsIsHeard)
{
    Door door("127.0.0.1"), other("127.0.0.1");
    const HttpServer server([](const HttpServer::Request&) { return HttpServer::Reply{.body = "hello"}; },
                            &door);
    const auto ask = [&](const std::string& shown)
    {
        Credentials::Use({.authorities = door.GetCertificate(), .own = shown});
        // So much that it is still on its way while he is refused.
        return Http::SendAndWait({.url = server.GetUrl(), .body = std::string(2 << 20, 'x')});
    };
    for (const std::string& shown : {std::string(), other.GetClientCertificate()})
    {
        for (int i = 0; i < 20; ++i)
        {
            EXPECT_TRUE(ask(shown).isDistrusted) << ask(shown).error; // he learns why, each time
        }
    }
    EXPECT_EQ(server.CountRequests(), 0);
    EXPECT_EQ(ask(door.GetClientCertificate()).body, "hello");
}

/// However many strangers come at once, who is on a slow line has the time to show his.
TEST_F(Doors, LeaveRoomForWhoComesFromElsewhere)
{
    Door door("127.0.0.1");
    const HttpServer server([](const HttpServer::Request&) { return HttpServer::Reply{.body = "hello"}; },
                            &door);
    const std::string url = server.GetUrl("");
    const tcp::endpoint place(
        asio::ip::make_address("127.0.0.1"),
        static_cast<uint16_t>(Engine::ParseInt(url.substr(url.rfind(':') + 1)).value()));
    asio::io_context context;
    asio::ssl::context secret(asio::ssl::context::tls_client);
    secret.use_certificate(asio::buffer(door.GetClientCertificate()), asio::ssl::context::pem);
    secret.use_private_key(asio::buffer(door.GetClientCertificate()), asio::ssl::context::pem);
    asio::ssl::stream<tcp::socket> slow(context, secret);
    slow.next_layer().connect(place);

    constexpr size_t most = 100, more = 50;
    std::deque<tcp::socket> strangers;
    while (strangers.size() < most + more)
    {
        tcp::socket& stranger = strangers.emplace_back(context, tcp::v4());
        stranger.bind({asio::ip::make_address("127.0.0.2"), 0});
        stranger.connect(place);
        stranger.non_blocking(true);
    }
    const auto isGone = [](tcp::socket& stranger)
    {
        std::array<char, 1> nothing;
        std::error_code error;
        stranger.receive(asio::buffer(nothing), 0, error);
        return error && error != asio::error::would_block;
    };
    while (std::ranges::count_if(strangers, isGone) < static_cast<int>(more))
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    slow.handshake(asio::ssl::stream_base::client);
    asio::write(slow, asio::buffer(std::string_view("GET / HTTP/1.1\r\n\r\n")));
    std::string reply;
    std::error_code ended;
    asio::read(slow, asio::dynamic_buffer(reply), ended);
    EXPECT_THAT(reply, testing::EndsWith("hello"));
}

/// Nobody gets in with one until its time has come, as his clock has it.
TEST_F(Doors, KeepTheirCertificatesWhileThoseAreGood)
{
    const auto file = folder / "certificate-127.0.0.1.pem";
    const auto getCertificate = [this] { return Door("127.0.0.1", folder.GetPath()).GetCertificate(); };
    const std::string first = getCertificate();
    const std::string friends = Door("127.0.0.1", folder.GetPath()).GetClientCertificate();
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);
    EXPECT_EQ(std::filesystem::status(folder / "client.pem").permissions(),
              perms::owner_read | perms::owner_write);
    EXPECT_EQ(getCertificate(), first);

    BIO* const keys = BIO_new_file(file.c_str(), "r+"); // made by a clock that was ahead
    EVP_PKEY* const key = PEM_read_bio_PrivateKey(keys, nullptr, nullptr, nullptr);
    X509* const certificate = PEM_read_bio_X509(keys, nullptr, nullptr, nullptr);
    X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
    X509_sign(certificate, key, EVP_sha256());
    BIO_reset(keys);
    PEM_write_bio_PrivateKey(keys, key, nullptr, nullptr, 0, nullptr, nullptr);
    PEM_write_bio_X509(keys, certificate);
    BIO_free(keys);
    X509_free(certificate);
    EVP_PKEY_free(key);
    const std::string second = getCertificate();
    EXPECT_NE(second, first);
    EXPECT_EQ(getCertificate(), second);

    ASSERT_TRUE(Files::Write(file, Files::Read(file)->substr(0, 300)));
    EXPECT_NE(getCertificate(), second);
    EXPECT_EQ(Door("127.0.0.1", folder.GetPath()).GetClientCertificate(), friends);
}

} // namespace
