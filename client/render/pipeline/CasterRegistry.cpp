/*
 * Judges for the registry whether a renderer gets a slot, and how many parts it counts for.
 */
#include "client/render/pipeline/CasterRegistry.h"
#include "engine/graphics/SkinnedMeshRenderer.h"

namespace TavRender
{

bool HasOutline(const Engine::Renderer& renderer)
{
    constexpr int LastOpaqueQueue = 2500;
    const auto material = renderer.GetMaterial();
    // Without a material it counts as opaque. Queue 2500 still has an outline, 2501 has none.
    return !material || material->GetShader()->GetRenderQueue() <= LastOpaqueQueue;
}

int CountSubMeshes(const Engine::Renderer& renderer)
{
    const auto* skinned = dynamic_cast<const Engine::SkinnedMeshRenderer*>(&renderer);
    return skinned != nullptr && skinned->GetMesh() ? static_cast<int>(skinned->GetPartCount()) : 1;
}

} // namespace TavRender
