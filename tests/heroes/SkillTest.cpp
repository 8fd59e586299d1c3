/*
 * Checks that enhancements change the numbers and effect lists of a skill and can be taken back
 * without a trace. The fixture gives a hero skill 12, whose table row has a value for whatever the
 * cases touch, and Changes compares that skill with a fresh one made from the same row. Both tests
 * rest on the skill remembering what was given and taken, by source, instead of just overwriting
 * its numbers.
 */
#include "client/heroes/Hero.h"
#include "engine/core/Class.h"
#include "tests/playerdata/PlayerDataTest.h"

using namespace Client;
using Engine::Class;

namespace
{

class SkillTest : public Testing::PlayerDataTest
{
protected:
    SkillTest()
    {
        Load({{"skill_base",
               R"([{"id": 11, "releaseType": 1}, {"id": 13}, {"id": 12, "cdTime": 8, "initTime": 3,
            "singDuration": 0.5, "guideDuration": 1.5, "actionDuration": 2.5, "effectCount": 4, "effectInterval": 0.5,
            "targetCount": 5, "startEffect": [[1, 2]], "commonEffect": [[1, 2], [3, 1]], "warheadDisEffect": [[2, 1]]}])"},
              {"skill_effect", R"([{"id": 1}, {"id": 2}, {"id": 3}])"}});
        registry.UpdateHeroData(HeroData(1, 101));
        hero = registry.GetHeroByInstanceID(1);
    }

    /// What differs from a skill that nothing has enhanced.
    std::string Changes()
    {
        // The yardstick is made anew at level 1 on each call. The hero's own skill is put at level
        // 1 too, or the level itself would count as a change.
        const auto plain = hero->InstantiateSkill(12, 1);
        const auto skill = hero->GetSkillByItemId(12);
        skill->Level = 1;
        std::string changes;
        for (const Class::Member& member : Engine::FindClass<Skill>()->GetMembers())
        {
            if (member.type->kind != Engine::Type::Kind::Shared &&
                member.type->kind != Engine::Type::Kind::Object)
            {
                // As JSON, lists of effects compare like plain numbers. A difference adds name,
                // value and a blank, as in "SkillCD 11.0 ".
                const auto value = member.get(skill.get()).AsJson();
                changes +=
                    value == member.get(plain.get()).AsJson() ? "" : member.name + " " + value.Write() + " ";
            }
        }
        return changes;
    }

    std::shared_ptr<Hero> hero;
};

TEST_F(SkillTest, EachKindOfEnhancementChangesItsOwnNumbersBothWays)
{
    struct Case
    {
        std::vector<double> row; // from the kind on
        const char* added;
        const char* takenAway;
    };
    // Numbers change by the amount times the 2 that the loop passes: SkillCD becomes 8 + 2 * 1.5 =
    // 11, or 8 - 3 = 5. An effect goes in once, in front of its row, in spite of that 2. Kind 7
    // replaces: 1 by 3 turns [[1,2],[3,1]] into [[3,2],[3,3]], and the other way 3 becomes 1,
    // which gives [[1,2],[1,1]].
    const Case cases[] = {
        {{1, 1, 3}, "StartEffect [[3,1,2]] ", ""},
        {{1, 1, 100910111}, "StartEffect [[100910111,1,2]] ", ""}, // no float holds it
        {{1, 1, 2}, "StartEffect [[2,1,2]] ", "StartEffect [[1]] "},
        {{1, 2, 3, 2}, "CommonEffect [[1,2],[3,3,1]] ", "CommonEffect [[1,2],[1]] "},
        {{1, 3, 2}, "WarheadDisEffect [[2,2,1]] ", "WarheadDisEffect [[1]] "},
        {{2, 1.5f}, "SkillCD 11.0 ", "SkillCD 5.0 "},
        {{3, 1.25f}, "SkillInitCD 5.5 ", "SkillInitCD 0.5 "},
        {{4, 2}, "EffectCount 8 ", "EffectCount 0 "},
        {{5, 0.125f}, "EffectInterval 0.75 ", "EffectInterval 0.25 "},
        {{6, 1}, "TargetCount 7 ", "TargetCount 3 "},
        {{7, 1, 1, 3}, "StartEffect [[3,2]] ", ""},
        {{7, 2, 1, 3}, "CommonEffect [[3,2],[3,3]] ", "CommonEffect [[1,2],[1,1]] "},
        {{7, 3, 3, 2}, "", "WarheadDisEffect [[3,1]] "},
        {{8, 0.5f}, "ActionDuration 3.5 ", "ActionDuration 1.5 "},
        {{9, 0.25f}, "SingDuration 1.0 ActionDuration 3.0 ", "SingDuration 0.0 ActionDuration 2.0 "},
        {{10, 0.25f}, "GuideDuration 2.0 ActionDuration 3.0 ", "GuideDuration 1.0 ActionDuration 2.0 "},
    };
    for (const Case& wanted : cases)
    {
        SCOPED_TRACE(testing::PrintToString(wanted.row));
        // 12 is the id of the skill that Changes looks at; the numbers of the case follow it.
        std::vector<double> row{4, 12};
        row.insert(row.end(), wanted.row.begin(), wanted.row.end());
        hero->IntensiveSkill(row, true, 2);
        EXPECT_EQ(Changes(), wanted.added);
        hero->IntensiveSkill(row, false, 2);
        EXPECT_EQ(Changes(), "");
        // Taking away more than was given is remembered. For {1, 1, 3} the list has no 3 to lose
        // and looks unchanged, yet the addition after it merely evens that out and shows no 3
        // either.
        hero->IntensiveSkill(row, false, 2);
        EXPECT_EQ(Changes(), wanted.takenAway);
        hero->IntensiveSkill(row, true, 2);
        EXPECT_EQ(Changes(), "");
    }
}

/// The same from two sides counts for each of them, and another skill begins without any of it.
TEST_F(SkillTest, EachSourceTakesBackItsOwn)
{
    const auto skill = hero->GetSkillByItemId(12);
    const std::vector<double> longer{4, 12, 2, 1};
    // SkillCD starts at 8, and each call is worth 1: 8 + 1 + 1 - 1 = 9. Without HolyStone's minus
    // it is 10, without Talent's plus 9 again.
    skill->Enhance(longer, true, 1, Skill::Source::Battle);
    skill->Enhance(longer, true, 1, Skill::Source::Talent);
    skill->Enhance(longer, false, 1, Skill::Source::HolyStone); // who has given nothing
    EXPECT_FLOAT_EQ(skill->SkillCD, 9);
    skill->TakeBack(Skill::Source::HolyStone);
    EXPECT_FLOAT_EQ(skill->SkillCD, 10);
    skill->TakeBack(Skill::Source::Talent);
    EXPECT_FLOAT_EQ(skill->SkillCD, 9);
    // Even the same item makes the skill begin afresh: what Battle gave is dropped, and the 8 of
    // the table is left.
    skill->ChangeSkillItem(skill->Item, false);
    EXPECT_FLOAT_EQ(skill->SkillCD, 8);
    // A number that skill 11 doesn't begin with, so that the 1 below proves the reset.
    skill->ReleaseCount = 4;
    skill->ChangeSkillItem(hero->GetSkillByItemId(11)->Item, false);
    EXPECT_EQ(skill->ReleaseCount, 1);
    EXPECT_EQ(skill->InstanceID, 11);
}

} // namespace
