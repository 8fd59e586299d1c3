/*
 * Turns the virtual calls that a pointer target receives into events that other code can subscribe
 * to. Each call hands on the listener's node first, then the details of the input. Presses,
 * hovers, clicks, selection, scrolling and keys are passed on directly. The calls of a drag and a
 * drop go through Tell, which also cancels the click, but only if somebody listens.
 */
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

/// Lets others hear the input to a node: Set() replaces who listens, Add() appends.
///
///     EventListener::Get(button).onClick.Set<&Panel::OnConfirm>(*this);     // void OnConfirm(Node& button)
class EventListener : public Component, public PointerTarget
{
public:
    /// The node's listener, made on demand.
    static EventListener& Get(Node& node);

    Event<Node&> onClick{Listeners::WhileAlive};
    Event<Node&> onDoubleClick{Listeners::WhileAlive};
    Event<Node&, bool> onPress{Listeners::WhileAlive};
    Event<Node&, bool> onHover{Listeners::WhileAlive};
    Event<Node&, bool> onSelect{Listeners::WhileAlive};
    Event<Node&> onDragStart{Listeners::WhileAlive};
    Event<Node&, Vector2> onDrag{Listeners::WhileAlive};
    Event<Node&> onDragEnd{Listeners::WhileAlive};
    // The node that was dropped on comes first, then the dragged one.
    Event<Node&, Node&> onDrop{Listeners::WhileAlive};
    Event<Node&, float> onScroll{Listeners::WhileAlive};
    Event<Node&, KeyCode> onKey{Listeners::WhileAlive};
    Event<Node&> onSubmit{Listeners::WhileAlive}; // the return key, while it is selected

    void OnClick() override { onClick.CallEach("click", GetNode()); }
    void OnDoubleClick() override { onDoubleClick.CallEach("double click", GetNode()); }
    void OnPress(bool isPressed) override { onPress.CallEach("press", GetNode(), isPressed); }
    void OnHover(bool isOver) override { onHover.CallEach("hover", GetNode(), isOver); }
    void OnSelect(bool isSelected) override { onSelect.CallEach("select", GetNode(), isSelected); }
    // A drag that somebody follows is no click.
    void OnDragStart() override { Tell(onDragStart, "drag start"); }
    void OnDrag(Vector2 delta) override { Tell(onDrag, "drag", delta); }
    void OnDragEnd() override { Tell(onDragEnd, "drag end"); }
    void OnDrop(Node& dragged) override { Tell<Node&>(onDrop, "drop", dragged); }
    // Scrolling leaves a pending click alone, unlike a drag.
    void OnScroll(float amount) override { onScroll.CallEach("scroll", GetNode(), amount); }
    void OnKey(KeyCode key) override;

private:
    // The identity type keeps the arguments out of the deduction, so the event alone decides their
    // types, and a dropped node stays a reference.
    template <class... Arguments>
    void Tell(const Event<Node&, Arguments...>& event, const char* name,
              std::type_identity_t<Arguments>... arguments)
    {
        // Without this test a listener added just for clicks would lose them as soon as the finger
        // drags a little.
        if (!event.IsEmpty())
        {
            CancelClick();
            event.CallEach(name, GetNode(), arguments...);
        }
    }
    static void CancelClick();
};

} // namespace Engine
