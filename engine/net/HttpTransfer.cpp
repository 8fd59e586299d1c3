/*
 * Carries out one request with a curl handle. Start() passes the transfer to HttpWorker, whose
 * thread calls Open() to set the handle up, lets curl feed headers and body through two callbacks,
 * and calls Close() at the end. The body goes to the request's receiver, into memory or into a
 * side file, which is committed only for a good reply. Close() frees what Open() made and calls
 * `done` last, for from then on other threads may read the reply.
 */
#include "engine/net/HttpTransfer.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/net/Credentials.h"
#include "engine/net/HostAddress.h"
#include "engine/net/HttpWorker.h"

#include <curl/curl.h>
#include <future>

namespace Engine
{

namespace
{

/// Those that no proxy is asked for: what the environment names, and this machine, which a proxy can't reach.
std::string GetDirectHosts()
{
    // The lower-case variable wins even when it is set but empty.
    const char* const small = std::getenv("no_proxy");
    const char* const named = small != nullptr ? small : std::getenv("NO_PROXY");
    const std::string hosts = named != nullptr ? named : "";
    // curl takes "*" as all hosts only when it stands alone, so nothing may be appended to it.
    return hosts == "*" ? hosts : Concat(hosts, ",localhost,127.0.0.0/8,::1,", HostHere());
}

/// Certificates are checked for the host's name all the same.
curl_slist* GetWayHere()
{
    const std::string& host = HostHere();
    if (host.empty())
    {
        return nullptr;
    }
    // An IPv6 address needs brackets, since colons separate the fields of the entry.
    const std::string name = host.find(':') != std::string::npos ? "[" + host + "]" : host;
    return curl_slist_append(nullptr, Concat(name, "::", *ReadAddress(host), ":").c_str());
}

} // namespace

void HttpTransfer::Start(std::shared_ptr<HttpTransfer> transfer)
{
    HttpWorker::Get().Add(std::move(transfer));
}

void HttpTransfer::Run(const std::shared_ptr<HttpTransfer>& transfer)
{
    // The promise lives on this stack, which the wait below keeps in place. On the transfer thread
    // itself this would wait forever.
    std::promise<void> ended;
    transfer->done = [&ended] { ended.set_value(); };
    Start(transfer);
    ended.get_future().wait();
}

void HttpTransfer::Abort()
{
    // Only a mark, set before the wake so that the next round finds it; the transfer thread does
    // the ending, because the handle is in use there.
    isAborted = true;
    HttpWorker::Get().Wake();
}

void* HttpTransfer::Open()
{
    CURL* curl = curl_easy_init();
    handle = curl;
    // Leads HttpWorker::EndDone() from the handle back to the transfer.
    curl_easy_setopt(curl, CURLOPT_PRIVATE, this);
    // Without it curl may use signals for its timeouts, which doesn't go with several threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L); // nobody waits for a name server that doesn't answer
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // What was asked for in secret is not asked again in the open.
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR,
                     request.url.starts_with("https:") ? "https" : "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, request.isRedirected ? 1L : 0L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
    Credentials credentials = Credentials::Get();
    const auto give = [curl](CURLoption option, std::string& text)
    {
        // curl copies the blob, so the local credentials may go when Open() returns. An empty text
        // leaves curl's default as it is.
        curl_blob blob{text.data(), text.size(), CURL_BLOB_COPY};
        text.empty() ? CURLE_OK : curl_easy_setopt(curl, option, &blob);
    };
    give(CURLOPT_CAINFO_BLOB, credentials.authorities); // the system's folder still counts
    give(CURLOPT_SSLCERT_BLOB, credentials.own);
    give(CURLOPT_SSLKEY_BLOB, credentials.own);
    // curl writes into this buffer while the handle lives, so the string must not be resized
    // before Close().
    problem.resize(CURL_ERROR_SIZE);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, problem.data());

    const std::string direct = GetDirectHosts();
    curl_easy_setopt(curl, CURLOPT_NOPROXY, direct.c_str());
    wayHere = GetWayHere();
    curl_easy_setopt(curl, CURLOPT_CONNECT_TO, wayHere);

    // At least one second, because 0 doesn't mean "at once" to curl but its default or no limit. A
    // patience of 0.4 rounds to 0 and becomes 1.
    const long patience = std::max(std::lround(request.patience), 1L);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, patience);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, patience);

    curl_slist* list = curl_slist_append(nullptr, "Expect:"); // or a body waits a second for a go-ahead
    for (const auto& [name, value] : request.headers)
    {
        list = curl_slist_append(list, Concat(name, ": ", value).c_str());
    }
    headerList = list;
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, list);
    // An empty POST comes here too, so that it is sent as one, with a length of 0.
    if (!request.body.empty() || request.method == "POST")
    {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        // curl keeps this pointer and copies nothing: the request's body must stay untouched until
        // the handle is gone.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.data());
    }
    if (!request.method.empty() && request.method != "POST" && request.method != "GET")
    {
        // Changes only the word that is sent: a PUT with a body is set up as a post above and goes
        // out under its own name.
        curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, request.method.c_str());
    }
    if (request.from > 0)
    {
        // 500 gives "500-", from that byte to the end.
        curl_easy_setopt(curl, CURLOPT_RANGE, Concat(request.from, "-").c_str());
    }

    using Callback = size_t (*)(char*, size_t, size_t, void*);
    const Callback onHeader = [](char* data, size_t, size_t size, void* self)
    {
        static_cast<HttpTransfer*>(self)->TakeHeader({data, size});
        return size;
    };
    const Callback onBody = [](char* data, size_t, size_t size, void* self)
    {
        bool isTaken = false; // no exception may pass through curl
        Guard("body of a reply", [&] { isTaken = static_cast<HttpTransfer*>(self)->TakeBody({data, size}); });
        // A count other than the size makes curl end the transfer, which is how a refused piece or
        // an exception stops it.
        return isTaken ? size : size_t(0);
    };
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, onHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, onBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    return curl;
}

void HttpTransfer::TakeHeader(std::string_view line)
{
    if (line.starts_with("HTTP/")) // the next reply, after a redirection
    {
        const auto parts = Split(Trim(line), ' ');
        // "HTTP/1.1 404 Not Found" gives 404; a line without a readable number gives 0, which
        // IsOk() turns down.
        reply.status = parts.size() > 1 ? ParseInt(parts[1]).value_or(0) : 0;
        reply.headers.clear();
        reply.length.reset();
        expected = 0;
        return;
    }
    const size_t colon = line.find(':');
    if (colon == std::string_view::npos)
    {
        return;
    }
    const auto& [name, value] =
        reply.headers.emplace_back(ToLower(Trim(line.substr(0, colon))), Trim(line.substr(colon + 1)));
    if (name == "content-length")
    {
        const auto length = ParseLong(value);
        // A negative or unreadable length counts as unknown, and the progress then stays 0 until
        // the end.
        reply.length = length && *length >= 0 ? std::optional<uint64_t>(*length) : std::nullopt;
        expected = reply.length.value_or(0);
    }
}

bool HttpTransfer::Fail(std::string reason)
{
    reply.error = std::move(reason);
    return false;
}

bool HttpTransfer::TakeBody(std::string_view piece)
{
    received += piece.size();
    if (request.take)
    {
        return request.take(reply, piece) || Fail("ended by its receiver");
    }
    // The page that comes with an error status is kept in memory even when a file was asked for,
    // so it never replaces that file.
    const bool isInMemory = request.file.empty() || !reply.IsOk();
    // Tested before the piece is stored; a body of exactly the limit still passes.
    if (received > (isInMemory ? HttpRequest::MostInMemory : request.mostInFile))
    {
        return Fail("the reply is too long");
    }
    if (isInMemory)
    {
        reply.body += piece;
        return true;
    }
    if (!file)
    {
        // Opened at the first piece, when the status is known. If that fails, the Write() below
        // gives false and GetError() has the reason.
        file.emplace(request.file);
    }
    return file->Write(piece) || Fail(Concat(request.file.string(), ": ", file->GetError()));
}

void HttpTransfer::Close(std::string error)
{
    // A reason from Fail() is kept, since curl would only report that the piece was refused.
    if (reply.error.empty())
    {
        reply.error = std::move(error);
    }
    // IsOk() also demands an empty error, so a transfer that broke off after status 200 is not
    // committed.
    if (!request.file.empty() && !request.take && reply.IsOk())
    {
        if (!file)
        {
            file.emplace(request.file); // an empty one
        }
        if (!file->Commit())
        {
            Fail(Concat(request.file.string(), ": ", file->GetError()));
        }
    }
    // Removes the side file if it wasn't committed, before anybody hears of the end.
    file.reset();
    // The handle goes before the lists, because it still points to them.
    curl_easy_cleanup(handle);
    curl_slist_free_all(static_cast<curl_slist*>(headerList));
    curl_slist_free_all(static_cast<curl_slist*>(wayHere));
    // Taken out before the call, as it may hold this very transfer and would keep it alive for
    // good.
    std::exchange(done, nullptr)();
}

} // namespace Engine
