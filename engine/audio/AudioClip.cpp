/*
 * Turns .wav bytes into clips and gives OpenAL their samples when a source first needs them. A
 * clip's wave refers to samples held by its file, so the two stay together. The buffer is valid
 * only for the output that it was made in, told by the count of opened outputs.
 */
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioOutput.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetReader.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>

namespace Engine
{

namespace
{

AssetReader::Maker Decode(const std::string& name, const FileBytes& bytes)
{
    FileBytes kept = bytes;
    // Bytes that nobody owns are copied, as the wave goes on pointing into them after this call.
    if (!kept.file)
    {
        const auto copy = std::make_shared<std::string>(bytes);
        kept = {*copy, copy};
    }
    std::string error;
    const auto wave = Wave::Read(kept, error);
    if (!wave)
    {
        Log::Error(Concat("sound ", name, ": ", error));
        return {};
    }
    // The maker holds the file too, so the samples outlive the time until it runs.
    return [name, wave = *wave, file = kept.file] { return MakeAsset<AudioClip>(name, wave, file).Share(); };
}

ALenum GetFormat(const Wave& wave)
{
    const bool isMono = wave.channels == 1;
    switch (wave.form)
    {
    case Wave::Form::Bytes:
        return isMono ? AL_FORMAT_MONO8 : AL_FORMAT_STEREO8;
    case Wave::Form::MuLaw:
        return isMono ? AL_FORMAT_MONO_MULAW_EXT : AL_FORMAT_STEREO_MULAW_EXT;
    default:
        return isMono ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16;
    }
}

const AssetReader clipReader(typeid(AudioClip), &Decode, {".wav"});

} // namespace

AudioClip::~AudioClip()
{
    // A buffer of a former output went with it; its number may now belong to another clip's
    // buffer.
    if (buffer != 0 && output == AudioOutput::CountOpened())
    {
        alDeleteBuffers(1, &buffer);
    }
}

unsigned AudioClip::GetBuffer()
{
    if (buffer == 0 || output != AudioOutput::CountOpened())
    {
        output = AudioOutput::CountOpened();
        alGenBuffers(1, &buffer);
        alBufferData(buffer, GetFormat(wave), wave.samples.data(), static_cast<ALsizei>(wave.samples.size()),
                     wave.frequency);
    }
    return buffer;
}

} // namespace Engine

DESCRIBE(Engine::AudioClip, Engine::Asset)
{
    Property("length", &Self::GetLength);
}
