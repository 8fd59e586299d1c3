#pragma once

#include "engine/core/Math.h"

namespace Engine
{
class Node;
}

namespace TavRender
{

/// Whom the camera's views and triggers follow. The battle that runs on the device, and the stories, set
/// these.
struct CameraSubjects
{
    /// The first of the player's fighters that lives, in the team's order.
    static inline std::function<Engine::Node*()> GetFirstHero = [] { return nullptr; };
    /// The middle of the player's team.
    static inline std::function<Engine::Vector3()> GetTeamCenter = [] { return Engine::Vector3(0); };
    /// The middle of all who fight, or else of where the team walks.
    static inline std::function<Engine::Vector3()> GetBattleCenter = [] { return Engine::Vector3(0); };
    static inline std::function<bool()> IsPatrolling = [] { return false; };
    /// The same level is fought once more: its boss is known already.
    static inline std::function<bool()> IsPlayAgain = [] { return false; };
    static inline std::function<Engine::Node*(int actorId)> GetPlotAvatar = [](int) { return nullptr; };
};

} // namespace TavRender
