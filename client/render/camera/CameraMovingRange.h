#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavAux
{

/// Holds what the camera follows inside a volume: it comes back when something leaves that.
class CameraMovingRange : public Engine::Component
{
public:
    Engine::Ref<Engine::Node> Target;
    Engine::Vector3 Position; // where it last was inside

private:
    void OnFrame() override;
    void OnTriggerEnter(Engine::Collider&) override { Remember(); }
    void OnTriggerStay(Engine::Collider&) override { Remember(); }
    void OnTriggerExit(Engine::Collider&) override;

    void Remember();
    void PutBack();

    bool isPinned = false;
};

} // namespace TavAux
