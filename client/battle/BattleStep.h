#pragma once

#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "engine/core/Guard.h"

namespace TavGamePlay
{

/// A step on the way into a fight. Where it fails, for want of data or because they are damaged, the log says
/// why and the battle ends in the village: no loading screen stays.
template <class Work> void TakeStep(const char* name, Work&& work)
{
    if (!Engine::Guard(name, work))
    {
        // Not from within a scene change.
        Client::Services::battleManager->CallLater(0, [] { Client::Services::battleManager->EndBattle(); });
    }
}

} // namespace TavGamePlay
