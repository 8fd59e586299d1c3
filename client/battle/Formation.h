#pragma once

#include "engine/core/Math.h"

namespace TavGamePlay
{

/// Where the members of a team stand around a point of their way: arithmetic alone.
class Formation
{
public:
    /// Along the axes of the point: to its right, and behind it.
    struct Place
    {
        float right = 0;
        float back = 0;
        const char* row = ""; // one of Tags, as ranged fighters go by it

        Engine::Vector3 From(Engine::Vector3 point, const Engine::Quaternion& facing) const;
    };
    using Places = std::vector<Place>;

    enum class Shape
    {
        None, // all on the point
        One,
        TwoTwoOne,
        ThreeTwo,
        Echelon,
        Crab,
        Horizontal,
        Vertical
    };

    static Places LayOut(Shape shape, int count);
    /// By the number of members and of those who fight at arm's length.
    static Shape Choose(int members, int shortRange);
    /// Rows of so many members each; the first of a row stands on its left. `gaps` are those within each row.
    static Places LayOutRows(const std::vector<int>& rows, const std::vector<float>& gaps, float rowDistance);
    /// A tight cluster.
    static Places LayOutTogether(int count);

    /// To the line from a boss to the team's centre, in degrees, of one of several who share a distance.
    static float GetArcAngle(int index, int count, float gap);
    /// Which row of the table of gaps goes with a boss of that size.
    static int GetStationClass(float bossRadius);
    /// The row of an enemy by the number of its place, from 1.
    static const char* GetRowOfLocation(int location);
};

} // namespace TavGamePlay
