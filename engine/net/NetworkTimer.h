#pragma once

namespace Engine
{

/// Calls a function on the network thread, in real time: once, or again and again. It ends with its owner.
/// What the function holds may go on that thread too.
class NetworkTimer
{
public:
    NetworkTimer() = default;
    NetworkTimer(const NetworkTimer&) = delete;
    ~NetworkTimer() { Stop(); }

    /// In place of what it was to call.
    void Start(std::chrono::milliseconds delay, std::function<void()> call, bool isRepeated = false);
    /// A call that has begun on the other thread goes on.
    void Stop();

private:
    struct Wait;
    std::mutex mutex;
    std::shared_ptr<Wait> wait;
};

} // namespace Engine
