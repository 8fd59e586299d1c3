/*
 * Holds one command buffer and keeps it attached to at most one camera, remembering which. Callers
 * may ask for on or off as often as they like: asking for the state that already holds changes
 * nothing.
 */
#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/CommandBuffer.h"

namespace TavRender
{

/// Commands that run within a camera's drawing while they are switched on.
class AttachedBuffer
{
public:
    AttachedBuffer(const char* name, Engine::Camera::Moment moment)
        : buffer(std::make_shared<Engine::CommandBuffer>(name)), moment(moment)
    {
    }

    Engine::CommandBuffer& Commands() { return *buffer; }
    bool IsOn() const { return static_cast<bool>(camera); }
    void SwitchOn(Engine::Camera& wanted)
    {
        if (camera != &wanted)
        {
            // Off first: the buffer has to leave the former camera while `camera` still names it,
            // as nothing could detach it there afterwards.
            SwitchOff();
            wanted.Attach(moment, buffer);
            camera = wanted;
        }
    }
    void SwitchOff()
    {
        if (camera)
        {
            camera->Detach(moment, *buffer);
            camera = nullptr;
        }
    }
    void Switch(Engine::Camera* wanted, bool on)
    {
        if (on && wanted != nullptr)
        {
            SwitchOn(*wanted);
        }
        else
        {
            SwitchOff();
        }
    }

private:
    std::shared_ptr<Engine::CommandBuffer> buffer;
    Engine::Camera::Moment moment;
    Engine::Ref<Engine::Camera> camera;
};

} // namespace TavRender
