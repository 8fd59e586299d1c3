#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioOutput.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetReader.h"

#include <AL/al.h>

namespace Engine
{

namespace
{

AssetReader::Maker Decode(const std::string& name, const FileBytes& bytes)
{
    std::string error;
    auto wave = std::make_shared<std::optional<Wave>>(Wave::Read(bytes, error));
    if (!*wave)
    {
        Log::Error(Concat("sound ", name, ": ", error));
        return {};
    }
    return [name, wave] { return MakeAsset<AudioClip>(name, std::move(**wave)).Share(); };
}

const AssetReader clipReader(typeid(AudioClip), &Decode, {".wav"});

} // namespace

AudioClip::~AudioClip()
{
    if (buffer != 0 && output == AudioOutput::CountOpened())
    {
        alDeleteBuffers(1, &buffer);
    }
}

float AudioClip::GetLength() const
{
    return static_cast<float>(wave.samples.size()) / static_cast<float>(wave.channels * wave.frequency);
}

unsigned AudioClip::GetBuffer()
{
    if (buffer == 0 || output != AudioOutput::CountOpened())
    {
        output = AudioOutput::CountOpened();
        alGenBuffers(1, &buffer);
        alBufferData(buffer, wave.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, wave.samples.data(),
                     static_cast<ALsizei>(wave.samples.size() * sizeof(int16_t)), wave.frequency);
    }
    return buffer;
}

} // namespace Engine

DESCRIBE(Engine::AudioClip, Engine::Asset)
{
    Property("length", &Self::GetLength);
}
