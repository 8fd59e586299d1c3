#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Client
{

/// Shakes its node for a while, wherever others move it meanwhile. Shakes that overlap add up, and the node
/// rests where it belongs when the last of them is over.
class NodeShaker : public Engine::Component
{
public:
    struct Shake
    {
        std::function<Engine::Vector3()> draw; // how far off it is next
        float interval = 0;                    // between jolts, in game time, as all of it
        float duration = 0;
        std::function<void()> ended = {};
    };

    static void Start(Engine::Node& node, Shake shake);

private:
    struct Running : Shake
    {
        double start = 0;
        double next = 0; // jolt, the first one at once
        Engine::Vector3 offset{0};
    };

    void OnLateFrame() override;
    void OnDisabled() override;
    void Place(Engine::Vector3 newOffset);

    std::vector<Running> shakes;
    Engine::Vector3 offset{0};
    Engine::Vector3 rest{0};  // without it
    Engine::Vector3 place{0}; // with it
};

} // namespace Client
