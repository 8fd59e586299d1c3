#include "engine/core/Math.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"

#include <glm/geometric.hpp>

namespace Engine
{

Color Lerp(const Color& from, const Color& to, float fraction)
{
    return {Lerp(from.r, to.r, fraction), Lerp(from.g, to.g, fraction), Lerp(from.b, to.b, fraction),
            Lerp(from.a, to.a, fraction)};
}

float Length(Vector3 vector)
{
    return glm::length(vector);
}

float Distance(Vector3 a, Vector3 b)
{
    return glm::length(a - b);
}

Vector3 Normalized(Vector3 vector)
{
    const float length = glm::length(vector);
    return length > 1e-5f ? vector / length : Vector3(0);
}

float Angle(Vector3 from, Vector3 to)
{
    const float lengths = std::sqrt(glm::dot(from, from) * glm::dot(to, to));
    return lengths < 1e-15f ? 0 : std::acos(std::clamp(glm::dot(from, to) / lengths, -1.0f, 1.0f)) * Degrees;
}

Vector3 MoveTowards(Vector3 from, Vector3 to, float step)
{
    const Vector3 way = to - from;
    const float length = glm::length(way);
    return length <= step || length == 0 ? to : from + way / length * step;
}

Quaternion FromEuler(Vector3 degrees)
{
    // The product of the turns about y, x and z without the parts that are 0.
    const Vector3 half = degrees * Radians / 2.0f;
    const Vector3 sine{std::sin(half.x), std::sin(half.y), std::sin(half.z)};
    const Vector3 cosine{std::cos(half.x), std::cos(half.y), std::cos(half.z)};
    const float w = cosine.y * cosine.x;
    const float x = cosine.y * sine.x;
    const float y = sine.y * cosine.x;
    const float z = sine.y * sine.x;
    return {w * cosine.z + z * sine.z, x * cosine.z + y * sine.z, y * cosine.z - x * sine.z,
            w * sine.z - z * cosine.z};
}

Vector3 ToEuler(const Quaternion& rotation)
{
    const auto [w, x, y, z] = std::array{rotation.w, rotation.x, rotation.y, rotation.z};
    const float sine = std::clamp(2 * (w * x - y * z), -1.0f, 1.0f);
    Vector3 angles;
    if (std::abs(sine) > 0.9999995f) // straight up or down: z and y turn about the same axis, y takes it all
    {
        angles = {sine > 0 ? 90.0f : -90.0f,
                  std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z)) * Degrees, 0};
    }
    else
    {
        angles = {std::asin(sine) * Degrees,
                  std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y)) * Degrees,
                  std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)) * Degrees};
    }
    for (int i = 0; i < 3; ++i)
    {
        angles[i] = angles[i] < 0 ? angles[i] + 360 : angles[i];
        angles[i] = angles[i] >= 360 ? 0 : angles[i] + 0.0f; // -0 reads as 0
    }
    return angles;
}

Quaternion AngleAxis(float degrees, Vector3 axis)
{
    const float half = degrees * Radians / 2;
    const Vector3 part = Normalized(axis) * std::sin(half);
    return {std::cos(half), part.x, part.y, part.z};
}

Quaternion LookRotation(Vector3 forward, Vector3 up)
{
    const Vector3 z = Normalized(forward);
    if (z == Vector3(0))
    {
        return {1, 0, 0, 0};
    }
    Vector3 x = Normalized(glm::cross(up, z));
    if (x == Vector3(0)) // looking along `up`
    {
        x = Normalized(glm::cross(std::abs(z.x) < 0.9f ? Vector3(1, 0, 0) : Vector3(0, 0, 1), z));
    }
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

Quaternion Lerp(const Quaternion& from, const Quaternion& to, float fraction)
{
    const float t = Clamp01(fraction);
    const Quaternion near = glm::dot(from, to) < 0 ? -to : to;
    return glm::normalize(from * (1 - t) + near * t);
}

Quaternion Slerp(const Quaternion& from, const Quaternion& to, float fraction)
{
    return glm::slerp(from, to, Clamp01(fraction));
}

float Angle(const Quaternion& a, const Quaternion& b)
{
    const float dot = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return dot > 1 - 1e-6f ? 0 : std::acos(dot) * 2 * Degrees;
}

Matrix4 Compose(Vector3 position, const Quaternion& rotation, Vector3 scale)
{
    const glm::mat3 turn = glm::mat3_cast(rotation);
    return {Vector4(turn[0] * scale.x, 0), Vector4(turn[1] * scale.y, 0), Vector4(turn[2] * scale.z, 0),
            Vector4(position, 1)};
}

Vector3 TransformPoint(const Matrix4& matrix, Vector3 point)
{
    return Vector3(matrix * Vector4(point, 1));
}

} // namespace Engine

namespace
{

std::string Shown(std::initializer_list<float> values)
{
    std::string text;
    for (const float value : values)
    {
        text += (text.empty() ? "(" : ", ") + Engine::ToText(value);
    }
    return text + ")";
}

} // namespace

DESCRIBE(Engine::Vector2)
{
    Field("x", &Self::x);
    Field("y", &Self::y);
    Static(
        "__tostring",
        +[](Self a) {
            return Shown({a.x, a.y});
        });
    Static(
        "new", +[](float x, float y) { return Self(x, y); });
    Static(
        "__add", +[](Self a, Self b) { return a + b; });
    Static(
        "__sub", +[](Self a, Self b) { return a - b; });
    Static(
        "__mul", +[](Self a, float b) { return a * b; });
    Property(
        "magnitude", +[](Self& self) { return std::hypot(self.x, self.y); });
}

DESCRIBE(Engine::Vector3)
{
    Field("x", &Self::x);
    Field("y", &Self::y);
    Field("z", &Self::z);
    Static(
        "__tostring",
        +[](Self a) {
            return Shown({a.x, a.y, a.z});
        });
    Static(
        "new", +[](float x, float y, float z) { return Self(x, y, z); });
    Constant("zero", Self(0, 0, 0));
    Constant("one", Self(1, 1, 1));
    Constant("up", Self(0, 1, 0));
    Constant("right", Self(1, 0, 0));
    Constant("forward", Self(0, 0, 1));
    Static(
        "__add", +[](Self a, Self b) { return a + b; });
    Static(
        "__sub", +[](Self a, Self b) { return a - b; });
    Static(
        "__mul", +[](Self a, float b) { return a * b; });
    Static(
        "__mul", +[](float a, Self b) { return a * b; });
    Static(
        "__div", +[](Self a, float b) { return a / b; });
    Static(
        "__unm", +[](Self a) { return -a; });
    Property(
        "magnitude", +[](Self& self) { return Engine::Length(self); });
    Property(
        "normalized", +[](Self& self) { return Engine::Normalized(self); });
    Static("Distance", &Engine::Distance);
    Static<float, Self, Self>("Angle", &Engine::Angle);
    Static<Self, Self, Self, float>("Lerp", &Engine::Lerp);
    Static("MoveTowards", &Engine::MoveTowards);
    Static(
        "Dot", +[](Self a, Self b) { return glm::dot(a, b); });
    Static(
        "Cross", +[](Self a, Self b) { return glm::cross(a, b); });
}

DESCRIBE(Engine::Vector4)
{
    Field("x", &Self::x);
    Field("y", &Self::y);
    Field("z", &Self::z);
    Field("w", &Self::w);
    Static(
        "__tostring",
        +[](Self a) {
            return Shown({a.x, a.y, a.z, a.w});
        });
    Static(
        "new", +[](float x, float y, float z, float w) { return Self(x, y, z, w); });
}

DESCRIBE(Engine::Quaternion)
{
    Field("x", &Self::x);
    Field("y", &Self::y);
    Field("z", &Self::z);
    Field("w", &Self::w);
    Static(
        "__tostring",
        +[](Self a) {
            return Shown({a.x, a.y, a.z, a.w});
        });
    Constant("identity", Self(1, 0, 0, 0));
    Static(
        "Euler",
        +[](float x, float y, float z) {
            return Engine::FromEuler({x, y, z});
        });
    Static("AngleAxis", &Engine::AngleAxis);
    Static(
        "LookRotation", +[](Engine::Vector3 forward, std::optional<Engine::Vector3> up)
                        { return Engine::LookRotation(forward, up.value_or(Engine::Vector3(0, 1, 0))); });
    Static(
        "__mul", +[](Self a, Self b) { return a * b; });
    Static(
        "__mul", +[](Self a, Engine::Vector3 b) { return a * b; });
    Property(
        "eulerAngles", +[](Self& self) { return Engine::ToEuler(self); });
}

DESCRIBE(Engine::Color)
{
    Field("r", &Self::r);
    Field("g", &Self::g);
    Field("b", &Self::b);
    Field("a", &Self::a);
    Static(
        "__tostring",
        +[](Self a) {
            return Shown({a.r, a.g, a.b, a.a});
        });
    Static(
        "new",
        +[](float r, float g, float b, std::optional<float> a) {
            return Self{r, g, b, a.value_or(1)};
        });
    Constant("white", Self{1, 1, 1, 1});
    Constant("black", Self{0, 0, 0, 1});
    Constant("clear", Self{0, 0, 0, 0});
}

DESCRIBE(Engine::Rect)
{
    Field("x", &Self::x);
    Field("y", &Self::y);
    Field("width", &Self::width);
    Field("height", &Self::height);
    Static(
        "__tostring",
        +[](Self a) {
            return Shown({a.x, a.y, a.width, a.height});
        });
    Static(
        "new",
        +[](float x, float y, float width, float height) {
            return Self{x, y, width, height};
        });
}
