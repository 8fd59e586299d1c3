#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// What the game connection asks of the battles that a server decides. Whoever plays those back sets these.
struct ServerBattleFlow
{
    using Json = Engine::Json;

    /// Everything of an earlier battle is forgotten.
    static inline std::function<void()> InitBattleData = [] {};
    /// The server has opened a battle: where its link is, and who takes part.
    static inline std::function<void(const Json& message)> CreatBattleUDPClient = [](const Json&) {};
    /// The same for an alliance's boss, whom the player has asked for.
    static inline std::function<void(const Json& place, int missionId)> CreatBattleUDPClientForAllianceBoss =
        [](const Json&, int) {};
    /// How long the link takes, as the server has measured it.
    static inline std::function<void(const Json& data)> SyncServerDelayTime = [](const Json&) {};
    static inline std::function<void()> EndBattle = [] {};
    /// It is over, with or without a result.
    static inline std::function<void(const Json& data)> ExcuteBattleEndReport = [](const Json&) {};
    /// Closes the battle link, where there is one.
    static inline std::function<void()> DisConnect = [] {};
};

} // namespace Client
