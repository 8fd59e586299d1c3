#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Moves its node, in its parent's space or in the world.
class PositionTween : public Tween
{
public:
    Vector3 from{0};
    Vector3 to{0};
    bool isWorld = false;

    /// From where it is now.
    static PositionTween& Begin(Node& node, float duration, Vector3 to, bool inWorld = false);

protected:
    void Show(float part) override;
};

} // namespace Engine
