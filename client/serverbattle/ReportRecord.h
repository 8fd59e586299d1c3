#pragma once

#include "engine/core/Json.h"
#include "engine/core/Math.h"

namespace Client
{

/// One record of a battle's report: [number, kind of action, ...]. It is read strictly: a place that is
/// missing, or holds another kind of value, throws Engine::JsonError, and with it the record counts for
/// nothing.
class ReportRecord
{
public:
    /// How the player sees the field.
    struct Field
    {
        float mirror = 1; // -1: its left is his right
        float height = 0; // of the ground that teams turn on
    };
    using Ints = std::vector<int>;

    ReportRecord(Engine::Json record, Field field) : items(std::move(record)), field(field) {}

    int GetId() const { return GetInt(0); }
    int GetType() const { return GetInt(1); }

    int GetInt(size_t place) const { return ToInt(Get(place)); }
    /// Of any number, or a text that is one.
    float GetFloat(size_t place) const { return ToFloat(Get(place)); }
    /// [x, z] on the ground.
    Engine::Vector2 GetPoint(size_t place, bool isMirrored = true) const;
    Ints GetInts(size_t place) const { return ToInts(Get(place)); }
    Engine::Json GetList(size_t place) const { return ToList(Get(place)); }
    /// Of any kind; null where there is nothing.
    Engine::Json Find(size_t place) const { return items.At(place); }

    // The same for values within a record.
    static int ToInt(const Engine::Json& value);
    static float ToFloat(const Engine::Json& value);
    static Ints ToInts(const Engine::Json& value);
    static Engine::Json ToList(const Engine::Json& value);
    static std::vector<float> ToFloats(const Engine::Json& value);
    Engine::Vector2 ToPoint(const Engine::Json& value, bool isMirrored) const;
    /// Into the scene.
    Engine::Vector3 ToPlace(Engine::Vector2 point) const { return {point.x, field.height, point.y}; }
    float GetMirror() const { return field.mirror; }

private:
    Engine::Json Get(size_t place) const;

    Engine::Json items;
    Field field;
};

} // namespace Client
