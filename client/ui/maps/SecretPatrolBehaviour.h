#pragma once

#include "client/ui/maps/CircleMeshCreator.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavAux
{

/// A marker that goes round on an ellipse, clockwise, along the middle of the ring that shows its route.
class SecretPatrolBehaviour : public Engine::Component
{
public:
    Engine::Link<Engine::Node> Route; // the ring, and the middle of the way
    Engine::Link<Engine::Node> Patrol;
    float RadiusX = 100;
    float RadiusY = 200;
    float Speed = 6;    // degrees a second
    float Progress = 0; // 0 to 1, for SetPatrolPos
    int _segments = 100;
    float _width = 5;
    float _angleDegree = 360;

    void CreateRoute();
    void SetPatrolPos();

private:
    void OnFrame() override;
    void Place(float degrees);

    float angle = 0;
    CircleMeshCreator creator;
};

} // namespace TavAux
