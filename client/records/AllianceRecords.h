#pragma once

#include "client/records/Record.h"

namespace Client
{

struct AllianceLevelItem : Record
{
    static constexpr auto Table = "alliance_level";
    FIELD(int, ItemID, "id");
    FIELD(int, LowMaintained, "lowMaintainCost");
    FIELD(int, NormalMaintained, "maintainCost");
    FIELD(int, MagicAcademyLevelCap, "magicAcademyAttrCap");
};

struct AllianceDonateItem : Record
{
    static constexpr auto Table = "alliance_donate";
    FIELD(int, ItemID, "id");
    FIELD(int, CostNum, "costNum");
    FIELD(int, CostType, "costCurrency");
    FIELD(int, AllianceResources, "allianceResources");
    FIELD(int, Reward, "reward");
};

struct AllianceBuildingItem : Record
{
    static constexpr auto Table = "alliance_building";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(IntRows, Effect, "effect");
    FIELD(Ints, Cost, "cost");
};

struct AllianceTaskItem : Record
{
    static constexpr auto Table = "alliance_task";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Desc, TextKey("desc"));
    FIELD(Text, BtnText, Localized("btnText"));
    FIELD(int, Type, "type");
    FIELD(Ints, Panel, "panel");
};

struct AllianceScoreRewardItem : Record
{
    static constexpr auto Table = "alliance_score_reward";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Score, "score");
    FIELD(int, AllianceResources, "allianceResources");
    FIELD(int, Reward, "reward");
};

struct AllianceWelfareItem : Record
{
    static constexpr auto Table = "alliance_welfare";
    FIELD(int, ItemID, "id");
    FIELD(int, Type, "type");
    FIELD(Ints, CostResources, "costResources");
    FIELD(int, UnlockLevel, "unlockLevel");
    FIELD(int, Tag, "tag");
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, Name, Localized("name"));
    FIELD(float, WelfareValue, "welfare");
};

struct AllianceWeekWelfareItem : Record
{
    static constexpr auto Table = "alliance_week_welfare";
    FIELD(int, ItemID, "id");
    FIELD(int, CostResources, "costResources");
    FIELD(int, UnlockLevel, "unlockCondition");
    FIELD(int, Type, "type");
    FIELD(int, Effect, "effect");
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Icon, "icon");
};

struct AllianceMagicItem : Record
{
    static constexpr auto Table = "alliance_magic_academy";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, Icon, "icon");
    FIELD(int, UnlockLevel, "unlockCondition");
    FIELD(int, MaxLevel, "levelCap");
    FIELD(FloatRows, Attribute, "attr");
};

/// Has nothing to tell, for any id.
struct AllianceMissionItem : Record
{
    static constexpr auto Table = nullptr;
};

struct CampLevelItem : Record
{
    static constexpr auto Table = "camp_level";
    FIELD(int, ItemID, "id");
    FIELD(int, Exp, "exp");
    FIELD(int, RewardType, "type");
    FIELD(float, EnergyRate, "conversionRate");
    FIELD(int, MaxEnergy, "maxEnergy");
    FIELD(int, UnlockRewardID, "rewardUnlock");
    FIELD(IntRows, RewardItems, "item");
};

struct CampRewardItem : Record
{
    static constexpr auto Table = "camp_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Time, "onlineTime");
    FIELD(int, OpenLevel, "open");
};

} // namespace Client
