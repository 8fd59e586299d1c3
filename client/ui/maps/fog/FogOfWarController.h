#pragma once

#include "engine/core/Ref.h"

namespace Client
{
class FogOfWarManager;
}

namespace Lumoplay_FogOfWar
{

/// The scripts' way to the fog: they set it up and tell it where the map lies.
struct FogOfWarController
{
    static inline Engine::Ref<Client::FogOfWarManager> fowm;

    static void InitSelf();
    static void InitFogOfWarMap();
    static void SetMapOriginalWorldPosition(Engine::Vector3 position);
    static void SetMapCurrentWorldPosition(Engine::Vector3 position);
};

} // namespace Lumoplay_FogOfWar
