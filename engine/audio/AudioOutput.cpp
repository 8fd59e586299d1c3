/*
 * Owns the one OpenAL device and context, which serve either the speakers or a loopback that
 * renders as much as each frame lasts. In the world's audio turn Mix first looks after the
 * speakers, then updates listener and sources, and last renders the loopback's piece for the
 * taker. When speakers are lost, the sources leave the mixer before it closes and return once
 * another is open. Each successful opening raises a count by which clips notice that their buffers
 * are gone.
 */
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/MixerDefaults.h"
#include "engine/audio/SoundServer.h"
#include "engine/core/Log.h"
#include "engine/core/Retry.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

namespace Engine
{

namespace
{

struct Output
{
    Output() = default;
    Output(const Output&) = delete;
    ~Output() { Close(); }

    void Close()
    {
        if (device != nullptr)
        {
            // What clips and sources still hold goes with it; they may be destroyed later.
            ALCcontext* const context = alcGetCurrentContext();
            // A context has to be released before it is destroyed, and destroyed before its device
            // is closed.
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(context);
            alcCloseDevice(std::exchange(device, nullptr));
        }
    }

    ALCdevice* device = nullptr;
    bool isHalted = false;
    Retry speakers{2}; // while they aren't open: their server has ended, or comes later
    // True for the loopback, which mixes only when Mix asks; false for speakers, which run by
    // themselves.
    bool goesWithFrames = false;
    // The loopback failed once; Open neither tries nor logs again.
    bool isRefused = false;
    // What is left below one whole sample is carried to the next frame.
    double samplesDue = 0;
    std::function<void(std::span<const int16_t>)> taker;
};
Output& GetOutput()
{
    static Output output;
    return output;
}

int opened = 0; // outputs, so far

// Takes over the device, which may be null: on failure it is closed here and the output stays
// without one.
bool Use(ALCdevice* device, const ALCint* attributes)
{
    ALCcontext* const context = device != nullptr ? alcCreateContext(device, attributes) : nullptr;
    if (context == nullptr || alcMakeContextCurrent(context) == ALC_FALSE)
    {
        if (context != nullptr)
        {
            alcDestroyContext(context);
        }
        if (device != nullptr)
        {
            alcCloseDevice(device); // there will be another try
        }
        return false;
    }
    GetOutput().device = device;
    // From here on, buffers made under a lower count are invalid.
    ++opened;
    return true;
}

bool NeedsServer()
{
    std::error_code ignored;
    return !std::filesystem::exists("/dev/snd", ignored) && std::getenv("ALSOFT_DRIVERS") == nullptr;
}

/// A sound server that is started anew takes the speakers along, and one may start after the game: they are
/// opened once it is there.
void FollowSpeakers()
{
    Output& output = GetOutput();
    ALCint isThere = ALC_TRUE;
    if (output.device != nullptr && !output.goesWithFrames)
    {
        // Speakers can vanish while their device is still open, so the connection itself is asked
        // for. A loopback has none to lose.
        alcGetIntegerv(output.device, ALC_CONNECTED, 1, &isThere);
    }
    if (isThere == ALC_FALSE)
    {
        // Before Close: it reads the times and states of voices that end with the context.
        AudioSource::LeaveMixer();
        output.Close();
        output.speakers.isWanted = true;
    }
    if (output.speakers.IsDue(Time::UnscaledDelta()) && AudioOutput::OpenSpeakers())
    {
        // A new device knows nothing of an earlier halt, so it is told before the sources start on
        // it.
        AudioOutput::Halt(output.isHalted);
        AudioSource::ReturnToMixer();
    }
}

void Mix(float)
{
    FollowSpeakers();
    Output& output = GetOutput();
    // Without a device there is no context to take the listener's place, but sources still go on,
    // counted by the frames.
    if (output.device != nullptr)
    {
        AudioListener::Update();
    }
    AudioSource::UpdateAll();
    if (!output.goesWithFrames)
    {
        return;
    }
    output.samplesDue += static_cast<double>(Time::UnscaledDelta()) * AudioOutput::Frequency;
    static std::vector<int16_t> samples;
    // At 144 frames a second 306.25 samples are due for each channel: 306 are rendered and 0.25 is
    // kept, so about every fourth frame gets 307.
    samples.resize(static_cast<size_t>(output.samplesDue) * AudioOutput::Channels);
    output.samplesDue -= std::floor(output.samplesDue);
    // OpenAL counts a sample for all channels as one, so the vector's size is divided by them.
    alcRenderSamplesSOFT(output.device, samples.data(),
                         static_cast<ALCsizei>(samples.size() / AudioOutput::Channels));
    if (output.taker)
    {
        output.taker(samples);
    }
}

const World::System audioTurn(World::Turn::Audio, "audio", &Mix);

} // namespace

bool AudioOutput::OpenSpeakers()
{
    // "pulse" moves to another output when the player says so, and comes back with a server that is started
    // anew: "pipewire" does neither. Without a card all others only tell, at length, that there is none.
    static const bool needsServer = NeedsServer();
    static std::optional<MixerDefaults> defaults(std::in_place, needsServer ? "pulse,pipewire" : "pulse,");
    Output& output = GetOutput();
    // Where sound can only come from a server, no device is tried until one is there.
    if (output.device == nullptr && (!needsServer || SoundServer::IsThere()))
    {
        Use(alcOpenDevice(nullptr), nullptr);
        defaults.reset();
    }
    // Keeps the retry going in FollowSpeakers until a device is open.
    output.speakers.isWanted = output.device == nullptr;
    return !output.speakers.isWanted;
}

bool AudioOutput::IsHeard()
{
    const Output& output = GetOutput();
    // A loopback that nobody takes from counts as unheard, though it is open.
    return output.taker || (output.device != nullptr && !output.goesWithFrames);
}

bool AudioOutput::Open()
{
    Output& output = GetOutput();
    if (output.device != nullptr || output.isRefused)
    {
        return output.device != nullptr;
    }
    // Must match what Mix renders into: 16-bit samples, two channels interleaved, at Frequency.
    // Pairs of name and value, ended by 0.
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_SHORT_SOFT,
                                 ALC_FREQUENCY,
                                 Frequency,
                                 0};
    output.goesWithFrames = Use(alcLoopbackOpenDeviceSOFT(nullptr), attributes);
    output.isRefused = !output.goesWithFrames;
    if (output.isRefused)
    {
        Log::Error("no sound can be mixed on this machine");
    }
    return output.goesWithFrames;
}

void AudioOutput::Halt(bool isHalted)
{
    Output& output = GetOutput();
    // Kept even without a device, for speakers that open later. A loopback needs no pause, since
    // it stands still unless Mix renders.
    output.isHalted = isHalted;
    if (output.device != nullptr && !output.goesWithFrames)
    {
        if (isHalted)
        {
            alcDevicePauseSOFT(output.device);
        }
        else
        {
            alcDeviceResumeSOFT(output.device);
        }
    }
}

int AudioOutput::CountOpened()
{
    return opened;
}

void AudioOutput::SetTaker(std::function<void(std::span<const int16_t>)> taker)
{
    GetOutput().taker = std::move(taker);
}

} // namespace Engine
