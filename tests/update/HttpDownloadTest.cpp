/*
 * Tests a download that goes on with a file left from an earlier try, against a server in the same
 * process. A run asks for the length first and then, if something is lacking, for the body, with a
 * range when part of it is there. Answer notes the ranges and picks the fault by the path; the
 * handler for the end collects the errors, an empty one for success. The threads of the server,
 * the download and the test share these notes under one mutex.
 */
#include "client/update/HttpDownload.h"
#include "client/update/PartialFile.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/HttpServer.h"

namespace
{

using Engine::Concat;
using Engine::Files;
using HttpDownloadManagement::HttpCompleteEventArg;
using HttpDownloadManagement::HttpDownload;
using Tools::HttpServer;

/// A server with one file of ten thousand bytes, which notes the ranges that it is asked for.
class Download : public Testing::SteppedWorld
{
protected:
    Download()
    {
        // Counting numbers instead of one repeated letter, so that a piece written at the wrong
        // place or twice changes the content.
        for (int i = 0; content.size() < 10'000; ++i)
        {
            content += Concat(i, " ");
        }
        content.resize(10'000);
        download.DownloadComplete.Add(
            [this](const HttpCompleteEventArg& result)
            {
                const std::lock_guard lock(mutex);
                results.push_back(result.Error);
            });
    }
    // The handler uses the mutex and the results, so the download has to be over while they still
    // exist.
    ~Download() override { download.CloseAndWait(); }

    HttpServer::Reply Answer(const HttpServer::Request& request)
    {
        const std::lock_guard lock(mutex);
        const auto range = request.headers.find("range");
        ranges += range != request.headers.end() ? range->second + " " : "- ";
        // Works by odd and even, so a test whose path treats the two differently must begin at an
        // even count. A complete file takes a single request and would shift the roles, hence the
        // resets to 0 in the tests.
        const bool isBody = requests++ % 2 == 1; // the first of each two only asks for the length
        HttpServer::Reply reply{.body = content};
        reply.body += isBody && request.path == "/grown" ? "more" : "";
        const bool isHeld = isBody && request.path == "/held"; // half of it comes, and then nothing
        reply.isCut = isHeld || (isBody && request.path.ends_with("/cut"));
        // Such a server sends the file from its beginning although a range was asked for, so the
        // old part must be thrown away and not added to.
        reply.knowsRanges = !request.path.starts_with("/whole");
        reply.hasLength = request.path != "/endless";
        reply.status = request.path == "/missing" ? 404 : isBody && request.path == "/refused" ? 416 : 200;
        reply.isSilent = isHeld || (isBody && request.path == "/silent");
        return reply;
    }
    /// The error of the run, empty when it went well.
    std::string Run(const std::string& path)
    {
        const size_t count = results.size();
        download.Start(server.GetUrl(path), file);
        EXPECT_TRUE(Wait([&] { return results.size() > count; }));
        const std::lock_guard lock(mutex);
        return results.back();
    }
    // Asks the condition under the lock. The mutex is not recursive, so the condition must not
    // lock it itself.
    bool Wait(const std::function<bool()>& isSo)
    {
        const auto ask = [&]
        {
            const std::lock_guard lock(mutex);
            return isSo();
        };
        return Testing::StepUntil([] {}, ask);
    }

    std::mutex mutex;
    std::string content;
    std::string ranges;
    int requests = 0;
    std::vector<std::string> results;
    Testing::TemporaryFolder folder;
    const std::filesystem::path file = folder / "below/file";
    // Server and download come after the members that their callbacks use, and so are destroyed
    // before them.
    HttpServer server{[this](const HttpServer::Request& request) { return Answer(request); }};
    HttpDownload download;
};

TEST_F(Download, GoesOnWithWhatIsThere)
{
    struct Case
    {
        std::string there;
        std::string path;
        bool isGood;
        std::string ranges;
        size_t size;
    };
    // In the ranges "-" is a request without one. Half of what was asked for arrives on the cut
    // paths: 5000 of 10,000, or 3000 of the missing 6000, which makes 7000 with the 4000 there.
    // "of another version" has 18 characters, hence "bytes=18-". Without a length nothing can be
    // continued, so "/endless" starts from scratch. A file that is long enough is left alone, even
    // with 4 bytes too many.
    const Case cases[] = {{"", "/file", true, "- - ", 10'000},
                          {content.substr(0, 4000), "/file", true, "- bytes=4000- ", 10'000},
                          {content, "/file", true, "- ", 10'000},
                          {content + "more", "/file", true, "- ", 10'004},
                          {"", "/cut", false, "- - ", 5000},
                          {content.substr(0, 4000), "/cut", false, "- bytes=4000- ", 7000},
                          {"of another version", "/endless", true, "- - ", 10'000},
                          {"of another version", "/whole", true, "- bytes=18- ", 10'000},
                          {"of another version", "/whole/cut", false, "- bytes=18- ", 5000},
                          {"", "/grown", false, "- - ", 0}, // else it would pass for complete next time
                          {"part", "/missing", false, "- ", 4}};
    for (const Case& each : cases)
    {
        ASSERT_TRUE(Files::Write(file, each.there));
        ranges.clear();
        requests = 0;
        EXPECT_EQ(Run(each.path).empty(), each.isGood) << each.path;
        EXPECT_EQ(ranges, each.ranges);
        const std::string data = Files::Read(file).value();
        EXPECT_EQ(data.size(), each.size) << each.path;
        EXPECT_TRUE(!each.isGood || data.starts_with(content));
    }
    download.Start("http://127.0.0.1:1/nobody", file);
    // Equality also shows that none of the runs above reported its end twice.
    EXPECT_TRUE(Wait([&] { return results.size() == std::size(cases) + 1; }));
    EXPECT_NE(results.back(), "");
}

TEST_F(Download, WhoReadsTheLogSeesWhetherItBrokeOrNeverBegan)
{
    ASSERT_TRUE(Files::Write(file, content.substr(0, 4000)));
    EXPECT_EQ(Run("/refused"), "the server answered 416");
    EXPECT_TRUE(HasLogged("the server answered 416"));
    // This prefix is kept for a body that broke off after it had begun; here the server refused
    // before sending any of it.
    EXPECT_FALSE(HasLogged("Http download error : "));
    EXPECT_EQ(std::filesystem::file_size(file), 4000u) << "for the next try";

    // A server of its own, which the test can take away while a request still hangs on it.
    std::optional<HttpServer> other(std::in_place, [this](const auto& request) { return Answer(request); });
    const size_t count = results.size();
    requests = 0;
    download.Start(other->GetUrl("/silent"), file);
    // The second request is the one for the body, so the download is now waiting for bytes that do
    // not come.
    ASSERT_TRUE(Wait([this] { return requests == 2; }));
    other.reset();
    ASSERT_TRUE(Wait([&] { return results.size() > count; }));
    EXPECT_TRUE(HasLogged(results.back()));
    EXPECT_THAT(results.back(), testing::Not(testing::HasSubstr("answered")));
    EXPECT_FALSE(HasLogged("Http download error : "));

    EXPECT_NE(Run("/cut"), "");
    EXPECT_TRUE(HasLogged("Http download error : " + results.back()));
}

/// An update has hundreds of them.
TEST_F(Download, APartialFileIsClosedByItsOwner)
{
    // Counts the open files of this process. The iterator has the folder itself open, but in each
    // count alike, so the comparison holds.
    const auto countOpen = []
    {
        const std::filesystem::directory_iterator all("/proc/self/fd");
        return std::distance(begin(all), end(all));
    };
    const auto before = countOpen();
    {
        Client::PartialFile partial(file);
        EXPECT_TRUE(partial.Write("piece"));
        EXPECT_GT(countOpen(), before);
    }
    EXPECT_EQ(countOpen(), before);
    EXPECT_EQ(Files::Read(file), "piece");
}

TEST_F(Download, AStoppedOneSaysNothingAndIsTakenUpAgain)
{
    download.Start(server.GetUrl("/held"), file);
    // Half of the body has come and the rest is held back, so the download is stopped in the
    // middle of a transfer.
    ASSERT_TRUE(Wait([this] { return download.GetBytesReceived() == 5000; }));
    download.CloseAndWait();
    EXPECT_EQ(std::filesystem::file_size(file), 5000u);
    download.Start(server.GetUrl("/held"), file);
    // Whether the replaced start still sent a request does not matter to the reply: "/file"
    // answers both kinds alike.
    download.Start(server.GetUrl("/file"), file); // at once: the one before it must not take part any more
    ASSERT_TRUE(Wait([this] { return !results.empty(); }));
    // Time for a late report from one of the stopped downloads, which would be a second entry in
    // the results.
    Step(3);
    EXPECT_THAT(results, testing::ElementsAre(""));
    EXPECT_EQ(Files::Read(file), content);
    // The count includes the 5000 bytes that were in the file already, so it ends at the full
    // size.
    EXPECT_EQ(download.GetBytesReceived(), 10'000) << "something came twice";
    EXPECT_EQ(download.GetProgress(), 1);
}

} // namespace
