#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

/// Triangles with what belongs to their corners. Front faces are clockwise on the screen. Each of the lists
/// can be replaced each frame; its memory is kept.
///
/// A file of one has this form. All but the vertices and the triangles may be missing (normals are then made
/// up); a bone stands at its place in the model at rest, weights are pairs of bone and share, four at most.
///
///     { "vertices": [x, y, z, …], "normals": [x, y, z, …], "uvs": [u, v, …], "colors": [r, g, b, a, …],
///       "triangles": [[0, 1, 2, …], …one list for each material…],
///       "bones": [{"name": "Hips", "position": [0, 1, 0], "rotation": [0, 0, 0]}, …],
///       "weights": [[0, 1.0], [0, 0.25, 1, 0.75], …one list for each vertex…] }
class Mesh : public Asset
{
public:
    struct BoneWeights
    {
        std::array<uint16_t, 4> bones{};
        std::array<float, 4> shares{};
    };
    struct Bounds
    {
        Vector3 center;
        Vector3 extents; // half of its size
    };

    Mesh() = default;
    ~Mesh() override;
    static std::shared_ptr<Mesh> Parse(const std::string& name, std::string_view text);

    /// Side 1, about the origin.
    static const Held<Mesh>& Cube();
    /// Corners (-1, -1) to (1, 1): over the whole target for shaders that take vertices as they are.
    static const Held<Mesh>& FullScreen();

    void Clear();
    void SetVertices(std::span<const Vector3> values);
    void SetNormals(std::span<const Vector3> values);
    /// Channels 0 and 1.
    void SetUvs(std::span<const Vector2> values, int channel = 0);
    void SetColors(std::span<const Color> values);
    void SetTriangles(std::span<const int> corners, int subMesh = 0);
    void SetBones(std::vector<std::string> names, std::vector<Matrix4> modelToBone);
    void SetBoneWeights(std::span<const BoneWeights> values);
    void RecalculateNormals();

    const std::vector<Vector3>& GetVertices() const { return vertices; }
    const std::vector<Vector3>& GetNormals() const { return normals; }
    const std::vector<Vector2>& GetUvs(int channel = 0) const { return uvs[channel == 1 ? 1 : 0]; }
    const std::vector<Color>& GetColors() const { return colors; }
    const std::vector<int>& GetTriangles(int subMesh = 0) const;
    const std::vector<std::string>& GetBoneNames() const { return boneNames; }
    const std::vector<Matrix4>& GetBoneMatrices() const { return boneMatrices; }
    const std::vector<BoneWeights>& GetBoneWeights() const { return boneWeights; }
    int GetSubMeshCount() const { return static_cast<int>(triangles.size()); }
    const Bounds& GetBounds() const;
    uint32_t GetVersion() const { return version; } // changes with every change

    /// With the pass selected last.
    void Draw(int subMesh);

private:
    enum Channel
    {
        Positions,
        Normals,
        Uvs,
        Colors,
        Uvs2,
        ChannelCount
    };
    template <class T> void Set(Channel channel, std::vector<T>& mine, std::span<const T> values);
    void Upload();
    void Release();

    std::vector<Vector3> vertices;
    std::vector<Vector3> normals;
    std::array<std::vector<Vector2>, 2> uvs;
    std::vector<Color> colors;
    std::vector<std::vector<int>> triangles;
    std::vector<std::string> boneNames;
    std::vector<Matrix4> boneMatrices;
    std::vector<BoneWeights> boneWeights;
    mutable Bounds bounds;
    mutable bool areBoundsKnown = false;
    uint32_t version = 1;

    uint32_t array = 0; // GL names, of the display's generation `device`
    std::array<uint32_t, ChannelCount + 1> buffers{};
    uint32_t device = 0;
    uint32_t changed = ~0u; // a bit for each channel, one more for the triangles
};

} // namespace Engine
