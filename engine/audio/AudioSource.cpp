/*
 * Plays clips in one of two ways: with an OpenAL voice, or unheard, where only the time is counted
 * by frames. A source that plays or is paused stands in one shared list, whichever way it goes;
 * Play enters it, and Stop takes it out. UpdateAll advances the unheard ones, stops what has ended
 * and moves positional voices with their nodes. LeaveMixer turns voices into unheard times before
 * an output closes, and ReturnToMixer starts them again at those times.
 */
#include "engine/audio/AudioSource.h"
#include "engine/audio/AudioOutput.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

#include <AL/al.h>

namespace Engine
{

namespace
{

// Plain pointers, so a source has to leave through Stop before it is gone; switching it off does
// that.
std::vector<AudioSource*>& GetSounding()
{
    static std::vector<AudioSource*> sounding;
    return sounding;
}

/// What was cut off: silent at once, it would click.
struct Fading
{
    unsigned voice = 0;
    Held<AudioClip> clip; // the voice needs its samples
    float left = 0.05f;
};
std::vector<Fading>& GetFading()
{
    static auto& fading = *new std::vector<Fading>(); // the mixer may end before it
    return fading;
}

void Fade(unsigned voice, const Held<AudioClip>& clip)
{
    alSourcef(voice, AL_GAIN, 0); // the mixer goes there smoothly
    GetFading().push_back({voice, clip});
}

void EndFaded()
{
    const auto hasEnded = [](Fading& fading)
    {
        fading.left -= Time::UnscaledDelta();
        if (fading.left > 0)
        {
            return false;
        }
        // The voice goes first, and its clip is let go when the entry is erased: OpenAL doesn't
        // delete a buffer that a voice still uses.
        alDeleteSources(1, &fading.voice);
        return true;
    };
    std::erase_if(GetFading(), hasEnded);
}

ALint GetState(unsigned voice)
{
    // Stays so if OpenAL knows no such voice, which then counts as ended.
    ALint state = AL_STOPPED;
    alGetSourcei(voice, AL_SOURCE_STATE, &state);
    return state;
}

} // namespace

void AudioSource::SetClip(Held<AudioClip> value)
{
    // Before the clip changes, since a voice that fades out needs the old one.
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

// A voice that is paused goes on where it was, and one that plays starts over, both by OpenAL's
// own rule for playing a source.
void AudioSource::Play()
{
    if (!clip || !IsOn())
    {
        return;
    }
    // Once unheard, a source stays so until it is stopped or ReturnToMixer takes it up. Drowned
    // sounds go this way too, so they still last their time and end as usual.
    if (unheard || (voice == 0 && (!AudioOutput::IsHeard() || IsDrowned())))
    {
        if (!unheard)
        {
            GetSounding().push_back(this);
        }
        // Goes on from a pause, but starts over if it was running.
        unheard = Unheard{unheard && unheard->isPaused ? unheard->time : 0};
        return;
    }
    if (!AudioOutput::Open())
    {
        return;
    }
    if (voice == 0)
    {
        // Clears any older error, so that the check below speaks only of the new voice.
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
    // Before it starts, so the first samples already have the right volume, pitch and place.
    Apply();
    alSourcePlay(voice);
}

// Counts only voices of the same clip: with three sounding a fourth is drowned, and so is one that
// comes 0.03 seconds after another. Looping sources are exempt.
bool AudioSource::IsDrowned() const
{
    constexpr int most = 3;
    constexpr float shortest = 0.04f; // in seconds: two that start closer together are heard as one
    int count = 0;
    for (const AudioSource* other : GetSounding())
    {
        if (other->clip == clip && other->voice != 0)
        {
            ++count;
            if (other->GetTime() < shortest)
            {
                return !isLooping;
            }
        }
    }
    return !isLooping && count >= most;
}

void AudioSource::PlayOnce(const Held<AudioClip>& clip, float volume, float pitch)
{
    if (!clip)
    {
        return;
    }
    Node& node = Node::Create("sound");
    node.KeepAcrossScenes(); // the click that leaves a scene is heard to its end
    auto& source = node.Add<AudioSource>();
    // Lets UpdateAll destroy the node once the sound has ended.
    source.isPlayedOnce = true;
    source.pitch = pitch;
    source.SetVolume(volume);
    source.SetClip(clip);
    source.Play();
    // Play failed, so the source isn't in the list and UpdateAll would never come to clean up its
    // node.
    if (source.voice == 0 && !source.unheard)
    {
        node.Destroy(); // there was no room for it
    }
}

void AudioSource::Pause()
{
    if (unheard)
    {
        unheard->isPaused = true;
    }
    else if (voice != 0)
    {
        alSourcePause(voice);
    }
}

void AudioSource::Stop()
{
    if (voice != 0)
    {
        // Only a voice that is playing could click; a paused or finished one is deleted at once.
        if (GetState(voice) == AL_PLAYING)
        {
            Fade(voice, clip);
        }
        else
        {
            alDeleteSources(1, &voice);
        }
        voice = 0;
    }
    unheard.reset();
    std::erase(GetSounding(), this);
}

bool AudioSource::IsPlaying() const
{
    return unheard ? !unheard->isPaused : voice != 0 && GetState(voice) == AL_PLAYING;
}

float AudioSource::GetTime() const
{
    ALfloat seconds = unheard ? unheard->time : 0;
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
    // OpenAL accepts only a pitch above zero. PassUnheard uses the same limit, so both ways last
    // equally long.
    alSourcef(voice, AL_PITCH, std::max(pitch, 0.01f));
    alSourcei(voice, AL_LOOPING, isLooping ? AL_TRUE : AL_FALSE);
    // Without a place, the position is relative to the listener and zero, so it sounds the same
    // wherever the listener goes.
    alSourcei(voice, AL_SOURCE_RELATIVE, isPositional ? AL_FALSE : AL_TRUE);
    alSourcef(voice, AL_REFERENCE_DISTANCE, minDistance);
    alSourcef(voice, AL_MAX_DISTANCE, maxDistance);
    const Vector3 place = isPositional ? GetNode().GetPosition() : Vector3(0);
    alSource3f(voice, AL_POSITION, place.x, place.y, -place.z);
}

void AudioSource::PassUnheard()
{
    if (unheard && clip && !unheard->isPaused)
    {
        const float length = clip->GetLength();
        unheard->time += Time::UnscaledDelta() * std::max(pitch, 0.01f);
        if (unheard->time >= length && isLooping && length > 0)
        {
            // Keeps the excess: 2.1 seconds into a loop of 2 becomes 0.1. Without looping the time
            // runs past the length, by which UpdateAll sees the end. An empty clip is left out, as
            // there is no remainder by zero.
            unheard->time = std::fmod(unheard->time, length);
        }
    }
}

void AudioSource::LeaveMixer()
{
    // Sounds that were fading out aren't worth carrying over; their voices are deleted while the
    // context is still there.
    for (const Fading& fading : std::exchange(GetFading(), {}))
    {
        alDeleteSources(1, &fading.voice);
    }
    for (AudioSource* source : GetSounding())
    {
        if (source->voice != 0)
        {
            // Time and state must be read before the voice is deleted. The source stays in the
            // list for ReturnToMixer.
            source->unheard = Unheard{source->GetTime(), GetState(source->voice) == AL_PAUSED};
            alDeleteSources(1, &source->voice);
            source->voice = 0;
        }
    }
}

void AudioSource::ReturnToMixer()
{
    // The list is emptied first, because Play enters each source again while this loop runs.
    for (AudioSource* source : std::exchange(GetSounding(), {}))
    {
        const Unheard former = source->unheard.value_or(Unheard{});
        // Otherwise Play would keep it unheard instead of asking for a voice.
        source->unheard.reset();
        source->Play();
        // Play may still leave it unheard, as when it is drowned; it then only gets its time back.
        if (source->unheard)
        {
            source->unheard->time = former.time;
        }
        else if (source->voice != 0)
        {
            alSourcef(source->voice, AL_SEC_OFFSET, former.time);
        }
        if (former.isPaused)
        {
            source->Pause();
        }
    }
}

const std::vector<AudioSource*>& AudioSource::GetAllSounding()
{
    return GetSounding();
}

void AudioSource::UpdateAll()
{
    EndFaded();
    static std::vector<AudioSource*> standing; // kept for its memory
    // A copy, since Stop erases from the list that would be walked.
    standing = GetSounding();
    for (AudioSource* source : standing)
    {
        source->PassUnheard();
        const auto hasEnded = [source]
        {
            return source->unheard ? source->unheard->time >= source->clip->GetLength()
                                   : GetState(source->voice) == AL_STOPPED;
        };
        // The clip is checked first: hasEnded reads its length. A paused voice isn't stopped, so
        // it stays.
        if (!source->clip || hasEnded())
        {
            source->Stop();
            if (source->isPlayedOnce)
            {
                source->GetNode().Destroy();
            }
        }
        else if (source->isPositional)
        {
            // Its node may have moved since the last frame; other sources have no place to follow.
            source->Apply();
        }
    }
}

} // namespace Engine

DESCRIBE(Engine::AudioSource, Engine::Component)
{
    // These three go through their setters, so setting a clip stops the old sound, and loop and
    // volume reach a voice that is already playing.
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
