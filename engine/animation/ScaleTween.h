#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Scales its node.
class ScaleTween : public Tween
{
public:
    Vector3 from{1};
    Vector3 to{1};

    /// From its scale now.
    static ScaleTween& Begin(Node& node, float duration, Vector3 to);

protected:
    void Show(float part) override;
};

} // namespace Engine
