/*
 * Works out overlaps, pushes and ray hits for capsules and boxes in world space, keeping no state.
 * FindPush() also answers Overlap() wherever a capsule takes part; two boxes go to OverlapBoxes().
 * Cast() picks the CastOn() for the shape and then applies the distance limit. The axes of a box
 * have to be perpendicular and of length 1, since Into() and OutOf() undo each other only then. A
 * ball is a capsule of length 0, so the line formulas have to bear that.
 */
#include "engine/physics/Shape.h"

#include <glm/geometric.hpp>

namespace Engine
{

namespace
{

/// The point of a box with those half sides, about the origin, that is nearest to another.
Vector3 ClampInto(Vector3 point, Vector3 half)
{
    return glm::clamp(point, -half, half);
}

/// Directions in the box's own frame.
Vector3 Into(const Box& box, Vector3 way)
{
    return {glm::dot(way, box.axes[0]), glm::dot(way, box.axes[1]), glm::dot(way, box.axes[2])};
}

Vector3 OutOf(const Box& box, Vector3 way)
{
    return box.axes[0] * way.x + box.axes[1] * way.y + box.axes[2] * way.z;
}

/// How far along a line, as a fraction, it comes nearest to a box about the origin.
float NearestOnLine(Vector3 from, Vector3 to, Vector3 half)
{
    const Vector3 way = to - from;
    // The distance falls and rises once; its slope is straight between the planes of the box's sides.
    const auto slope = [&](float t)
    {
        const Vector3 point = from + way * t;
        return glm::dot(point - ClampInto(point, half), way);
    };
    // At most six crossings go between the first 0 and the last 1; unused places hold 1 and sort
    // to the end.
    std::array<float, 8> stops{0, 1, 1, 1, 1, 1, 1, 1};
    size_t count = 1;
    for (int i = 0; i < 3; ++i)
    {
        for (const float side : {-half[i], half[i]})
        {
            const float t = way[i] != 0 ? (side - from[i]) / way[i] : 0;
            if (t > 0 && t < 1)
            {
                stops[count++] = t;
            }
        }
    }
    std::sort(stops.begin(), stops.end());
    float before = slope(0);
    if (before >= 0)
    {
        return 0;
    }
    for (size_t i = 1; i < stops.size(); ++i)
    {
        const float after = slope(stops[i]);
        // The slope passes 0 between these two stops: -3 at 0.2 and 1 at 0.6 give 0.2 + 0.4 * 3 /
        // 4 = 0.5.
        if (after >= 0)
        {
            return stops[i - 1] +
                   (stops[i] - stops[i - 1]) * (after > before ? -before / (after - before) : 0);
        }
        before = after;
    }
    return 1;
}

/// The nearest points of two lines.
std::pair<Vector3, Vector3> NearestOfLines(const Capsule& a, const Capsule& b)
{
    const Vector3 wayA = a.to - a.from;
    const Vector3 wayB = b.to - b.from;
    const Vector3 apart = a.from - b.from;
    const float lengthA = glm::dot(wayA, wayA);
    const float lengthB = glm::dot(wayB, wayB);
    const float alongA = glm::dot(wayA, apart);
    const float alongB = glm::dot(wayB, apart);
    const float both = glm::dot(wayA, wayB);
    const float spread = lengthA * lengthB - both * both; // 0 when they run the same way
    // The lengths here are squared. When the lines run the same way the division is impossible and
    // s begins at 0. Clamping t may move the nearest point of the first line, so s is worked out
    // again from t. A line of length 0 keeps its single point.
    float s = spread > 1e-9f ? Clamp01((both * alongB - alongA * lengthB) / spread) : 0;
    float t = lengthB > 0 ? Clamp01((both * s + alongB) / lengthB) : 0;
    s = lengthA > 0 ? Clamp01((both * t - alongA) / lengthA) : 0;
    return {a.from + wayA * s, b.from + wayB * t};
}

/// From a point of the shape, along `way`, up to `reach`.
std::optional<Push> PushApart(Vector3 point, Vector3 way, float reach)
{
    const float distance = glm::length(way);
    // Reaches that just meet count as apart: with a reach of 1, points 0.8 apart give a depth of
    // 0.2, points 1 apart nothing.
    if (distance >= reach)
    {
        return std::nullopt;
    }
    const Vector3 direction = distance > 1e-6f ? way / distance : Vector3(0, 1, 0);
    return Push{direction, reach - distance, point, direction.y};
}

std::optional<Push> PushOut(const Capsule& body, const Box& box)
{
    const Vector3 from = Into(box, body.from - box.center);
    const Vector3 to = Into(box, body.to - box.center);
    const Vector3 point = from + (to - from) * NearestOnLine(from, to, box.half);
    const Vector3 way = point - ClampInto(point, box.half);
    if (glm::dot(way, way) > 1e-12f)
    {
        auto push = PushApart(box.center + OutOf(box, point - way), OutOf(box, way), body.radius);
        // At the edge of a level box the push may lean at 45 degrees, with a y of 0.71, but the
        // top side meets there too and makes the flatness 1. That lets a character step onto it.
        for (int i = 0; push && i < 3; ++i)
        {
            const float up = way[i] > 0 ? box.axes[i].y : way[i] < 0 ? -box.axes[i].y : 0;
            push->flatness = std::max(push->flatness, up);
        }
        return push;
    }
    // Its line runs through the box: out by the nearest side.
    Push push{{}, std::numeric_limits<float>::max()};
    // The whole line has to clear the side, so its far end counts: with half 1, ends at 0.4 and
    // 0.6 and radius 0.5, up is 1 - 0.4 + 0.5 = 1.1 and down is 1 + 0.6 + 0.5 = 2.1.
    for (int i = 0; i < 3; ++i)
    {
        const float up = box.half[i] - std::min(from[i], to[i]) + body.radius;
        const float down = box.half[i] + std::max(from[i], to[i]) + body.radius;
        if (std::min(up, down) < push.depth)
        {
            push = {up <= down ? box.axes[i] : -box.axes[i], std::min(up, down)};
        }
    }
    push.point = box.center + OutOf(box, point);
    push.flatness = push.direction.y;
    return push;
}

// Two boxes are apart if some axis separates them; it is enough to try the three axes of each and
// the nine cross products between them. Boxes that touch exactly count as overlapping.
bool OverlapBoxes(const Box& a, const Box& b)
{
    const Vector3 apart = b.center - a.center;
    const auto isBetween = [&](Vector3 axis)
    {
        float reach = 0;
        for (int i = 0; i < 3; ++i)
        {
            reach += std::abs(glm::dot(a.axes[i], axis)) * a.half[i];
            reach += std::abs(glm::dot(b.axes[i], axis)) * b.half[i];
        }
        return std::abs(glm::dot(apart, axis)) > reach;
    };
    for (int i = 0; i < 3; ++i)
    {
        if (isBetween(a.axes[i]) || isBetween(b.axes[i]))
        {
            return false;
        }
        for (int j = 0; j < 3; ++j)
        {
            const Vector3 axis = glm::cross(a.axes[i], b.axes[j]);
            // Parallel edges give a cross product near 0, which names no axis. The others needn't
            // have length 1, as both sides of the comparison scale alike.
            if (glm::dot(axis, axis) > 1e-8f && isBetween(axis))
            {
                return false;
            }
        }
    }
    return true;
}

std::optional<Strike> CastOnBall(const Ray& ray, Vector3 center, float radius)
{
    const Vector3 way = ray.origin - center;
    const float along = glm::dot(way, ray.direction);
    const float outside = glm::dot(way, way) - radius * radius;
    const float root = along * along - outside;
    // Nothing is struck from inside, when leading away or when passing by. A ball of radius 1 five
    // ahead gives along -5, outside 24 and root 1, so the distance is 5 - 1 = 4.
    if (outside < 0 || along > 0 || root < 0)
    {
        return std::nullopt;
    }
    const float distance = -along - std::sqrt(root);
    return Strike{distance, Normalized(ray.At(distance) - center)};
}

std::optional<Strike> CastOn(const Ray& ray, const Capsule& capsule)
{
    // The balls at the ends only notice a start inside themselves; from the middle of the column
    // the ray would strike an end from within.
    if (FindPush({ray.origin, ray.origin, 0}, capsule))
    {
        return std::nullopt; // starts inside
    }
    std::optional<Strike> first = CastOnBall(ray, capsule.from, capsule.radius);
    const auto take = [&first](const std::optional<Strike>& other)
    {
        if (other && (!first || other->distance < first->distance))
        {
            first = other;
        }
    };
    take(CastOnBall(ray, capsule.to, capsule.radius));

    // The side: a circle when one looks along the axis.
    const Vector3 axis = Normalized(capsule.to - capsule.from);
    const Vector3 way = ray.origin - capsule.from;
    const Vector3 flatWay = way - axis * glm::dot(way, axis);
    const Vector3 flatDirection = ray.direction - axis * glm::dot(ray.direction, axis);
    const float a = glm::dot(flatDirection, flatDirection);
    const float b = glm::dot(flatWay, flatDirection);
    const float root = b * b - a * (glm::dot(flatWay, flatWay) - capsule.radius * capsule.radius);
    // A ball has no axis, and a ray along the axis never enters through the side; the end balls
    // have answered for those.
    if (axis != Vector3(0) && a > 1e-9f && root >= 0)
    {
        const float distance = (-b - std::sqrt(root)) / a;
        const Vector3 point = ray.At(distance);
        const float height = glm::dot(point - capsule.from, axis);
        if (distance >= 0 && height >= 0 && height <= glm::length(capsule.to - capsule.from))
        {
            take(Strike{distance, Normalized(point - capsule.from - axis * height)});
        }
    }
    return first;
}

std::optional<Strike> CastOn(const Ray& ray, const Box& box)
{
    const Vector3 origin = Into(box, ray.origin - box.center);
    const Vector3 direction = Into(box, ray.direction);
    // The ray is in the box from its last entry to its first exit: from x = -5 straight along x
    // with half 1, enter becomes 4 and leave 6. A start inside leaves enter below 0, which is no
    // strike.
    float enter = -1;
    float leave = std::numeric_limits<float>::infinity();
    Vector3 normal{0};
    for (int i = 0; i < 3; ++i)
    {
        if (direction[i] == 0)
        {
            if (std::abs(origin[i]) > box.half[i])
            {
                return std::nullopt;
            }
            continue;
        }
        const float side = direction[i] > 0 ? -1.0f : 1.0f; // the side that it comes from
        const float in = (side * box.half[i] - origin[i]) / direction[i];
        leave = std::min(leave, (-side * box.half[i] - origin[i]) / direction[i]);
        if (in > enter)
        {
            enter = in;
            normal = box.axes[i] * side;
        }
    }
    return enter >= 0 && enter <= leave ? std::optional(Strike{enter, normal}) : std::nullopt;
}

} // namespace

Bounds GetBounds(const Shape& shape)
{
    if (const auto* capsule = std::get_if<Capsule>(&shape))
    {
        return {glm::min(capsule->from, capsule->to) - capsule->radius,
                glm::max(capsule->from, capsule->to) + capsule->radius};
    }
    const Box& box = std::get<Box>(shape);
    // A cube of half 1 turned by 45 degrees about y reaches 0.71 + 0.71 = 1.41 along x.
    const Vector3 reach = glm::abs(box.axes[0]) * box.half.x + glm::abs(box.axes[1]) * box.half.y +
                          glm::abs(box.axes[2]) * box.half.z;
    return {box.center - reach, box.center + reach};
}

bool Overlap(const Shape& a, const Shape& b)
{
    if (const auto* capsule = std::get_if<Capsule>(&a))
    {
        return FindPush(*capsule, b).has_value();
    }
    if (const auto* capsule = std::get_if<Capsule>(&b))
    {
        return FindPush(*capsule, a).has_value();
    }
    return OverlapBoxes(std::get<Box>(a), std::get<Box>(b));
}

std::optional<Push> FindPush(const Capsule& body, const Shape& obstacle)
{
    if (const auto* box = std::get_if<Box>(&obstacle))
    {
        return PushOut(body, *box);
    }
    const Capsule& other = std::get<Capsule>(obstacle);
    const auto [own, its] = NearestOfLines(body, other);
    return PushApart(its, own - its, body.radius + other.radius);
}

std::optional<Strike> Cast(const Ray& ray, const Shape& shape, float maxDistance)
{
    const auto strike = std::visit([&ray](const auto& body) { return CastOn(ray, body); }, shape);
    return strike && strike->distance <= maxDistance ? strike : std::nullopt;
}

} // namespace Engine
