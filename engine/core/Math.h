#pragma once

#define GLM_FORCE_CTOR_INIT // a vector made without values is zero
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace Engine
{

// Left-handed: x right, y up, z forward. Metres, degrees, single precision.
// q1 * q2 turns by q2 first.
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix4 = glm::mat4;

struct Color
{
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;
    friend bool operator==(const Color&, const Color&) = default;
};

struct Rect
{
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;
    friend bool operator==(const Rect&, const Rect&) = default;
};

struct Ray
{
    Vector3 origin;
    Vector3 direction{0, 0, 1};
    Vector3 At(float distance) const { return origin + direction * distance; }
};

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float Degrees = 180 / Pi; // radians * Degrees
inline constexpr float Radians = Pi / 180; // degrees * Radians

inline float Clamp01(float value)
{
    return value < 0 ? 0 : value > 1 ? 1 : value;
}
/// The fraction is clamped to [0, 1].
inline float Lerp(float from, float to, float fraction)
{
    return from + (to - from) * Clamp01(fraction);
}
inline Vector3 Lerp(Vector3 from, Vector3 to, float fraction)
{
    return from + (to - from) * Clamp01(fraction);
}
Color Lerp(const Color& from, const Color& to, float fraction);

float Length(Vector3 vector);
float Distance(Vector3 a, Vector3 b);
/// Zero for a vector too short to have a direction.
Vector3 Normalized(Vector3 vector);
/// Between two directions, 0 to 180.
float Angle(Vector3 from, Vector3 to);
Vector3 MoveTowards(Vector3 from, Vector3 to, float step);

/// About z first, then x, then y.
Quaternion FromEuler(Vector3 degrees);
/// Each angle in [0, 360).
Vector3 ToEuler(const Quaternion& rotation);
Quaternion AngleAxis(float degrees, Vector3 axis);
/// z along `forward`, y as near to `up` as can be; no turn for a zero vector.
Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0});
/// Straight between the two and normalised, the short way round; the fraction is clamped.
Quaternion Lerp(const Quaternion& from, const Quaternion& to, float fraction);
/// Along the arc; the fraction is clamped.
Quaternion Slerp(const Quaternion& from, const Quaternion& to, float fraction);
float Angle(const Quaternion& a, const Quaternion& b);
Matrix4 Compose(Vector3 position, const Quaternion& rotation, Vector3 scale);
Vector3 TransformPoint(const Matrix4& matrix, Vector3 point);

} // namespace Engine
