/*
 * Runs the HTTP client against a small local server whose path decides what goes wrong or right.
 * Send hands its result to a callback during a later Step, while SendAndWait returns the reply
 * itself. Credentials, HostHere and the proxy variables belong to the whole process and not to the
 * fixture, so a test that sets them also puts them back at its end, or the next test would inherit
 * them.
 */
#include "engine/net/Http.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/net/Credentials.h"
#include "engine/net/HostAddress.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/Door.h"
#include "tools/server/HttpServer.h"

#include <future>

namespace
{

using namespace Engine;
using namespace std::string_literals;
using Tools::HttpServer;

class HttpClient : public Testing::SteppedWorld
{
protected:
    // Header names arrive in lower case: the client sends X-Kind and this looks up x-kind. A
    // request for /echo without that header would throw at headers.at.
    static HttpServer::Reply Answer(const HttpServer::Request& request)
    {
        const std::string& path = request.path;
        // /file has 200,000 + 3 = 200,003 bytes, and its "end" shows whether the tail arrived.
        // /long has 65 << 20 = 68,157,440 bytes. /huge announces 3,000,000,000 bytes, more than a
        // signed 32-bit number holds, but sends one; hasLength is off there because the header is
        // written by hand.
        return path == "/echo"
                   ? HttpServer::Reply{.body = request.method + " " + request.body,
                                       .headers = "X-Kind: " + request.headers.at("x-kind") + "\r\n",
                                       .reason = ""}
               : path == "/file"   ? HttpServer::Reply{.body = std::string(200'000, 'x') + "end"}
               : path == "/cut"    ? HttpServer::Reply{.body = std::string(200'000, 'x'), .isCut = true}
               : path == "/long"   ? HttpServer::Reply{.body = std::string(65 << 20, 'x')}
               : path == "/huge"   ? HttpServer::Reply{.body = "x",
                                                       .headers = "Content-Length: 3000000000\r\n",
                                                       .hasLength = false}
               : path == "/silent" ? HttpServer::Reply{.isSilent = true}
               : path == "/moved"  ? HttpServer::Reply{.status = 302, .headers = "Location: /file\r\n"}
               : path == "/away"
                   ? HttpServer::Reply{.status = 302, .body = "elsewhere", .headers = "Location: /open\r\n"}
               : path == "/open" ? HttpServer::Reply{.body = std::string(200'000, 'x'), .hasLength = false}
                                 : HttpServer::Reply{.status = 404, .body = "nothing here"};
    }

    HttpServer server{&Answer};
    Testing::TemporaryFolder folder;
};

TEST_F(HttpClient, DeliversOnALaterFrameInTheOrderOfTheRequests)
{
    std::vector<std::string> replies;
    // Twelve characters are enough to tell the replies apart: "nothing here" fits exactly. A reply
    // without the x-kind header adds nothing at the end.
    const auto keep = [&replies](const HttpReply& reply)
    { replies.push_back(Concat(reply.status, " ", reply.body.substr(0, 12), reply.GetHeader("x-kind"))); };
    // The redirect to /file is followed, so the status seen is 200 and not 302. This is the
    // largest of the three replies, yet it must still be delivered first.
    const auto big = Http::Send({.url = server.GetUrl("/moved")}, keep);
    // The s suffix keeps the zero byte, which would otherwise end the text after "h". A body
    // without a stated method goes out as POST.
    Http::Send({.url = server.GetUrl("/echo"), .headers = {{"X-Kind", "!"}}, .body = "h\0llo"s}, keep);
    Http::Send({.url = server.GetUrl("/nowhere")}, keep);
    // Send itself must not call back, even if a reply is there already.
    EXPECT_TRUE(replies.empty());
    Step();
    EXPECT_THAT(replies, testing::ElementsAre("200 xxxxxxxxxxxx", "200 POST h\0llo!"s, "404 nothing here"));
    EXPECT_TRUE(big->IsDone());
    EXPECT_EQ(big->GetReceived(), 200'003u);
    EXPECT_TRUE(big->GetReply().IsOk());
}

TEST_F(HttpClient, ADownloadReplacesTheFileOnlyWhenComplete)
{
    const auto file = folder / "sub/file";
    ASSERT_TRUE(Files::Write(file, "old"));
    // Two ways to fail: /cut breaks off after 200,000 bytes, and /nowhere arrives complete but
    // with status 404. Neither may touch the old content.
    EXPECT_FALSE(Http::SendAndWait({.url = server.GetUrl("/cut"), .file = file}).IsOk());
    EXPECT_FALSE(Http::SendAndWait({.url = server.GetUrl("/nowhere"), .file = file}).IsOk());
    EXPECT_EQ(Files::Read(file), "old");
    // The folder holds the old file alone, so a failed download leaves no partial file beside it.
    EXPECT_THAT(Files::FilesIn(file.parent_path()), testing::ElementsAre(file));
    EXPECT_TRUE(Http::SendAndWait({.url = server.GetUrl("/file"), .file = file}).IsOk());
    EXPECT_EQ(Files::Read(file)->size(), 200'003u);
    // A regular file can't serve as a folder, so the target can't be created and the reply must
    // carry an error.
    EXPECT_NE(Http::SendAndWait({.url = server.GetUrl("/file"), .file = file / "below a file"}).error, "");
}

TEST_F(HttpClient, GoesOnWhereAnEarlierTransferEnded)
{
    // Bytes 200,000 to 200,002 are left, which is "end". Status 206 shows that the server sent a
    // part and not the whole again.
    const auto reply = Http::SendAndWait({.url = server.GetUrl("/file"), .from = 200'000});
    EXPECT_EQ(reply.status, 206);
    EXPECT_EQ(reply.body, "end");

    std::string taken;
    const auto take = [&taken](const HttpReply& head, std::string_view piece)
    {
        // The length is known before the body is complete. Only the first character is compared,
        // because the size of a piece depends on the network.
        taken = Concat(head.status, " ", *head.length, " ", piece.substr(0, 1));
        // False ends the transfer, which then counts as failed, with an error of its own.
        return false;
    };
    EXPECT_EQ(Http::SendAndWait({.url = server.GetUrl("/file"), .take = take}).error,
              "ended by its receiver");
    EXPECT_EQ(taken, "200 200003 x");
}

TEST_F(HttpClient, KnowsItsProgressByTheLengthAlone)
{
    // The redirect from /away has a body of 9 bytes with a length, but /open gives none: progress
    // must stay 0 and not be reckoned by the redirect's length. For /huge, 1 byte of 3,000,000,000
    // gives 1 / 3e9.
    for (const auto& [path, wanted] : {std::pair("/away", 0.0f), {"/huge", 1 / 3e9f}})
    {
        // The receiver may run before Send has returned the operation. It waits on the future
        // until set_value below provides it; a plain variable could still be empty then.
        std::promise<std::shared_ptr<HttpOperation>> started;
        const auto operation = started.get_future().share();
        // No progress is negative, so -1 would show that the receiver was never called.
        float progress = -1;
        const auto take = [&](const HttpReply&, std::string_view)
        {
            progress = operation.get()->GetProgress();
            return true;
        };
        started.set_value(Http::Send({.url = server.GetUrl(path), .take = take}));
        Step();
        EXPECT_FLOAT_EQ(progress, wanted) << path;
    }
}

TEST_F(HttpClient, FailsWithAReason)
{
    // The text is libcurl's own for an operation that timed out.
    EXPECT_EQ(Http::SendAndWait({.url = server.GetUrl("/silent"), .patience = 1}).error,
              "Timeout was reached");
    EXPECT_NE(Http::SendAndWait({.url = "http://127.0.0.1:1/"}).error, "");
    // libcurl can read local files by itself, so this scheme has to be refused by the client.
    EXPECT_NE(Http::SendAndWait({.url = "file:///etc/hostname"}).error, "");
    EXPECT_NE(Http::SendAndWait({.url = ""}).error, "");

    EXPECT_EQ(Http::SendAndWait({.url = server.GetUrl("/long")}).error, "the reply is too long");
    // The limit for a file is set per request: 1 << 20 = 1,048,576 bytes, against the 68,157,440
    // that come.
    EXPECT_EQ(
        Http::SendAndWait({.url = server.GetUrl("/long"), .file = folder / "long", .mostInFile = 1 << 20})
            .error,
        "the reply is too long");
    EXPECT_FALSE(std::filesystem::exists(folder / "long"));

    // The server never answers here, so only Abort can end the operation. The reply is looked at
    // after a Step.
    const auto operation = Http::Send({.url = server.GetUrl("/silent")});
    operation->Abort();
    Step();
    EXPECT_EQ(operation->GetReply().error, "aborted");

    bool isCalled = false;
    // The world goes away while this request is open. Its callback must not run then, since what
    // it refers to may be gone.
    Http::Send({.url = server.GetUrl("/silent")}, [&isCalled](const HttpReply&) { isCalled = true; });
    world.reset(); // does not wait for the server
    EXPECT_FALSE(isCalled);
}

TEST_F(HttpClient, TalksOnlyToServersWithATrustedCertificate)
{
    // Both doors carry the same address, so only their certificates tell the two servers apart.
    Tools::Door door("127.0.0.1"), otherDoor("127.0.0.1");
    const HttpServer secure([](const HttpServer::Request&) { return HttpServer::Reply{.body = "secret"}; },
                            &door);
    const HttpServer other([](const HttpServer::Request&) { return HttpServer::Reply{}; }, &otherDoor);
    EXPECT_TRUE(Http::SendAndWait({.url = secure.GetUrl()}).isDistrusted);
    Credentials::Use({.authorities = door.GetCertificate(), .own = door.GetClientCertificate()});
    EXPECT_EQ(Http::SendAndWait({.url = secure.GetUrl()}).body, "secret");
    EXPECT_TRUE(Http::SendAndWait({.url = other.GetUrl()}).isDistrusted);
    // The refusal comes before any request is sent: the other server has counted none.
    EXPECT_EQ(other.CountRequests(), 0);
    Credentials::Use({});
}

/// Where a router leads nobody back inside, and no proxy does either.
TEST_F(HttpClient, GoesStraightToAServerThatIsHere)
{
    Tools::Door door("ben.invalid");
    const HttpServer secure([](const HttpServer::Request&) { return HttpServer::Reply{.body = "secret"}; },
                            &door, "ben.invalid");
    Credentials::Use({.authorities = door.GetCertificate(), .own = door.GetClientCertificate()});
    // Nothing listens at this proxy, and names under .invalid never resolve. The secret can
    // therefore only arrive by the direct way that HostHere opens.
    setenv("https_proxy", "http://127.0.0.1:1", 1);
    EXPECT_EQ(Http::SendAndWait({.url = secure.GetUrl()}).body, "");
    HostHere() = "ben.invalid";
    EXPECT_EQ(Http::SendAndWait({.url = secure.GetUrl()}).body, "secret");
    HostHere() = "ann.invalid";
    // The direct way leads ann.invalid to the same server, but its certificate is for ben.invalid.
    // Going straight there doesn't skip the check of the name.
    EXPECT_TRUE(Http::SendAndWait({.url = Replace(secure.GetUrl(), "ben", "ann")}).isDistrusted);
    HostHere() = "";
    unsetenv("https_proxy");
    Credentials::Use({});
}

TEST_F(HttpClient, AsksNoProxyForThisMachine)
{
    const HttpServer proxy([](const HttpServer::Request&) { return HttpServer::Reply{.body = "proxy"}; });
    setenv("http_proxy", proxy.GetUrl().c_str(), 1);
    // With an empty no_proxy the other host is reached through the proxy. When it is listed, or
    // "*" covers everything, the client goes there directly and finds no such host, so the body is
    // empty. This machine is asked directly in all three cases.
    for (const auto& [direct, isOtherDirect] :
         {std::pair("", false), {"elsewhere.invalid", true}, {"*", true}})
    {
        setenv("no_proxy", direct, 1);
        EXPECT_EQ(Http::SendAndWait({.url = server.GetUrl("/nowhere")}).body, "nothing here") << direct;
        // The name localhost must be recognised as well as the number.
        EXPECT_EQ(
            Http::SendAndWait({.url = Replace(server.GetUrl("/nowhere"), "127.0.0.1", "localhost")}).body,
            "nothing here");
        EXPECT_EQ(Http::SendAndWait({.url = "http://elsewhere.invalid/"}).body, isOtherDirect ? "" : "proxy");
    }
    unsetenv("http_proxy");
    unsetenv("no_proxy");
}

} // namespace
