#pragma once

namespace Engine
{

/// Where all sound is mixed: for the speakers, or piece by piece with the frames, for whoever takes the mix.
/// Where nobody hears it nothing is mixed, and sounds last as long as the game's frames say.
class AudioOutput
{
public:
    static constexpr int Frequency = 44100;
    static constexpr int Channels = 2;

    /// Before the first sound; false where there are none.
    static bool OpenSpeakers();
    /// By speakers, or by whoever takes the mix.
    static bool IsHeard();
    /// Those who only ask sources what they play: the game is to begin its sounds, though nobody hears them.
    static inline int followers = 0;
    /// Opens it if need be; false, with the reason logged once, where there is no mixer at all.
    static bool Open();

    /// One output follows the other when a sound server is started anew, and knows nothing of the former's
    /// samples.
    static int CountOpened();

    /// The speakers are silent, and what they play goes on where it was.
    static void Halt(bool isHalted);

    /// Gets each piece of a mix that goes with the frames.
    static void SetTaker(std::function<void(std::span<const int16_t>)> taker);
};

} // namespace Engine
