#pragma once

namespace Engine
{

/// Work off the main thread, with its result on the main thread.
///
/// `done` runs on a later frame, never inside Run(). What is finished is delivered in the order in which it
/// was started: with Settle() before each frame, two runs with the same input behave alike.
class Background
{
public:
    /// `work` must touch nothing that the main thread changes; what it makes travels through what both
    /// capture.
    static void Run(std::function<void()> work, std::function<void()> done);
    /// On a thread of its own, for what goes on over many frames: Settle() does not wait for it. When the
    /// world ends first, `stop` asks it to end, and the world waits for it.
    static void RunLong(std::function<void()> work, std::function<void()> stop);

    /// The same order for work that runs elsewhere (a transfer, a device's answer): take a ticket when it
    /// starts and hand in its result from any thread. `abort` asks it to end early, when the world ends
    /// first.
    using Ticket = uint64_t;
    static Ticket Open(std::function<void()> abort = {});
    static void Finish(Ticket ticket, std::function<void()> done);

    /// Once a frame, on the main thread.
    static void Deliver();
    /// Waits until everything open is finished: runs with a fixed frame time do so before each frame.
    static void Settle();
    /// Drops what was not delivered yet, waiting for running work.
    static void Clear();
};

} // namespace Engine
