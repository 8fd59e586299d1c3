/*
 * Keeps the lists of a mesh in memory and copies them to the device when it is drawn. Setters mark
 * what they changed in one set of bits, and Upload(), called from Draw(), sends only the marked
 * lists. Files take two steps: DecodeMesh() reads the text and returns a maker, which later fills
 * a mesh and turns any exception into a log entry and null. Vertices must be set before triangles,
 * whose corners are checked against them. Device objects belong to one generation of the display
 * and are made again from the lists after a new one.
 */
#include "engine/graphics/Mesh.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/MeshText.h"
#include "engine/scene/AssetReader.h"

#include <GLES3/gl32.h>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Engine
{

namespace
{

/// A flat list of numbers as vectors of `Size` numbers.
template <class T, int Size> std::vector<T> ReadList(const MeshText& text, const char* what, size_t count = 0)
{
    const std::vector<double>& numbers = text.Get(what).numbers;
    if (numbers.empty())
    {
        // A list that is absent or empty is no error: the mesh goes without it.
        return {};
    }
    // A count of 0 means that any number of vectors will do. For 4 vertices, normals need 12
    // numbers and uvs 8.
    if (numbers.size() % Size != 0 || (count != 0 && numbers.size() / Size != count))
    {
        throw std::runtime_error(Concat(numbers.size(), " numbers of ", what, " don't fit the vertices"));
    }
    std::vector<T> values(numbers.size() / Size);
    // Writes through a float pointer, so T must be exactly Size floats without gaps.
    std::ranges::transform(numbers, reinterpret_cast<float*>(values.data()),
                           [](double number) { return static_cast<float>(number); });
    return values;
}

// Nothing is checked here: bone 2 takes numbers 6, 7 and 8, so the list must hold three for each
// bone.
Vector3 ReadVector(const std::vector<double>& numbers, size_t index)
{
    const double* const place = numbers.data() + index * 3;
    return Vector3(place[0], place[1], place[2]);
}

// Each vertex has a list of bones and shares in turn, and its shares are scaled to a sum of 1: "0
// 3 2 1" gives bone 0 a share of 0.75 and bone 2 a share of 0.25.
std::vector<Mesh::BoneWeights> ReadWeights(const MeshText::List& lists, size_t vertices, size_t bones)
{
    std::vector<Mesh::BoneWeights> weights;
    if (lists.ends.size() != vertices)
    {
        throw std::runtime_error("each vertex needs its list of weights");
    }
    for (size_t vertex = 0; vertex < vertices; ++vertex)
    {
        const std::span<const double> list = lists.At(vertex);
        Mesh::BoneWeights weight;
        if (list.size() < 2 || list.size() > 8 || list.size() % 2 != 0)
        {
            throw std::runtime_error("weights are one to four pairs of bone and share");
        }
        float sum = 0;
        for (size_t i = 0; i < list.size() / 2; ++i)
        {
            const double bone = list[i * 2];
            // Put as a negation so that NaN is refused too, before the cast below.
            if (!(bone >= 0 && bone < static_cast<double>(bones)))
            {
                throw std::runtime_error(Concat("there is no bone ", bone));
            }
            weight.bones[i] = static_cast<uint16_t>(bone);
            weight.shares[i] = static_cast<float>(list[i * 2 + 1]);
            sum += weight.shares[i];
        }
        for (float& share : weight.shares)
        {
            // Shares that add up to nothing are divided by 1 and stay as they are, instead of
            // turning into NaN.
            share /= sum > 0 ? sum : 1;
        }
        weights.push_back(weight);
    }
    return weights;
}

// The order counts: the vertices give the number that the other lists must match, and the
// triangles must be there before normals can be computed from them. Errors are thrown, for Make()
// to catch.
void Fill(Mesh& mesh, const MeshText& text)
{
    constexpr std::array<std::string_view, 6> known{"vertices", "normals",   "uvs",
                                                    "colors",   "triangles", "weights"};
    // An unknown name stops the loading, so a misspelled list doesn't just go missing.
    for (const auto& [name, list] : text.lists)
    {
        if (std::ranges::find(known, name) == known.end())
        {
            throw std::runtime_error("a mesh has no " + name);
        }
    }
    const auto vertices = ReadList<Vector3, 3>(text, "vertices");
    if (vertices.empty())
    {
        throw std::runtime_error("no vertices");
    }
    mesh.SetVertices(vertices);
    mesh.SetUvs(ReadList<Vector2, 2>(text, "uvs", vertices.size()));
    mesh.SetColors(ReadList<Color, 4>(text, "colors", vertices.size()));
    const MeshText::List& triangles = text.Get("triangles");
    for (size_t subMesh = 0; subMesh < triangles.ends.size(); ++subMesh)
    {
        std::vector<int> corners;
        for (const double corner : triangles.At(subMesh))
        {
            // Casting a double that doesn't fit an int is undefined. So 2^31 and more, NaN, and
            // anything below -1 all become -1, which SetTriangles() refuses with an exception.
            corners.push_back(corner < 0x1p31 ? static_cast<int>(std::max(corner, -1.0)) : -1);
        }
        mesh.SetTriangles(corners, static_cast<int>(subMesh));
    }
    const auto normals = ReadList<Vector3, 3>(text, "normals", vertices.size());
    if (normals.empty())
    {
        mesh.RecalculateNormals();
    }
    else
    {
        mesh.SetNormals(normals);
    }

    std::vector<Matrix4> modelToBone;
    for (size_t bone = 0; bone < text.bones.size(); ++bone)
    {
        // Position and rotation place the bone in the model; the inverse takes a vertex of the
        // model into the bone's own space.
        modelToBone.push_back(glm::inverse(Compose(ReadVector(text.positions, bone),
                                                   FromEuler(ReadVector(text.rotations, bone)), Vector3(1))));
    }
    if (!text.bones.empty())
    {
        mesh.SetBoneWeights(ReadWeights(text.Get("weights"), vertices.size(), text.bones.size()));
        mesh.SetBones(text.bones, std::move(modelToBone));
    }
}

std::shared_ptr<Asset> Make(const std::string& name, const MeshText& text)
{
    try
    {
        auto mesh = MakeAsset<Mesh>(name);
        Fill(*mesh, text);
        return mesh.Share();
    }
    catch (const std::exception& error)
    {
        Log::Error(Concat("Mesh ", name, ": ", error.what()));
        return nullptr;
    }
}

// Reading needs no mesh and no device, so it stands apart from making. Copies of the maker share
// one text. An empty maker means failure, which Parse() tests for.
AssetReader::Maker DecodeMesh(const std::string& name, const FileBytes& bytes)
{
    std::string error;
    auto text = MeshText::Read(bytes, error);
    if (!text)
    {
        Log::Error(Concat("Mesh ", name, ": ", error));
        return {};
    }
    return [name, text = std::make_shared<MeshText>(std::move(*text))] { return Make(name, *text); };
}

const AssetReader meshReader(typeid(Mesh), &DecodeMesh, {".mesh"});

// Each side has four vertices of its own, 24 in all, because a shared corner could hold only one
// normal.
Held<Mesh> MakeCube()
{
    std::vector<Vector3> vertices;
    std::vector<Vector3> normals;
    std::vector<Vector2> uvs;
    std::vector<int> corners;
    for (int side = 0; side < 6; ++side)
    {
        Vector3 out(0);
        // Half the side's number picks the axis and its parity the sign: side 3 is axis 1 with -1,
        // the bottom.
        out[side / 2] = side % 2 == 0 ? 1.0f : -1.0f;
        // For top and bottom, y would lie along the outward direction and the cross product would
        // be zero, so z takes its place.
        const Vector3 up = side / 2 == 1 ? Vector3(0, 0, 1) : Vector3(0, 1, 0);
        const Vector3 right = glm::cross(out, up); // as seen from outside, where x goes right and z away
        for (const Vector2& uv : Graphics::UnitSquareCorners)
        {
            // Moves uv from 0…1 to -1…1 and halves the result, for edges of length 1. On side 0,
            // uv (0, 0) lands at (0.5, -0.5, -0.5).
            vertices.push_back((out + right * (uv.x * 2 - 1) + up * (uv.y * 2 - 1)) * 0.5f);
            normals.push_back(out);
            uvs.push_back(uv);
        }
        for (const int corner : {0, 1, 2, 0, 2, 3})
        {
            // Four vertices a side: side 2 uses 8, 9, 10 and 8, 10, 11.
            corners.push_back(side * 4 + corner);
        }
    }
    auto mesh = MakeAsset<Mesh>("Cube");
    mesh->SetVertices(vertices);
    mesh->SetNormals(normals);
    mesh->SetUvs(uvs);
    mesh->SetTriangles(corners);
    return mesh;
}

} // namespace

Mesh::~Mesh()
{
    Release();
}

std::shared_ptr<Mesh> Mesh::Parse(const std::string& name, std::string_view text)
{
    const auto make = DecodeMesh(name, text);
    return make ? std::static_pointer_cast<Mesh>(make()) : nullptr;
}

// Made at the first call and shared by all callers, so a change to it shows wherever the cube is
// used.
const Held<Mesh>& Mesh::Cube()
{
    static const Held<Mesh> mesh = MakeCube();
    return mesh;
}

const Held<Mesh>& Mesh::FullScreen()
{
    static const Held<Mesh> mesh = []
    {
        auto made = MakeAsset<Mesh>("FullScreen");
        made->SetVertices(
            std::array{Vector3(-1, -1, 0), Vector3(1, -1, 0), Vector3(-1, 1, 0), Vector3(1, 1, 0)});
        made->SetUvs(std::array{Vector2(0, 0), Vector2(1, 0), Vector2(0, 1), Vector2(1, 1)});
        // The vertices go row by row, not around the square. Both triangles run clockwise, seen
        // with y up.
        made->SetTriangles(std::array{0, 2, 1, 2, 3, 1});
        return made;
    }();
    return mesh;
}

// The sub-meshes remain as empty lists, and bones and weights stay untouched. All bits are set, so
// the next upload looks at every list.
void Mesh::Clear()
{
    vertices.clear();
    normals.clear();
    uvs[0].clear();
    uvs[1].clear();
    colors.clear();
    for (auto& list : triangles)
    {
        list.clear();
    }
    changed = ~0u;
    areBoundsKnown = false;
    ++version;
}

// A channel's number is also its bit. ChannelCount, one past the vertex channels, stands for the
// triangles; Upload() reads the bits the same way.
template <class T> void Mesh::Set(Channel channel, std::vector<T>& mine, std::span<const T> values)
{
    mine.assign(values.begin(), values.end());
    changed |= 1u << channel;
    ++version;
}

void Mesh::SetVertices(std::span<const Vector3> values)
{
    Set(Positions, vertices, values);
    areBoundsKnown = false;
}

void Mesh::SetNormals(std::span<const Vector3> values)
{
    Set(Normals, normals, values);
}

// Any channel but 1 means the first set.
void Mesh::SetUvs(std::span<const Vector2> values, int channel)
{
    Set(channel == 1 ? Uvs2 : Uvs, uvs[channel == 1 ? 1 : 0], values);
}

void Mesh::SetColors(std::span<const Color> values)
{
    Set(Colors, colors, values);
}

// All corners are checked before anything changes, so a refused list leaves the mesh as it was.
void Mesh::SetTriangles(std::span<const int> corners, int subMesh)
{
    for (const int corner : corners)
    {
        if (corner < 0 || static_cast<size_t>(corner) >= vertices.size())
        {
            throw std::out_of_range(Concat("a triangle of ", GetName(), " has no vertex ", corner));
        }
    }
    // Lists skipped over come out empty: setting sub-mesh 2 first creates 0 and 1 as well.
    triangles.resize(std::max(triangles.size(), static_cast<size_t>(subMesh) + 1));
    Set(ChannelCount, triangles[static_cast<size_t>(subMesh)], corners);
}

void Mesh::SetBones(std::vector<std::string> names, std::vector<Matrix4> modelToBone)
{
    boneNames = std::move(names);
    boneMatrices = std::move(modelToBone);
    // Keeps one matrix for each name: missing ones become identity, surplus ones are dropped.
    boneMatrices.resize(boneNames.size(), Matrix4(1));
    ++version;
}

// No bit is marked, since Upload() sends no weights; only the version tells of the change.
void Mesh::SetBoneWeights(std::span<const BoneWeights> values)
{
    boneWeights.assign(values.begin(), values.end());
    ++version;
}

// Adds the normals of all triangles at a vertex and scales the sum to length 1. Vertices at the
// same place with different numbers are not joined, so edges between them stay hard.
void Mesh::RecalculateNormals()
{
    std::vector<Vector3> sums(vertices.size());
    for (const auto& list : triangles)
    {
        // One or two corners left over at the end make no triangle and are passed over.
        for (size_t i = 0; i + 2 < list.size(); i += 3)
        {
            const std::array corners{static_cast<size_t>(list[i]), static_cast<size_t>(list[i + 1]),
                                     static_cast<size_t>(list[i + 2])};
            // Its length is twice the triangle's area: big ones count more.
            const Vector3 normal = glm::cross(vertices[corners[1]] - vertices[corners[0]],
                                              vertices[corners[2]] - vertices[corners[0]]);
            for (const size_t corner : corners)
            {
                sums[corner] += normal;
            }
        }
    }
    for (Vector3& sum : sums)
    {
        const float length = glm::length(sum);
        // A vertex that no triangle uses, or whose normals cancel out, points up rather than
        // becoming NaN.
        sum = length > 0 ? sum / length : Vector3(0, 1, 0);
    }
    SetNormals(sums);
}

// A wrong index gets a list that is always empty, so the reference stays valid.
const std::vector<int>& Mesh::GetTriangles(int subMesh) const
{
    static const std::vector<int> none;
    return subMesh >= 0 && subMesh < GetSubMeshCount() ? triangles[static_cast<size_t>(subMesh)] : none;
}

// Computed at the first call after the vertices changed, then kept. The result is the middle and
// half the size: x from 1 to 5 gives 3 and 2. Without vertices both are zero.
const Mesh::Bounds& Mesh::GetBounds() const
{
    if (!std::exchange(areBoundsKnown, true))
    {
        Vector3 low = vertices.empty() ? Vector3(0) : vertices[0];
        Vector3 high = low;
        for (const Vector3& vertex : vertices)
        {
            low = glm::min(low, vertex);
            high = glm::max(high, vertex);
        }
        bounds = {(low + high) * 0.5f, (high - low) * 0.5f};
    }
    return bounds;
}

// Leaves the vertex array bound, even when there is nothing to send, because Draw() goes on to use
// it.
void Mesh::Upload()
{
    // Names from an earlier generation mean nothing on this one, so they are replaced without
    // being deleted, and everything counts as changed.
    if (device != Display::GetGeneration())
    {
        device = Display::GetGeneration();
        glGenVertexArrays(1, &array);
        glGenBuffers(static_cast<GLsizei>(buffers.size()), buffers.data());
        changed = ~0u;
    }
    glBindVertexArray(array);
    if (changed == 0)
    {
        return;
    }
    const auto fill = [this]<class T>(Channel channel, const std::vector<T>& values)
    {
        if ((changed >> channel & 1) == 0)
        {
            return;
        }
        // A list that doesn't fit the vertices would be read beyond its end.
        if (values.empty() || values.size() < vertices.size())
        {
            // A disabled channel reads the constant that Draw() sets for normals and colors.
            glDisableVertexAttribArray(channel);
            return;
        }
        glBindBuffer(GL_ARRAY_BUFFER, buffers[channel]);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(values.size() * sizeof(T)), values.data(),
                     GL_DYNAMIC_DRAW);
        glEnableVertexAttribArray(channel);
        glVertexAttribPointer(channel, sizeof(T) / sizeof(float), GL_FLOAT, GL_FALSE, 0, nullptr);
    };
    if ((changed >> Positions & 1) != 0)
    {
        // Example: normals for 4 vertices were fine until SetVertices() brought 8; fill() must now
        // switch them off although they didn't change themselves.
        changed |= (1u << ChannelCount) - 1; // their count may have changed: the others are checked again
    }
    fill(Positions, vertices);
    fill(Normals, normals);
    fill(Uvs, uvs[0]);
    fill(Colors, colors);
    fill(Uvs2, uvs[1]);
    if ((changed >> ChannelCount & 1) != 0)
    {
        size_t count = 0;
        for (const auto& list : triangles)
        {
            count += list.size();
        }
        // This binding is stored in the vertex array, so that has to be bound first.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[ChannelCount]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(count * sizeof(int)), nullptr,
                     GL_DYNAMIC_DRAW);
        size_t start = 0;
        // All sub-meshes lie one after another in a single buffer. With 6 and 9 corners the second
        // starts at byte 24, and Draw() adds up the same lengths to find it.
        for (const auto& list : triangles)
        {
            glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLintptr>(start * sizeof(int)),
                            static_cast<GLsizeiptr>(list.size() * sizeof(int)), list.data());
            start += list.size();
        }
    }
    changed = 0;
}

void Mesh::Draw(int subMesh)
{
    if (subMesh < 0 || subMesh >= GetSubMeshCount() || vertices.empty())
    {
        return;
    }
    const std::vector<int>& corners = triangles[static_cast<size_t>(subMesh)];
    // PrepareDraw() is asked last, so a sub-mesh without corners never reaches it.
    if (corners.empty() || !Graphics::PrepareDraw(static_cast<int>(corners.size() / 3)))
    {
        return;
    }
    Upload();
    size_t start = 0;
    for (size_t i = 0; i < static_cast<size_t>(subMesh); ++i)
    {
        start += triangles[i].size();
    }
    // These values belong to the context, not to the vertex array, so they are set at each draw:
    // normals up, color white.
    glVertexAttrib3f(Normals, 0, 1, 0);
    glVertexAttrib4f(Colors, 1, 1, 1, 1);
    // With an index buffer bound, the last argument is an offset in bytes, not an address.
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(corners.size()), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(start * sizeof(int)));
    // Otherwise an index buffer bound later by other code would replace the one stored in this
    // mesh's array.
    glBindVertexArray(0);
}

// Deletes only on the display that made the objects: on a newer one the same numbers may name
// someone else's. The lists stay, so a later draw can build everything again.
void Mesh::Release()
{
    if (array != 0 && device == Display::GetGeneration())
    {
        glDeleteVertexArrays(1, &array);
        glDeleteBuffers(static_cast<GLsizei>(buffers.size()), buffers.data());
    }
    array = 0;
    device = 0;
}

} // namespace Engine

DESCRIBE(Engine::Mesh, Engine::Asset)
{
    Constructor<>();
    Property(
        "vertexCount", +[](Self& self) { return static_cast<int>(self.GetVertices().size()); });
    Property("subMeshCount", &Self::GetSubMeshCount);
}
