#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace AILocomotion
{

/// On a fighter's model: a foot that stands on the ground stays where it is until it is lifted. A fight moves
/// bodies at full speed from one moment to the next, in whatever pose they are; clips alone would let them
/// slide.
///
/// It is for the eye alone, behind each frame's pose: nothing of a fight hangs on legs.
class Footing : public Engine::Component
{
public:
    std::vector<Engine::Link<Engine::Node>> shins; // each below its thigh
    std::vector<Engine::Vector3> soles;            // of each, as its shin sees it

private:
    struct Foot
    {
        bool isKnown = false;
        bool isStanding = false;
        Engine::Vector3 place{0}; // where it was seen last
        Engine::Vector3 aside{0}; // from where the clip has it, while it is lifted
        float fold = 1;           // the way its knee bends; -1 for the rear legs of beasts
    };

    void OnEnabled() override { feet.clear(); }
    void OnLateFrame() override;
    void Place(Foot& foot, Engine::Node& shin, Engine::Vector3 sole);
    static void Reach(Foot& foot, Engine::Node& shin, Engine::Vector3 sole, Engine::Vector3 goal);

    std::vector<Foot> feet;
};

} // namespace AILocomotion
