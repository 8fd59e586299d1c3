#pragma once

namespace LumoplayChannel
{

/// Through whom the game is sold, and what follows from that.
struct GameChannels
{
    /// The name that the game server knows it by.
    static std::string GetCurrentChannel();
    /// Chooses texts and voices by the channel.
    static void ConfigLanguage();
};

} // namespace LumoplayChannel
