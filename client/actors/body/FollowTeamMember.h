#pragma once

#include "engine/scene/Component.h"

namespace AILocomotion
{

/// Something of a scene that stands where the first of the player's team does, and looks where he looks.
class FollowTeamMember : public Engine::Component
{
private:
    void OnFrame() override;
};

} // namespace AILocomotion
