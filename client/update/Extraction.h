#pragma once

#include "client/update/WorkerEvent.h"

namespace UpdateExtraction
{

struct ExtractEventArg
{
    float ProgressPercentage = 0; // bytes written for each of the archive, 1 at most
};

struct ExtractOutcome
{
    std::string Error;             // empty: every entry is there
    bool IsArchiveDamaged = false; // another try needs another archive
};

/// Unpacks one archive after another into folders, each on a thread of its own. Files that are there are
/// replaced whole; links and entries that would lead out of the folder are left out.
class Extraction
{
public:
    Extraction();
    Extraction(const Extraction&) = delete;
    /// Cancels, and waits for nobody: it may run inside of its own events.
    ~Extraction();

    // Both run on the worker's thread.
    Client::WorkerEvent<const ExtractEventArg&> ExtractProgressChanged;
    /// Once for each run, however it ends.
    Client::WorkerEvent<const ExtractOutcome&> ExtractComplete;

    void Start(const std::filesystem::path& path, const std::filesystem::path& extractPath);
    /// It stops before the next entry.
    void Pause();
    void Resume();
    void CancelExtract();
    /// The same, and returns once nothing more is written. Not from within its events.
    void CancelAndWait();

private:
    struct Run;
    std::shared_ptr<Run> run;
};

} // namespace UpdateExtraction
