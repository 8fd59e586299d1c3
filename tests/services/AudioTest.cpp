/*
 * Checks what the audio service plays by giving it short generated tones and looking at its
 * sources. The fixture packs the tones, names them in an audio table and sets up the pool, the
 * scene driver and the battle manager before it creates the service. The tests then change the
 * scene, the battle or the settings, call the service and step the world, since clips asked for by
 * scene or id arrive some frames later. Results are read as the name of the playing clip and the
 * number of sources on the object, so both the order and the count of sources matter.
 */
#include "client/services/Audio.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/DiskManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/records/BattleTypes.h"
#include "client/records/MapLevelItem.h"
#include "client/records/RecordFields.h"
#include "client/records/StaticConfigManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/ui/widgets/UIPlaySound.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/io/Files.h"
#include "tests/courses/SoundWatch.h"
#include "tests/support/PackedContent.h"
#include "tests/support/Tables.h"

using namespace Client;
using Engine::AudioClip;
using TavGamePlay::BattleTypes;

namespace
{

class AudioTest : public Testing::PackedContent
{
protected:
    AudioTest()
    {
        // The first entry is spelled std::pair so that the list has a type to deduce; the braced
        // ones after it follow that type. Music lasts 2 seconds and so outlives the steps between
        // checks, while the 0.2 second effect ends within a few steps.
        for (const auto& [file, seconds] : {std::pair("sounds/Music/Main.wav", 2.0f),
                                            {"sounds/Music/Battle.wav", 2.0f},
                                            {"sounds/Music/First.wav", 2.0f},
                                            {"sounds/Music/Area.wav", 2.0f},
                                            {"sounds/Effects/Hit.wav", 0.2f},
                                            {"resources/Audio/BackgroundSound/Loading_Bg.wav", 2.0f}})
        {
            AddFile(file, Tone(seconds));
        }
        // Packing comes after the last AddFile, and the table then gives ids to the packed paths.
        // The login track has no row in it, because it is found by its resource path.
        Pack();
        Testing::LoadTables(
            {{"audio", R"([{"id": 1001, "path": "Music/Main.wav"}, {"id": 1005, "path": "Music/Battle.wav"},
                                           {"id": 1006, "path": "Music/First.wav"}, {"id": 1002, "path": "Music/Area.wav"}, {"id": 7, "path": "Effects/Hit.wav"}])"}});
        StaticConfigManager::GetInstance().InitConfigData();
        Engine::Node::Create("pools").Add<PoolManager>();
        // The tests change the scene by writing this driver's field; no scene is really loaded.
        driver = &Engine::Node::Create("driver").Add<TavDaemon::AsyncLoadSceneManager>();
        driver->CurrentAsyncLoadScene = "LoginScene";
        // The taker holds a pointer to this fixture, so the destructor has to take it away before
        // the next test is built.
        Engine::AudioOutput::SetTaker(
            [this](std::span<const int16_t> samples)
            {
                for (const int16_t sample : samples)
                {
                    // Widened to int first, even the lowest sample, -32768, has a positive
                    // magnitude.
                    loudest = std::max(loudest, std::abs(int(sample)));
                }
            });
        Services::battleManager = Engine::Node::Create("daemon").Add<TavGamePlay::BattleManager>();
        audio = &Engine::Node::Create("audio").Add<Audio>();
    }
    ~AudioTest() override { Engine::AudioOutput::SetTaker(nullptr); }

    // Makes a mono square wave at 8000 samples a second and returns the bytes of the WAV file. The
    // sign changes after 10 samples, so a period is 20 samples, or 400 Hz; 0.2 seconds come to
    // 1600 samples.
    std::string Tone(float seconds) const
    {
        // The same scratch file is written again for each tone; only the bytes read back are kept.
        const auto file = folder / "tone.wav";
        {
            // The inner block ends the writer's life before the file is read back, so that nothing
            // is left unwritten.
            Engine::WaveWriter writer(file, 1, 8000);
            std::vector<int16_t> samples(static_cast<size_t>(seconds * 8000));
            for (size_t i = 0; i < samples.size(); ++i)
            {
                samples[i] = i / 10 % 2 == 0 ? 8000 : -8000;
            }
            writer.Write(samples);
        }
        return *Engine::Files::Read(file);
    }

    /// The first source on the object carries the music.
    std::string Track() const
    {
        const auto* music = audio->GetNode().Get<Engine::AudioSource>();
        const std::string name = music->IsPlaying() && music->GetClip() ? music->GetClip()->GetName() : "";
        return std::filesystem::path(name).stem();
    }
    // Counts the three fixed sources (music, guide and story lines) together with those made for
    // effects, hence the "3 +" in the checks.
    size_t CountSources() const { return audio->GetNode().GetAll<Engine::AudioSource>().size(); }

    TavDaemon::AsyncLoadSceneManager* driver = nullptr;
    Audio* audio;
    // The peak of all samples since the fixture was built; it is not reset between steps.
    int loudest = 0;
};

TEST_F(AudioTest, MusicFollowsTheSceneAndTheBattle)
{
    audio->PlayBgMusic();
    Step(3);
    EXPECT_EQ(Track(), "Loading_Bg");
    // The tones swing between 8000 and -8000, so a peak over 1000 shows that sound reached the
    // output and not merely that a source claims to play.
    EXPECT_GT(loudest, 1000);
    driver->CurrentAsyncLoadScene = "MainScene";
    audio->PlayBgMusic();
    // Leaving the login track silences it at once, and the new one is heard only when its clip has
    // arrived. Compare the change to battle music below, where the old track plays on meanwhile.
    EXPECT_EQ(Track(), "");
    Step(3);
    EXPECT_EQ(Track(), "Main");

    Services::battleManager->type = BattleTypes::PVE;
    audio->PlayBgMusic();
    EXPECT_EQ(Track(), "Main"); // until the other is there
    Step(3);
    EXPECT_EQ(Track(), "Battle");
    // The choice of track narrows step by step: a battle alone gives id 1005, the level with
    // ItemID 10000 gives 1006, and an AreaType of 1 on that same level gives 1002.
    const auto level = std::make_shared<TavGamePlay::MapLevelItem>();
    level->ItemID = 10000;
    Services::battleManager->level = level;
    audio->PlayBgMusic();
    // The stop comes while the clip for the level is still loading, so a late arrival must not
    // start the music again.
    audio->StopBgMusic(); // the track on its way stays silent too
    Step(5);
    EXPECT_EQ(Track(), "");
    audio->PlayBgMusic();
    Step(3);
    EXPECT_EQ(Track(), "First");
    level->AreaType = 1; // counts more than the level itself
    audio->PlayBgMusic();
    Step(3);
    EXPECT_EQ(Track(), "Area");

    audio->PauseBgMusic();
    EXPECT_EQ(Track(), "");
    // Resuming needs no step, because the clip is still on the source.
    audio->ResumeBgMusic();
    EXPECT_EQ(Track(), "Area");
}

TEST_F(AudioTest, SettingsKeepWhatOthersStoreThere)
{
    // Creating the service in the fixture has already stored both settings as on.
    EXPECT_EQ(DiskManager::ReadTempDataFromDisk("Settings").Write(),
              R"({"isBgMusicOn":true,"isSoundOn":true})");
    // This replaces the stored object as another user of the same file would, with a key the
    // service does not know and without isBgMusicOn.
    DiskManager::WriteTempDataToDisk("Settings",
                                     *Engine::Json::Parse(R"({"isSoundOn": false, "autoBattle": 1})"));
    auto& second = Engine::Node::Create("second").Add<Audio>();
    EXPECT_FALSE(second.IsSoundOn());
    second.TurnOffMusic();
    // Only the music key is added. The service merges into what is on disk, so autoBattle survives
    // and the keys keep their order, with the new one last.
    EXPECT_EQ(DiskManager::ReadTempDataFromDisk("Settings").Write(),
              R"({"isSoundOn":false,"autoBattle":1,"isBgMusicOn":false})");
    second.PlayBgMusic();
    Step(3);
    // The choice holds for the instance that made it and, through the disk, for the third one as
    // well.
    EXPECT_FALSE(second.GetNode().Get<Engine::AudioSource>()->IsPlaying());
    auto& third = Engine::Node::Create("third").Add<Audio>(); // after the next start
    third.PlayBgMusic();
    Step(3);
    EXPECT_FALSE(third.GetNode().Get<Engine::AudioSource>()->IsPlaying());
}

TEST_F(AudioTest, EffectsEndWithTheirClipAndTheMusicWaitsForTheLast)
{
    driver->CurrentAsyncLoadScene = "MainScene";
    audio->PlayBgMusic();
    audio->PreloadAudioSources();
    Step(3);
    // Preloading makes the sources for effects ahead of time, before any sound is asked for.
    EXPECT_EQ(CountSources(), 3 + Audio::AudioSource_Count);
    Audio::Clip clip;
    // The callback keeps the clip, so that later calls can play it at once without waiting for the
    // pool.
    PoolManager::GetInstance().LoadAudioClipById(7, [&clip](const std::shared_ptr<AudioClip>& loaded)
                                                 { clip = loaded; });
    Step(2);
    ASSERT_TRUE(clip);
    const auto list = std::make_shared<Audio::AudioList>();
    // The last argument but one tells whether the effect holds the music back. The list is the
    // owner's own record of what is playing, and the service removes the source from it when the
    // clip ends.
    list->push_back(audio->PlayAudioByClip(clip, false, 1, true, list));
    for (int i = 0; i < 15; ++i)
    {
        // Only the fourth of these holds the music. With the one above there are two holders among
        // 16 sounds, and the music may return only after both have ended.
        audio->PlayAudioById(7, false, 1, i == 3);
    }
    EXPECT_EQ(CountSources(), 3 + 16u);
    // Sixteen overlapping plays need sixteen sources, since a source that was reused too early
    // would cut off the sound before it.
    EXPECT_EQ(std::ranges::count_if(audio->GetNode().GetAll<Engine::AudioSource>(),
                                    &Engine::AudioSource::IsPlaying),
              16)
        << "each of its own";
    EXPECT_EQ(Track(), "");
    Step(12);
    EXPECT_TRUE(list->empty());
    EXPECT_EQ(Track(), "Main");

    // What its owner has stopped stays silent when a paused battle goes on.
    const Audio::Source shot = audio->PlayAudioByClip(clip, false, 1, false);
    const Audio::Source other = audio->PlayAudioByClip(clip, false, 1, false);
    audio->StopSkillAudio(shot);
    audio->PauseSoundEffect();
    audio->ResumeSoundEffect();
    EXPECT_FALSE(shot->IsPlaying());
    EXPECT_TRUE(other->IsPlaying());
    // After the clip's length both handles are empty, the stopped one as well as the one that
    // played to its end.
    Step(12);
    EXPECT_FALSE(shot || other);

    // Nor is one heard again that had ended, or music that was off.
    const Audio::Source ended = audio->PlayAudioByClip(clip, false, 1, false);
    ended->Stop();
    audio->PauseAll();
    // The second pause finds everything silent already. It must not overwrite what the first one
    // noted, or a single resume would not bring the music back.
    audio->PauseAll();
    audio->ResumeAll();
    EXPECT_FALSE(ended->IsPlaying());
    EXPECT_EQ(Track(), "Main");
    audio->StopBgMusic();
    audio->PauseAll();
    audio->ResumeAll();
    EXPECT_EQ(Track(), "");
    audio->ResumeBgMusic(); // scripts start it so
    EXPECT_EQ(Track(), "Main");
    // Lets the effect stopped above be collected, so that its source is free again for the part
    // below.
    Step(12);

    // A loop ends by its owner's word, once, whether sound is on or not, and gives the music back.
    const Audio::Source loop = audio->PlayAudioByClip(clip, true, 1, true);
    EXPECT_EQ(Track(), "");
    audio->TurnOffSound();
    // With sound off no source is handed out, and the caller gets an empty handle.
    EXPECT_FALSE(audio->PlayAudioByClip(clip, false, 1, false));
    audio->StopSkillAudio(loop);
    EXPECT_FALSE(loop);
    // The handle is empty by now, so stopping again must not release the music a second time.
    audio->StopSkillAudio(loop);
    Step(3);
    EXPECT_EQ(Track(), "Main");
    // Finished sources stay on the object for reuse; the count is still the peak of 16.
    EXPECT_EQ(CountSources(), 3 + 16u);
    audio->TurnOnSound();
    audio->PlayAudioByClip(clip, false, 1, true);
    // Clearing removes the effect sources while one of them still holds the music, and leaves the
    // three fixed ones.
    audio->ClearAudioSource();
    EXPECT_EQ(CountSources(), 3u);
    audio->PlayAudioByClip(clip, false, 1, true); // the one that was cleared away no longer holds the music
    Step(15);
    EXPECT_EQ(Track(), "Main");
}

TEST_F(AudioTest, AnEffectWhoseFileIsMissingLeavesTheMusicAlone)
{
    // The bundle with the effects goes, while the table still lists id 7, so the lookup succeeds
    // and the load fails.
    Engine::Files::Delete(folder / "content/AssetBundles/Android/AssetBundles/sounds/effects");
    driver->CurrentAsyncLoadScene = "MainScene";
    audio->PlayBgMusic();
    Step(3);
    audio->PlayAudioById(7, false, 1, true);
    Step(3);
    EXPECT_EQ(Track(), "Main");
    // No source was taken for the failed effect, and the music was not held back even though the
    // call asked for it.
    EXPECT_EQ(CountSources(), 3u);
}

/// Wind, or a river: it begins when the scene is seen, and only where sounds are wanted.
TEST_F(AudioTest, VoicesSpeakUnlessHeroesAreSilent)
{
    const auto sources = audio->GetNode().GetAll<Engine::AudioSource>(); // music, guide, lines of a story
    // Works like Track but for any of the sources by index; at() stops the test on an index that
    // is not there.
    const auto hear = [&](size_t source)
    {
        const auto clip = sources.at(source)->GetClip();
        return sources[source]->IsPlaying() && clip ? std::filesystem::path(clip->GetName()).stem().string()
                                                    : "";
    };
    audio->IsActorSilenced = true;
    audio->PlayGuideAudioById(1001);
    audio->PlayActorLinesAudio(1002);
    Step(2);
    // Joined into one string, the two are empty only if both sources are silent.
    EXPECT_EQ(hear(1) + hear(2), "");
    audio->IsActorSilenced = false;
    audio->PlayGuideAudioById(1001);
    audio->PlayActorLinesAudio(1002);
    Step(2);
    EXPECT_EQ(hear(1), "Main");
    EXPECT_EQ(hear(2), "Area");
    // The clip is borrowed from the story source, so the guide changes from Main to Area. A null
    // clip after it leaves the current one playing.
    audio->PlayGuideAudio(sources[2]->GetClip());
    audio->PlayGuideAudio(nullptr);
    EXPECT_EQ(hear(1), "Area");
    audio->StopActorLinesAudio();
    EXPECT_EQ(hear(2), "");
    EXPECT_EQ(hear(1), "Area");
}

TEST_F(AudioTest, AScenesOwnSoundWaitsForTheCurtain)
{
    auto& own = Engine::Node::Create("Scene_Audio").Add<Engine::AudioSource>();
    own.SetClip(AssetLoader::LoadAsset<AudioClip>("Effects/Hit.wav"));
    own.Play();
    // Nothing is passed in: the service finds the scene's source itself and silences it although
    // it was already playing.
    audio->InitSceneAudio();
    EXPECT_FALSE(own.IsPlaying());
    audio->TurnOffSound();
    audio->PlaySceneAudio();
    EXPECT_FALSE(own.IsPlaying());
    audio->TurnOnSound();
    audio->PlaySceneAudio();
    EXPECT_TRUE(own.IsPlaying());
    // The scene's own source belongs to the sound effects, so stopping those stops it too.
    audio->StopSoundEffect();
    EXPECT_FALSE(own.IsPlaying());
}

/// A control is heard when its template says so, and silent while it is off.
TEST_F(AudioTest, ControlsAreHeardWhenTheirTriggerIsPulled)
{
    using Trigger = UIPlaySound::Trigger;
    const auto clip = AssetLoader::LoadAsset<AudioClip>("Effects/Hit.wav");
    ASSERT_TRUE(clip);
    Services::audio = audio;
    Testing::SoundWatch watch;
    // Runs one control through a fixed list of events and returns the names of those that made a
    // sound, joined by commas. Each call builds a new control, so no state of hovering or pressing
    // carries over.
    const auto listen = [&](Trigger trigger)
    {
        // Created inactive, so that the trigger and the clip are set before the first event
        // switches it on.
        Engine::Node& node = Engine::Node::Create("control", nullptr, false);
        auto& sound = node.Add<UIPlaySound>();
        sound.trigger = trigger;
        sound.audioClip = clip;
        std::string heard;
        const std::pair<const char*, std::function<void()>> events[]{
            {"on", [&] { node.SetActive(true); }},        {"over", [&] { sound.OnHover(true); }},
            {"over again", [&] { sound.OnHover(true); }}, {"press", [&] { sound.OnPress(true); }},
            {"release", [&] { sound.OnPress(false); }},   {"click", [&] { sound.OnClick(); }},
            {"out", [&] { sound.OnHover(false); }},       {"left", [&] { sound.OnSelect(false); }},
            {"chosen", [&] { sound.OnSelect(true); }},    {"off", [&] { node.SetActive(false); }},
        };
        for (const auto& [name, happen] : events)
        {
            // Listening empties the watch, so what the second call returns was caused by this
            // event alone.
            watch.Listen();
            happen();
            heard += watch.Listen().empty() ? "" : std::string(heard.empty() ? "" : ", ") + name;
        }
        return heard;
    };
    EXPECT_EQ(listen(Trigger::OnClick), "click");
    // Hovering again without leaving is not a new entry, so "over again" is missing.
    EXPECT_EQ(listen(Trigger::OnMouseOver), "over");
    // Losing the selection counts as the pointer leaving, but gaining it does not count as its
    // coming.
    EXPECT_EQ(listen(Trigger::OnMouseOut), "out, left");
    EXPECT_EQ(listen(Trigger::OnPress), "press");
    EXPECT_EQ(listen(Trigger::OnRelease), "release");
    EXPECT_EQ(listen(Trigger::Custom), "");
    EXPECT_EQ(listen(Trigger::WhenEnabled), "on");
    EXPECT_EQ(listen(Trigger::WhenDisabled), "off");
}

} // namespace
