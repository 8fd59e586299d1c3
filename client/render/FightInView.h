#pragma once

#include "engine/core/Math.h"

namespace TavRender
{

/// The fight that the picture follows: the camera its team, a light its middle. The battle answers; the
/// picture knows no more of it.
class FightInView
{
public:
    /// Null before the first one.
    static const FightInView* Find() { return current; }

    /// Nothing while no battle runs.
    virtual std::optional<Engine::Vector3> FindMiddle() const = 0;
    virtual Engine::Vector3 GetTeamCentre() const = 0;

protected:
    FightInView() { current = this; }
    FightInView(const FightInView&) = delete;
    ~FightInView() { current = current == this ? nullptr : current; }

private:
    static inline FightInView* current = nullptr;
};

} // namespace TavRender
