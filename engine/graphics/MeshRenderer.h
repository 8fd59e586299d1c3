#pragma once

#include "engine/graphics/Renderer.h"

namespace Engine
{

/// Draws a mesh at its node's place, one material for each of its sub-meshes.
class MeshRenderer : public Renderer
{
public:
    const Held<Mesh>& GetMesh() const { return mesh; }
    void SetMesh(Held<Mesh> value) { mesh = std::move(value); }

    size_t GetPartCount() const override;
    void DrawPart(size_t part) override;
    std::optional<Mesh::Bounds> GetBounds() override;

private:
    Held<Mesh> mesh;
};

} // namespace Engine
