#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// A light, shining along its node's z axis. It lights nothing by itself: whoever sets up a scene hands its
/// values to the shaders.
class Light : public Component
{
public:
    enum class Kind
    {
        Spot,
        Directional,
        Point
    };

    Kind kind = Kind::Directional;
    Color color;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30;

    /// The way its light goes.
    Vector3 GetDirection() const;
};

} // namespace Engine
