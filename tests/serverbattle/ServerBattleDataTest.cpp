/*
 * Checks how the records of a battle report, JSON lists with a kind in the second place, become
 * typed data. Read parses a text and adds the view of the player, a mirror for x and a height for
 * y, and each data type then picks its places from the list. The tests cover values that are read,
 * places that are mirrored and those that are not, and records that have to be refused with a
 * JsonError.
 */
#include "client/serverbattle/ServerBattleData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

using namespace Client::ServerBattleData;
using Client::ReportRecord;
using Engine::Json;
using Engine::Vector3;
using testing::ElementsAre;

// The default mirror of -1 turns the sign of x, as for a player who looks from the other side. The
// height becomes y, since a place in a record has only x and z.
ReportRecord Read(const std::string& text, float mirror = -1)
{
    return {Json::Parse(text).value(), {.mirror = mirror, .height = 0.5f}};
}

TEST(ServerBattleData, ABirthIsReadWhole)
{
    const ActorBirthData birth(
        Read("[7, 1, 12, 1001, 30, [2.5, -4], 3000, 2800, [[101, 0], [102, 1500]], [[5, 3, 2]], 0, "
             "0, [8], [9], 2, 3.5, 0]"));
    // Only x is turned: 2.5 becomes -2.5, while z stays -4.
    EXPECT_EQ(birth.PosX, -2.5f);
    EXPECT_EQ(birth.PosZ, -4);
    EXPECT_EQ(birth.MaxHP, 3000);
    EXPECT_THAT(birth.UsingSkills, ElementsAre(ElementsAre(101, 0), ElementsAre(102, 1500)));
    EXPECT_THAT(birth.Buffs, ElementsAre(ElementsAre(5, 3, 2)));
    EXPECT_EQ(birth.Camp, 2);
    EXPECT_EQ(birth.Speed, 3.5f);
}

TEST(ServerBattleData, TargetsKeepTheirOrderAndTheFirstPlaceNamesATeam)
{
    const ActorReleaseSkillData release(
        Read("[1, 4, 2, 101, [[1.0, 2.0, 42], 17, [3.0, 4.0], 18, \"x\"], 6]"));
    EXPECT_THAT(release.LockedTargets, ElementsAre(17, 18));
    // The third number of the first place, 42, goes to RotateTargetUID and leaves a 0 behind.
    // Numbers among the targets are fighters, lists are places, and the text "x" is neither and is
    // passed over.
    EXPECT_THAT(release.LockedPositions, ElementsAre(ElementsAre(-1, 2, 0), ElementsAre(-3, 4)));
    EXPECT_EQ(release.RotateTargetUID, 42);
    EXPECT_EQ(release.OriginationBulletKey, 6);
    const ChangeSkillTarget change(Read("[1, 19, 2, 101, [[1.0, 2.0, 42]]]"));
    // Here the third number stays with the place instead.
    EXPECT_THAT(change.LockedPositions, ElementsAre(ElementsAre(-1, 2, 42)));
}

/// Where a projectile goes is told as the server sees it, all else as the player does.
TEST(ServerBattleData, OnlySomePlacesAreMirrored)
{
    const BulletData bullets(Read("[1, 16, 2, 101, [[[1, 2], [3, 4], 1, 2, 99]], 3, [5, 6]]"));
    EXPECT_THAT(bullets.Pos, ElementsAre(Vector3(-1, 0.5f, 2)));
    EXPECT_THAT(bullets.Direct, ElementsAre(Vector3(-3, 0.5f, 4)));
    // Not mirrored, unlike the two before it: x stays 5.
    EXPECT_EQ(bullets.TargetPos, Vector3(5, 0.5f, 6));
    // The last entry is either a place or a fighter's number. With a place the number is -1, and
    // the next record, which ends in 12, gives 12.
    EXPECT_EQ(bullets.TargetActorId, -1);
    EXPECT_THAT(bullets.BulletKey, ElementsAre(99));
    EXPECT_EQ(BulletData(Read("[1, 16, 2, 101, [], 3, 12]")).TargetActorId, 12);
    const ActorMoveData move(Read("[1, 3, 2, [1, 2], [3, 4], 1.5]"));
    EXPECT_EQ(move.CurrentPosX, -1);
    EXPECT_EQ(move.TargetPosX, -3);
    EXPECT_EQ(SummonMove(Read("[1, 26, 2, [1, 2]]")).Pos, Vector3(1, 0.5f, 2));
    // A speed may come as text, and the place may be an empty list, which leaves the centre at 0.
    const ActorAroundMoveData around(Read("[1, 9, 10001, \"0.5\", 0, []]"));
    EXPECT_EQ(around.Speed, 0.5f);
    EXPECT_EQ(around.TeamCenterPosX, 0);
    const TeamCenterPosData centres(Read("[1, 11, [[10001, [1, 2]], [10002, [3, 4]]]]"));
    ASSERT_EQ(centres.TeamsCenterStateDic.size(), 2u);
    EXPECT_EQ(centres.TeamsCenterStateDic[1].second.Pos, Vector3(3, 0.5f, 4));
    // The value is told in percent: 35 becomes 0.35.
    EXPECT_EQ(ControlSkillEffect(Read("[1, 23, 5, 1, 20, 35]")).ControlValue, 0.35f);
}

/// Every record, cut short or with anything else in one of its places.
TEST(ServerBattleData, WhatIsShortOrOfAnotherKindIsRefused)
{
    // The type_identity only carries the type, so that a call can choose T by an ordinary
    // argument.
    const auto refuses = []<class T>(std::type_identity<T>, const std::string& text)
    {
        const Json whole = Json::Parse(text).value();
        // The whole record has to be accepted first, or the refusals below would prove nothing.
        EXPECT_NO_THROW(T(ReportRecord(whole, {}))) << text;
        for (size_t i = 0; i < whole.Size(); ++i)
        {
            if (i == 1)
            {
                continue; // it has been read by whoever comes here
            }
            Json cut = Json::Array();
            // Keeps the first i places, so i = 0 gives an empty record.
            for (size_t k = 0; k < i; ++k)
            {
                cut.Append(whole.At(k));
            }
            EXPECT_THROW(T(ReportRecord(cut, {})), Engine::JsonError) << text << " up to " << i;
            // Changed in a clone, so that `whole` is unharmed when the next place has its turn.
            Json odd = whole.Clone();
            // No place of these records takes an object, so it is wrong everywhere.
            odd.SetAt(i, Json::Object({{"a", "b"}}));
            EXPECT_THROW(T(ReportRecord(odd, {})), Engine::JsonError) << text << " at " << i;
        }
    };
    refuses(std::type_identity<ActorBirthData>(),
            "[7, 1, 12, 1001, 30, [2, 4], 30, 28, [[101]], [], 0, 0, [], [], 2, 3, 0]");
    refuses(std::type_identity<ActorDeadData>(), "[1, 2, 3]");
    refuses(std::type_identity<ActorMoveData>(), "[1, 3, 2, [1, 2], [3, 4], 1.5]");
    refuses(std::type_identity<ActorSimpleMoveData>(), "[1, 14, 2, [1, 2], [3, 4], 1.5]");
    refuses(std::type_identity<ActorStopMoveData>(), "[1, 21, 2, [1, 2], 5]");
    refuses(std::type_identity<SummonMove>(), "[1, 26, 2, [1, 2]]");
    refuses(std::type_identity<ActorStopAttackData>(), "[1, 22, 2]");
    refuses(std::type_identity<DefaultTargetData>(), "[1, 13, 2, 3]");
    refuses(std::type_identity<ActorAroundMoveData>(), "[1, 9, 2, 0.5, 0, [1, 2]]");
    refuses(std::type_identity<TeamCenterPosData>(), "[1, 11, [[1, [2, 3]]]]");
    refuses(std::type_identity<ActorReleaseSkillData>(), "[1, 4, 2, 101, [3], 0]");
    refuses(std::type_identity<ChangeSkillTarget>(), "[1, 19, 2, 101, [3]]");
    refuses(std::type_identity<ChangeBulletTarget>(), "[1, 20, 2, 101, [3]]");
    refuses(std::type_identity<ShowSkillEffectData>(), "[1, 17, 2, 3, [1, 2], 101, 4]");
    refuses(std::type_identity<HideSkillEffectData>(), "[1, 18, 2]");
    refuses(std::type_identity<ControlSkillEffect>(), "[1, 23, 5, 1, 20, 35]");
    refuses(std::type_identity<ActorAddBuffData>(), "[1, 5, 2, 3, 4, 1, 1]");
    refuses(std::type_identity<ActorEffectBuffData>(), "[1, 6, 2, 3, 4, 0, [[101, 1, 5, 20]]]");
    refuses(std::type_identity<ActorDeleteBuffData>(), "[1, 7, 2, 3, 4]");
    refuses(std::type_identity<ImmuneBuffData>(), "[1, 28, 2]");
    refuses(std::type_identity<UpdateHPData>(), "[1, 15, 2, 10, 90, 3]");
    refuses(std::type_identity<UpdateShieldHPData>(), "[1, 24, 2, 10, 90, 3, 1]");
    refuses(std::type_identity<UpdateCKL>(), "[1, 27, 2, 50]");
    refuses(std::type_identity<BattleEndData>(), "[1, 99, 1]");
    // A place with one number, with a text, with a number beyond the range of float (about
    // 3.4e38), and with none at all.
    for (const char* point : {"[1]", "[1, \"a\"]", "[1, 1e39]", "[]"})
    {
        EXPECT_THROW(SummonMove(Read(std::string("[1, 26, 2, ") + point + "]")), Engine::JsonError) << point;
    }
}

} // namespace
