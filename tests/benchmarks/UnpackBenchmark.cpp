/*
 * Compares the client's own extraction of a large archive with the unzip command. Unpack is the
 * loop they share: it makes one Package on first use, empties the target before each run and times
 * the function it was given. Both functions return whether they succeeded, and a failure ends the
 * benchmark with an error.
 */
#include "client/update/Extraction.h"
#include "engine/core/Text.h"
#include "engine/io/ArchiveWriter.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <future>
#include <random>

namespace
{

/// A large update: 500 MB in 2,000 files, half of it pictures and sounds, which cannot be made smaller. On
/// the disk, as on a player's device.
class Package
{
public:
    Package()
    {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        // A fixed seed, so that the package is the same in each run.
        std::minstd_rand random(1);
        std::string noise(1 << 20, '\0');
        std::ranges::generate(noise, [&random] { return static_cast<char>(random() >> 8); });
        Engine::ArchiveWriter writer(file, 1);
        for (size_t i = 0; i < Files; ++i)
        {
            const std::string text = Engine::Concat("vertex ", uint64_t(i), " normal 0.5 0.25\n");
            std::string data(Size, '\0');
            // The start lies below 524,288 and 125,000 bytes are copied, so the copy ends well
            // within the 1,048,576 bytes of noise.
            std::copy_n(noise.begin() + std::ptrdiff_t(random() % (noise.size() / 2)), Size / 2,
                        data.begin());
            // The second half repeats one short line with the file's number in it, which packs
            // well.
            for (size_t place = Size / 2; place < Size; ++place)
            {
                data[place] = text[place % text.size()];
            }
            writer.Add(Engine::Concat("models/", uint64_t(i / 100), "/", uint64_t(i)), std::move(data));
        }
        isReady = writer.Finish();
    }
    ~Package() { std::filesystem::remove_all(folder); }

    static constexpr size_t Files = 2000;
    static constexpr size_t Size = 250'000;
    // Must stay above the two paths below, since members are initialised in the order they are
    // declared.
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "unpack-benchmark";
    const std::filesystem::path file = folder / "package.zip";
    const std::filesystem::path target = folder / "unpacked";
    bool isReady = false;
};

void Unpack(benchmark::State& state, bool (*unpack)(const Package&))
{
    // Static, so both benchmarks unpack the same archive and it is written once.
    static const Package package;
    for (auto _ : state)
    {
        state.PauseTiming();
        std::filesystem::remove_all(package.target);
        state.ResumeTiming();
        if (!package.isReady || !unpack(package))
        {
            state.SkipWithError("it cannot be unpacked");
            return;
        }
    }
    state.SetBytesProcessed(state.iterations() * int64_t(Package::Files * Package::Size));
}

bool ByTheClient(const Package& package)
{
    UpdateExtraction::Extraction extraction;
    std::promise<std::string> ended;
    // Added before Start, so that the end cannot be missed; the future then blocks until the
    // handler has run. An empty error means success.
    extraction.ExtractComplete.Add([&ended](const UpdateExtraction::ExtractOutcome& outcome)
                                   { ended.set_value(outcome.Error); });
    extraction.Start(package.file, package.target);
    return ended.get_future().get().empty();
}

bool ByUnzip(const Package& package)
{
    return std::system(("unzip -q " + package.file.string() + " -d " + package.target.string()).c_str()) == 0;
}

// Real time, because the work of unzip is done in another process, whose time the CPU time of this
// one would not show.
BENCHMARK_CAPTURE(Unpack, Client, &ByTheClient)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Unpack, Unzip, &ByUnzip)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
