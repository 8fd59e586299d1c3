/*
 * Declares the records a battle level is built from: monsters, level parameters, star rules, boss
 * stations, audio, recommendations and stories. Most fields copy one column. Some pass it through
 * a converter named as the last argument, such as PlotsOf, and a field without a column is filled
 * by Complete() once the others are read. IsLimit() sorts the star rules into those lost during a
 * battle and those earned.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

/// One monster of a level. A row of Skills is a skill and its level.
struct MapEnemyItem : Record
{
    using ConditionsByPlot = std::vector<std::pair<int, Ints>>;

    static constexpr auto Table = "map_monster";
    FIELD(int, ItemID, "id");
    FIELD(int, AvatarId, "avatarId");
    FIELD(Text, Name, Localized("name"));
    FIELD(int, Level, "level");
    FIELD(IntRows, Skills, "skills");
    FIELD(int, AvatarColor, "avatarColor");
    FIELD(int, DifficultLevel, "difficultyLevel");
    FIELD(FloatMap, AttributeBonus, "attributeBonus");
    FIELD(float, ScalingSize, "scalingSize", OneForZero);
    FIELD(Text, TechniqueTip, Localized("techniqueTip"));
    // An empty cell becomes an empty OrNone, not an empty string, so test whether there is a value
    // before using it.
    FIELD(OrNone<Text>, BossIntroduceUrl, "bossIntroduceUrl", NoneForEmpty);
    FIELD(float, InitialHPPercent, "initialHPPercent", OneForZero);
    // The first number of each row becomes the key and the rest its conditions. This is a vector
    // of pairs, not a map, so finding a plot means searching through it.
    FIELD(ConditionsByPlot, PlotDic, "plots", PlotsOf);

private:
    static OrNone<Text> NoneForEmpty(const Text& text);
    static ConditionsByPlot PlotsOf(const IntRows& plots);
};

struct LevelParamItem : Record
{
    static constexpr auto Table = "level_param";
    FIELD(int, ItemID, "id");
    FIELD(int, TalentUnlockLevel, "talentRequireLevel");
    FIELD(int, EnergyCost, "energyCost");
    FIELD(int, EquipCost, "equipCost");
    FIELD(int, ReplenishSignCost, "replenishSignCost");
    FIELD(int, BuyCoinCost, "buyCoinCost");
    FIELD(int, BuyCoinNum, "buyCoinNum");
    FIELD(int, BuyEndlessRewardCost, "buyEndlessRewardCost");
    FIELD(int, ResetBossChallengeCost, "resetBossMissionCost");
    FIELD(int, BuyProfessionRewardCost, "buyProfessionRewardCost");
    FIELD(int, BuyRaceRewardCost, "buyRaceRewardCost");
    FIELD(int, BuyArenaBattleCountCost, "buyArenaBattleCountPrice");
    FIELD(int, SkillCost, "skillCost");
    FIELD(int, FlipCardCost, "flipCardCost");
    // The string has to match the table's column, which may be named quite differently from the
    // member, as here and in ResetBossChallengeCost. Renaming a member must leave its string
    // alone.
    FIELD(int, HeroRebornCost, "extractPrice");
    // Has no column of its own: Complete() appends thirteen lists, one for each numbered
    // "recommendV" column.
    FIELD(IntRows, RecommendData);
    FIELD(Ints, HeroHandbookXp, "heroHandbookXp");
    FIELD(Ints, MagicAcademyCost, "magicAcademyAttrCost");
    FIELD(Ints, SkillPointCost, "skillPointCost");
    FIELD(Ints, TalentEnergy, "talentEnergy");
    FIELD(int, MagicAcademyLevelCap, "magicAcademyAttrCap");
    FIELD(int, HeroLevelUpIGBDisplay, "heroLevelUpIGBDisplay");
    FIELD(int, HeroSkillUpIGBDisplay, "heroSkillUpIGBDisplay");
    FIELD(int, CrusadeGreateMagicPrice, "crusadeGreatMagicPrice");
    FIELD(int, ProfessionRecommendBattlePoint, "professionRecommendBattlePoint");
    FIELD(int, PieceToSoulRate, "pieceToSoulRate");
    FIELD(int, RaceChallengeVoucher, "raceChallengeVoucher");
    FIELD(IntMap, HeroStarLevelCost, "heroUpgradeStarLevelCostCoin");

protected:
    void Complete(RecordSource& source) override;
};

struct LevelParam2Item : Record
{
    static constexpr auto Table = "level_param2";
    FIELD(int, ItemID, "id");
    FIELD(Floats, Data, "data");
};

enum class BattleStarRuleTypes
{
    // The values follow the position, from None at 0 to Boss_HP_Limited at 7. Add new rules at the
    // end so that the existing numbers keep their meaning.
    None,
    MissionComplete,
    Time_Limited,
    Hero_Death_Count_Limited,
    Revive_Count_Limited,
    Hostage_Death_Count_Limited,
    Thief_Escape_Count_Limited,
    Boss_HP_Limited
};

/// Its star is there from the start, until too much has happened. The others are earned by what happens.
/// Without a default: the compiler names a rule that is missing.
constexpr bool IsLimit(BattleStarRuleTypes rule)
{
    using enum BattleStarRuleTypes;
    switch (rule)
    {
    case Time_Limited:
    case Hero_Death_Count_Limited:
    case Revive_Count_Limited:
    case Hostage_Death_Count_Limited:
    case Thief_Escape_Count_Limited:
        return true;
    case BattleStarRuleTypes::None:
    case MissionComplete:
    // Named like the limits but counted among the earned stars, so the ending of a name cannot be
    // used to sort the rules.
    case Boss_HP_Limited:
        return false;
    }
    return false; // one that this build doesn't know
}

/// One way to earn a star in a battle.
struct BattleStarRuleItem : Record
{
    static constexpr auto Table = "battle_star_rule";
    FIELD(int, ItemId, RequestedId());
    FIELD(BattleStarRuleTypes, Type, "type");
    FIELD(float, RuleValue, "ruleValue");
    // Has no column of its own: Complete() formats the text whose key is in "desc" with RuleValue,
    // which must have been read by then.
    FIELD(Text, Desc);

protected:
    void Complete(RecordSource& source) override;
};

/// The angles between the fighters around a boss of one size, by their number.
struct BossStationItem : Record
{
    static constexpr auto Table = "station_boss";
    FIELD(int, ItemID, RequestedId());
    // The gaps cover two to five fighters. There is no field for other numbers, so a caller has to
    // handle one fighter, or more than five, itself.
    FIELD(float, Gap2, "gap2");
    FIELD(float, Gap3, "gap3");
    FIELD(float, Gap4, "gap4");
    FIELD(float, Gap5, "gap5");
};

struct AudioItem : Record
{
    static constexpr auto Table = "audio";
    FIELD(int, ItemID, "id");
    FIELD(Text, Path, "path");
};

/// The bonus of a level for bringing a certain hero: rows of a kind and its values.
struct RecommendHeroItem : Record
{
    static constexpr auto Table = "recommend_hero";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Desc, Localized("desc"));
    FIELD(FloatRows, Effects, "effects");
    FIELD(int, CID, "cid");
};

struct RecommendFormationItem : Record
{
    static constexpr auto Table = "recommend_formation";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Introduce, Localized("introduce"));
    FIELD(Ints, Formation, "formation");
    FIELD(Text, Details, Localized("details"));
};

struct StoryItem : Record
{
    static constexpr auto Table = "story_base";
    FIELD(int, ItemID, "id");
    FIELD(Text, Title, "title");
    FIELD(Text, ModelURL, "url", PathOf);
    FIELD(int, IsCanSkip, "canSkip");

private:
    // "intro" becomes "TavPrefabs/Story/intro". An empty url gives the bare folder, so ModelURL is
    // not empty even then, and testing it for emptiness tells nothing.
    static Text PathOf(const Text& url) { return "TavPrefabs/Story/" + url; }
};

} // namespace Client
