#pragma once

#include "engine/core/Math.h"

namespace Engine
{

enum class KeyCode : int;
class Node;

/// What a component may hear of the player's input to its node. The node needs a TouchBox. Components that
/// don't derive from this hear the same through described methods of these names: a method "OnClick" is
/// enough.
class PointerTarget
{
public:
    virtual ~PointerTarget() = default;

    /// Pressed and let go on the same node.
    virtual void OnClick() {}
    virtual void OnDoubleClick() {}
    virtual void OnPress(bool isPressed) { (void)isPressed; }
    virtual void OnHover(bool isOver) { (void)isOver; }
    virtual void OnSelect(bool isSelected) { (void)isSelected; }
    virtual void OnDragStart() {}
    virtual void OnDrag(Vector2 delta) { (void)delta; } // pixels
    virtual void OnDragEnd() {}
    virtual void OnDrop(Node& dragged) { (void)dragged; }
    virtual void OnScroll(float amount) { (void)amount; }
    virtual void OnKey(KeyCode key) { (void)key; }
    virtual void OnText(const std::string& text) { (void)text; }
    /// What an input method is putting together, before it comes as text or is given up.
    virtual void OnComposition(const std::string& text) { (void)text; }
};

} // namespace Engine
