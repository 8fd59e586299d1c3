/*
 * Checks on a real disk how files are written, listed, deleted and digested. A write has two
 * steps, filling a SideFile and committing it, and the tests look at the target both before and
 * after the commit. Files::Read is the witness: it gives nothing for a missing file or a folder,
 * else the content to compare. A test that needs the disk makes its own temporary folder, so none
 * depends on what another left.
 */
#include "engine/io/Files.h"
#include "engine/core/Log.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/Digest.h"
#include "engine/io/SideFile.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

using namespace Engine;
using testing::ElementsAre;

TEST(Files, AreReplacedWholeOrNotAtAll)
{
    const Testing::TemporaryFolder folder;
    const auto file = folder / "a/b/file";
    EXPECT_EQ(Files::Read(file), std::nullopt);
    // Each open descriptor of the process is an entry in /proc/self/fd. The one that the listing
    // itself needs is counted both times and cancels out.
    const auto countOpen = []
    { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const auto open = countOpen();
    ASSERT_TRUE(Files::Write(file, "a long first content"));
    // Shorter than what it replaces: written over the old bytes without cutting them, it would
    // read "shortg first content".
    ASSERT_TRUE(Files::Write(file, "short"));
    EXPECT_EQ(Files::Read(file), "short");
    {
        // Goes out of scope without Commit: the target must keep "short", no descriptor may stay
        // open and no second file may stay in the folder.
        SideFile broken(file);
        broken.Write("half of it");
    }
    EXPECT_EQ(countOpen(), open);
    EXPECT_EQ(Files::Read(file), "short");
    EXPECT_THAT(Files::FilesIn(folder / "a/b"), ElementsAre(file));
    EXPECT_FALSE(Files::Write(file / "below a file", "x"));
    EXPECT_EQ(Files::Read(folder.GetPath()), std::nullopt); // a folder

    const std::string big(1'000'000, 'x');
    ASSERT_TRUE(Files::Write(file, big));
    EXPECT_EQ(Files::Read(file), big);
}

TEST(Files, ThatCannotBeReadAreNamedInTheLog)
{
    const Testing::TemporaryFolder folder;
    std::string told;
    // The lambda refers to told, so the notice has to be removed before told is gone. EXPECT is
    // used in between because a failed ASSERT would leave the test before that.
    const int notice = Log::OnLine([&told](const Log::Line& line) { told += line.message + "\n"; });
    EXPECT_FALSE(Files::Read(folder.GetPath()));
    EXPECT_THAT(told, testing::HasSubstr("cannot read"));
    EXPECT_FALSE(ArchiveReader::Open(folder / "missing.zip"));
    EXPECT_THAT(told, testing::HasSubstr("missing.zip"));
    Log::RemoveNotice(notice);
}

TEST(Files, WhatIsItsOwnersStaysSo)
{
    const Testing::TemporaryFolder folder;
    const auto file = folder / "file";
    using std::filesystem::perms;
    constexpr perms own = perms::owner_read | perms::owner_write;
    ASSERT_TRUE(Files::Write(file, "old"));
    std::filesystem::permissions(file, own);
    {
        SideFile next(file);
        next.Write("new");
        // Whatever lies in the folder before the commit must already be closed to others, or they
        // could read the new content while it is being written.
        for (const auto& path : Files::FilesIn(folder.GetPath()))
        {
            EXPECT_EQ(std::filesystem::status(path).permissions(), own) << path;
        }
        ASSERT_TRUE(next.Commit());
    }
    EXPECT_EQ(std::filesystem::status(file).permissions(), own);
}

TEST(Files, TwoMayWriteTheSameOneAtOnce)
{
    const Testing::TemporaryFolder folder;
    const auto file = folder / "file";
    // Each side file keeps its own content, so the later commit wins as a whole. "2" is shorter
    // than "the first", which would show a mixture.
    SideFile first(file);
    SideFile second(file);
    EXPECT_TRUE(first.Write("the first"));
    EXPECT_TRUE(second.Write("2"));
    EXPECT_TRUE(first.Commit());
    EXPECT_EQ(Files::Read(file), "the first");
    EXPECT_TRUE(second.Commit());
    EXPECT_EQ(Files::Read(file), "2");
}

TEST(Files, DeletingNeverFollowsLinks)
{
    const Testing::TemporaryFolder folder;
    ASSERT_TRUE(Files::Write(folder / "kept/file", "kept"));
    ASSERT_TRUE(Files::Write(folder / "tree/sub/file", "gone"));
    std::filesystem::create_directory_symlink(folder / "kept", folder / "tree/link");
    // Deeper than the other link, so that a deletion that works its way down through sub meets one
    // as well.
    std::filesystem::create_directory_symlink(folder / "kept", folder / "tree/sub/link");
    EXPECT_THAT(Files::FoldersIn(folder / "tree"), ElementsAre(folder / "tree/sub"));
    EXPECT_TRUE(Files::Empty(folder / "tree"));
    EXPECT_TRUE(std::filesystem::is_empty(folder / "tree"));
    EXPECT_EQ(Files::Read(folder / "kept/file"), "kept");
}

TEST(Files, NamesFromOutsideStayInside)
{
    // Both slashes separate parts. "a/../b" steps back within the folder and gives /f/b, while
    // "a\\..\\..\\b" steps back once too often and gives nothing. "..a" is a plain name, and a
    // name that means the folder itself is refused.
    const std::pair<const char*, const char*> cases[] = {
        {"a/b", "/f/a/b"}, {"a\\b", "/f/a/b"}, {"a/../b", "/f/b"},
        {"..a", "/f/..a"}, {"../b", nullptr},  {"a\\..\\..\\b", nullptr},
        {"/b", nullptr},   {"\\b", nullptr},   {"", nullptr},
        {".", nullptr},
    };
    for (const auto& [name, wanted] : cases)
    {
        const auto path = Files::Inside("/f", name);
        EXPECT_EQ(path ? path->string() : "nothing", wanted != nullptr ? wanted : "nothing") << name;
    }
}

TEST(Digest, OfTextsAndFiles)
{
    const Testing::TemporaryFolder folder;
    EXPECT_EQ(Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    ASSERT_TRUE(Files::Write(folder / "file", "abc"));
    EXPECT_EQ(Md5OfFile(folder / "file"), "900150983cd24fb0d6963f7d28e17f72");
    // An empty text can't be mistaken for a digest, as even empty content has one of 32 digits.
    EXPECT_EQ(Md5OfFile(folder / "missing"), "");
}

} // namespace
