/*
 * Writes zip archives into a temporary folder and checks what ArchiveReader makes of them, on disk
 * and in memory. The fixture builds an archive, and the tests open it, extract it into target and
 * compare the files. Besides the plain round trip they cover entry names that lead out of the
 * folder, passwords and damaged content. A failing extraction must return false and leave existing
 * files as they were.
 */
#include "engine/core/Log.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/Files.h"
#include "tests/support/Archives.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"

#include <zip.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

using namespace Engine;

class Archive : public testing::Test
{
protected:
    void Write(const std::vector<std::pair<std::string, std::string>>& entries,
               const std::string& password = {})
    {
        Testing::WriteArchive(file, entries, 9, password);
    }

    // Must be declared first, since the two paths below are built from it.
    Testing::TemporaryFolder folder;
    std::filesystem::path file = folder / "archive.zip";
    std::filesystem::path target = folder / "target";
};

TEST_F(Archive, ComesBackWithItsFolders)
{
    const std::string big(300'000, 'x');
    Write({{"a/b/c", big}, {"empty", ""}, {"d", "d"}});
    auto reader = ArchiveReader::Open(file);
    ASSERT_TRUE(reader && reader->ExtractAll(target));
    EXPECT_EQ(Files::Read(target / "a/b/c"), big);
    EXPECT_EQ(Files::Read(target / "empty"), "");
    // 300,000 equal letters shrink to almost nothing, which shows that the content was compressed
    // and not just stored.
    EXPECT_LT(std::filesystem::file_size(file), 10'000u);

    ASSERT_TRUE(Files::Write(target / "d", "a longer one"));
    // With false, files that exist already are kept. The plain call below overwrites them, using
    // the same reader again.
    ASSERT_TRUE(reader->ExtractAll(target, false));
    EXPECT_EQ(Files::Read(target / "d"), "a longer one");
    ASSERT_TRUE(reader->ExtractAll(target));
    EXPECT_EQ(Files::Read(target / "d"), "d");

    const std::string bytes = *Files::Read(file);
    const auto inMemory = ArchiveReader::OpenMemory(bytes);
    ASSERT_TRUE(inMemory);
    EXPECT_EQ(inMemory->Read(2), "d");
    // Entries are numbered from 0 in the order written, so 3 is one past the last.
    EXPECT_EQ(inMemory->Read(3), std::nullopt);

    Write({});
    EXPECT_TRUE(ArchiveReader::Open(file)->GetEntries().empty());
}

TEST_F(Archive, AnEmptyFolderIsOneToo)
{
    zip_t* made = zip_open(file.c_str(), ZIP_CREATE, nullptr);
    zip_dir_add(made, "a/empty", 0);
    // Would land beside target. It is passed over, and the extraction still succeeds.
    zip_dir_add(made, "../up", 0);
    ASSERT_EQ(zip_close(made), 0);
    ASSERT_TRUE(ArchiveReader::Open(file)->ExtractAll(target));
    EXPECT_TRUE(std::filesystem::is_directory(target / "a/empty"));
    EXPECT_FALSE(std::filesystem::exists(folder / "up"));
}

TEST_F(Archive, EntriesStayInTheFolder)
{
    // Backslashes count as separators: they make the first name an attempt to leave the folder,
    // and the last one a proper a/b. The three names that lead out are skipped without failing the
    // rest.
    Write({{"..\\up", "x"}, {"a/../../up", "x"}, {"/root", "x"}, {"a\\b", "fine"}});
    ASSERT_TRUE(ArchiveReader::Open(file)->ExtractAll(target));
    EXPECT_EQ(Files::Read(target / "a/b"), "fine");
    EXPECT_THAT(Files::FilesIn(folder.GetPath()), testing::ElementsAre(file));
    // FilesIn lists the files directly inside a folder, so a/b does not appear. An empty list
    // means that neither up nor root was moved into target under a shortened name.
    EXPECT_TRUE(Files::FilesIn(target).empty());
}

TEST_F(Archive, OpensWithItsPasswordOnly)
{
    // Made by another program: zip -P secret
    ASSERT_TRUE(Files::Write(file, *Files::Read(Testing::SourceFolder() / "tests/data/password.zip")));
    EXPECT_FALSE(ArchiveReader::Open(file)->ExtractAll(target));
    EXPECT_FALSE(ArchiveReader::Open(file, "wrong")->ExtractAll(target));
    // A failed attempt must not leave a half-decoded file behind.
    EXPECT_TRUE(Files::FilesIn(target / "folder").empty());
    ASSERT_TRUE(ArchiveReader::Open(file, "secret")->ExtractAll(target));
    EXPECT_EQ(Files::Read(target / "folder/note.txt"), "kept from others\n");

    Write({{"own", "content"}}, "secret");
    // Opening works without the password, and only reading the content fails.
    EXPECT_EQ(ArchiveReader::Open(file)->Read(0), std::nullopt);
    EXPECT_EQ(ArchiveReader::Open(file, "secret")->Read(0), "content");
}

TEST_F(Archive, ADamagedEntryLeavesTheFileAsItWas)
{
    Write({{"a", "first content, and no other"}, {"b", "b"}});
    std::string bytes = *Files::Read(file);
    // An entry starts with a header of 30 bytes and its name, here one letter. Byte 40 therefore
    // lies in the content of a, and the archive still opens.
    bytes[40] ^= 0x55;
    ASSERT_TRUE(Files::Write(file, bytes));
    ASSERT_TRUE(Files::Write(target / "a", "old"));
    EXPECT_FALSE(ArchiveReader::Open(file)->ExtractAll(target));
    // The old file survives, so the new content cannot be written over it before it has proved
    // whole.
    EXPECT_EQ(Files::Read(target / "a"), "old");

    std::vector<std::string> told;
    const int notice = Log::OnLine([&told](const Log::Line& line) { told.push_back(line.message); });
    ASSERT_TRUE(Files::Write(file, "no archive"));
    EXPECT_FALSE(ArchiveReader::Open(file));
    EXPECT_FALSE(ArchiveReader::Open(folder / "missing"));
    // The notice refers to the local list and must go before that list does.
    Log::RemoveNotice(notice);
    using testing::HasSubstr;
    // One line for each failure, naming the path concerned.
    EXPECT_THAT(told, testing::ElementsAre(HasSubstr(file.string()), HasSubstr("missing")));
}

} // namespace
