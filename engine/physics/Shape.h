#pragma once

namespace Engine
{

/// The space between two corners.
struct Bounds
{
    Vector3 min{0};
    Vector3 max{0};

    bool Touches(const Bounds& other) const
    {
        return min.x <= other.max.x && max.x >= other.min.x && min.z <= other.max.z && max.z >= other.min.z &&
               min.y <= other.max.y && max.y >= other.min.y;
    }
    void Include(const Bounds& other)
    {
        min = glm::min(min, other.min);
        max = glm::max(max, other.max);
    }
    /// Touches nothing.
    static Bounds Nothing()
    {
        constexpr float far = std::numeric_limits<float>::infinity();
        return {Vector3(far), Vector3(-far)};
    }
    bool IsNothing() const { return min.x > max.x; }
    Bounds Grown(Vector3 way) const { return {glm::min(min, min + way), glm::max(max, max + way)}; }
};

/// All points within a radius of a line; a ball when both ends are the same.
struct Capsule
{
    Vector3 from{0};
    Vector3 to{0};
    float radius = 0;
};

struct Box
{
    Vector3 center{0};
    std::array<Vector3, 3> axes{Vector3(1, 0, 0), Vector3(0, 1, 0), Vector3(0, 0, 1)};
    Vector3 half{0};
};

/// A collider's body as it stands in the world.
using Shape = std::variant<Capsule, Box>;

Bounds GetBounds(const Shape& shape);
bool Overlap(const Shape& a, const Shape& b);

/// The shortest way out of a shape.
struct Push
{
    Vector3 direction{0};
    float depth = 0;
    Vector3 point{0};   // where the shape is touched
    float flatness = 0; // of the flattest side that meets there: 1 is level ground, 0 a wall
};
/// Nothing when they do not touch.
std::optional<Push> FindPush(const Capsule& body, const Shape& obstacle);

struct Strike
{
    float distance = 0;
    Vector3 normal{0};
};
/// Where a ray with a direction of length 1 enters a shape; one that starts inside does not strike it.
std::optional<Strike> Cast(const Ray& ray, const Shape& shape, float maxDistance);

} // namespace Engine
