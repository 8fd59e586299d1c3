#pragma once

#include "engine/core/Asset.h"

namespace Engine
{
class Mesh;
}

namespace TavAux
{

/// Makes the mesh of an elliptic ring, or of a part of one, in the plane of x and y. What was made last is
/// given again as long as it would come out the same.
class CircleMeshCreator
{
public:
    static constexpr float PRECISION = 1000;

    /// `innerRadius` reaches along x and `radius` along y, both to the outer edge.
    Engine::Held<Engine::Mesh> CreateMesh(float radius, int segments, float innerRadius, float angleDegree,
                                          float width);

private:
    struct Shape
    {
        float radius = 0;
        int segments = 0;
        float innerRadius = 0;
        float angleDegree = 0;
        float width = 0;
    };
    static bool IsSame(const Shape& a, const Shape& b);
    static Engine::Held<Engine::Mesh> Build(const Shape& shape);

    Shape made;
    Engine::Held<Engine::Mesh> mesh;
};

} // namespace TavAux
