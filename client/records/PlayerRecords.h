/*
 * Typed rows for VIP levels, player levels, player icons and the lists of first and last names.
 * None of them overrides Complete(), so a record is finished when its initializers have run.
 * Scripts see the member names, while the strings beside them name the table's columns, and the
 * two differ in places.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

struct VipItem : Record
{
    static constexpr auto Table = "vip_level";
    FIELD(int, ItemID, "id");
    FIELD(int, Point, "xp");
    FIELD(int, ArenaBuyBattleCount, "arenaBuyBattleCount");
    FIELD(int, CrusadeMaxResetCount, "crusadeMaxResetCount");
    FIELD(int, EliteMissionResetCount, "eliteMissionResetCount");
    FIELD(int, EnergyBuyCount, "energyBuyCount");
    FIELD(int, CoinBuyCount, "coinBuyCount");
    // The column has another name than the field. Renaming one does not rename the other: scripts
    // depend on the first, the table on the second.
    FIELD(int, BuyBossChallengeCount, "bossMissionResetCount");
    FIELD(int, BuyEndlessRewardCount, "buyEndlessRewardCount");
    FIELD(int, BuyRaceRewardCount, "buyRaceRewardCount");
    FIELD(int, BuyProfessionRewardCount, "buyProfessionRewardCount");
    FIELD(int, RewardCost, "rewardCost");
    FIELD(int, RewardOriginalCost, "rewardOriginalCost");
    FIELD(int, ShowCondition, "showCondition");
    FIELD(int, AllianceDonateFreeCount, "allianceDonateFreeCount");
    FIELD(int, FriendMaxCount, "friendMaxCount");
    FIELD(int, DailyGetEnergyCount, "dailyGetEnergyCount");
    FIELD(float, SkillPointTimeReduce, "skillPtRegenerationReduce");
    FIELD(float, ResourceMissionXpBonus, "resourceMissionXpBonus");
    FIELD(float, ResourceMissionCoinBonus, "resourceMissionCoinBonus");
    // This bonus and the next are also stored under other names, energy for talent and star soul
    // for dust.
    FIELD(float, ResourceMissionTalentBonus, "resourceMissionEnergyBonus");
    FIELD(float, ResourceMissionDustBonus, "resourceMissionStarSoulBonus");
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, PrerogativeDesc, Localized("prerogativeDesc"));
    FIELD(IntMap, Rewards, "rewards");
    FIELD(IntMap, WeekWelfare, "weekWelfare");
};

struct UserLevelItem : Record
{
    static constexpr auto Table = "user_level";
    FIELD(int, ItemID, "id");
    FIELD(int, Xp, "xp");
    FIELD(int, AddEnergy, "addEnergy");
    FIELD(int, EnergyCap, "energyCap");
    FIELD(Ints, CrusadeBox, "crusadeBox");
};

struct UserIconItem : Record
{
    static constexpr auto Table = "user_icon";
    /// Ids from 10001 on belong to pictures of the players' own: they show the first icon.
    static RecordSource Open(int id) { return {Table, id > 10000 ? 1 : id}; }
    // Holds the id that Open() settled on, not the one the caller passed: 10000 stays 10000, but
    // 10001 gives a record whose Id is 1.
    FIELD(int, Id, RequestedId());
    FIELD(Text, Icon, "icon");
    FIELD(Text, Desc, Localized("desc"));
    FIELD(IntRows, UnlockCondition, "unlockCondition");
    FIELD(int, Type, "type");
};

struct FirstNameItem : Record
{
    static constexpr auto Table = "first_name";
    FIELD(int, ItemID, "id");
    // The name itself stands in the cell; it is not looked up as a localized text.
    FIELD(Text, Name, "name");
};

// Inherits the fields and only hides Table. RecordType::Of() reads Table from the type it is
// given, so the same columns come from last_name.
struct LastNameItem : FirstNameItem
{
    static constexpr auto Table = "last_name";
};

} // namespace Client
