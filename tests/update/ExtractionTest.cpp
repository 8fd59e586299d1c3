/*
 * Tests how an update archive is unpacked in the background. Each test writes an archive to one
 * fixed path, starts the extraction into the target folder and waits for its end, without stepping
 * the world. The handler for the end keeps the outcome and counts the ends, and Run waits on that
 * count. The archives are then bent in various ways, to see what is written, what is refused and
 * how the error is classed.
 */
#include "client/update/Extraction.h"
#include "engine/io/Files.h"
#include "tests/support/Archives.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"
#include "tests/support/TemporaryFolder.h"

#include <atomic>

#include <zip.h>

namespace
{

using Engine::Files;
using UpdateExtraction::ExtractEventArg;
using UpdateExtraction::Extraction;
using UpdateExtraction::ExtractOutcome;

class Unpacking : public Testing::SteppedWorld
{
protected:
    using Entries = std::vector<std::pair<std::string, std::string>>;

    Unpacking()
    {
        extraction.ExtractComplete.Add(
            [this](const ExtractOutcome& result)
            {
                // The outcome is stored before the atomic count goes up, so whoever sees the new
                // count also sees the finished outcome.
                outcome = result;
                ++ends;
            });
    }
    // The members outcome and ends are declared after extraction and so are destroyed before it. A
    // run still going after a failed assertion would write into them, hence the wait here.
    ~Unpacking() override { extraction.CancelAndWait(); }

    // Level 0 stores the data as it is, for tests that look for the bytes in the archive or want
    // files of known size there.
    void Pack(const Entries& entries, int level = 9) const { Testing::WriteArchive(archive, entries, level); }
    ExtractOutcome Run()
    {
        // Taken before the start, as a short run may be over before the wait begins.
        const int before = ends;
        extraction.Start(archive, target);
        EXPECT_TRUE(Testing::StepUntil([] {}, [&] { return ends > before; }));
        return outcome;
    }
    static size_t Count(const std::filesystem::path& path)
    {
        return static_cast<size_t>(std::ranges::count_if(std::filesystem::recursive_directory_iterator(path),
                                                         [](const auto& e) { return e.is_regular_file(); }));
    }

    Testing::TemporaryFolder folder;
    const std::filesystem::path archive = folder / "package.jpg";
    const std::filesystem::path target = folder / "outer/target";
    Extraction extraction;
    ExtractOutcome outcome;
    std::atomic<int> ends = 0;
};

TEST_F(Unpacking, WhatLeadsElsewhereIsLeftOut)
{
    Pack({{"a/b/first", "1"},
          {"../beside", "evil"},
          {"/etc/passwd", "evil"},
          {"a/../../../up", "evil"},
          {"c\\d\\second", "2"},
          {"link", "/etc"}});
    int code = 0;
    zip_t* opened = zip_open(archive.c_str(), 0, &code);
    // Entry 5 is "link". The upper sixteen bits hold the Unix mode, and 0120777 means a symbolic
    // link; without this it would be a plain file with the text "/etc".
    zip_file_set_external_attributes(opened, 5, 0, ZIP_OPSYS_UNIX, 0120777U << 16);
    ASSERT_EQ(zip_close(opened), 0);
    ASSERT_TRUE(Files::Write(target / "a/b/first", "an older one, which was longer"));
    EXPECT_EQ(Run().Error, "");
    EXPECT_EQ(Files::Read(target / "a/b/first"), "1");
    EXPECT_EQ(Files::Read(target / "c/d/second"), "2");
    // Counts from the outermost folder, because "../beside" would land in outer and
    // "a/../../../up" beside the archive. Three are left: first, second and the archive.
    EXPECT_EQ(Count(folder.GetPath()), 3u); // with the archive
    EXPECT_TRUE(HasLogged("../beside leads elsewhere"));
}

TEST_F(Unpacking, DamageIsToldApartFromAFullDisk)
{
    Pack({{"whole", std::string(100'000, 'a')}, {"broken", std::string(100'000, 'b')}}, 0);
    std::string data = Files::Read(archive).value();
    // The name "broken" has a single b, so the first "bbbb" is the start of the stored data. The
    // flip turns one b in its middle into a c, which only the checksum can tell.
    data[data.find("bbbb") + 50'000] ^= 1;
    ASSERT_TRUE(Files::Write(archive, data));
    ASSERT_TRUE(Files::Write(target / "broken", "old"));
    EXPECT_TRUE(Run().IsArchiveDamaged);
    EXPECT_EQ(Files::Read(target / "broken"), "old"); // never half of a file

    for (const char* content : {"", "no archive"})
    {
        ASSERT_TRUE(Files::Write(archive, content));
        EXPECT_TRUE(Run().IsArchiveDamaged);
    }
    // A missing archive is an error, but not damage.
    Files::Delete(archive);
    EXPECT_FALSE(Run().IsArchiveDamaged);
    EXPECT_NE(outcome.Error, "");

    Pack({{"file", "data"}});
    // Here a file stands where the archive needs a folder: the disk is at fault, so the archive
    // must not be blamed.
    ASSERT_TRUE(Files::Write(target / "plain", "a file in the way"));
    Pack({{"plain/below", "data"}});
    EXPECT_NE(Run().Error, "");
    EXPECT_FALSE(outcome.IsArchiveDamaged);
}

TEST_F(Unpacking, ABombIsRefused)
{
    Pack({{"small", "x"}, {"bomb", std::string(1000, 0)}});
    std::string data = Files::Read(archive).value();
    const size_t listed =
        data.rfind("PK\1\2"); // the second entry of the directory: its size stands 24 bytes on
    // The size is stored with its lowest byte first: 10, 10, 0, 0 makes 2570, where the entry
    // really has 1000 bytes. Further down the second byte becomes 0, which leaves 10.
    for (size_t i = 0; i < 4; ++i)
    {
        data[listed + 24 + i] = static_cast<char>(i < 2 ? 10 : 0);
    }
    ASSERT_TRUE(Files::Write(archive, data)); // it says that it is larger than it is
    EXPECT_NE(Run().Error, "");
    EXPECT_FALSE(std::filesystem::exists(target / "bomb"));
    data[listed + 24] = 10;
    data[listed + 25] = 0;
    ASSERT_TRUE(Files::Write(archive, data)); // it says that it is smaller
    EXPECT_NE(Run().Error, "");
    EXPECT_FALSE(std::filesystem::exists(target / "bomb"));
}

TEST_F(Unpacking, PausesBetweenFilesAndEndsOnce)
{
    Entries entries;
    for (int i = 0; i < 20; ++i)
    {
        entries.emplace_back(std::string(1, static_cast<char>('a' + i)), std::string(1000, 'x'));
    }
    Pack(entries, 0);
    std::atomic<bool> isPaused = false;
    float share = 0;
    extraction.ExtractProgressChanged.Add(
        [&](const ExtractEventArg& news)
        {
            share = std::max(share, news.ProgressPercentage);
            // Only the first news of a run pauses it; after Resume the exchange gives true and the
            // run goes on.
            if (!isPaused.exchange(true))
            {
                extraction.Pause();
            }
        });
    extraction.Start(archive, target);
    ASSERT_TRUE(Testing::StepUntil([] {}, [&] { return isPaused.load(); }));
    // A second extraction of the same archive serves as the clock: when it is through, an unpaused
    // first one would have got further than one file.
    Extraction later;
    std::atomic<bool> isLaterDone = false;
    later.ExtractComplete.Add([&](const ExtractOutcome&) { isLaterDone = true; });
    later.Start(archive, folder / "later");
    ASSERT_TRUE(Testing::StepUntil([] {}, [&] { return isLaterDone.load(); })); // as this one would be by now
    EXPECT_EQ(Count(target), 1u);
    EXPECT_EQ(ends, 0);
    extraction.Resume();
    ASSERT_TRUE(Testing::StepUntil([] {}, [&] { return ends == 1; }));
    EXPECT_EQ(Count(target), 20u);
    EXPECT_LE(share, 1);
    EXPECT_GE(share, 0.9f);
    EXPECT_TRUE(
        HasLogged("file \"" + archive.string() + "\" extract to \"" + target.string() + "\" complete"));

    // The handler is still attached, so clearing the flag makes the next run pause at its first
    // news too.
    isPaused = false;
    extraction.Start(archive, target);
    ASSERT_TRUE(Testing::StepUntil([] {}, [&] { return isPaused.load(); }));
    extraction.CancelAndWait(); // lets it out of the pause
    // A cancelled run reports its end like any other, and once.
    ASSERT_TRUE(Testing::StepUntil([] {}, [&] { return ends == 2; }));
    EXPECT_EQ(outcome.Error, "cancelled");
    EXPECT_TRUE(HasLogged(" stop extracting file \"" + archive.string() + "\" "));
    EXPECT_FALSE(HasLogged("cannot unpack")); // what was wanted is no error
}

} // namespace
