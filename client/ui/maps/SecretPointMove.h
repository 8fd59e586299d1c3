#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

class SecretMapPointManager;

/// The hero's marker on the secret area: walks from point to point along `wayIndex`, which counts the points
/// of `PointManager` from 0.
class SecretPointMove : public Engine::Component
{
public:
    Engine::Link<SecretMapPointManager> PointManager;
    bool StartMove = false; // set to set out; during a walk it waits for the end
    float Speed = 1000;     // units a second
    int StartPointId = 0;   // for the map's author
    int EndPointId = 0;
    std::vector<int> wayIndex;

private:
    void OnFrame() override;
    void OnDisabled() override;

    Engine::Routine Walk();

    bool isMove = false;
};

} // namespace Client
