/*
 * Records where the node has been and draws a band through it. OnLateFrame drops expired points
 * and adds new ones; DrawPart gets the path from GetPlaces and builds the quads anew at each call.
 * The points are already world positions, so the matrix is the identity.
 */
#include "engine/graphics/TrailRenderer.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Band.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Engine
{

void TrailRenderer::OnLateFrame()
{
    const double now = Time::Now();
    // Expired points go first: a node at rest then gets a fresh point once its last one is gone.
    std::erase_if(points, [&](const Point& point) { return now - point.born > time; });
    const Vector3 place = GetNode().GetPosition();
    if (isEmitting && (points.empty() || Distance(points.back().position, place) >= minVertexDistance))
    {
        points.push_back({place, now});
    }
}

// The list is reused: the next call changes what an earlier reference shows.
const std::vector<Vector3>& TrailRenderer::GetPlaces()
{
    places.clear();
    if (isEmitting && !points.empty())
    {
        places.push_back(GetNode().GetPosition());
    }
    for (auto point = points.rbegin(); point != points.rend(); ++point)
    {
        places.push_back(point->position);
    }
    return places;
}

void TrailRenderer::DrawPart(size_t)
{
    Band{startWidth, endWidth, startColor, endColor}.Build(GetPlaces(), Matrix4(1), quads);
    quads.Draw();
}

} // namespace Engine

DESCRIBE(Engine::TrailRenderer, Engine::Renderer)
{
    Field("time", &Self::time);
    Field("startColor", &Self::startColor);
    Field("endColor", &Self::endColor);
    Field("startWidth", &Self::startWidth);
    Field("endWidth", &Self::endWidth);
    Field("minVertexDistance", &Self::minVertexDistance);
    Field("emitting", &Self::isEmitting);
    Method("Clear", &Self::Clear);
}
