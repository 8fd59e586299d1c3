#pragma once

#include "engine/scene/Component.h"

namespace TavGamePlay
{

/// The battle that runs or is about to, as scripts see it: `Client::BattleContext` on the object "daemon".
class BattleManager : public Engine::Component
{
};

} // namespace TavGamePlay
