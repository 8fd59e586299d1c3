#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Fades the widget or panel of its node.
class AlphaTween : public Tween
{
public:
    float from = 1;
    float to = 1;

    /// From its value now.
    static AlphaTween& Begin(Node& node, float duration, float to);

protected:
    void Show(float part) override;
};

} // namespace Engine
