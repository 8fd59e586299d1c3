#pragma once

#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/Renderer.h"

namespace Engine
{

/// What a moving node leaves behind it: a band that fades after `time` seconds.
class TrailRenderer : public Renderer
{
public:
    float time = 1;
    Color startColor;
    Color endColor{1, 1, 1, 0};
    float startWidth = 0.5f;
    float endWidth = 0;
    float minVertexDistance = 0.1f;
    bool isEmitting = true;

    void Clear() { points.clear(); }
    int GetPointCount() const { return static_cast<int>(points.size()); }
    /// What the band is drawn through, the newest first: it starts at the node, between points too.
    const std::vector<Vector3>& GetPlaces();

    void DrawPart(size_t part) override;
    Matrix4 GetMatrix() const override { return Matrix4(1); }

private:
    void OnEnabled() override { Clear(); }
    void OnLateFrame() override;

    struct Point
    {
        Vector3 position;
        double born;
    };

    std::vector<Point> points; // the oldest first
    std::vector<Vector3> places;
    QuadBuffer quads;
};

} // namespace Engine
