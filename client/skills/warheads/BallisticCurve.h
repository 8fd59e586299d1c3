#pragma once

#include "client/skills/warheads/WarheadEnums.h"
#include "engine/core/Math.h"

namespace LumoAI
{

/// How snakes and spirals go round the straight way. What makes no swing, as a cycle of 0, leaves them on it.
struct Swing
{
    float Radius = 2;            // metres, 30 at most
    float CycleRange = 2;        // metres of a way of 30 that one round takes; the same share of any other
    float DampingStartAt = 0.5f; // the share of the way after which it narrows; from 1 on it never does
};

/// The shape of a flight in its own frame: from the origin along +z, as far as the target is, by the share of
/// the way that is done.
class BallisticCurve
{
public:
    using Type = TavGamePlay::BallisticCurveType;
    using Vector3 = Engine::Vector3;

    /// For each flight anew: some shapes are drawn by chance. `explosionFlag` turns cubic ones, so that the
    /// shots of one skill fan out.
    void Reset(Type newType, int explosionFlag = 0, Vector3 newUp = {0, 1, 0}, const Swing& newSwing = {});
    Vector3 PointAt(float percentage, float range);

private:
    Vector3 GetSwing(float t) const;
    Vector3 PointOfArc(float t, float range);
    Vector3 PointOfBezier(float t, float range) const;
    Vector3 PointOfBezierPower3(float t, float range) const;

    Type type{};
    Vector3 up{0, 1, 0};
    Swing swing;
    float rotate = 0;      // degrees, of the Bézier shapes about the way
    float heightPeak = -1; // of a parabola; below 0: not known yet

    struct Arc
    {
        float x = 0;
        float y = 0;
        float percent = 0.25f; // of the way, on which it swings out
        float offsetX = 0;
        float offsetY = 0;
    };
    Arc arc;
};

} // namespace LumoAI
