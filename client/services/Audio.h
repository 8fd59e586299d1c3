#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/core/Json.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class AudioSource;
class Node;
} // namespace Engine

namespace Client
{

/// All sound of the game: one music track that follows the battle and the scene, voices, and effects on
/// sources of a pool. Its object moves with the camera, over the ground.
class Audio : public Engine::Component
{
public:
    using Clip = Engine::Held<Engine::AudioClip>;
    using Source = Engine::Ref<Engine::AudioSource>;
    /// Sources that their owner may want to stop. They leave it when they end.
    using AudioList = std::vector<Source>;

    static constexpr size_t AudioSource_Count = 15;

    void PlayBgMusic();
    void StopBgMusic();
    void PauseBgMusic();
    void ResumeBgMusic();
    void TurnOnMusic();
    void TurnOffMusic();

    /// Takes the new scene's own sound.
    void InitSceneAudio();
    void PlaySceneAudio();

    void PreloadAudioSources();
    void ClearAudioSource();
    void StopSoundEffect();
    void PauseSoundEffect();
    void ResumeSoundEffect();
    /// While a battle stands still. What was silent before stays so.
    void PauseAll();
    void ResumeAll();
    void TurnOnSound();
    void TurnOffSound();
    bool IsSoundOn() const { return isSoundOn; }

    /// A source reads null once its effect has ended. Null while sound is off.
    Source PlayAudioByClip(const Clip& clip, bool loop, float volume, bool needPauseBgMusic,
                           std::shared_ptr<AudioList> audioList = nullptr);
    void PlayAudioById(int audioId, bool loop, float volume, bool needPauseBgMusic);
    /// Once, beside whatever sounds. 0 is no effect, and a game without sound has none.
    static void PlayEffect(int audioId);
    void StopSkillAudio(Source source);

    void PlayGuideAudio(const Clip& clip);
    void PlayGuideAudioById(int audioId);
    void PlayActorLinesAudio(int audioId);
    void StopActorLinesAudio();
    Source PlayActorDubByClip(const Clip& clip);
    void PlayActorDubById(int audioId);
    /// There are no voices for players who read English.
    void ConfigActorSilenceState();
    bool IsActorSilenced = false;

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

    Engine::AudioSource& AddSource(bool isLooping, float volume);
    Engine::AudioSource& TakeSource();
    void EndEffect(Source source);
    void EndSilence();
    bool CanBeHeard() const;
    Engine::Routine WaitForEnd(Source source, float length, bool needPauseBgMusic,
                               std::shared_ptr<AudioList> audioList);
    std::vector<Engine::AudioSource*> GetPlayingEffects() const;
    Source Start(const Clip& clip, bool loop, float volume, bool needPauseBgMusic);
    void PlayMusic(uint64_t request, const Clip& clip);
    void PlayVoice(Source source, int audioId);
    void ReadSettings();
    bool MayTalk() const { return isSoundOn && !IsActorSilenced; }

    Source music;
    Source guideVoice;
    Source actorLines;
    Source sceneSound;
    std::vector<Source> effects; // all of the pool
    std::vector<Source> free;
    std::vector<Source> pausedEffects;
    bool isMusicHeld = false; // by PauseAll()
    Engine::Ref<Engine::Node> camera;
    bool isMusicOn = true;
    bool isSoundOn = true;
    int musicPauses = 0;       // effects that want silence around them
    AudioList silentLoops;     // those of them that last until their owner stops them
    uint64_t musicRequest = 0; // only the latest track may start
};

} // namespace Client
