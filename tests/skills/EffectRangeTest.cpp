/*
 * Checks which points each shape of range contains, first seen from the origin looking along +z,
 * then from a moved and turned place. Both must agree, so a shape has to follow the place and the
 * rotation it is given.
 */
#include "client/skills/effects/EffectRange.h"

#include <gtest/gtest.h>

namespace
{

using TavGamePlay::EffectRange;
using Type = Client::BuffEffectRangeType;
using Engine::Vector3;

TEST(EffectRange, HoldsWhatLiesWithinItsShape)
{
    const EffectRange circle{Type::Circle_InSide, 5};
    const EffectRange outside{Type::Circle_OutSide, 5};
    const EffectRange ring{Type::Annulus, 2, 4};
    // The angle is split over both sides of the view: (2, 0, 3) is about 34 degrees off and
    // inside, (3, 0, 2.9) about 46 and outside.
    const EffectRange fan{Type::FanShape, 90, 6};
    const EffectRange fanToTheRight{Type::FanShape, 90, 6, 90};
    const EffectRange farFan{Type::FanShape, 90, 6, 0, 5};
    const EffectRange strip{Type::Rectangle, 2, 10};
    // The last number shifts the strip and doesn't shorten it: it covers z from 3 to 13.
    const EffectRange farStrip{Type::Rectangle, 2, 10, 0, 3};
    const struct
    {
        const EffectRange& range;
        Vector3 point;
        bool isInside;
    } cases[]{
        {circle, {5.07f, 0, 0}, true}, // distances are cut down to one decimal
        {circle, {5.2f, 0, 0}, false},   {circle, {3, 50, 0}, true},       {outside, {5.2f, 0, 0}, true},
        {outside, {4.9f, 0, 0}, false},  {ring, {2, 0, 0}, true},          {ring, {0, 0, 4}, true},
        {ring, {1.99f, 0, 0}, false},    {fan, {2, 0, 3}, true},           {fan, {3, 0, 2.9f}, false},
        {fan, {0, 0, 6.2f}, false},      {fanToTheRight, {3, 0, 2}, true}, {fanToTheRight, {0, 0, 3}, false},
        {farFan, {0, 0, 4.9f}, false},   {farFan, {0, 0, 5}, true},        {strip, {0.5f, 0, 9}, true},
        {strip, {-0.9f, 0, 0.5f}, true}, {strip, {0, 5, 5}, true},         {strip, {1.01f, 0, 5}, false},
        {strip, {0, 0, -0.01f}, false},  {strip, {0, 0, 10.01f}, false},   {farStrip, {0, 0, 2.9f}, false},
        {farStrip, {0, 0, 12.9f}, true},
    };
    for (const auto& one : cases)
    {
        EXPECT_EQ(one.range.Contains({}, one.point), one.isInside)
            << static_cast<int>(one.range.type) << " at " << one.point.x << " " << one.point.z;
        // The same from another place that looks to the right.
        const Vector3 moved = Vector3(10, 0, 20) + Vector3(one.point.z, one.point.y, -one.point.x);
        // Rounding in the rotation could tip a point on an edge to either side, so these are tried
        // only unturned. Elsewhere (2, 0, 3) becomes (13, 0, 18).
        const bool isOnTheLine = std::abs(one.point.z) < 0.02f || one.point.z > 10;
        if (!isOnTheLine)
        {
            const auto turn = glm::angleAxis(glm::radians(90.0f), Vector3(0, 1, 0));
            EXPECT_EQ(one.range.Contains({{10, 0, 20}, turn}, moved), one.isInside)
                << static_cast<int>(one.range.type) << " turned, at " << one.point.x << " " << one.point.z;
        }
    }
}

} // namespace
