#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{

/// Runs the battles that are simulated on the device.
class ClientBattleManager : public Engine::Component
{
public:
    int CrusadeGridID = 0; // of the crusade battle that is fought

    /// Damage dealt, healing done and damage taken, by character id. Only who has an entry is counted.
    std::vector<std::pair<int, std::array<int, 3>>> BattleDamageStatistics;
};

} // namespace TavGamePlay
