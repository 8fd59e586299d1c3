#pragma once

#include "engine/audio/WaveFile.h"
#include "engine/core/Asset.h"

namespace Engine
{

/// A sound that sources play. In memory it is only at the mixer: its samples stay in their file, where a
/// mixer that is opened later gets them again.
class AudioClip : public Asset
{
public:
    AudioClip(const Wave& wave, std::shared_ptr<const void> file) : wave(wave), file(std::move(file)) {}
    ~AudioClip() override;

    float GetLength() const { return wave.GetLength(); } // in seconds
    /// OpenAL's copy, made when it is first played.
    unsigned GetBuffer();

private:
    Wave wave;
    std::shared_ptr<const void> file; // that has the samples
    unsigned buffer = 0;
    int output = 0; // that has it
};

} // namespace Engine
