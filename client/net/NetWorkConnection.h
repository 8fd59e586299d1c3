#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// The game-server session.
class NetWorkConnection : public Engine::Component
{
public:
    /// From the end of each entry into the game to the start of the next.
    bool IsInGame = false;
};

} // namespace Client
