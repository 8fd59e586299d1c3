/*
 * Holds what the listener's header leaves out: the making of a listener on demand, the handling of
 * keys, and the description by which the events can be reached by name.
 */
#include "engine/widgets/EventListener.h"
#include "engine/core/Describe.h"
#include "engine/input/KeyCode.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceCamera.h"

namespace Engine
{

EventListener& EventListener::Get(Node& node)
{
    auto* listener = node.Get<EventListener>();
    // A second call finds the same component, with the listeners it has by then.
    return listener != nullptr ? *listener : node.Add<EventListener>();
}

void EventListener::CancelClick()
{
    // Defined here so that the header's template needs no include of the camera.
    InterfaceCamera::CancelClick();
}

void EventListener::OnKey(KeyCode key)
{
    onKey.CallEach("key", GetNode(), key);
    if (key == KeyCode::Return || key == KeyCode::KeypadEnter)
    {
        // Either return key submits, after the listeners of onKey have heard it.
        onSubmit.CallEach("submit", GetNode());
    }
}

} // namespace Engine

DESCRIBE(Engine::EventListener, Engine::Component)
{
    Static("Get", &Self::Get);
    Event("onClick", &Self::onClick);
    Event("onDoubleClick", &Self::onDoubleClick);
    Event("onPress", &Self::onPress);
    Event("onHover", &Self::onHover);
    Event("onSelect", &Self::onSelect);
    Event("onDragStart", &Self::onDragStart);
    Event("onDrag", &Self::onDrag);
    Event("onDragEnd", &Self::onDragEnd);
    Event("onDrop", &Self::onDrop);
    Event("onScroll", &Self::onScroll);
    Event("onKey", &Self::onKey);
    Event("onSubmit", &Self::onSubmit);
    // In place of whoever listens.
    Method(
        "SetOnClick",
        +[](Self& self, Engine::Delegate<void(Engine::Node&)> call) { self.onClick.Set(call); });
}
