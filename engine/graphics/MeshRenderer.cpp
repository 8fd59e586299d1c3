/*
 * Hands the mesh it holds to the base renderer as parts, one for each sub-mesh; without a mesh
 * there are no parts, no bounds and nothing is drawn.
 */
#include "engine/graphics/MeshRenderer.h"
#include "engine/core/Describe.h"

namespace Engine
{

size_t MeshRenderer::GetPartCount() const
{
    return mesh ? static_cast<size_t>(mesh->GetSubMeshCount()) : 0;
}

void MeshRenderer::DrawPart(size_t part)
{
    if (mesh)
    {
        mesh->Draw(static_cast<int>(part));
    }
}

std::optional<Mesh::Bounds> MeshRenderer::GetBounds()
{
    return mesh ? std::optional(mesh->GetBounds()) : std::nullopt;
}

} // namespace Engine

DESCRIBE(Engine::MeshRenderer, Engine::Renderer)
{
    Stored("sharedMesh", &Self::GetMesh, &Self::SetMesh);
}
