#include "tools/server/Door.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/net/Credentials.h"
#include "engine/net/Http.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/HttpServer.h"

#include <openssl/pem.h>

namespace
{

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
        return Http::SendAndWait({.url = server.GetUrl(), .body = std::string(8 << 20, 'x')});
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
