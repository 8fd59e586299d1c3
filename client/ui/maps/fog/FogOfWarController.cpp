/*
 * Forwards static calls to the fog manager and to the shared state of FogOfWar. InitSelf has to
 * find the manager before InitFogOfWarMap can do anything, while the two position setters work
 * without it.
 */
#include "client/ui/maps/fog/FogOfWarController.h"
#include "client/ui/maps/fog/FogOfWarManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"

namespace Lumoplay_FogOfWar
{

using Client::FogOfWar;
using Client::FogOfWarManager;

void FogOfWarController::InitSelf()
{
    const Engine::Node* const node = Engine::Node::Find("FogOfWarManager");
    // A failed search also clears what an earlier call had found.
    fowm = node != nullptr ? node->Get<FogOfWarManager>() : nullptr;
    if (!fowm)
    {
        Engine::Log::Error("ok in FogOfWarController .. Init .. cannot find Fog Of War Manager gameobject.");
    }
}

void FogOfWarController::InitFogOfWarMap()
{
    if (!fowm)
    {
        Engine::Log::Error("ok in FogOfWarController .. InitFogOfWarMap .. fowm is null");
        return;
    }
    fowm->InitializeMaps();
}

void FogOfWarController::SetMapOriginalWorldPosition(Engine::Vector3 position)
{
    // TellShaders subtracts this from the current position to get how far the map has moved, so
    // equal positions mean no shift.
    FogOfWar::mapOriginalWorldPos = position;
}

void FogOfWarController::SetMapCurrentWorldPosition(Engine::Vector3 position)
{
    FogOfWar::mapCurrentWorldPos = position;
}

} // namespace Lumoplay_FogOfWar

DESCRIBE(Lumoplay_FogOfWar::FogOfWarController)
{
    Static("fowm", &Self::fowm);
    Static("InitSelf", &Self::InitSelf);
    Static("InitFogOfWarMap", &Self::InitFogOfWarMap);
    Static("SetMapOriginalWorldPosition", &Self::SetMapOriginalWorldPosition);
    Static("SetMapCurrentWorldPosition", &Self::SetMapCurrentWorldPosition);
}
