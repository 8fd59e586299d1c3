/*
 * Checks the file that maps asset paths to bundle names: its byte layout, how damaged files are
 * read and how downloaded maps are folded into the main one. ABExtractItemBuilder builds and reads
 * the bytes, and AssetLoader::HandleMappers merges main map, waiting maps and the map in memory.
 * The last test kills a child process in the middle of folding, again and again on the same
 * folder, and checks that no entry has been lost.
 */
#include "client/assets/ABExtractItemBuilder.h"
#include "client/assets/AssetLoader.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{

using namespace Engine;
using Client::ABExtractItemBuilder;
using Client::AssetLoader;
using Map = ABExtractItemBuilder::AssetMapper;
using testing::ElementsAre;
using testing::Pair;

// The map in AssetLoader is static, so it is cleared before and after each test. Otherwise entries
// of one test would turn up in the next.
class AssetMap : public testing::Test
{
protected:
    AssetMap() { AssetLoader::BundleAssetMapper.clear(); }
    ~AssetMap() override { AssetLoader::BundleAssetMapper.clear(); }

    static std::string Build(const Map& map) { return ABExtractItemBuilder::Build(map); }
    Map Read(std::string_view bytes)
    {
        EXPECT_TRUE(Files::Write(folder / "map", bytes));
        return ABExtractItemBuilder::BuildAssetMapper(folder / "map");
    }

    Testing::TemporaryFolder folder;
};

TEST_F(AssetMap, HasTheFormThatThePackagesHave)
{
    using namespace std::string_literals;
    // First the length of the text, 3, then the text "abx", then one record of four 32-bit
    // numbers, low byte first: the key starts at 0 and has length 2, the value starts at 2 and has
    // length 1. The suffix s keeps the zero bytes, at which a plain literal would end.
    EXPECT_EQ(Build({{"ab", "x"}}), "\3\0\0\0abx\0\0\0\0\2\0\0\0\2\0\0\0\1\0\0\0"s);
    EXPECT_EQ(Build({}), "\0\0\0\0"s);
    const Map map{{"é/😀.png", "ü"}, {"plain", "b"}}; // one and two units, two and four bytes
    EXPECT_EQ(Read(Build(map)), map);
}

TEST_F(AssetMap, KeepsTheGoodRecordsOfADamagedFile)
{
    const std::string good = Build({{"a", "1"}, {"b", "2"}, {"c", "3"}});
    // Gives a copy of the good file with the four bytes at a place overwritten.
    const auto with = [&](size_t place, int32_t value)
    {
        std::string changed = good;
        std::memcpy(changed.data() + place, &value, sizeof(value));
        return changed;
    };
    // Where the second record starts: after the length (4 bytes), the text "a1b2c3" (6) and the
    // first record (16), so at 26.
    const auto second = 4 + 6 + 16;
    // Three bytes short, the last record is incomplete and is dropped, while the two before it
    // still count.
    EXPECT_THAT(Read(good.substr(0, good.size() - 3)), ElementsAre(Pair("a", "1"), Pair("b", "2")));
    // Starts before the text, just at its end, far behind it, and so high that adding the length
    // would overflow 32 bits. Only the record concerned may be lost.
    for (const int32_t start : {-1, 6, 100, 0x7fffffff})
    {
        EXPECT_THAT(Read(with(second, start)), ElementsAre(Pair("a", "1"), Pair("c", "3"))) << start;
    }
    // Sets the length of the key to 0: a record without a key is dropped.
    EXPECT_THAT(Read(with(second + 4, 0)), ElementsAre(Pair("a", "1"), Pair("c", "3")));
    // The second key now reads "a" as well, so its value "2" replaces the "1" of the first record.
    EXPECT_THAT(Read(with(second, 0)), ElementsAre(Pair("a", "2"), Pair("c", "3"))); // the later one wins
    for (const int32_t length : {-1, 1000, 0x7fffffff})
    {
        // If the length of the text is wrong, the place of the records is unknown, so nothing can
        // be saved.
        EXPECT_TRUE(Read(with(0, length)).empty()) << length;
    }
    EXPECT_TRUE(ABExtractItemBuilder::BuildAssetMapper(folder / "missing").empty());
}

TEST_F(AssetMap, FoldsDownloadedMapsIntoTheMainOne)
{
    ASSERT_TRUE(Files::Write(folder / "main_map", Build({{"a", "old"}, {"b", "main"}})));
    // Written before "1" on purpose: its entry must win because of the order of the names, not the
    // order of writing.
    ASSERT_TRUE(Files::Write(folder / "maps/2", Build({{"a", "newest"}})));
    ASSERT_TRUE(Files::Write(folder / "maps/1", Build({{"a", "newer"}, {"c", "added"}})));
    ASSERT_TRUE(Files::Write(folder / "maps/3.META", Build({{"d", "read"}})));
    ASSERT_TRUE(Files::Write(folder / "maps/4.meta", Build({{"e", "not read"}})));
    ASSERT_TRUE(Files::Write(folder / "maps/5.part", Build({{"f", "not complete"}})));
    AssetLoader::BundleAssetMapper = {{"z", "earlier"}};
    AssetLoader::HandleMappers(folder.GetPath());
    const Map wanted{{"a", "newest"}, {"b", "main"}, {"c", "added"}, {"d", "read"}, {"z", "earlier"}};
    EXPECT_EQ(AssetLoader::BundleAssetMapper, wanted);
    EXPECT_EQ(ABExtractItemBuilder::BuildAssetMapper(folder / "main_map"), wanted);
    // The maps that were not read are gone as well, not only the ones that were folded in.
    EXPECT_TRUE(std::filesystem::is_empty(folder / "maps"));
}

/// Adds one map after the other and folds it, until the program is killed.
[[noreturn]] void FoldForever(const std::filesystem::path& folder)
{
    AssetLoader::BundleAssetMapper.clear();
    // Folds in what a killed child before this one left behind, so that the size below counts
    // those entries too.
    AssetLoader::HandleMappers(folder);
    // The keys are the numbers from 0 without a gap, so the size of the map is the next free
    // number.
    for (size_t number = AssetLoader::BundleAssetMapper.size();; ++number)
    {
        const std::string name = Concat(uint64_t(number));
        if (!Files::Write(folder / "maps" / name, ABExtractItemBuilder::Build({{name, "bundle"}})))
        {
            // Leaves without running destructors or exit handlers, which in a forked child would
            // clean up things that the parent still uses.
            std::_Exit(1);
        }
        AssetLoader::HandleMappers(folder);
    }
}

TEST_F(AssetMap, LosesNothingWhenTheProgramIsKilled)
{
    size_t known = 0;
    for (int round = 0; round < 12; ++round)
    {
        const pid_t child = fork(); // to start the program anew would take far longer than all that it does
        ASSERT_GE(child, 0);
        if (child == 0)
        {
            FoldForever(folder.GetPath());
        }
        // Until it has got on, then a little longer each time.
        const auto size = [&]
        {
            // The main map does not exist before the first fold, so an error counts as size 0
            // instead of throwing.
            std::error_code code;
            const auto bytes = std::filesystem::file_size(folder / "main_map", code);
            return code ? 0 : bytes;
        };
        // If the child gets stuck, the wait ends here and the check for growth below fails,
        // instead of the test hanging.
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        // An entry with a one-digit key adds 1 + 6 bytes of text and a record of 16, so 23. It
        // takes five of them to grow by more than 100.
        for (const auto before = size();
             size() <= before + 100 && std::chrono::steady_clock::now() < deadline;)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // From 0 to 407 microseconds over the rounds, so that the kill strikes at different points
        // of a fold.
        std::this_thread::sleep_for(std::chrono::microseconds(37 * round));
        kill(child, SIGKILL);
        // The files may be read only when the child is really gone and can write no more.
        waitpid(child, nullptr, 0);

        Map left = ABExtractItemBuilder::BuildAssetMapper(folder / "main_map");
        for (const auto& file : Files::FilesIn(folder / "maps"))
        {
            if (file.extension() != ".part")
            {
                // An entry may be in a waiting map and not yet in the main one, so both together
                // are what is left. A ".part" file was not written to its end and does not count.
                left.merge(ABExtractItemBuilder::BuildAssetMapper(file));
            }
        }
        for (size_t number = 0; number < left.size(); ++number)
        {
            // With n entries, the keys must be exactly 0 to n - 1. A lost entry leaves a gap and
            // shows up here.
            ASSERT_TRUE(left.contains(Concat(uint64_t(number)))) << number << " of " << left.size();
        }
        ASSERT_GT(left.size(), known) << "the program that folds has got nowhere";
        known = left.size();
    }
}

} // namespace
