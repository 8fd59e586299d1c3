/*
 * Builds a strip of quads along a line of points, as one camera sees it. A first walk measures the
 * whole length; a second turns each point into a pair of corners whose width, colour and texture
 * coordinate follow the share of the length passed. The view in Graphics must be the drawing
 * camera's before the call.
 */
#include "engine/graphics/Band.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/QuadBuffer.h"

#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Engine
{

void Band::Build(std::span<const Vector3> points, const Matrix4& objectToWorld, QuadBuffer& quads) const
{
    quads.Clear();
    if (points.size() < 2)
    {
        return;
    }
    float length = 0;
    for (size_t i = 1; i < points.size(); ++i)
    {
        length += Distance(points[i - 1], points[i]);
    }
    const Vector3 eye = TransformPoint(glm::inverse(objectToWorld),
                                       Vector3(glm::inverse(Graphics::GetView().worldToView)[3]));
    QuadBuffer::Corner* corner = quads.Add(points.size() - 1);
    std::array<QuadBuffer::Corner, 2> last;
    float way = 0;
    for (size_t i = 0; i < points.size(); ++i)
    {
        way += i > 0 ? Distance(points[i - 1], points[i]) : 0;
        const float share = length > 0 ? way / length : 0;
        // Runs from the previous point to the next, so that two neighbouring quads share one
        // slanted edge; at either end the point itself stands in for the missing one.
        const Vector3 along = points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0];
        const Vector3 side =
            Normalized(glm::cross(along, eye - points[i])) * (Lerp(startWidth, endWidth, share) / 2);
        const uint32_t color = QuadBuffer::Pack(Lerp(startColor, endColor, share));
        const std::array<QuadBuffer::Corner, 2> now{
            {{points[i] - side, {share, 0}, color}, {points[i] + side, {share, 1}, color}}};
        if (i > 0)
        {
            corner[0] = last[0];
            corner[1] = last[1];
            corner[2] = now[1];
            corner[3] = now[0];
            corner += 4;
        }
        last = now;
    }
}

} // namespace Engine
