#pragma once

#include <thread>

namespace Engine
{

class HttpTransfer;

/// The thread on which all transfers run, side by side.
class HttpWorker
{
public:
    static HttpWorker& Get();
    ~HttpWorker();

    void Add(std::shared_ptr<HttpTransfer> transfer);
    void Wake();

private:
    HttpWorker();
    void Run();
    void StartWaiting();
    void EndAborted();
    void EndDone();
    void End(HttpTransfer& transfer, std::string error);

    void* multi; // curl's
    void* share; // what its connections know of each other
    std::vector<std::shared_ptr<HttpTransfer>> running;

    std::mutex mutex; // over what follows
    std::vector<std::shared_ptr<HttpTransfer>> waiting;
    bool isEnding = false;
    std::thread thread;
};

} // namespace Engine
