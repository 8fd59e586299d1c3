/*
 * Checks how records turn raw table cells into fields: defaults, nested rows, conversions and
 * refusals. A test writes a few tables as JSON and hands them to the fixture, which installs them
 * and resets the shared StaticConfigManager; the test then asks for records by id and compares
 * their fields. The manager is a singleton, so what one test loads stays until the next load. A
 * bad row shows up as a TableError when its record is asked for.
 */
#include "client/records/ActivityRecords.h"
#include "client/records/BonusRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Json.h"
#include "tests/support/Tables.h"

#include <gmock/gmock.h>

namespace
{

using namespace Client;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class Records : public testing::Test
{
protected:
    void Load(const std::map<std::string, std::string>& tables)
    {
        Testing::LoadTables(tables);
        // The manager keeps the records it has read, so it must forget them once new tables are
        // in; otherwise a second Load in one test would give record 1 of the first.
        records.InitConfigData();
    }
    /// A skill with this one cell.
    SkillItem ReadSkill(const std::string& cell)
    {
        // The cell comes last, so one that names effectInterval again stands after the 0.5; the
        // test with an interval of 0 relies on the later one winning.
        Load({{"skill_base", R"([{"id": 1, "effectInterval": 0.5, "effectCount": 9, )" + cell + "}]"}});
        // Returned by value, so that a skill read earlier can still be compared after the next
        // call has replaced the tables.
        return *records.GetSkillItemByItemID(1);
    }
    SkillEffectItem ReadEffect(const std::string& specialArgs)
    {
        Load({{"skill_effect", R"([{"id": 1, "specialArgs": )" + specialArgs + "}]"}});
        return *records.GetSkillEffectItemByItemID(1);
    }

    StaticConfigManager& records = StaticConfigManager::GetInstance();
};

} // namespace

TEST_F(Records, ASkillUnpacksItsConditionsHintsAndFlags)
{
    // The first condition row holds the operator and here the last one the ids: [[2], [5], [6, 7]]
    // gives And with 6 and 7, and the 5 shows up in neither. The cell canBeInterrupt serves twice,
    // as a flag and as a count.
    const SkillItem skill =
        ReadSkill(R"("condition": [[2], [5], [6, 7]], "operationHint": [[3, 1], [4, 0], [6, 1]],
                                         "canBeInterrupt": 2, "operateTypes": [1], "specialEffectArgs": [2])");
    EXPECT_EQ(skill.ConditionType, LogicalOperators::And);
    EXPECT_THAT(skill.Conditions, ElementsAre(6, 7));
    EXPECT_THAT(skill.OperationHint, ElementsAre(3, 4, 6));
    EXPECT_EQ(skill.BossSkillBarOperationHint, SkillOperationHint::Damage_Reduction);
    EXPECT_TRUE(skill.CanBeInterrupt);
    EXPECT_EQ(skill.InterruptCount, 2);
    EXPECT_TRUE(skill.CanChooseTarget);
    EXPECT_FALSE(skill.CanTrigger);
    EXPECT_TRUE(skill.EffectLocatorIsAttacker);
    EXPECT_FALSE(skill.BulletNeedRotate);
    EXPECT_EQ(skill.ReleaseCount, 1);
    EXPECT_EQ(skill.SpecialType, SkillSpecialArgTypes::None);
    EXPECT_TRUE(skill.IsUseBirthRadius);
    EXPECT_EQ(skill.EffectCount, 9);

    const SkillItem other = ReadSkill(R"("condition": [[1]], "releaseCount": 3)");
    EXPECT_EQ(other.ConditionType, LogicalOperators::Or);
    EXPECT_THAT(other.Conditions, IsEmpty());
    EXPECT_EQ(other.ReleaseCount, 3);
}

TEST_F(Records, ASkillsSpecialArgumentsDependOnTheirType)
{
    // For type 1 the count is the third row divided by effectInterval and cut to a whole number: 3
    // / 0.5 = 6. With an interval of 0 the effectCount column and its 9 are used instead. Without
    // the fourth row the record is refused.
    EXPECT_EQ(ReadSkill(R"("specialArgs": [[1], [90], [3], [2]])").EffectCount, 6);
    EXPECT_EQ(ReadSkill(R"("specialArgs": [[1], [90], [2.7], [2]])").EffectCount, 5); // 5.4
    EXPECT_EQ(ReadSkill(R"("specialArgs": [[1], [90], [3], [2]], "effectInterval": 0)").EffectCount, 9);
    EXPECT_THROW(ReadSkill(R"("specialArgs": [[1], [90], [3]])"), TableError);
    EXPECT_EQ(ReadSkill(R"("specialArgs": [[4], [0], [1]])").BulletCount, 6);
    EXPECT_EQ(ReadSkill(R"("specialArgs": [[4], [0], [0]])").BulletCount, 1);

    // Left open at the end so that more rows can be appended; four, nine and ten rows are all
    // accepted.
    const std::string placement = R"("specialArgs": [[2], [10, 20], [1, 2], [3, 4])";
    const SkillItem four = ReadSkill(placement + "]");
    EXPECT_EQ(four.MaxBirthAngle, 20);
    EXPECT_EQ(four.BulletCount, 1);
    EXPECT_TRUE(four.NeedDependLastBullet);
    // The rows [3], [0], [1] set the bullet count to 3, NeedDependLastBullet to false and
    // NeedDependAttackerRotation to true. With four rows the first two are 1 and true.
    const SkillItem nine = ReadSkill(placement + ", [5, 6], [7, 8], [3], [0], [1]]");
    EXPECT_EQ(nine.BulletCount, 3);
    EXPECT_FALSE(nine.NeedDependLastBullet);
    EXPECT_TRUE(nine.NeedDependAttackerRotation);
    EXPECT_TRUE(nine.IsUseBirthRadius);
    EXPECT_EQ(nine.MaxOffsetRadius, 2);
    // A tenth row takes the place of the birth radius: MaxOffsetRadius is then 0.75 from [0.5,
    // 0.75] instead of 2 from [1, 2].
    const SkillItem ten = ReadSkill(placement + ", [5, 6], [7, 8], [3], [0], [1], [0.5, 0.75]]");
    EXPECT_FALSE(ten.IsUseBirthRadius);
    EXPECT_EQ(ten.MaxOffsetRadius, 0.75f);
}

TEST_F(Records, ASkillListsWhatABattleMustLoadForIt)
{
    // Skill 1 reaches buff 1 twice, through effect 1 and effect 2. Resources keep the repeat, so
    // glow is listed twice, and summons are added up, so 5 counts 2, while audio 7 is listed once.
    // Effect 99 has no row and is passed over without an error.
    Load(
        {{"skill_base",
          R"([{"id": 1, "commonEffect": [[1, 2]], "startEffect": [[99]]}, {"id": 2, "commonEffect": [[3]]}])"},
         {"skill_effect",
          R"([{"id": 1, "particleURL": "ring", "startBuffs": [1]}, {"id": 2, "endBuffs": [1, 2]}])"},
         {"buff_base",
          R"([{"id": 1, "effects": [[701, 5], [501, 8]], "audio1": 7, "particleURL2": [["glow", "1"]]},
                            {"id": 2, "audio1": 7, "audio3": 9}])"}});
    const auto skill = records.GetSkillItemByItemID(1);
    EXPECT_THAT(skill->ResourcesURL, ElementsAre("ring", "glow", "glow"));
    EXPECT_THAT(skill->SummonInfo, ElementsAre(Pair(5, 2)));
    EXPECT_THAT(skill->AudioIds, ElementsAre(7, 9));
    EXPECT_THAT(records.GetSkillItemByItemID(2)->ResourcesURL, IsEmpty()); // nobody knows its effect
}

TEST_F(Records, ASkillEffectReadsItsSpecialRowsByKind)
{
    EXPECT_TRUE(ReadEffect("[]").ChangeRangeValueParams.IsNone());
    // The first cell of a row names its kind, and the rows need not be sorted. Of two rows of kind
    // 2 the later one counts, so DelayTime is 4 and not 1. The last cell of the row of kind 3 is
    // used twice, as the fourth parameter and as StopChangeRangeType.
    const SkillEffectItem effect =
        ReadEffect("[[2, 1], [3, 1.5, 2.5, 3.5, 2], [4, 1, 2, 1, 0.5, 0.6], [2, 4], [7], [6]]");
    EXPECT_EQ(effect.DelayTime, 4);
    EXPECT_EQ(effect.StopChangeRangeType, 2);
    EXPECT_THAT(effect.ChangeRangeValueParams, ElementsAre(1.5f, 2.5f, 3.5f, 2.f));
    EXPECT_EQ(effect.ProgressMode, ProgressEffectType::BothSideCanInversion);
    EXPECT_EQ(effect.ProgressReverseTimeInversion, 0.6f);
    EXPECT_TRUE(effect.IsCheckEffectByActorMove);
    EXPECT_EQ(ReadEffect("[[4, 1, 2, 2]]").ProgressMode, ProgressEffectType::BothSidePause);
    EXPECT_THROW(ReadEffect("[[3, 1, 2]]"), TableError);
}

TEST_F(Records, AMonsterListsItsPlots)
{
    // The first number of a plot row is the key and the rest its list, so [9002] gives an empty
    // list; an empty row is skipped. Monster 2 repeats the key 9001 and is refused, which leaves
    // monster 1 readable.
    Load({{"map_monster", R"([{"id": 1, "plots": [[9001, 31, 32], [], [9002]], "scalingSize": 0.5},
                              {"id": 2, "plots": [[9001], [9001]]}])"}});
    const auto monster = records.GetMapEnemyItemByItemID(1);
    EXPECT_THAT(monster->PlotDic, ElementsAre(Pair(9001, ElementsAre(31, 32)), Pair(9002, IsEmpty())));
    EXPECT_EQ(monster->ScalingSize, 0.5f);
    EXPECT_EQ(monster->InitialHPPercent, 1);
    EXPECT_TRUE(monster->BossIntroduceUrl.IsNone());
    EXPECT_THROW(records.GetMapEnemyItemByItemID(2), TableError);
}

TEST_F(Records, ALevelTakesTheRestFromTheTableOfItsKind)
{
    // The type in map_base selects the table in which the row with the same id is looked up: 9
    // leads to map_general, 4 to map_team, 7 to map_crusade, 25 to map_festival and 21 to
    // map_ultimate.
    Load({{"map_base",
           R"([{"id": 1, "type": 9, "battlePointParameters": [2.9], "otherIds": [[4, 5, 6, 7], [3, 5, 6, 7]]},
                           {"id": 2, "type": 4}, {"id": 3, "type": 7}, {"id": 4, "type": 25}, {"id": 5, "type": 21},
                           {"id": 6, "type": 12}, {"id": 7, "type": 1}])"},
          {"map_general", R"([{"id": 1, "sections": [[1, 1, 5], [2, 2, 3], [1, 3, 0]], "preId": [8]}])"},
          {"map_team", R"([{"id": 2, "enemyIds": [[9001, 9002], [9003]]}])"},
          {"map_crusade", R"([{"id": 3, "enemyIds": [[1]], "difficulty": 4}])"},
          {"map_festival",
           R"([{"id": 4, "enemyIds": [[1]], "chatIds": [2], "quickChat": [3], "difficultType": 5}])"},
          {"map_ultimate", R"([{"id": 5, "locations": [[3], [4]], "heroIds": [6]}])"}});
    const auto training = records.GetMapLevelItemByItemID(1);
    EXPECT_EQ(training->RecommendPoint, 2);
    // In [4, 5, 6, 7] the second and fourth cells are replaced by the ones before them; the row
    // that starts with 3 stays as it is.
    EXPECT_THAT(training->OtherIds, ElementsAre(ElementsAre(4, 4, 6, 6), ElementsAre(3, 5, 6, 7)));
    EXPECT_THAT(training->PreLevelID, ElementsAre(8));
    // Sections are counted from 1 in the table and from 0 in the record. The rows [1, 1, 5] and
    // [1, 3, 0] thus share the key 0, and the second of them has type 3.
    ASSERT_EQ(training->BattleSections.size(), 2u);
    const auto* first = FindKey(training->BattleSections, 0);
    ASSERT_NE(first, nullptr);
    ASSERT_EQ(first->size(), 2u);
    EXPECT_EQ(first->at(1).Type, 3);
    EXPECT_FALSE(training->EnemyIds.IsNone());
    EXPECT_TRUE(training->QuickChat.IsNone());
    EXPECT_EQ(training->DefficultType, 1);

    EXPECT_EQ(records.GetMapLevelItemByItemID(2)->BossId, 9001);
    EXPECT_TRUE(records.GetMapLevelItemByItemID(2)->EnemyIds.IsNone());
    const auto crusade = records.GetMapLevelItemByItemID(3);
    ASSERT_EQ(crusade->BattleSections.size(), 1u);
    EXPECT_EQ(crusade->BattleSections[0].second.at(0).Type, 0);
    const auto festival = records.GetMapLevelItemByItemID(4);
    // Read from chatIds, hence 2 and not the 3 of the column quickChat.
    EXPECT_THAT(festival->QuickChat, ElementsAre(2));
    EXPECT_EQ(festival->DefficultType, 5);
    EXPECT_TRUE(festival->EnemyIds.IsNone());
    EXPECT_THAT(records.GetMapLevelItemByItemID(5)->Locations, ElementsAre(ElementsAre(0)));
    EXPECT_TRUE(records.GetMapLevelItemByItemID(6)->StarRules.IsNone()); // a kind without a table
    EXPECT_THROW(records.GetMapLevelItemByItemID(7), TableError);        // its own table has no such row
}

TEST_F(Records, TextsComeFromTheLocale)
{
    using Engine::Json;
    Testing::LoadTexts(
        Json::Object({{"map_task_desc7", "Interrupt it"}, {"battle_star_rule_desc_3", "Within {1} s"}}));
    Load(
        {{"map_task", R"([{"id": 7, "type": 1, "value": [301, 302]}, {"id": 8, "type": 3, "value": [301]}])"},
         {"battle_star_rule", R"([{"id": 3, "type": 2, "ruleValue": 90}])"}});
    // The key of a text ends in the record's id, and the {1} of a star rule is filled with its
    // ruleValue. A missing text gives an empty Desc, not the key.
    EXPECT_EQ(records.GetMapTaskItemByItemID(7)->Desc, "Interrupt it");
    EXPECT_THAT(records.GetMapTaskItemByItemID(7)->InterruptSkill, ElementsAre(Pair(301, 1), Pair(302, 1)));
    EXPECT_EQ(records.GetMapTaskItemByItemID(8)->Desc, "");
    EXPECT_THAT(records.GetMapTaskItemByItemID(8)->InterruptSkill, IsEmpty());
    EXPECT_EQ(records.GetBattleStarRuleItemByItemID(3)->Desc, "Within 90 s");
}

TEST_F(Records, AMonthCardRefusesTwoPrivilegesOfOneKind)
{
    Load(
        {{"month_card",
          R"([{"id": 1, "privilege": [[3, 0.25], [2.9, 1]]}, {"id": 2, "privilege": [[1, 1], [1.5, 2]]}])"}});
    // Kinds are cut to whole numbers before they are compared: 2.9 is stored as 2, while 1 and 1.5
    // collide.
    EXPECT_THAT(records.GetMonthCardItemByItem(1)->DicPrivilege, ElementsAre(Pair(3, 0.25f), Pair(2, 1)));
    EXPECT_THROW(records.GetMonthCardItemByItem(2), TableError);
}

TEST_F(Records, ABuffsTypeIsItsCellWhereThatIsANumber)
{
    // The text heal is not a number, so the id 6 takes the place of the type.
    Load({{"crusade_buff", R"([{"id": 5, "type": 2}])"}, {"revive_buff", R"([{"id": 6, "type": "heal"}])"}});
    EXPECT_EQ(records.GetCrusadeBuffItemByItemId(5)->Type, 2);
    EXPECT_EQ(records.GetReviveBuffItemByItemID(6)->Type, 6);
}
