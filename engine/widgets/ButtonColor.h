#pragma once

#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

class Widget;

/// Tints a widget while the pointer is over it or presses it.
class ButtonColor : public Component, public PointerTarget
{
public:
    Link<Widget> target; // none: the widget of its own node
    Color hover{1, 1, 1, 1};
    Color pressed{0.75f, 0.75f, 0.75f, 1};
    Color disabled{0.5f, 0.5f, 0.5f, 1};
    float duration = 0.1f;

    void OnHover(bool isOver) override;
    void OnPress(bool isPressed) override;

private:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    Color GetGoal() const;
    Widget* FindTarget() const;
    /// Between the widget's own colour and the goal; the alpha stays what others make it.
    void Show(const Color& tint);

    std::optional<Color> normal; // while the widget is tinted
    Color shown;
    bool isOver = false;
    bool isPressed = false;
};

} // namespace Engine
