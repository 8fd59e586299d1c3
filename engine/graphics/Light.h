#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// A light, shining along its node's z axis. The brightest directional one that is on lights the shaders that
/// read mainLightDirection and mainLightColor; all others are for whoever hands their values to shaders.
class Light : public Component
{
public:
    enum class Kind
    {
        Spot,
        Directional,
        Point
    };

    Light();
    ~Light() override;

    Kind kind = Kind::Directional;
    Color color;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30;
    int cullingMask = -1;

    /// The way its light goes.
    Vector3 GetDirection() const;

    /// The brightest directional one for any of these layers; null when none is on.
    static const Light* GetMain(int layers);
};

} // namespace Engine
