#pragma once

#include "engine/audio/WaveFile.h"
#include "engine/core/Asset.h"

namespace Engine
{

/// A sound that sources play.
class AudioClip : public Asset
{
public:
    explicit AudioClip(Wave wave) : wave(std::move(wave)) {}
    ~AudioClip() override;

    float GetLength() const; // in seconds
    /// OpenAL's copy, made when it is first played.
    unsigned GetBuffer();

private:
    Wave wave;
    unsigned buffer = 0;
    int output = 0; // that has it
};

} // namespace Engine
