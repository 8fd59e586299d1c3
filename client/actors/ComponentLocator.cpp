/*
 * Gathers from a model's nodes the renderers that cast its shadow and the places of its body
 * parts, and registers flat shadows for those renderers. AddAvatarShadow works on the list as it
 * stands, so shadowCasters must be filled before it is called. The ids that the render agent
 * returns are kept privately, as they are the only way to take the shadows away again. The
 * description at the end gives the members their names as text.
 */
#include "client/actors/ComponentLocator.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/core/Describe.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/scene/Node.h"

namespace Client
{

using Picture = TavRender::LumoplayRenderMasterControlAgent;

void ComponentLocator::CollectShadowCasters()
{
    // Emptied first, so that collecting again does not list a renderer twice.
    shadowCasters.clear();
    for (auto* renderer : GetNode().GetAllInChildren<Engine::SkinnedMeshRenderer>())
    {
        shadowCasters.emplace_back(renderer);
    }
    for (auto* renderer : GetNode().GetAllInChildren<Engine::MeshRenderer>())
    {
        shadowCasters.emplace_back(renderer);
    }
}

void ComponentLocator::CollectBodyPartsLocator(Engine::Node& part)
{
    // The position in this list is the value in Locators: "foot" is 3, Foot_Bone, and "head_2" is
    // 4, Head. The empty name holds the place of None; changing the order of one without the other
    // would mix up the parts.
    constexpr std::array names{"", "head", "body", "foot", "head_2", "body_2", "foot_2"};
    for (Engine::Node* child : part.GetChildren())
    {
        const auto found = std::ranges::find(names, child->GetName());
        // The first entry is excluded, or a node without a name would be taken for None.
        if (found != names.end() && found != names.begin())
        {
            BodyPartsLocator[static_cast<size_t>(found - names.begin())] = child;
        }
        // Goes down through all levels. If a name occurs twice, the node visited later wins; a
        // part that is not found keeps its earlier link.
        CollectBodyPartsLocator(*child);
    }
}

void ComponentLocator::AddAvatarShadow()
{
    const auto* body = GetNode().Get<Engine::CapsuleCollider>();
    if (body == nullptr)
    {
        return;
    }
    // Old shadows go first, otherwise a repeated call would register each renderer again and lose
    // count of none but double the shadow.
    DeleteAvatarShadow();
    for (const auto& renderer : shadowCasters)
    {
        if (renderer && renderer->GetNode().IsActive())
        {
            // A body that reaches into the ground has its shadow cut off there.
            const bool reachesDown = body->center.y < body->height / 2;
            // With a height of 2 and a centre at 0.8, the lower end lies at -0.2, so the body
            // reaches down.
            shadowIds.push_back(
                Picture::AddPlanarShadowCaster(*renderer, &GetNode(), reachesDown, body->radius, 1));
        }
    }
}

void ComponentLocator::DeleteAvatarShadow()
{
    // The list is emptied as it is taken, so a second call finds no ids to delete twice.
    for (const int id : std::exchange(shadowIds, {}))
    {
        Picture::DeletePlanarShadowCaster(id);
    }
}

} // namespace Client

DESCRIBE(Client::ComponentLocator, Engine::Component)
{
    Field("shadowCasters", &Self::shadowCasters);
    Field("BodyPartsLocator", &Self::BodyPartsLocator);
    Field("bodyMaterialConsole", &Self::bodyMaterialConsole);
    Field("accessoryMaterialConsole", &Self::accessoryMaterialConsole);
    // A further place needs an entry here as well as in the enum, in the list of node names and in
    // the size of BodyPartsLocator.
    Enum<Self::Locators>("Locators", {{"None", Self::Locators::None},
                                      {"Head_Bone", Self::Locators::Head_Bone},
                                      {"Body_Bone", Self::Locators::Body_Bone},
                                      {"Foot_Bone", Self::Locators::Foot_Bone},
                                      {"Head", Self::Locators::Head},
                                      {"Body", Self::Locators::Body},
                                      {"Foot", Self::Locators::Foot}});
    Method("CollectShadowCasters", &Self::CollectShadowCasters);
    Method("CollectBodyPartsLocator", &Self::CollectBodyPartsLocator);
    Method("AddAvatarShadow", &Self::AddAvatarShadow);
    Method("DeleteAvatarShadow", &Self::DeleteAvatarShadow);
}
