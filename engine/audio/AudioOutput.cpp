#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Log.h"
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
    ~Output()
    {
        if (device != nullptr)
        {
            // What clips and sources still hold goes with it; they may be destroyed later.
            ALCcontext* const context = alcGetCurrentContext();
            alcMakeContextCurrent(nullptr);
            alcDestroyContext(context);
            alcCloseDevice(device);
        }
    }

    ALCdevice* device = nullptr;
    bool goesWithFrames = false;
    bool isRefused = false;
    double samplesDue = 0;
    std::function<void(std::span<const int16_t>)> taker;
};
Output& GetOutput()
{
    static Output output;
    return output;
}

bool Use(ALCdevice* device, const ALCint* attributes)
{
    ALCcontext* const context = device != nullptr ? alcCreateContext(device, attributes) : nullptr;
    if (context == nullptr || alcMakeContextCurrent(context) == ALC_FALSE)
    {
        return false;
    }
    GetOutput().device = device;
    return true;
}

void Mix(float)
{
    Output& output = GetOutput();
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
    samples.resize(static_cast<size_t>(output.samplesDue) * AudioOutput::Channels);
    output.samplesDue -= std::floor(output.samplesDue);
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
    if (std::error_code ignored; !std::filesystem::exists("/dev/snd", ignored))
    {
        setenv("ALSOFT_DRIVERS", "pipewire,pulse",
               0); // the others only tell, at length, that there is no card
    }
    return GetOutput().device != nullptr || Use(alcOpenDevice(nullptr), nullptr);
}

bool AudioOutput::IsHeard()
{
    const Output& output = GetOutput();
    return output.taker || (output.device != nullptr && !output.goesWithFrames);
}

bool AudioOutput::Open()
{
    Output& output = GetOutput();
    if (output.device != nullptr || output.isRefused)
    {
        return output.device != nullptr;
    }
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
    const Output& output = GetOutput();
    if (output.device != nullptr && !output.goesWithFrames)
    {
        isHalted ? alcDevicePauseSOFT(output.device) : alcDeviceResumeSOFT(output.device);
    }
}

void AudioOutput::SetTaker(std::function<void(std::span<const int16_t>)> taker)
{
    GetOutput().taker = std::move(taker);
}

} // namespace Engine
