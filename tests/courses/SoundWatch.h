#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class AudioSource;
}

namespace Testing
{

/// Hears sounds begin, and those that go on until somebody stops them also end. The others end with a piece
/// of the mix, which is not the same frame everywhere.
class SoundWatch
{
public:
    /// Since the last time: "Swing at 0.8", "Fire stops".
    std::vector<std::string> Listen();

private:
    struct Sound
    {
        Engine::Ref<const Engine::AudioSource> source;
        std::string name;
        float time = 0; // within the clip
        bool isEndless = false;
    };
    std::vector<Sound> sounds;
};

} // namespace Testing
