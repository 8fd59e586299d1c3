/*
 * Wraps an HttpTransfer for its callers, either as an operation that ends on the main thread or as
 * a call that blocks. Send() opens a Background ticket, starts the transfer and returns at once;
 * when the transfer thread calls the transfer's `done`, the delivery goes through Background,
 * finishes the operation and then calls the caller's function. Until then the operation reads only
 * the transfer's atomics, because the reply is still being written on the other thread.
 */
#include "engine/net/Http.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/net/HttpTransfer.h"

namespace Engine
{

std::string_view HttpReply::GetHeader(std::string_view name) const
{
    // The comparison is exact, so "Content-Type" finds nothing; of headers that are repeated, the
    // first counts.
    const auto found = std::find_if(headers.begin(), headers.end(),
                                    [name](const auto& header) { return header.first == name; });
    return found != headers.end() ? std::string_view(found->second) : std::string_view();
}

std::string HttpReply::Describe() const
{
    return error.empty() ? Concat("the server answered ", status) : error;
}

void HttpOperation::Abort()
{
    transfer->Abort();
}

float HttpOperation::GetProgress() const
{
    // Read once: the transfer thread sets it back to 0 when a redirection is followed, which could
    // otherwise happen between the test and the division. 512 of 2048 bytes give 0.25.
    const uint64_t expected = transfer->expected;
    return IsDone()       ? 1.0f
           : expected > 0 ? static_cast<float>(double(GetReceived()) / double(expected))
                          : 0.0f;
}

uint64_t HttpOperation::GetReceived() const
{
    return transfer->received;
}

const HttpReply& HttpOperation::GetReply() const
{
    static const HttpReply none;
    return IsDone() ? transfer->reply : none;
}

std::shared_ptr<HttpOperation> Http::Send(HttpRequest request, std::function<void(const HttpReply&)> done)
{
    const auto transfer = std::make_shared<HttpTransfer>();
    transfer->request = std::move(request);
    const auto operation = std::make_shared<HttpOperation>(transfer);
    const auto ticket = Background::Open([transfer] { transfer->Abort(); });
    // The operation and what `done` holds are the main thread's: they travel with the result.
    auto deliver = [operation, transfer, done = std::move(done)]
    {
        // Comes first, so that `done` already finds the operation finished and its reply readable.
        operation->Finish();
        if (done)
        {
            done(transfer->reply);
        }
    };
    // The transfer holds itself through `deliver`; the circle is broken when Close() takes `done`
    // out to call it. As `deliver` is moved on, this works for one call only.
    transfer->done = [ticket, deliver = std::move(deliver)]() mutable
    { Background::Finish(ticket, std::move(deliver)); };
    HttpTransfer::Start(transfer);
    return operation;
}

HttpReply Http::SendAndWait(HttpRequest request)
{
    const auto transfer = std::make_shared<HttpTransfer>();
    transfer->request = std::move(request);
    HttpTransfer::Run(transfer);
    // Calling `done` is the last thing the transfer thread does with the reply, so it can be moved
    // out here.
    return std::move(transfer->reply);
}

} // namespace Engine

DESCRIBE(Engine::HttpRequest)
{
    Field("url", &Self::url);
    Field("method", &Self::method);
    Field("headers", &Self::headers);
    Field("body", &Self::body);
}

DESCRIBE(Engine::HttpReply)
{
    Field("status", &Self::status);
    Field("error", &Self::error);
    Field("headers", &Self::headers);
    Field("body", &Self::body);
    Property("isOk", &Self::IsOk);
}

DESCRIBE(Engine::HttpOperation, Engine::AsyncOperation)
{
    Method("Abort", &Self::Abort);
    Property("reply", &Self::GetReply);
}

DESCRIBE(Engine::Http)
{
    // Engine.Http.Send({url = "https://…"}, function(reply) … end)
    Static("Send", &Self::Send);
}
