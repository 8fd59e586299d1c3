/*
 * Passes the engine's frame callbacks on to three script functions, which Follow stores. An empty
 * one is skipped, so nothing is called before Follow.
 */
#include "client/script/ScriptLooper.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"

namespace Client
{

void ScriptLooper::Follow(Engine::ScriptFunction onUpdate, Engine::ScriptFunction onLateUpdate,
                          Engine::ScriptFunction onFixedUpdate)
{
    // Replaces all three together: an empty argument ends the calls to the function that was
    // there.
    update = std::move(onUpdate);
    lateUpdate = std::move(onLateUpdate);
    fixedUpdate = std::move(onFixedUpdate);
}

void ScriptLooper::OnFrame()
{
    if (update)
    {
        update(Engine::Time::Delta(), Engine::Time::UnscaledDelta());
    }
}

void ScriptLooper::OnLateFrame()
{
    if (lateUpdate)
    {
        lateUpdate();
    }
}

void ScriptLooper::OnFixedStep()
{
    if (fixedUpdate)
    {
        fixedUpdate(Engine::Time::FixedDelta);
    }
}

} // namespace Client

DESCRIBE(Client::ScriptLooper, Engine::Component) {}
