#pragma once

#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

class ScrollView;

/// Lets a finger on its node move a scroll view: on the items of a list, and on what lies behind them.
class DragScrollView : public Component, public PointerTarget
{
public:
    Link<ScrollView> scrollView; // none: the one above it

    ScrollView* GetView() const;

    void OnPress(bool isPressed) override;
    void OnDragStart() override;
    void OnDrag(Vector2 delta) override;
    void OnScroll(float amount) override;
};

} // namespace Engine
