#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// The ears: sounds that have a place are heard from its node's. Without one, from the middle of the world.
class AudioListener : public Component
{
public:
    static void Update();

private:
    void OnEnabled() override;
};

} // namespace Engine
