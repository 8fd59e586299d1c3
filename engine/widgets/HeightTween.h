#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Grows or shrinks the widget of its node.
class HeightTween : public Tween
{
public:
    int from = 100;
    int to = 100;

    /// From its value now.
    static HeightTween& Begin(Node& node, float duration, int to);

protected:
    void Show(float part) override;
};

} // namespace Engine
