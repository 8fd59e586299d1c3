#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Client
{

/// A tick once a frame for objects that are no components, such as skills and buffs while their timers run.
class UpdateSimulator : public Engine::Component
{
public:
    using UpdateHandler = Engine::Delegate<void()>;

    /// On the main thread. A change made during the calls counts from the next frame on.
    static Engine::Event<>& OnUpdate();

private:
    void OnFrame() override;
};

} // namespace Client
