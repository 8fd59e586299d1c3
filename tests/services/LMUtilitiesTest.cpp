/*
 * Fetches pictures and user icons from a small local server and checks when a request is made,
 * what is kept on disk and who is called back. The cache lies in a temporary folder, and one
 * handler answers for all addresses with a valid picture or, while isBroken is set, with a page
 * that is none. Each test compares the number of callbacks with the number of requests; a callback
 * without a new request means that the picture came from the cache or from a shared download.
 */
#include "client/services/LMUtilities.h"
#include "client/base/DiskManager.h"
#include "engine/device/Application.h"
#include "engine/graphics/Images.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/Tables.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/HttpServer.h"

using namespace Client;
using Engine::Files;

namespace
{

class LMUtilitiesTest : public Testing::SteppedWorld
{
protected:
    LMUtilitiesTest()
    {
        Engine::Application::persistentFolder = folder.GetPath();
        LMUtilities::AvatarAddress = server.GetUrl("/get_avatar/");
        // The limit of two user icons is low enough for a third user to exceed it.
        Testing::LoadTables({{"global_setting", R"([{"id": "userAvatarBufferMaxCount", "value": 2}])"}});
        picture = *Files::Read(Testing::SourceFolder() / "content/pictures/ui/Numbers.png");
    }

    // Makes a callback that appends what it gets, empty pictures included, so the size of the list
    // counts calls and not successes.
    LMUtilities::Callback Keep()
    {
        return [this](const LMUtilities::Picture& got) { pictures.push_back(got); };
    }

    Testing::TemporaryFolder folder;
    std::string picture;
    // Atomic, because the server may read it on a thread of its own while the test changes it.
    std::atomic<bool> isBroken = false;
    // Declared after the picture and the flag that its handler reads, so it is destroyed before
    // them. The picture is filled in the constructor's body, ahead of any request.
    Tools::HttpServer server{[this](const Tools::HttpServer::Request&) {
        return Tools::HttpServer::Reply{.body = isBroken ? "<html>busy</html>" : picture};
    }};
    std::vector<LMUtilities::Picture> pictures;
};

TEST_F(LMUtilitiesTest, APictureIsFetchedOnce)
{
    const std::string url = server.GetUrl("/news/a.png?size=2");
    isBroken = true;
    LMUtilities::DownloadImage(url, LMUtilities::SaveType::Temp, Keep(), "/news");
    Step(2);
    ASSERT_EQ(pictures.size(), 1u);
    // A failed download still calls back, with an empty picture.
    EXPECT_FALSE(pictures[0]);
    isBroken = false;
    LMUtilities::DownloadImage(url, LMUtilities::SaveType::Temp, Keep(),
                               "/news"); // the error page was not kept
    Step(2);
    LMUtilities::DownloadImage(url, LMUtilities::SaveType::Temp, Keep(), "/news");
    ASSERT_EQ(pictures.size(), 3u); // the last before the call returned
    EXPECT_TRUE(pictures[2]);
    EXPECT_GT(pictures[1]->GetWidth(), 4);
    // One request for the broken answer and one for the good one; the third call was served from
    // disk.
    EXPECT_EQ(server.CountRequests(), 2);
    EXPECT_TRUE(std::filesystem::exists(folder / "TempImage/news/a.png?size=2"));
}

TEST_F(LMUtilitiesTest, AnAddressWithAnotherQueryIsAnotherPicture)
{
    const std::vector<std::string> queries{"",
                                           "?id=1",
                                           "?id=2",
                                           "?of=x/y",
                                           "?signature=" + std::string(600, 'x'),
                                           "?signature=" + std::string(599, 'x') + "y"};
    for (int round = 0; round < 2; ++round)
    {
        for (const std::string& query : queries)
        {
            LMUtilities::DownloadImage(server.GetUrl("/one.png" + query), LMUtilities::SaveType::Temp, Keep(),
                                       "");
        }
        Step(2);
    }
    EXPECT_EQ(pictures.size(), 12u);
    EXPECT_TRUE(std::ranges::all_of(pictures, [](const auto& each) { return bool(each); }));
    // Six addresses, two rounds: the second round adds six callbacks but no request.
    EXPECT_EQ(server.CountRequests(), 6);
    // A slash in the query would name a folder, so it is replaced in the file name.
    EXPECT_TRUE(std::filesystem::exists(folder / "TempImage/one.png?of=x_y"));
}

TEST_F(LMUtilitiesTest, ADownloadIsSharedByAllWhoAskAndEachGetsAPictureOfHisOwn)
{
    for (int i = 0; i < 5; ++i)
    {
        LMUtilities::DownloadImage(server.GetUrl("/a.png"), LMUtilities::SaveType::Temp, Keep(), "");
    }
    Step(2);
    ASSERT_EQ(pictures.size(), 5u);
    EXPECT_EQ(server.CountRequests(), 1);
    EXPECT_TRUE(std::ranges::all_of(pictures, [](const auto& each) { return bool(each); }));
    EXPECT_TRUE(std::filesystem::exists(folder / "TempImage/a.png"));
    // Unloading empties the caller's own handle, and the others keep their pictures, so the five
    // did not share one object.
    LMUtilities::UnloadImage(pictures[0]);
    EXPECT_FALSE(pictures[0]);
    EXPECT_TRUE(pictures[1] && pictures[4]);
}

TEST_F(LMUtilitiesTest, NoAddressLeadsOutOfTheCache)
{
    // These paths end in no usable file name: the parent folder, nothing at all, and the folder
    // itself.
    for (const char* path : {"/..", "/a/", "/."})
    {
        LMUtilities::DownloadImage(server.GetUrl(path), LMUtilities::SaveType::Permanent, Keep(), "");
    }
    // These climb out through the folder argument instead, the last with backslashes, so both
    // kinds of separator count.
    for (const char* folderName : {"/../../elsewhere", "/../Lua/Lua", "\\..\\TemporaryData"})
    {
        LMUtilities::DownloadImage(server.GetUrl("/a.png"), LMUtilities::SaveType::Permanent, Keep(),
                                   folderName);
    }
    // Each refusal still calls back, and does so without a step, before any request could be sent.
    EXPECT_EQ(pictures.size(), 6u);
    EXPECT_EQ(server.CountRequests(), 0);
}

TEST_F(LMUtilitiesTest, WaitersShareOneDownloadAndTheGoneHearNothing)
{
    auto& here = Engine::Node::Create("here");
    auto& gone = Engine::Node::Create("gone");
    LMUtilities::DownloadUserIcon(5, 100, &here, Keep());
    LMUtilities::DownloadUserIcon(5, 100, &gone, Keep());
    LMUtilities::DownloadUserIcon(5, 100, &here, Keep());
    // The owner goes while the download is under way. Its callback is dropped, and the two of the
    // remaining owner are still served.
    gone.Destroy();
    Step(2);
    ASSERT_EQ(pictures.size(), 2u);
    // Unlike pictures from DownloadImage, the icon is one object shared by those who waited for
    // it.
    EXPECT_EQ(pictures[0], pictures[1]);
    EXPECT_EQ(server.CountRequests(), 1);
    // Without an owner the callback has nothing to outlive, and the stored icon is delivered at
    // once.
    LMUtilities::DownloadUserIcon(5, 100, nullptr, Keep());
    EXPECT_EQ(pictures.size(), 3u);

    // A new stamp fetches it again, and an answer that is no picture leaves the old stamp.
    isBroken = true;
    LMUtilities::DownloadUserIcon(5, 200, &here, Keep());
    Step(2);
    // A failed icon calls nobody back, which differs from DownloadImage, where the caller gets an
    // empty picture.
    EXPECT_EQ(pictures.size(), 3u);
    EXPECT_EQ(DiskManager::ReadAvatarDataFromDisk("5").AsInt(), 100);
    isBroken = false;
    for (int user : {5, 6, 7})
    {
        LMUtilities::DownloadUserIcon(user, 200, &here, Keep());
        Step(2);
    }
    EXPECT_EQ(pictures.size(), 6u);
    EXPECT_EQ(DiskManager::ReadAvatarDataFromDisk("bufferCount").AsInt(),
              0); // the third user was one too many
    EXPECT_EQ(DiskManager::ReadAvatarDataFromDisk("todayDownloadCount").AsInt(), 3);
    // The third user's picture was delivered, as the count of six shows, but no file of it stays
    // once the cache is over its limit of two.
    EXPECT_FALSE(std::filesystem::exists(folder / "UserAvatar/7.png"));
}

} // namespace
