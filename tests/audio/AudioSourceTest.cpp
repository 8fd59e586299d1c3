/*
 * Plays short made-up sounds through AudioSource in frames of 0.02 s and judges them by the
 * samples that come out. Step drives both the world and the mixer; the taker set on AudioOutput
 * gets the mixed samples, and the fixture counts them and keeps the loudest. Since measuring
 * loudness also takes frames, those are part of the times that the tests expect. The last tests
 * compare three forms of samples and read a wave file cut short at each length.
 */
#include "engine/audio/AudioSource.h"
#include "engine/audio/AudioOutput.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using namespace Engine;

// The Wave only points at the samples, so their vector is shared with the clip as its owner;
// otherwise the pointer would outlive the memory. The size is in bytes, two for each sample.
Held<AudioClip> MakeClip(std::vector<int16_t> samples)
{
    const auto kept = std::make_shared<std::vector<int16_t>>(std::move(samples));
    const auto* const bytes = reinterpret_cast<const uint8_t*>(kept->data());
    return MakeAsset<AudioClip>("clip", Wave{.samples = {bytes, kept->size() * 2}, .frequency = 22050}, kept);
}

// A square wave with 25 samples up and 25 down, so 22050 / 50 = 441 Hz. Half a second gives 11025
// samples.
Held<AudioClip> Tone(float seconds, int16_t height = 8000)
{
    std::vector<int16_t> samples;
    for (int i = 0; i < static_cast<int>(seconds * 22050); ++i)
    {
        samples.push_back(i / 25 % 2 == 0 ? height : static_cast<int16_t>(-height));
    }
    return MakeClip(std::move(samples));
}

class AudioSources : public Testing::SteppedWorld
{
protected:
    AudioSources()
    {
        AudioOutput::SetTaker(
            [this](std::span<const int16_t> samples)
            {
                taken += samples.size();
                for (const int16_t sample : samples)
                {
                    // Widened to int, where -32768 has a positive counterpart.
                    loudest = std::max(loudest, std::abs(int(sample)));
                }
            });
    }
    // The taker holds this fixture's address and must be gone before the fixture is.
    ~AudioSources() override { AudioOutput::SetTaker(nullptr); }
    // Moves the world on by the given frames, so a playing sound is that much further afterwards.
    int Loudness(int frames = 5)
    {
        loudest = 0;
        Step(frames);
        return loudest;
    }

    Node& node = Node::Create("audio");
    AudioSource& source = node.Add<AudioSource>();
    size_t taken = 0;
    int loudest = 0;
};

TEST_F(AudioSources, ASoundLastsAsLongAsTheFramesSay)
{
    source.SetClip(Tone(0.5f));
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_GT(Loudness(), 1000);
    EXPECT_NEAR(source.GetTime(), 0.1f, 0.02f);
    // 5 + 25 frames are 0.6 s, past the clip's 0.5 s.
    Step(25);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_LE(Loudness(), 1); // the mixer's own grain
    // 5 + 25 + 5 = 35 frames were mixed, the silent ones too, with two channels in each.
    EXPECT_NEAR(static_cast<double>(taken), 35 * 0.02 * AudioOutput::Frequency * 2, 4);
}

TEST_F(AudioSources, APausedSoundGoesOnAndAStoppedOneStartsAgain)
{
    source.SetClip(Tone(0.5f));
    source.Play();
    Step(10);
    source.Pause();
    EXPECT_FALSE(source.IsPlaying());
    Step(2);
    EXPECT_LE(Loudness(), 1); // the mixer's own grain
    source.Play();
    // Ten frames were played before the pause; the two during it do not count.
    EXPECT_NEAR(source.GetTime(), 0.2f, 0.02f);
    source.Stop();
    source.Play();
    EXPECT_EQ(source.GetTime(), 0);
}

/// As when the sound server is started anew.
TEST_F(AudioSources, WhatPlaysWithoutAMixerIsHeardAgainFromWhereItIs)
{
    source.SetClip(Tone(0.5f));
    source.Play();
    Step(5);
    AudioSource::LeaveMixer();
    Step(5);
    EXPECT_LE(Loudness(), 1);
    AudioSource::ReturnToMixer();
    // Time runs on without the mixer: 5 frames before, 5 without and 5 more in Loudness make 0.3
    // s.
    EXPECT_NEAR(source.GetTime(), 0.3f, 0.02f);
    EXPECT_GT(Loudness(), 1000);
    Step(10);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSources, LoopsUntilItIsStoppedSwitchedOffOrUnloaded)
{
    const auto clip = Tone(0.1f);
    source.SetClip(clip);
    source.SetLooping(true);
    source.Play();
    // One second, ten times the clip's length.
    Step(50);
    EXPECT_TRUE(source.IsPlaying());
    // Unloading the clip ends even a looping sound, though the test still holds the clip.
    clip->Unload();
    Step();
    EXPECT_FALSE(source.IsPlaying());

    source.SetClip(Tone(0.1f));
    source.Play();
    node.SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    node.SetActive(true); // plays when it comes on, unless told otherwise
    EXPECT_TRUE(source.IsPlaying());
    node.Destroy();
    Step();
}

TEST_F(AudioSources, ASoundThatIsPlayedOnceLeavesNothingBehind)
{
    AudioSource::PlayOnce(Tone(0.4f), 0.5f, 2); // twice as fast
    EXPECT_GT(Loudness(), 1000);
    EXPECT_NE(Node::Find("sound"), nullptr);
    // At double speed 0.4 s last 10 frames, and 5 + 7 are past that. The node that carried the
    // sound has to be gone too.
    Step(7);
    EXPECT_EQ(Node::Find("sound"), nullptr);
}

TEST_F(AudioSources, TheSameSoundManyTimesIsNoLouderThanAFew)
{
    const auto clip = Tone(2, 5000);
    std::vector<AudioSource*> many;
    for (int i = 0; i < 8; ++i)
    {
        many.push_back(&node.Add<AudioSource>());
        many.back()->SetClip(clip);
        many.back()->Play();
        EXPECT_TRUE(many.back()->IsPlaying()); // whoever waits for its end does so
        // The first five start in the same frame, the other three 5, 10 and 15 frames later, so
        // both kinds of overlap occur.
        Step(i < 4 ? 0 : 5);
    }
    // At most three at full height. All eight would add up to 40000, more than 16 bits can hold.
    EXPECT_LE(Loudness(), 3 * 5000 + 100);
    Step(100);
    EXPECT_FALSE(many.back()->IsPlaying());
}

TEST_F(AudioSources, ASoundThatIsCutOffDoesNotClick)
{
    // One second at a constant height, so that a jump can only come from starting or stopping.
    source.SetClip(MakeClip(std::vector<int16_t>(22050, 20000)));
    source.Play();
    Step(5);
    int last = 0;
    int jump = 0;
    AudioOutput::SetTaker(
        [&](std::span<const int16_t> samples)
        {
            // Two channels take turns, so every second sample follows one of them.
            for (size_t i = 0; i < samples.size(); i += 2)
            {
                // The sound is already at its height when this taker comes in, so the very first
                // sample is not compared with the 0 that last starts from. last is kept between
                // calls, to find jumps where two batches meet.
                jump = i == 0 && last == 0 ? jump : std::max(jump, std::abs(samples[i] - last));
                last = samples[i];
            }
        });
    Step();
    source.Stop();
    Step(5);
    EXPECT_LE(std::abs(last), 1); // silence, dithered
    EXPECT_LT(jump, 2000);
}

/// Files keep the same sample in three ways.
TEST_F(AudioSources, EachFormOfSamplesIsEquallyLoud)
{
    const auto play = [&](Wave::Form form, std::string pattern)
    {
        const auto kept = std::make_shared<std::string>();
        for (int i = 0; i < 11025; ++i)
        {
            *kept += pattern;
        }
        const auto* const bytes = reinterpret_cast<const uint8_t*>(kept->data());
        source.SetClip(
            MakeAsset<AudioClip>("clip", Wave{.samples = {bytes, kept->size()}, .form = form}, kept));
        Step(10); // the one before is over
        source.Play();
        return Loudness();
    };
    // The low byte comes first: 0x2000 is 8192. The length is given because the text begins with a
    // zero byte.
    const int loud = play(Wave::Form::Numbers, std::string("\0\x20", 2));
    EXPECT_GT(loud, 3000);
    // Bytes have their silence at 128, so 0xa0 is 32 above it, and 32 * 256 is 8192 again. Mu-law
    // makes 7932 of the same byte, 3 percent less, which the tolerance of 1/25 allows.
    EXPECT_NEAR(play(Wave::Form::Bytes, "\xa0"), loud, loud / 25);
    EXPECT_NEAR(play(Wave::Form::MuLaw, "\xa0"), loud, loud / 25);
}

TEST_F(AudioSources, BrokenWaveFilesAreRefused)
{
    // A header of 44 bytes for one channel of mu-law at 8000 samples a second, with 4 bytes of
    // data to follow.
    std::string file(
        "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\x07\0\x01\0\x40\x1f\0\0\x40\x1f\0\0\x01\0\x08\0data\x04\0\0\0", 44);
    file += std::string("\xff\x80\x00\x7f", 4);
    std::string error;
    const auto wave = Wave::Read(file, error);
    ASSERT_TRUE(wave) << error;
    EXPECT_THAT(wave->samples, testing::ElementsAre(0xff, 0x80, 0, 0x7f));
    EXPECT_FLOAT_EQ(wave->GetLength(), 4 / 8000.0f);
    // From an empty file to one that lacks just its last byte of data.
    for (size_t length = 0; length < file.size(); ++length)
    {
        EXPECT_FALSE(Wave::Read(file.substr(0, length), error)) << length;
    }
    file[22] = 9; // channels
    EXPECT_FALSE(Wave::Read(file, error));
}

} // namespace
