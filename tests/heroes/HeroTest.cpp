/*
 * Checks how a hero's numbers and skills come about, from small tables and a player's data that
 * the tests fill in. Attributes live in layers, such as those of equipment, talents, souls and
 * stones, which are worked out one by one and then added up. InitHeroInfo() begins a battle: it
 * sets health and skills and must be called again when the kind of battle changes. Enemies,
 * summoned creatures, doubles of a story and the team's soul take their numbers from other records
 * or heroes. Tables, player data and the battle's module have to be set before the call that reads
 * them.
 */
#include "client/actors/Actor.h"
#include "client/battle/BattleManager.h"
#include "client/battle/Fighters.h"
#include "client/heroes/PlotHero.h"
#include "client/heroes/SummonHero.h"
#include "client/heroes/TeamSoulHero.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "tests/playerdata/PlayerDataTest.h"
#include "tests/support/Scripts.h"
#include "tests/support/Tables.h"

using namespace Client;
using testing::ElementsAre;

namespace
{

class HeroTest : public Testing::PlayerDataTest
{
protected:
    // Puts the record into the registry and asks for it again, so the test works with the hero
    // that the registry holds.
    std::shared_ptr<Hero> Own(int cid = 1, int heroId = 101, int level = 1)
    {
        registry.UpdateHeroData(HeroData(cid, heroId, level));
        return registry.GetHeroByInstanceID(cid);
    }
    /// As a fighter of the battle.
    static TavGamePlay::Actor& Embody(const std::shared_ptr<Hero>& hero)
    {
        // The fighter shares the hero, so attributes that a test changes later are seen through it
        // as well.
        auto& fighter = Engine::Node::Create("fighter").Add<TavGamePlay::Actor>();
        fighter.Hero = hero;
        return fighter;
    }
};

TEST_F(HeroTest, PanelValuesGrowWithTheLevelAndTheLayers)
{
    const auto hero = Own(1, 101, 11);
    EXPECT_EQ(hero->GetPanelAttackDamage(), 305); // 100 + 10 * 10 * (0.1 * 10 + 1) + 5
    hero->SetHeroQuality(2);
    EXPECT_EQ(hero->GetPanelAttackDamage(), 309);
    EXPECT_EQ(hero->GetPanelMaxHP(), 1030);
    // 309 + 2 * 4 = 317.
    bonuses.PanelTeamAttributes[1] = 4; // twice that for this character
    EXPECT_EQ(hero->GetPanelAttackDamage(), 317);
    bonuses.PanelTeamAttributes = {};
}

// Gives a hero gear, talents and a soul, looks at the layer that each one fills, takes all of it
// away again and wants the sum that it had before.
TEST_F(HeroTest, GearTalentsAndSoulsMoveTheirOwnLayerAndNothingStaysBehind)
{
    Load({{"equip_base", R"([{"id": 1, "type": 1, "qualityList": [10, 11], "starList": [20]}])"},
          {"equip_quality",
           R"([{"id": 10, "attributeBonus": {"1": 12}, "critAttribute": {"1": 18}}, {"id": 11}])"},
          {"equip_star", R"([{"id": 20, "growAttribute": {"1": 2, "3": 1}}])"},
          {"hero_talent", R"([{"id": 5, "battlePoint": 12.5,
                               "effect": [[1, 5, 10, 20, 30], [3, 15, 16], [4, 12, 2, -3], [2, 12, 14, 14]]}])"},
          {"soul_part", R"([{"id": 3, "attr": {"2": 40}, "suitAttr": 0.5}])"}});
    const auto hero = Own();
    // Adds the layers up in an array of its own that starts at zero, so two calls can be compared
    // whole.
    const auto clean = [&]
    {
        AttributeArray values{};
        hero->DoRefreshAttributesJob(values);
        return values;
    };
    const AttributeArray before = clean();
    hero->SetEquips(
        Parse(R"({"1": {"level": 3, "quality": 1, "star": 0, "critical": 1}})")); // the other slots are empty
    // Critical gear takes 18 in place of 12, not on top of it, and grows by 2 for each level after
    // the first: 18 + 2 * (3 - 1) = 22. Attribute 3 has growth alone: 1 * (3 - 1) = 2.
    EXPECT_EQ(hero->EquipmentsAttributes[1], 22);
    EXPECT_EQ(hero->EquipmentsAttributes[3], 2);

    hero->SetTalents(Parse(R"({"5": 1})"));
    // The second level replaces the first. Of the effect [1, 5, 10, 20, 30] attribute 5 now gets
    // 20, not 10 + 20.
    hero->UpgradeTalent("5", 2);
    EXPECT_EQ(hero->TalentAttributes[5], 20);
    // The effect [4, 12, 2, -3] shortens the wait of skill 12. Its first level has to be taken
    // back before the second is applied, or 2 would be left.
    EXPECT_EQ(hero->GetSkillByItemId(12)->SkillCD, 5); // 8 - 3, not twice
    hero->ConfigUsingSkills();
    EXPECT_THAT(hero->UsingSkills, ElementsAre(11, 14, 16)); // 12 became 14; 16 took the place of 15
    EXPECT_EQ(hero->GetUsingSkillByItemId(14)->Level, 4);
    // The small skill was 12, so it has to follow the exchange.
    EXPECT_EQ(hero->CurrentSmallSkillId, 14);
    EXPECT_EQ(hero->GetSkillByID(14)->Level, 4); // to show it
    EXPECT_EQ(hero->GetSkillByID(15)->Level, 1) << "which he has not";

    bonuses.SoulGroupAttributes[2] = 10;
    hero->SetDivineSoul(3);
    // The soul's own 40 and half of the group's bonus: 40 + 0.5 * 10.
    EXPECT_EQ(hero->SuitAttributes[2], 45);
    bonuses.SoulGroupAttributes = {};

    // Emptying the slots alone isn't enough: the layer keeps its sums until the next call works
    // them out anew. The soul's layer is cleared by hand.
    hero->Equips = {};
    hero->SetEquipmentsAttributes();
    hero->SetTalents(Json::Object());
    hero->SuitAttributes = {};
    EXPECT_EQ(clean(), before);
    // Taking the talents away also gives the skill its old wait back.
    EXPECT_EQ(hero->GetSkillByItemId(12)->SkillCD, 8);
    hero->ConfigUsingSkills();
    EXPECT_EQ(hero->CurrentSmallSkillId, 12); // or the battle would have no button for it
}

TEST_F(HeroTest, ScriptsShowASkillWithTheNumbersThatTheHeroHas)
{
    // A row of descComCalParams names the place in the text, a table, a row of it and a value,
    // with "0" for the skill itself. The chance of the buff is a start and a growth for each
    // level.
    Load({{"skill_base", R"([{"id": 11, "singDuration": 2, "cdTime": 5, "targetCount": 3, "descComCalParams":
                              [["1", "skill_base", "0", "2"], ["2", "skill_base", "0", "7"],
                               ["3", "skill_base", "0", "1"], ["4", "buff_base", "20", "6", "1"]]},
                             {"id": 12}, {"id": 13}])"},
          {"buff_base", R"([{"id": 20, "chance": [0.5, 0.1]}])"}});
    Testing::LoadTexts(Json::Object({{"slam", "{1} s, every {2} s, {3} enemies, {4}"}}));
    const auto hero = Own();
    // Differs from the 2 in the table, so the text shows whether the hero's own skill was asked.
    hero->GetSkillByItemId(11)->SingDuration = 4;
    hero->GetSkillByItemId(11)->Level = 2;
    Testing::Scripts scripts;
    scripts.Set("hero", hero);
    scripts.Set("skill", hero->GetSkillByItemId(11));
    // The arguments are pasted into the call as Lua source, so strings among them need their own
    // quotes.
    const auto show = [&scripts](const char* arguments)
    {
        return scripts
            .Run(Engine::Concat("return DescriptionFormatter.Instance:SkillDescFormat(", arguments, ")"))
            .AsText();
    };
    // At level 2 the chance is 0.5 + 0.1 * (2 - 1) = 60%.
    EXPECT_EQ(show("hero, skill, 'slam'"), "4 s, every 5 s, 3 enemies, 60%");
    // A fourth argument takes the place of the skill's level: 0.5 + 0.1 * (4 - 1) = 80%.
    EXPECT_EQ(show("hero, skill, 'slam', 4"), "4 s, every 5 s, 3 enemies, 80%");
    // A text that doesn't exist gives an empty string and no error.
    EXPECT_EQ(show("hero, skill, 'nothing'"), "");
}

TEST_F(HeroTest, ScriptsChangeTheLayersWhereTheyStand)
{
    const auto hero = Own();
    hero->InitHeroInfo(BattleSide::Player);
    Testing::Scripts scripts;
    scripts.Set("hero", hero);
    // By the numbers that tables and SetBattleAttributes() use.
    scripts.Run("hero.BattleAttributes[5] = 30; hero.BattleAttributes[1] = hero.BattleAttributes[1] + 2");
    // 1000 + 30 health, and 105 + 2 attack below.
    EXPECT_EQ(hero->GetMaxHP(), 1030);
    EXPECT_EQ(hero->GetAttackDamage(), 107);
    scripts.Run("BattleAttributeManager.GetInstance().PlayerTeamAttributes[1] = 3");
    // The side's bonus counts at once, without another InitHeroInfo(): 107 + 3.
    EXPECT_EQ(hero->GetAttackDamage(), 110);

    // Assigning a layer copies its values. Were both names the same array, the 1 written here
    // would replace the 30 of the battle.
    scripts.Run("hero.FutureAttributes = hero.BattleAttributes; hero.FutureAttributes[5] = 1");
    EXPECT_EQ(hero->FutureAttributes[1], 2);
    EXPECT_EQ(hero->BattleAttributes[5], 30);
    // A layer has the indices 0 to 36. Lists that are too short or too long, indices outside, and
    // values that are no numbers must raise an error in the script instead of being cut or filled
    // up.
    for (const char* wrong : {"hero.BattleAttributes = {1, 2, 3}", "hero.BattleAttributes = {}",
                              "local a = {} for i = 0, 37 do a[i] = 0 end hero.BattleAttributes = a",
                              "hero.BattleAttributes[37] = 1", "hero.BattleAttributes[-1] = 1",
                              "hero.BattleAttributes[5] = nil", "hero.BattleAttributes[5] = 'much'",
                              "hero.Item = nil", "hero:GetSkillByItemId(11):ChangeSkillItem(nil, true)"})
    {
        EXPECT_NE(scripts.ErrorOf(wrong), "") << wrong;
    }
    // The refused scripts have left the value as it was.
    EXPECT_EQ(hero->BattleAttributes[5], 30);
    EXPECT_EQ(scripts.Run("return Hero.new(3).PanelMaxHP").AsFloat(), 0); // no record yet
}

TEST_F(HeroTest, HolyStonesCountByGroup)
{
    Load({{"stone_upgrade", R"([{"id": 1, "upgradeXp": [100]}, {"id": 2, "upgradeXp": [300]}])"},
          {"stone_unit", R"([{"id": 7, "groupId": 1, "quality": 1, "baseAttr": [[1, 10, 5]]}])"},
          {"stone_attr", R"([{"id": 3, "attrId": 2, "value": 1.5}])"},
          {"stone_group", R"([{"id": 1, "type": 1, "effect1": [[1, 5, 100]]}])"}});
    // The level of a stone follows from its xp: 50 is below the first step of 100 and means level
    // 1, 200 means level 2.
    data.UpdateUserDataByKey("user_stone", Parse(R"({"21": {"stoneUnitId": 7, "xp": 50, "extraAttr": {}},
        "22": {"stoneUnitId": 7, "xp": 200, "extraAttr": {"a": {"id": 3, "level": 2}}},
        "23": {"stoneUnitId": 7, "xp": 9999, "extraAttr": {}}})"));
    const auto hero = Own();
    hero->SetHolyPlate(Parse(R"({"1": 21, "2": 22})"));
    // A stone gives 10, and 5 more for each level after the first: 10 + 15 = 25.
    EXPECT_EQ(hero->HolyStoneAttributes[1], 25); // levels 1 and 2
    // The extra attribute counts by its own level: 1.5 * 2.
    EXPECT_EQ(hero->HolyStoneAttributes[2], 3);
    // Two stones of the group are too few for its effect, which comes with the third.
    EXPECT_EQ(hero->HolyStoneAttributes[5], 0);
    hero->SetHolyPlate(Parse(R"({"1": 21, "2": 22, "3": 23})")); // the last has outgrown the table: level 2
    // 25 + 15, the third stone being at level 2.
    EXPECT_EQ(hero->HolyStoneAttributes[1], 40);
    EXPECT_EQ(hero->HolyStoneAttributes[5], 100);
}

TEST_F(HeroTest, HealthKeepsItsShareWhenTheGreatestChanges)
{
    const auto hero = Own();
    hero->InitHeroInfo(BattleSide::Player);
    EXPECT_EQ(hero->GetHP(), 1000);
    hero->SetHP(500);
    // Adds to the value in spite of its name. The greatest health goes from 1000 to 1200, and the
    // half that was left becomes 600.
    hero->SetBattleAttributes(static_cast<int>(HeroAttributes::MaxHp), 200);
    EXPECT_EQ(hero->GetHP(), 600);
    hero->SetHP(5000);
    // Health is held to the greatest, now 1200.
    EXPECT_EQ(hero->GetHP(), 1200);
    // A hero without a record has no health and must not divide by its greatest.
    EXPECT_EQ(InstanceDataObject::Make<Hero>(9)->GetHP(), 0);
    for (const auto& [set, read] : {std::pair(2.5f, 2.0f), {3.5f, 4.0f}, {-3.0f, 0.0f}}) // halves to even
    {
        hero->SetHP(set);
        EXPECT_EQ(hero->GetHP(), read);
    }

    hero->SetHP(3);
    // With 100 as the greatest, 3 of 1200 are 3 / 1200 * 100 = 0.25. A hero that lives shows at
    // least 1, but the exact share has to be kept: from the 1 shown, the way back would lead to 12
    // and not to 3.
    for (const auto& [change, read] :
         {std::pair(-1100.0f, 1.0f), {1100.0f, 3.0f}}) // a quarter of one, and back
    {
        hero->SetBattleAttributes(static_cast<int>(HeroAttributes::MaxHp), change);
        EXPECT_EQ(hero->GetHP(), read);
    }
    hero->SetHP(0.3f);
    // Health that is set, unlike a share that shrinks, may round down to 0.
    EXPECT_EQ(hero->GetHP(), 0);

    // A bonus of the side reaches all its heroes at once.
    bonuses.PlayerTeamAttributes[10] = 0.5f;
    // The percentage works on the 1000 and not on the 200 added in battle: 1000 * 1.5 + 200 =
    // 1700, where 1200 * 1.5 would be 1800.
    EXPECT_EQ(hero->GetMaxHP(), 1700);
}

// Each setter here gets something that it can't take. It must throw, and before it has changed any
// part of the hero.
TEST_F(HeroTest, DataThatDoesNotFitChangesNothing)
{
    Load({{"equip_base", R"([{"id": 1, "type": 7, "qualityList": [10], "starList": [20]},
                             {"id": 2, "type": 1, "qualityList": [10], "starList": [20]}])"},
          {"equip_quality", R"([{"id": 10}])"},
          {"equip_star", R"([{"id": 20}])"}});
    const auto hero = Own();
    const AttributeArray before = hero->Attributes;
    Json tooMany = Json::Array();
    // One value more than a layer has room for.
    for (int i = 0; i < 38; ++i)
    {
        tooMany.Append(7);
    }
    EXPECT_ANY_THROW(hero->SetAttributes(tooMany));
    EXPECT_EQ(hero->Attributes, before);
    // The key is the hero's cid; InitHeroInfo() reads these numbers for the hero.
    Client::Services::battleManager->BattleHeroAttributes = Json::Object({{"1", tooMany}});
    EXPECT_ANY_THROW(hero->InitHeroInfo(BattleSide::Player));
    EXPECT_EQ(hero->BattleStartAttributes, AttributeArray());
    // The keys are rows of equip_base. Row 1 has a type for which there is no slot, and row 2 fits
    // but has one quality, counted from 1, and one star, counted from 0: quality 2 and star -1 are
    // outside.
    for (const char* const worn : {R"({"1": {"level": 3, "quality": 1, "star": 0, "critical": 1}})",
                                   R"({"2": {"level": 3, "quality": 2, "star": 0, "critical": 1}})",
                                   R"({"2": {"level": 3, "quality": 1, "star": -1, "critical": 1}})"})
    {
        EXPECT_ANY_THROW(hero->SetEquips(Parse(worn))) << worn;
    }
    EXPECT_TRUE(
        std::ranges::none_of(hero->Equips, [](const EquipData& piece) { return piece.Item != nullptr; }));
    // The first index past the last attribute.
    EXPECT_ANY_THROW(hero->SetBattleAttributes(37, 1));
}

/// A newer server's heroes come with all that is known of them, the player's own and his opponents.
TEST_F(HeroTest, WhatThisBuildCantGiveAHeroIsLeftOut)
{
    // Among rows that work stand some that name an attribute 99, a skill 98 or a group 9, which
    // aren't there.
    Load({{"hero_talent",
           R"([{"id": 5, "effect": [[1, 5, 10, 20]]}, {"id": 6, "effect": [[1, 1, 3], [3, 98]]}])"},
          {"soul_part", R"([{"id": 3, "attr": {"2": 40}}, {"id": 4, "attr": {"99": 1}}])"},
          {"friendship_skill", R"([{"id": 6, "effect": [[1, 1, 8]]}])"},
          {"stone_upgrade", R"([{"id": 1, "upgradeXp": [100]}])"},
          {"stone_unit", R"([{"id": 7, "groupId": 1, "quality": 1, "baseAttr": [[1, 10, 5]]},
                             {"id": 8, "groupId": 9, "quality": 1, "baseAttr": [[99, 10, 5]]}])"},
          {"stone_group", R"([{"id": 1, "type": 1, "effect1": [[1, 5, 100]]}])"}});
    data.UpdateUserDataByKey("user_stone", Parse(R"({"21": {"stoneUnitId": 7, "xp": 0, "extraAttr": {}},
        "22": {"stoneUnitId": 8, "xp": 0, "extraAttr": {}}})"));
    // Each part mixes what is known with what isn't, and the list of attributes grows too long.
    // Merging must still succeed and keep the known rest.
    Json newer = HeroData(1, 101);
    newer.Set("friendshipSkill", Parse("[6, 77]"));
    newer.Set("plate", Parse(R"({"1": 21, "2": 22})"));
    newer.Set("talents", Parse(R"({"5": 9, "6": 1, "99": 1})"));
    newer.Set("qualityId", 97);
    newer.Set("soulId", 4);
    for (int i = 0; i < 40; ++i)
    {
        newer["attrs"].Append(1);
    }
    ASSERT_TRUE(registry.MergeHero(newer));
    const auto hero = registry.GetHeroByInstanceID(1);
    // Talent 5 has values for two levels and is said to be at level 9, so it gives nothing. Talent
    // 6 still gives its 3, though its other effect names an unknown skill.
    EXPECT_EQ(hero->TalentAttributes[5], 0);
    EXPECT_EQ(hero->TalentAttributes[1], 3);
    EXPECT_EQ(hero->SuitId, 0);
    EXPECT_EQ(hero->Friendships.Write(), "[6]");
    // Stone 22 is dropped from the plate itself, not just from the sums.
    EXPECT_EQ(hero->HolyPlate.Write(), R"({"1":21})");
    hero->InitHeroInfo(BattleSide::Player);
    EXPECT_THAT(hero->UsingSkills, ElementsAre(11, 12));

    // Setting such a soul directly throws, while merging a record with it went through and left
    // the hero without a soul.
    EXPECT_ANY_THROW(hero->SetDivineSoul(4));
    hero->SetDivineSoul(3);
    EXPECT_ANY_THROW(hero->SetDivineSoul(4));
    // Works the layer out again from the soul that the hero holds. 40 shows that the refused one
    // didn't replace it.
    hero->CalculateDivineSoulEffect();
    EXPECT_EQ(hero->SuitAttributes[2], 40);

    newer.Set("cid", 3);
    // The first of the two is a hero that no table knows and is left out. The second keeps 1, its
    // place in the list that came, although it is now the first of the result.
    const auto& opponents = registry.AddCrusadeHeros(Json::Array({HeroData(2, 999), newer}));
    ASSERT_EQ(opponents.size(), 1u);
    EXPECT_EQ(opponents[0].second->CrusadeIndex, 1); // the server's count
}

TEST_F(HeroTest, ABattleBeginsWithoutTheLastOnesShieldsAndAttackIntervalsStayFinite)
{
    const auto hero = Own();
    // Left over from an earlier battle; InitHeroInfo() has to clear both.
    hero->ShieldSuckCureData = {5, 5};
    hero->CountShieldData = {2, 2, 77};
    hero->InitHeroInfo(BattleSide::Player);
    EXPECT_EQ(hero->ShieldSuckCureData.ShieldValue, 0);
    EXPECT_EQ(hero->CountShieldData.ShieldValue, 0);

    EXPECT_EQ(hero->GetAttackInterval(), 1);
    hero->SetBattleAttributes(static_cast<int>(HeroAttributes::AttackIntervalPercent), 0.5f);
    EXPECT_EQ(hero->GetAttackInterval(), 0.5f); // (0.5 + 1) / 1.5 - 0.5
    // Adds up to 0.5 - 2 = -1.5, which makes the divisor 1 - 1.5 = -0.5. Divided by that, the
    // interval would be negative and the hero would strike in each frame.
    hero->SetBattleAttributes(static_cast<int>(HeroAttributes::AttackIntervalPercent), -2);
    EXPECT_GT(hero->GetAttackInterval(), 100); // as good as never, and not each frame
    EXPECT_TRUE(std::isfinite(hero->GetAttackInterval()));
}

TEST_F(HeroTest, TwoWaysOfGrowingMayBringTheSameSkill)
{
    // Both ways bring skill 15, and the friendship also puts it in the place of 12.
    Load({{"hero_talent", R"([{"id": 5, "effect": [[3, 15]]}])"},
          {"friendship_skill", R"([{"id": 6, "effect": [[3, 15], [2, 12, 15]]}])"}});
    const auto hero = Own();
    hero->SetTalents(Parse(R"({"5": 1})"));
    hero->SetFriendship(Parse("[6]"));
    hero->ConfigUsingSkills();
    // 11 stays, 12 has become 15, and each way adds its own 15.
    EXPECT_THAT(hero->UsingSkills, ElementsAre(11, 15, 15, 15));
    // The skill itself is kept once, however often it is used.
    EXPECT_EQ(hero->ExtraSkills.size(), 1u);
}

TEST_F(HeroTest, AnEnhancementTakenBackLeavesNothing)
{
    const auto hero = Own();
    const auto skill = hero->GetSkillByItemId(11);
    // Kind 4 changes a skill: here skill 11, its wait, by -3.
    const std::vector<double> faster{4, 11, 2, -3};
    hero->IntensiveSkill(faster, true, 2);
    // Applied twice, 5 - 2 * 3 would be -1, and a wait stops at 0.
    EXPECT_EQ(skill->SkillCD, 0);
    hero->IntensiveSkill(faster, false, 2);
    // Adding 6 to the 0 that was shown would give 6, so the true value has to be remembered below
    // zero.
    EXPECT_EQ(skill->SkillCD, 5);

    const auto effects = hero->GetSkillByItemId(12);
    hero->IntensiveSkill({4, 12, 7, 2, 1, 2}, true, 1); // every 1 becomes 2, which the record also has
    // The row was {1, 2}: its 1 has changed and its 2 was there before.
    EXPECT_EQ(effects->CommonEffect, (Skill::Rows{{2, 2}}));
    hero->IntensiveSkill({4, 12, 1, 2, 77, 3}, true, 1);
    EXPECT_EQ(effects->CommonEffect, (Skill::Rows{{2, 2}, {77}}));
    hero->IntensiveSkill({4, 12, 7, 2, 1, 2}, false, 1);
    // Just the 2 that came from a 1 turns back. Changing all of them would give {1, 1}. The row
    // {77} belongs to the other enhancement and stays.
    EXPECT_EQ(effects->CommonEffect, (Skill::Rows{{1, 2}, {77}}));
    // The hero changes a copy of its own; the table's record serves all heroes.
    EXPECT_EQ(StaticConfigManager::GetInstance().GetSkillItemByItemID(12)->CommonEffect,
              (Skill::Rows{{1, 2}}));
}

// Each preview writes to FutureAttributes as if one thing had changed, starting from the hero as
// it is. So the level of 11 isn't part of the star's preview that follows it.
TEST_F(HeroTest, PreviewsLeaveTheHeroAsItWas)
{
    const auto hero = Own();
    hero->CalculateNextLevelAttributes(11);
    EXPECT_EQ(hero->FutureAttributes[1], 305);
    hero->CalculateNextStarAttributes(102);
    EXPECT_EQ(hero->FutureAttributes[1], 205);
    hero->CalculateNextQualityAttributes(2);
    EXPECT_EQ(hero->FutureAttributes[1], 109);
    // An unknown row throws, and the next call works out the present values again.
    EXPECT_ANY_THROW(hero->CalculateNextStarAttributes(999));
    hero->RefreshFutureAttributes();
    EXPECT_EQ(hero->FutureAttributes[1], 105);
    EXPECT_EQ(hero->GetBattlePoint(), 701); // the server's word
}

TEST_F(HeroTest, OnlyTheStarPreviewCountsTheSkillsOfTheNextStar)
{
    auto& settings = TavAux::GlobalSetting::GetInstance();
    settings.SkillBattlePointQualityMod = {1};
    settings.SkillBattlePointPosMod = {1};
    // One entry alone isn't 0, so a difference of exactly 100 can be told to be the skill that the
    // next star brings.
    settings.SkillBattlePointMod = {0, 0, 0, 100};
    const auto hero = Own();
    hero->RefreshFutureAttributes();
    const int points = hero->GetFutureBattlePoint();
    const int ofStones = hero->GetHolyStoneBattlePoint();
    hero->CalculateNextStarAttributes(101); // the same row, so that the skill alone makes the difference
    // The same attributes as before, and 100 for the skill.
    EXPECT_EQ(hero->GetFutureBattlePoint(), points + 100);
    EXPECT_EQ(hero->GetHolyStoneBattlePoint(), ofStones);
    EXPECT_EQ(hero->GetBaseBattlePoint(), points);
}

TEST_F(HeroTest, TheBattlePointFollowsItsFormula)
{
    auto& settings = TavAux::GlobalSetting::GetInstance();
    settings.BattlePointAdjustMod = 0.5f;
    settings.ArmorClassMod1 = 0;
    settings.BattlePointAttrMod = {};
    settings.SkillBattlePointMod = {};
    const auto hero = registry.InstantiateHero(HeroData(1, 101), false);
    // Emptied, so that just the values set below count.
    hero->Attributes = {};
    hero->Attributes[1] = 600; // 600 / (0.5 + 1) = 400
    hero->Attributes[5] = 10000;
    hero->Attributes[13] = 1;
    hero->Attributes[23] = 0;
    // The root of attack times health: 400 * 10000 = 4000000, and its root is 2000.
    EXPECT_EQ(hero->GetBattlePoint(), 2000);
    hero->Attributes[14] = 1; // nothing ever hits: a great number, no fault
    EXPECT_GT(hero->GetBattlePoint(), 2000);
    hero->Attributes[1] = -5;
    // A negative attack would put a negative number under the root.
    EXPECT_EQ(hero->GetBattlePoint(), 0);
}

TEST_F(HeroTest, AnArenaOpponentKeepsItsOwnNumbers)
{
    Load({{"global_setting", R"([{"id": "hpCorrectionBattleType3", "value": 3}])"}});
    Battle().module = Modules::PVE_Arena;
    const auto hero = registry.InstantiateHero(HeroData(1, 101), false);
    // The correction in the table makes 3 * 100 = 300 of this in a battle.
    hero->Attributes[5] = 100;
    // The second battle must begin with 300 again. Were the product stored in the hero's own
    // attributes, it would have 900.
    for (int battle = 0; battle < 2; ++battle)
    {
        hero->InitHeroInfo(BattleSide::Enemy);
        hero->ResetHeroHp();
        EXPECT_EQ(hero->GetHP(), 300);
    }
    EXPECT_EQ(hero->Attributes[5], 100);
}

TEST_F(HeroTest, TheCrusadeRemembersHealth)
{
    Battle().module = Modules::PVE_Crusade_Monster;
    // The value is a percentage of the greatest health, here 50 of 100, and must be there before
    // the battle begins.
    data.UpdateUserDataByKey("crusadeData&&herosInfo&&1&&HP", 50);
    const auto hero = Own();
    hero->InitHeroInfo(BattleSide::Player);
    EXPECT_EQ(hero->GetHP(), 500);
}

TEST_F(HeroTest, AnEnemyIsItsMonstersRecord)
{
    const auto enemy = InstanceDataObject::Make<EnemyHero>(9001);
    enemy->InitHeroInfo(BattleSide::Enemy);
    EXPECT_EQ(enemy->Level, 3);
    EXPECT_EQ(enemy->GetMaxHP(), 1050);
    // Half of the 1050: the monster's record also says with how much health it begins.
    EXPECT_EQ(enemy->GetHP(), 525);
    EXPECT_THAT(enemy->UsingSkills, ElementsAre(11, 12));
    EXPECT_EQ(enemy->GetSkillByItemId(12)->Level, 2);

    // Some trials say themselves how strong their enemies are.
    data.UpdateUserDataByKey("player_info&&level", 17);
    data.UpdateUserDataByKey("RaceChallengeData", Parse(R"({"level": 18, "skill": [14]})"));
    data.UpdateUserDataByKey("crusadeData&&monsterLevel", 19);
    for (const auto& [module, level] : {std::pair(Modules::PVE_ProfessionChallenge, 17),
                                        {Modules::PVE_UltimateChallenge, 18},
                                        {Modules::PVE_Crusade_Monster, 19}})
    {
        Battle().module = module;
        // A new enemy for each kind of battle, so no skill or level stays from the one before.
        const auto other = InstanceDataObject::Make<EnemyHero>(9001);
        other->InitHeroInfo(BattleSide::Enemy);
        EXPECT_EQ(other->Level, level);
        // The extra skill belongs to the second of these trials and must not turn up in the
        // others.
        EXPECT_EQ(other->GetSkillByItemId(14) != nullptr, module == Modules::PVE_UltimateChallenge);
    }
}

TEST_F(HeroTest, WhomALevelRecommendsIsStrongerThere)
{
    Load(
        {{"recommend_hero",
          R"([{"id": 7, "cid": 1, "effects": [[1, 3, 25], [3, 14]]}, {"id": 8, "cid": 2, "effects": [[1, 3, 99]]}])"}});
    // The level recommends two heroes. Row 7 is for the hero with cid 1, and row 8 belongs to
    // another, whose 99 must not count here.
    SetLevel([](auto& level) { level.RecommendHeros = std::vector{8, 7}; });
    const auto hero = Own();
    hero->InitHeroInfo(BattleSide::Player);
    const float before = hero->BattleAttributes[3];
    EXPECT_THAT(hero->UsingSkills, testing::Not(testing::Contains(14)));
    // The recommendation works in this kind of battle. The first InitHeroInfo() ran without it and
    // gives the number to compare with.
    Battle().module = Modules::PVE_UltimateChallenge;
    hero->InitHeroInfo(BattleSide::Player);
    // Also shows that a second InitHeroInfo() starts anew and doesn't add to what the first has
    // left.
    EXPECT_EQ(hero->BattleAttributes[3] - before, 25);
    EXPECT_THAT(hero->UsingSkills, testing::Contains(14));
}

TEST_F(HeroTest, AnAllyKeepsUpWithThePlayer)
{
    data.UpdateUserDataByKey("RaceChallengeData", Parse(R"({"level": 1, "skill": [14, 11]})"));
    Battle().module = Modules::PVE_UltimateChallenge;
    // Set before InitHeroInfo(), which adds them for a monster that fights on the player's side;
    // the last one makes 1050 + 100 health.
    bonuses.NPCAttributesBonus = {10, 20, 100};
    const auto ally = InstanceDataObject::Make<EnemyHero>(9001);
    ally->InitHeroInfo(BattleSide::Player);
    EXPECT_EQ(ally->GetAttackDamage(), 100 + 10 * 2);
    EXPECT_EQ(ally->GetAbilityPower(), 20);
    EXPECT_EQ(ally->GetMaxHP(), 1150);
    // The trial's skills are put behind the record's own, and 11 stays in the list twice.
    EXPECT_THAT(ally->UsingSkills, ElementsAre(11, 12, 14, 11));
    EXPECT_EQ(ally->GetSkillByItemId(11)->Level, 3); // the record's comes first
    EXPECT_EQ(ally->GetSkillByItemId(14)->Level, 1);
}

TEST_F(HeroTest, ASummonedCreatureOfThePlayerIsAsStrongAsItsOwner)
{
    const auto owner = Own();
    owner->InitHeroInfo(BattleSide::Player);
    // Comes after InitHeroInfo(), which fills this array. 777 is in no record, so the creature can
    // have it from its owner alone.
    owner->BattleStartAttributes[1] = 777;
    // The creature finds its owner by this number among the fighters, so the owner has to be there
    // before the creature's InitHeroInfo().
    Client::Services::battle->fighters.all.emplace_back(5, Embody(owner));
    const auto summon = InstanceDataObject::Make<SummonHero>(9001);
    summon->OwnerActorID = 5;
    summon->SkillLevel = 6;
    summon->InitHeroInfo(BattleSide::Player);
    EXPECT_EQ(summon->GetAttackDamage(), 777);
    EXPECT_TRUE(summon->IsMyHero());
    // The level given with the summoning replaces the 2 of the record.
    EXPECT_EQ(summon->GetSkillByItemId(12)->Level, 6);

    const auto alone = InstanceDataObject::Make<SummonHero>(9001);
    alone->InitHeroInfo(BattleSide::Player); // its owner is gone: its own record
    EXPECT_EQ(alone->GetMaxHP(), 1050);
}

TEST_F(HeroTest, AStorysDoubleOfAnOwnHeroUsesThatHerosSkills)
{
    Battle().module = Modules::PVE_RaceChallenge;
    // Made before the player owns the hero, so the levels come from the monster's record. The twin
    // below has the same number and differs just in being made afterwards.
    const auto stranger = InstanceDataObject::Make<PlotHero>(9001);
    stranger->ConfigUsingSkills();
    EXPECT_EQ(stranger->GetSkillByItemId(11)->Level, 3);
    Own();
    const auto twin = InstanceDataObject::Make<PlotHero>(9001);
    twin->ConfigUsingSkills();
    EXPECT_THAT(twin->UsingSkills, ElementsAre(11, 12)); // 13 asks for a second star
    EXPECT_EQ(twin->GetSkillByItemId(11)->Level, 1);
}

TEST_F(HeroTest, TheTeamsSoulHasTheMeanOfItsFighters)
{
    Load({{"artifact_item", R"([{"id": 4, "skill": [14, 15]}])"}});
    // The evolution counts from 0, so 1 picks the second skill, 15, and the star gives its level.
    data.UpdateUserDataByKey("user_artifact", Parse(R"({"4": {"evolution": 1, "star": 3}})"));
    // 0 is an empty place and 99 an artifact that the player hasn't got; both are passed over.
    data.UpdateUserDataByKey("extra_data&&artifactFormation", Parse("[0, 99, 4]"));
    Battle().module = Modules::PVE_Normal;
    Battle().type = TavGamePlay::BattleTypes::PVE;
    SetLevel([](auto& level) { level.BattleSkills = {16, 15, 98}; });
    const auto soul = InstanceDataObject::Make<TeamSoulHero>(42);
    // 15 comes from the artifact. The level adds 16, while its 15 is there already and 98 isn't
    // known. The 15 kept is the artifact's, with level 3.
    EXPECT_THAT(soul->UsingSkills, ElementsAre(15, 16));
    EXPECT_EQ(soul->GetSkillByItemId(15)->Level, 3);

    soul->RefreshAttributes();
    // The mean of no fighters is 0 and not a division by zero.
    EXPECT_EQ(soul->GetAttackDamage(), 0); // nobody there yet
    const auto fighter = Own(1, 101);
    const auto mage = Own(2, 201);
    fighter->BattleStartAttributes[1] = 100;
    mage->BattleStartAttributes[2] = 200;
    Client::Services::battle->fighters.players = {Embody(fighter), Embody(mage)};
    soul->RefreshAttributes();
    // The fighter counts with attribute 1 and the mage with attribute 2: (100 + 200) / 2.
    EXPECT_EQ(soul->GetAttackDamage(), 150);
    EXPECT_EQ(soul->GetHitChance(), 1);
}

} // namespace
