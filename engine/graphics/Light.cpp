#include "engine/graphics/Light.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

std::vector<Light*>& GetLights()
{
    static std::vector<Light*> lights;
    return lights;
}

} // namespace

Light::Light()
{
    GetLights().push_back(this);
}

Light::~Light()
{
    std::erase(GetLights(), this);
}

Vector3 Light::GetDirection() const
{
    return GetNode().GetForward();
}

const Light* Light::GetMain(int layers)
{
    const Light* best = nullptr;
    const auto brightness = [](const Light& light)
    { return light.intensity * (light.color.r + light.color.g + light.color.b); };
    for (const Light* light : GetLights())
    {
        if (light->IsOn() && light->kind == Kind::Directional && (light->cullingMask & layers) != 0 &&
            (best == nullptr || brightness(*light) > brightness(*best)))
        {
            best = light;
        }
    }
    return best;
}

} // namespace Engine

DESCRIBE_ENUM(Engine::Light::Kind, {"Spot", Self::Spot}, {"Directional", Self::Directional},
              {"Point", Self::Point})

DESCRIBE(Engine::Light, Engine::Component)
{
    Field("kind", &Self::kind); // in content, "type" names the component's class
    Field("color", &Self::color);
    Field("intensity", &Self::intensity);
    Field("range", &Self::range);
    Field("spotAngle", &Self::spotAngle);
    Field("cullingMask", &Self::cullingMask);
}
