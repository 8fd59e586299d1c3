#pragma once

#include "engine/core/AsyncOperation.h"
#include "engine/net/HttpRequest.h"

namespace Engine
{

class HttpTransfer;

/// A request on its way. Dropping it changes nothing: it goes on until it ends or is aborted.
class HttpOperation : public AsyncOperation
{
public:
    explicit HttpOperation(std::shared_ptr<HttpTransfer> transfer) : transfer(std::move(transfer)) {}

    /// It still ends with a reply, whose error says so.
    void Abort();
    /// The share of the body that is here; 0 while its length is not known.
    float GetProgress() const override;
    uint64_t GetReceived() const;
    /// Complete once the operation is done.
    const HttpReply& GetReply() const;

private:
    std::shared_ptr<HttpTransfer> transfer;
};

/// HTTP and HTTPS. All transfers run on one thread of their own; certificates (see Credentials) and host
/// names are checked.
class Http
{
public:
    /// `done` runs on the main thread, on a later frame. Routines can wait for the operation instead.
    static std::shared_ptr<HttpOperation> Send(HttpRequest request,
                                               std::function<void(const HttpReply&)> done = {});
    /// For threads that have nothing else to do.
    static HttpReply SendAndWait(HttpRequest request);
};

} // namespace Engine
