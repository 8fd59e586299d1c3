/*
 * Plays the game's music, effects and voices through audio sources on one node that outlives
 * scenes and follows the camera. Music has a source of its own, and a request number that lets
 * only the latest load start. Effects take sources from a pool, and a routine gives each one back
 * after the length of its clip; loops started by PlayAudioByClip are given back by StopSkillAudio.
 * Effects that silence the music are counted, and it starts again when the last has ended. Whether
 * music and sound are on is kept on disk.
 */
#include "client/services/Audio.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/DiskManager.h"
#include "client/base/Language.h"
#include "client/base/Services.h"
#include "client/heroes/BattleTerms.h"
#include "client/records/BattleTypes.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"

namespace Client
{

using Engine::Json;

namespace
{

constexpr const char* MusicSetting = "isBgMusicOn";
constexpr const char* SoundSetting = "isSoundOn";

// An AreaType of 1 is decisive, whatever the ItemID; the first level has its own track only
// outside such areas.
int TrackOf(const TavGamePlay::MapLevelItem& level)
{
    constexpr int firstLevel = 10000;
    return level.AreaType == 1 ? 1002 : level.ItemID == firstLevel ? 1006 : 1005;
}

Audio::Clip ToClip(const std::shared_ptr<Engine::Asset>& asset)
{
    // An asset that is no audio clip becomes null here, and PlayMusic then ignores it.
    return Audio::Clip(std::dynamic_pointer_cast<Engine::AudioClip>(asset));
}

} // namespace

void Audio::OnCreated()
{
    // Read first, so that both switches are known before anything can be played.
    ReadSettings();
    GetNode().KeepAcrossScenes();
    music = AddSource(true, 0.5f);
    // The two voices have fixed sources outside the effects pool, so stopping or pausing effects
    // does not touch them.
    guideVoice = AddSource(false, 1);
    actorLines = AddSource(false, 1);
}

void Audio::ReadSettings()
{
    Json settings = DiskManager::ReadTempDataFromDisk("Settings");
    if (!settings.IsObject())
    {
        settings = Json::Object();
    }
    bool isComplete = true;
    for (const char* name : {MusicSetting, SoundSetting})
    {
        // A missing entry and one of the wrong type are treated alike: both count as switched on.
        if (!settings[name].IsBool())
        {
            settings.Set(name, true); // the other settings in there stay
            isComplete = false;
        }
    }
    isMusicOn = settings[MusicSetting].AsBool();
    isSoundOn = settings[SoundSetting].AsBool();
    // Written only when something was filled in, so a complete file is not rewritten at each
    // start.
    if (!isComplete)
    {
        DiskManager::WriteTempDataToDisk("Settings", settings);
    }
}

void Audio::OnStarted()
{
    camera = Services::mainCamera;
    // These names are tried in order, and only while no camera has been found.
    for (const char* name : {"camera_main", "camera_cutscenes"})
    {
        if (!camera)
        {
            camera = Engine::Node::Find(name);
        }
    }
}

void Audio::OnFrame()
{
    if (camera)
    {
        const Engine::Vector3 place = camera->GetPosition();
        // Height stays at 0: a camera at (3, 10, 5) puts this node at (3, 0, 5).
        GetNode().SetPosition({place.x, 0, place.z});
        GetNode().SetRotation(camera->GetRotation());
    }
}

Engine::AudioSource& Audio::AddSource(bool isLooping, float volume)
{
    auto& source = GetNode().Add<Engine::AudioSource>();
    // Otherwise the source could start by itself, before it has been given its clip.
    source.playOnAwake = false;
    source.SetLooping(isLooping);
    source.SetVolume(volume);
    return source;
}

// Music

void Audio::PlayBgMusic()
{
    if (!isMusicOn)
    {
        return;
    }
    // Each call outdates the loads before it. If track 1 arrives after track 2 was asked for, its
    // number no longer matches and it is dropped.
    const uint64_t request = ++musicRequest;
    // The reference is tested on arrival, as this component may have been destroyed while the
    // track was loading.
    const auto play = [self = Engine::Ref(this), request](const std::shared_ptr<Engine::Asset>& asset)
    {
        if (self)
        {
            self->PlayMusic(request, ToClip(asset));
        }
    };
    const auto playTrack = [&play](int id)
    {
        AssetLoader::DoLoadAssetAsyncJob(StaticConfigManager::GetInstance().GetAudioItemByItemID(id)->Path,
                                         play, AssetUnloadMode::Resident, false);
    };
    const auto& battle = BattleTerms::Get();
    if (battle.type != TavGamePlay::BattleTypes::None)
    {
        // The new track is not held back by effects that silenced the old one. When they end,
        // EndSilence keeps the count from going below 0.
        musicPauses = 0;
        playTrack(TrackOf(battle.GetLevel())); // the last one plays until this one is there
        return;
    }
    music->Stop();
    if (TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene ==
        "MainScene") // the player is there, or on his way
    {
        playTrack(1001);
    }
    else
    {
        AssetLoader::LoadResourcesAsync("Audio/BackgroundSound/Loading_Bg.wav", play);
    }
}

void Audio::PlayMusic(uint64_t request, const Clip& clip)
{
    // A load that failed or is out of date changes nothing, so whatever plays now goes on.
    if (request == musicRequest && clip)
    {
        music->SetClip(clip);
        music->Play();
    }
}

void Audio::StopBgMusic()
{
    // Otherwise a later ResumeAll would start music that was stopped on purpose.
    isMusicHeld = false;
    ++musicRequest; // nor may a track start that is still on its way
    music->Stop();
}

void Audio::PauseBgMusic()
{
    // The clip stays in place, which ResumeBgMusic relies on to go on with it.
    music->Pause();
}

void Audio::ResumeBgMusic()
{
    // Without a clip there is nothing to resume, and music that already plays is left alone.
    if (isMusicOn && music->GetClip() && !music->IsPlaying())
    {
        music->Play();
    }
}

void Audio::TurnOnMusic()
{
    DiskManager::WriteSetting(MusicSetting, true);
    // Must be set before the call below, which does nothing while the music is off.
    isMusicOn = true;
    PlayBgMusic();
}

void Audio::TurnOffMusic()
{
    DiskManager::WriteSetting(MusicSetting, false);
    isMusicOn = false;
    StopBgMusic();
}

// The scene's own sound

void Audio::InitSceneAudio()
{
    const auto* node = Engine::Node::Find("Scene_Audio");
    // A scene without the node clears the reference to the last scene's sound, and PlaySceneAudio
    // then does nothing.
    sceneSound = node != nullptr ? node->Get<Engine::AudioSource>() : nullptr;
    if (sceneSound)
    {
        // It may have begun with the scene; from here on it waits for PlaySceneAudio, which heeds
        // the sound setting.
        sceneSound->Stop();
        sceneSound->playOnAwake = false;
    }
}

void Audio::PlaySceneAudio()
{
    if (isSoundOn && sceneSound)
    {
        sceneSound->Play();
    }
}

// Effects

void Audio::PreloadAudioSources()
{
    // Gives up the old sources first, so that repeated calls do not pile up components on the
    // node.
    ClearAudioSource();
    while (free.size() < AudioSource_Count)
    {
        free.emplace_back(AddSource(false, 1));
    }
    // From here on effects lists every pooled source, busy or not, and free only the idle ones
    // among them.
    effects = free;
}

void Audio::ClearAudioSource()
{
    PoolManager::GetInstance().AudioClipPools.clear();
    // The waiting routines must go before the sources do, or they would later try to give back
    // what is destroyed here.
    StopAllRoutines();
    for (const Source& source : std::exchange(effects, {}))
    {
        if (source)
        {
            source->Destroy();
        }
    }
    // These entries refer to the sources just destroyed; TakeSource must not hand them out.
    free.clear();
    musicPauses = 0; // whoever would have taken them back has been stopped
    silentLoops.clear();
}

Engine::AudioSource& Audio::TakeSource()
{
    // When all are busy the pool grows by one. The new source is entered in effects only, and
    // reaches free when its effect ends.
    if (free.empty())
    {
        effects.emplace_back(AddSource(false, 1));
        return *effects.back();
    }
    // Taken from the front while EndEffect adds at the back, so the one idle longest is used
    // first.
    const Source taken = free.front();
    free.erase(free.begin());
    return *taken;
}

void Audio::EndEffect(Source source)
{
    const auto place = std::ranges::find(effects, source);
    // Ignores a source that is gone, not from the pool or already idle, so ending the same effect
    // twice does not put it into free twice.
    if (!source || place == effects.end() || std::ranges::find(free, source) != free.end())
    {
        return;
    }
    // Replaced, not used again: whoever still refers to it must not stop the next effect.
    source->Destroy();
    *place = AddSource(false, 1);
    // The replacement sits in the old one's slot, so the size of the pool does not change.
    free.push_back(*place);
}

// Having a clip is what counts, not being heard: paused effects and those that have just run out
// are included. The scene's sound is added whenever there is one.
std::vector<Engine::AudioSource*> Audio::GetPlayingEffects() const
{
    std::vector<Engine::AudioSource*> playing;
    for (const Source& source : effects)
    {
        if (source && source->GetClip())
        {
            playing.push_back(source.Get());
        }
    }
    if (sceneSound)
    {
        playing.push_back(sceneSound.Get());
    }
    return playing;
}

void Audio::StopSoundEffect()
{
    // Stopping does not give the sources back; that still happens when their routines end or
    // StopSkillAudio is called.
    for (Engine::AudioSource* source : GetPlayingEffects())
    {
        source->Stop();
    }
}

void Audio::PauseSoundEffect()
{
    for (Engine::AudioSource* source : GetPlayingEffects())
    {
        // Only what is heard now is noted, so a second pause in a row adds nothing twice.
        if (source->IsPlaying())
        {
            pausedEffects.emplace_back(source);
            source->Pause();
        }
    }
}

void Audio::ResumeSoundEffect()
{
    // One that had ended, though game time has not come to its end yet, is not heard twice.
    for (const Source& source : std::exchange(pausedEffects, {}))
    {
        // The list has been emptied already, so with sound off these effects are forgotten, not
        // kept for later. The clip is missing if StopSkillAudio was called during the pause.
        if (isSoundOn && source && source->GetClip())
        {
            source->Play();
        }
    }
    PlaySceneAudio(); // sound may have been switched on meanwhile
}

void Audio::PauseAll()
{
    // Combined with the old value: a second PauseAll finds the music already silent and must not
    // forget that it was playing before the first.
    isMusicHeld |= music->IsPlaying();
    PauseBgMusic();
    PauseSoundEffect();
}

void Audio::ResumeAll()
{
    // Music that was not playing at the pause stays silent, and the flag is used up so that the
    // next ResumeAll does not act on it.
    if (std::exchange(isMusicHeld, false))
    {
        ResumeBgMusic();
    }
    ResumeSoundEffect();
}

void Audio::TurnOnSound()
{
    DiskManager::WriteSetting(SoundSetting, true);
    // Starts nothing by itself; effects asked for from now on are played.
    isSoundOn = true;
}

void Audio::TurnOffSound()
{
    DiskManager::WriteSetting(SoundSetting, false);
    // Only blocks new effects. Those under way go on until they end or StopSoundEffect is called.
    isSoundOn = false;
}

Audio::Source Audio::Start(const Clip& clip, bool loop, float volume, bool needPauseBgMusic)
{
    Engine::AudioSource& source = TakeSource();
    if (needPauseBgMusic)
    {
        // Each count must be matched by one EndSilence, or the music stays paused.
        ++musicPauses;
        PauseBgMusic();
    }
    source.SetClip(clip);
    // Loop and volume are set each time, as pooled sources are created with defaults that need not
    // fit this effect.
    source.SetLooping(loop);
    source.SetVolume(volume);
    source.Play();
    return source;
}

bool Audio::CanBeHeard() const
{
    // With followers the sound counts as heard even if this machine's own output is not.
    return isSoundOn && (Engine::AudioOutput::IsHeard() || Engine::AudioOutput::followers > 0);
}

Audio::Source Audio::PlayAudioByClip(const Clip& clip, bool loop, float volume, bool needPauseBgMusic,
                                     std::shared_ptr<AudioList> audioList)
{
    // Callers get null when nothing is played, and no source is taken from the pool.
    if (!CanBeHeard() || !clip)
    {
        return nullptr;
    }
    const Source source = Start(clip, loop, volume, needPauseBgMusic);
    if (!loop)
    {
        // The routine keeps the audioList alive until the clip has ended, and takes the source out
        // of it then.
        StartRoutine(WaitForEnd(source, clip->GetLength(), needPauseBgMusic, std::move(audioList)));
    }
    else if (needPauseBgMusic)
    {
        // No routine waits for a loop, so this list remembers that StopSkillAudio owes the music
        // an EndSilence.
        silentLoops.push_back(source);
    }
    return source;
}

void Audio::PlayAudioById(int audioId, bool loop, float volume, bool needPauseBgMusic)
{
    // Asked before loading, so that no clip is fetched for a sound nobody would hear.
    if (!CanBeHeard())
    {
        return;
    }
    PoolManager::GetInstance().LoadAudioClipById(
        audioId,
        [self = Engine::Ref(this), loop, volume, needPauseBgMusic](const Clip& clip)
        {
            // The clip can arrive after this component is gone, or not at all.
            if (self && clip)
            {
                // It ends after one length of the clip even if it loops: nobody else could end it.
                const Source source = self->Start(clip, loop, volume, needPauseBgMusic);
                self->StartRoutine(self->WaitForEnd(source, clip->GetLength(), needPauseBgMusic, nullptr));
            }
        });
}

void Audio::PlayEffect(int audioId)
{
    // An id of 0 stands for no sound, and without the audio service the call is ignored, so
    // callers need not check either.
    if (audioId != 0 && Services::audio)
    {
        Services::audio->PlayAudioById(audioId, false, 1, false);
    }
}

Engine::Routine Audio::WaitForEnd(Source source, float length, bool needPauseBgMusic,
                                  std::shared_ptr<AudioList> audioList)
{
    co_await Engine::WaitSeconds(length);
    // Done before EndEffect destroys the source, while the entry in the list can still be matched.
    if (audioList)
    {
        std::erase(*audioList, source);
    }
    EndEffect(source);
    if (needPauseBgMusic)
    {
        EndSilence();
    }
}

void Audio::EndSilence()
{
    // With two such effects at once, the first to end brings the count from 2 to 1 and the music
    // stays silent; the second brings it to 0. Stopping at 0 covers a count that was reset in
    // between.
    musicPauses = std::max(musicPauses - 1, 0);
    if (musicPauses == 0)
    {
        // The track is chosen anew instead of resumed, since the battle or scene may have changed
        // during the silence.
        PlayBgMusic();
    }
}

void Audio::StopSkillAudio(Source source)
{
    if (source)
    {
        // Read now, because EndEffect destroys the source further down.
        const bool isLooping = source->IsLooping();
        source->SetClip(nullptr); // or ResumeSoundEffect() would play it again
        // A source that does not loop is left to its WaitForEnd, which gives it back and ends the
        // silence when the time is up. Doing it here as well would count the silence down twice.
        if (isLooping)
        {
            // Taken out before EndEffect, while the reference still matches its entry. Only a loop
            // that silenced the music is found here.
            const bool wasSilent = std::erase(silentLoops, source) > 0;
            EndEffect(source);
            if (wasSilent)
            {
                EndSilence();
            }
        }
    }
}

// Voices

void Audio::ConfigActorSilenceState()
{
    IsActorSilenced = Language::IsEnglish();
}

void Audio::PlayGuideAudio(const Clip& clip)
{
    if (clip && MayTalk())
    {
        // The guide has a single source, so a new clip replaces the one being spoken.
        guideVoice->SetClip(clip);
        guideVoice->Play();
    }
}

void Audio::PlayVoice(Source source, int audioId)
{
    // Checked before loading only; a voice already on its way is still played when it arrives.
    if (MayTalk())
    {
        PoolManager::GetInstance().LoadAudioClipById(audioId,
                                                     [source](const Clip& clip)
                                                     {
                                                         // The source is captured by reference count or
                                                         // handle, not through this component, so it is
                                                         // tested again once the clip is there.
                                                         if (source && clip)
                                                         {
                                                             source->SetClip(clip);
                                                             source->Play();
                                                         }
                                                     });
    }
}

void Audio::PlayGuideAudioById(int audioId)
{
    PlayVoice(guideVoice, audioId);
}

void Audio::PlayActorLinesAudio(int audioId)
{
    PlayVoice(actorLines, audioId);
}

void Audio::StopActorLinesAudio()
{
    actorLines->Stop();
}

Audio::Source Audio::PlayActorDubByClip(const Clip& clip)
{
    // Dubs use the effects pool, unlike the guide and the actor lines, so they can overlap, and
    // StopSoundEffect reaches them.
    return MayTalk() ? PlayAudioByClip(clip, false, 1, false) : nullptr;
}

void Audio::PlayActorDubById(int audioId)
{
    if (MayTalk())
    {
        PlayAudioById(audioId, false, 1, false);
    }
}

} // namespace Client

DESCRIBE(Client::Audio, Engine::Component)
{
    Method("PlayBgMusic", &Self::PlayBgMusic);
    Method("StopBgMusic", &Self::StopBgMusic);
    Method("PauseBgMusic", &Self::PauseBgMusic);
    Method("ResumeBgMusic", &Self::ResumeBgMusic);
    Method("InitSceneAudio", &Self::InitSceneAudio);
    Method("PlaySceneAudio", &Self::PlaySceneAudio);
    Method("PreloadAudioSources", &Self::PreloadAudioSources);
    Method("ClearAudioSource", &Self::ClearAudioSource);
    Method("StopSoundEffect", &Self::StopSoundEffect);
    Method("PauseSoundEffect", &Self::PauseSoundEffect);
    Method("ResumeSoundEffect", &Self::ResumeSoundEffect);
    Method("TurnOnMusic", &Self::TurnOnMusic);
    Method("TurnOffMusic", &Self::TurnOffMusic);
    Method("TurnOnSound", &Self::TurnOnSound);
    Method("TurnOffSound", &Self::TurnOffSound);
    Property("IsSoundOn", &Self::IsSoundOn);
    Field("IsActorSilenced", &Self::IsActorSilenced);
    Method("ConfigActorSilenceState", &Self::ConfigActorSilenceState);
    Method("PlayGuideAudio", &Self::PlayGuideAudio);
    Method("PlayGuideAudioById", &Self::PlayGuideAudioById);
    Method("PlayActorLinesAudio", &Self::PlayActorLinesAudio);
    Method("StopActorLinesAudio", &Self::StopActorLinesAudio);
    Method("PlayActorDubByClip", &Self::PlayActorDubByClip);
    Method("PlayActorDubById", &Self::PlayActorDubById);
    // A method pointer does not carry the default for the last parameter, so a lambda leaves it
    // out. The plus sign turns it into a plain function pointer.
    Method(
        "PlayAudioByClip",
        +[](Self& self, const Self::Clip& clip, bool loop, float volume, bool needPauseBgMusic)
        { return self.PlayAudioByClip(clip, loop, volume, needPauseBgMusic); });
    // Registered under the same name with one argument more, whose value is ignored.
    Method(
        "PlayAudioByClip", // scripts have no such list, and pass nil for it
        +[](Self& self, const Self::Clip& clip, bool loop, float volume, bool needPauseBgMusic,
            const Engine::Value&) { return self.PlayAudioByClip(clip, loop, volume, needPauseBgMusic); });
    Method("PlayAudioById", &Self::PlayAudioById);
    Method("StopSkillAudio", &Self::StopSkillAudio);
}
