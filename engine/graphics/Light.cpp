/*
 * Takes a light's direction from its node's forward axis at each call, so none is stored, and
 * describes its kinds and fields by name.
 */
#include "engine/graphics/Light.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace Engine
{

Vector3 Light::GetDirection() const
{
    return GetNode().GetForward();
}

} // namespace Engine

DESCRIBE_ENUM(Engine::Light::Kind, Spot, Directional, Point)

DESCRIBE(Engine::Light, Engine::Component)
{
    Field("kind", &Self::kind); // in content, "type" names the component's class
    Field("color", &Self::color);
    Field("intensity", &Self::intensity);
    Field("range", &Self::range);
    Field("spotAngle", &Self::spotAngle);
}
