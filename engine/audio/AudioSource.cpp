#include "engine/audio/AudioSource.h"
#include "engine/audio/AudioOutput.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"

#include <AL/al.h>

namespace Engine
{

namespace
{

std::vector<AudioSource*>& GetSounding()
{
    static std::vector<AudioSource*> sounding;
    return sounding;
}

ALint GetState(unsigned voice)
{
    ALint state = AL_STOPPED;
    alGetSourcei(voice, AL_SOURCE_STATE, &state);
    return state;
}

} // namespace

void AudioSource::SetClip(Held<AudioClip> value)
{
    Stop();
    clip = std::move(value);
}

void AudioSource::SetLooping(bool value)
{
    isLooping = value;
    Apply();
}

void AudioSource::SetVolume(float value)
{
    volume = Clamp01(value);
    Apply();
}

void AudioSource::Play()
{
    if (!clip || !IsOn() || !AudioOutput::Open())
    {
        return;
    }
    if (voice == 0)
    {
        alGetError();
        alGenSources(1, &voice);
        if (alGetError() != AL_NO_ERROR)
        {
            voice = 0;
            Log::Warning("too many sounds at once: one is left out");
            return;
        }
        alSourcei(voice, AL_BUFFER, static_cast<ALint>(clip->GetBuffer()));
        GetSounding().push_back(this);
    }
    Apply();
    alSourcePlay(voice);
}

void AudioSource::PlayOnce(const Held<AudioClip>& clip, float volume, float pitch)
{
    if (!clip || !AudioOutput::Open())
    {
        return;
    }
    Node& node = Node::Create("sound");
    node.KeepAcrossScenes(); // the click that leaves a scene is heard to its end
    auto& source = node.Add<AudioSource>();
    source.isPlayedOnce = true;
    source.pitch = pitch;
    source.SetVolume(volume);
    source.SetClip(clip);
    source.Play();
}

void AudioSource::Pause()
{
    if (voice != 0)
    {
        alSourcePause(voice);
    }
}

void AudioSource::Stop()
{
    if (voice != 0)
    {
        alSourceStop(voice);
        alDeleteSources(1, &voice);
        voice = 0;
        std::erase(GetSounding(), this);
    }
}

bool AudioSource::IsPlaying() const
{
    return voice != 0 && GetState(voice) == AL_PLAYING;
}

float AudioSource::GetTime() const
{
    ALfloat seconds = 0;
    if (voice != 0)
    {
        alGetSourcef(voice, AL_SEC_OFFSET, &seconds);
    }
    return seconds;
}

void AudioSource::OnEnabled()
{
    if (playOnAwake)
    {
        Play();
    }
}

void AudioSource::OnDisabled()
{
    Stop();
}

void AudioSource::Apply() const
{
    if (voice == 0)
    {
        return;
    }
    alSourcef(voice, AL_GAIN, volume);
    alSourcef(voice, AL_PITCH, std::max(pitch, 0.01f));
    alSourcei(voice, AL_LOOPING, isLooping ? AL_TRUE : AL_FALSE);
    alSourcei(voice, AL_SOURCE_RELATIVE, isPositional ? AL_FALSE : AL_TRUE);
    alSourcef(voice, AL_REFERENCE_DISTANCE, minDistance);
    alSourcef(voice, AL_MAX_DISTANCE, maxDistance);
    const Vector3 place = isPositional ? GetNode().GetPosition() : Vector3(0);
    alSource3f(voice, AL_POSITION, place.x, place.y, -place.z);
}

void AudioSource::UpdateAll()
{
    const auto standing = GetSounding();
    for (AudioSource* source : standing)
    {
        if (!source->clip || GetState(source->voice) == AL_STOPPED)
        {
            source->Stop();
            if (source->isPlayedOnce)
            {
                source->GetNode().Destroy();
            }
        }
        else if (source->isPositional)
        {
            source->Apply();
        }
    }
}

} // namespace Engine

DESCRIBE(Engine::AudioSource, Engine::Component)
{
    Stored("clip", &Self::GetClip, &Self::SetClip);
    Stored("loop", &Self::IsLooping, &Self::SetLooping);
    Stored("volume", &Self::GetVolume, &Self::SetVolume);
    Field("playOnAwake", &Self::playOnAwake);
    Field("isPositional", &Self::isPositional);
    Field("minDistance", &Self::minDistance);
    Field("maxDistance", &Self::maxDistance);
    Field("pitch", &Self::pitch);
    Property("isPlaying", &Self::IsPlaying);
    Property("time", &Self::GetTime);
    Method("Play", &Self::Play);
    Method("Pause", &Self::Pause);
    Method("Stop", &Self::Stop);
    Static("PlayOnce", &Self::PlayOnce);
}
