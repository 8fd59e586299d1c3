/*
 * Pins the computed numbers of three fighters to a table kept beside the test. The fixture loads
 * made-up tables and fills the team bonuses, giving the sources of attributes different steps, so
 * that a source that is lost or counted twice shows in the result. Fight prepares a fighter and
 * Note collects its numbers into values, one column per call, so the fighters must go through
 * Fight in the order of the table's header. The test then writes the table to the build folder and
 * looks for the kept lines in it.
 */
#include "client/heroes/EnemyHero.h"
#include "engine/core/Class.h"
#include "engine/io/Files.h"
#include "tests/playerdata/PlayerDataTest.h"
#include "tests/support/Folders.h"

using namespace Client;
using Engine::Class;
using Engine::Json;
using Engine::Value;

namespace
{

/// What an attribute is raised by: each by another amount, so that none passes for another one.
float Raise(int attribute, float step)
{
    // Attributes up to 5, 16 and 30 get large amounts, the others thousandths: with step 1,
    // attribute 2 gets 3 * 4 = 12 and attribute 6 gets 7 * 0.001 = 0.007.
    const bool isWhole = attribute <= 5 || attribute == 16 || attribute == 30;
    return static_cast<float>(attribute + 1) * step * (isWhole ? 4.0f : 0.001f);
}

AttributeArray Layer(float step)
{
    // Value-initialised, so that index 0, which the loop leaves out, is 0 and not undefined.
    // Layer(0.5f) holds 4 at index 1 and 6 at index 2.
    AttributeArray layer{};
    for (size_t i = 1; i < layer.size(); ++i)
    {
        layer[i] = Raise(static_cast<int>(i), step);
    }
    return layer;
}

/// As tables write it: {"1": 8, "2": 12, …}
std::string Bonus(float step)
{
    Json bonus = Json::Object();
    for (int i = 1; i < BattleAttributeManager::AttributesCount; ++i)
    {
        bonus.Set(Engine::ToText(i), Raise(i, step));
    }
    return bonus.Write();
}

/// [[1, 1, 8, 16, 24], …]: `type` and then one value for each level.
std::string Rows(bool hasType, float step, int levels)
{
    Json rows = Json::Array();
    for (int i = 1; i < BattleAttributeManager::AttributesCount; ++i)
    {
        // Talents and friendship skills are written with the leading 1, stone units without it.
        Json row = hasType ? Json::Array({1, i}) : Json::Array({i});
        for (int level = 1; level <= levels; ++level)
        {
            // The amount grows with the level, so that a wrong level shows: at step 0.7 attribute
            // 1 has 5.6, 11.2 and 16.8.
            row.Append(Raise(i, step * static_cast<float>(level)));
        }
        rows.Append(row);
    }
    return rows.Write();
}

/// Three fighters with everything that can raise a hero: one of the player's, a hero that stands against it,
/// and a monster.
class ReferenceHeroes : public Testing::PlayerDataTest
{
protected:
    ReferenceHeroes()
    {
        // The array stays open here: the loop below appends entries with a leading comma, and the
        // closing bracket comes where Load gets the text.
        std::string settings =
            R"([{"id": "battlePointAdjustMod", "value": 0.55}, {"id": "armorClassMod1", "value": 0.02},
                                   {"id": "spellResistMod1", "value": 0.03})";
        for (const auto& [name, values] : std::map<std::string, std::vector<float>>{
                 {"battlePointAttrMod", {1100, 1300, 1700, 1900, 2300}},
                 {"skillBattlePointPosMod", {1.1f, 1.3f, 1.7f, 1.9f, 2.3f, 2.9f, 3.1f, 3.7f}},
                 {"skillBattlePointQualityMod", {1.5f, 2.5f, 3.5f, 4.5f, 5.5f, 6.5f}},
                 {"skillBattlePointMod", {0.5f, 3, 7, 11}}})
        {
            for (size_t i = 0; i < values.size(); ++i)
            {
                // Ids are numbered from 1, so the position of a value in its list decides its id:
                // 1100 becomes battlePointAttrMod1.
                settings +=
                    Engine::Concat(R"(, {"id": ")", name, uint64_t(i + 1), R"(", "value": )", values[i], "}");
            }
        }
        // The rows refer to one another by id, so renumbering one breaks a chain: hero_base 101
        // belongs to character 1 with the skills 11 to 14, and monster 9001 takes avatar 201 and
        // the skills 21 and 12. Talent 5, friendship skill 6 and soul part 3 are the ids that
        // Grown hands out.
        Load(
            {{"global_setting", settings + "]"},
             {"hero_character",
              R"([{"id": 1, "skills": [11, 12, 13, 14], "quality": 2, "professionType": 1, "attackRange": 2.5,
                    "teamAttrMod": {"1": 0.5, "2": 0.25, "5": 2}},
                   {"id": 2, "skills": [21, 12], "quality": 3, "professionType": 2, "attackRange": 7,
                    "teamAttrMod": {"2": 0.75}}])"},
             {"hero_base",
              R"([{"id": 101, "cid": 1, "starLevel": 2, "attackInterval": 1.25, "attackDamage": 110,
                    "attackDamageGrow": 11.5, "abilityPower": 70, "abilityPowerGrow": 7.25, "armorClass": 33,
                    "armorClassGrow": 2.5, "spellResist": 27, "spellResistGrow": 1.75, "hp": 1300, "hpGrow": 95,
                    "attrGrowMod": 0.015, "hitChance": 0.93, "dodgeChance": 0.04, "blockChance": 0.06,
                    "blockDamage": 45, "criticalChance": 0.11, "resistCriticalChance": 0.03, "criticalEffect": 1.55,
                    "hatred": 12, "coldDown": 0.02, "tenacity": 0.05, "speed": 4.5},
                   {"id": 201, "cid": 2, "starLevel": 3, "attackInterval": 1.75, "attackDamage": 40,
                    "attackDamageGrow": 3.5, "abilityPower": 150, "abilityPowerGrow": 14, "armorClass": 17,
                    "armorClassGrow": 1.25, "spellResist": 41, "spellResistGrow": 3.25, "hp": 900, "hpGrow": 61,
                    "attrGrowMod": 0.02, "hitChance": 0.97, "dodgeChance": 0.07, "blockChance": 0.01,
                    "blockDamage": 20, "criticalChance": 0.17, "resistCriticalChance": 0.08, "criticalEffect": 1.75,
                    "hatred": 5, "coldDown": 0.06, "tenacity": 0.01, "speed": 3.75}])"},
             {"hero_upgrade", R"([{"id": 2, "quality": 3, "attributeBonus": )" + Bonus(1) + "}]"},
             {"equip_base", R"([{"id": 1, "type": 1, "qualityList": [10], "starList": [20]},
                                 {"id": 2, "type": 4, "qualityList": [10], "starList": [20]}])"},
             {"equip_quality", R"([{"id": 10, "attributeBonus": )" + Bonus(1.1f) + R"(, "critAttribute": )" +
                                   Bonus(1.3f) + "}]"},
             {"equip_star", R"([{"id": 20, "growAttribute": )" + Bonus(0.2f) + "}]"},
             {"hero_talent", R"([{"id": 5, "battlePoint": 123.5, "effect": )" + Rows(true, 0.7f, 3) + "}]"},
             {"friendship_skill", R"([{"id": 6, "effect": )" + Rows(true, 0.9f, 1) + "}]"},
             {"soul_part", R"([{"id": 3, "suitAttr": 0.5, "attr": )" + Bonus(0.6f) + "}]"},
             {"stone_upgrade", R"([{"id": 1, "upgradeXp": [100]}, {"id": 2, "upgradeXp": [300]}])"},
             {"stone_unit",
              R"([{"id": 7, "groupId": 1, "quality": 1, "baseAttr": )" + Rows(false, 0.4f, 2) + "}]"},
             {"stone_group", R"([{"id": 1, "type": 1}])"},
             {"skill_base",
              R"([{"id": 11, "releaseType": 1, "actionDuration": 0.6, "cdTime": 1},
                   {"id": 12, "releaseType": 2, "posType": 2, "cdTime": 8, "initTime": 3, "singDuration": 0.5,
                    "guideDuration": 1.5, "actionDuration": 2.25, "effectCount": 4, "effectInterval": 0.25, "targetCount": 5},
                   {"id": 13, "releaseType": 3, "posType": 1, "unlockCondition": 3, "cdTime": 20},
                   {"id": 14, "releaseType": 4, "posType": 3},
                   {"id": 21, "releaseType": 1, "actionDuration": 0.9, "cdTime": 2}])"},
             {"map_monster", R"([{"id": 9001, "avatarId": 201, "level": 23, "skills": [[21, 3], [12, 2]],
                                   "initialHPPercent": 0.5, "attributeBonus": )" +
                                 Bonus(1.9f) + "}]"}});
        TavAux::GlobalSetting::GetInstance().InitBattleMod();
        // The middle link to the stone's bonus: the plate in Grown names stone 21, this entry
        // makes it unit 7, and stone_unit 7 holds the values.
        data.UpdateUserDataByKey("user_stone",
                                 Parse(R"({"21": {"stoneUnitId": 7, "xp": 200, "extraAttr": {}}})"));
        data.UpdateUserDataByKey("user_formation&&d1&&heros", Parse("[1]"));
        SetLevel([](auto& level) { level.MapLevelAttrMod = {0.1f, 0.2f, 0.3f}; });
        // These layers share no step with each other or with the tables above; attribute 1 gets 4,
        // 6.4, 11.2 and 12.8 from them.
        bonuses.PanelTeamAttributes = Layer(0.5f);
        bonuses.SoulGroupAttributes = Layer(0.8f);
        bonuses.PlayerTeamAttributes = Layer(1.4f);
        bonuses.EnemyTeamAttributes = Layer(1.6f);
        // The debuffs of the two sides differ in size, so a fighter that took those of the other
        // side would end up with other numbers.
        bonuses.MapLevelDebuffAttackPercent = -0.1f;
        bonuses.MapLevelDebuffHpPercent = -0.05f;
        bonuses.MapLevelEnemyDebuffAttackPercent = -0.2f;
        bonuses.MapLevelEnemyDebuffAbilityPercent = -0.15f;
        bonuses.MapLevelEnemyDebuffHpPercent = -0.12f;
    }
    ~ReferenceHeroes() override
    {
        // A derived destructor runs before that of its base, so bonuses can still be written to
        // here.
        bonuses.PanelTeamAttributes = {};
        bonuses.SoulGroupAttributes = {};
    }

    static Json Grown(int cid, int heroId, int level)
    {
        Json hero = HeroData(cid, heroId, level);
        hero.Set("qualityId", 2);
        hero.Set("talents", Parse(R"({"5": 2})"));
        hero.Set("soulId", 3);
        hero.Set("friendshipSkill", Parse("[6]"));
        hero.Set("plate", Parse(R"({"1": 21})"));
        return hero;
    }

    /// Every number that scripts can read of it.
    void Note(const std::string& prefix, const Class& type, void* object)
    {
        for (const Class::Member& member : type.GetMembers())
        {
            using Kind = Engine::Type::Kind;
            // Strings, lists and objects are passed over, as they have no single number to show.
            // Nothing checks that object really is an instance of type, since it comes as void*;
            // the callers have to pair them.
            if (member.type->kind == Kind::Int || member.type->kind == Kind::Float)
            {
                const Value value = member.get(object);
                // A row fills from the left, so the numbers of a skill that the first fighter
                // lacks begin in the first column.
                values[prefix + member.name].push_back(Engine::ToText(value.AsFloat()));
            }
        }
    }
    void Fight(Hero& hero, BattleSide side)
    {
        hero.InitHeroInfo(side);
        // Set after InitHeroInfo and before the two refreshes, so that the attributes are reckoned
        // with this layer in place.
        hero.BattleAttributes = Layer(2.3f);
        hero.RefreshHeroAttributes();
        hero.RefreshFutureAttributes();
        Note("", *Engine::FindClass<Hero>(), &hero);
        // Comes from a method and not from a registered member, so Note can't reach it.
        values["HolyStoneBattlePoint"].push_back(Engine::ToText(hero.GetHolyStoneBattlePoint()));
        for (const auto& [id, skill] : hero.Skills)
        {
            // The id goes into the name, as in "skill 12 SkillCD", so that two skills of one
            // fighter don't share a row.
            Note(Engine::Concat("skill ", id, " "), *Engine::FindClass<Skill>(), skill.get());
        }
    }

    std::map<std::string, std::vector<std::string>> values;
};

TEST_F(ReferenceHeroes, AreWorthWhatTheyWere)
{
    registry.UpdateHeroData(Grown(1, 101, 37));
    const auto own = registry.GetHeroByInstanceID(1);
    const auto opponent = registry.InstantiateHero(Grown(2, 201, 28), false);
    for (const auto& hero : {own, opponent})
    {
        // The pieces differ in level, and one is critical while the other isn't, so both cases
        // enter the sum.
        hero->SetEquips(Parse(R"({"1": {"level": 3, "quality": 1, "star": 0, "critical": 0},
                                  "2": {"level": 5, "quality": 1, "star": 0, "critical": 1}})"));
    }
    Fight(*own, BattleSide::Player);
    Fight(*opponent, BattleSide::Enemy);
    Fight(*InstanceDataObject::Make<EnemyHero>(9001), BattleSide::Enemy);

    std::string table = "value | own hero | opponent | monster\n";
    for (const auto& [name, numbers] : values)
    {
        table += name;
        for (const std::string& number : numbers)
        {
            table += " | " + number;
        }
        table += "\n";
    }
    const std::filesystem::path now = Testing::BuildFolder() / "ReferenceHeroes.txt";
    const std::filesystem::path kept = Testing::SourceFolder() / "tests/heroes/ReferenceHeroes.txt";
    // Written before the kept file is read, so that the new numbers are at hand when that file is
    // missing or differs.
    ASSERT_TRUE(Engine::Files::Write(now, table));
    const auto stored = Engine::Files::Read(kept);
    ASSERT_TRUE(stored) << "there is no " << kept << "; the values are in " << now;
    // New values need no entry; those that are there hold.
    const auto lines = Engine::Split(table, '\n');
    for (const auto& line : Engine::Split(*stored, '\n'))
    {
        // Lines are compared as whole text, wherever they stand in the table: one changed digit in
        // one column fails the line, a changed order doesn't.
        EXPECT_TRUE(std::ranges::find(lines, line) != lines.end())
            << "\"" << line << "\" no longer holds; all values are in " << now;
    }
}

} // namespace
