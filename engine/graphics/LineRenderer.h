#pragma once

#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/Renderer.h"

namespace Engine
{

/// A band through points that always turns its broad side to the camera: beams, chains, links. Its texture
/// runs once along the whole of it.
class LineRenderer : public Renderer
{
public:
    Color startColor;
    Color endColor;
    float startWidth = 0.2f;
    float endWidth = 0.2f;
    bool usesWorldSpace = true;

    int GetPointCount() const { return static_cast<int>(points.size()); }
    /// New points stand at the origin; 0 hides it.
    void SetPointCount(int count);
    Vector3 GetPoint(int index) const;
    void SetPoint(int index, Vector3 point);
    const std::vector<Vector3>& GetPoints() const { return points; }
    void SetPoints(std::vector<Vector3> values) { points = std::move(values); }

    void DrawPart(size_t part) override;
    Matrix4 GetMatrix() const override;

private:
    std::vector<Vector3> points;
    QuadBuffer quads;
};

} // namespace Engine
