#pragma once

#include "engine/io/SideFile.h"
#include "engine/net/HttpRequest.h"

#include <atomic>

namespace Engine
{

/// One request as the transfer thread sees it. Only the atomics may be read elsewhere before `done` was
/// called.
class HttpTransfer
{
public:
    HttpRequest request;
    HttpReply reply;
    std::function<void()> done; // on the transfer thread

    std::atomic<bool> isAborted = false;
    std::atomic<uint64_t> received = 0;
    std::atomic<uint64_t> expected = 0;

    /// Gives it to the transfer thread, which starts with the first one.
    static void Start(std::shared_ptr<HttpTransfer> transfer);
    /// The same, and waits for its end.
    static void Run(const std::shared_ptr<HttpTransfer>& transfer);
    void Abort();

private:
    friend class HttpWorker;

    void* Open();
    void Close(std::string error);
    void TakeHeader(std::string_view line);
    bool TakeBody(std::string_view piece);
    bool Fail(std::string reason);

    void* handle = nullptr; // curl's
    void* headerList = nullptr;
    void* wayHere = nullptr; // a list, too
    std::string problem;     // curl's words, once something has failed
    std::optional<SideFile> file;
};

} // namespace Engine
