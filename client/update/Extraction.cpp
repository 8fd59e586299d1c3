/*
 * Unpacks an archive into a folder on a background thread, with progress, pausing and cancelling.
 * Start makes a Run that the worker and the Extraction both hold, so the work can outlast its
 * owner: the destructor cancels but does not wait. The Run compares the needed space with the free
 * space, writes entry by entry, and reports through complete, also when it was cancelled. A caller
 * steers it through isStopped and the gate, and learns from turn that the writing has ended.
 */
#include "client/update/Extraction.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/DiskSync.h"
#include "engine/io/Files.h"
#include "engine/io/SideFile.h"

#include <atomic>
#include <condition_variable>

namespace UpdateExtraction
{

using Engine::ArchiveReader;
using Engine::Concat;
using Engine::Log;

struct Extraction::Run
{
    Client::WorkerEvent<const ExtractEventArg&> progressChanged;
    Client::WorkerEvent<const ExtractOutcome&> complete;
    std::filesystem::path path;
    std::filesystem::path target;
    std::atomic<bool> isStopped = false;
    std::mutex turn; // held while it writes

    void Work()
    {
        ExtractOutcome outcome{.Error = "cancelled"};
        {
            // When cancelled before this point, nothing is written at all. The lock is released
            // before complete is called, so CancelAndWait does not wait for those handlers.
            const std::lock_guard lock(turn);
            if (!isStopped)
            {
                outcome = Extract();
            }
        }
        if (outcome.Error.empty())
        {
            Log::Info(Concat("file \"", path.string(), "\" extract to \"", target.string(), "\" complete"));
        }
        else if (isStopped) // as somebody wanted
        {
            Log::Info(Concat(" stop extracting file \"", path.string(), "\" "));
        }
        else
        {
            Log::Error(Concat("cannot unpack ", path.string(), ": ", outcome.Error));
        }
        complete(outcome);
    }

    void SetGate(bool open)
    {
        const std::lock_guard lock(mutex);
        isOpen = open;
        changed.notify_all();
    }

private:
    std::mutex mutex;
    std::condition_variable changed;
    bool isOpen = true;
    uint64_t written = 0;
    uint64_t length = 1;

    // Passed between entries only: after a pause the current file is still written to its end.
    void WaitAtGate()
    {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return isOpen; });
    }

    ExtractOutcome Extract()
    {
        Log::Info(Concat(" >>>> Extraction::ExtractZipFile ", path.string()));
        std::error_code code;
        // At least 1, as the progress is divided by it.
        length = std::max<uint64_t>(std::filesystem::file_size(path, code), 1);
        const auto archive = code ? std::nullopt : ArchiveReader::Open(path);
        if (!archive)
        {
            // The second value is true when the file's size could be read and it still does not
            // open; a missing file gives false.
            return {"it is no archive", !code};
        }
        std::filesystem::create_directories(target, code);
        uint64_t needed = 0;
        for (const auto& entry : archive->GetEntries())
        {
            // A sum smaller than before has overflowed. It is held at the maximum, so that the
            // space check below refuses it.
            const uint64_t sum = needed + entry.size;
            needed = sum < needed ? std::numeric_limits<uint64_t>::max() : sum;
        }
        if (const auto space = std::filesystem::space(target, code); code || needed > space.available)
        {
            return {code ? code.message() : std::generic_category().message(ENOSPC)};
        }
        for (size_t i = 0; i < archive->GetEntries().size(); ++i)
        {
            WaitAtGate();
            if (isStopped)
            {
                return {"cancelled"};
            }
            if (auto outcome = ExtractEntry(*archive, i); !outcome.Error.empty())
            {
                return outcome;
            }
        }
        // Whoever notes that all this is installed must not be the only one to outlast a power cut.
        return Engine::SyncDisk(target) ? ExtractOutcome()
                                        : ExtractOutcome{std::generic_category().message(errno)};
    }

    ExtractOutcome ExtractEntry(const ArchiveReader& archive, size_t index)
    {
        const auto& entry = archive.GetEntries()[index];
        if (entry.isFolder)
        {
            return {};
        }
        const auto file = Engine::Files::Inside(target, entry.name);
        // Such an entry counts as done, and the rest is still unpacked.
        if (!file || entry.isLink)
        {
            Log::Error(Concat(path.string(), ": ", entry.name, " leads elsewhere, left out"));
            return {};
        }
        Engine::SideFile output(*file);
        const auto take = [&](std::string_view piece)
        {
            if (isStopped || !output.Write(piece))
            {
                return false;
            }
            written += piece.size();
            // Unpacked bytes are set against the packed size, hence the limit: for a 4 MB archive
            // that holds 6 MB, 2 MB written give 0.5, and from 4 MB on it stays at 1.
            progressChanged({static_cast<float>(std::min(double(written) / double(length), 1.0))});
            return true;
        };
        const bool isWhole = archive.ReadChunks(index, take);
        if (isWhole && output.Commit(false))
        {
            return {};
        }
        // Asked before the other causes, as a stop makes take return false and would else pass for
        // a damaged entry.
        if (isStopped)
        {
            return {"cancelled"};
        }
        return !output.GetError().empty() ? ExtractOutcome{Concat(file->string(), ": ", output.GetError())}
                                          : ExtractOutcome{Concat(entry.name, " is damaged"), true};
    }
};

Extraction::Extraction() = default;

Extraction::~Extraction()
{
    CancelExtract();
}

void Extraction::Start(const std::filesystem::path& path, const std::filesystem::path& extractPath)
{
    run = std::make_shared<Run>();
    run->progressChanged = ExtractProgressChanged;
    run->complete = ExtractComplete;
    run->path = path;
    run->target = extractPath;
    const auto stop = [run = run]
    {
        run->isStopped = true;
        run->SetGate(true);
    };
    Engine::Background::RunLong([run = run] { run->Work(); }, stop);
}

void Extraction::Pause()
{
    if (run)
    {
        run->SetGate(false);
    }
}

void Extraction::Resume()
{
    if (run)
    {
        run->SetGate(true);
    }
}

void Extraction::CancelExtract()
{
    if (run)
    {
        // The flag comes first, then the gate: a paused worker has to be woken, and must find the
        // flag set when it is.
        run->isStopped = true;
        run->SetGate(true);
    }
}

void Extraction::CancelAndWait()
{
    CancelExtract();
    if (run)
    {
        // Got once the worker has left Extract(); one that starts later finds isStopped set. Not
        // to be called from a progress handler, which runs while turn is held.
        const std::lock_guard lock(run->turn);
    }
}

} // namespace UpdateExtraction
