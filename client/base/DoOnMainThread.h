#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// Runs on the main thread what other threads hand over: all of it, once a frame, in order. An action that
/// fails ends the frame's turn; those behind it run on the next.
class DoOnMainThread : public Engine::Component
{
public:
    /// From any thread, also before the component exists.
    static void ExecuteOnMainThread(std::function<void()> action);
    /// Drops what waits, without running it.
    static void ClearThread();

private:
    void OnFrame() override;
};

} // namespace Client
