#pragma once

namespace TavGamePlay
{

/// What a scene change starts in the battle that the new scene hosts. Whoever runs battles sets these.
struct BattleFlow
{
    /// The scene is there. Once all that the battle needs is loaded too, this ends with
    /// AsyncLoadSceneManager::EndingResourcesLoaded().
    static inline std::function<void()> StartBattle = [] {};
    static inline std::function<void()> StartPlot = [] {};

    // The loading panel has closed: by the battle's type.
    static inline std::function<void()> ReadyToBattle = [] {};        // PVE
    static inline std::function<void()> ReadyToPVPBattle = [] {};     // PVP
    static inline std::function<void()> StartBattleImmediate = [] {}; // MPVE and RPVP, only when it is resumed

    /// Such a battle is being resumed after a lost connection.
    static inline std::function<bool()> IsReconnecting = [] { return false; };

    // The game connection: the game was entered, and the server holds the player's place in a battle's room
    // (0: in none); the application is back, and the connection still there.
    static inline std::function<void(int roomId, bool isRelogin)> CheckLastBattleState = [](int, bool) {};
    static inline std::function<void()> ResumeBattleEnterForeground = [] {};
};

} // namespace TavGamePlay
