/*
 * Runs the transfers side by side on one thread with a curl multi handle. Other threads only add
 * to `waiting` under the mutex, or set a flag, and then wake the thread; `running` is the thread's
 * own and needs no lock. Each round starts what waits, ends what was aborted, lets curl work, ends
 * what is complete and sleeps until something stirs. Every transfer that was started leaves
 * through End().
 */
#include "engine/net/HttpWorker.h"
#include "engine/core/Guard.h"
#include "engine/net/HttpTransfer.h"

#include <csignal>
#include <curl/curl.h>

namespace Engine
{

HttpWorker& HttpWorker::Get()
{
    static HttpWorker worker;
    return worker;
}

HttpWorker::HttpWorker()
{
    curl_global_init(CURL_GLOBAL_ALL);
    multi = curl_multi_init();
    // Whoever is known already is greeted in short: a new connection is open in a fraction of the time.
    share = curl_share_init();
    // The share has no lock functions, so the handles that use it must stay on this one thread.
    curl_share_setopt(share, CURLSHOPT_SHARE, CURL_LOCK_DATA_SSL_SESSION);
    // Started last, because Run() uses both handles at once.
    thread = std::thread([this] { Run(); });
}

HttpWorker::~HttpWorker()
{
    {
        const std::lock_guard lock(mutex);
        isEnding = true;
    }
    Wake();
    // Run() still closes what is left and needs the multi handle for it, so the cleanup has to
    // wait.
    thread.join();
    curl_multi_cleanup(multi);
    curl_share_cleanup(share);
    curl_global_cleanup();
}

void HttpWorker::Add(std::shared_ptr<HttpTransfer> transfer)
{
    {
        const std::lock_guard lock(mutex);
        waiting.push_back(std::move(transfer));
    }
    Wake();
}

void HttpWorker::Wake()
{
    // curl allows this call from other threads. A wake that comes before the poll makes that poll
    // return at once, so none is lost between the checks and the sleep.
    curl_multi_wakeup(multi);
}

void HttpWorker::Run()
{
    // A server that goes while it is written to is an error like others, not the end of the program.
    sigset_t broken;
    sigemptyset(&broken);
    sigaddset(&broken, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &broken, nullptr);
    for (;;)
    {
        {
            const std::lock_guard lock(mutex);
            if (isEnding)
            {
                break;
            }
        }
        StartWaiting();
        EndAborted();
        int count = 0;
        curl_multi_perform(multi, &count);
        EndDone();
        // The minute is only an upper bound: curl wakes earlier for its sockets and its own
        // timeouts.
        curl_multi_poll(multi, nullptr, 0, 60'000, nullptr);
    }
    // What was added but not yet started is opened as well, so that End() can close it and its
    // `done` is called.
    StartWaiting();
    while (!running.empty())
    {
        End(*running.back(), "the program ends");
    }
}

void HttpWorker::StartWaiting()
{
    std::vector<std::shared_ptr<HttpTransfer>> starting;
    {
        const std::lock_guard lock(mutex);
        // Swapped out, so that Open() runs without the lock and Add() needn't wait for it.
        starting.swap(waiting);
    }
    for (auto& transfer : starting)
    {
        void* const handle = transfer->Open();
        curl_easy_setopt(handle, CURLOPT_SHARE, share);
        curl_multi_add_handle(multi, handle);
        running.push_back(std::move(transfer));
    }
}

void HttpWorker::EndAborted()
{
    // Backwards, because End() erases the entry: when number 1 of 0 to 2 goes, only number 2
    // moves, and that one has been looked at.
    for (size_t i = running.size(); i-- > 0;)
    {
        if (running[i]->isAborted)
        {
            End(*running[i], "aborted");
        }
    }
}

void HttpWorker::EndDone()
{
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi, &left))
    {
        if (message->msg == CURLMSG_DONE)
        {
            // Copied now, since the message is no longer valid once End() removes the handle.
            const CURLcode code = message->data.result;
            HttpTransfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            // A server that isn't content with ours tells it by an alert, which only curl's words name.
            const auto tells = [&](const char* word)
            { return transfer->problem.find(word) != std::string::npos; };
            transfer->reply.isDistrusted =
                code == CURLE_PEER_FAILED_VERIFICATION || (tells("alert") && tells("certificate"));
            End(*transfer, code != CURLE_OK ? curl_easy_strerror(code) : "");
        }
    }
}

void HttpWorker::End(HttpTransfer& transfer, std::string error)
{
    const auto place = std::find_if(running.begin(), running.end(),
                                    [&](const auto& other) { return other.get() == &transfer; });
    // Keeps the transfer alive until Close() has returned, for the list may have been its last
    // owner.
    const auto ended = std::move(*place);
    running.erase(place);
    // The handle has to leave the multi handle before Close() frees it.
    curl_multi_remove_handle(multi, ended->handle);
    Guard("end of a transfer", [&] { ended->Close(std::move(error)); });
}

} // namespace Engine
