/*
 * Checks the hero that the client builds from a birth record of the server. Create takes level,
 * health and skills from the record and the rest from the client's own tables, and ResetHeroData
 * applies a later birth to the same hero. The tests also cover skills and heroes that the tables
 * lack, a skill that was replaced earlier, and a team's soul.
 */
#include "client/serverbattle/ServerHero.h"
#include "client/records/HeroRecords.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/Tables.h"

namespace
{

using Client::ReportRecord;
using Client::ServerHero;
using Engine::Json;
using testing::ElementsAre;

using ServerHeroTest = Testing::SteppedWorld;

ServerHero::ActorBirthData ReadBirth(const std::string& text)
{
    return ServerHero::ActorBirthData(ReportRecord(Json::Parse(text).value(), {}));
}

TEST_F(ServerHeroTest, IsWhatTheServerSays)
{
    Testing::LoadSampleTables();
    const auto hero = ServerHero::Create(ReadBirth("[1, 1, 12, 102, 30, [0, 0], 3000, 2800, [[1001], [1002, "
                                                   "1500], [1003]], [], 10001, 0, [], [], 1, 4, 0]"));
    EXPECT_EQ(hero->InstanceID, 12);
    EXPECT_EQ(hero->Item->ItemID, 102);
    EXPECT_EQ(hero->Level, 30);
    EXPECT_EQ(hero->GetMaxHP(), 3000);
    EXPECT_EQ(hero->GetHP(), 2800);
    EXPECT_THAT(hero->UsingSkills, ElementsAre(1001, 1002, 1003));
    EXPECT_EQ(hero->CurrentSmallSkillId, 1002);
    EXPECT_EQ(hero->CurrentBigSkillId, 1003);
    const auto small = hero->InsertSkillBySkillId(1002);
    // The 1500 beside 1002 in the birth are milliseconds that are left of the cooldown.
    EXPECT_NEAR(small->LeftCD, 1.5f, 1e-4f);
    small->ResetCDTimer();
    EXPECT_EQ(small->LeftCD, small->CurrentCD);
    EXPECT_EQ(hero->InsertSkillBySkillId(2002)->Level, 1);
    // Three from the birth and 2002. Asking for 1002 above gave the skill that was there and added
    // none.
    EXPECT_EQ(hero->Skills.size(), 4u);

    hero->SetMaxHP(4000);
    hero->SetHP(3500);
    EXPECT_EQ(hero->GetHP(), 3500);
    hero->ResetHeroData(
        ReadBirth("[9, 1, 12, 102, 31, [0, 0], 3100, 3100, [], [], 10001, 0, [], [], 1, 4, 0]"));
    // The new birth overrules the 3500 set before, but its empty list of skills takes none away.
    EXPECT_EQ(hero->GetHP(), 3100);
    EXPECT_EQ(hero->Skills.size(), 4u);
}

/// The server's tables may be a day newer than the client's.
TEST_F(ServerHeroTest, FightsWithoutWhatIsUnknownHere)
{
    Testing::LoadSampleTables();
    const auto hero =
        ServerHero::Create(ReadBirth("[1, 1, 12, 102, 30, [0, 0], 3000, 2800, [[1001], [999999], "
                                     "[1003]], [], 10001, 0, [999, 11], [999], 1, 4, 0]"));
    // The unknown skill is left out and the others keep their order. The unknown 999 in the two
    // later lists does no harm either.
    EXPECT_THAT(hero->UsingSkills, ElementsAre(1001, 1003));
    // Without a record for the hero himself there is nothing to build, so this fails.
    EXPECT_ANY_THROW(ServerHero::Create(
        ReadBirth("[1, 1, 12, 999999, 30, [0, 0], 1, 1, [], [], 10001, 0, [], [], 1, 4, 0]")));
}

/// Who comes back in the middle of it has only the substitute.
TEST_F(ServerHeroTest, GetsTheSkillThatWasReplacedBeforeHeCame)
{
    Testing::LoadSampleTables();
    const auto hero = ServerHero::Create(ReadBirth(
        "[1, 1, 12, 102, 30, [0, 0], 3000, 2800, [[1001], [1003]], [], 10001, 0, [], [], 1, 4, 0]"));
    EXPECT_EQ(hero->GetReplacedSkill(1002, 2002), nullptr); // nothing stood in for it
    // 1003 is among his skills, so the 1002 it replaced is made up for him; 2002 above is not, and
    // gives null.
    ASSERT_NE(hero->GetReplacedSkill(1002, 1003), nullptr);
    EXPECT_NE(hero->GetUsingSkillByItemId(1002), nullptr); // may be replaced again
}

TEST_F(ServerHeroTest, ATeamsSoulHasNoRecord)
{
    Testing::LoadSampleTables();
    const auto soul = ServerHero::Create(
        ReadBirth("[1, 1, 90, -1, 5, [0, 0], 1, 1, [[9001]], [], 10001, 0, [], [], 1, 0, 0]"));
    // The id -1 stands for no row in the tables; level, health and skill come from the birth
    // alone.
    EXPECT_EQ(soul->ItemID, -1);
    EXPECT_EQ(soul->Level, 5);
    EXPECT_EQ(soul->GetHP(), 1);
    EXPECT_THAT(soul->UsingSkills, ElementsAre(9001));
}

} // namespace
