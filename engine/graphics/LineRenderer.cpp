/*
 * Keeps the points of a line and builds a band of quads from them anew at each draw. A wrong index
 * reads as the origin and writes nothing.
 */
#include "engine/graphics/LineRenderer.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Band.h"

namespace Engine
{

// -5 becomes 0 and 250000 becomes 100000, so a wild count can't ask for endless memory.
void LineRenderer::SetPointCount(int count)
{
    points.resize(static_cast<size_t>(std::clamp(count, 0, 100000)));
}

Vector3 LineRenderer::GetPoint(int index) const
{
    return index >= 0 && index < GetPointCount() ? points[static_cast<size_t>(index)] : Vector3(0);
}

void LineRenderer::SetPoint(int index, Vector3 point)
{
    if (index >= 0 && index < GetPointCount())
    {
        points[static_cast<size_t>(index)] = point;
    }
}

void LineRenderer::DrawPart(size_t)
{
    Band{startWidth, endWidth, startColor, endColor}.Build(points, GetMatrix(), quads);
    quads.Draw();
}

// Points in world space already stand where they belong, so the node's own matrix must not move
// them again.
Matrix4 LineRenderer::GetMatrix() const
{
    return usesWorldSpace ? Matrix4(1) : Renderer::GetMatrix();
}

} // namespace Engine

DESCRIBE(Engine::LineRenderer, Engine::Renderer)
{
    Field("startColor", &Self::startColor);
    Field("endColor", &Self::endColor);
    Field("startWidth", &Self::startWidth);
    Field("endWidth", &Self::endWidth);
    Field("useWorldSpace", &Self::usesWorldSpace);
    Stored("positions", &Self::GetPoints, &Self::SetPoints);
    Property("positionCount", &Self::GetPointCount, &Self::SetPointCount);
    Method("SetPosition", &Self::SetPoint);
    Method("GetPosition", &Self::GetPoint);
}
