/*
 * Tries the server's TLS door from the client's side: which certificates let a caller in, how a
 * crowd of silent connections is thinned out, and when a stored certificate is kept or replaced.
 * Where a server is needed, a Door is handed to an HttpServer on the loopback, and the test talks
 * to it through Http or through bare asio sockets. The tests of certificates make short-lived
 * Doors and compare the PEM text that these return, partly after the file in the folder has been
 * changed between two of them. Credentials are set for the whole process, so the fixture resets
 * them.
 */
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
#include <openssl/x509_vfy.h>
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
    // What a test has set would otherwise still be shown by the requests of the tests that follow
    // in this process.
    ~Doors() override { Credentials::Use({}); }

    const Testing::TemporaryFolder folder;
};

TEST_F(Doors, OnlyWhoHasTheServersCertificateForClientsIsHeard)
{
    // Both stand for the same address, so the second one's client certificate differs from a good
    // one in nothing but the door that made it.
    Door door("127.0.0.1"), other("127.0.0.1");
    const HttpServer server([](const HttpServer::Request&) { return HttpServer::Reply{.body = "hello"}; },
                            &door);
    const auto ask = [&](const std::string& shown)
    {
        // The server's own certificate is accepted in every call. What varies is what the client
        // shows, so a failure can come from nothing else.
        Credentials::Use({.authorities = door.GetCertificate(), .own = shown});
        // So much that it is still on its way while he is refused.
        return Http::SendAndWait({.url = server.GetUrl(), .body = std::string(2 << 20, 'x')});
    };
    // Repeated, since the refusal races with the two megabytes that are still being written. A
    // single round could pass by luck.
    for (const std::string& shown : {std::string(), other.GetClientCertificate()})
    {
        for (int i = 0; i < 20; ++i)
        {
            EXPECT_TRUE(ask(shown).isDistrusted) << ask(shown).error; // he learns why, each time
        }
    }
    // Counted before the good request below, which does reach the handler.
    EXPECT_EQ(server.CountRequests(), 0);
    EXPECT_EQ(ask(door.GetClientCertificate()).body, "hello");
}

// With true each stranger has an address of his own, with false all of them share 127.0.1.1.
class CrowdedDoor : public Doors, public testing::WithParamInterface<bool>
{
};
INSTANTIATE_TEST_SUITE_P(FromOnePlaceOrFromMany, CrowdedDoor, testing::Bool());

/// However many strangers come at once, who is on a slow line has the time to show his.
TEST_P(CrowdedDoor, LeavesRoomForWhoComesFromElsewhere)
{
    Door door("127.0.0.1");
    const HttpServer server([](const HttpServer::Request&) { return HttpServer::Reply{.body = "hello"}; },
                            &door);
    const std::string url = server.GetUrl("");
    // GetUrl("") ends with the port, so the digits after the last colon are all that has to be
    // parsed.
    const tcp::endpoint place(
        asio::ip::make_address("127.0.0.1"),
        static_cast<uint16_t>(Engine::ParseInt(url.substr(url.rfind(':') + 1)).value()));
    asio::io_context context;
    asio::ssl::context secret(asio::ssl::context::tls_client);
    // One PEM text holds the certificate and its key. Each of the two calls picks its own block
    // from it.
    secret.use_certificate(asio::buffer(door.GetClientCertificate()), asio::ssl::context::pem);
    secret.use_private_key(asio::buffer(door.GetClientCertificate()), asio::ssl::context::pem);
    asio::ssl::stream<tcp::socket> slow(context, secret);
    tcp::socket neighbour(context); // behind the same router

    constexpr size_t most = 100, more = 50;
    // The sockets must stay open until the end, since a closed one would make room by itself. A
    // deque also leaves them where they are while it grows.
    std::deque<tcp::socket> strangers;
    while (strangers.size() < most + more)
    {
        // True in one round only. With many places the slow one comes when 100 strangers are
        // already there, with one place he comes first and all 150 follow him.
        if (strangers.size() == (GetParam() ? most : 0))
        {
            slow.next_layer().connect(place);
            neighbour.connect(place);
        }
        const size_t home = GetParam() ? strangers.size() : 0;
        tcp::socket& stranger = strangers.emplace_back(context, tcp::v4());
        stranger.bind({asio::ip::make_address("127.0.1." + std::to_string(home + 1)), 0});
        stranger.connect(place);
        stranger.non_blocking(true);
    }
    // A connection that is still open has nothing to read and reports would_block, as it was made
    // non-blocking above. An end of file or a reset means that the server has dropped it.
    const auto isGone = [](tcp::socket& stranger)
    {
        std::array<char, 1> nothing;
        std::error_code error;
        stranger.receive(asio::buffer(nothing), 0, error);
        return error && error != asio::error::would_block;
    };
    // Of the 150 strangers at least 50 have to be gone before the slow one says a word, so that
    // his handshake falls into the time after the crowd was thinned.
    while (std::ranges::count_if(strangers, isGone) < static_cast<int>(more))
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    // Throws when the server has dropped him as well, which fails the test.
    slow.handshake(asio::ssl::stream_base::client);
    asio::write(slow, asio::buffer(std::string_view("GET / HTTP/1.1\r\n\r\n")));
    std::string reply;
    std::error_code ended;
    // Reads until the server hangs up. That is reported as an error, so it goes into a variable
    // instead of being thrown.
    asio::read(slow, asio::dynamic_buffer(reply), ended);
    EXPECT_THAT(reply, testing::EndsWith("hello"));
}

/// Gives the certificate in the file another time, and returns it.
std::string Date(const std::filesystem::path& file, int begin, int end)
{
    // The key has to come before the certificate in the file: a PEM reader skips foreign blocks
    // until it finds its own, and both read on from the same position.
    BIO* keys = BIO_new_file(file.c_str(), "r");
    EVP_PKEY* const key = PEM_read_bio_PrivateKey(keys, nullptr, nullptr, nullptr);
    X509* const certificate = PEM_read_bio_X509(keys, nullptr, nullptr, nullptr);
    // Without a given time the days are counted from now. A negative number lies in the past.
    X509_time_adj_ex(X509_getm_notBefore(certificate), begin, 0, nullptr);
    X509_time_adj_ex(X509_getm_notAfter(certificate), end, 0, nullptr);
    // The signature covers the dates, so it has to be made anew with the certificate's own key
    // after they have changed.
    X509_sign(certificate, key, EVP_sha256());
    BIO_free(keys);
    keys = BIO_new_file(file.c_str(), "w");
    PEM_write_bio_PrivateKey(keys, key, nullptr, nullptr, 0, nullptr, nullptr);
    PEM_write_bio_X509(keys, certificate);
    BIO_free(keys);
    X509_free(certificate);
    EVP_PKEY_free(key);
    const std::string text = Files::Read(file).value();
    // Leaves out the key in front, so that the result can be compared with what GetCertificate
    // returns.
    return text.substr(text.find("-----BEGIN CERTIFICATE"));
}

/// A friend's clock may be years off, and his settings file is as good next year.
TEST_F(Doors, AreOpenWhateverTheClockSays)
{
    const std::string made = Door("127.0.0.1").GetCertificate();
    // The BIO reads straight from the string without copying it, so the string must outlive it.
    BIO* const text = BIO_new_mem_buf(made.data(), static_cast<int>(made.size()));
    X509* const certificate = PEM_read_bio_X509(text, nullptr, nullptr, nullptr);
    X509_VERIFY_PARAM* const clock = X509_VERIFY_PARAM_new();
    constexpr time_t year = 365 * 24 * 3600;
    // A second after the beginning of 1970, now, and 36,500 days from now. The last one is beyond
    // what 32 signed bits can hold.
    for (const time_t now : {time_t(1), std::time(nullptr), std::time(nullptr) + 100 * year})
    {
        X509_VERIFY_PARAM_set_time(clock, now);
        // Zero means that the time lies between both dates. Too early gives a negative number, too
        // late a positive one.
        EXPECT_EQ(
            X509_cmp_timeframe(clock, X509_get0_notBefore(certificate), X509_get0_notAfter(certificate)), 0)
            << now;
    }
    X509_VERIFY_PARAM_free(clock);
    X509_free(certificate);
    BIO_free(text);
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

    // The first has 365 days left but begins only now, and is replaced. The second began long ago
    // and has 65 days left, which is enough. The third has 20 left, which is too few.
    const struct
    {
        int begin, end; // in days from now
        bool isKept;
    } cases[] = {{0, 365, false}, // made by a clock that was ahead
                 {-300, 65, true},
                 {-345, 20, false}};
    for (const auto& [begin, end, isKept] : cases)
    {
        const std::string dated = Date(file, begin, end);
        const std::string next = getCertificate();
        EXPECT_EQ(next == dated, isKept) << begin;
        // What has been made in place of a bad one must itself be good enough to be kept by the
        // next Door.
        EXPECT_EQ(getCertificate(), next);
    }
    const std::string second = getCertificate();

    // A file that breaks off must lead to a new certificate and not to a failure. The clients'
    // certificate has its own file, so what friends hold stays good.
    ASSERT_TRUE(Files::Write(file, Files::Read(file)->substr(0, 300)));
    EXPECT_NE(getCertificate(), second);
    EXPECT_EQ(Door("127.0.0.1", folder.GetPath()).GetClientCertificate(), friends);
}

} // namespace
