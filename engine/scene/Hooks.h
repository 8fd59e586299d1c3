#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// Raises the hooks that other layers of the engine own, each guarded: physics its contacts, graphics its
/// cameras.
class Hooks
{
public:
    enum class Contact
    {
        Enter,
        Stay,
        Exit
    };
    enum class Camera
    {
        BeforeCull,
        BeforeRender,
        AfterRender
    };

    /// To every component of `node` that is on.
    static void Raise(Node& node, Contact contact, Collider& other);
    /// False once it has turned out that none of its components does anything about contacts that last.
    static bool HearsStays(const Node& node);
    static void Raise(Node& node, Camera moment);
    static void RaisePointerDown(Node& node);

    static void RaiseGui();
    static void RaisePause(bool paused);
    static void RaiseFocus(bool focused);
    static void RaiseQuit();
};

} // namespace Engine
