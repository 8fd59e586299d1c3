/*
 * Fills the global_setting table with made-up rows and checks what GlobalSetting reads from them.
 * The accessors are called by name through the engine's class information and look up their row
 * when called. The numbers of the battle formulas are instead copied into fields by InitBattleMod,
 * which therefore has to run after the table is loaded.
 */
#include "client/config/ConfigTable.h"
#include "client/config/GlobalSetting.h"
#include "engine/core/Class.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "tests/support/Tables.h"

#include <gmock/gmock.h>

namespace
{

using Engine::Class;
using Engine::Json;
using Engine::Value;
using TavAux::GlobalSetting;

// Picks the function by its name and number of arguments and runs it on the shared instance. A
// name that isn't registered with that many arguments makes at(0) throw.
Value Call(const Class& type, std::string_view name, std::vector<Value> arguments = {})
{
    const auto found = type.FindFunctions(name, arguments.size());
    return found.at(0)->thunk(&GlobalSetting::GetInstance(), arguments);
}

} // namespace

TEST(GlobalSetting, EachAccessorReadsItsKey)
{
    const Class& type = *Class::Find("TavAux.GlobalSetting");
    // The keys that are not the accessor's own name.
    const std::map<std::string, std::string> keys = {
        {"GetRefresShopCountCap", "refreshShopCountCap2"},
        {"GetRefresShophInitPrice", "refreshShopInitPrice2"},
        {"GetResMissionTypeUnlockLevel", "resMissionType2UnlockLevel"},
        {"CoinChangeToPiecePercentByQuality", "coinChangeToPieceQuality2"},
        {"GetUltimateChallengeUnlockLevel", "ulitimateChallengeUnlockLevel"},
        {"GetEnergyCount", "getEnergyCount"},
        {"GetArtifactUnlockLevel", "artifactUnlockLevel"},
        {"SkillPointCap", "skillPointCap"}};
    Json rows = Json::Array();
    for (const auto& [name, key] : keys)
    {
        // The values run 0.9, 1.9, 2.9 and so on, so a wrong key gives a wrong number. The
        // accessors must drop the fraction: 2.9 reads as 2, not 3.
        rows.Append(Json::Object({{"id", key}, {"value", static_cast<int>(rows.Size()) + 0.9}}));
    }
    rows.Append(Json::Object({{"id", "trainingHistoryScoreDiscount"}, {"value", 0.85}}));
    Testing::LoadTables({{"global_setting", rows.Write()}});

    // Counts along with the loop; this works because a std::map is walked in the same order both
    // times.
    int row = 0;
    for (const auto& [name, key] : keys)
    {
        // A 2 in the key stands where the accessor puts its argument, so these accessors are
        // called with 2 and the others with nothing.
        const bool isKeyed = key.find('2') != std::string::npos;
        EXPECT_EQ(Call(type, name, isKeyed ? std::vector{Value::OfInt(2)} : std::vector<Value>()).AsInt(),
                  row++)
            << name;
    }
    EXPECT_EQ(Call(type, "TrainingHistoryScoreDiscount").AsText(), "0.85");
    // The table has no row for this accessor, which is an error and not a zero.
    EXPECT_THROW(Call(type, "CrusadeUnlockLevel"), Client::TableError);
}

TEST(GlobalSetting, CopiesTheNumbersOfTheFormulas)
{
    std::string rows;
    // Adds rows with the values 0.5, 1, 1.5 and so on. A single row has the key as its id; several
    // get a number from 1 appended, as in battlePointAttrMod1 to battlePointAttrMod5.
    const auto add = [&rows](const std::string& key, int count)
    {
        for (int i = 1; i <= count; ++i)
        {
            rows += Engine::Concat(rows.empty() ? "[" : ", ", R"({"id": ")", key,
                                   count > 1 ? Engine::ToText(i) : "", R"(", "value": )", i * 0.5, "}");
        }
    };
    add("spellResistMod1", 1);
    add("battlePointAdjustMod", 1);
    add("armorClassMod1", 1);
    add("battlePointAttrMod", 5);
    add("skillBattlePointPosMod", 8);
    add("skillBattlePointQualityMod", 6);
    add("skillBattlePointMod", 4);
    Testing::LoadTables({{"global_setting", rows + "]"}});
    GlobalSetting& settings = GlobalSetting::GetInstance();
    settings.InitBattleMod();
    EXPECT_EQ(settings.ArmorClassMod1, 0.5f);
    EXPECT_THAT(settings.BattlePointAttrMod, testing::ElementsAre(0.5, 1, 1.5, 2, 2.5));
    // The ids count from 1 and the array from 0: element 7 comes from row 8, whose value is 8 *
    // 0.5 = 4.
    EXPECT_EQ(settings.SkillBattlePointPosMod[7], 4);
    EXPECT_EQ(settings.SkillBattlePointQualityMod[5], 3);
    EXPECT_EQ(settings.SkillBattlePointMod[3], 2);
}
