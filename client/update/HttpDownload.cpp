/*
 * Fetches one address at a time on a background thread and appends what arrives to a file, from
 * the size that file already has. Each start makes a run with its own address, path and stop flag;
 * the counters, the events and the turn lock sit in a state that the worker shares, so both
 * outlive the downloader if need be. A worker takes the turn, opens the file, asks for the length,
 * and requests a body only if bytes are missing. The outcome travels back as an optional text,
 * which decides whether and how the completion event is raised.
 */
#include "client/update/HttpDownload.h"
#include "client/update/PartialFile.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/HttpTransfer.h"

namespace HttpDownloadManagement
{

using Engine::HttpReply;
using Engine::HttpRequest;
using Engine::HttpTransfer;

namespace
{

bool IsGood(const HttpReply& reply)
{
    return reply.status >= 200 && reply.status < 300;
}

} // namespace

/// One file. It is stopped by a flag of its own: the next run must not take the stop back.
struct HttpDownload::Run
{
    std::string url;
    std::filesystem::path path;
    std::atomic<bool> isStopped = false;

    void Stop()
    {
        // Under this lock a stop either finds the transfer and aborts it, or sets the flag before
        // Send looks at it. Without it, a transfer could slip in between and run on.
        const std::lock_guard lock(mutex);
        isStopped = true;
        if (transfer)
        {
            transfer->Abort();
        }
    }

    HttpReply Send(HttpRequest request)
    {
        const auto sent = std::make_shared<HttpTransfer>();
        sent->request = std::move(request);
        {
            const std::lock_guard lock(mutex);
            if (isStopped)
            {
                return {.error = "stopped"};
            }
            transfer = sent;
        }
        HttpTransfer::Run(sent);
        const std::lock_guard lock(mutex);
        // From here on a stop has nothing to abort; it only leaves the flag for the next Send.
        transfer = nullptr;
        return std::move(sent->reply);
    }

private:
    std::mutex mutex;
    std::shared_ptr<HttpTransfer> transfer;
};

struct HttpDownload::State
{
    Client::WorkerEvent<const HttpDownloadEventArg&> progressChanged;
    Client::WorkerEvent<const HttpCompleteEventArg&> complete;
    std::atomic<float> progress = 0;
    std::atomic<bool> isDone = false;
    std::atomic<int64_t> totalLength = 0;
    std::atomic<int64_t> received = 0;
    std::mutex turn; // held while a run has its file open: a stopped one closes it before the next one looks

    void Work(Run& run)
    {
        std::optional<std::string> error;
        {
            // A run that was stopped while it waited here never opens its file.
            const std::lock_guard lock(turn);
            if (!run.isStopped)
            {
                error = Fetch(run);
            }
        }
        // An empty text is a value too, so success is reported as well; only nullopt keeps silent.
        // The turn has been given back by now, so a run that a handler starts need not wait for
        // that handler to return.
        if (error)
        {
            complete({*error});
        }
    }

private:
    void End()
    {
        progress = 1;
        isDone = true;
    }

    /// Why the file is not complete, or an empty text; nothing when the run was stopped.
    std::optional<std::string> Fetch(Run& run)
    {
        Client::PartialFile file(run.path);
        if (!file.GetError().empty())
        {
            return Engine::Concat(run.path.string(), ": ", file.GetError());
        }
        isDone = false;
        // Refuses the first piece of the body: this request is for the status and the length
        // alone.
        const auto headOnly = [](const HttpReply&, std::string_view) { return false; };
        const HttpReply head = run.Send({.url = run.url, .take = headOnly});
        if (run.isStopped)
        {
            return std::nullopt;
        }
        if (head.status == 0)
        {
            return head.Describe();
        }
        if (!IsGood(head))
        {
            End();
            return Engine::Concat("the server answered ", head.status);
        }
        const std::optional<int64_t> length =
            head.length ? std::optional(static_cast<int64_t>(*head.length)) : std::nullopt;
        totalLength = length.value_or(0);
        // With 1000 bytes on disk and a length of 1000 there is nothing left to ask for; a second
        // request would begin past the end.
        if (length && file.GetSize() >= *length)
        {
            End();
            return "";
        }
        if (!length)
        {
            file.Restart(); // nobody can tell what is missing
        }
        return FetchBody(run, file, length);
    }

    std::optional<std::string> FetchBody(Run& run, Client::PartialFile& file, std::optional<int64_t> length)
    {
        bool isFirst = true;
        const auto take = [&](const HttpReply& reply, std::string_view piece)
        {
            if (run.isStopped || !IsGood(reply))
            {
                return false;
            }
            // Status 206 means that the server kept to the offset. After a 200 with 400 bytes on
            // disk, those 400 are dropped and this piece becomes the file's start. The exchange
            // has to stand first in the condition: it limits the restart to the first piece, or
            // each later one would wipe out those before it.
            if (std::exchange(isFirst, false) && reply.status != 206 && file.GetSize() > 0)
            {
                file.Restart(); // the server sends it all
            }
            if (!file.Write(piece))
            {
                return false;
            }
            received += static_cast<int64_t>(piece.size());
            // Progress goes by the whole file, the count by what came over the network. With a
            // length of 1000, 400 bytes there before and a first piece of 100, this gives 0.5 and
            // 100 received. Without a length it stays 0 until the end.
            progress = length ? static_cast<float>(double(file.GetSize()) / double(*length)) : 0.0f;
            progressChanged({progress, received});
            return true;
        };
        const HttpReply reply =
            run.Send({.url = run.url, .from = static_cast<uint64_t>(file.GetSize()), .take = take});
        // A known length outweighs the reply: the file is complete at that size even if the
        // transfer ended badly or a stop came late. Hence this is tested before the stop flag.
        const bool isComplete = length ? file.GetSize() == *length : reply.IsOk();
        if (isComplete && file.Sync())
        {
            End();
            return "";
        }
        if (run.isStopped)
        {
            return std::nullopt;
        }
        // The file's own error goes first, since a failed write makes the taker refuse and so ends
        // the transfer too.
        std::string error = !file.GetError().empty() ? file.GetError()
                            : reply.status == 0      ? reply.Describe()
                            : !IsGood(reply)         ? Engine::Concat("the server answered ", reply.status)
                            : !reply.error.empty()   ? reply.error
                                                     : "the file has not its length";
        if (length && file.GetSize() > *length)
        {
            file.Restart(); // or the next run would take it for complete
        }
        // A request that got nothing isn't a download that broke.
        Engine::Log::Error(IsGood(reply) ? "Http download error : " + error : error);
        return error;
    }
};

HttpDownload::HttpDownload() : state(std::make_shared<State>())
{
    state->progressChanged = DownloadProgressChanged;
    state->complete = DownloadComplete;
}

HttpDownload::~HttpDownload()
{
    Close();
}

void HttpDownload::Start(const std::string& url, const std::filesystem::path& path)
{
    Close();
    run = std::make_shared<Run>();
    run->url = url;
    run->path = path;
    // The worker holds the state and the run, not this object, which may be gone before the worker
    // ends.
    Engine::Background::RunLong([state = state, run = run] { state->Work(*run); },
                                [run = run] { run->Stop(); });
}

void HttpDownload::Close()
{
    if (run)
    {
        run->Stop();
    }
}

void HttpDownload::CloseAndWait()
{
    Close();
    // The file is closed inside Fetch, before the turn is given back, so getting the lock proves
    // it closed. Progress events are raised with the lock held; a call from there would wait for
    // itself.
    const std::lock_guard lock(state->turn);
}

float HttpDownload::GetProgress() const
{
    return state->progress;
}

bool HttpDownload::IsDone() const
{
    return state->isDone;
}

int64_t HttpDownload::GetTotaltLength() const
{
    return state->totalLength;
}

int64_t HttpDownload::GetBytesReceived() const
{
    return state->received;
}

} // namespace HttpDownloadManagement
