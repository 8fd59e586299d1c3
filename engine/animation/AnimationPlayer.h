#pragma once

#include "engine/animation/Playhead.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// A component that plays clips on the nodes below its own. Those that are on take their turn in each frame's
/// animation, in the order in which they went on.
class AnimationPlayer : public Component
{
public:
    /// Of everything it plays; 0 holds the pose.
    float speed = 1;
    /// Goes on while the game's time stands still.
    bool isUnscaled = false;

protected:
    /// Goes on by that much and shows the pose.
    virtual void Turn(double seconds, Playhead::Events& due) = 0;
    /// What has to outlive the calls that are due.
    virtual std::shared_ptr<const Asset> GetPlayed() const = 0;
    virtual void GoOn() {}
    virtual void GoOff() {}

private:
    friend class AnimationTurn;
    void OnEnabled() final;
    void OnDisabled() final;
    void Run(double seconds);
};

} // namespace Engine
