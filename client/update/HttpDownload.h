#pragma once

#include "client/update/WorkerEvent.h"

namespace HttpDownloadManagement
{

struct HttpDownloadEventArg
{
    float ProgressPercentage = 0; // of the file, 0 to 1
    int64_t BytesReceived = 0;    // by this downloader, over all its runs
};

struct HttpCompleteEventArg
{
    std::string Error; // empty: the file is complete
};

/// Fetches one file after another, each on a thread of its own, and goes on where an earlier try ended: what
/// lies at the path already counts as the file's beginning.
class HttpDownload
{
public:
    HttpDownload();
    HttpDownload(const HttpDownload&) = delete;
    /// Stops, and waits for nobody: it may run inside of its own events.
    ~HttpDownload();

    // Both run on the worker's thread.
    Client::WorkerEvent<const HttpDownloadEventArg&> DownloadProgressChanged;
    /// Once for each run that ends by itself; a run that was closed before its file was complete says
    /// nothing.
    Client::WorkerEvent<const HttpCompleteEventArg&> DownloadComplete;

    void Start(const std::string& url, const std::filesystem::path& path);
    void Close();
    /// The same, and returns once the file is closed. Not from within its events.
    void CloseAndWait();

    float GetProgress() const;
    /// The last run has come to its end; whether with the file, its event says.
    bool IsDone() const;
    /// Of the file on the server, as the last run was told.
    int64_t GetTotaltLength() const;
    int64_t GetBytesReceived() const;

private:
    struct State;
    struct Run;
    std::shared_ptr<State> state;
    std::shared_ptr<Run> run; // the latest
};

} // namespace HttpDownloadManagement
