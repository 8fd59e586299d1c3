#pragma once

#include "engine/scene/Component.h"

namespace TavGamePlay
{

/// Stops the team on its way round a boss. It may turn back.
class AirWall : public Engine::Component
{
    void OnTriggerEnter(Engine::Collider& other) override;
};

} // namespace TavGamePlay
