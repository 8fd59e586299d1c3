#pragma once

#include "engine/audio/AudioOutput.h"
#include "engine/core/Ref.h"

namespace Engine
{
class AudioSource;
}

namespace Testing
{

/// While there is one the game begins its sounds, which else it leaves out where nobody hears them.
struct Follower
{
    Follower() { ++Engine::AudioOutput::followers; }
    ~Follower() { --Engine::AudioOutput::followers; }
    Follower(const Follower&) = delete;
};

/// Hears sounds begin, and those that go on until somebody stops them also end. The others end with a piece
/// of the mix, which is not the same frame everywhere.
class SoundWatch
{
public:
    /// Since the last time: "Swing at 0.8", "Fire stops".
    std::vector<std::string> Listen();

    /// For whoever looks at what has happened only once it is over: to be called each frame.
    void Keep();
    /// All that was kept, and how often: "Fall at 1 ×3, Victory at 0.8".
    std::string Take();

private:
    struct Sound
    {
        Engine::Ref<const Engine::AudioSource> source;
        std::string name;
        float time = 0; // within the clip
        bool isEndless = false;
    };
    std::vector<Sound> sounds;
    std::map<std::string, int> kept;
};

} // namespace Testing
