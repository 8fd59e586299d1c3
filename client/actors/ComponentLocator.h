#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Renderer;
}

namespace TavRender
{
class LumoMaterialConsole;
}

namespace Client
{

/// On the root of every fighter's model: what others need to find on it. Skills and effects hold on to its
/// body parts.
class ComponentLocator : public Engine::Component
{
public:
    enum class Locators
    {
        None,
        Head_Bone,
        Body_Bone,
        Foot_Bone,
        Head,
        Body,
        Foot
    };

    /// The active renderers, skinned ones first.
    void CollectShadowCasters();
    /// By the names of the nodes below: "head", "body", "foot" for bones, "head_2" and so on for the places
    /// beside them.
    void CollectBodyPartsLocator(Engine::Node& part);

    void AddAvatarShadow();
    void DeleteAvatarShadow();

    std::vector<Engine::Link<Engine::Renderer>> shadowCasters;
    std::array<Engine::Link<Engine::Node>, 7> BodyPartsLocator;
    Engine::Link<TavRender::LumoMaterialConsole> bodyMaterialConsole;      // may be missing,
    Engine::Link<TavRender::LumoMaterialConsole> accessoryMaterialConsole; // like this one

private:
    std::vector<int> shadowIds;
};

} // namespace Client
