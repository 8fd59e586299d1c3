#pragma once

#include "engine/scene/Component.h"
#include "engine/script/ScriptFunction.h"

namespace Client
{

/// Lets the scripts take part in every frame: their global functions "Update" (frame time, unscaled frame
/// time), "LateUpdate" and "FixedUpdate" (step time). Those that they do not define are left out.
class ScriptLooper : public Engine::Component
{
public:
    void Follow(Engine::ScriptFunction update, Engine::ScriptFunction lateUpdate,
                Engine::ScriptFunction fixedUpdate);

private:
    void OnFrame() override;
    void OnLateFrame() override;
    void OnFixedStep() override;

    Engine::ScriptFunction update;
    Engine::ScriptFunction lateUpdate;
    Engine::ScriptFunction fixedUpdate;
};

} // namespace Client
