#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Turns its node from one set of angles to the other, through as many full turns as they hold.
class RotationTween : public Tween
{
public:
    Vector3 from{0}; // degrees
    Vector3 to{0};

    /// From its angles now.
    static RotationTween& Begin(Node& node, float duration, Vector3 to);

protected:
    void Show(float part) override;
};

} // namespace Engine
