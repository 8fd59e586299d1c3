#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Fills or empties the sprite of its node.
class FillTween : public Tween
{
public:
    float from = 0;
    float to = 1;

    /// From its value now.
    static FillTween& Begin(Node& node, float duration, float to);

protected:
    void Show(float part) override;
};

} // namespace Engine
