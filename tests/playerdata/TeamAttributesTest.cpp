/*
 * Checks the sums that BattleAttributeManager keeps for a team, and the chances and effect values
 * that AttributeCalculation works out for a hit. The tests of the sums load tables, put the
 * account's or the level's data in place, run a Calculate method and compare the filled slots of
 * the public arrays. Battle().module picks the sources of the battle sums, while the panel sums
 * come from the account. The arrays last between calls, hence the clearing before a new mode.
 * Later tests script or seed the random numbers, which are global too.
 */
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/AttributeCalculation.h"
#include "client/heroes/EnemyHero.h"
#include "client/records/BuffEnums.h"
#include "tests/playerdata/PlayerDataTest.h"

using namespace Client;
using testing::ElementsAre;

namespace
{

class TeamAttributesTest : public Testing::PlayerDataTest
{
protected:
    /// The values that are not 0, by attribute.
    static std::map<int, float> Filled(const AttributeArray& array)
    {
        // Slots at 0 are dropped, so a comparison with a short map also proves that nothing else
        // was raised.
        std::map<int, float> filled;
        for (size_t i = 0; i < array.size(); ++i)
        {
            if (array[i] != 0)
            {
                filled[static_cast<int>(i)] = array[i];
            }
        }
        return filled;
    }
};

TEST_F(TeamAttributesTest, EachModeRaisesItsOwn)
{
    // The crusade worked through: buff 1 stands at level 3, so its first row gives the player's
    // side 10 + 5 * (3 - 1) = 20 of attribute 1, and its second gives the enemies 7 + 0 * 2 = 7 of
    // attribute 3. Floor row 2 is the one that currLevel names.
    Load(
        {{"crusade_magic", R"([{"id": 1, "effect": [[1, 1, 10, 5], [2, 3, 7, 0]]}])"},
         {"crusade_floor", R"([{"id": 2, "attrBonus": {"6": 0.1, "8": 0.2, "10": 0.3}}])"},
         {"secret_floor", R"([{"id": 1, "normalAuraId": 0}])"},
         {"difficulty_aura", R"([{"id": 501, "type": 1, "effect": [[4, 9]]}])"},
         {"race_buff", R"([{"id": 3, "type": 3, "attr": {"1": 11}}])"},
         {"race_extra_attr", R"([{"id": 4, "attr": {"2": 12}}])"},
         {"recommend_hero",
          R"([{"id": 5, "cid": 1, "effects": [[5, 1, 120], [1, 2, 3]]}, {"id": 6, "cid": 99, "effects": [[5, 1, 1]]}])"},
         {"global_setting", R"([{"id": "crusadePlayerMaxHpBonus", "value": 0.25}])"}});
    data.UpdateUserDataByKey("crusadeData", Parse(R"({"buffs": {"1": 3}, "currLevel": 2})"));
    data.UpdateUserDataByKey("RaceChallengeData", Parse(R"({"buff": 3, "mission": 4})"));
    // Row 5 is for character 1, whom the account has; row 6 is for character 99, whom it lacks, so
    // his 1 is not added to the 120.
    data.UpdateUserDataByKey("WorldBossData", Parse(R"({"recommendHeros": [5, 6]})"));
    registry.UpdateHeroData(HeroData(1, 101));
    // Emptied first, since an earlier test may have filled it. Set once, it outlasts the
    // ClearBattleData(false) of the loop.
    bonuses.TrainingTeamAttributes = {};
    bonuses.TrainingTeamAttributes[7] = 1;

    using Values = std::map<int, float>;
    struct Case
    {
        Modules module;
        Values player;
        Values enemy;
        float playerHp;
        float enemyAttack;
        float enemyHp;
    };
    // Both crusade modes share the buffs and the player's health value, but the floor's 0.1 and
    // 0.3 act on enemy heroes and not on monsters. In the secret area aura 501 counts although the
    // floor's normalAuraId is 0.
    for (const Case& wanted : {Case{Modules::PVE_Normal, {}, {}, 0, 0, 0},
                               Case{Modules::PVE_Crusade_Monster, {{1, 20}}, {{3, 7}}, 0.25f, 0, 0},
                               Case{Modules::PVE_Crusade_Hero, {{1, 20}}, {{3, 7}}, 0.25f, 0.1f, 0.3f},
                               Case{Modules::PVE_Training, {{7, 1}}, {}, 0, 0, 0},
                               Case{Modules::PVE_BIG_SECRET, {}, {{4, 9}}, 0, 0, 0},
                               Case{Modules::PVE_UltimateChallenge, {{1, 11}}, {{2, 12}}, 0, 0, 0},
                               Case{Modules::PVE_World_Boss, {{1, 120}}, {}, 0, 0, 0}})
    {
        SCOPED_TRACE(static_cast<int>(wanted.module));
        Battle().module = wanted.module;
        bonuses.ClearBattleData(false);
        bonuses.CalculateBattleTeamAttributes();
        EXPECT_EQ(Filled(bonuses.PlayerTeamAttributes), wanted.player);
        EXPECT_EQ(Filled(bonuses.EnemyTeamAttributes), wanted.enemy);
        EXPECT_EQ(bonuses.MapLevelDebuffHpPercent, wanted.playerHp);
        EXPECT_EQ(bonuses.MapLevelEnemyDebuffAttackPercent, wanted.enemyAttack);
        EXPECT_EQ(bonuses.MapLevelEnemyDebuffHpPercent, wanted.enemyHp);
    }
}

/// Auras and buffs change the sums while a battle lasts.
TEST_F(TeamAttributesTest, AReplayBeginsWithWhatTheBattleBeganWith)
{
    bonuses.ClearBattleData(false);
    bonuses.TrainingTeamAttributes = {};
    bonuses.TrainingTeamAttributes[7] = 3;
    Battle().module = Modules::PVE_Training;
    bonuses.CalculateBattleTeamAttributes();
    // This copy is what ClearBattleData(true) must bring back: the player's slot 7 goes from 3 to
    // 13 and returns to 3, the enemies' goes from 0 to 10 and returns to 0.
    const auto before = bonuses.PlayerTeamAttributes;
    bonuses.PlayerTeamAttributes[7] += 10;
    bonuses.EnemyTeamAttributes[7] += 10;
    bonuses.ClearBattleData(true);
    EXPECT_EQ(bonuses.PlayerTeamAttributes, before);
    EXPECT_EQ(Filled(bonuses.EnemyTeamAttributes), (std::map<int, float>()));
    EXPECT_EQ(Filled(before), (std::map<int, float>{{7, 3}}));
}

/// A newer server's: the fight takes place, with what is known.
TEST_F(TeamAttributesTest, UnknownBonusesAreLeftOut)
{
    // The unknown attribute 94 stands before a known row in the same effect list, so a reader that
    // gave up at the first bad row would lose the 20 and the 120 expected below.
    Load({{"crusade_magic", R"([{"id": 1, "effect": [[1, 94, 1], [1, 1, 10, 5]]}])"},
          {"secret_floor", "[]"},
          {"difficulty_aura", R"([{"id": 501, "type": 1, "effect": [[94, 1]]}])"},
          {"recommend_hero", R"([{"id": 5, "cid": 1, "effects": [[5, 94, 1], [5, 1, 120]]}])"},
          {"global_setting", R"([{"id": "crusadePlayerMaxHpBonus", "value": 0.25}])"}});
    // Here the ids lead nowhere: buff 99, floor 98, race buff 97, mission 96 and recommended hero
    // 95 have no rows in the tables above. Buff 1 and recommended hero 5 do, and still count.
    data.UpdateUserDataByKey("crusadeData", Parse(R"({"buffs": {"99": 1, "1": 3}, "currLevel": 98})"));
    data.UpdateUserDataByKey("RaceChallengeData", Parse(R"({"buff": 97, "mission": 96})"));
    data.UpdateUserDataByKey("WorldBossData", Parse(R"({"recommendHeros": [95, 5]})"));
    registry.UpdateHeroData(HeroData(1, 101));
    using Values = std::map<int, float>;
    for (const auto& [module, player] :
         {std::pair(Modules::PVE_Crusade_Hero, Values{{1, 20}}), std::pair(Modules::PVE_BIG_SECRET, Values()),
          std::pair(Modules::PVE_UltimateChallenge, Values()),
          std::pair(Modules::PVE_World_Boss, Values{{1, 120}})})
    {
        Battle().module = module;
        bonuses.ClearBattleData(false);
        EXPECT_NO_THROW(bonuses.CalculateBattleTeamAttributes()) << static_cast<int>(module);
        EXPECT_EQ(Filled(bonuses.PlayerTeamAttributes), player) << static_cast<int>(module);
    }
}

// Type 2 auras hand out skills instead of attributes. Target type 1 reaches both tags, target type
// 3 the boss alone, and the aura skills go in front of the monster's own 11 and 12 from
// map_monster.
TEST_F(TeamAttributesTest, AurasOfTheSecretAreaGiveSkillsToItsEnemies)
{
    Load({{"secret_floor", R"([{"id": 1, "normalAuraId": 500}])"},
          {"difficulty_aura", R"([{"id": 500, "type": 2, "effectTargetType": 1, "effect": [[14]]},
                                  {"id": 501, "type": 2, "effectTargetType": 3, "effect": [[15, 16]]}])"}});
    Battle().module = Modules::PVE_BIG_SECRET;
    bonuses.CalculateBattleTeamAttributes();
    const auto skillsOf = [](const char* tag)
    {
        const auto enemy = InstanceDataObject::Make<EnemyHero>(9001);
        enemy->InitHeroInfo(BattleSide::Enemy);
        enemy->CheckBigSecretAuraSkills(tag);
        return enemy->UsingSkills;
    };
    EXPECT_THAT(skillsOf("Enemy"), ElementsAre(14, 11, 12));
    EXPECT_THAT(skillsOf("Boss"), ElementsAre(14, 15, 16, 11, 12));
}

// Health is the team's sum times the ratio: (400 + 400) * 0.5 = 400. Attack gives 62 * 0.5 = 31,
// halved again to 15.5 and made whole as 16, which fills both of the first two slots.
TEST_F(TeamAttributesTest, AlliesGetAShareOfTheTeamsStrength)
{
    SetLevel([](auto& level) { level.NPCAttributeRatio = 0.5f; });
    std::vector<std::shared_ptr<Hero>> team;
    for (const int id : {1, 2})
    {
        registry.UpdateHeroData(HeroData(id, 101));
        team.push_back(registry.GetHeroByInstanceID(id));
        team.back()->BattleStartAttributes[1] = 31;
        team.back()->BattleStartAttributes[5] = 400;
    }
    bonuses.CalculateNPCAttributeBonus(team); // attack counts half for them
    EXPECT_THAT(bonuses.NPCAttributesBonus, ElementsAre(16, 16, 400));
}

TEST_F(TeamAttributesTest, ALevelIsHarderForAWeakTeam)
{
    Load({{"global_setting", R"([{"id": "battlePointAdjustMod", "value": 0.5}])"}});
    registry.UpdateHeroData(HeroData(1, 101)); // 701 points
    // Id 55 has no hero behind it, so the team counts 701 points and not more.
    player->PlayerTeamIds = {1, 55};
    // With the curve flat the ratio is 1402 / 701 = 2; half of the parts go to each: 2 ^ (1 / 1) - 1.
    const std::vector<float> flat{1402, 0, 1, 0, 1, 0, 10, 1, 1, 0, 9};
    SetLevel([&](auto& level) { level.BattlePointParameters = flat; });
    bonuses.CalculateMapLevelAttributes();
    EXPECT_EQ(bonuses.MapLevelDebuffAttackPercent, 1);
    EXPECT_EQ(bonuses.MapLevelDebuffHpPercent, 1);

    // The first list stops after three numbers, the second has -1 in ninth place, the third has
    // that and 0.5 in seventh place. Nothing is cleared in between, because the result of the flat
    // list is what must survive them.
    for (auto broken :
         {std::vector<float>{1402, 0, 1}, std::vector<float>{1402, 0, 1, 0, 1, 0, 10, 1, -1, 0, 9},
          std::vector<float>{1402, 0, 1, 0, 1, 0, 0.5f, 1, -1, 0, 9}})
    {
        SetLevel([&](auto& level) { level.BattlePointParameters = broken; });
        bonuses.CalculateMapLevelAttributes();
        EXPECT_EQ(bonuses.MapLevelDebuffAttackPercent, 1); // as it was
    }
}

TEST_F(TeamAttributesTest, TheAccountsSourcesAddUp)
{
    Load(
        {{"suit_part", R"([{"id": 1, "suitId": 9, "attr": [[1, 10, 2, 1]], "extraAttr1": {"2": 5}}])"},
         {"suit_base", R"([{"id": 9, "pieceAttr1": [[0, 3, 40]], "pieceAttr3": [[0, 3, 100]]}])"},
         {"suit_star", R"([{"id": 2, "attrPercent": 0.5, "attrValue": {"1": 3}}])"},
         {"artifact_item", R"([{"id": 4, "star": [7]}])"},
         {"artifact_star",
          R"([{"id": 7, "strength1": {"1": 10}, "strength2": {"2": 10}, "strength3": {"3": 10}, "attribute": {"5": 1}}])"},
         {"hero_support",
          R"([{"id": 1, "attributeRatio": 0.1, "professionType": 1, "baseAttr": {"1": 1, "5": 2}, "extraAttr": {"4": 8}}])"},
         {"hero_handbook_level",
          R"([{"id": 1, "xp": 100, "attr": {"1": 1}}, {"id": 2, "xp": 300, "attr": {"1": 2}}])"},
         {"level_param", R"([{"id": 1, "heroHandbookXp": [150, 300]}])"},
         {"alliance_magic_academy", R"([{"id": 6, "attr": [[5, 100, 10, 0.5]]}])"},
         {"global_setting", R"([{"id": "artifactGrowAttrMod1", "value": 0.5}])"}});
    registry.UpdateHeroData(HeroData(1, 101));
    // Slot a is upgraded, b is plain, and c names instance 99, which user_suit does not have, so
    // it counts for nothing.
    data.UpdateUserDataByKey("extra_data&&suitInfo",
                             Parse(R"({"a": {"id": 31, "level": 2, "star": 2, "overLimitLevel": 1},
                                                             "b": {"id": 32, "level": 0, "star": 0, "overLimitLevel": 0},
                                                             "c": {"id": 99, "level": 0, "star": 0, "overLimitLevel": 0}})"));
    data.UpdateUserDataByKey(
        "user_suit",
        Parse(R"({"31": {"suitPartId": 1, "quality": 1}, "32": {"suitPartId": 1, "quality": 0}})"));
    // Two steps are worth 10 * 2 * (1 + 0.5 * 2) = 40 and one step 10 * (1 + 0.5) = 15. The star's
    // own attribute 5 needs no steps.
    data.UpdateUserDataByKey("user_artifact",
                             Parse(R"({"4": {"artifactId": 4, "star": 1, "level": [2, 2]}})"));
    data.UpdateUserDataByKey(
        "user_hero_support",
        Parse(R"({"1": {"posId": 1, "cid": 1, "heroData": {"heroId": 101, "qualityId": 1, "level": 1}}})"));
    data.UpdateUserDataByKey("user_handbook", Parse(R"({"1": {"heroId": 101}})"));
    data.UpdateUserDataByKey("user_alliance&&magicAcademyAttr", Parse(R"({"6": 3})"));
    // Of each source one entry that only a newer build knows, before the others.
    const auto addUnknown = [this](const char* path, const char* entry)
    {
        // A loop that stopped at the first entry without a row would lose the known ones after it,
        // and the sums below would fall short.
        const Json known = data.GetUserDataByKey(path);
        const Json all = Json::Object({{"900", Parse(entry)}});
        for (const auto& [key, value] : known.Members())
        {
            Json(all).Set(key, value);
        }
        data.UpdateUserDataByKey(path, all);
    };
    // Instance 33 exists but its part 900 has no row, unlike slot c above, where the instance
    // itself is absent.
    data.UpdateUserDataByKey("user_suit&&33", Parse(R"({"suitPartId": 900, "quality": 0})"));
    addUnknown("extra_data&&suitInfo", R"({"id": 33, "level": 0, "star": 0, "overLimitLevel": 0})");
    addUnknown("user_artifact", R"({"artifactId": 900, "star": 1, "level": [1, 0]})");
    addUnknown("user_hero_support",
               R"({"posId": 900, "cid": 1, "heroData": {"heroId": 101, "qualityId": 1, "level": 1}})");
    addUnknown("user_handbook", R"({"heroId": 900})");
    addUnknown("user_alliance&&magicAcademyAttr", "1");
    bonuses.CalculatePanelTeamAttributes();

    using Values = std::map<int, float>;
    // 10 + 2 * (2 + 1 * 1), with the star 3 + 10 * 0.5 more; the second part gives its 10.
    EXPECT_EQ(Filled(bonuses.StarSoulAttributes), (Values{{1, 34}, {2, 5}}));
    // Two parts of suit 9 are worn: enough for pieceAttr1 with its 40, not for pieceAttr3 with its
    // 100.
    EXPECT_EQ(Filled(bonuses.SoulGroupAttributes), (Values{{3, 40}}));
    // Level 2, stage 2: two steps on the first two, one on the third.
    EXPECT_EQ(Filled(bonuses.ArtifactAttributes), (Values{{1, 40}, {2, 40}, {3, 15}, {5, 1}}));
    // 1 + (105 / 2) * 0.1 and 2 + 1000 * 0.1; the profession fits.
    EXPECT_EQ(Filled(bonuses.HeroSupportAttributes), (Values{{1, 6.25f}, {4, 8}, {5, 102}}));
    EXPECT_EQ(Filled(bonuses.MagicAcademyAttributes), (Values{{5, 140}})); // 100 + 2 * 10 * (2 * 0.5 + 1)
    EXPECT_EQ(Filled(bonuses.PanelTeamAttributes), (Values{{1, 81.25f}, {2, 45}, {3, 55}, {4, 8}, {5, 243}}));

    // Hero 101 was worth 150 points, handbook level 1; with 102 there are at least the 300 that
    // level 2 needs. The bonus goes from 1 to 2 and the sum rises by 1, not by 2, because the old
    // bonus is taken out.
    bonuses.ActivateSingleHandBook(101, 102);
    EXPECT_EQ(bonuses.PanelTeamAttributes[1], 82.25f);
    data.UpdateUserDataByKey("user_artifact&&4&&level", Parse("[1, 0]"));
    bonuses.StrengthArtifactAttribute(4);
    EXPECT_EQ(Filled(bonuses.ArtifactAttributes), (Values{{5, 1}}));

    // With no parts worn, the refresh must also empty the group bonus and not just stop adding to
    // it.
    data.UpdateUserDataByKey("extra_data&&suitInfo", Json::Object());
    bonuses.RefreshStarSoulAttributes();
    EXPECT_TRUE(Filled(bonuses.SoulGroupAttributes).empty());
}

TEST_F(TeamAttributesTest, AHitDrawsItsChancesInAFixedOrder)
{
    int draws = 0;
    double next = 0;
    // The script replaces the source of random numbers for the whole program and refers to two
    // locals, hence the reset at the end of the test.
    Engine::Random::Script(
        [&]
        {
            ++draws;
            return next;
        });
    using Calc = AttributeCalculation;
    const auto physical = BuffEffectType::Single_Physical_Damage;
    // The chance to hit is 0.3 - 0.3 = 0 and the draw is 0: a draw equal to the chance is a miss.
    EXPECT_TRUE(Calc::IsMiss(0.3f, 0.3f, physical));
    // With a draw of 1, a chance of 1.2 - 0.1 = 1.1 still hits and a critical chance of 2 still
    // succeeds, while 0.5 - 0.6 is below 0 and fails.
    next = 1;
    EXPECT_FALSE(Calc::IsMiss(1.2f, 0.1f, physical));
    EXPECT_TRUE(Calc::IsCritical(2, 0));
    EXPECT_FALSE(Calc::IsCritical(0.5f, 0.6f));
    EXPECT_TRUE(Calc::IsBlocked(1.5f));
    next = 0;
    EXPECT_FALSE(Calc::IsBlocked(0));
    // One draw for each call, even where the outcome was certain. Skipping one would shift the
    // numbers for what follows and change a seeded fight.
    EXPECT_EQ(draws, 6);
    // Healing does not miss and takes no draw, even with no chance to hit and a full chance to
    // dodge.
    EXPECT_FALSE(Calc::IsMiss(0, 1, BuffEffectType::Single_Increase_HP));
    EXPECT_EQ(draws, 6);
    Engine::Random::Script({});
}

// Some rows worked through. 101 at level 3: (1.5 + 0.1 * 2) * 100 + 20 + 5 * 2 = 200. 103 with
// source 3 takes a share of the attacker's present health: (0.1 + 0.05 * 2) * 400 = 80. 501 at
// level 2 uses attribute 2: 2 * 10 + 50 + 10 = 80. 600 grows by layers and not by level, 0.05 * 3;
// 532 grows by level, 0.05 + 0.01 * 3.
TEST_F(TeamAttributesTest, AnEffectRowIsWorthWhatItsTypeSays)
{
    registry.UpdateHeroData(HeroData(1, 101));
    const auto hero = registry.GetHeroByInstanceID(1);
    hero->InitHeroInfo(BattleSide::Player);
    hero->BattleStartAttributes[1] = 100;
    hero->BattleStartAttributes[2] = 10;
    hero->SetHP(400);
    struct Case
    {
        std::vector<double> row;
        int level;
        int layers;
        float value;
    };
    for (const Case& wanted :
         {Case{{101, 1.5, 20, 0.1, 5}, 1, 1, 170}, Case{{101, 1.5, 20, 0.1, 5}, 3, 1, 200},
          Case{{103, 1, 0, 0, 0, 0, 0.1}, 1, 1, 100}, Case{{103, 1, 0, 3, 0, 0, 0.1}, 1, 1, 40},
          Case{{103, 1, 0, 3, 0.05, 0, 0.1}, 3, 1, 80}, Case{{501, 2, 50, 0, 10, 0}, 2, 1, 80},
          Case{{600, 7, 0.05}, 9, 3, 0.15f}, Case{{532, 7, 0.05, 0.01}, 4, 1, 0.08f}, Case{{301}, 1, 1, 0}})
    {
        EXPECT_FLOAT_EQ(AttributeCalculation::GetBuffEffectValueByType(wanted.level, wanted.row, hero.get(),
                                                                       hero.get(), wanted.layers),
                        wanted.value)
            << wanted.row[0] << " at level " << wanted.level;
    }
}

/// A tenth of it, or a fifth two levels later; each row says whose health it means.
TEST_F(TeamAttributesTest, AnEffectMayTakeAShareOfSomebodysHealth)
{
    const auto make = [this](int cid, int heroId, float health)
    {
        registry.UpdateHeroData(HeroData(cid, heroId));
        const auto hero = registry.GetHeroByInstanceID(cid);
        hero->InitHeroInfo(BattleSide::Player);
        hero->SetHP(health);
        return hero;
    };
    const auto attacker = make(1, 101, 300);
    const auto target = make(2, 102, 700);
    // The index is the number in the row's fourth place: the target's full health, his present
    // health, then the attacker's full and present health.
    const float healths[] = {target->GetMaxHP(), 700, attacker->GetMaxHP(), 300};
    EXPECT_NE(healths[0], healths[2]);
    for (int source = 0; source < 4; ++source)
    {
        const double whose = source;
        // The starting share sits last, at index 6 for 101 and 103 and at index 5 for 501; its
        // growth per level is at index 4. Level 3 gives 0.1 + 0.05 * 2 = 0.2.
        for (const auto& row : {std::vector<double>{101, 1, 0, whose, 0.05, 0, 0.1},
                                {103, 1, 0, whose, 0.05, 0, 0.1},
                                {501, 1, 0, whose, 0.05, 0.1}})
        {
            for (const auto& [level, share] : {std::pair(1, 0.1f), {3, 0.2f}})
            {
                EXPECT_FLOAT_EQ(AttributeCalculation::GetBuffEffectValueByType(level, row, attacker.get(),
                                                                               target.get(), 1),
                                healths[source] * share)
                    << row[0] << " of " << source;
            }
            // A missing target is refused even for the two sources that look at the attacker.
            EXPECT_THROW(AttributeCalculation::GetBuffEffectValueByType(1, row, attacker.get(), nullptr, 1),
                         std::invalid_argument);
        }
    }
}

/// With what he had when he became one.
TEST_F(TeamAttributesTest, ASupporterLendsTheTeamHalfOfHisStrength)
{
    Load(
        {{"hero_support",
          R"([{"id": 1, "attributeRatio": 0.5, "professionType": 9, "baseAttr": {"1": 1, "5": 2, "2": 3, "4": 9}}])"}});
    // Both are at level 50 now, but the stored level 3 counts. The first supporter's attack is
    // then (100 + 24 + 5) / 2 = 64.5, and half of it, 32.25, is added to the bases 1 and 3. His
    // health gives 1000 * 0.5 + 2 = 502.
    registry.UpdateHeroData(HeroData(1, 101, 50));
    registry.UpdateHeroData(HeroData(2, 201, 50));
    const auto lend = [this](const char* supporter)
    {
        data.UpdateUserDataByKey("user_hero_support", Parse(supporter));
        bonuses.CalculatePanelTeamAttributes();
        return Filled(bonuses.HeroSupportAttributes);
    };
    using Values = std::map<int, float>;
    // (100 + 2 * 10 * (2 * 0.1 + 1) + 5) / 2 is his attack at level 3.
    EXPECT_EQ(
        lend(R"({"1": {"posId": 1, "cid": 1, "heroData": {"heroId": 101, "qualityId": 1, "level": 3}}})"),
        (Values{{1, 33.25f}, {2, 35.25f}, {5, 502}}));
    // A mage gives of his power: 80.
    EXPECT_EQ(
        lend(R"({"1": {"posId": 1, "cid": 2, "heroData": {"heroId": 201, "qualityId": 1, "level": 3}}})"),
        (Values{{1, 41}, {2, 43}, {5, 252}}));
    // Character 7 is not among the account's heroes, so not even the base values are given.
    EXPECT_EQ(
        lend(R"({"1": {"posId": 1, "cid": 7, "heroData": {"heroId": 101, "qualityId": 1, "level": 3}}})"),
        Values());
}

TEST_F(TeamAttributesTest, ASeededFightRepeatsAndItsDamageTableAddsUp)
{
    const auto fight = [this]
    {
        Engine::Random::Seed(3);
        registry.UpdateHeroData(HeroData(1, 101));
        const auto hero = registry.GetHeroByInstanceID(1);
        const auto enemy = InstanceDataObject::Make<EnemyHero>(9001);
        hero->InitHeroInfo(BattleSide::Player);
        enemy->InitHeroInfo(BattleSide::Enemy);
        hero->BattleStartAttributes[17] = 0.3f;
        enemy->BattleStartAttributes[14] = 0.2f;
        // One empty row for character 1. StatisticsDamage adds to it, so the second fight must not
        // find the sums of the first.
        Client::Services::clientBattleManager->BattleDamageStatistics = {{1, {}}};
        using Calc = AttributeCalculation;
        const Calc::Fighter own{1, true, false};
        const Calc::Fighter other{1, false, false}; // the same character on the other side is not counted
        std::vector<float> hits;
        int lost = 0;
        // Health is checked once a round and not between the two blows, so the enemy strikes back
        // even when he has just fallen. That keeps the hits in pairs, with the hero's own at even
        // places.
        while (hero->GetHP() > 0 && enemy->GetHP() > 0)
        {
            for (const bool isOwn : {true, false})
            {
                Hero& attacker = isOwn ? *hero : *enemy;
                Hero& target = isOwn ? *enemy : *hero;
                float damage = 0;
                if (!Calc::IsMiss(attacker.GetHitChance(), target.GetDodgeChance(),
                                  BuffEffectType::Single_Physical_Damage))
                {
                    const bool isCritical = Calc::IsCritical(attacker.GetCriticalChance(), 0);
                    // Rounded up to a whole number, so the casts to int below lose nothing and the
                    // integer sums can match.
                    damage = std::ceil(
                        Calc::GetBuffEffectValueByType(1, {101, 1, 0, 0, 0}, &attacker, &target, 1) *
                        (isCritical ? attacker.GetCriticalEffect() : 1));
                }
                target.SetHP(target.GetHP() - damage);
                Calc::StatisticsDamage(isOwn ? own : other, isOwn ? other : own, damage);
                hits.push_back(damage);
                lost += isOwn ? 0 : static_cast<int>(damage);
            }
        }
        int dealt = 0;
        for (size_t i = 0; i < hits.size(); i += 2)
        {
            dealt += static_cast<int>(hits[i]);
        }
        EXPECT_THAT(Client::Services::clientBattleManager->BattleDamageStatistics[0].second,
                    ElementsAre(dealt, 0, lost));
        return hits;
    };
    const auto first = fight();
    EXPECT_GT(first.size(), 4u);
    EXPECT_EQ(fight(), first);
}

} // namespace
