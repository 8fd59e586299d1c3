#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

class Camera;
enum class KeyCode : int;

/// Beside the camera that shows an interface: takes touches, keys and the wheel to the topmost node under
/// them. What a widget takes doesn't reach the scene.
class InterfaceCamera : public Component
{
public:
    /// Off: a second finger is ignored while the first is down.
    bool allowsMultiTouch = true;

    /// A touch on its way.
    struct Pointer
    {
        int finger = 0;
        Vector2 position{0}; // pixels from the lower left
        Vector2 start{0};
        Ref<Node> pressed;
        bool isOnScene = false; // no widget lay there
        bool isDragging = false;
        bool clicks = true;
    };
    /// The one whose event is being handled; null outside of such events.
    static const Pointer* GetCurrent();
    /// The touch whose event is being handled will not end in a click.
    static void CancelClick();

    /// Under the mouse, or under the finger that came down last while it is down. Null over the scene.
    static Node* GetHovered();
    /// `dragged` and what hangs on it are looked through.
    static Node* FindTopmost(Vector2 screenPoint, const Node* dragged = nullptr);
    static bool IsOverWidget(Vector2 screenPoint) { return FindTopmost(screenPoint) != nullptr; }

    /// Told of whatever is about to be clicked, with a pointer or a key.
    static inline std::function<void(Node&)> clicking;

    /// As it was when the key whose event is being handled went down: a long frame has many of them.
    static bool IsKeyHeld(KeyCode key);

    /// Gets keys and text.
    static Node* GetSelected();
    static void Select(Node* node);

    /// That shows the node; null when none of an interface does.
    static const Camera* FindCamera(const Node& node);
    /// From the camera that shows the node, else from the interface's root.
    static Ray GetRay(const Node& node, Vector2 screenPoint);
    /// Where it meets the node's plane, in the node's space.
    static Vector2 ToLocal(const Node& node, Vector2 screenPoint);
    static Vector2 ToScreen(const Node& node, Vector2 localPoint);

    /// Pixels that a finger may tremble before it drags: as far to the eye on any screen.
    static float GetDragThreshold();

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

} // namespace Engine
