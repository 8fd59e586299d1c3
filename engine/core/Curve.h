#pragma once

namespace Engine
{

/// A value over time through its keys, smooth between them: sizes of particles, tweens, flying numbers.
struct Curve
{
    struct Key
    {
        float time = 0;
        float value = 0;
        float inTangent = 0;
        float outTangent = 0;
    };

    std::vector<Key> keys; // in order of time

    /// From 0 to 1 in a second.
    static Curve Line(float from = 0, float to = 1, float seconds = 1);
    /// The first and the last key's value hold outside of them; 0 without keys.
    float Evaluate(float time) const;
};

} // namespace Engine
