#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace TavRender
{

/// Moves the camera in its own plane, less and less. Only drawing sees the camera shaken.
class CameraShake
{
public:
    /// In place of one that runs; a duration of nothing only ends it.
    void Start(float range, float duration);
    void Move(Engine::Node& camera, float delta);
    void PutBack(Engine::Node& camera);

private:
    float range = 0;
    float time = 0;
    float duration = 0;
    Engine::Vector3 place{0};
    bool isMoved = false;
};

} // namespace TavRender
