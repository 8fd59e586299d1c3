/*
 * Bends a mesh by its bones on the processor and draws the result from a mesh of its own, the
 * pose, so that the shared mesh stays at rest. FindBones links the bones, fills the pose and
 * measures reaches, once after each change of mesh or root bone. DrawPart calls Bend, which works
 * out vertices and normals again only if a bone or this node has moved. GetBounds needs the bones
 * and their reaches, but no bending.
 */
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Engine
{

void SkinnedMeshRenderer::SetMesh(Held<Mesh> value)
{
    mesh = std::move(value);
    // Only the flag falls here; the next Bend or GetBounds does the search.
    areBonesKnown = false;
}

Node* SkinnedMeshRenderer::GetRootBone() const
{
    return rootBone.Get();
}

void SkinnedMeshRenderer::SetRootBone(Node* value)
{
    rootBone = value;
    areBonesKnown = false;
}

void SkinnedMeshRenderer::FindBones()
{
    // The flag is set without a mesh too, which does no harm to a later one, as SetMesh lowers it
    // again.
    if (std::exchange(areBonesKnown, true) || !mesh)
    {
        return;
    }
    bones.clear();
    // With no versions left, the next Bend finds another count than it expects and bends in any
    // case.
    boneVersions.clear();
    Node* root = rootBone ? rootBone.Get() : GetNode().GetParent();
    for (const std::string& name : mesh->GetBoneNames())
    {
        Node* bone = root != nullptr ? root->FindDeep(name) : nullptr;
        if (bone == nullptr)
        {
            Log::Error(Concat("The model ", GetNode().GetName(), " has no bone ", name));
        }
        // A bone that wasn't found still takes its place in the list, because the weights name
        // bones by index.
        bones.emplace_back(bone);
    }
    pose.Clear();
    pose.SetVertices(mesh->GetVertices());
    pose.SetNormals(mesh->GetNormals());
    pose.SetUvs(mesh->GetUvs(0));
    pose.SetUvs(mesh->GetUvs(1), 1);
    pose.SetColors(mesh->GetColors());
    for (int i = 0; i < mesh->GetSubMeshCount(); ++i)
    {
        pose.SetTriangles(mesh->GetTriangles(i), i);
    }
    FindReaches();
}

void SkinnedMeshRenderer::FindReaches()
{
    // The reach of a bone is the greatest distance from its origin, in its own space, of a vertex
    // that has a share in it. A vertex that the bone matrix takes to (3, 4, 0) gives a reach of at
    // least 5.
    reaches.assign(bones.size(), 0);
    const auto& weights = mesh->GetBoneWeights();
    for (size_t i = 0; i < weights.size() && i < mesh->GetVertices().size(); ++i)
    {
        for (size_t part = 0; part < 4; ++part)
        {
            const size_t bone = weights[i].bones[part];
            if (weights[i].shares[part] > 0 && bone < bones.size())
            {
                const Vector3 place = TransformPoint(mesh->GetBoneMatrices()[bone], mesh->GetVertices()[i]);
                reaches[bone] = std::max(reaches[bone], Length(place));
            }
        }
    }
}

void SkinnedMeshRenderer::Bend()
{
    FindBones();
    const auto& weights = mesh->GetBoneWeights();
    // Without bones, or without weights for each vertex, the pose keeps the rest shape that
    // FindBones gave it.
    if (bones.empty() || weights.size() != mesh->GetVertices().size())
    {
        return;
    }
    // Bones that stand still, seen from this node too, leave the last bend as it is.
    bool hasMoved = boneVersions.size() != bones.size() + 1;
    boneVersions.resize(bones.size() + 1);
    // The last round, one past the bones, stands for this node itself.
    for (size_t i = 0; i <= bones.size(); ++i)
    {
        const Node* node = i < bones.size() ? bones[i].Get() : &GetNode();
        const uint32_t version = node != nullptr ? node->GetPlaceVersion() : 0;
        // The exchange has to run for each node, even after one has moved, so that the stored
        // versions are complete. A missing bone counts as version 0.
        hasMoved |= std::exchange(boneVersions[i], version) != version;
    }
    if (!hasMoved)
    {
        return;
    }
    const Matrix4 worldToObject = glm::inverse(GetMatrix());
    restToPosed.resize(bones.size());
    for (size_t i = 0; i < bones.size(); ++i)
    {
        // Read from the right: from rest into the bone's space, by the bone's present place into
        // the world, and from there into this node's space. A missing bone gets the identity,
        // which leaves its vertices at rest.
        restToPosed[i] =
            bones[i] ? worldToObject * bones[i]->GetMatrix() * mesh->GetBoneMatrices()[i] : Matrix4(1);
    }
    const auto& restVertices = mesh->GetVertices();
    const auto& restNormals = mesh->GetNormals();
    vertices.resize(restVertices.size());
    normals.resize(restNormals.size());
    Matrix4 mixed;
    for (size_t i = 0; i < restVertices.size(); ++i)
    {
        const Mesh::BoneWeights& weight = weights[i];
        const Matrix4* bone = &restToPosed[weight.bones[0]];
        if (weight.shares[0] != 1) // most follow one bone alone
        {
            mixed = *bone * weight.shares[0];
            // Mixing ends at the first share of zero, so used shares must come first: 0.75, 0.25,
            // 0, 0 mixes two matrices.
            for (size_t part = 1; part < 4 && weight.shares[part] > 0; ++part)
            {
                mixed += restToPosed[weight.bones[part]] * weight.shares[part];
            }
            bone = &mixed;
        }
        const Vector3 right((*bone)[0]);
        const Vector3 up((*bone)[1]);
        const Vector3 forward((*bone)[2]);
        const Vector3 vertex = restVertices[i];
        // This is the product of matrix and point written out by columns; the fourth column is the
        // translation.
        vertices[i] = (right * vertex.x + up * vertex.y) + (forward * vertex.z + Vector3((*bone)[3]));
        if (i < restNormals.size())
        {
            const Vector3 normal = restNormals[i];
            // Normals are directions and take no translation. Normalizing removes the scale of the
            // bones and the shortening that mixed matrices bring.
            normals[i] = Normalized(right * normal.x + up * normal.y + forward * normal.z);
        }
    }
    pose.SetVertices(vertices);
    pose.SetNormals(normals);
}

size_t SkinnedMeshRenderer::GetPartCount() const
{
    return mesh ? static_cast<size_t>(mesh->GetSubMeshCount()) : 0;
}

void SkinnedMeshRenderer::DrawPart(size_t part)
{
    if (mesh)
    {
        Bend();
        // The first part drawn does the bending; for the others Bend finds the same versions and
        // returns early.
        pose.Draw(static_cast<int>(part));
    }
}

std::optional<Mesh::Bounds> SkinnedMeshRenderer::GetBounds()
{
    if (!mesh)
    {
        return std::nullopt;
    }
    FindBones();
    if (bones.empty())
    {
        return mesh->GetBounds();
    }
    // Wherever the clip has taken the bones, no vertex is further from its bone than at rest.
    const Matrix4 worldToObject = glm::inverse(GetMatrix());
    // The box starts inside out, so that low.x is still above high.x at the end if no bone has
    // added to it.
    Vector3 low(std::numeric_limits<float>::max());
    Vector3 high(std::numeric_limits<float>::lowest());
    for (size_t i = 0; i < bones.size(); ++i)
    {
        if (bones[i] && reaches[i] > 0)
        {
            const Matrix4 boneToObject = worldToObject * bones[i]->GetMatrix();
            // The longest axis stands for the bone's scale. With its origin at x = 1, a reach of 5
            // and a scale of 2, the box covers x from -9 to 11.
            const float scale =
                std::max({glm::length(Vector3(boneToObject[0])), glm::length(Vector3(boneToObject[1])),
                          glm::length(Vector3(boneToObject[2]))});
            low = glm::min(low, Vector3(boneToObject[3]) - reaches[i] * scale);
            high = glm::max(high, Vector3(boneToObject[3]) + reaches[i] * scale);
        }
    }
    // Bounds hold a centre and half a size: -9 to 11 becomes 1 and 10. If no bone counted, those
    // of the mesh at rest serve.
    return low.x <= high.x ? Mesh::Bounds{(low + high) * 0.5f, (high - low) * 0.5f} : mesh->GetBounds();
}

} // namespace Engine

DESCRIBE(Engine::SkinnedMeshRenderer, Engine::Renderer)
{
    Stored("sharedMesh", &Self::GetMesh, &Self::SetMesh);
    Stored("rootBone", &Self::GetRootBone, &Self::SetRootBone);
}
