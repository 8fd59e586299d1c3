#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// Plays one clip at a time; a node may carry several. It falls silent when it goes off and when its clip is
/// unloaded. The same sound is heard a few times at once: more of them would only be louder.
class AudioSource : public Component
{
public:
    bool playOnAwake = true;
    /// It is heard from where its node is, if the clip has one channel; else the same everywhere.
    bool isPositional = false;
    float minDistance = 1; // full volume up to here, then less and less
    float maxDistance = 500;
    float pitch = 1; // at the next Play()

    Held<AudioClip> GetClip() const { return clip; }
    /// Ends what is playing.
    void SetClip(Held<AudioClip> value);
    bool IsLooping() const { return isLooping; }
    void SetLooping(bool value);
    float GetVolume() const { return volume; }
    void SetVolume(float value);

    /// From the start, or from where it was paused.
    void Play();
    void Pause();
    void Stop();
    bool IsPlaying() const;
    float GetTime() const; // in seconds, within the clip

    /// For short sounds that nobody needs to stop. A higher pitch is faster too.
    static void PlayOnce(const Held<AudioClip>& clip, float volume = 1, float pitch = 1);

    static void UpdateAll();
    /// All that play or are paused, in the order in which they began.
    static const std::vector<AudioSource*>& GetAllSounding();
    /// All that sounds goes on unheard, and is heard again from where it is then.
    static void LeaveMixer();
    static void ReturnToMixer();

private:
    void OnEnabled() override;
    void OnDisabled() override;

    void Apply() const;
    void PassUnheard();
    bool IsDrowned() const;

    Held<AudioClip> clip;
    bool isLooping = false;
    float volume = 1;
    bool isPlayedOnce = false; // and goes then, with its node
    unsigned voice = 0;        // OpenAL's source, while it plays or is paused
    /// The same where nobody hears it, or hears it among its like: only its time goes on.
    struct Unheard
    {
        float time = 0;
        bool isPaused = false;
    };
    std::optional<Unheard> unheard;
};

} // namespace Engine
