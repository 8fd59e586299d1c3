#include "engine/graphics/SceneFences.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/SoftwareDriver.h"

#include <deque>

#include <GLES3/gl32.h>

namespace Engine
{

namespace
{

/// Two names for one fence: the device lets go of it through the one that is told that it is done.
struct Scene
{
    GLsync held;
    GLsync asked;
};

std::deque<Scene> scenes; // the oldest first
uint32_t device = 0;

GLsync MakeFence()
{
    return glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

bool IsDone(const Scene& scene)
{
    GLint state = GL_UNSIGNALED;
    glGetSynciv(scene.asked, GL_SYNC_STATUS, 1, nullptr, &state);
    return state == GL_SIGNALED;
}

} // namespace

bool SceneFences::AreToBeHeld()
{
    if (std::exchange(device, Display::GetGeneration()) != Display::GetGeneration())
    {
        scenes.clear(); // they went with their device
    }
    return SoftwareDriver::IsUsed();
}

void SceneFences::Hold()
{
    if (!AreToBeHeld())
    {
        return;
    }
    scenes.push_back({MakeFence(), MakeFence()});
    while (scenes.size() > 1 && IsDone(scenes[1]))
    {
        glDeleteSync(scenes[0].held);
        glDeleteSync(scenes[0].asked);
        scenes.pop_front();
    }
}

} // namespace Engine
