/*
 * Turns team sizes into places and row tags, with no state kept between calls. Offsets are
 * measured right and back from a point and become world positions only when a place is applied to
 * a facing. The pattern shapes go on farther back when a team outgrows them.
 */
#include "client/battle/Formation.h"
#include "client/base/Tags.h"

namespace TavGamePlay
{

using Client::Tags;
using Place = Formation::Place;

namespace
{

/// The row of the last name goes on for all further places.
const char* RowOf(int index, std::initializer_list<std::pair<int, const char*>> rows)
{
    for (const auto& [end, row] : rows)
    {
        if (index < end)
        {
            return row;
        }
    }
    return std::prev(rows.end())->second;
}

Place GetNone(int)
{
    return {};
}

Place GetOne(int)
{
    return {.row = Tags::FrontRow};
}

// Place 7 is pattern entry 2 one round back: 2.3 to the right and 1.9 * (1 + 3) = 7.6 behind.
Place GetTwoTwoOne(int i)
{
    constexpr float step = 1.9f;
    constexpr Place pattern[] = {{1.5f, 0}, {-1.5f, 0}, {2.3f, 1}, {-2.3f, 1}, {0, 2}};
    const Place& place = pattern[i % 5];
    return {place.right, step * (place.back + static_cast<float>(i / 5 * 3)),
            RowOf(i, {{2, Tags::FrontRow}, {4, Tags::MiddleRow}, {5, Tags::MiddleRowA}})};
}

Place GetThreeTwo(int i)
{
    constexpr float step = 2.2f;
    constexpr Place pattern[] = {{0, 0}, {2.4f, 0}, {-2.4f, 0}, {1.5f, 1}, {-1.5f, 1}};
    const Place& place = pattern[i % 5];
    return {place.right, step * (place.back + static_cast<float>(i / 5 * 2)),
            RowOf(i, {{3, Tags::FrontRow}, {5, Tags::MiddleRow}, {6, Tags::MiddleRowA}})};
}

Place GetEchelon(int i)
{
    constexpr float step = 2.2f;
    // The depths here already include step, unlike the other patterns. From index 5 on pairs
    // follow: 5 and 6 stand at -1.8 and 1.8, both 6.6 behind.
    constexpr Place pattern[] = {{0, 0}, {2.5f, step}, {-2.5f, step}, {1.8f, step * 2}, {-1.8f, step * 2}};
    const char* row =
        RowOf(i, {{1, Tags::FrontRow}, {3, Tags::MiddleRow}, {5, Tags::MiddleRowA}, {6, Tags::MiddleRowB}});
    if (i < 5)
    {
        return {pattern[i].right, pattern[i].back, row};
    }
    const int extra = i - 5;
    return {extra % 2 != 0 ? 1.8f : -1.8f, step * static_cast<float>(3 + extra / 2), row};
}

Place GetCrab(int i)
{
    constexpr Place pattern[] = {{1.5f, 0}, {-1.5f, 0}, {0, 1}};
    const Place& place = pattern[i % 3];
    return {place.right, 2 * (place.back + static_cast<float>(i / 3 * 2))};
}

Place GetHorizontal(int i)
{
    // Index 0 is the middle, then the sides alternate: 1 at -2, 2 at 2, 3 at -4.
    const auto steps = static_cast<float>((i + 1) / 2);
    return {(i % 2 != 0 ? -2 : 2) * steps, 0};
}

Place GetVertical(int i)
{
    return {0, 2 * static_cast<float>(i)};
}

} // namespace

Engine::Vector3 Place::From(Engine::Vector3 point, const Engine::Quaternion& facing) const
{
    return point + facing * Engine::Vector3(right, 0, -back);
}

Formation::Places Formation::LayOut(Shape shape, int count)
{
    // Indexed by the value of Shape, so the order must match the enum.
    constexpr Place (*shapes[])(int) = {GetNone,    GetOne,  GetTwoTwoOne,  GetThreeTwo,
                                        GetEchelon, GetCrab, GetHorizontal, GetVertical};
    Places places;
    for (int i = 0; i < (shape == Shape::One ? 1 : count); ++i)
    {
        places.push_back(shapes[static_cast<size_t>(shape)](i));
    }
    return places;
}

Formation::Shape Formation::Choose(int members, int shortRange)
{
    // A lone member wins over the other tests; 0, 2 or more than 3 short-range fighters give
    // TwoTwoOne.
    return members == 1      ? Shape::One
           : shortRange == 1 ? Shape::Echelon
           : shortRange == 3 ? Shape::ThreeTwo
                             : Shape::TwoTwoOne;
}

Formation::Places Formation::LayOutRows(const std::vector<int>& rows, const std::vector<float>& gaps,
                                        float rowDistance)
{
    constexpr const char* names[] = {Tags::FrontRow, Tags::MiddleRow, Tags::MiddleRowA, Tags::BackRow};
    Places places;
    for (size_t row = 0; row < rows.size(); ++row)
    {
        for (int i = 0; i < rows[row]; ++i)
        {
            // Centres the row on the point: three members with gap 2 get left 2, 0, -2, stored
            // with the sign turned. Needs a gap for each row that has members.
            const float left = gaps[row] * (static_cast<float>(rows[row] - 1) / 2 - static_cast<float>(i));
            places.push_back({-left, rowDistance * static_cast<float>(row), names[std::min<size_t>(row, 3)]});
        }
    }
    return places;
}

Formation::Places Formation::LayOutTogether(int count)
{
    constexpr float side = 0.9f;
    Places places;
    for (int i = 0; i < count; ++i)
    {
        // Integer division gives -1, 1, 3 for successive groups of three, so the first pair stands
        // 1 before the point and the third member on it.
        const auto row = static_cast<float>(i / 3 * 2 - 1);
        places.push_back(i % 3 == 0 ? Place{side, row} : i % 3 == 1 ? Place{-side, row} : Place{0, row + 1});
    }
    return places;
}

float Formation::GetArcAngle(int index, int count, float gap)
{
    const bool isEven = count % 2 == 0;
    const int place = index + (isEven ? 1 : 0);
    // Sides alternate outward: of three with gap 20 the angles are 0, -20 and 20. Two of them have
    // nobody in the middle and get -10 and 10.
    const float angle = gap * (place % 2 != 0 ? -1.0f : 1.0f) * static_cast<float>((place + 1) / 2);
    return isEven && place <= 2 ? angle / 2 : angle;
}

int Formation::GetStationClass(float bossRadius)
{
    return bossRadius >= 10 ? 4 : bossRadius >= 7 ? 3 : bossRadius >= 4 ? 2 : 1;
}

const char* Formation::GetRowOfLocation(int location)
{
    // Locations 1 to 7 are the front row and 8 starts the next, as the ends are exclusive and
    // count from 0.
    return RowOf(location - 1, {{7, Tags::FrontRow},
                                {14, Tags::MiddleRow},
                                {21, Tags::MiddleRowA},
                                {28, Tags::MiddleRowB},
                                {29, Tags::BackRow}});
}

} // namespace TavGamePlay
