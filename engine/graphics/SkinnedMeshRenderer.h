#pragma once

#include "engine/graphics/Renderer.h"

namespace Engine
{

/// Draws a mesh whose vertices follow bones. The bones are nodes below the model's root (its parent, unless
/// `rootBone` names another), found by the names that the mesh gives them; whoever moves the nodes moves the
/// model. It is bent once a frame, however often it is drawn.
class SkinnedMeshRenderer : public Renderer
{
public:
    const Held<Mesh>& GetMesh() const { return mesh; }
    void SetMesh(Held<Mesh> value);
    Node* GetRootBone() const;
    void SetRootBone(Node* value);

    size_t GetPartCount() const override;
    void DrawPart(size_t part) override;
    std::optional<Mesh::Bounds> GetBounds() override;

private:
    void FindBones();
    void FindReaches();
    void Bend();

    Held<Mesh> mesh;
    Link<Node> rootBone;
    std::vector<Link<Node>> bones;
    bool areBonesKnown = false;
    std::vector<float> reaches;         // how far from each bone its vertices are
    std::vector<uint32_t> boneVersions; // of their places at the last bend; the node's own is the last
    Mesh pose;
    // Kept for their memory.
    std::vector<Vector3> vertices;
    std::vector<Vector3> normals;
    std::vector<Matrix4> restToPosed;
};

} // namespace Engine
