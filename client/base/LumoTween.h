#pragma once

namespace Client
{

/// Easing: the value at time `t` of a change by `c` from `b` on that takes `d` in all.
class LumoTween
{
public:
    enum Type
    {
        LINEAR,
        QUAD,
        CUBIC,
        QUART,
        QUINT,
        SINE,
        EXPO,
        CIRCLE,
        ELASTIC,
        BACK,
        BOUNCE
    };
    enum Direction
    {
        EASEIN,
        EASEOUT,
        EASEINOUT
    };

    /// `b` for an unknown type; amplitude and period are not used.
    static float TweenRun(Type type, Direction direction, float t, float b, float c, float d, float a = 0,
                          float p = 0);

    // Down from b + c to b, up, and up and down again: the odd ones out.
    static float LinearEaseIn(float t, float b, float c, float d);
    static float LinearEaseOut(float t, float b, float c, float d);
    static float LinearEaseInOut(float t, float b, float c, float d);
    static float QuadEaseIn(float t, float b, float c, float d);
    static float QuadEaseOut(float t, float b, float c, float d);
    static float QuadEaseInOut(float t, float b, float c, float d);
    static float CubicEaseIn(float t, float b, float c, float d);
    static float CubicEaseOut(float t, float b, float c, float d);
    static float CubicEaseInOut(float t, float b, float c, float d);
    static float QuartEaseIn(float t, float b, float c, float d);
    static float QuartEaseOut(float t, float b, float c, float d);
    static float QuartEaseInOut(float t, float b, float c, float d);
    static float QuintEaseIn(float t, float b, float c, float d);
    static float QuintEaseOut(float t, float b, float c, float d);
    static float QuintEaseInOut(float t, float b, float c, float d);
    static float SineEaseIn(float t, float b, float c, float d);
    static float SineEaseOut(float t, float b, float c, float d);
    static float SineEaseInOut(float t, float b, float c, float d);
    static float ExpoEaseIn(float t, float b, float c, float d);
    static float ExpoEaseOut(float t, float b, float c, float d);
    static float ExpoEaseInOut(float t, float b, float c, float d);
    static float CircleEaseIn(float t, float b, float c, float d);
    static float CircleEaseOut(float t, float b, float c, float d);
    static float CircleEaseInOut(float t, float b, float c, float d);
    static float BackEaseIn(float t, float b, float c, float d);
    static float BackEaseOut(float t, float b, float c, float d);
    static float BackEaseInOut(float t, float b, float c, float d);
    static float BounceEaseIn(float t, float b, float c, float d);
    static float BounceEaseOut(float t, float b, float c, float d);
    static float BounceEaseInOut(float t, float b, float c, float d);
    // These three do not stop at `d`.
    static float ElasticEaseIn(float t, float b, float c, float d, float a1 = 0, float p1 = 0);
    static float ElasticEaseOut(float t, float b, float c, float d, float a1 = 0, float p1 = 0);
    static float ElasticEaseInOut(float t, float b, float c, float d, float a1 = 0, float p1 = 0);
};

} // namespace Client
