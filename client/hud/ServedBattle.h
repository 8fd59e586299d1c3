#pragma once

namespace Engine
{
class Json;
}

namespace TavGamePlay
{
class Actor;
}

namespace Client
{

/// What the interface asks of a battle that the server decides. Whoever plays such battles back sets these; in
/// battles of the device nobody asks.
struct ServedBattle
{
    /// From 1; 0 for who belongs to no player.
    static inline std::function<int(const TavGamePlay::Actor&)> GetTeamNumber = [](auto&) { return 0; };
    static inline std::function<std::string(int teamNumber)> GetPlayerName = [](int) { return std::string(); };
    /// The one of the local player, who casts the team's skills.
    static inline std::function<TavGamePlay::Actor*()> GetTeamSoul = []() -> TavGamePlay::Actor* { return nullptr; };
    static inline std::function<void(const Engine::Json& command)> Send = [](auto&) {};
    static inline std::function<void()> SkipPVPBattle = [] {};
    static inline std::function<void()> QuitAllianceBossBattle = [] {};
};

} // namespace Client
