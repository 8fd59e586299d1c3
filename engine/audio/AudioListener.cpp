/*
 * Passes the place and orientation of the listener's node to OpenAL, whose context must be current
 * when Update runs.
 */
#include "engine/audio/AudioListener.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

#include <AL/al.h>

namespace Engine
{

namespace
{

Ref<AudioListener> current;

} // namespace

void AudioListener::OnEnabled()
{
    // The one enabled last wins. Switching it off doesn't bring back a former one: Update then
    // falls back to the world's middle, looking along z.
    current = this;
}

void AudioListener::Update()
{
    const bool isThere = current && current->IsOn();
    const Vector3 place = isThere ? current->GetNode().GetPosition() : Vector3(0);
    const Vector3 forward = isThere ? current->GetNode().GetForward() : Vector3(0, 0, 1);
    const Vector3 up = isThere ? current->GetNode().GetUp() : Vector3(0, 1, 0);
    // OpenAL's z points the other way.
    const ALfloat orientation[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
    alListener3f(AL_POSITION, place.x, place.y, -place.z);
    alListenerfv(AL_ORIENTATION, orientation);
}

} // namespace Engine

DESCRIBE(Engine::AudioListener, Engine::Component) {}
