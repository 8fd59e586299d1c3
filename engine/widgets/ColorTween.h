#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Takes the widget of its node from one colour to the other.
class ColorTween : public Tween
{
public:
    Color from;
    Color to;

    /// From its value now.
    static ColorTween& Begin(Node& node, float duration, const Color& to);

protected:
    void Show(float part) override;
};

} // namespace Engine
