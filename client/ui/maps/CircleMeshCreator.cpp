/*
 * Builds a flat strip of triangles along an elliptic arc and keeps the latest one. CreateMesh
 * compares the wanted shape with `made` and calls Build only when they differ, so `mesh` and
 * `made` must change together.
 */
#include "client/ui/maps/CircleMeshCreator.h"
#include "engine/graphics/Mesh.h"

namespace TavAux
{

bool CircleMeshCreator::IsSame(const Shape& a, const Shape& b)
{
    // Near means less than 1 / PRECISION apart: 2 and 2.0005 give about 0.5 and match.
    const auto isNear = [](float x, float y) { return std::abs(x - y) * PRECISION < 1; };
    return a.segments == b.segments && isNear(a.angleDegree, b.angleDegree) && isNear(a.radius, b.radius) &&
           isNear(a.innerRadius, b.innerRadius) && a.width == b.width;
}

Engine::Held<Engine::Mesh> CircleMeshCreator::CreateMesh(float radius, int segments, float innerRadius,
                                                         float angleDegree, float width)
{
    const Shape wanted{radius, segments, innerRadius, angleDegree, width};
    if (!mesh || !IsSame(wanted, made))
    {
        mesh = Build(wanted);
        made = wanted;
    }
    return mesh;
}

Engine::Held<Engine::Mesh> CircleMeshCreator::Build(const Shape& shape)
{
    // At least one, because the arc is divided by it.
    const int count = std::max(shape.segments, 1);
    const float arc = shape.angleDegree * Engine::Radians;
    std::vector<Engine::Vector3> vertices;
    std::vector<Engine::Vector2> uvs;
    std::vector<int> triangles;
    for (int k = 0; k <= count; ++k)
    {
        // The arc lies evenly about the x axis: 90 degrees in 2 segments give 45, 0 and -45.
        const float angle = arc / 2 - static_cast<float>(k) * arc / static_cast<float>(count);
        for (const float inset : {0.0f, shape.width})
        {
            vertices.emplace_back((shape.innerRadius - inset) * std::cos(angle),
                                  (shape.radius - inset) * std::sin(angle), 0);
            uvs.emplace_back(vertices.back().x / (2 * shape.radius) + 0.5f, 0.5f);
        }
        if (k < count)
        {
            // Step k has its outer vertex at 2k and the inset one at 2k + 1, so segment 0 consists
            // of 0, 1, 3 and 3, 2, 0.
            const int first = 2 * k;
            triangles.insert(triangles.end(), {first, first + 1, first + 3, first + 3, first + 2, first});
        }
    }
    const auto made = Engine::MakeAsset<Engine::Mesh>("Ring");
    made->SetVertices(vertices);
    made->SetUvs(uvs);
    made->SetTriangles(triangles);
    return made;
}

} // namespace TavAux
