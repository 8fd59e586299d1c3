/*
 * Checks the file helpers in IOUtility and the names and folders that ABUtility gives for each
 * platform. The fixture lays out a small tree in a temporary folder, and the tests copy, move,
 * pack, download or list files there. They compare whole folders through List, which puts paths
 * and contents into one string. Downloads run against a small local HTTP server.
 */
#include "client/assets/IOUtility.h"
#include "client/assets/ABManager.h"
#include "client/assets/ABUtility.h"
#include "engine/io/ArchiveReader.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/HttpServer.h"

namespace
{

using namespace Engine;
using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;
using testing::ElementsAre;

class AssetFiles : public Testing::SteppedWorld
{
protected:
    AssetFiles()
    {
        Write("tree/a", "a");
        Write("tree/sub/b", "b");
        Write("tree/sub/deep/c.meta", "c");
    }
    void Write(const std::string& name, std::string_view data)
    {
        EXPECT_TRUE(Files::Write(folder / name, data));
    }
    // A file that is not there reads as "none", so it can be told from an empty one.
    std::string Read(const std::string& name) { return Files::Read(folder / name).value_or("none"); }
    /// All files with their bytes.
    std::string List(const std::string& name)
    {
        std::string all;
        for (const auto& file : IOUtility::GetAllFilesInDirectory(folder / name))
        {
            // Paths are relative to the listed folder, so two trees in different places give the
            // same string if their files are alike.
            all +=
                IOUtility::GetRelativePath(file, folder / name) + "=" + Files::Read(file).value_or("") + " ";
        }
        return all;
    }

    Testing::TemporaryFolder folder;
};

TEST_F(AssetFiles, AreCopiedMovedAndDeletedAsTrees)
{
    EXPECT_EQ(List("tree"), "a=a sub/b=b sub/deep/c.meta=c ");
    // The ending names files to leave out: c.meta is dropped, and two of the three remain.
    EXPECT_EQ(IOUtility::GetAllFilesInDirectory(folder / "tree", ".meta").size(), 2u);
    EXPECT_THAT(IOUtility::GetAllDirectoryPaths(folder / "tree"),
                ElementsAre(folder / "tree/sub", folder / "tree/sub/deep"));

    // Longer than the new content, so any rest of the old bytes would show in the comparison.
    Write("copy/sub/b", "older and longer");
    IOUtility::DirectoryCopy(folder / "tree", folder / "copy", false);
    EXPECT_EQ(List("copy"), List("tree"));
    // The first call passed false too and still replaced sub/b. Now "a" lies in the target folder
    // as well, and the copy throws.
    EXPECT_THROW(IOUtility::DirectoryCopy(folder / "tree", folder / "copy", false), std::runtime_error);
    EXPECT_THROW(IOUtility::DirectoryCopy(folder / "none", folder / "copy", true), std::runtime_error);

    Write("moved/a", "older");
    IOUtility::DirectoryMove(folder / "tree", folder / "moved");
    EXPECT_EQ(List("moved"), List("copy"));
    // The move has taken all files out of the source and has replaced the older "a" in the target.
    EXPECT_EQ(List("tree"), "");

    IOUtility::CopyDirectory(folder / "copy/sub", folder / "flat");
    EXPECT_EQ(List("flat"), "b=b ") << "without the folders below it";
    EXPECT_THROW(IOUtility::CopyDirectory(folder / "none", folder / "flat"), std::runtime_error);

    EXPECT_TRUE(IOUtility::DeleteDiretory(folder / "moved"));
    // Empties the folder but leaves the folder itself.
    EXPECT_TRUE(std::filesystem::is_empty(folder / "moved"));
    // For a folder that does not exist, DeleteDiretory reports success, while DeleteAllFiles
    // reports failure.
    EXPECT_TRUE(IOUtility::DeleteDiretory(folder / "none"));
    EXPECT_FALSE(IOUtility::DeleteAllFiles(folder / "none"));
}

TEST_F(AssetFiles, AreWrittenWholeAndReadWithoutBeingMade)
{
    EXPECT_EQ(IOUtility::GetFileData(folder / "missing"), "");
    EXPECT_FALSE(std::filesystem::exists(folder / "missing"));
    // With false, a file that exists is left as it is, and the result says that nothing was
    // written.
    EXPECT_FALSE(IOUtility::WriteBytesToFile("new", folder / "tree/a", false));
    EXPECT_EQ(Read("tree/a"), "a");
    EXPECT_TRUE(IOUtility::WriteBytesToFile("", folder / "tree/a", true));
    EXPECT_EQ(Read("tree/a"), "");
    EXPECT_TRUE(IOUtility::ReplaceFile(folder / "tree/sub/b", folder / "tree/a"));
    // The source is still there after ReplaceFile, so it copies rather than moves.
    EXPECT_TRUE(IOUtility::IsSameFile(folder / "tree/a", folder / "tree/sub/b"));
    EXPECT_THROW(IOUtility::ReplaceFile(folder / "missing", folder / "tree/a"), std::runtime_error);
    // The target still has its content after the failed replacement, so it is not removed before
    // the source is known to exist.
    EXPECT_EQ(Read("tree/a"), "b");
}

TEST_F(AssetFiles, GoThroughArchives)
{
    // A folder goes in under its own name with everything below it, a single file goes in at the
    // top, and a path that does not exist is passed over. ".jpg" is added to the given name, as
    // the next line shows.
    EXPECT_TRUE(
        IOUtility::CompressZip(folder / "x.zip", {folder / "tree", folder / "tree/a", folder / "none"}));
    EXPECT_TRUE(IOUtility::ExtractZipFile(folder / "x.zip.jpg", folder / "out", true));
    EXPECT_EQ(List("out"), "a=a tree/a=a tree/sub/b=b tree/sub/deep/c.meta=c ");

    EXPECT_TRUE(IOUtility::CompressDiretoryIntoZip(folder / "y.jpg", folder / "tree", 3, "secret"));
    // Without the password the result is false and nothing is thrown, whereas an archive that does
    // not exist throws, as at the end of this test.
    EXPECT_FALSE(IOUtility::ExtractZipFile(folder / "y.jpg", folder / "out2", true));
    EXPECT_TRUE(IOUtility::ExtractZipFile(folder / "y.jpg", folder / "out2", true, "secret"));
    // Unlike CompressZip, this one packs the content of the folder without the folder's own name
    // in front.
    EXPECT_EQ(List("out2"), List("tree"));
    EXPECT_FALSE(IOUtility::ExtractZipFile("", folder / "out3"));
    // The form without the third argument takes the bytes of the archive, not the path to it.
    EXPECT_TRUE(IOUtility::ExtractZipFile(Read("x.zip.jpg"), folder / "out3"));
    EXPECT_EQ(List("out3"), List("out"));
    EXPECT_THROW(IOUtility::ExtractZipFile(folder / "none", folder / "out", true), std::runtime_error);
}

TEST_F(AssetFiles, AreDownloaded)
{
    const Tools::HttpServer server(
        [](const Tools::HttpServer::Request& request) {
            // Every path but "/a" gets a 404, and that reply has a body too, so a failed download
            // has something that could be stored by mistake.
            return Tools::HttpServer::Reply{.status = request.path == "/a" ? 200 : 404, .body = "downloaded"};
        });
    EXPECT_EQ(IOUtility::DownloadData(server.GetUrl("/a")), "downloaded");
    // DownloadData throws when the reply is an error, while DownloadFile returns false.
    EXPECT_THROW(IOUtility::DownloadData(server.GetUrl("/b")), std::runtime_error);
    EXPECT_TRUE(IOUtility::DownloadFile(server.GetUrl("/a"), folder / "new/a"));
    EXPECT_FALSE(IOUtility::DownloadFile(server.GetUrl("/b"), folder / "new/a"));
    EXPECT_EQ(Read("new/a"), "downloaded");
    // Starts as true, so that a callback that is not called fails the test as well.
    bool isOk = true;
    IOUtility::DownloadFileAsync(server.GetUrl("/b"), folder / "new/b",
                                 [&](const HttpReply& reply) { isOk = reply.IsOk(); });
    // The callback is expected only after the world has stepped once.
    Step();
    EXPECT_FALSE(isOk);
    // The body of the failed reply was not saved as a file.
    EXPECT_EQ(Read("new/b"), "none");
}

TEST_F(AssetFiles, HaveTheWorkspacesNames)
{
    // The platform is shared by the whole program, so the old value is kept and put back below.
    const auto platform = std::exchange(Application::platform, Application::Platform::IPhone);
    EXPECT_EQ(ABUtility::GetZipFileName("7"), "patch_ios_7.jpg");
    EXPECT_EQ(Client::ABManager::GetPlatformName(Application::platform), "iOS");
    Application::platform = Application::Platform::Android;
    EXPECT_EQ(ABUtility::GetBundleVersionFileNameForBuildTarget(), "bundle_android.version");
    EXPECT_EQ(ABUtility::GetZipFileName(), "addon_android.jpg");
    EXPECT_EQ(ABUtility::GetHistoryUpdateListJsonFileName("3"), "update_list_android_v3");
    EXPECT_EQ(ABUtility::GetWorkspaceAssetBundlesDiretory(),
              Application::persistentFolder / "AssetBundles/android/AssetBundles");
    EXPECT_EQ(Client::ABManager::GetPlatformName(Application::platform), "Android");
    Application::platform = Application::Platform::MacEditor;
    // The editor has no workspace of its own, and an empty path says so.
    EXPECT_TRUE(ABUtility::GetWorkspaceAssetBundlesDiretory().empty());
    const std::pair<Application::Platform, const char*> names[] = {
        {Application::Platform::Mac, "OSX"},
        {Application::Platform::Windows, "Windows"},
        {Application::Platform::Browser, "WebGL"}};
    for (const auto& [one, name] : names)
    {
        EXPECT_EQ(ABUtility::GetPlatformFromBuildTarget(one), name);
    }
    Application::platform = platform;
    EXPECT_EQ(ABUtility::GetBuildOutputDirectory(), ABUtility::GetWorkspaceAssetBundlesDiretory());
    // The build folders lie beside the data folder, not in it: "game/Assets" leads to
    // "game/AssetBundles". This value is put back as well.
    const auto data = std::exchange(Application::dataFolder, "game/Assets");
    EXPECT_EQ(ABUtility::GetBuildWorkspaceDirectory(), "game/AssetBundles");
    EXPECT_EQ(ABUtility::GetAssetBundleBackUpRootPath(), "game/AssetBundles_Backup");
    Application::dataFolder = data;
    // Letters become small, and "_", "-" and spaces drop out, but the slash between folder and
    // name stays.
    EXPECT_EQ(ABUtility::FormatBundleName("UI/My_Big-Icons 2"), "ui/mybigicons2");

    const auto map = ABUtility::GetFolderMap(folder / "tree");
    // One entry for each folder: the tree itself, sub and deep. Each lists only the files that lie
    // directly in it.
    ASSERT_EQ(map.size(), 3u);
    EXPECT_THAT(map[1].second, ElementsAre(folder / "tree/sub/b"));
    EXPECT_TRUE(map[2].second.empty()); // ".meta" files are no content

    // A leftover that must be gone afterwards, since the target folder may hold only the listed
    // bundles.
    Write("new/old", "x");
    ABUtility::MoveNewestBundlesToDirectory({"a", "sub/b"}, folder / "tree", folder / "new");
    EXPECT_EQ(List("new"), "a=a sub/b=b ") << "only what is listed";
    Write("tree/assetbundlemanifest", "m");
    ABUtility::MoveManifestBundleToDirectory(folder / "tree", folder / "new");
    EXPECT_EQ(Read("new/assetbundlemanifest"), "m");
    ABUtility::DebugLog("bundles", 2);
    EXPECT_TRUE(HasLogged("bundles     2"));
}

} // namespace
