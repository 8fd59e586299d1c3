/*
 * Reads numeric settings by key and offers them to scripts. Reads go through GetValueByName to
 * BinLoader; only the battle numbers are kept here, copied by InitBattleMod into the fields that
 * GetBattleMods lists. The description at the end builds most script accessors from two arrays:
 * one of names from which KeyOf derives the key, one of names paired with a key. Those accessors
 * look their setting up on each call and return an int.
 */
#include "client/config/GlobalSetting.h"

#include "client/config/BinLoader.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace TavAux
{

namespace
{

/// The accessors that scripts call whose key is their name without "Get", its first letter small.
constexpr const char* accessors[] = {"SkillPointCap",
                                     "SkillPtRegenerationRate",
                                     "ArenaBattleCdTime",
                                     "ArenaDailyBattleCount",
                                     "ArenaUnlockLevel",
                                     "ArenaBuyBattleCountPrice",
                                     "ArenaBuyBattleCountPriceAdd",
                                     "ArenaResetBattleCdPrice",
                                     "CrusadeUnlockLevel",
                                     "CrusadeHeroMinLevel",
                                     "TrainingBoxGrowPrice",
                                     "TrainingBoxInitPrice",
                                     "TrainingBoxOpenCap",
                                     "UpgradeEquipGrowPrice",
                                     "DrawCardCoin1Price",
                                     "DrawCardCoin10Price",
                                     "DrawCardCoinFreeCount",
                                     "DrawCardCoinFreeInterval",
                                     "DrawCardDiamond1Price",
                                     "DrawCardDiamond10Price",
                                     "DrawCardDiamondFreeCount",
                                     "DrawCardVipPrice",
                                     "DrawCardVipRequireLevel",
                                     "AllianceChangeNameCost",
                                     "AllianceDailyDonateCount",
                                     "AllianceShareReportCd",
                                     "FriendMaxCount",
                                     "GiveEnergyVal",
                                     "AllianceApplyItemsCd",
                                     "SkillPointPrice",
                                     "TalentBigSkillUnlock",
                                     "TalentSmallSkillUnlock",
                                     "SpecialTalentUnlock",
                                     "SecretMissionPunishTimePerHero",
                                     "EquipmentQualityCap",
                                     "EquipmentStarCap",
                                     "PlayerRenameCost",
                                     "PlayerLevelCap",
                                     "EquipmentLevelUpUnlock",
                                     "EquipmentQualityUpDisplay",
                                     "EquipmentQualityUpUnlock",
                                     "EquipmentStarUpDisplay",
                                     "EquipmentStarUpUnlock",
                                     "BuyEnergyOnce",
                                     "HeroInfoSuitDisplay",
                                     "HeroInfoSuitUnlock",
                                     "BuyCoinFreeCount",
                                     "BuyCoinCap",
                                     "RelaxPlayInterval",
                                     "EnergyHardCap",
                                     "EndlessMissionBattleEveryday",
                                     "EndlessMissionUnlockLevel",
                                     "FormationPos2Limit",
                                     "FormationPos3Limit",
                                     "FormationPos4Limit",
                                     "FormationPos5Limit",
                                     "FormationPos2Display",
                                     "FormationPos3Display",
                                     "FormationPos4Display",
                                     "FormationPos5Display",
                                     "CrusadeMenuUnlockLevel",
                                     "AllianceUnlockLevel",
                                     "TaskSystemUnlockMissionId",
                                     "DrawCardUnlockMissionId",
                                     "BagUnlockLevel",
                                     "HeroListUnlockLevel",
                                     "LabUnlockLevel",
                                     "StarSoulUnlockLevel",
                                     "GetTeamInstanceZoneUnlockLevel",
                                     "GetRandomInstanceZoneUnlockLevel",
                                     "GetSecretMissionUnlockLevel",
                                     "GetStarSoulStrengthUnlockLevel",
                                     "GetStarSoulUpStarUnlockLevel",
                                     "GetDivineSoulUnlockLevel",
                                     "GetProfessionChallengeUnlockLevel",
                                     "GetBuyProfessionRewardCost",
                                     "GetArtifactUnlockLevel",
                                     "DiamondRatioForMoney",
                                     "GetTeamRewardItemId",
                                     "GetTeamInstance2pRewardCount",
                                     "GetLuckyDrawUnlockLevel",
                                     "GetUltimateChallengeVoucherConsume",
                                     "GetProfessionChallengeVoucherConsume"};

// For accessors whose key cannot be derived from the name, or depends on an argument.
struct KeyedAccessor
{
    const char* name;
    const char* key; // {0} stands for the argument
};

// A key with a brace makes its accessor take one int; the others take none.
// GetResMissionTypeUnlockLevel with 3 reads "resMissionType3UnlockLevel".
constexpr KeyedAccessor keyedAccessors[] = {
    {"GetRefresShopCountCap", "refreshShopCountCap{0}"},
    {"GetRefresShophInitPrice", "refreshShopInitPrice{0}"},
    {"GetRefreshShopPriceGrow", "refreshShopPriceGrow{0}"},
    {"GetRandomShopRefreshTime", "randomShopRefreshTime{0}"},
    {"GetResMissionDailyCount", "resMissionDailyCount{0}"},
    {"GetResMissionTypeUnlockLevel", "resMissionType{0}UnlockLevel"},
    {"JoinAllianceLevelCap", "joinAllianceLevelCap{0}"},
    {"AllianceCreatCost", "allianceCreateCost"},
    {"GetEnergyCount", "getEnergyCount"},
    {"BossChallengeUnlockLevel", "bossMissionUnlockLevel"},
    {"AllianceBossDailyCount", "allianceMissionAttackCount"},
    {"AllianceBossDailyStartHour", "allianceMissionStartHour"},
    {"AllianceBossDailyEndHour", "allianceMissionEndHour"},
    {"GetUltimateChallengeUnlockLevel", "ulitimateChallengeUnlockLevel"},
    {"GetUltimateChallengeSweepLimit", "batchRaceMissionDistanceWithCurr"},
    {"GetProfessionChallengeDailyCount", "professionMissionCount"},
    {"GetRankGameUnlockLevel", "moduleUnlockLevelRankMatch"},
};

// "SkillPointCap" becomes "skillPointCap", and "GetTeamRewardItemId" becomes "teamRewardItemId".
// At least one character must be left after the prefix, since substr(1) throws on an empty string.
std::string KeyOf(std::string_view accessor)
{
    std::string key(accessor.starts_with("Get") ? accessor.substr(3) : accessor);
    return Engine::ToLower(key.substr(0, 1)) + key.substr(1);
}

} // namespace

GlobalSetting& GlobalSetting::GetInstance()
{
    static GlobalSetting instance;
    return instance;
}

// Static, so that settings can be read by key without the instance; only the copied battle numbers
// belong to it.
float GlobalSetting::GetValueByName(std::string_view name)
{
    return Client::BinLoader::GetInstance().GetGlobalSettingValueById(name);
}

// The value passes through a float, so whole numbers are certain to be exact only up to 16777216.
int GlobalSetting::GetIntByName(std::string_view name)
{
    return Engine::ToInt(GetValueByName(name));
}

// Pairs each key with the address of the field that holds its value, 26 in all. The pointers lead
// into this object and are valid only while it lives. A new battle number belongs in this list, or
// InitBattleMod will not fill it.
std::vector<std::pair<std::string, float*>> GlobalSetting::GetBattleMods()
{
    std::vector<std::pair<std::string, float*>> all{{"battlePointAdjustMod", &BattlePointAdjustMod},
                                                    {"armorClassMod1", &ArmorClassMod1},
                                                    {"spellResistMod1", &SpellResistMod1}};
    const auto add = [&all](const char* key, auto& values)
    {
        for (size_t i = 0; i < values.size(); ++i)
        {
            // Keys count from 1, the array from 0: "skillBattlePointMod1" goes to element 0 and
            // "skillBattlePointMod4" to element 3. The size of the array thus decides how many
            // keys the table must have.
            all.emplace_back(Engine::Concat(key, i + 1), &values[i]);
        }
    };
    add("battlePointAttrMod", BattlePointAttrMod);
    add("skillBattlePointPosMod", SkillBattlePointPosMod);
    add("skillBattlePointQualityMod", SkillBattlePointQualityMod);
    add("skillBattlePointMod", SkillBattlePointMod);
    return all;
}

// Overwrites the fields one by one in the order of the list. If a key is lacking, the exception
// leaves the earlier fields with new values and the later ones with their old values.
void GlobalSetting::InitBattleMod()
{
    for (const auto& [key, value] : GetBattleMods())
    {
        *value = GetValueByName(key);
    }
}

} // namespace TavAux

DESCRIBE(TavAux::GlobalSetting)
{
    using namespace TavAux;
    // The plus sign turns the lambda into a plain function pointer. It returns the address, so
    // that scripts work on the one instance and not on a copy.
    Static(
        "GetInstance", +[] { return &GlobalSetting::GetInstance(); });
    Static("GetValueByName", &GlobalSetting::GetValueByName);
    Method("InitBattleMod", &Self::InitBattleMod);
    // These fields are 0 until InitBattleMod has run, and after a reload they keep the old numbers
    // until it runs again.
    Field("SpellResistMod1", &Self::SpellResistMod1);
    Field("BattlePointAdjustMod", &Self::BattlePointAdjustMod);
    Field("ArmorClassMod1", &Self::ArmorClassMod1);
    Field("BattlePointAttrMod", &Self::BattlePointAttrMod);
    Field("SkillBattlePointPosMod", &Self::SkillBattlePointPosMod);
    Field("SkillBattlePointQualityMod", &Self::SkillBattlePointQualityMod);
    Field("SkillBattlePointMod", &Self::SkillBattlePointMod);

    using Engine::Thunk;
    using Engine::TypeOf;
    using Engine::Value;
    // Adds a function to the description by hand, because the accessors exist only as names in the
    // arrays and have no C++ function of their own to register.
    const auto add = [this](const char* name, Thunk thunk, bool hasArgument)
    {
        Engine::Class::Callable accessor{thunk, &TypeOf<int>(), {}};
        if (hasArgument)
        {
            // Declares the one int that takes the place of {0} in the key.
            accessor.parameters.push_back(&TypeOf<int>());
        }
        description.functions.push_back(std::move(accessor).Named(name, false));
    };
    // A name added to the first array works without further code if its key follows the rule of
    // KeyOf; otherwise it needs an entry in keyedAccessors.
    for (const char* name : accessors)
    {
        // The lambda captures nothing; the name reaches it as the target of the thunk. Only the
        // pointer is stored, which holds because the names are string literals and live as long as
        // the program.
        const Thunk::Call read = [](const Thunk& thunk, void*, std::span<const Value>)
        { return Value::OfInt(GlobalSetting::GetIntByName(KeyOf(thunk.Target<const char*>()))); };
        add(name, Thunk::Of(read, name), false);
    }
    for (const KeyedAccessor& accessor : keyedAccessors)
    {
        // Here the target is the key pattern and not the accessor's name, so KeyOf is not applied.
        const Thunk::Call read = [](const Thunk& thunk, void*, std::span<const Value> arguments)
        {
            // Accessors without a parameter get an empty text, which has no effect because their
            // keys contain no {0}.
            const std::string argument = arguments.empty() ? "" : Engine::ToText(arguments[0].AsInt());
            return Value::OfInt(
                GlobalSetting::GetIntByName(Engine::Replace(thunk.Target<const char*>(), "{0}", argument)));
        };
        // The parameter is derived from the key itself, so the pattern and the signature cannot
        // disagree.
        add(accessor.name, Thunk::Of(read, accessor.key),
            std::string_view(accessor.key).find('{') != std::string::npos);
    }
    // Written out because it also logs the key it reads; quality 3 reads
    // "coinChangeToPieceQuality3".
    Method(
        "CoinChangeToPiecePercentByQuality",
        +[](Self&, int quality)
        {
            const std::string key = Engine::Concat("coinChangeToPieceQuality", quality);
            Engine::Log::Info(key);
            return Self::GetIntByName(key);
        });
    // Returns text made from the float, because the int accessors above would cut a value such as
    // 0.5 down to 0.
    Method(
        "TrainingHistoryScoreDiscount",
        +[](Self&) { return Engine::ToText(GlobalSetting::GetValueByName("trainingHistoryScoreDiscount")); });
}
