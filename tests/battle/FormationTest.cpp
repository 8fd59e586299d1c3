/*
 * Checks the pure arithmetic of formations: which places a shape gives, which shape is chosen,
 * which angles heroes take round a boss and how a place turns with its point. Places are compared
 * as text made by Describe, which keeps the tables short and a failure readable.
 */
#include "client/battle/Formation.h"
#include "engine/core/Text.h"

#include <gmock/gmock.h>

namespace
{

using TavGamePlay::Formation;
using Shape = Formation::Shape;

/// "1.5/0 FrontRow, -1.5/0 FrontRow": to the right, and behind.
std::string Describe(const Formation::Places& places)
{
    std::string text;
    for (const Formation::Place& place : places)
    {
        // A place without a row name gets no trailing space, as in "0/2".
        text += Engine::Concat(text.empty() ? "" : ", ", place.right, "/", place.back,
                               *place.row != '\0' ? " " : "", place.row);
    }
    return text;
}

TEST(Formation, EachShapeHasItsPlaces)
{
    struct Case
    {
        Shape shape;
        int count;
        const char* places;
    };
    for (const Case& each : {
             // The count wins over the shape's size only where the shape can go on: five heroes in
             // Shape::One still give one place.
             Case{Shape::None, 2, "0/0, 0/0"},
             {Shape::One, 5, "0/0 FrontRow"},
             {Shape::TwoTwoOne, 6,
              "1.5/0 FrontRow, -1.5/0 FrontRow, 2.3/1.9 MiddleRow, -2.3/1.9 MiddleRow, 0/3.8 MiddleRowA, "
              "1.5/5.7 MiddleRowA"},
             {Shape::ThreeTwo, 6,
              "0/0 FrontRow, 2.4/0 FrontRow, -2.4/0 FrontRow, 1.5/2.2 MiddleRow, -1.5/2.2 MiddleRow, "
              "0/4.4 MiddleRowA"},
             {Shape::Echelon, 7,
              "0/0 FrontRow, 2.5/2.2 MiddleRow, -2.5/2.2 MiddleRow, 1.8/4.4 MiddleRowA, -1.8/4.4 MiddleRowA, "
              "-1.8/6.6 MiddleRowB, 1.8/6.6 MiddleRowB"},
             {Shape::Crab, 4, "1.5/0, -1.5/0, 0/2, 1.5/4"},
             {Shape::Horizontal, 5, "0/0, -2/0, 2/0, -4/0, 4/0"},
             {Shape::Vertical, 3, "0/0, 0/2, 0/4"},
         })
    {
        EXPECT_EQ(Describe(Formation::LayOut(each.shape, each.count)), each.places);
    }
    // Rows of three and one: the first has gaps of 2 and is centred, hence -2, 0 and 2; the second
    // lies 4 behind.
    EXPECT_EQ(Describe(Formation::LayOutRows({3, 1}, {2, 0}, 4)),
              "-2/0 FrontRow, 0/0 FrontRow, 2/0 FrontRow, 0/4 MiddleRow");
    EXPECT_EQ(Describe(Formation::LayOutTogether(5)), "0.9/-1, -0.9/-1, 0/0, 0.9/1, -0.9/1");
}

TEST(Formation, ThoseWhoFightAtArmsLengthChooseTheShape)
{
    EXPECT_EQ(Formation::Choose(1, 1), Shape::One);
    // The index is the second argument of Choose, here from 0 to 6 out of seven heroes.
    constexpr Shape byShortRange[] = {Shape::TwoTwoOne, Shape::Echelon,   Shape::TwoTwoOne, Shape::ThreeTwo,
                                      Shape::TwoTwoOne, Shape::TwoTwoOne, Shape::TwoTwoOne};
    for (int i = 0; i < 7; ++i)
    {
        EXPECT_EQ(Formation::Choose(7, i), byShortRange[i]) << i;
    }
}

TEST(Formation, HeroesOfOneReachSpreadRoundABoss)
{
    const auto spread = [](int count)
    {
        std::vector<float> angles;
        for (int i = 0; i < count; ++i)
        {
            angles.push_back(Formation::GetArcAngle(i, count, 30));
        }
        return angles;
    };
    using testing::ElementsAre;
    EXPECT_THAT(spread(2), ElementsAre(-15, 15));
    EXPECT_THAT(spread(3), ElementsAre(0, -30, 30));
    // With an even count nobody stands in the middle. The inner pair takes half a step of 30
    // degrees, the outer pair two whole ones.
    EXPECT_THAT(spread(4), ElementsAre(-15, 15, -60, 60));
    EXPECT_THAT(spread(5), ElementsAre(0, -30, 30, -60, 60));
}

TEST(Formation, PlacesFollowTheFacingOfTheirPoint)
{
    // Turned by 90 degrees, behind is towards smaller x and right towards smaller z: 10 - 2 = 8
    // and 10 - 1 = 9.
    const Formation::Place place{1, 2};
    const auto point = place.From({10, 0, 10}, Engine::AngleAxis(90, {0, 1, 0})); // looks to the right
    EXPECT_NEAR(point.x, 8, 0.001);
    EXPECT_NEAR(point.z, 9, 0.001);
}

} // namespace
