#pragma once

namespace Engine
{

class QuadBuffer;

/// A band through points, its broad side turned to the camera that is drawing.
class Band
{
public:
    float startWidth;
    float endWidth;
    Color startColor;
    Color endColor;

    /// In the space that `objectToWorld` leads out of.
    void Build(std::span<const Vector3> points, const Matrix4& objectToWorld, QuadBuffer& quads) const;
};

} // namespace Engine
